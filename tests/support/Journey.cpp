/*
 * Drives the client to a wanted scene while a practice server runs beside it. The server and its
 * account are made before the stage launches the program. hurryTo() then jumps to the patch scene,
 * and arriveAt() plays frames through reach() and travelUntil() until the destination stands, or
 * throws. settle() and rest() let messages and popups finish, so that a test goes on from a quiet
 * screen.
 */
#include "tests/support/Journey.h"

#include "flow/PatchScene.h"
#include "flow/QuarvelinMgr.h"
#include "flow/cSceneManager.h"
#include "login/LocalAccount.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Missing.h"
#include "mirel2d/scene/Scene.h"
#include "net/NetworkManager.h"
#include "ranking/notices/ConnectNoticePopup.h"
#include "server/accounts/Accounts.h"
#include "state/PlayerMgr.h"
#include "state/RoomDataMgr.h"
#include "text/cStringTable.h"
#include "z4/system/Z4Thread.h"
#include "z4render/label/CCZ4Font.h"

using namespace mirel2d;

namespace {

constexpr double kLongFrameSeconds = 0.1;
constexpr double kWaitingFrameSeconds = 0.5;
constexpr double kPopupSeconds = 0.6;
constexpr double kNoticeSeconds = 6.5;
constexpr double kSkippedIntroSeconds = 5;
/// A request is sent in one frame and answered in the next.
constexpr int kQuietFrames = 3;
constexpr int kMostSettlingFrames = 1000;

StageOptions stageOptionsOf(const JourneyOptions& options) {
    StageOptions stage = options.stage;
    stage.leavesLogo = true;
    // Holds the options by reference, so it may run only while they live. The sign-in is saved
    // before the caller's own hook, which can therefore still change it.
    stage.beforeLaunch = [&options](const TempDir& home) {
        if (options.player == Journey::Player::Member || options.player == Journey::Player::Newcomer)
            LocalAccount{.token = Journey::kToken, .channel = LoginChannel::kGoogle}.save();
        if (options.stage.beforeLaunch)
            options.stage.beforeLaunch(home);
    };
    return stage;
}

} // namespace

JourneyServer::JourneyServer(const JourneyOptions& options) : server(options.server) {
    // A newcomer also has a saved token but gets no account here, which is the difference between
    // the two.
    if (options.player == Journey::Player::Member)
        server.member(Journey::kToken, options.nickname, options.rank);
    if (options.prepare)
        options.prepare(server);
}

Journey::Journey(const JourneyOptions& options) : JourneyServer(options), Stage(stageOptionsOf(options)) {
    server.runBeside(*this);
    if (!options.travels)
        return;
    if (options.player == Player::Member || options.player == Player::Newcomer) {
        hurryTo(SCENE_LOBBY);
        return;
    }
    hurryTo(SCENE_LOGIN);
    // The notice has to be gone before the guest button is tapped.
    if (!runUntil([] { return !ConnectNoticePopup::s_instance; }))
        throw std::runtime_error("journey: the login screen stays busy");
    if (options.player == Player::Guest) {
        tap("<btn>guest");
        runFor(0.9, 0.9); // the pause before the terms of service
        arriveAt(SCENE_LOBBY);
    }
}

void Journey::restartClient(SCENE destination) {
    relaunch();
    // The relaunched client needs the server beside it again before its first frames on the way.
    server.runBeside(*this);
    hurryTo(destination);
}

void Journey::hurryTo(SCENE destination) {
    // Scenes change without a capture of the screen, which is slow to draw, after a long stay in the background.
    GetSceneMgr()->setBackgroundTime(1);
    Clock::advance(kSkippedIntroSeconds);
    GetSceneMgr()->ChangeScene(SCENE_PATCH);
    arriveAt(destination);
    GetSceneMgr()->setBackgroundTime(0);
}

void Journey::arriveAt(SCENE destination) {
    if (!reach(destination)) {
        std::string words;
        // The labels' texts go into the message, so that a failure tells where the game got stuck.
        for (const CCZ4Font* label : findAll<CCZ4Font>())
            words += "\n  " + label->getText();
        throw std::runtime_error("journey: scene " + std::to_string(destination) + " is not reached; scene " +
                                 std::to_string(GetSceneMgr()->getCurSceneEnum()) + " shows" + words);
    }
    settle();
}

bool Journey::reach(SCENE destination, double seconds) {
    const auto stands = [&] {
        const cSceneManager& scenes = *GetSceneMgr();
        // Being the current scene is not enough: it must also hang below the running scene, or it
        // is not on the screen yet.
        return scenes.getCurSceneEnum() == destination && scenes.getCurScene()->getParent() == scene();
    };
    return travelUntil(stands, seconds);
}

bool Journey::travelUntil(const std::function<bool()>& condition, double seconds) {
    // The condition is tested before the time, so one that holds already costs no frame, and one
    // that comes true in the last frame still counts.
    while (!condition()) {
        if (seconds <= 0)
            return false;
        const auto* patching = GetSceneMgr()->getCurSceneAs<PatchScene>();
        // Patch work is waited for in real time, outside the budget. Only played frames reduce the
        // seconds: 20 of them last for about 200 long frames.
        while (patching && patching->isWorking())
            z4Sleep(1);
        const bool startingUp = patching || GetSceneMgr()->getCurSceneEnum() == SCENE_INTRO;
        const double frame = startingUp ? kLongFrameSeconds : kFrameSeconds;
        runFor(frame, frame);
        seconds -= frame;
    }
    return true;
}

void Journey::settle() {
    // Any dispatched message sets the count of quiet frames back to 0, so three in a row are
    // needed. The upper limit keeps constant traffic from looping forever; settle() then returns
    // without an error.
    for (int frame = 0, quiet = 0; quiet < kQuietFrames && frame < kMostSettlingFrames; ++frame) {
        const auto dispatched = GetNetworkMgr()->GetDispatchedCount();
        step();
        quiet = GetNetworkMgr()->GetDispatchedCount() == dispatched ? quiet + 1 : 0;
    }
}

void Journey::rest() {
    settle();
    runFor(kPopupSeconds, kLongFrameSeconds);
    // Popups that open or close may cause new messages, hence the second round.
    settle();
}

void Journey::choose(Spot spot) {
    tap(spot);
    rest();
}

void Journey::goBack() {
    pressBack();
    rest();
}

void Journey::awaitNotice() {
    runFor(kNoticeSeconds, kWaitingFrameSeconds);
}

void Journey::announceLiveMatch() {
    ROOMMODINFO added{};
    added.action = eListModAction::Add;
    added.mask.set();
    // Copies the first room of the professional tab, so that tab must already hold one.
    added.info = *GetRoomDataMgr()->roomsOfTab(RoomDataMgr::kProfessionalRooms).at(0);
    GetRoomDataMgr()->SetRoomInfo(added);
}

bool Journey::shows(const std::string& textOrId) const {
    // Lives through the lookup, since a plain text is not an id in the table.
    const MayBeMissing noId;
    return screenSays(cStringTable::sharedClass()->getText(textOrId));
}

server::Account& Journey::account() {
    // Looks up the server's account by the code that the client has for its player.
    server::Account* found = server.service<server::Accounts>().byCode(GetPlayerMgr()->GetUserCN());
    if (!found)
        throw std::runtime_error("journey: nobody is signed in");
    return *found;
}

bool hasQuit() {
    return Director::getInstance()->isEndRequested();
}
