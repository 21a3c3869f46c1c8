/*
 * Gives UI tests a stage that does not launch the game, shortcuts to show a scene of the shared
 * test file and find its buttons, and a log of the commands a layer sends.
 */
#pragma once

#include "tests/support/Stage.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

inline constexpr const char* kFile = "spr/ui_test.z4spr";

using Log = std::vector<std::string>;

class UITest : public testing::Test {
protected:
    void hear(mirel2d::Node*, const char* command) { heard.push_back(command); }
    CCZ4UILayer* show(const char* multiScene) { return stage.show(CCZ4UILayer::simpleUI(kFile, multiScene)); }
    /// Shows a screen whose commands go to `heard`.
    CCZ4UILayer* showListening(const char* multiScene) {
        CCZ4UILayer* layer = show(multiScene);
        layer->setCommandTarget(this, &UITest::hear);
        return layer;
    }
    // Returns null when the node found is of another kind, so a test should check the result
    // before using it.
    mirel2d::CCZ4MenuItemSprite* button(const char* name) {
        return dynamic_cast<mirel2d::CCZ4MenuItemSprite*>(stage.find(name));
    }

    Stage stage{{.launchGame = false}};
    Log heard;
};

/// For EXPECT_PRED2: whether two rectangles are the same but for rounding.
inline bool coincide(const mirel2d::Rect& a, const mirel2d::Rect& b) {
    // Equal origins and equal centres imply equal sizes, so the size needs no check of its own.
    return (a.origin - b.origin).length() < 0.01f && (a.center() - b.center()).length() < 0.01f;
}
