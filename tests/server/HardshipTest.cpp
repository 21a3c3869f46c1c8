// A machine that does not give the server what it needs.

#include "tests/support/TestServer.h"

#include <gmock/gmock.h>

#include <fstream>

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

} // namespace
} // namespace server
