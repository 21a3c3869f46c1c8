/*
 * Plays the server's part against the launched game's network manager and checks what reaches the
 * handlers, what is logged and what the client sends. Data and time are moved separately:
 * pumpUntil() runs engine frames of zero length and polls the peer, while passSeconds() lets game
 * time pass without polling. connect() fills peer, which settle() and sentByClient() need. Both of
 * these send a marker frame behind the earlier traffic, and its arrival tells that the rest is
 * through.
 */
#include "net/NetworkManager.h"

#include "CommProtoMSG.pb.h"
#include "betting/AlarmPopup.h"
#include "dispatch/PacketProcessManager.h"
#include "flow/cSceneManager.h"
#include "flow/cZoneManager.h"
#include "mirel2d/base/Director.h"
#include "net/CCommProto.h"
#include "platform_common/MessageId.h"
#include "ranking/BadNetworkPopups.h"
#include "server/Listener.h"
#include "tests/net/Wire.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Stage.h"
#include "text/CCZ4FontEx.h"
#include "z4/system/Z4Device.h"

#include <gmock/gmock.h>

using namespace ProtoMSG;
using server::Frame;
using server::int32Bytes;
using server::Packing;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// An id that the game has no use for.
constexpr int kTestId = 30'000;

/// Keeps the frames that the dispatcher hands out.
struct Inbox : mirel2d::Ref {
    std::vector<Frame> frames;
    std::vector<uint64_t> engineFrames;
    std::function<void()> afterEach = [] {};

    ~Inbox() override { GetPacketProcessMan()->RemovePPFunc(this); }
    void listenTo(int id) { GetPacketProcessMan()->AddPPFunc(id, this, &Inbox::keep); }

    bool keep(char* frame, int length) {
        const FrameHeader header = FrameHeader::of(frame);
        EXPECT_TRUE(header.state == FrameHeader::kPlain && !header.isCompressed());
        frames.emplace_back(header.id, std::string(frame + FrameHeader::kSize, frame + length));
        engineFrames.push_back(mirel2d::Director::getInstance()->getTotalFrames());
        // Comes last: both lists already hold the frame, so a callback can go by their size, and
        // the callback may let go of this very inbox.
        afterEach();
        return true;
    }
};

/// The launched game, and a game server for it to connect to.
struct Network : testing::Test {
    // Members are built in this order and destroyed in reverse, so the stage stands before
    // GetNetworkMgr() is called and until the inbox has signed off.
    Stage stage;
    LogCapture log;
    Inbox inbox;
    NetworkManager& network = *GetNetworkMgr();
    server::Listener listener;
    std::unique_ptr<server::Connection> peer;

    Network() { inbox.listenTo(kTestId); }

    /// Engine frames that take none of the game's time.
    bool pumpUntil(const std::function<bool()>& condition) {
        // Client and server take turns. peer is tested each time because it is null until accept()
        // succeeds and again once a test drops it.
        const auto pump = [&] {
            mirel2d::Director::getInstance()->step(0);
            if (peer)
                peer->poll();
        };
        return repeatUntil(pump, condition);
    }
    void passSeconds(int seconds) {
        for (; seconds > 0; --seconds)
            mirel2d::Director::getInstance()->step(1);
    }

    void connect() {
        network.ConnectToGameServer(listener.address(), listener.port());
        ASSERT_TRUE(pumpUntil([&] { return network.CheckGameServerSocket() && (peer = listener.accept()); }));
    }

    /// Waits until the client has handled all that the server has sent.
    void settle() {
        // Frames are handed out in the order they were sent, so once this one is the newest in the
        // inbox, those before it have been dealt with.
        const Frame last(kTestId, "the last one");
        peer->send(last);
        ASSERT_TRUE(pumpUntil([&] { return !inbox.frames.empty() && inbox.frames.back() == last; }));
        inbox.frames.pop_back();
        inbox.engineFrames.pop_back();
    }

    /// All that the client has sent since the last call. It counts as a request itself.
    std::vector<Frame> sentByClient() {
        // This empty frame marks the end of what the client has sent: the peer reads up to it, and
        // then it is taken out of the result.
        CCommMsg last;
        last.SetHeader(kTestId);
        network.SendPacketToGameServer(&last);
        std::vector<Frame> frames;
        EXPECT_TRUE(pumpUntil([&] {
            if (const auto frame = peer->receive())
                frames.push_back(*frame);
            return !frames.empty() && frames.back().id == kTestId;
        }));
        std::erase(frames, Frame(kTestId));
        return frames;
    }
};

TEST_F(Network, TheMasterIsAskedOnItsOwnPortAndMayLeave) {
    network.ConnectToMasterServer();
    EXPECT_EQ(log.count("no master server"), 1);

    // The state below names port 1234 but the listener sits on 20890, so an accepted connection
    // shows that the state's port was not used.
    server::Listener master(server::Listener::addressOfThisProcess(), 20890);
    cZoneManager::sharedClass()->addServerState({"q9orvun", master.address(), 1234, true});
    inbox.listenTo(MsgId::MSG_MS_CHECKVERSION);
    inbox.afterEach = [&] {
        REQ_MS_DESTSERVERINFO request;
        request.set_group(3);
        request.set_nation(0);
        CCommProto frame;
        frame.SetData(MsgId::REQ_MS_DESTSERVERINFO, request);
        network.SendPacketToMasterServer(&frame);
    };

    network.ConnectToMasterServer();
    ASSERT_TRUE(pumpUntil([&] { return (peer = master.accept()) != nullptr; }));
    peer->send(MSG_MS_CHECKVERSION());
    std::optional<Frame> request;
    ASSERT_TRUE(pumpUntil([&] { return (request = peer->receive()).has_value(); }));
    EXPECT_EQ(request->as<REQ_MS_DESTSERVERINFO>().value().group(), 3);
    peer.reset();
    ASSERT_TRUE(pumpUntil([&] { return log.count("OnDisconnectFromMasterServer") == 1; }));
    EXPECT_FALSE(network.CheckMasterServerSocket());
    EXPECT_EQ(log.count("OnDisconnectFromGameServer"), 0);
}

TEST_F(Network, AFailureKnownAtOnceIsReportedForTheNewConnection) {
    // A working connection comes first, to show that a failing second attempt gives it up: the
    // peer must see its end.
    connect();
    network.ConnectToGameServer("", 1);
    passSeconds(1);
    EXPECT_THAT(log.lines(), ElementsAre("socket error 1", "OnDisconnectFromGameServer()"));
    EXPECT_FALSE(network.CheckGameServerSocket());
    EXPECT_TRUE(pumpUntil([&] { return peer->ended(); }));

    log.clear();
    cZoneManager::sharedClass()->addServerState({"q9orvun", "", 0, true});
    network.ConnectToMasterServer();
    passSeconds(1);
    EXPECT_THAT(log.lines(), ElementsAre("socket error 1", "OnDisconnectFromMasterServer()"));
}

TEST_F(Network, EachEngineFrameHandlesOneFrameOrOneBundle) {
    connect();
    // The five frames travel as three: one plain, one large and compressed, and a bundle of the
    // last three, which is handled whole within a single engine frame.
    const std::vector<Frame> frames{
        {kTestId, "a"}, {kTestId, std::string(500'000, 'b')}, {kTestId, "c"}, {kTestId, ""}, {kTestId, "e"}};
    std::string stream = peer->encode(frames[0]);
    stream += peer->encode(frames[1], Packing::Zlib);
    stream += peer->encode(Frame::bundle(std::span(frames).subspan(2)), Packing::Zlib);
    peer->sendBytes(stream);
    settle();
    EXPECT_TRUE(inbox.frames == frames);
    const uint64_t first = inbox.engineFrames.at(0);
    EXPECT_THAT(inbox.engineFrames, ElementsAre(first, first + 1, first + 2, first + 2, first + 2));
}

TEST_F(Network, ABundleIsWalkedOnlyAsFarAsItIsSound) {
    connect();
    // 17 bytes: a header of 16 and a body of one. claiming() overwrites the body length, the four
    // bytes at offset 4.
    const std::string inner = server::plainBytes({kTestId, "x"});
    const auto claiming = [&](int length) { return std::string(inner).replace(4, 4, int32Bytes(length)); };
    // The body is the count, the length of the block and the block. A lengthError of 1 states 18
    // bytes where inner has 17.
    const auto bundle = [](int count, const std::string& block, int lengthError = 0) {
        return Frame(185, int32Bytes(count) + int32Bytes(block.size() + lengthError) + block);
    };
    // The number is how many inner frames must reach the inbox. The count is an upper limit, and
    // the walk stops at the first unsound frame but keeps those before it. A length of -16 would
    // make a frame 0 bytes long, so the walk would stand still; INT32_MAX overflows once the
    // header is added. A wrong block length voids the whole bundle. A bundle inside a bundle, with
    // a plain frame behind it, gives one frame, not two.
    const std::pair<Frame, size_t> cases[] = {
        {bundle(1, inner + inner), 1},
        {bundle(9, inner + inner), 2},
        {bundle(-1, inner), 0},
        {bundle(9, inner + "no" + inner), 1},
        {bundle(9, inner + inner.substr(0, 15)), 1},
        {bundle(9, inner + claiming(2)), 1},
        {bundle(9, inner + claiming(-16)), 1},
        {bundle(9, inner + claiming(INT32_MAX)), 1},
        {bundle(1, inner, 1), 0},
        {bundle(1, inner + 'x', -1), 0},
        {bundle(2, server::plainBytes(bundle(1, inner)) + inner), 1},
    };
    for (const auto& [frame, handled] : cases) {
        inbox.frames.clear();
        peer->send(frame);
        settle();
        EXPECT_EQ(inbox.frames.size(), handled) << testing::PrintToString(frame.body);
    }
}

TEST_F(Network, BadFramesAreDroppedAndTheNextOneCounts) {
    connect();
    // Listening for this id shows that the heartbeat sent below is not handed to handlers.
    inbox.listenTo(MsgId::SV_HEARTBEAT);
    std::string damaged = peer->encode({kTestId, "damaged"});
    ++damaged.back();
    peer->sendBytes(server::plainBytes({kTestId, "not scrambled"}) + damaged);
    peer->send({-5, "no such id"});
    peer->send({MsgId::SV_HEARTBEAT});
    settle();
    EXPECT_THAT(inbox.frames, IsEmpty());
    EXPECT_THAT(log.lines(), ElementsAre("error > updatePacket() signal(0)", testing::HasSubstr("damaged"),
                                         "error > updatePacket() signal(-5)"));
}

TEST_F(Network, AFloodIsHeldBackAndNothingIsLost) {
    connect();
    std::vector<Frame> flood;
    for (int i = 0; i < 150; ++i) {
        // Frames 49, 99 and 149 have 327,000 bytes, which makes some 2.3 million in all. The fill
        // bytes differ, so a lost, doubled or swapped frame would show.
        flood.emplace_back(kTestId, std::string(i % 50 == 49 ? 327'000 : 9'000 + i, static_cast<char>(i)));
        peer->send(flood.back());
    }
    settle();
    EXPECT_TRUE(inbox.frames == flood);
}

TEST_F(Network, AServerGoneInTheMiddleOfAFrameIsMissedAfterItsWholeOnes) {
    connect();
    // Checked at each frame handed out: the loss may not be logged while whole frames are waiting.
    inbox.afterEach = [&] { EXPECT_THAT(log.lines(), IsEmpty()); };
    const std::vector<Frame> whole{{kTestId, "a"}, {kTestId, "b"}, {kTestId, "c"}};
    for (const Frame& frame : whole)
        peer->send(frame);
    peer->sendBytes(peer->encode({kTestId, "torn"}).substr(0, 18));
    peer.reset();
    ASSERT_TRUE(pumpUntil([&] { return !log.lines().empty(); }));
    passSeconds(60);
    EXPECT_THAT(log.lines(), ElementsAre("OnDisconnectFromGameServer()"));
    EXPECT_EQ(inbox.frames, whole);
}

TEST_F(Network, AConnectionThatAHandlerReplacesOrClosesIsNotMissed) {
    // Four frames are sent and the server leaves. The handler acts on the second one, when the
    // socket is already down but two frames are still waiting.
    const auto loseWhileHandling = [&](const std::function<void()>& handler) {
        connect();
        inbox.frames.clear();
        inbox.afterEach = [&] {
            if (inbox.frames.size() == 2)
                handler();
        };
        for (int i = 0; i < 4; ++i)
            peer->send({kTestId});
        peer.reset();
        ASSERT_TRUE(pumpUntil([&] { return inbox.frames.size() == 2; }));
        EXPECT_FALSE(network.CheckGameServerSocket()) << "it is lost already";
    };
    loseWhileHandling([&] { network.ConnectToGameServer(listener.address(), listener.port()); });
    ASSERT_TRUE(pumpUntil([&] { return network.CheckGameServerSocket() && (peer = listener.accept()); }));
    settle();
    EXPECT_EQ(inbox.frames.size(), 4u) << "what the old server has said still counts";

    // Closing, unlike reconnecting, discards the two waiting frames, so the inbox stays at 2. In
    // neither case does the log mention a loss.
    loseWhileHandling([&] { network.CloseSockets(); });
    passSeconds(60);
    EXPECT_EQ(inbox.frames.size(), 2u);
    EXPECT_THAT(log.lines(), IsEmpty());
}

TEST_F(Network, AHandlerMayCloseTheConnectionAndRemoveOtherHandlersAndItself) {
    connect();
    // Three handlers now share the id. Both frames of the bundle must reach inbox although it
    // closes the connection at the first, while leaving is gone after one.
    auto second = std::make_unique<Inbox>();
    second->listenTo(kTestId);
    auto leaving = mirel2d::makeRef<Inbox>();
    leaving->listenTo(kTestId);
    int farewells = 0;
    leaving->afterEach = [&] {
        leaving.reset();
        ++farewells; // found through the handler, which must still be there
    };
    inbox.afterEach = [&] {
        second.reset();
        network.CloseGameServerSocket();
    };
    peer->send(Frame::bundle(std::vector<Frame>(2, {kTestId, "bye"})));
    ASSERT_TRUE(pumpUntil([&] { return peer->ended(); }));
    EXPECT_EQ(inbox.frames.size(), 2u);
    EXPECT_EQ(farewells, 1);
    EXPECT_THAT(log.lines(), IsEmpty());
}

TEST_F(Network, FiftySecondsOfSilenceAreBrokenByAHeartbeat) {
    connect();
    // The marker from sentByClient() restarts the silence, so 50 and 50 seconds do not add up. A
    // heartbeat comes in second 51 and restarts the wait itself: 51 + 51 + 50 seconds give two.
    passSeconds(50);
    EXPECT_THAT(sentByClient(), IsEmpty());
    passSeconds(50);
    EXPECT_THAT(sentByClient(), IsEmpty());
    passSeconds(51);
    EXPECT_THAT(sentByClient(), ElementsAre(Frame(105)));
    passSeconds(51 + 51 + 50);
    EXPECT_THAT(sentByClient(), ElementsAre(Frame(105), Frame(105)));
}

TEST_F(Network, TheFirstChangeOfTheDevicesNetworkIsALostConnection) {
    network.StartCheckNetworkState();
    passSeconds(3);
    EXPECT_THAT(log.lines(), IsEmpty());
    // Three changes follow and CheckNetworkValid() keeps up with each, yet the log gets one line
    // in total.
    for (const int status : {kZ4NoNetwork, kZ4NetworkAvailable, kZ4NoNetwork}) {
        z4SetNetworkStatus(status);
        passSeconds(2);
        EXPECT_EQ(network.CheckNetworkValid(), status != kZ4NoNetwork);
    }
    EXPECT_THAT(log.lines(), ElementsAre("OnDisconnectFromClient()"));
}

struct Probe : Network {
    using Seconds = std::vector<int>;
    // The sequence number last seen from the client. Numbers go up by one and carry on over a new
    // connection.
    int64_t newestProbe = 0;

    void switchProbe(bool on) {
        MSG_SV_SERVER_CONFIGINFO switches;
        switches.set_check_network_condition(on);
        peer->send(switches);
        settle();
    }
    void answer(int64_t sequence) {
        PROTO_SV_NETWORK_CONDITION reply;
        reply.set_check_seq(sequence);
        peer->send(reply);
        settle();
    }
    void enterLobby() {
        GetSceneMgr()->AddScene(SCENE_LOBBY, mirel2d::makeAutoreleased<cSceneBase>());
        stage.show(GetSceneMgr()->GetScene(SCENE_LOBBY, true));
    }

    /// At which of the next seconds a probe comes; 0 is one that came before.
    Seconds probesWithin(int seconds, bool answering = false) {
        Seconds times;
        // Round 0 lets no time pass and gathers what was sent earlier. Every frame found must be a
        // probe with the next number.
        for (int second = 0; second <= seconds; ++second) {
            passSeconds(second > 0);
            for (const Frame& frame : sentByClient()) {
                EXPECT_EQ(frame.as<PROTO_SV_NETWORK_CONDITION>().value().check_seq(), ++newestProbe);
                times.push_back(second);
                if (answering)
                    answer(newestProbe);
            }
        }
        return times;
    }
    static bool noticeShown() { return BadNetworkNotifyPopup::s_instance; }
};

TEST_F(Probe, AnsweredItComesEveryTenSecondsInPlaceOfTheHeartbeat) {
    connect();
    switchProbe(true);
    EXPECT_EQ(probesWithin(25, true), (Seconds{0, 10, 20}));
    switchProbe(true);
    EXPECT_EQ(probesWithin(10, true), (Seconds{0, 10}));

    passSeconds(120);
    EXPECT_THAT(sentByClient(), testing::Not(testing::Contains(Frame(105))));
    switchProbe(false);
    passSeconds(51);
    EXPECT_THAT(sentByClient(), ElementsAre(Frame(105)));
}

TEST_F(Probe, UnansweredItWarnsInTheLobbyUntilTheNewestIsAnswered) {
    enterLobby();
    connect();
    switchProbe(true);
    // Without answers the gap is 2 seconds. At second 6 the notice comes instead of a fourth
    // probe, and an answer to number 2, the last but one, does not prevent it.
    EXPECT_EQ(probesWithin(5), (Seconds{0, 2, 4}));
    answer(newestProbe - 1);
    EXPECT_FALSE(noticeShown());
    passSeconds(1);
    EXPECT_TRUE(noticeShown());

    // Answering number 3 now is too late to close the notice. Probe number 4 comes 5 seconds
    // later, and its answer closes it.
    answer(newestProbe);
    EXPECT_EQ(probesWithin(5), (Seconds{5}));
    EXPECT_TRUE(noticeShown());
    answer(newestProbe);
    EXPECT_FALSE(noticeShown());

    // 10 seconds to the next probe, two more at gaps of 2, then 2 to the notice: 16.
    passSeconds(16);
    EXPECT_TRUE(noticeShown());
    switchProbe(false);
    EXPECT_FALSE(noticeShown());
}

TEST_F(Probe, ItEndsWithTheConnectionAndBeginsWithTheNext) {
    connect();
    switchProbe(true);
    EXPECT_EQ(probesWithin(7), (Seconds{0, 2, 4}));
    EXPECT_FALSE(noticeShown()) << "not in the lobby";
    peer.reset();
    ASSERT_TRUE(pumpUntil([&] { return !network.CheckGameServerSocket(); }));
    passSeconds(30);
    connect();
    // No new switch message is sent. The probe has number 4, so none was counted in the 30 seconds
    // between.
    EXPECT_EQ(probesWithin(0), (Seconds{0}));
}

struct Shutdown : Network {
    void announce(int seconds) {
        PROTO_MSG_SHUTDOWN notice;
        notice.set_shutdown_second(seconds);
        peer->send(notice);
        settle();
    }

    /// The alarms of the next seconds, by the second.
    std::map<int, std::string> alarmsWithin(int seconds) {
        std::map<int, std::string> alarms;
        // Popups are cleared each round, so an alarm counts just for the second it appears in.
        for (int second = 0; second <= seconds; ++second) {
            passSeconds(second > 0);
            for (const AlarmPopup* alarm : Stage::findAll<AlarmPopup>())
                alarms[second] += alarm->getControlAsCCZ4FontEx("<text>1_2")->getText();
            BaseZ4Popup::RemoveAllPopup();
        }
        return alarms;
    }
};

TEST_F(Shutdown, ThePlayerIsWarnedAtWholeMinutesAndInTheLastSeconds) {
    const auto warning = [](int second, const char* time) {
        return testing::Pair(second, testing::HasSubstr(time));
    };
    connect();
    announce(185);
    // After 5 seconds 180 are left, which is 3 minutes; after 65 and 125 it is 120 and 60, and
    // after 175 and 180 it is 10 and 5.
    EXPECT_THAT(alarmsWithin(400),
                ElementsAre(warning(5, "3 minutes"), warning(65, "2 minutes"), warning(125, "1 minute"),
                            warning(175, "10 seconds"), warning(180, "5 seconds")));
    announce(60);
    EXPECT_THAT(alarmsWithin(40), ElementsAre(warning(0, "1 minute")));
    // A negative time silences the warnings. 20 of the 60 seconds were left, so those for 10 and 5
    // would fall within the next 100.
    announce(-1);
    EXPECT_THAT(alarmsWithin(100), IsEmpty());
}

} // namespace
