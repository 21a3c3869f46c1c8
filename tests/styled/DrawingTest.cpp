/*
 * Checks what styled labels put on the screen, by comparing pictures of the stage and by measuring
 * where ink of a given colour lies. The tests set labels up through the fixture, let the stage
 * step so that the pending work of a label is done, and then look at the picture, the render
 * texture or the letters. Much of this concerns the cached picture of a label: when it is made,
 * kept, dropped or painted again, and that it looks the same as text drawn directly. The rest
 * covers underlines, emoji, string table forms and the replacement of missing fonts.
 */
#include "mirel2d/base/Director.h"
#include "tests/styled/StyledTest.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Meanwhile.h"
#include "text/CFontCachingManager.h"
#include "text/cStringTable.h"
#include "z4render/layer/CCZ4UILayer.h"

using namespace mirel2d;

namespace {

constexpr Color4B kRed{200, 50, 40, 255};
constexpr Color4B kGreen{0, 255, 0, 255};

class Drawing : public StyledTest {
protected:
    void addSpecimens() {
        // The index doubles as the alignment, so the values 0 to 2 must be valid for the cast
        // below. The cards stand at y 745, 620 and 495 and are 115 high, which leaves 10 units
        // between them.
        for (int alignment = 0; alignment < 3; ++alignment) {
            const Vec2 at{20, 745 - 125.f * alignment};
            Node* card = LayerColor::create({246, 241, 228, 255}, 440, 115);
            card->setPosition(at);
            ground->addChild(card);
            CCZ4FontEx* label = add("", {}, at + Vec2{12, 0}, 17);
            label->setLayoutContent({416, 115}, static_cast<CCZ4Font::TextAlignment>(alignment),
                                    CCZ4Font::kVertCenter, 1.25f);
            label->setTextColor(kSlate);
            // This is the look that styleIndex=0 in the text below refers to.
            label->AddMultipleStyleID("30,130,80");
            label->setText(
                "<style=200,50,40>Mirae 9 dan</style> won by <styleIndex=0>6.5 points</styleIndex>. You can "
                "<tooltip=https://example.org>replay the whole game move by move</tooltip> or "
                "<underline=245,176,49,255,2>challenge the winner</underline>. <style=200,50,40>흑</style>이 여섯 "
                "집 반을 이겼습니다.");
        }
        float y = 440;
        for (const char* text :
             {"السلام عليكم ورحمة الله", "اللاعب Mirae Kim فاز (6.5) في 12:30",
              "<style=245,176,49>مرحبا</style> <tooltip=x,120,180,255>اضغط هنا</tooltip> الآن"}) {
            add(text, {440, 30}, {20, y}, 24)->setTextAlignment(CCZ4Font::kAlignRight);
            y -= 42;
        }
        add("Good game 🥋 <style=245,176,49>thanks</style> ☺ 잘 두었습니다", {}, {20, 310}, 22);
        // Size 25 at a scale of 0.8 shows as 20, the size that the text names.
        CCZ4FontEx* scaled = add("Cached outline 20 <style=245,176,49>대국 시작</style>", {}, {20, 265}, 25);
        scaled->setScale(0.8f);
        scaled->setOutline(kRed, 0.1f, 8);
        add("Cached shadow 14, quietly readable", {}, {20, 230}, 14)->setShadow({0, 0, 0, 255}, {0.1f, 0.1f});
        add("Direct outline 40", {}, {20, 175}, 40)->setOutline(kRed, 0.08f, 8);
        add("All of this is underlined, also on its second line", {300, 60}, {20, 85})->setUnderLine(kRed);
        add("A long name that is shrunk until it fits into its narrow box", {440, 30}, {20, 30}, 30)
            ->setAutoSizeType(kAutoSizeBoth);
    }
};

// The second picture is taken without any change, so a label that was still unfinished in its
// first frame would show as a difference. The third demands that everything is rebuilt after the
// surface was lost.
TEST_F(Drawing, SpecimensAreRightInTheFirstFrameAndAfterALostSurface) {
    addSpecimens();
    const Picture first = stage.picture().save("styled_480");
    EXPECT_EQ(stage.picture().differenceFrom(first), 0);
    stage.loseSurface();
    EXPECT_EQ(stage.picture().differenceFrom(first), 0);
    // These sizes are saved without being compared. The width alone makes the file name, so two
    // sizes of equal width would overwrite one another.
    for (const auto& [width, height] : {std::pair{360, 640}, {1080, 2400}}) {
        stage.resize(width, height);
        stage.step();
        stage.picture().save("styled_" + std::to_string(width));
    }
}

// The emoji is two units in UTF-16 but has to count as one letter, or the list would hold three.
// Its ink is white and the H is green, so the two can be measured apart.
TEST_F(Drawing, EmojiIsOneMissingGlyph) {
    CCZ4FontEx* label = add("🥋<style=0,255,0>H</style>", {}, {100, 400}, 40);
    const cLetterList& letters = lettersOf(label);
    ASSERT_EQ(letters.size(), 2);
    const Picture picture = stage.picture();
    EXPECT_NEAR(picture.boundsOf({255, 255, 255, 255}, 100).size.width, letters.get(0)->width, 2);
    EXPECT_NEAR(picture.boundsOf(kGreen, 100).minX(), 100 + letters.get(1)->inkRect().minX(), 1);
}

// The position lies off the pixel grid and the text overflows its box, so a cached picture that is
// shifted by a fraction or cut at the box differs from the direct text.
TEST_F(Drawing, CachedPictureLooksLikeTheDirectText) {
    CCZ4FontEx* label =
        add("Overflows <style=0,255,0>its</style> box <underline>gypsy</underline>", {120, 20}, {100.3f, 400.6f});
    // Takes one picture with the cache and one without, then turns the cache on again for the next
    // case. A failed ASSERT leaves only this lambda, so the later cases still run.
    const auto expectAlike = [&](const char* when) {
        stage.step(2);
        ASSERT_NE(label->getChildByTag(CCZ4FontEx::kRenderTextureTag), nullptr) << when;
        const Picture cached = stage.picture();
        label->setFontCacheType(kFontCacheNone);
        stage.step(2);
        EXPECT_EQ(stage.picture().differenceFrom(cached), 0) << when;
        EXPECT_FALSE(label->IsMakeRenderTexture());
        label->setFontCacheType(kFontCacheWithEffect);
        stage.step();
    };
    // The cases build on one another: the outline stays while the shadow, the tint, the scale and
    // the small screen are added.
    label->setOutline(kRed, 0.1f, 8);
    expectAlike("outlined");
    // The label has size 20, so the picture is shown at 20 / 32 = 0.625, the same kind of ratio
    // that the letters take for their scale.
    EXPECT_EQ(label->getRenderTexture()->getScale(), 20 / 32.f);
    label->setShadow(kRed, {0.5f, 0.5f});
    expectAlike("shadowed");
    label->setTextColor({90, 90, 255, 255});
    label->setColor({255, 128, 255});
    expectAlike("tinted");
    label->setScale(2);
    expectAlike("scaled");
    stage.resize(360, 640);
    expectAlike("on a small screen");
}

TEST_F(Drawing, PictureIsKeptWhileFadingAndOnlyForSmallTexts) {
    CCZ4FontEx* label = add("<underline>Cached</underline>");
    label->setOutline(kRed, 0.1f, 8);
    stage.step();
    // The reference keeps the first texture alive. Without it a new texture could get the same
    // address and pass for the old one.
    const RefPtr picture = label->getRenderTexture();
    label->setOpacity(0);
    // kSlate is the background, so a share of 1 means that nothing of the faded label is seen,
    // while its picture is still held.
    EXPECT_EQ(stage.picture().shareOf(kSlate), 1);
    label->SetReserveRenderTexture(false);
    EXPECT_EQ(label->getRenderTexture(), picture.get());
    // Setting the reserve drops the picture at once and the next step makes a new one, although
    // the opacity is still 0. FontRestore drops it in the same way.
    label->SetReserveRenderTexture(true);
    EXPECT_FALSE(label->IsMakeRenderTexture());
    stage.step();
    ASSERT_TRUE(label->IsMakeRenderTexture());
    CFontCachingManager::sharedClass()->FontRestore();
    EXPECT_FALSE(label->IsMakeRenderTexture());

    label->setOpacity(255);
    // At size 40 the text is drawn directly. Back at 20, the hundred letters are too wide, so the
    // cache type itself falls back to none, and the outline must show all the same.
    label->setFontSize(40);
    stage.step();
    EXPECT_FALSE(label->IsMakeRenderTexture());
    label->setFontSize(20);
    label->setText(std::string(100, 'W'));
    EXPECT_GT(stage.picture().shareOf(kRed), 0);
    EXPECT_EQ(label->getFontCacheType(), kFontCacheNone) << "too wide for a picture";
}

TEST_F(Drawing, PictureIsPaintedAgainOnlyWhenTheLabelHasGrown) {
    CCZ4FontEx* label = add("Growing");
    label->setOutline(kRed, 0.1f, 8);
    stage.step();
    const RefPtr picture = label->getRenderTexture();
    // As long as the scale differs from step to step, the old picture is stretched. The first step
    // without a new scale, after the loop, replaces it.
    for (const float scale : {1.2f, 1.4f, 1.6f}) {
        label->setScale(scale);
        Director::getInstance()->drawScene(); // as a window does, which draws a changed frame twice
        stage.step();
        EXPECT_EQ(label->getRenderTexture(), picture.get()) << scale;
    }
    stage.step();
    EXPECT_NE(label->getRenderTexture(), picture.get());
}

TEST_F(Drawing, LabelThatMissedTheLostSurfacePaintsAgain) {
    // The label leaves its parent below, and this reference is what keeps it alive until it is
    // added again.
    const RefPtr label = add("Away");
    label->setOutline(kRed, 0.1f, 8);
    const Picture before = stage.picture();
    label->removeFromParent();
    stage.loseSurface();
    ground->addChild(label);
    EXPECT_EQ(stage.picture().differenceFrom(before), 0);
}

TEST_F(Drawing, UnderlinesLieUnderTheirLettersAndStayThin) {
    CCZ4FontEx* label = add("no <underline=0,255,0,255,1>HH HH</underline> no", {70, 60});
    stage.resize(360, 640);
    // The bars are looked up anew on each call, so no pointer is held across setText. The cast is
    // unchecked: call this only while the label has an underline.
    const auto bars = [&] {
        return static_cast<CCZ4Underline*>(label->getChildByTag(CCZ4FontEx::kStyleUnderLineTag))->getBars();
    };
    ASSERT_EQ(bars().size(), 2u);
    EXPECT_NEAR(bars()[0].rect.maxY(), label->getTextBounding().origin.y - 3, 1.5);
    // Steps of 0.4 put the thin bars at different fractions of a pixel. If one of them fell
    // between two rows, the green height would shrink from about 26 to that of a single bar.
    for (float y = 400; y < 402; y += 0.4f) {
        label->setPositionY(y);
        EXPECT_NEAR(stage.picture().boundsOf(kGreen).size.height, 26, 3) << "both bars show at " << y;
    }
    // A size of 9999 is held to 32, and a tag that is not closed runs to the end of the text.
    label->setText("<underline=0,255,0,255,9999>H");
    stage.step();
    EXPECT_EQ(bars()[0].rect.size.height, 32);
}

TEST_F(Drawing, SpecialStringFormRestylesAMatchingText) {
    cStringTable& table = *cStringTable::sharedClass();
    ASSERT_TRUE(table.load("data_client/ADD_ALL"));
    const _stringTableData* entry = table.getTableData("IDSM_BDSERVER_MAIN_70");
    CCZ4FontEx* label = add("another text", {}, {}, 9);
    label->setFontCacheType(kFontCacheAlways);
    label->setSpecialStringForms({{"IDSM_BDSERVER_MAIN_70", "IDSM_BDSERVER_MAIN_70"}});
    stage.step();
    // Another text keeps the label's own size. The form takes hold once the text equals that of
    // the entry, and a line feed at the end does not hinder the match.
    EXPECT_EQ(label->getFontSize(), 9);
    label->setText(entry->text + "\n");
    EXPECT_EQ(label->getFontSize(), entry->fontSize);
}

TEST_F(Drawing, MissingFontIsTriedOnceAndReplacedByTheDefault) {
    const LogCapture log;
    for (int i = 0; i < 2; ++i) {
        const CCZ4FontEx* label = CCZ4FontEx::fontWithFile("font/Missing.ttf", 20);
        // The resource name goes on after the file name, for example with the size, hence
        // StartsWith.
        EXPECT_THAT(label->getZ4Font()->GetResName(), testing::StartsWith(CCZ4UILayer::s_defaultFontName));
    }
    EXPECT_EQ(log.count("Missing.ttf"), 1);
    // With a null file name the default is tried, as the log line shows. When that cannot be read
    // either, there is no label at all.
    const Meanwhile gone(CCZ4UILayer::s_defaultFontName, "font/Gone.ttf");
    EXPECT_EQ(CCZ4FontEx::fontWithFile(nullptr, 20), nullptr);
    EXPECT_EQ(log.count("Get Font data from file(font/Gone.ttf) failed!"), 1);
}

// Untagged text has no valid style font here, and a first tag brings one in. The box ends at 400 +
// 60 = 460: styled ink touches that edge, while plain ink stays about 3 below it.
TEST_F(Drawing, WithoutCompulsoryUseAnUntaggedTextIsAPlainLabel) {
    const Meanwhile plain(cStyleFont::s_compulsoryUse, false);
    CCZ4FontEx* label = add("HH", {100, 60});
    EXPECT_NEAR(stage.picture().boundsOfAllBut(kSlate).maxY(), 457, 3);
    EXPECT_FALSE(label->getStyleFont().isValid());
    label->setText("<style=0,255,0>HH");
    EXPECT_NEAR(stage.picture().boundsOf(kGreen, 60).maxY(), 460, 1);
}

} // namespace
