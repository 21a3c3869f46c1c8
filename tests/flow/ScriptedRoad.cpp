/*
 * Plays the master and the game server for a test by answering request ids with canned frames. The
 * constructor serves the start-up documents, fills the table of answers and begins a poll that
 * posts itself again on the main thread. In each poll a listener takes in a newcomer, notes in
 * heard what it asked and sends the answers whose time has come. The table is read only when a
 * request arrives, so a test may replace an entry until then.
 */
#include "tests/flow/ScriptedRoad.h"

#include "CommProtoMSG.pb.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Scheduler.h"
#include "platform_common/Protocol.h"
#include "platform_common/RecordReader.h"
#include "platform_common/records/GameRecords.h"
#include "platform_common/records/LoginRecords.h"
#include "platform_common/records/RoomRecords.h"

using namespace ProtoMSG;
using server::Frame;

namespace {

template <class Message>
Frame frameOf(auto fill) {
    Message message;
    fill(message);
    return message;
}

USERINFO_C userCalled(const char* name) {
    USERINFO_C user{};
    user.userNum = 1;
    user.rank = 20;
    user.id.set(name);
    user.nickname.set(name);
    user.userCode.set(name);
    return user;
}

// One login request gets both frames, in this order: the player's own record, then the acceptance.
std::vector<Frame> acceptance() {
    return {frameOf<MSG_SV_USERINFO>([](auto& own) {
                own.set_is_mydata(true);
                own.set_ui(recordBytes(userCalled("me")));
            }),
            frameOf<RES_SV_LOGIN_ACCEPT>([](auto& accepted) {
                LOGININFO login{};
                login.group = login.channel = 1;
                accepted.set_logininfo(recordBytes(login));
                accepted.set_is_mobile_tutorial_flag(true);
            })};
}

/// That of a running game.
Frame roomEntry(uint16_t roomNum) {
    // The record is patched as raw bytes, so these offsets hold only for the present layout of
    // ROOMINFO. The number takes the first two bytes.
    std::string room = recordBytes(ROOMINFO{});
    room.replace(0, 2, recordBytes(roomNum));
    room[173] = room[389] = 1;
    room[390] = 2;
    return frameOf<RES_SV_ENTERROOM_ACCEPT>([&](auto& accepted) { accepted.set_ri(room); });
}

/// The player has Black.
Frame boardOf(uint16_t roomNum) {
    // Zeros give the record its full size. The two users lie back to back from byte 8, "me" before
    // "opp".
    std::string seats(sizeof(ROOMGAMERINFO), '\0');
    seats[4] = 1;
    seats.replace(8, 2 * sizeof(USERINFO_C), recordBytes(userCalled("me")) + recordBytes(userCalled("opp")));
    return frameOf<MSG_SV_ZURIV_DATA>([&](auto& data) {
        data.set_room_num(roomNum);
        data.set_room_gamer_info(seats);
        // Four letters and 332 zeros make the 336 bytes that bd_size announces, so both numbers
        // must change together.
        data.set_bd_data("UNIV" + std::string(332, '\0'));
        data.set_bd_size(336);
    });
}

} // namespace

// The master listens on the address of game.server, so game has to be declared before it in the
// class.
ScriptedRoad::ScriptedRoad()
    : game({.travels = false, .prepare = [](TestServer& practice) { practice.stop(); }}),
      master(std::in_place, game.server.address(), kMasterPort) {
    setenv("ZURIV_BASE_URL", site.address().c_str(), 1);
    serveDocument("Real.GameConfig.json", {R"({"ShowNotice":0})"});
    serveDocument("Real.ServerState.json", {serverState()});
    serveDocument("PatchInfo.json", {R"({"UpdateFileList":[]})"});

    // The master sends the client on to m_gameListener, which is asked for its port because the
    // client learns it only from this record.
    Ms_DestServerInfo destination{};
    destination.address.set(m_gameListener.address());
    destination.port = m_gameListener.port();
    destination.ticket = {7, 1, 1, 1, 1};
    const auto current = [](auto& greeting) { greeting.set_ver(829); };
    // The greetings share the map with the requests under their own negative keys. Both kinds of
    // login get the same acceptance.
    answers = {
        {kMasterGreeting, {frameOf<MSG_MS_CHECKVERSION>(current)}},
        {MsgId::REQ_MS_DESTSERVERINFO,
         {frameOf<RES_MS_DESTSERVERINFO>([&](auto& to) { to.set_di(recordBytes(destination)); })}},
        {kGameGreeting, {frameOf<MSG_SV_CHECKVERSION>(current)}},
        {MsgId::REQ_SV_LOGIN_MOBILE, acceptance()},
        {MsgId::REQ_SV_LOGIN, acceptance()},
        {MsgId::REQ_SV_LASTABORT_DAEGUK, {abandonedGame(false)}},
        {MsgId::REQ_SV_ALLCHANINFO, {RES_SV_ALLCHANINFO()}},
        {MsgId::REQ_SV_ENTERCHAN, {channelEntry(0)}},
        {MsgId::REQ_SV_ENTERROOM, {roomEntry(kRoom)}},
        {MsgId::REQ_SV_ALLROOMUSERINFO, {boardOf(kRoom)}},
    };
    serveInEveryFrame();
}

// The further members land behind the array inside the outer object, so they must bring their own
// leading comma, as in ,"PATCHTHREAD":1.
std::string ScriptedRoad::serverState(const std::string& furtherMembers) const {
    return R"({"ServerList":[{"ServerCode":"Q9orvun","MasterIP":")" + game.server.address() + "\"}]" +
           furtherMembers + "}";
}

void ScriptedRoad::start() {
    mirel2d::Clock::advance(5);
    GetSceneMgr()->ChangeScene(SCENE_PATCH);
}

bool ScriptedRoad::comesToShow(const std::string& textOrId, double seconds) {
    return game.travelUntil([&] { return game.shows(textOrId); }, seconds);
}

void ScriptedRoad::press(const std::string& button) {
    game.runFor(0.3, 0.1);
    game.tap(button);
}

Frame ScriptedRoad::loginRefusal(int code, std::u16string_view text) {
    return frameOf<RES_SV_LOGIN_REFUSE>([&](auto& refusal) {
        refusal.set_code(code);
        refusal.set_msg(textBytes(text));
    });
}

// The group is 1 as in the login's acceptance, and the default room is the one that the
// constructor lets the player enter.
Frame ScriptedRoad::abandonedGame(bool exists, int channel, int room) {
    return frameOf<RES_SV_LASTABORT_DAEGUK>([&](auto& game) {
        game.set_is_exist(exists);
        game.set_group_num(1);
        game.set_channel_num(channel);
        game.set_room_num(room);
    });
}

Frame ScriptedRoad::channelEntry(int32_t result) {
    return frameOf<RES_SV_ENTERCHAN_ACCEPT>(
        [&](auto& entry) { entry.set_enter_channel_info(recordBytes(result)); });
}

// A test may reset the master, after which only the game server is polled. The posted call holds
// this, so it must not run once the fixture is gone.
void ScriptedRoad::serveInEveryFrame() {
    if (master)
        serve(*master, m_masterClient, kMasterGreeting);
    serve(m_gameListener, m_gameClient, kGameGreeting);
    mirel2d::scheduler().runOnMainThread([this] { serveInEveryFrame(); });
}

void ScriptedRoad::serve(server::Listener& listener, Client& client, int greeting) {
    const double now = mirel2d::Clock::monotonicSeconds();
    // An id without an entry gets an empty list: the request is heard but not answered. With now
    // at 10 and a delay of 2, a frame goes out in the first poll at 12 or later.
    const auto answer = [&](int id) {
        for (const Frame& frame : answers[id])
            client.delayed.emplace_back(now + delay, frame);
    };
    if (auto newcomer = listener.accept()) {
        // The queue is replaced along with the connection, so answers meant for the former client
        // are dropped.
        client = {std::move(newcomer), {}};
        answer(greeting);
    }
    while (const auto request = client.connection ? client.connection->receive() : std::nullopt) {
        heard.push_back(*request);
        answer(request->id);
    }
    // Only the front is looked at, so frames keep their order even if a test shortens the delay in
    // between. The queue is filled only beside a connection and cleared with it, hence no check
    // for null.
    for (; !client.delayed.empty() && client.delayed.front().first <= now; client.delayed.pop_front())
        client.connection->send(client.delayed.front().second);
}
