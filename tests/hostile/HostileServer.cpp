#include "tests/hostile/HostileServer.h"

#include "community/CommunityManager.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/ConnectManager.h"
#include "flow/QuarvelinMgr.h"
#include "flow/cSceneManager.h"
#include "lobby/LobbyScene.h"
#include "lobby/helps/NoabogiPopup.h"
#include "login/LocalAccount.h"
#include "net/NetworkManager.h"
#include "platform_common/records/LoginRecords.h"
#include "room/RoomBase.h"
#include "rules/KWBDRuleExMgr.h"
#include "server/core/Wire.h"
#include "state/PlayerMgr.h"
#include "tests/support/Screen.h"

using server::Frame;

namespace {

constexpr double kLongFrame = 0.25;
constexpr int kAttempts = 3;

std::set<const void*> popupsOnScreen() {
    std::set<const void*> popups;
    for (const BaseZ4Popup* popup : BaseZ4Popup::s_listOpenBasePopup) {
        if (popup->getParent() && !popup->isClosing())
            popups.insert(popup);
    }
    return popups;
}

/// The client would look any name up and connect to it, which no test may do.
bool leadsOffThisMachine(const Frame& frame, const std::string& ownAddress) {
    std::string host;
    if (ProtoMSG::RES_MS_DESTSERVERINFO answer; frame.id == MsgId::RES_MS_DESTSERVERINFO) {
        answer.ParsePartialFromString(frame.body);
        host = readRecord<Ms_DestServerInfo>(answer.di()).value_or(Ms_DestServerInfo{}).address.utf8();
    } else if (ProtoMSG::MSG_SV_DESTCHANNELINFO move; frame.id == MsgId::MSG_SV_DESTCHANNELINFO) {
        move.ParsePartialFromString(frame.body);
        host = server::utf8Text(move.domain());
    }
    return !host.empty() && host != ownAddress;
}

/// The board that an estimate would be of.
int boardInSight() {
    const bool isReplay = GetSceneMgr()->getCurSceneEnum() == SCENE_GIBO_VIEW;
    if (NoabogiPopup::s_instance)
        return isReplay ? RULEBOARD_GIBO_NOABOGI : RULEBOARD_NOABOGI;
    return isReplay ? RULEBOARD_GIBO : GameSystem()->GetActiveRoomNum();
}

} // namespace

std::set<int> HostileServer::open(const Place& screen) {
    m_place = &screen;
    leaveEverything();
    std::vector<int> handledBelow = GetPacketProcessMan()->GetHandledIds();
    enterGround();
    if (screen.popup)
        handledBelow = GetPacketProcessMan()->GetHandledIds();
    openPopup(true);
    m_footing = footing();
    m_footing.isConnecting = false; // it may be, by a tap on the last screen
    takePlace();
    return idsMeantForScreen(handledBelow);
}

void HostileServer::visit(const Place& screen, const std::function<void()>& look) {
    const std::set<int> own = open(screen);
    m_game.runFor(kLongFrame, kLongFrame);
    look();
    for (const Frame& frame : std::vector(m_tour.told)) {
        if (!own.contains(frame.id) || leadsOffThisMachine(frame, m_game.server.address()))
            continue;
        takePlace();
        deliver({Mischief::addressed(frame, circumstances())});
        m_game.runFor(kLongFrame, kLongFrame);
        look();
    }
}

void HostileServer::useAnyhow(const Place& screen, std::uint32_t seed) {
    m_place = &screen;
    leaveEverything();
    m_place->ground.enter(m_tour);
    m_game.runFor(kLongFrame, kLongFrame / 2);
    openPopup(true);
    Mischief mischief({}, seed);
    for (int tap = 0; tap < 2; ++tap)
        tapAnything(mischief);
    if (!hasQuit())
        m_game.pressBack();
    m_game.runFor(kLongFrame, kLongFrame / 2);
}

void HostileServer::sweep(const Place& screen, const Effort& effort, std::uint32_t seed) {
    const std::set<int> own = open(screen);
    const std::vector<int> handled = GetPacketProcessMan()->GetHandledIds();
    const Circumstances now = circumstances();

    Mischief mischief = mischiefOf(seed);
    const int onlyId = setting("HOSTILE_ID", 0);
    for (const int id : std::set(handled.begin(), handled.end())) {
        const bool isOwn = own.contains(id);
        if (onlyId ? id != onlyId : !isOwn && mischief.below(effort.oneOtherIn) != 0)
            continue;
        for (const auto& blow :
             mischief.blowsOf(id, now, isOwn ? effort.ownDistortions : effort.otherDistortions)) {
            if ((isOwn || mischief.below(effort.oneBlowIn) == 0) &&
                !leadsOffThisMachine(blow.front(), m_game.server.address()))
                strike(blow, isOwn, mischief);
        }
    }
}

void HostileServer::retellTour(std::uint32_t seed) {
    leaveEverything();
    Mischief mischief = mischiefOf(seed);
    const std::size_t oneSpoiltIn = 2 + seed % 8;
    for (std::size_t index = 0; index < m_tour.told.size(); ++index) {
        followTo(m_tour.scenes[index]);
        const Frame& sound = m_tour.told[index];
        const Frame frame = mischief.below(oneSpoiltIn) ? sound : mischief.distorted(sound, {});
        if (leadsOffThisMachine(frame, m_game.server.address()))
            continue;
        if (seed % 4 < 2)
            setBalancesAtLimit(seed % 2);
        deliver({frame});
        GetNetworkMgr()->CloseSockets();
        m_game.runFor(kLongFrame, kLongFrame);
        if (popupsOnScreen().size() > 2 || mischief.below(8) == 0)
            BaseZ4Popup::RemoveForceAllPopup();
        if (mischief.below(4) == 0)
            openAnyPopup(mischief);
        if (mischief.below(3) == 0)
            tapAnything(mischief);
    }
}

/// The steps of the tour that the player took, and no message.
void HostileServer::followTo(SCENE scene) {
    const SCENE current = GetSceneMgr()->getCurSceneEnum();
    if (current < SCENE_LOBBY)
        leaveEverything();
    if (scene == SCENE_AI_PLAY && current != scene)
        GetSceneMgr()->ChangeScene(scene);
    else if (scene == SCENE_LOBBY || current < SCENE_LOBBY)
        GetSceneMgr()->ZeviGameMoveLobby();
    GetPlayerMgr()->logoutRequested = true;
}

void HostileServer::openAnyPopup(Mischief& mischief) {
    const SCENE scene = GetSceneMgr()->getCurSceneEnum();
    std::vector<const Place*> possible;
    for (const Place& place : allPlaces()) {
        if (place.popup && place.ground.scene == scene && (scene == SCENE_LOBBY || GameSystem()->FindActiveRoom()))
            possible.push_back(&place);
    }
    if (possible.empty())
        return;
    m_place = possible[mischief.below(possible.size())];
    trace("  open " + m_place->name());
    openPopup(false);
}

Mischief HostileServer::mischiefOf(std::uint32_t seed) const {
    const Circumstances now = circumstances();
    Mischief mischief(m_tour.told, seed);
    mischief.tellingNumbers = {now.roomNum, RULEBOARD_AIPLAY, RULEBOARD_NOABOGI, RULEBOARD_GIBO, 9, 19, 202506};
    mischief.tellingTexts.push_back(now.texts.at("id"));
    return mischief;
}

/// Prices and gains are reckoned with them everywhere, so they are wild far more often than the rest.
void HostileServer::setBalancesAtLimit(bool upper) {
    auto news = m_tour.first(MsgId::PROTO_RES_MONEY_DATA).as<ProtoMSG::PROTO_RES_MONEY_DATA>().value();
    news.set_money(upper ? INT64_MAX : INT64_MIN);
    news.set_diamond(news.money());
    tellClient(news);
}

void HostileServer::deliver(const Mischief::Blow& blow) {
    trace(blow);
    std::ranges::for_each(blow, tellClient);
    m_delivered += static_cast<int>(blow.size());
    m_lastId = blow.front().id;
    m_idsSent.insert(m_lastId);
}

/// Those that it adds a handler for, and the answers of a popup or all that a scene was told on the tour.
std::set<int> HostileServer::idsMeantForScreen(const std::vector<int>& handledBelow) const {
    std::set<int> ids(m_place->answers.begin(), m_place->answers.end());
    for (std::size_t index = 0; !m_place->popup && index < m_tour.told.size(); ++index) {
        if (m_tour.scenes[index] == m_place->ground.scene)
            ids.insert(m_tour.told[index].id);
    }
    std::ranges::set_difference(GetPacketProcessMan()->GetHandledIds(), handledBelow,
                                std::inserter(ids, ids.end()));
    return ids;
}

void HostileServer::strike(const Mischief::Blow& blow, bool isOwn, Mischief& mischief) {
    takePlace();
    if (mischief.below(64) == 0)
        setBalancesAtLimit(mischief.below(2));
    deliver(blow);

    // Frames are dear, and most messages of other screens pass without a trace.
    const bool hasShown = popupsOnScreen() != m_popups || footing() != m_footing;
    if (!isOwn && !hasShown && mischief.below(4) != 0)
        return;
    m_game.runFor(kLongFrame, kLongFrame);
    const std::size_t whim = mischief.below(hasShown ? 5 : 12);
    if (whim == 0)
        tapAnything(mischief);
    else if (whim == 1 && m_place->popup && footing() == m_footing)
        openPopup(false); // now it reads what the message has stored
}

void HostileServer::tapAnything(Mischief& mischief) {
    m_game.runFor(2 * kLongFrame, 2 * kLongFrame); // a new popup takes no taps
    if (const std::vector<Control> controls = offeredControls(); !controls.empty() && !hasQuit()) {
        const Control& control = controls[mischief.below(controls.size())];
        const Tap tap{m_lastId, control.key};
        if (m_waysOut.contains(tap) || m_waysOut.contains({0, control.key}))
            return;
        m_lastTap = popupsOnScreen() == m_popups ? Tap{0, control.key} : tap;
        trace("  tap " + control.key);
        m_game.tap(control.place);
        m_game.runFor(kLongFrame, kLongFrame);
    }
}

HostileServer::Footing HostileServer::footing() {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    const NetworkManager& network = *GetNetworkMgr();
    Footing now{.scene = GetSceneMgr()->getCurSceneEnum(),
                .player = me.id.utf8() + me.nickname.utf8() + me.userCode.utf8() + std::to_string(me.userNum),
                .isConnecting = network.CheckMasterServerSocket() || network.CheckGameServerSocket(),
                .isReturning = ConnectMgr()->IsReconnectingToRoom() || GetPlayerMgr()->continueGame.isSet,
                .isSearching = LobbyScene::current() && LobbyScene::current()->GetAutoChallengeState().IsActive(),
                .rooms = GameSystem()->GetRoomCount(),
                .roomNum = GameSystem()->GetActiveRoomNum()};
    if (const RoomBase* room = GameSystem()->FindActiveRoom()) {
        now.roomState = static_cast<int>(room->GetRoomState());
        now.moves = GetRuleMgr()->GetTotalMove(now.roomNum);
        now.plays = room->CheckGamer();
        now.isToMove = room->CheckMyTurn();
        now.isCounting = GetRuleMgr()->IsPointDeadStoneMode(now.roomNum);
    }
    return now;
}

void HostileServer::takePlace() {
    if (footing() == m_footing && (!std::ranges::includes(popupsOnScreen(), m_popups) || !isPopupOpen()))
        openPopup(true);
    for (int attempt = 0; attempt < kAttempts && (footing() != m_footing || !isPopupOpen()); ++attempt) {
        const bool startsAfresh = attempt == kAttempts - 1;
        if (startsAfresh)
            relaunch();
        enterGround();
        openPopup(true);
        // It was the first opening that had something of the last screen in it.
        if (startsAfresh && footing().scene == m_place->ground.scene)
            m_footing = footing();
    }
    for (const mirel2d::RefPtr<BaseZ4Popup>& popup : std::vector<mirel2d::RefPtr<BaseZ4Popup>>(
             BaseZ4Popup::s_listOpenBasePopup.begin(), BaseZ4Popup::s_listOpenBasePopup.end())) {
        if (popup->getParent() && !m_popups.contains(popup.get()))
            popup->CloseForce();
    }
    if (footing() != m_footing || !isPopupOpen())
        throw std::runtime_error(m_place->name() + " does not open, or not as before; this is " + screenName());
    // Else the answer to a logout would end the program.
    GetPlayerMgr()->logoutRequested = true;
}

void HostileServer::relaunch() {
    LocalAccount{.token = Journey::kToken, .channel = LoginChannel::kGoogle}.save();
    m_game.restartClient();
}

void HostileServer::leaveEverything() {
    if (hasQuit()) {
        m_waysOut.insert(m_lastTap);
        relaunch();
    }
    GetSceneMgr()->setBackgroundTime(1); // no captures between scenes, which are slow to draw
    GetNetworkMgr()->CloseSockets();
    ConnectMgr()->EndReconnectToRoom();
    BaseZ4Popup::RemoveForceAllPopup();
    GameSystem()->RemoveAllRoom();
    if (LobbyScene* lobby = LobbyScene::current())
        lobby->StopAutoChallenge();
    CommunityMgr()->ClearCommunityData();
    PlayerMgr& player = *GetPlayerMgr();
    player.settings = m_settings;
    player.continueGame.Clear();
    player.aiGameSgf.clear();
    player.aiSceneEntered = player.firstLobbyEntry = player.connectionDenied = false;
    player.logoutRequested = true; // or the login scene would sign in by itself
    for (const int id : {MsgId::MSG_SV_SERVERINFO, MsgId::MSG_SV_USERINFO, MsgId::PROTO_RES_MONEY_DATA})
        tellClient(m_tour.first(id));
}

void HostileServer::enterGround() {
    // What an earlier message has set going may still lead elsewhere, once.
    for (int attempt = 0; attempt < kAttempts; ++attempt) {
        leaveEverything();
        m_place->ground.enter(m_tour);
        m_game.runFor(kLongFrame, kLongFrame / 2);
        if (GetSceneMgr()->getCurSceneEnum() == m_place->ground.scene)
            return;
    }
    throw std::runtime_error(m_place->name() + " cannot be entered; this is " + screenName());
}

void HostileServer::openPopup(bool isAnswered) {
    BaseZ4Popup::RemoveForceAllPopup();
    if (m_place->open) {
        const Footing before = footing();
        m_game.step(); // the last of its kind must be gone
        if (footing() == before)
            m_place->open(m_tour);
    }
    m_popups = popupsOnScreen();
    for (const int id : isAnswered ? m_place->answers : std::vector<int>())
        tellClient(Mischief::addressed(m_tour.last(id), circumstances()));
    std::erase_if(m_popups, [open = popupsOnScreen()](const void* popup) { return !open.contains(popup); });
}

bool HostileServer::isPopupOpen() const {
    return !m_place->popup || std::ranges::any_of(BaseZ4Popup::s_listOpenBasePopup, [&](const BaseZ4Popup* popup) {
        return typeid(*popup) == *m_place->popup && popup->getParent() && !popup->isClosing();
    });
}

Circumstances HostileServer::circumstances() const {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    Circumstances now{.roomNum = std::max(GameSystem()->GetActiveRoomNum(), 0),
                      .numbers = {{"mobilesubnum", boardInSight()}, {"usernum", +me.userNum}},
                      .texts = {{"usercn", textBytes(me.userCode.utf16())},
                                {"domain", server::wireText(m_game.server.address())}}};
    for (const char* field : {"id", "userid", "targetid", "targetuserid", "requserid"})
        now.texts[field] = textBytes(me.id.utf16());
    return now;
}
