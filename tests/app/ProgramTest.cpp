/*
 * Runs the game as a process of its own and judges it from outside, by its exit status, what it
 * prints and the picture it leaves in a temporary folder.
 */
#include "mirel2d/render/Image.h"
#include "tests/support/GameProcess.h"
#include "tests/support/TempDir.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

TEST(Program, WithoutADisplayItRunsOffscreenAndSaysWhereThePictureIs) {
    const TempDir folder;
    const GameRun run = runGameProcess(folder, "--size 360x640 --frames 2");
    EXPECT_EQ(run.status, 0) << run.output;
    EXPECT_THAT(run.output, HasSubstr("The picture is in " + folder.path() + "zuriv.png"));
    const auto picture = mirel2d::Image::load(folder.path() + "zuriv.png");
    // This has to end the test on failure, since the next two lines look into the picture.
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->width(), 360);
    EXPECT_EQ(picture->height(), 640);
}

TEST(Program, WhatCannotBeDoneIsSaidAndFails) {
    // Status 2 goes with arguments that are refused, along with a hint, and 1 with a run that was
    // accepted but could not write its picture.
    const struct {
        const char* arguments;
        int status;
        const char* said;
    } cases[] = {
        {"--size 480", 2, "--size is unknown or lacks a good value"},
        {"--size 480x99999", 2, "--size is unknown or lacks a good value"},
        {"--frames", 2, "--frames is unknown or lacks a good value"},
        {"--fly away", 2, "Usage: zuriv"},
        {"--frames 1 --shot no/such/folder.png", 1, "no/such/folder.png cannot be written"},
    };
    const TempDir folder;
    for (const auto& each : cases) {
        const GameRun run = runGameProcess(folder, each.arguments);
        EXPECT_EQ(run.status, each.status) << each.arguments;
        EXPECT_THAT(run.output, HasSubstr(each.said));
    }
}

} // namespace
