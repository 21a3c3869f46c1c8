/*
 * Checks the order in which folders are searched for a file and what a failed search returns. The
 * patch folder comes before added folders, and those before the packaged files.
 */
#include "tests/support/LogCapture.h"
#include "tests/support/TempDir.h"
#include "z4/file/Z4FileUtils.h"

#include <gtest/gtest.h>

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
    // The zero byte inside the content must survive, hence the sv literal, which keeps its length.
    patched.write("settings.ini", "pat\0ched"sv);
    EXPECT_EQ(GetFileData("settings.ini"), "pat\0ched"sv);
    // Passing false leaves the patch folder out of the search.
    EXPECT_EQ(FindFileBySearchPath("settings.ini", false), addedFile);
    EXPECT_EQ(GetFileData(addedFile), "added");
}

TEST(Files, WhatIsMissingGivesNothingAndIsReportedOnRequest) {
    const LogCapture log;
    // A missing file, a folder and an empty path count alike as not found.
    for (const char* path : {"no/such.file", "font", ""}) {
        EXPECT_EQ(FindFileBySearchPath(path), "");
        EXPECT_FALSE(IsFileExist(path) || GetFileData(path)) << path;
    }
    EXPECT_TRUE(log.lines().empty());
    SetIsPopupNotify(true);
    GetFileData("no/such.file");
    EXPECT_EQ(log.count("no/such.file"), 1);
}

} // namespace
