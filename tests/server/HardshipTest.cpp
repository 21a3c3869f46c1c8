// A machine that does not give the server what it needs, and players who leave nothing to the others.

#include "mirel2d/base/Paths.h"
#include "tests/support/TempDir.h"
#include "tests/support/WireGamer.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <list>

namespace server {
namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

TEST(Start, APortInUseOrADamagedDatabaseIsOneClearLine) {
    TestServer server;
    server.stop();
    for (const uint16_t port : {20890, 20880, 32002}) {
        const Listener other(server.address(), port);
        EXPECT_THAT([&] { server.start(); },
                    ThrowsMessage<std::exception>(HasSubstr(std::to_string(port) + ": Address already in use")));
        server.stop();
    }
    EXPECT_THROW(Server({.address = "0.0.0.0"}, nullptr), std::invalid_argument);

    std::string damaged = readFile(server.databasePath());
    ASSERT_GT(damaged.size(), 9000u);
    damaged.replace(4096, 4096, 4096, '\x55');
    std::ofstream(server.databasePath(), std::ios::binary) << damaged;
    EXPECT_THAT([&] { server.start(); }, ThrowsMessage<StoreError>(HasSubstr(server.databasePath())));
    EXPECT_TRUE(readFile(server.databasePath()) == damaged);
}

TEST(Start, OnlyTheOwnerCanReadWhatIsKept) {
    using std::filesystem::perms;
    const auto rightsOf = [](const std::string& path) { return std::filesystem::status(path).permissions(); };
    const TempHome home;
    mirel2d::Paths::setWritableFolder(home.path() + "new/folder/");
    const std::string folder = mirel2d::Paths::writableFolder();
    EXPECT_EQ(rightsOf(folder), perms::owner_all);

    Store first(folder + "first");
    first.define("CREATE TABLE letters (text TEXT)");
    for (const char* part : {"", "-wal", "-shm"}) { // as a server that was killed may have left them in the past
        std::filesystem::copy(folder + "first" + part, folder + "second" + part);
        std::filesystem::permissions(folder + "second" + part, perms::owner_all | perms::others_all);
    }
    const Store second(folder + "second");
    for (const char* file : {"first", "first-wal", "first-shm", "second", "second-wal", "second-shm"})
        EXPECT_EQ(rightsOf(folder + file), perms::owner_read | perms::owner_write) << file;
}

struct Crowd : testing::Test {
    TestServer server;
    WireGamer mirae{server, "Mirae"}, dolsori{server, "Dolsori"};
};

TEST_F(Crowd, AFullServerTakesMembersBeforeGuestsAndWhoeverComesBackToAGame) {
    WireGamer::startGame(mirae, dolsori, WireGamer::friendlyGame(STONE_BLACK));
    WirePlayer guest(server);
    guest.signInAsGuest();
    std::list<WirePlayer> crowd;
    const auto anotherGetsIn = [&] {
        WirePlayer& member = crowd.emplace_back(server);
        member.askToSignIn("member" + std::to_string(crowd.size()));
        return member.receives<RES_SV_LOGIN_ACCEPT>();
    };
    while (anotherGetsIn())
        ASSERT_LT(crowd.size(), 600u);
    EXPECT_TRUE(guest.isCutOff());
    EXPECT_FALSE(crowd.front().isCutOff());
    mirae.hangUp();
    EXPECT_TRUE(anotherGetsIn());
    EXPECT_FALSE(anotherGetsIn());
    mirae.comeBack();
    EXPECT_TRUE(mirae.game().isTurnOf(STONE_BLACK));
}

} // namespace
} // namespace server
