/*
 * Gives widget tests their art file, a loaded string table and a stage that does not launch the
 * game.
 */
#pragma once

#include "tests/support/Colours.h"
#include "tests/support/Stage.h"
#include "text/cStringTable.h"

#include <gtest/gtest.h>

inline constexpr const char* kFile = "spr/widgets.z4spr";

class WidgetTest : public testing::Test {
protected:
    WidgetTest() { cStringTable::sharedClass()->load("data_client/ADD_ALL"); }

    Stage stage{{.launchGame = false}};
};
