#include "ui/layer/ResizableLayer.h"

#include "tests/support/Stage.h"
#include "z4render/sprite/CCZ4Stretching.h"

#include <gtest/gtest.h>

using namespace mirel2d;

namespace {

constexpr const char* kArt = "spr/layout_test.z4spr";
constexpr const char* kLongText = "Thank you for the game! I did not see the ladder on the lower side at all.";

class Resizable : public testing::Test {
protected:
    ResizableLayerEx* bubble(Vec2 position = {}) {
        ResizableLayerEx* layer = stage.add(ResizableLayerEx::simpleUI(kArt, "bubble"));
        layer->setMaxLayerSize({350, 180});
        layer->setPosition(position);
        return layer;
    }
    static Rect bounds(const CCZ4UILayer* layer, const char* name) {
        return Stage::boundsOf(layer->getControl(name));
    }

    Stage stage{{.launchGame = false}};
};

TEST_F(Resizable, ABubbleGrowsAroundItsTexts) {
    stage.add(CCZ4UILayer::simpleUI(kArt, "chat"));
    ResizableLayerEx* fits = bubble({16, 780});
    fits->resizeWithText("Hi", "kumo");
    EXPECT_EQ(fits->getUIRect().size, (Size{72, 64}));

    ResizableLayerEx* titled = bubble({16, 700});
    titled->resizeWithText("Hi", "a rather long name");
    EXPECT_GT(titled->getUIRect().size.width, 100);
    EXPECT_EQ(titled->getUIRect().size.height, 64);

    ResizableLayerEx* wrapped = bubble({16, 590});
    wrapped->resizeWithText(kLongText, "dolsori");
    EXPECT_LT(wrapped->getUIRect().size.width, 350);
    const Size text = wrapped->getControlAs<CCZ4Font>("<_text>body")->getTextBounding().size;
    EXPECT_NEAR(bounds(wrapped, "<scene>resize").size.height, text.height + 20, 0.5);

    ResizableLayerEx* full = bubble({16, 480});
    full->setGuaranteeWidthOnLinebreak(true);
    full->resizeWithText(kLongText, "dolsori");
    EXPECT_EQ(full->getUIRect().size.width, 350);
    stage.picture().save("layout_bubbles");

    full->resizeWithText("Hi");
    EXPECT_EQ(full->getUIRect().size, (Size{72, 64}));
    EXPECT_EQ(full->getControlAs<CCZ4Font>("<text>title")->getText(), "dolsori");
}

TEST_F(Resizable, ControlsKeepTheirSidesAndTheSizeStaysWithinItsLimits) {
    ResizableLayerEx* layer = bubble();
    layer->resizeLayer({1000, 106});
    EXPECT_EQ(layer->getUIRect().size, (Size{350, 106}));
    const Rect frame = bounds(layer, "<scene>resize");
    EXPECT_NEAR(frame.size.width, 350, 0.01);
    EXPECT_NEAR(bounds(layer, "<_text>body").maxX(), frame.maxX() - 14, 0.01);
    EXPECT_NEAR(bounds(layer, "<_text>body").maxY(), frame.maxY() - 10, 0.01);
    EXPECT_NEAR(bounds(layer, "<text>title").minY(), frame.maxY() + 2, 0.01);
    EXPECT_NEAR((bounds(layer, "<scene>mark").origin - Vec2{frame.maxX() - 8, frame.minY() - 2}).length(), 0, 0.01);

    layer->setMaxLayerSize({1, 1});
    layer->resizeByBodyTextContentSize({1000, 1});
    EXPECT_EQ(layer->getUIRect().size, (Size{72, 64}));

    ResizableLayerEx* frameless = ResizableLayerEx::simpleUI(kArt, "frameless");
    frameless->resizeWithText(kLongText, "no title");
    EXPECT_EQ(frameless->getUIRect().size, (Size{72, 42}));
    EXPECT_FALSE(ResizableLayerEx::simpleUI(kArt, "missing"));
}

TEST_F(Resizable, ExtraFlagsMoveFrameAndLabelsAndExtraRoomWidensTheRectangle) {
    ResizableLayerEx* plain = bubble();
    ResizableLayer* leftwards = stage.add(ResizableLayer::simpleUI(kArt, "bubble", CCZ4Stretching::kMoveLeft));
    plain->resizeLayer({172, 64});
    leftwards->resizeLayer({172, 64});
    EXPECT_NEAR(bounds(leftwards, "<scene>resize").minX(), bounds(plain, "<scene>resize").minX() - 50, 0.01);
    EXPECT_NEAR(bounds(leftwards, "<scene>mark").minX(), bounds(plain, "<scene>mark").minX(), 0.01);

    leftwards->OverStateSize({0, 30});
    leftwards->resizeLayer({172, 64});
    EXPECT_EQ(leftwards->getUIRect().size, (Size{172, 94}));
    EXPECT_NEAR(bounds(leftwards, "<scene>resize").size.height, 42, 0.01);
}

} // namespace
