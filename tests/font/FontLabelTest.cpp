#include "mirel2d/input/TextField.h"
#include "mirel2d/scene/Label.h"
#include "mirel2d/scene/LayerColor.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Stage.h"
#include "z4/file/Z4FileUtils.h"
#include "z4/font/Z4GlyphAtlas.h"
#include "z4/font/Z4TextMesh.h"
#include "z4render/drawing/CCZ4Render.h"
#include "z4render/label/CCZ4Font.h"

#include <gmock/gmock.h>

using namespace mirel2d;

namespace {

constexpr const char* kRound = "font/RixHeadGulimB.ttf";
constexpr const char* kGothic = "font/NanumGothic.ttf";
constexpr Color4B kSlate{32, 40, 52, 255};
constexpr Color4B kIvory{246, 241, 228, 255};
constexpr Color4B kAmber{245, 176, 49, 255};
constexpr Color4B kRed{200, 50, 40, 255};

class FontLabel : public testing::Test {
protected:
    FontLabel() {
        CCZ4Render::sharedZ4Render()->init();
        ground = stage.show(LayerColor::create(kSlate));
    }

    CCZ4Font* add(const std::string& text, Vec2 at, float size = 20, const char* file = kRound, int quality = 0) {
        CCZ4Font* label = CCZ4Font::fontWithFile(file, size, static_cast<CCZ4Font::FontQuality>(quality));
        label->setText(text);
        label->setTextColor(kIvory);
        label->setPosition(at);
        ground->addChild(label);
        return label;
    }

    Rect ink() { return stage.picture().boundsOfAllBut(kSlate, 40); }

    void addSpecimens() {
        for (int quality = 1; quality <= 5; ++quality)
            add("Quality " + std::to_string(quality) + ": Black to play 흑 차례", {20, 880 - 36.f * quality}, 22,
                kRound, quality);
        add("Outline 대국 시작", {20, 640}, 34)->setOutline(kRed, 0.08f, 8);
        add("Shadow 승리", {20, 592}, 34)->setShadow({0, 0, 0, 255}, {0.07f, 0.07f});
        add("Underline gypsy 밑줄", {20, 548}, 26)->setUnderLine(kAmber);
        add("Small print at 11: komi 6.5, 3 x 30 s. 똠방각하 ★ → ½", {20, 510}, 11, kGothic);
        for (int alignment = 0; alignment < 4; ++alignment) {
            const Vec2 at{20, 380 - 115.f * alignment};
            Node* box = LayerColor::create({48, 60, 78, 255}, 440, 105);
            box->setPosition(at);
            ground->addChild(box);
            CCZ4Font* label = add("Two players take turns to place stones on the board. 바둑은 두 사람이 흑과 백의 "
                                  "돌을 번갈아 놓으며 집을 다투는 놀이입니다.",
                                  at, 17, kGothic);
            label->setLayoutContent({440, 105}, static_cast<CCZ4Font::TextAlignment>(alignment),
                                    static_cast<CCZ4Font::VertAlignment>(4 + alignment % 3), 1.2f);
            if (alignment == CCZ4Font::kAlignCenter)
                label->setUnderLine(kAmber);
        }
    }

    Stage stage{{.launchGame = false}};
    Node* ground;
};

TEST_F(FontLabel, SpecimensLookTheSameBatchedAndOnANewSurface) {
    addSpecimens();
    for (const auto& [width, height] : {std::pair{360, 640}, {1080, 2400}, {480, 880}}) {
        stage.resize(width, height);
        stage.step();
        stage.picture().save("font_labels_" + std::to_string(width));
    }
    const Picture first = stage.picture();
    EXPECT_GT(first.shareOf(kRed), 0.001);
    EXPECT_GT(first.shareOf(kAmber), 0.001);

    stage.loseSurface();
    EXPECT_EQ(stage.picture().differenceFrom(first), 0);
    CCZ4FontRender::s_bUseZ4FontRender = true;
    EXPECT_EQ(stage.picture().differenceFrom(first), 0);
}

// A stretched or misplaced bitmap smears a horizontal edge over two rows of pixels or more. The sub font's
// "L" stands exactly on the baseline, so below it there must be no grey row.
TEST_F(FontLabel, EdgesAreSharpAtEveryQualityAndScreenSize) {
    for (int quality = 1; quality <= 5; ++quality)
        add("L", {50.3f * quality, 400.4f}, 60, FTFont::kSubFontFile, quality);
    for (const auto& [width, height] : {std::pair{360, 640}, {480, 880}, {1080, 2400}}) {
        stage.resize(width, height);
        stage.step();
        const Picture picture = stage.picture();
        for (int quality = 1; quality <= 5; ++quality) {
            const Picture foot = picture.region({50.3f * quality + 20, 396, 4, 8});
            EXPECT_GT(foot.shareOf(kIvory), 0.2) << width << " " << quality;
            EXPECT_DOUBLE_EQ(foot.shareOf(kIvory, 24) + foot.shareOf(kSlate, 24), 1) << width << " " << quality;
        }
    }
}

TEST_F(FontLabel, TextStandsWhereItsAlignmentSays) {
    CCZ4Font* label = add("HH", {100, 100});
    const Rect box(100, 100, 200, 100);
    label->setLayoutContent(box.size, CCZ4Font::kAlignLeft, CCZ4Font::kVertTop);
    EXPECT_NEAR(ink().minX(), box.minX() + 1, 2);
    EXPECT_NEAR(ink().maxY(), box.maxY() - 3, 3);
    Vec2 baseline;
    label->getOffset(&baseline.x, &baseline.y);
    EXPECT_NEAR(ink().minY(), box.minY() + baseline.y, 1);
    label->setLayoutContent(box.size, CCZ4Font::kAlignCenter, CCZ4Font::kVertCenter);
    EXPECT_LT((ink().center() - box.center()).length(), 1.5);
    label->setLayoutContent(box.size, CCZ4Font::kAlignRight, CCZ4Font::kVertBottom);
    EXPECT_NEAR(ink().maxX(), box.maxX() - 1, 2);
    EXPECT_NEAR(ink().minY(), box.minY() + 3, 3);
    label->enableLayout(false);
    EXPECT_NEAR(ink().minY(), box.minY(), 1);
    EXPECT_NEAR(ink().maxX(), box.minX() + label->getTextBounding().size.width, 2);

    label->setText("HH HHHH");
    label->setLayoutWrapWidth(65, CCZ4Font::kAlignCenter, 2);
    const auto firstLine = [&] { return stage.picture().region(box).boundsOfAllBut(kSlate, 40); };
    const Rect wholeWord = firstLine();
    EXPECT_NEAR(wholeWord.center().x, box.minX() + 65 / 2.f, 2);
    EXPECT_LT(ink().minY(), box.minY() - 30) << "two lines further down";
    label->setUseWordBreak(false);
    EXPECT_GT(firstLine().size.width, wholeWord.size.width + 10) << "a part of the next word fits, too";
}

TEST_F(FontLabel, ATransformForAllTextMovesItHoweverItIsDrawn) {
    const Mat4 upwards = Mat4::translation(0, 50);
    Z4Font::s_pMatTransform = &upwards;
    for (const bool batched : {false, true}) {
        CCZ4FontRender::s_bUseZ4FontRender = batched;
        CCZ4Font* label = add("H", {100, 100});
        EXPECT_NEAR(ink().minY(), 150, 1) << batched;
        label->removeFromParent();
    }
    CCZ4FontRender::s_bUseZ4FontRender = false;
    Z4Font::s_pMatTransform = nullptr;
}

TEST_F(FontLabel, NodeColourAndOpacityTintTheText) {
    CCZ4Font* label = add("H", {100, 100}, 80);
    label->setTextColor({255, 200, 100, 255});
    EXPECT_GT(stage.picture().shareOf({255, 200, 100, 255}), 0);
    label->setColor({255, 0, 128});
    EXPECT_GT(stage.picture().shareOf({255, 0, 50, 255}), 0);
    label->setOpacity(0);
    EXPECT_EQ(stage.picture().shareOf(kSlate), 1);
}

TEST_F(FontLabel, NamesOfEveryScriptCanBeToldApart) {
    CCZ4Font* label = add("", {100, 100}, 60);
    EXPECT_FALSE(label->isValidText());
    label->setText("바둑");
    EXPECT_TRUE(label->isValidText());
    label->setText("바둑 ส");
    EXPECT_FALSE(label->isValidText()) << "another font lends this letter";
    const auto pictureOf = [&](const char* letter) {
        label->setText(letter);
        return stage.picture();
    };
    for (const auto& [one, other] : {std::pair{"ส", "น"}, {"न", "म"}, {"ד", "ש"}, {"م", "ح"}, {"კ", "დ"}})
        EXPECT_GT(pictureOf(one).differenceFrom(pictureOf(other)), 0) << one << other;
}

TEST_F(FontLabel, LongTextIsShortenedAtWholeCharacters) {
    CCZ4Font* label = add("", {});
    label->setTextCanonical("바둑 대국실 입장하기", 100, "...");
    EXPECT_EQ(label->getText(), "바둑 대국...");
    EXPECT_EQ(label->getFullText(), "바둑 대국실 입장하기");
    label->setTextCanonical("바둑", 1, nullptr);
    EXPECT_EQ(label->getText(), "바");
    label->setTextCanonical("바둑", 100, "...");
    EXPECT_EQ(label->getText(), "바둑");
    EXPECT_EQ(label->getFullText(), "");

    label->setTextEncoding(false);
    label->setText("\xB9\xD9\xB5\xCF!");
    EXPECT_EQ(label->getText(), "바둑!");
    EXPECT_EQ(label->getUnicodeCount(), 3);
    EXPECT_FLOAT_EQ(label->getSimpleMetric()[1].penX, label->getSimpleMetric()[0].advance);
}

TEST_F(FontLabel, NativeScaleIsHiddenFromTheCaller) {
    CCZ4Font* label = add("H", {});
    label->setNativeScale({2, 3});
    EXPECT_EQ(label->Node::getScaleX(), 1);
    label->setRelativeScale(true);
    label->setScale(2);
    EXPECT_EQ(label->Node::getScaleY(), 6);
    EXPECT_EQ(label->getScale(), 2);
    label->setRelativeScale(false);
    EXPECT_EQ(label->Node::getScaleY(), 2);
}

TEST_F(FontLabel, EveryLanguageHasItsLetters) {
    const auto pictureOf = [this](const std::string& letter) {
        CCZ4Font* label = add(letter, {100, 400}, 60);
        const Picture picture = stage.picture();
        label->removeFromParent();
        return picture;
    };
    const Picture missing = pictureOf("\uE000");
    for (const char* letter : {"A", "ж", "한", "똠", "黑", "你", "们", "囲", "碁", "ひ", "ア", "★"})
        EXPECT_GT(pictureOf(letter).differenceFrom(missing), 0) << letter;
}

TEST_F(FontLabel, BrokenFontGivesOneLogLineAndNoLabel) {
    const std::string whole = *Z4FileUtils::GetFileData(kGothic);
    const TempDir folder;
    for (const std::string& file :
         {folder.path() + "missing.ttf", folder.write("empty.ttf", ""), folder.write("text.ttf", "not a font"),
          folder.write("head.ttf", whole.substr(0, 300)),
          folder.write("half.ttf", whole.substr(0, whole.size() / 2))}) {
        const LogCapture log;
        EXPECT_EQ(CCZ4Font::fontWithFile(file, 20), nullptr) << file;
        EXPECT_THAT(log.lines(), testing::ElementsAre(testing::HasSubstr(file)));
    }
}

TEST_F(FontLabel, AHundredLabelsShareADrawCall) {
    for (int i = 0; i < 100; ++i) {
        CCZ4Font* label = add("Room " + std::to_string(i) + " 대국", {i % 4 * 120.f, i / 4 * 34.f}, 12.f + i % 7,
                              i % 2 ? kRound : kGothic, i % 6);
        label->enableOutline(i % 3 == 0);
        label->enableUnderline(i % 5 == 0);
    }
    stage.step();
    EXPECT_EQ(stage.drawCalls(), 1);
}

TEST_F(FontLabel, TextSurvivesAFullAtlas) {
    add("Stays as it is", {20, 800});
    const Rect top(0, 780, 480, 100);
    const Picture before = stage.picture().region(top);
    const unsigned generation = Z4GlyphAtlas::instance().generation();
    CCZ4Font* large = add("ABCDEFGHIJKLMNOPQRSTUVWXYZ", {0, 100});
    for (float size = 250; size > 200 && Z4GlyphAtlas::instance().generation() == generation; --size) {
        large->setFontSize(size);
        ASSERT_EQ(stage.picture().region(top).differenceFrom(before), 0) << size;
    }
    EXPECT_NE(Z4GlyphAtlas::instance().generation(), generation);
    EXPECT_EQ(stage.picture().region(top).differenceFrom(before), 0);
}

TEST_F(FontLabel, GrowingTextIsRecordedInAFewSizesAndOnceMoreAtRest) {
    int recordings = 0;
    Z4TextMesh text([&](Z4FontRenderI&) { return ++recordings > 0; });
    const auto frameAt = [&](float scale) {
        for (int drawing = 0; drawing < 2; ++drawing) // a window draws a changed frame twice
            text.update(Mat4::scaling(scale, scale));
        stage.step();
        return recordings;
    };
    for (int percent = 30; percent <= 165; percent += 5)
        EXPECT_LE(frameAt(percent / 100.f), 2) << percent;
    for (int frame = 0; frame < 2; ++frame)
        EXPECT_EQ(frameAt(1.65f), 3);
}

TEST_F(FontLabel, EngineLabelIsCentredOnItsPositionAndWraps) {
    Label* label = makeInitialized<Label>([](Label& made) { return made.initWithTTF("HHH HHH", kGothic, 30); });
    label->setPosition(240, 440);
    ground->addChild(label);
    EXPECT_LT((ink().center() - Vec2{240, 440}).length(), 1.5);
    const Size oneLine = label->getContentSize();
    label->setDimensions({oneLine.width - 10, 0});
    EXPECT_GT(label->getContentSize().height, 1.9 * oneLine.height);
    EXPECT_LT(ink().size.width, oneLine.width / 2);
    label->setString("HHH");
    EXPECT_LT(label->getContentSize().height, 1.1 * oneLine.height);
}

TEST_F(FontLabel, EngineTextFieldTakesWholeCharactersUpToItsLimit) {
    TextField* field = stage.add(makeInitialized<TextField>(
        [](TextField& made) { return made.initWithPlaceHolder("Name", {}, TextHAlignment::Left, kGothic, 30); }));
    field->setInputLimit(3);
    EXPECT_EQ(field->getDisplayedString(), "Name");
    ASSERT_TRUE(field->attachWithIME());
    stage.type("a돌🥋bc");
    EXPECT_EQ(field->getDisplayedString(), "a돌🥋");
    stage.type("\b\b흑\nx");
    EXPECT_EQ(field->getString(), "a흑") << "Enter closes the keyboard";
}

} // namespace
