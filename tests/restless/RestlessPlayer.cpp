/*
 * Plays the game by chance, but so that a seed repeats the run. act() draws one action from a
 * weighted table; the actions hand taps, keys and pauses to the Journey and end in watch(), which
 * runs frames, starts the game again if it has quit and collects scenes and popups. The random
 * choices all go through below(), so one draw more or less shifts those that follow. findLobby()
 * and differenceToServer() move the game on too.
 */
#include "tests/restless/RestlessPlayer.h"

#include "SingletonPack.h"
#include "TextFormat.h"
#include "ThreadWorkManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/PatchScene.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Scheduler.h"
#include "mirel2d/input/IMEDispatcher.h"
#include "net/NetworkManager.h"
#include "room/RoomBase.h"
#include "server/accounts/Accounts.h"
#include "server/games/Rooms.h"
#include "state/PlayerMgr.h"
#include "tests/support/ScreenFlaws.h"

#include <algorithm>
#include <iostream>

using namespace mirel2d;

namespace {

/// Long enough for a request to be answered and a popup to open.
constexpr double kGlanceSeconds = 0.6;
constexpr int kFramesOfAGlance = 4;
constexpr double kLongestFrameSeconds = 2;
/// What is still cut off after this long was not just sliding in.
constexpr double kAnimationSeconds = 1;
constexpr int kActionsBetweenFlawChecks = 3;
constexpr int kMostTriesForTheLobby = 300;
/// Until what is on its way has come, on the slowest line; and until two that differ have put that right.
constexpr double kQuietSeconds = 12, kSettlingSeconds = 30;

/// In pixels. Only a tall screen has a notch.
struct Device {
    int width, height, notch;
};
constexpr Device kDevices[] = {{480, 880, 0}, {360, 640, 0}, {360, 840, 30}, {600, 800, 0}, {800, 450, 0}};

constexpr const char* kTexts[] = {
    "Haneul",
    "good game\n",
    "Dolsori\n",
    "\n",
    "   ",
    "\b\b\b\b\b\b\b\b\b\b\b\b",
    "99999999999999999999",
    "-1",
    "바둑 한 판 두실래요\n",
    "😀é\xFF\xC3",
    "%s%n%d !cFF0000 !N <b> '; -- \\ ../\n",
    "WWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWW",
};

/// What somebody presses who wants to get out, or in.
bool looksLikeAWayOut(const Control& control) {
    constexpr const char* kWords[] = {"exit",    "back",  "giveup", "yes",      "ok",
                                      "confirm", "close", "google", "register", "<input"};
    return std::ranges::any_of(kWords,
                               [&](const char* word) { return control.name.find(word) != std::string::npos; });
}

bool isTyping() {
    return IMEDispatcher::getInstance()->isKeyboardOpen();
}

bool standsInLobby() {
    return GetSceneMgr()->getCurSceneEnum() == SCENE_LOBBY && !GetSceneMgr()->getIsSceneTransition() &&
           !isSceneCovered();
}

bool areThreadsWorking() {
    const auto* patching = GetSceneMgr()->getCurSceneAs<PatchScene>();
    return (patching && patching->isWorking()) || ThreadWorkMgr()->IsWorking();
}

/// The AI's game is none of the server's rooms.
std::string roomOnClient() {
    const int count = GameSystem()->GetRoomCount();
    const RoomBase* room = GameSystem()->FindActiveRoom();
    if (count == 0 || (count == 1 && room && room->GetRoomType() == ROOMDATA_AIPLAY))
        return "no room";
    // Anything but one known room gives a text such as "2 rooms", which roomOnServer() never
    // returns, so a room left open shows up as a difference.
    return count == 1 && room ? "room " + std::to_string(room->GetRoomNum()) : std::to_string(count) + " rooms";
}

// The texts must match those of roomOnClient() letter for letter, since differenceToServer()
// compares them as strings.
std::string roomOnServer(TestServer& server) {
    const server::Account* player = server.service<server::Accounts>().byCode(GetPlayerMgr()->GetUserCN());
    auto& rooms = server.service<server::Rooms>();
    const server::Room* room = player ? rooms.roomOf(*player) : nullptr;
    if (player && !room)
        room = rooms.gameRoomOf(*player);
    return room ? "room " + std::to_string(room->number) : "no room";
}

/// The flaw without its texts and measures, which differ each time that it is met.
std::string kindOf(const std::string& flaw) {
    std::string kind;
    bool quoted = false;
    for (const char letter : flaw) {
        // The flag flips before the test, so the opening quote is dropped and the closing one
        // kept: '"OK" cut by 12 px' becomes '" cut by  px'.
        quoted ^= letter == '"';
        if (!quoted && (letter < '0' || letter > '9'))
            kind += letter;
    }
    return kind;
}

} // namespace

RestlessPlayer::RestlessPlayer(Journey& game, std::uint32_t seed, bool trace)
    : m_game(game), m_seed(seed), m_trace(trace), m_chance(seed) {
    awaitThreadsInEachFrame();
}

void RestlessPlayer::act() {
    struct Habit {
        size_t inThousand;
        void (RestlessPlayer::*action)();
    };
    // The shares add up to 1000, the limit of the lot drawn below. They must go on doing so,
    // because the loop that walks the table has no other end.
    static constexpr Habit kHabits[] = {
        {540, &RestlessPlayer::pressFreshControl},
        {80, &RestlessPlayer::pressAnyControl},
        {40, &RestlessPlayer::pressTwoInHaste},
        {20, &RestlessPlayer::pressTwoAtOnce},
        {130, &RestlessPlayer::playOnBoard},
        {60, &RestlessPlayer::tapAnywhere},
        {45, &RestlessPlayer::drag},
        {10, &RestlessPlayer::type},
        {35, &RestlessPlayer::pressBack},
        {4, &RestlessPlayer::resize},
        {4, &RestlessPlayer::leaveForAWhile},
        {2, &RestlessPlayer::loseConnection},
        {30, &RestlessPlayer::wait},
    };
    ++m_actions;
    // A lot of 650 passes 540 and 80, which leaves 30, less than the next share of 40:
    // pressTwoInHaste().
    size_t lot = below(1000);
    const Habit* habit = kHabits;
    for (; lot >= habit->inThousand; ++habit)
        lot -= habit->inThousand;
    // With the keyboard open and wantsToPlay set, typing gets half of the turns, hurrying a
    // quarter and the drawn habit the last quarter.
    if (isTyping() && below(2) == 0)
        type();
    else if (wantsToPlay && below(2) == 0)
        hurryToPlay();
    else
        (this->*habit->action)();
    if (m_actions % kActionsBetweenFlawChecks == 0)
        lookForFlaws();
}

// The actions

void RestlessPlayer::pressFreshControl() {
    const std::vector<Control> fresh = m_curiosity.freshest(screenName(), offeredControls());
    if (fresh.empty())
        return tapAnywhere();
    press(oneOf(fresh));
}

void RestlessPlayer::pressAnyControl() {
    const std::vector<Control> controls = offeredControls();
    if (controls.empty())
        return wait();
    press(oneOf(controls));
}

/// The second comes before the first is answered: the same button again, another, or the back key.
void RestlessPlayer::pressTwoInHaste() {
    // Both controls are chosen before the first tap, while their places are still those on the
    // screen. These taps go round press(), so Curiosity does not count them.
    const std::vector<Control> controls = offeredControls();
    if (controls.empty())
        return pressBack();
    const Control first = oneOf(controls);
    const Control second = below(2) == 0 ? first : oneOf(controls);
    note("hastily press " + first.key);
    m_game.tap(first.place);
    if (below(4) == 0)
        return pressBack();
    note("and " + second.key);
    m_game.tapAtOnce(second.place);
    watch(kGlanceSeconds);
}

void RestlessPlayer::hurryToPlay() {
    constexpr const char* kWays[] = {"matching_menu", "19_btn", "9_btn",  "watching", "waiting", "ask",   "yes",
                                     "accept",        "auto",   "server", "enter",    "confirm", "close", "exit"};
    std::vector<Control> ways = offeredControls();
    std::erase_if(ways, [&](const Control& control) {
        return std::ranges::none_of(kWays,
                                    [&](const char* way) { return control.name.find(way) != std::string::npos; });
    });
    // The fallbacks form a chain that ends: playOnBoard() without crossings goes to
    // pressFreshControl(), and that without controls to tapAnywhere(), which needs nothing on the
    // screen.
    if (ways.empty())
        return playOnBoard();
    const Control way = oneOf(ways);
    note("hurry to " + way.key);
    m_game.tap(way.place);
    constexpr double kPauses[] = {0.1, 0.3, 0.6, 1, 2, 4};
    watch(oneOf(kPauses));
}

void RestlessPlayer::pressTwoAtOnce() {
    const std::vector<Control> controls = offeredControls();
    if (controls.empty())
        return drag();
    const Control held = oneOf(controls);
    const Control tapped = oneOf(controls);
    note("hold " + held.key + " and press " + tapped.key);
    // The held finger is number 1 and has to be released under that number, or it would stay down
    // during the actions that follow.
    m_game.press(held.place, 1);
    m_game.tap(tapped.place);
    m_game.runFor(kGlanceSeconds * static_cast<double>(below(2)), kGlanceSeconds / kFramesOfAGlance);
    m_game.release(1);
    watch(kGlanceSeconds);
}

void RestlessPlayer::playOnBoard() {
    const std::vector<Vec2> crossings = offeredCrossings();
    if (crossings.empty())
        return pressFreshControl();
    const Vec2 point = oneOf(crossings);
    note(formatText("tap the board at %.0f, %.0f", point.x, point.y));
    tap(point);
    const std::vector<Control> controls = offeredControls();
    const auto place = std::ranges::find(controls, "<btn>chacksu", &Control::name);
    if (place != controls.end() && below(4) != 0)
        press(*place);
}

void RestlessPlayer::tapAnywhere() {
    const Vec2 point = pointIn(touchableWorld());
    note(formatText("tap %.0f, %.0f", point.x, point.y));
    tap(point);
}

void RestlessPlayer::drag() {
    constexpr double kDragSeconds = 0.07;
    std::vector<Rect> areas = offeredLists();
    // The whole screen is always among the areas, so oneOf() has something to choose from. With
    // two lists on the screen, two drags in three begin in a list.
    areas.push_back(touchableWorld());
    const Vec2 from = pointIn(oneOf(areas));
    const Vec2 to = pointIn(touchableWorld());
    note(formatText("drag %.0f, %.0f to %.0f, %.0f", from.x, from.y, to.x, to.y));
    m_game.drag(from, to, kDragSeconds);
    watch(kGlanceSeconds);
}

void RestlessPlayer::type() {
    const size_t text = below(std::size(kTexts));
    note("type text " + std::to_string(text));
    m_game.type(kTexts[text]);
    watch(kGlanceSeconds);
}

void RestlessPlayer::pressBack() {
    note("back key");
    m_game.pressBack();
    watch(kGlanceSeconds);
}

void RestlessPlayer::resize() {
    const auto [width, height, notch] = oneOf(kDevices);
    note(formatText("resize to %d x %d, notch %d", width, height, notch));
    m_game.resize(width, height);
    m_game.setNotch(notch);
    watch(kGlanceSeconds);
}

void RestlessPlayer::leaveForAWhile() {
    constexpr double kAbsences[] = {1, 1, 40, 900};
    const double seconds = oneOf(kAbsences);
    note(formatText("leave for %.0f s", seconds));
    m_game.enterBackground();
    // The clock jumps while the game is in the background, so on its return it finds up to 900 s
    // gone without a frame run in between.
    Clock::advance(seconds);
    m_game.enterForeground();
    watch(kGlanceSeconds);
}

void RestlessPlayer::loseConnection() {
    server::Account* account = m_game.server.service<server::Accounts>().byCode(GetPlayerMgr()->GetUserCN());
    if (!account || !account->session)
        return wait();
    note("lose the connection");
    m_game.server.cut(*account);
    watch(kGlanceSeconds);
}

void RestlessPlayer::wait() {
    constexpr double kWaits[] = {2, 2, 5, 5, 12, 40};
    const double seconds = oneOf(kWaits);
    note(formatText("wait %.0f s", seconds));
    watch(seconds);
}

// The way home

bool RestlessPlayer::findLobby() {
    for (int tries = 0; tries < kMostTriesForTheLobby && !standsInLobby(); ++tries)
        tryWayOut();
    return standsInLobby();
}

std::string RestlessPlayer::differenceToServer() {
    // Looks every 0.6 s for about 42 s. Agreement counts only after the first 12 s, since an
    // answer still under way could undo it; a difference has the other 30 s to settle.
    for (double seconds = 0; seconds < kQuietSeconds + kSettlingSeconds; seconds += kGlanceSeconds) {
        watch(kGlanceSeconds);
        // A lost game stays on the screen until the player has read of it, and a running one waits for whoever is
        // asked at the sign-in whether to keep the account.
        const bool isComparable = GetNetworkMgr()->CheckGameServerSocket() &&
                                  !screenName().starts_with("NoticePopup") &&
                                  !screenName().starts_with("WithDrawalCancelPopup");
        // In the lobby the client must have no room at all. Agreement is not enough there: a room
        // that both sides still name, or an AI game left open, is a difference too.
        const bool isHome = GetSceneMgr()->getCurSceneEnum() != SCENE_LOBBY || GameSystem()->GetRoomCount() == 0;
        if (seconds > kQuietSeconds && (!isComparable || (isHome && roomOnClient() == roomOnServer(m_game.server))))
            return "";
    }
    return "the " + sceneClass() + " has " + roomOnClient() + ", and the server " + roomOnServer(m_game.server);
}

void RestlessPlayer::tryWayOut() {
    if (isTyping() && below(2) == 0) {
        note("type a name");
        m_game.type(std::string(100, '\b') + "Haneul" + std::to_string(below(100)) + "\n");
        return watch(kGlanceSeconds);
    }
    std::vector<Control> ways = offeredControls();
    std::erase_if(ways, std::not_fn(looksLikeAWayOut));
    // There the back key offers to quit, and a new start would hide a dead end.
    const bool atTheDoor = GetSceneMgr()->getCurSceneEnum() <= SCENE_LOGIN && !isSceneCovered();
    // Usually 0 to 3 is the back key, 4 to 7 a way out, 8 any control and 9 a wait. At the door 0
    // to 3 falls through to the ways out, which then get eight tries in ten; with none visible,
    // any control gets nine.
    const size_t lot = below(10);
    if (lot < 4 && !atTheDoor)
        pressBack();
    else if (lot < 8 && !ways.empty())
        press(oneOf(ways));
    else if (lot < 9)
        pressAnyControl();
    else
        wait();
}

// Hands and eyes

void RestlessPlayer::press(const Control& control) {
    // Read before the tap, because tap() lets the game run, and the screen may be another by the
    // time that pressed() is told where the control led.
    const std::string screen = screenName();
    note("press " + control.key);
    tap(control.place);
    m_curiosity.pressed(screen, control, screenName());
}

void RestlessPlayer::tap(Vec2 point) {
    m_game.tap(point);
    watch(kGlanceSeconds);
}

void RestlessPlayer::watch(double seconds) {
    // Four frames, but none longer than 2 s: 0.6 s runs in steps of 0.15 s, while 40 s would give
    // steps of 10 s and is cut to 2 s.
    m_game.runFor(seconds, std::min(seconds / kFramesOfAGlance, kLongestFrameSeconds));
    if (hasQuit())
        launchAgain();
    m_scenes.insert(sceneClass());
    for (const std::string& popup : popupClasses())
        m_popups.insert(popup);
}

void RestlessPlayer::lookForFlaws() {
    // A flaw has to be met twice: the first look gathers the kinds not yet known, and the second,
    // after the pause, keeps those still there.
    std::set<std::string> suspects;
    for (const std::string& flaw : screenFlaws()) {
        if (!m_flaws.contains(kindOf(flaw)))
            suspects.insert(kindOf(flaw));
    }
    if (suspects.empty())
        return;
    watch(kAnimationSeconds);
    for (const std::string& flaw : screenFlaws()) {
        // erase() gives 0 for a kind that the first look did not have or that has just been
        // stored, so new ones wait for a later check and each kind is stored once.
        if (!suspects.erase(kindOf(flaw)))
            continue;
        const std::string name = formatText("restless_%d_%d", m_seed, m_actions);
        m_flaws[kindOf(flaw)] = flaw + " (" + name + ")";
        if (m_trace)
            m_game.picture().save(name);
    }
}

// Only the game is new: the wear, the digest and the findings stay with the player. The waiting
// for threads is set up again, as in the constructor.
void RestlessPlayer::launchAgain() {
    note("launch again");
    m_game.relaunch();
    m_game.server.runBeside(m_game);
    awaitThreadsInEachFrame();
}

/// So that a download takes none of the game's time.
void RestlessPlayer::awaitThreadsInEachFrame() {
    // Waits at once, then gives itself to the scheduler to be called again. Work on threads thus
    // ends within a frame, and its speed does not change the course of a run.
    struct Await {
        void operator()() const {
            while (areThreadsWorking())
                z4Sleep(1);
            scheduler().runOnMainThread(*this);
        }
    };
    Await()();
}

void RestlessPlayer::note(const std::string& action) {
    const std::string line = std::to_string(m_actions) + " " + sceneClass() + " / " + screenName() + ": " + action;
    // Multiplying by 31 makes the order of the lines count, and the unsigned sum just wraps round.
    // std::hash differs between libraries, so compare digests only of the same build.
    m_digest = m_digest * 31 + std::hash<std::string>()(line);
    if (m_trace)
        std::cout << line << std::endl;
}

Vec2 RestlessPlayer::pointIn(const Rect& area) {
    constexpr size_t kSteps = 1000;
    // Two statements fix the order of the draws. The steps go from 0 to 999 thousandths: on a
    // width of 480 the farthest point is 479.52, short of the edge.
    const float across = static_cast<float>(below(kSteps)) / kSteps;
    const float upwards = static_cast<float>(below(kSteps)) / kSteps;
    return area.origin + Vec2{area.size.width * across, area.size.height * upwards};
}

void RestlessPlayer::report(std::ostream& out) const {
    out << "seed " << m_seed << ": " << m_actions << " actions, digest " << m_digest << ", "
        << m_curiosity.controlsPressed() << " of " << m_curiosity.controlsSeen() << " controls pressed\n";
    for (const std::string& scene : m_scenes)
        out << "scene: " << scene << '\n';
    for (const std::string& popup : m_popups)
        out << "popup: " << popup << '\n';
    for (const auto& [kind, flaw] : m_flaws)
        out << "flaw: " << flaw << '\n';
    out.flush();
}
