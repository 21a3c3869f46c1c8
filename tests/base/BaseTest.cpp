/*
 * Checks reference counting, matrices, key-value files, log lines and layered settings. Tests that
 * touch files work in temporary folders, and tests of bad input capture the log to see what was
 * said. The number of living objects belongs to the whole process, so it is compared with a count
 * taken at the start of the test.
 */
#include "mirel2d/base/KeyValueFile.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/base/Mat4.h"
#include "mirel2d/base/Ref.h"
#include "mirel2d/base/Settings.h"
#include "tests/support/LogCapture.h"
#include "tests/support/TempDir.h"

#include <gmock/gmock.h>
#include <sys/stat.h>

#include <filesystem>
#include <thread>

using namespace mirel2d;

namespace {

struct Mortal : Ref {
    // Starts as a lambda that does nothing, because calling an empty std::function in the
    // destructor would throw.
    std::function<void()> lastWords = [] {};
    ~Mortal() override { lastWords(); }
};

TEST(Ref, AutoreleasedObjectsDieWithTheFrameUnlessHeld) {
    const int before = Ref::livingCount();
    RefPtr<Ref> kept = makeAutoreleased<Ref>();
    Mortal* dropped = makeAutoreleased<Mortal>();
    // Taking and dropping a reference during destruction must not destroy the object a second
    // time, and an object added while the pool drains must die in the same drain.
    dropped->lastWords = [dropped] {
        const RefPtr<Ref> heldWhileDying = dropped;
        makeAutoreleased<Ref>();
    };
    EXPECT_EQ(makeInitialized<Mortal>([](Mortal&) { return false; }), nullptr);
    // Only kept and dropped are counted: the object whose initialiser returned false is already
    // gone.
    EXPECT_EQ(Ref::livingCount(), before + 2);

    drainAutoreleasePool();
    EXPECT_EQ(Ref::livingCount(), before + 1);
    kept.reset();
    EXPECT_EQ(Ref::livingCount(), before);
}

TEST(Ref, ThreadsMayShareAnObject) {
    const RefPtr<Ref> shared = makeRef<Ref>();
    const auto holdOften = [&] {
        // Each pass raises and lowers the count once, so an update lost between the two threads
        // would leave it off 1.
        for (int i = 0; i < 200'000; ++i)
            RefPtr<Ref> held = shared;
    };
    std::thread other(holdOften);
    holdOften();
    other.join();
    EXPECT_EQ(shared->getReferenceCount(), 1);
}

TEST(Mat4, AppliesTheRightFactorFirstAndCanBeUndone) {
    // (1, 1) is scaled to (2, 3), turned to (-3, 2) and moved to (7, 22).
    const Mat4 place = Mat4::translation(10, 20) * Mat4::rotationZ(M_PI_2) * Mat4::scaling(2, 3);
    const Vec2 moved = place.transform(Vec2{1, 1});
    EXPECT_LT((moved - Vec2{7, 22}).length(), 1e-5);
    EXPECT_LT((place.inverse().transform(moved) - Vec2{1, 1}).length(), 1e-5);
    // A scale of 0 cannot be undone, and the answer is then a default matrix.
    EXPECT_EQ(Mat4::scaling(0, 1).inverse(), Mat4());
}

TEST(KeyValueFile, KeepsAnyBytesAndSurvivesDamage) {
    const TempDir folder;
    // The keys and values hold what the format itself uses: #, =, line breaks, outer spaces, and a
    // backslash sequence that must not come back as a letter. The length 2 keeps the zero byte,
    // where a plain literal would end.
    const KeyValueFile::Entries entries{
        {"#a=b", " two\nlines \\x41 "}, {"empty", ""}, {"바둑", std::string("\0=", 2)}};
    ASSERT_TRUE(KeyValueFile::write(folder.path() + "file", entries));
    EXPECT_EQ(KeyValueFile::read(folder.path() + "file"), entries);

    const LogCapture log;
    // Only the second line is a whole entry, and its carriage return is no part of the value.
    // Three lines are bad, yet they do not get a message each.
    const std::string damaged = folder.write("damaged", "# note\nkept = 1\r\n\xff\xfe\n= 2\ncut");
    EXPECT_EQ(KeyValueFile::read(damaged), (KeyValueFile::Entries{{"kept", "1"}}));
    EXPECT_FALSE(KeyValueFile::write(folder.path() + "nowhere/file", entries));
    EXPECT_EQ(log.count("damaged: line 3"), 1);
    EXPECT_EQ(log.lines().size(), 2u);
}

TEST(KeyValueFile, KeepsAFileThatCannotBeRead) {
    const TempDir folder;
    const std::string closed = folder.path() + "closed";
    ASSERT_EQ(::mknod(closed.c_str(), S_IFSOCK | 0600, 0), 0); // also root cannot open it
    const LogCapture log;
    EXPECT_FALSE(KeyValueFile::write(closed, {{"player_id", "NEW"}}));
    // Putting a new file in place of the path would need no opening, and would lose what was
    // there.
    EXPECT_TRUE(std::filesystem::is_socket(closed));
    EXPECT_EQ(log.count("closed: cannot be written"), 1);
}

TEST(Log, ALineStaysOneLineAndSteersNoTerminal) {
    const LogCapture log;
    // Line feed, escape, the two-byte control C2 9B and delete become one question mark each. Tab,
    // no-break space, Hangul and the lone C2 stay, and the line end is dropped.
    mirel2d::log("%s", "a\n\x1b[2J\xc2\x9b\tb\x7f \xc2\xa0바둑\xc2\r\n");
    EXPECT_THAT(log.lines(), testing::ElementsAre("a??[2J?\tb? \xc2\xa0바둑\xc2"));
}

TEST(Settings, TheEnvironmentWinsOverThePlayersFileAndThatOverThePackagedOne) {
    const TempHome home;
    const TempDir packaged;
    // Each key is present in one layer fewer than the key before it, so every lookup shows which
    // layer answered.
    packaged.write("settings.ini", "a = packaged\nb = packaged\nc = packaged");
    home.write("settings.ini", "a = player\nb = player");
    setenv("ZURIV_DATA", packaged.path().c_str(), 1);
    setenv("ZURIV_A", "environment", 1);

    EXPECT_EQ(Settings::get("a"), "environment");
    EXPECT_EQ(Settings::get("b"), "player");
    EXPECT_EQ(Settings::get("c"), "packaged");
    EXPECT_EQ(Settings::get("d"), "");
    unsetenv("ZURIV_DATA");
}

} // namespace
