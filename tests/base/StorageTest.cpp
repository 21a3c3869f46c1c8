/*
 * Checks where the player's data is put and how preferences reach the disk and come back. The
 * preference store is a single shared instance, so its tests first make a home folder of their own
 * and destroy the instance at the end; the next getInstance then starts from that test's file.
 * Values are set in memory and written by flush or by destroyInstance.
 */
#include "mirel2d/base/Paths.h"
#include "mirel2d/storage/UserDefault.h"
#include "tests/support/LogCapture.h"
#include "tests/support/TempDir.h"

#include <gtest/gtest.h>

#include <filesystem>

using mirel2d::UserDefault;

namespace {

TEST(Paths, OnlyTheOwnerCanOpenANewPlayersFolder) {
    const TempHome home;
    // Neither of the two nested folders exists yet. The permissions are compared as a whole, so a
    // single bit for group or others fails.
    mirel2d::Paths::setWritableFolder(home.path() + "new/folder/");
    EXPECT_EQ(std::filesystem::status(mirel2d::Paths::writableFolder()).permissions(),
              std::filesystem::perms::owner_all);
}

TEST(Paths, ARelativeFolderForUserDataIsIgnored) {
    const TempDir home;
    setenv("HOME", home.path().c_str(), 1);
    // A relative path would depend on the working directory, so the folder under HOME is used
    // instead.
    setenv("XDG_DATA_HOME", "data", 1);
    EXPECT_EQ(mirel2d::Paths::commonFolder(), home.path() + ".local/share/zuriv/");
    setenv("XDG_DATA_HOME", (home.path() + "data").c_str(), 1);
    EXPECT_EQ(mirel2d::Paths::commonFolder(), home.path() + "data/zuriv/");
}

TEST(UserDefault, WritesOnFlushAndAtTheEnd) {
    const TempHome home;
    UserDefault* store = UserDefault::getInstance();
    store->setBool("invite", false);
    store->setFloat("autointerval", 0.1f);
    // The default is the opposite of the stored value, so a lost entry would show.
    EXPECT_FALSE(store->getBool("invite", true));
    EXPECT_EQ(home.read("preferences.ini"), "");
    EXPECT_TRUE(store->flush());
    // Entries are sorted by key, not by the order of the calls, and 0.1f is written in its short
    // form.
    EXPECT_EQ(home.read("preferences.ini"), "autointerval = 0.1\ninvite = false\n");

    // There is no flush after this, so only destroyInstance can have saved it. The old pointer is
    // dead afterwards and has to be fetched again.
    store->setInteger("sequence", -1);
    UserDefault::destroyInstance();
    store = UserDefault::getInstance();
    EXPECT_EQ(store->getFloat("autointerval"), 0.1f);
    EXPECT_EQ(store->getInteger("sequence"), -1);
    EXPECT_EQ(store->getString("absent"), "");
    UserDefault::destroyInstance();
}

TEST(UserDefault, ADamagedFileGivesTheDefaults) {
    const TempHome home;
    // One word that is no boolean, one number too large for 32 bits, one that is not finite, one
    // good entry and one line without an equals sign. The bad ones must not spoil the good one.
    home.write("preferences.ini", "invite = tr\nboardtype = 99999999999\nautointerval = nan\nmovetype = 2\nspeech");
    const LogCapture log;
    const UserDefault* store = UserDefault::getInstance();
    EXPECT_TRUE(store->getBool("invite", true));
    EXPECT_EQ(store->getInteger("boardtype", 1), 1);
    EXPECT_EQ(store->getFloat("autointerval", 1), 1);
    EXPECT_EQ(store->getInteger("movetype"), 2);
    EXPECT_EQ(log.lines().size(), 1u);
    UserDefault::destroyInstance();
}

} // namespace
