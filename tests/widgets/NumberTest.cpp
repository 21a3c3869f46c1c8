// Image numbers and the gauge.

#include "WidgetTest.h"
#include "ui/popup/CCZ4PopupEx.h"
#include "ui/widgets/CUi_Gage.h"
#include "ui/widgets/cImgNumber.h"

#include <limits>

using namespace mirel2d;
using namespace ImgNumberDefine;

namespace {

class NumberTest : public WidgetTest {
protected:
    // The scene must exist, because a null from ImgNumberWithFile is not caught here. The
    // rectangles that the tests expect of a number are counted from the position 100, 200.
    cImgNumber* show(const char* scene, const char* file = kFile) {
        cImgNumber* number = cImgNumber::ImgNumberWithFile(file, scene);
        number->setPosition(100, 200);
        return stage.show(number);
    }
};

TEST_F(NumberTest, EachLetterShowsItsOwnArtAndUnknownOnesAreLeftOut) {
    cImgNumber* number = show("blocks");
    number->SetNumber("1,만k", 2, false, nullptr, false);
    // Four letters go in and three children come out, since a letter without art gets no child.
    // The blue one spans 154 to 184, which is the left edge 100 plus the measured width 84.
    EXPECT_EQ(number->getChildrenCount(), 3);
    EXPECT_EQ(number->getMeasuredSize(), (Size{84, 40}));
    const Picture picture = stage.picture();
    EXPECT_EQ(picture.boundsOf(kRed), Rect(100, 200, 10, 20));
    EXPECT_EQ(picture.boundsOf(kBlue), Rect(154, 200, 30, 40));

    // The opacity is set before the text changes, so the check on child 0 shows that it also holds
    // for letters that come later.
    number->setOpacity(90);
    number->SetText("2", false);
    EXPECT_EQ(number->getMeasuredSize(), (Size{20, 20}));
    EXPECT_EQ(number->getChildByTag(0)->getOpacity(), 90);

    show("letters")->SetText("bca", false);
    EXPECT_EQ(stage.picture().boundsOf(kBlue), Rect(100, 200, 30, 10));
    EXPECT_EQ(stage.picture().boundsOf(kRed), Rect(130, 200, 10, 20));

    EXPECT_FALSE(cImgNumber::ImgNumberWithFile(kFile, "nothing"));
    EXPECT_FALSE(cImgNumber::ImgNumberWithFile("spr/nothing.z4spr", "blocks"));
}

TEST_F(NumberTest, TheTextIsFittedAndAlignedInItsBoxEveryTime) {
    cImgNumber* number = show("blocks");
    // Unscaled, "1111" is 40 by 20. Centred in 100 by 60 it moves by (100 - 40) / 2 = 30 and (60 -
    // 20) / 2 = 20. A box 20 wide halves it to 20 by 10, so at the top it starts at 200 + 60 - 10
    // = 250.
    const struct {
        TextAlignment horizontal;
        VertAlignment vertical;
        Size box;
        Rect shown;
    } cases[] = {
        {TextAlignment::Left, VertAlignment::Bottom, {100, 60}, {100, 200, 40, 20}},
        {TextAlignment::Center, VertAlignment::Center, {100, 60}, {130, 220, 40, 20}},
        {TextAlignment::Right, VertAlignment::Top, {100, 60}, {160, 240, 40, 20}},
        {TextAlignment::Right, VertAlignment::Top, {20, 60}, {100, 250, 20, 10}},
        {TextAlignment::Right, VertAlignment::Center, {100, 10}, {180, 200, 20, 10}},
    };
    for (const auto& [horizontal, vertical, box, shown] : cases) {
        number->SetAlign(horizontal, vertical);
        number->SetNumber("2", 0, true, &box, false);
        // Only SetNumber is given the box. SetText has to fit and align the longer text in that
        // same box again.
        number->SetText("1111", false);
        EXPECT_EQ(stage.picture().boundsOfAllBut({0, 0, 0, 255}, 100), shown);
    }
    // This builds on the last case of the loop, whose box and alignment still hold: 180 + 7 = 187.
    // Another last case needs another rectangle here.
    number->AddOriginPositionX(7);
    number->SetText("1111", false);
    EXPECT_EQ(stage.picture().boundsOfAllBut({0, 0, 0, 255}, 100), Rect(187, 200, 20, 10));
}

TEST_F(NumberTest, CountingEndsAtItsTarget) {
    constexpr auto kMost = std::numeric_limits<std::int64_t>::max();
    // The step is a whole number: 1000 / 3 gives 333, and the remainder needs one more change
    // after 999. For 5 to 9 in ten steps it would be 0, so the target shows at once. With Korean
    // units K stands for 10,000, so 15000 reads 1K5000. In the last case, any step beyond the
    // target would overflow.
    const struct {
        std::int64_t from, to;
        int steps;
        bool koreanUnits;
        std::vector<std::string> shown;
    } cases[] = {
        {0, 1000, 3, false, {"0", "333", "666", "999", "1,000"}},
        {100, 0, 4, false, {"100", "75", "50", "25", "0"}},
        {5, 9, 0, false, {"5", "9"}},
        {5, 9, 10, false, {"9"}},
        {0, 30000, 2, true, {"0", "1K5000", "3K"}},
        {0, kMost, 1, false, {"0", "9,223,372,036,854,775,807"}},
    };
    cImgNumber* number = show("ivory", "spr/digits.z4spr");
    for (const auto& [from, to, steps, koreanUnits, shown] : cases) {
        number->SetAnimateNumberEx(-500, 0, 0.05f, 500, false); // Replaced by the next count.
        number->SetAnimateNumber(from, to, 0.05f, steps, koreanUnits);
        // Read before any frame has run, so the first value must appear with the call itself.
        // After that only changes are recorded, however many frames a value stays.
        std::vector<std::string> seen{number->getText()};
        for (int frame = 0; frame < 30; ++frame) {
            stage.step();
            if (number->getText() != seen.back())
                seen.push_back(number->getText());
        }
        EXPECT_EQ(seen, shown);
        number->SetText("7", false);
        // This is four intervals of 0.05 seconds, time enough for a count still running to
        // overwrite the 7.
        stage.runFor(0.2);
        EXPECT_EQ(number->getText(), "7") << "the count has stopped";
    }
}

TEST_F(NumberTest, LettersStartFromTheLastAndTheNumberCanLeave) {
    // The reference keeps the number alive after it has left its parent, so that getParent can
    // still be asked at the end.
    const RefPtr<cImgNumber> number = show("blocks");
    number->SetAnimateNumber1("121", 0.2f);
    number->timeToSayGoodbye(1);
    // Half an interval of offset puts each look between two starts: at 0.1, 0.3, 0.5 and 0.7
    // seconds, while the letters start at 0.2, 0.4 and 0.6. The loop ends at 0.9, just before the
    // goodbye at 1.
    stage.runFor(0.1);
    for (const char* expected : {"---", "--+", "-++", "+++"}) {
        std::string playing;
        for (int tag = 0; tag < 3; ++tag)
            playing += static_cast<CCZ4Sprite*>(number->getChildByTag(tag))->aniIsPlaying() ? '+' : '-';
        EXPECT_EQ(playing, expected);
        stage.runFor(0.2);
    }
    EXPECT_TRUE(number->getParent());
    stage.runFor(0.2);
    EXPECT_FALSE(number->getParent());
}

// The scene is loaded before CreateObj sets the first ratio. The gauge has no parent yet; the
// caller puts it on stage or holds a reference.
CUi_Gage* makeGauge(const char* file, const char* multiScene, float ratio) {
    CUi_Gage* gauge = CUi_Gage::NewObj();
    EXPECT_TRUE(gauge->initMultiSceneWithFile(file, multiScene));
    gauge->CreateObj(ratio);
    return gauge;
}

using GaugeTest = WidgetTest;

TEST_F(GaugeTest, ItMovesEvenlyAtAnyFrameRateAndOnlyOnStage) {
    const RefPtr<CUi_Gage> gauge = makeGauge("spr/waiting_list.z4spr", "negotiation_gauge", 0);
    gauge->SetGageValue(1, 1);
    stage.runFor(0.5);
    EXPECT_EQ(gauge->aniGetProgressRatio(), 0);

    stage.show(gauge.get());
    for (const double frame : {1.0 / 60, 0.1}) {
        for (const auto& [from, to] : {std::pair{0.f, 0.5f}, {0.9f, 0.1f}}) {
            // A duration of 0 takes effect with the next step, which gives each round its own
            // start on the same gauge.
            gauge->SetGageValue(from, 0);
            stage.step();
            EXPECT_FLOAT_EQ(gauge->aniGetProgressRatio(), from);
            gauge->SetGageValue(to, 1);
            stage.runFor(0.5, frame);
            EXPECT_NEAR(gauge->aniGetProgressRatio(), (from + to) / 2, 0.001);
            // This runs half a second past the end, so a gauge that overshoots its target would be
            // noticed.
            stage.runFor(1, frame);
            EXPECT_FLOAT_EQ(gauge->aniGetProgressRatio(), to);
        }
    }
}

TEST_F(GaugeTest, ItRunsItsLapsFirstAndItsTargetMayRemoveIt) {
    struct Judge {
        void look() {
            // The ratio falls only when a new lap begins, so each fall counts as one.
            laps += gauge->aniGetProgressRatio() < last;
            last = gauge->aniGetProgressRatio();
            // Earlier laps pass 0.5 too, so the laps must be complete first. The exact comparison
            // needs the gauge to land on its target precisely.
            if (laps == 2 && last == 0.5f)
                gauge->removeFromParent();
        }
        // It must stay the first member, because the braces below fill it by position.
        CUi_Gage* gauge;
        int laps = 0;
        float last = 0;
    } judge{stage.show(makeGauge(kFile, "rank_gauge", 0))};
    CUi_Gage* gauge = judge.gauge;
    gauge->SetUpdateTarget(&judge, &Judge::look);
    gauge->SetGageValueWithCount(2, 0.5f, 5);
    // Two and a half laps in 5 seconds make 0.5 a second, so at 4.9 the ratio is 0.45 in the last
    // lap. No reference is held, so the checks ask the stage and not the pointer.
    stage.runFor(4.9);
    EXPECT_EQ(Stage::findAll<CUi_Gage>().size(), 1u);
    stage.runFor(0.2);
    EXPECT_TRUE(Stage::findAll<CUi_Gage>().empty());
}

TEST_F(GaugeTest, AResultCountsUp) {
    auto* popup = stage.show(CCZ4PopupEx::simplePopup(kFile, "result", true, {}));
    stage.runFor(1);
    CUi_Gage* gauge = makeGauge(kFile, "rank_gauge", 0.2f);
    popup->getControl("<layer>gauge")->addChild(gauge);
    cImgNumber* gold = popup->getControlAsImgNumber("<imgNum>gold");
    gold->SetAnimateNumber(0, 1'250'000'000, 0.05f, 37, false);
    popup->getControlAsImgNumber("<imgNum>rating")->SetAnimateNumber(2180, 2220, 0.05f, 40, false);
    gauge->SetGageValue(0.8f, 2);

    // The counts take about 2 seconds, as the gauge does: 40 steps of 0.05 for the rating. The
    // first picture catches them under way, the second after their end.
    stage.runFor(0.5);
    stage.picture().save("widgets_counting");
    stage.runFor(2);
    const Picture picture = stage.picture().save("widgets_counted");
    EXPECT_EQ(gold->getText(), "1,250,000,000");
    EXPECT_NEAR(gold->getMeasuredSize().width, 164, 0.01);

    // A point counts as filled when its green exceeds its red by more than 40. The two points
    // checked lie 0.02 to either side of the target 0.8.
    const auto isFilledAt = [&](float ratio) {
        const Color4B color = picture.at(gauge->convertToWorldSpace({388 * ratio, 7}));
        return color.g > color.r + 40;
    };
    EXPECT_TRUE(isFilledAt(0.78f));
    EXPECT_FALSE(isFilledAt(0.82f));
}

} // namespace
