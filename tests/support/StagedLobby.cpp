/*
 * Brings the client into its lobby over a real socket whose other end the test holds. The
 * constructor connects, signs a user in and changes to the lobby, in that order. After that the
 * hear methods send records as the server would and return once the client has dispatched a
 * message, while collect gathers what the client has sent into m_sent.
 */
#include "tests/support/StagedLobby.h"

#include "SingletonPack.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Clock.h"
#include "net/NetworkManager.h"
#include "state/ClientChannelMgr.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "z4render/label/CCZ4Font.h"

using namespace mirel2d;

namespace {

constexpr std::int64_t kUsualGold = 1'240'000;

// Writes the signed-in state straight into the client's managers, so no login messages are
// exchanged.
void signInAsMirae() {
    USERINFO_C me{};
    me.userNum = StagedLobby::kOwnNumber;
    me.rank = StagedLobby::kOwnRank;
    me.id.set(Utf8View("mirae"));
    me.nickname = me.id;
    me.money = kUsualGold;
    me.wins = 128;
    me.losses = 97;
    GetPlayerMgr()->SetUserInfo(me);
    GetPlayerMgr()->diamonds = 35;
    GetPlayerMgr()->firstLobbyEntry = false;
    GetClientChannelMgr()->SetCurrentGroup(2);
    GetClientChannelMgr()->SetCurrentChannel(1);
    // Taken from the stage's set clock, so the client's time starts the same on each run with the
    // same options.
    GetClientTime()->Initialize(PCTime(Clock::wallSeconds() - PCTime::kZoneOffset).GetSystemTime());
}

} // namespace

StagedLobby::StagedLobby(StageOptions options) : Stage(std::move(options)) {
    GetNetworkMgr()->ConnectToGameServer(m_listener.address(), m_listener.port());
    // Both ends must be ready: the listener has accepted the client, and the client's own socket
    // check succeeds. accept is tried again each frame until it yields a connection.
    const auto connected = [&] {
        if (!m_client)
            m_client = m_listener.accept();
        return m_client && GetNetworkMgr()->CheckGameServerSocket();
    };
    if (!waitUntil(connected))
        throw std::runtime_error("staged lobby: no connection");
    signInAsMirae();
    GetSceneMgr()->RestoreScene();
    // After a long stay in the background, scenes change without a capture of the screen, which is slow to draw.
    GetSceneMgr()->setBackgroundTime(1);
    GetSceneMgr()->ChangeScene(SCENE_LOBBY);
    runFor(1, 0.25);
}

StagedLobby::~StagedLobby() = default;

SMALLUSERINFO StagedLobby::user(int number, const std::string& nickname, int rank) {
    SMALLUSERINFO user{};
    user.userNum = number;
    user.rank = rank;
    user.id.set(Utf8View(nickname));
    // The id and the nickname are the same here, so a test can name a user by either.
    user.nickname = user.id;
    user.money = kUsualGold;
    user.siteNo = SITENO_WEB;
    return user;
}

ROOM_MOD_INFO StagedLobby::room(int number, const std::string& black, const std::string& white, int rank) {
    ROOM_MOD_INFO room{};
    room.roomNum = number;
    room.state = RoomState::Playing;
    room.userCount = 2;
    room.playerNickname[0].set(Utf8View(black));
    room.playerNickname[1].set(Utf8View(white));
    room.playerRank[0] = room.playerRank[1] = rank;
    return room;
}

void StagedLobby::hear(const server::Frame& frame) {
    // The count is read before sending, so a message that is dispatched quickly still counts as
    // new. Any dispatched message raises it, not only this one.
    const auto heard = GetNetworkMgr()->GetDispatchedCount();
    m_client->send(frame);
    // A long frame takes the socket several turns, and some systems deliver any frame only after a moment.
    const auto isHeard = [&] {
        m_client->poll();
        return GetNetworkMgr()->GetDispatchedCount() > heard;
    };
    if (!runUntil(isHeard))
        throw std::runtime_error("staged lobby: a message is not heard");
}

void StagedLobby::hearRooms(const std::vector<ROOM_MOD_INFO>& page, bool isLast) {
    ProtoMSG::RES_SV_ALLROOMINFO message;
    // This is the size of the page being sent; isLast is what marks the end of the list.
    message.set_total_num(static_cast<int>(page.size()));
    message.set_end_flag(isLast);
    message.set_array_ri(recordBytes(page));
    hear(message);
}

void StagedLobby::hearUsers(const std::vector<SMALLUSERINFO>& page, bool isLast) {
    ProtoMSG::RES_SV_ALLUSERINFO message;
    message.set_totnum(static_cast<int>(page.size()));
    message.set_endflag(isLast);
    message.set_arraysui(recordBytes(page));
    hear(message);
}

void StagedLobby::hearChange(eListModAction action, const ROOM_MOD_INFO& room) {
    ProtoMSG::MSG_SV_MODIFYROOM message;
    // The mask has all its bits set whatever the action is, so a change to only some of the fields
    // cannot be sent this way.
    message.set_rmi_data(modificationBytes<ROOMMODINFO>({{action, std::bitset<41>().set(), room}}));
    message.set_total_size(static_cast<int>(message.rmi_data().size()));
    hear(message);
}

void StagedLobby::hearChange(eListModAction action, const SMALLUSERINFO& user) {
    ProtoMSG::MSG_SV_MODIFYUSER message;
    message.set_umi_data(modificationBytes<USERMODINFO>({{action, std::bitset<64>().set(), user}}));
    message.set_total_size(static_cast<int>(message.umi_data().size()));
    hear(message);
}

void StagedLobby::collect() {
    // Gives the client a frame to send what it has ready, before everything received is added
    // behind the earlier frames.
    step();
    while (auto frame = m_client->receive())
        m_sent.push_back(std::move(*frame));
}

// A missing label and a node of another class both give an empty string, so an empty result does
// not show that the label is there.
std::string StagedLobby::textOf(std::string_view label, Node* root) {
    const auto* found = dynamic_cast<CCZ4Font*>(find(label, root));
    return found ? found->getText() : std::string();
}
