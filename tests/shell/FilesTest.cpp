#include <gtest/gtest.h>

#include "state/cStringTable.h"
#include "tests/support/Fuzz.h"
#include "tests/support/LogCapture.h"
#include "tests/support/TempDir.h"
#include "z4/file/Z4FileUtils.h"

using namespace Z4FileUtils;
using namespace std::literals;

namespace {

TEST(Files, PatchedOnesWinOverAddedAndPackagedOnes) {
    const TempDir patched, added;
    const std::string packaged = FindFileBySearchPath("settings.ini");
    ASSERT_NE(packaged, "");
    SetDownloadedCachePath(patched.path());
    AddSearchPath(added.path());
    EXPECT_EQ(FindFileBySearchPath("settings.ini"), packaged);

    const std::string addedFile = added.write("settings.ini", "added");
    patched.write("settings.ini", "pat\0ched"sv);
    EXPECT_EQ(GetFileData("settings.ini"), "pat\0ched"sv);
    EXPECT_EQ(FindFileBySearchPath("settings.ini", false), addedFile);
    EXPECT_EQ(GetFileData(addedFile), "added");
}

TEST(Files, WhatIsMissingGivesNothingAndIsReportedOnRequest) {
    const LogCapture log;
    for (const char* path : {"no/such.file", "font", ""}) {
        EXPECT_EQ(FindFileBySearchPath(path), "");
        EXPECT_FALSE(IsFileExist(path) || GetFileData(path)) << path;
    }
    EXPECT_TRUE(log.lines().empty());
    SetIsPopupNotify(true);
    GetFileData("no/such.file");
    EXPECT_EQ(log.count("no/such.file"), 1);
}

TEST(StringTable, AMissingOrCutFileGivesOneLineAndNoTexts) {
    const TempDir folder;
    const std::string whole = GetFileData("data_client/ADD_ALL").value();
    cStringTable table;
    for (const std::string& file :
         {folder.path() + "missing", folder.write("cut", whole.substr(0, whole.size() - 3)),
          folder.write("huge", "\xFF\xFF\xFF\xFFs1711")}) {
        ASSERT_TRUE(table.load("data_client/ADD_ALL"));
        EXPECT_EQ(table.getText("s1711"), "%dd");
        EXPECT_EQ(table.getText("unknown"), "unknown");

        const LogCapture log;
        EXPECT_FALSE(table.load(file));
        EXPECT_EQ(log.lines().size(), 1u);
        EXPECT_EQ(log.count(file), 1);
        EXPECT_EQ(table.getText("s1711"), "Not initialized!");
    }

    const LogCapture quiet;
    fuzz({whole.substr(0, 400)}, 0.3, [&](std::string_view bytes) { table.load(folder.write("damaged", bytes)); });
}

} // namespace
