#pragma once

#include "mirel2d/scene/LayerColor.h"
#include "tests/support/Colours.h"
#include "tests/support/Stage.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

inline constexpr const char* kFile = "spr/scroll_test.z4spr";

using Log = std::vector<std::string>;

class Listener : public CCZ4ScrollLayerDelegate {
public:
    void scrollLayerScrolling(bool top, bool bottom) override {
        hear(std::string("ends") + (top ? " top" : "") + (bottom ? " bottom" : ""));
    }
    void scrollTouchEnded(enScrollLayerSlidingEndType type) override {
        hear("lifted " + std::to_string(static_cast<int>(type)));
    }

    Log heard;
    std::function<void()> then;

private:
    void hear(std::string what) {
        heard.push_back(std::move(what));
        if (then)
            then();
    }
};

/// A list of red squares in a square window. Each test runs on a column and on a row, and measures along the list.
class ScrollTest : public testing::TestWithParam<eScrollLayerType> {
protected:
    static constexpr mirel2d::Rect kWindow{40, 200, 400, 400};

    static mirel2d::Node* square(int tag, float side = 100) {
        auto* item = mirel2d::LayerColor::create(kRed, side, side);
        item->setTag(tag);
        return item;
    }
    /// The squares are tagged with their index.
    void show(int count, int gap = 0) {
        list = CCZ4ScrollLayer::createScrollLayer(GetParam(), kWindow, &listener, gap);
        for (int tag = 0; tag < count; ++tag)
            list->addItem(square(tag));
        stage.show(list);
    }

    bool vertical() const { return GetParam() == eScrollLayerType::Vertical; }
    /// The point that far from the window's top or left edge, on the line of the items.
    mirel2d::Vec2 at(float distance) const {
        return vertical() ? mirel2d::Vec2{kWindow.minX() + 50, kWindow.maxY() - distance}
                          : mirel2d::Vec2{kWindow.minX() + distance, kWindow.minY() + 50};
    }
    /// How far from that edge an item begins.
    float placeOf(int tag) const {
        const mirel2d::Rect bounds = Stage::boundsOf(list->getItemByTag(tag));
        return vertical() ? kWindow.maxY() - bounds.maxY() : bounds.minX() - kWindow.minX();
    }
    float scrolled() const { return -placeOf(0); }
    /// Where the container is once the list has scrolled on by that much.
    mirel2d::Vec2 furtherBy(float way) const {
        return list->getContainer()->getPosition() - CCZ4ScrollAxis{GetParam()}.onwards(way);
    }

    Listener listener;
    Stage stage{{.launchGame = false}};
    CCZ4ScrollLayer* list = nullptr;
};
