// Clients of the practice server that do not even keep to the form of a message, or of a web request.

#include "platform_common/Protocol.h"
#include "server/accounts/Account.h"
#include "server/files/Files.h"
#include "server/records/ProRecords.h"
#include "tests/support/ConnectionTo.h"
#include "tests/support/WirePlayer.h"

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <poll.h>
#include <unistd.h>

#include <list>
#include <thread>

namespace server {
namespace {

using testing::StartsWith;

TEST(HostileClient, GarbageFloodsAndDeafnessCostOnlyThatConnection) {
    TestServer server;
    WirePlayer honest(server, "Mirae"), stranger(server), babbler(server), deaf(server, "Deaf");
    stranger.send(REQ_SV_ALLCHANINFO());
    EXPECT_FALSE(stranger.receives<RES_SV_ALLCHANINFO>());
    babbler.connection().sendBytes(std::string(1000, 'G'));
    EXPECT_TRUE(server.runUntil([&] { return babbler.isCutOff(); }));

    REQ_SV_ALLROOMINFO rooms;
    rooms.set_count(INT32_MAX);
    for (int i = 0; i < 5000; ++i)
        deaf.send(rooms);
    honest.send(REQ_SV_ALLCHANINFO());
    server.step();
    EXPECT_TRUE(honest.take<RES_SV_ALLCHANINFO>());
    EXPECT_TRUE(server.runUntil([&] { return !deaf.account().isOnline(); }));
}

TEST(HostileClient, WhoOnlyConnectsMakesRoomForPlayers) {
    TestServer server;
    WirePlayer player(server, "Mirae"), idler(server);
    // They hang up at once, or this process would need more open files than a login may have. The server hears of
    // it only after it has let them all in, and Haneul behind them.
    for (int count = 0; count < 500; ++count)
        connectionTo(server.address(), server.core().gamePort());
    EXPECT_TRUE(WirePlayer(server, "Haneul").account().isOnline());
    EXPECT_TRUE(idler.isCutOff());
    EXPECT_FALSE(player.isCutOff());
}

/// A connection to the web server.
class WebVisit {
public:
    explicit WebVisit(TestServer& server) : m_socket(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        const std::string base = server.service<Files>().baseAddress();
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_port = htons(static_cast<uint16_t>(std::stoi(base.substr(base.rfind(':') + 1))));
        inet_pton(AF_INET, server.address().c_str(), &place.sin_addr);
        EXPECT_EQ(connect(m_socket, reinterpret_cast<const sockaddr*>(&place), sizeof place), 0);
    }
    ~WebVisit() { close(m_socket); }
    WebVisit(const WebVisit&) = delete;

    void say(std::string_view bytes) { send(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL); }

    /// All that comes until the server hangs up.
    std::string answerTo(std::string_view request) {
        say(request);
        std::string answer;
        char chunk[4096];
        for (ssize_t count = 0; (count = recv(m_socket, chunk, sizeof chunk, 0)) > 0;)
            answer.append(chunk, count);
        return answer;
    }

    void fallSilent() { shutdown(m_socket, SHUT_WR); }

private:
    int m_socket;
};

std::string webRequest(const std::string& path, const std::string& header = "Accept: */*") {
    return "GET " + path + " HTTP/1.1\r\nHost: localhost\r\n" + header + "\r\n\r\n";
}

std::string manyTimes(const std::string& piece, int times) {
    std::string pieces;
    while (times-- > 0)
        pieces += piece;
    return pieces;
}

TEST(HostileClient, NoWebRequestGetsAtOtherFilesOrEndsTheServer) {
    TestServer server;
    const std::string records = kRecordPath;
    EXPECT_THAT(WebVisit(server).answerTo(webRequest(records + "0.sgf")), StartsWith("HTTP/1.1 200"));
    server.service<ProRecords>().withhold(0);
    for (const std::string& path :
         {std::string("/../../../../etc/passwd"), "/" + server.databasePath(), records + "/../../../../etc/passwd",
          records + "0.sgf", records + "-1.sgf", records + "99999999999999999999.sgf", records + "0.sgf%00",
          records, std::string("/%"), std::string("/%ud800%0a"), "/" + std::string(8000, 'a'),
          "/" + std::string(9000, 'a')})
        EXPECT_THAT(WebVisit(server).answerTo(webRequest(path)), StartsWith("HTTP/1.1 4")) << path.substr(0, 80);

    const size_t pageBytes = WebVisit(server).answerTo(webRequest("/noticeList")).size();
    for (const std::string& request :
         {webRequest("/noticeList", "Range: bytes=900-"), webRequest("/noticeList", "Range: bytes=0-1,900-999"),
          webRequest("/noticeList", "Range: bytes=-99999999999999999999"),
          webRequest("/noticeList", "Range: bytes=" + manyTimes("0-,", 2600) + "0-"),
          webRequest("/noticeList", "Cookie: " + std::string(8000, 'c')),
          std::string("POST /noticeList HTTP/1.1\r\nContent-Length: 99999999999\r\n\r\nabc"),
          std::string("PUT / HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\nffffffffffffffff\r\nabc"),
          std::string("GET /noticeList"), std::string(20'000, '\xFF'), std::string()}) {
        WebVisit visit(server);
        visit.say(request);
        visit.fallSilent();
        EXPECT_LT(visit.answerTo("").size(), 2 * pageBytes) << request.substr(0, 80);
    }
    EXPECT_THAT(WebVisit(server).answerTo(webRequest("/noticeList")), StartsWith("HTTP/1.1 200"));
}

TEST(HostileClient, WebRequestsWithoutAnEndKeepNobodyWaiting) {
    TestServer server;
    std::list<WebVisit> dawdlers;
    for (int count = 0; count < 250; ++count)
        dawdlers.emplace_back(server).say("GET /noticeList HTTP/1.1\r\nCookie: ");
    // They never fall silent for long enough to be dropped.
    const std::jthread dripping([&](std::stop_token stop) {
        for (; !stop.stop_requested(); poll(nullptr, 0, 50))
            std::ranges::for_each(dawdlers, [](WebVisit& visit) { visit.say("c"); });
    });
    EXPECT_EQ(dawdlers.front().answerTo(""), "") << "it has not made room";
    EXPECT_THAT(WebVisit(server).answerTo(webRequest("/noticeList")), StartsWith("HTTP/1.1 200"));
}

} // namespace
} // namespace server
