#pragma once

#include "state/cStringTable.h"
#include "tests/support/Stage.h"

#include <gtest/gtest.h>

inline constexpr const char* kFile = "spr/widgets.z4spr";
inline constexpr mirel2d::Color4B kRed{255, 0, 0, 255};
inline constexpr mirel2d::Color4B kBlue{0, 0, 255, 255};

class WidgetTest : public testing::Test {
protected:
    WidgetTest() { cStringTable::sharedClass()->load("data_client/ADD_ALL"); }

    Stage stage{{.launchGame = false}};
};
