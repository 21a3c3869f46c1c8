/*
 * Runs a real ClientSocket against a server::Listener in the same process. The fixture is the
 * socket's delegate and writes down each event as text and each packet as a decoded frame, which
 * the tests then compare. A test drives both ends itself, mostly through pollUntil, which turns
 * the client and the accepted peer until a condition holds. Connecting therefore has two halves,
 * Connect and finishConnecting, and some tests act between them.
 */
#include "mirel2d/base/Clock.h"
#include "net/ClientSocket.h"
#include "server/Listener.h"
#include "tests/net/Wire.h"
#include "tests/support/TempDir.h"

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/resource.h>
#include <unistd.h>

using mirel2d::Clock;
using server::Frame;
using testing::ElementsAre;

namespace {

/// A socket whose host has the addresses that the test gives it.
struct SocketWithAddresses : ClientSocket {
    using ClientSocket::ClientSocket;
    std::vector<std::pair<std::string, uint16_t>> triedFirst;

    std::deque<Address> Resolve(const std::string& host, uint16_t port) const override {
        std::deque<Address> addresses = ClientSocket::Resolve(host, port);
        // Pushing to the front in reverse keeps the order of the list: {A, B} pushes B, then A,
        // and gives A, B and then the real addresses. An entry that resolves to nothing throws at
        // at(0).
        for (auto other = triedFirst.rbegin(); other != triedFirst.rend(); ++other)
            addresses.push_front(ClientSocket::Resolve(other->first, other->second).at(0));
        return addresses;
    }
};

/// A port that never answers: its one place for a waiting client is taken.
struct DeafPort {
    int listening = socket(AF_INET, SOCK_STREAM, 0);
    int waiting = socket(AF_INET, SOCK_STREAM, 0);
    uint16_t port = 0;

    DeafPort() {
        sockaddr_in place{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t size = sizeof place;
        auto* generic = reinterpret_cast<sockaddr*>(&place);
        // The order matters: bind with port 0 lets the system choose a port, getsockname writes it
        // into place, and only then can connect reach it. The waiting client is never accepted, so
        // it keeps the queue full until the destructor closes it.
        EXPECT_TRUE(bind(listening, generic, size) == 0 && listen(listening, 0) == 0 &&
                    getsockname(listening, generic, &size) == 0 && connect(waiting, generic, size) == 0);
        port = ntohs(place.sin_port);
    }
    ~DeafPort() {
        close(waiting);
        close(listening);
    }
};

struct Socket : testing::Test, ClientSocketEventDelegate {
    const std::string nobody = server::Listener::addressOfThisProcess();
    TempHome home;
    server::Listener listener;
    std::unique_ptr<server::Connection> peer;
    SocketWithAddresses socket{this};
    std::vector<std::string> events;
    std::vector<Frame> frames;

    void OnConnect(ClientSocket*) override { events.push_back("connected"); }
    void OnDisConnect(ClientSocket*) override { events.push_back("disconnected"); }
    void OnError(ClientSocket*, int code) override { events.push_back("error " + std::to_string(code)); }
    void OnCompletePacket(ClientSocket*, const char* frame, int length) override {
        // readByClient copies the bytes, so the stored frame does not depend on the socket's
        // buffer. A packet that cannot be decoded throws here.
        frames.push_back(readByClient({frame, static_cast<size_t>(length)}).value());
    }

    // The peer is empty until accept succeeds and after a test resets it, hence the check. Gives
    // false after the 20 real seconds of repeatUntil.
    bool pollUntil(const std::function<bool()>& condition) {
        const auto poll = [&] {
            socket.Update();
            if (peer)
                peer->poll();
        };
        return repeatUntil(poll, condition);
    }
    bool disconnects() {
        // Only the last event counts, so a test that goes through several failures must clear the
        // events first, or the old one would satisfy this at once.
        return pollUntil([&] { return !events.empty() && events.back() == "disconnected"; });
    }

    void connect(const std::string& host = "127.0.0.1") {
        ASSERT_TRUE(socket.Connect(host, listener.port(), 10));
        finishConnecting();
    }
    void finishConnecting() {
        // The assignment is part of the condition: accept is asked only once the client is
        // connected, and its result, empty ones included, replaces the former peer.
        ASSERT_TRUE(pollUntil([&] { return socket.IsConnected() && (peer = listener.accept()); }));
    }

    void send(const Frame& frame) {
        const std::string plain = server::plainBytes(frame);
        socket.SendData(plain.data(), plain.size());
    }
    // Empty when the peer has found a fault, which lets a loop read until the connection is
    // spoiled. A timeout also gives empty, but fails the test.
    std::optional<Frame> atServer() {
        std::optional<Frame> frame;
        EXPECT_TRUE(pollUntil([&] { return (frame = peer->receive()) || !peer->fault().empty(); }));
        return frame;
    }
};

TEST_F(Socket, AddressesThatRefuseArePassedOverInSilence) {
    socket.triedFirst = {{nobody, 1}, {"::1", 1}, {"224.0.0.1", 1}};
    connect();
    EXPECT_THAT(events, ElementsAre("connected"));
}

TEST_F(Socket, TheLastFailureIsReportedWithItsCause) {
    // An empty host, a multicast address, to which TCP cannot connect, and an address where nobody
    // listens each have a code of their own. A single "disconnected" follows in all three cases.
    for (const auto& [host, error] :
         {std::pair<std::string, const char*>("", "error 1"), {"224.0.0.1", "error 5"}, {nobody, "error 7"}}) {
        events.clear();
        socket.Connect(host, 1, 10);
        ASSERT_TRUE(disconnects());
        EXPECT_THAT(events, ElementsAre(error, "disconnected"));
    }
}

TEST_F(Socket, AnAttemptEndsAfterTenSecondsWhateverTheCalendarSays) {
    const DeafPort deaf;
    Clock::set(1'000'000);
    ASSERT_TRUE(socket.Connect("127.0.0.1", deaf.port, 10));
    // Moving the calendar by a million must not count, only advance does: 9.9 seconds pass without
    // an event, and 0.2 more make 10.1 and end the attempt.
    Clock::set(2'000'000);
    Clock::advance(9.9);
    socket.Update();
    EXPECT_THAT(events, ElementsAre());
    Clock::set(0);
    Clock::advance(0.2);
    socket.Update();
    EXPECT_THAT(events, ElementsAre("error 6", "disconnected"));
}

TEST_F(Socket, TheSystemAsksAfterBothEndsOfASilentLine) {
    connect();
    int ends = 0;
    for (int descriptor = 0; descriptor < FD_SETSIZE; ++descriptor) {
        int asks = 0;
        socklen_t size = sizeof asks;
        // getsockopt fails for numbers that are closed or are no sockets, so these add nothing.
        // What remains is the client's end and the accepted one.
        ends += getsockopt(descriptor, SOL_SOCKET, SO_KEEPALIVE, &asks, &size) == 0 && asks;
    }
    EXPECT_EQ(ends, 2);
}

TEST_F(Socket, WorksWithADescriptorAboveAThousand) {
    rlimit limit{};
    getrlimit(RLIMIT_NOFILE, &limit);
    limit.rlim_cur = std::min<rlim_t>(limit.rlim_max, 2048);
    if (limit.rlim_cur < 2048 || setrlimit(RLIMIT_NOFILE, &limit) != 0)
        GTEST_SKIP() << "this machine allows no such descriptor";
    std::vector<int> below;
    // dup returns the lowest free number, so once it reaches 1100 all those below are taken and
    // the next sockets lie above FD_SETSIZE, commonly 1024, where select cannot be used. A failing
    // dup gives -1 and ends the loop too.
    do
        below.push_back(dup(STDERR_FILENO));
    while (below.back() >= 0 && below.back() < 1100);
    connect();
    peer->send({7, "hello"});
    EXPECT_TRUE(pollUntil([&] { return frames.size() == 1; }));
    std::ranges::for_each(below, close);
}

TEST_F(Socket, FramesArriveSplitJoinedAndAmongGarbage) {
    connect();
    const std::vector<Frame> sent{{1, "split"}, {2, "joined"}, {3, ""}, {4, "after garbage"}};
    for (const char byte : peer->encode(sent[0])) {
        // Checked before each byte goes out, so a frame handed over before its last byte is
        // caught.
        EXPECT_TRUE(frames.empty());
        peer->sendBytes({&byte, 1});
        socket.Update();
    }
    std::string stream = peer->encode(sent[1]);
    // An empty body makes the shortest frame, and the reader has to find the start of the next one
    // behind 1000 bytes that belong to none.
    stream += peer->encode(sent[2]) + std::string(1000, 'G');
    peer->sendBytes(stream + peer->encode(sent[3]));
    ASSERT_TRUE(pollUntil([&] { return frames.size() == sent.size(); }));
    EXPECT_EQ(frames, sent);
    EXPECT_FALSE(socket.CheckUseBuffer());
}

TEST_F(Socket, TheLongestFrameArrivesAndALongerOneEndsTheConnection) {
    connect();
    // With the 16 bytes taken off here, the whole frame is exactly 327,680 bytes. One more
    // character in the body goes over the limit.
    const Frame longest(1, std::string(327'680 - 16, 'x'));
    peer->send(longest);
    peer->send({2, longest.body + 'x'});
    ASSERT_TRUE(disconnects());
    EXPECT_TRUE(frames == std::vector{longest});
}

TEST_F(Socket, KeysCountFromOneOnEachConnection) {
    for (int connection = 0; connection < 2; ++connection) {
        ASSERT_TRUE(socket.Connect("127.0.0.1", listener.port(), 10));
        // Sent before the connection stands, this frame must vanish without using up a key: the
        // first frame the server sees is id 1.
        send({999, "too early"});
        finishConnecting();
        // 300 frames take the key beyond what one byte holds, and bodies of 20 to 6000 bytes add
        // up to 903,000 bytes per connection.
        for (int id = 1; id <= 300; ++id)
            send({id, std::string(id * 20, 'x')});
        for (int id = 1; id <= 300 && !HasFailure(); ++id)
            EXPECT_TRUE(atServer() == Frame(id, std::string(id * 20, 'x'))) << id << ": " << peer->fault();
        // Closing this way reports nothing, which is why only the two "connected" events remain.
        socket.Close(false);
    }
    EXPECT_THAT(events, ElementsAre("connected", "connected"));
}

TEST_F(Socket, AServerThatDoesNotReadCostsWholeFramesOnly) {
    connect();
    const Frame large(1, std::string(200'000, 'x'));
    while (!socket.CheckUseBuffer())
        send(large);
    // Another 6,000,000 bytes on top of a buffer already in use, so that frames get dropped. Those
    // that do arrive must still be whole.
    for (int i = 0; i < 30; ++i)
        send(large);

    // The server reads no further until its frames are taken, and the system's buffers need not hold the rest.
    while (socket.CheckUseBuffer())
        ASSERT_TRUE(atServer() == large);
    send({2, "after the jam"});
    // Takes the large frames still under way. The small one never comes out, because its key no
    // longer follows the last one received, and the fault ends the loop.
    while (const auto frame = atServer())
        ASSERT_TRUE(frame == large);
    EXPECT_EQ(peer->fault(), "key out of order") << "the gap tells the server of the loss";
}

TEST_F(Socket, OnlyAGatewayGetsThePreamble) {
    const std::string preamble =
        "tgw_17_forward\r\nHost: localhost: " + std::to_string(listener.port()) + "\r\n\r\n";
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {"", "localhost", ""}, {"localhost", "127.0.0.1", ""}, {"localhost", "localhost", preamble}};
    for (const auto& [domain, host, expected] : cases) {
        home.write("settings.ini", "gateway_domain = " + domain);
        connect(host);
        send({1, "first"});
        EXPECT_EQ(atServer(), Frame(1, "first"));
        EXPECT_EQ(peer->preamble(), expected);
    }
}

TEST_F(Socket, SendingToAServerThatHasGoneIsNoSignal) {
    connect();
    peer.reset();
    // The first write to a closed peer usually still succeeds; only after the peer's reset does a
    // write raise SIGPIPE, which would end the process. Hence several sends.
    for (int i = 0; i < 10; ++i)
        send({1, "anybody?"});
    ASSERT_TRUE(disconnects());
    EXPECT_THAT(events, ElementsAre("connected", "disconnected"));
}

} // namespace
