/*
 * Starts the practice server as a separate program and watches it through its first line of
 * output, its files and its end. A shared lock on the players file stands for a running game, and
 * giving it up lets the server finish.
 */
#include "mirel2d/base/Settings.h"
#include "server/Listener.h"
#include "tests/support/TempDir.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>

namespace {

// Waits for a line. It is empty if the program ends without one.
std::string lineOf(FILE* program) {
    char line[200] = "";
    return std::fgets(line, sizeof line, program) ? line : "";
}

TEST(ServerProgram, HasItsDatabaseToItselfAndEndsWithTheLastPlayer) {
    const TempDir folder;
    // O_CLOEXEC keeps this descriptor out of the servers started below. A copy there would still
    // hold the lock after `playing` is closed.
    const int playing = open(folder.write("players", "").c_str(), O_RDWR | O_CLOEXEC);
    ASSERT_EQ(flock(playing, LOCK_SH), 0);

    const std::string command = "exec '" ZURIV_SERVER "' --address " + server::Listener::addressOfThisProcess() +
                                " --database " + folder.path() + "accounts --players " + folder.path() +
                                "players 2>&1";
    FILE* first = popen(command.c_str(), "r");
    const std::string usual = mirel2d::Settings::get("base_url");
    EXPECT_THAT(lineOf(first), testing::EndsWith(usual.substr(usual.rfind(':')) + "\n")) << "where the game looks";
    using std::filesystem::perms;
    const auto rightsOf = [](const std::string& path) { return std::filesystem::status(path).permissions(); };
    for (const char* part : {"", "-journal", ".lock"})
        EXPECT_EQ(rightsOf(folder.path() + "accounts" + part), perms::owner_read | perms::owner_write) << part;
    // LOCK_NB makes a lock held by the server a failure here instead of a wait.
    const int database = open((folder.path() + "accounts").c_str(), O_RDWR | O_CLOEXEC);
    EXPECT_EQ(flock(database, LOCK_EX | LOCK_NB), 0) << "on a network drive SQLite would meet such a lock";
    close(database);
    FILE* second = popen(command.c_str(), "r");
    EXPECT_THAT(lineOf(second), testing::HasSubstr("another practice server is using " + folder.path()));
    EXPECT_NE(pclose(second), 0);

    close(playing);
    // pclose waits for the end, so a server that stayed would hang the test.
    EXPECT_EQ(pclose(first), 0) << "it ends by itself";
}

} // namespace
