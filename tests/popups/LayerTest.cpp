/*
 * Checks how a CCZ4UILayerEx turns a multi-scene of the test art into widgets and lays them out.
 * Each test puts a layer on the stage, looks controls up by their tagged names and measures them,
 * by their properties or on the drawn picture. Button commands reach the fixture's log through the
 * command target that show() sets. The tests that need another design or screen size set it before
 * they create the layer, since the layout depends on it.
 */
#include "mirel2d/base/Director.h"
#include "tests/popups/PopupsTest.h"
#include "text/CCScrollText.h"
#include "text/CCZ4TextFieldEx.h"
#include "ui/widgets/CCZ4MenuItemSpriteEx.h"
#include "ui/widgets/CCZ4ScrollLayerEx.h"
#include "ui/widgets/cImgNumber.h"

using namespace mirel2d;

namespace {

using LayerTest = PopupsTest;

TEST_F(LayerTest, EachTagBecomesTheGamesWidget) {
    CCZ4UILayerEx* layer = show("widgets");
    EXPECT_TRUE(layer->getControlAsCCZ4FontEx("<text>label"));
    EXPECT_TRUE(layer->getControlAsScrollText("<text>ticker"));
    EXPECT_TRUE(layer->getControlAsCCZ4ScrollLayerEx("<scroll>list"));
    EXPECT_TRUE(layer->getControlAsCCZ4TextFieldEx("<input>name"));
    EXPECT_TRUE(layer->getControlAsImgNumber("<imgNum>bare"));
    EXPECT_TRUE(layer->getControlAs<CCZ4Sprite>("<scene>box"));
    // The label exists, as seen above, but a typed getter gives null for a control of another
    // class.
    EXPECT_FALSE(layer->getControlAsScrollText("<text>label"));
    // These names yield null instead of a widget, and a multi-scene that is not in the file yields
    // no layer at all. Callers have to check before use.
    EXPECT_FALSE(layer->getControl("<imgNum>unknown"));
    EXPECT_FALSE(layer->getControl("<btn>artless"));
    EXPECT_FALSE(CCZ4UILayerEx::simpleUI(kFile, "absent"));

    layer->setControlDataVisible(false);
    EXPECT_FALSE(stage.find("<text>label"));
}

TEST_F(LayerTest, AnImageNumberReadsItsTrack) {
    CCZ4UILayerEx* layer = show("widgets");
    EXPECT_FLOAT_EQ(layer->getControl("<IMGNUM>full")->getScale(), 0.8f);
    EXPECT_FLOAT_EQ(layer->getControl("<imgNum>bare")->getScale(), 1);
    // The bounds are in the coordinates of the whole picture, not of the region: the rectangle
    // expected below starts at x 350, inside the region's 240 to 440.
    const Rect ink = stage.picture().region({240, 600, 200, 200}).boundsOf({244, 238, 224, 255}, 40);
    EXPECT_GT(ink.size.width, 50) << "four digits";
    EXPECT_TRUE(Rect(350, 700, 90, 35).contains(ink.center())) << "in the lower right corner";
}

TEST_F(LayerTest, ALinkedButtonIsStretchedAndComesAtItsTime) {
    const Node* button = show("widgets")->getControlAsCCZ4MenuItemSpriteEx("<btn>late");
    ASSERT_TRUE(button);
    EXPECT_EQ(Stage::boundsOf(button), Rect(20, 400, 200, 50));
    stage.runFor(0.4);
    EXPECT_FALSE(button->isVisible());
    // By now 0.55 seconds have passed since the layer was shown; at 0.4 the button was still
    // hidden.
    stage.runFor(0.15);
    stage.tap("<btn>late");
    EXPECT_EQ(heard, Log{"<btn>late"});
}

TEST_F(LayerTest, APanelGrowsOnlyForATextThatDoesNotFit) {
    CCZ4UILayerEx* layer = show("note");
    // Neither call may change the height: the text still fits into the 40 units, and the frame is
    // no text.
    layer->resizeHeightbyFont("<text>note");
    layer->resizeHeightbyFont("<scene>frame");
    EXPECT_EQ(layer->getUINode()->getContentSize().height, 40);

    CCZ4FontEx* label = layer->getControlAsCCZ4FontEx("<text>note");
    label->setText("one\ntwo\nthree\nfour\nfive");
    const float height = label->getTextBounding().size.height;
    layer->resizeHeightbyFont("<text>note");
    EXPECT_FLOAT_EQ(layer->getUINode()->getContentSize().height, height);
    // The frame is stretched by the same ratio as the panel. A text 100 high would give 100 / 40 =
    // 2.5.
    EXPECT_FLOAT_EQ(layer->getControlAs<CCZ4Sprite>("<scene>frame")->getNativeScale().y, height / 40);
    const Rect box = Stage::boundsOf(label);
    EXPECT_NEAR(box.origin.y, 0, 0.01);
    EXPECT_NEAR(box.size.height, height, 0.01) << "a text that starts at the top starts there";
}

TEST_F(LayerTest, CustomControlsFitATallerWorldOnce) {
    cLayout::setDesignSize(480, 780);
    // The reference keeps the layer alive while it has no parent further down.
    const RefPtr<CCZ4UILayerEx> layer = show("custom");
    const auto check = [&] {
        for (const auto& [name, y] : std::map<std::string, float>{
                 {"t", 100}, {"bb", 250}, {"odd", 250}, {"b", 350}, {"bt", 300}, {"resize", 375}})
            EXPECT_FLOAT_EQ(layer->getControl("<scene>" + name)->getPositionY(), y) << name;
        // The sprite is 40 high by itself and has to fill 90, so it takes up 50 units more.
        EXPECT_FLOAT_EQ(layer->getControlAs<CCZ4Sprite>("<scene>resize")->getNativeScale().y, 90.f / 40);
    };
    check();
    // Entering the scene a second time must not shift or stretch anything again, so the same
    // numbers are checked twice.
    layer->removeFromParent();
    stage.add(layer.get());
    check();
}

TEST_F(LayerTest, CustomControlsFollowATallerScreenAndCloseAGapInARow) {
    stage.resize(480, 980);
    CCZ4UILayerEx* layer = CCZ4UILayerEx::simpleUI(kFile, "custom");
    groupedButtonControl& row = layer->getGroupedButtonControl();
    using Entry = groupedButtonControl::Entry;
    // The entries go in before the layer is shown, because showing it is what arranges the row.
    row.insert(std::make_unique<Entry>(Entry{.enabled = true, .name = "<btn>left"}));
    row.insert(std::make_unique<Entry>(Entry{.leftSpace = 60, .name = "<btn>right"}));
    stage.show(layer);

    EXPECT_FLOAT_EQ(layer->getControl("<scene>moved")->getPositionY(), 300);
    EXPECT_FLOAT_EQ(layer->getControl("<scene>skipped")->getPositionY(), 400);
    EXPECT_FLOAT_EQ(layer->getControl("<btn>left")->getContentSize().width, 160);
    // The row has dropped its entry by now, while the button itself is still in the layer and was
    // measured just above.
    EXPECT_FALSE(row.get("<btn>left"));
}

} // namespace
