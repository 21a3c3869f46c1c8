/*
 * Tests the scrolling text box: how its option string is read, how text runs by itself as a
 * ticker, and how a finger or the wheel moves it. show() builds a box from options in a given
 * window; the tests then move time, touch the stage or call the box directly. Results are read
 * either as the box's local position or from the rendered picture, where whatever is not black
 * counts as ink. The string table has to be loaded first, because a script may name its text by
 * id.
 */
#include "mirel2d/base/Clock.h"
#include "mirel2d/input/Wheel.h"
#include "tests/support/Colours.h"
#include "tests/support/Meanwhile.h"
#include "tests/support/Stage.h"
#include "text/CCScrollText.h"
#include "text/cStringTable.h"
#include "z4render/layer/CCZ4UILayer.h"

#include <gtest/gtest.h>

using namespace mirel2d;

namespace {

constexpr Rect kLine{100, 400, 200, 30};
// Both windows share their lower left corner and their width; the ends and thumb sizes below are
// worked out from this one's height of 120.
constexpr Rect kColumn{100, 400, 200, 120};

// Gives one line even for a count below 2, and puts no newline after the last, so that the text's
// height holds no empty line.
std::string lines(int count) {
    std::string text = "Line 1 of many";
    for (int line = 2; line <= count; ++line)
        text += "\nLine " + std::to_string(line) + " of many";
    return text;
}

// Decides how the controls of a layout are made: text controls become scroll boxes, and other
// kinds are left to the default.
class NoticeBoard : public CCZ4UILayer {
public:
    Node* onCreateControl(ControlProperty* property) override {
        return property->type == CCZ4UIControl::eType::Text ? CCScrollText::Create(property)
                                                            : createDefaultControl(property);
    }
};

class ScrollText : public testing::Test {
protected:
    // Scripts such as s1714 are looked up in this table. A failed load ends the test here, before
    // its body runs.
    void SetUp() override { ASSERT_TRUE(cStringTable::sharedClass()->load("data_client/ADD_ALL")); }

    // The options follow straight after "scrolltype:", so they must begin with the type, as in
    // "auto, dir:l". ASSERT_TRUE returns from this function alone; the calling test would go on.
    void show(const std::string& options, const Rect& window, const std::string& text) {
        box = dynamic_cast<CCScrollText*>(CCScrollText::Create("scrolltype:" + options, window, window.center()));
        ASSERT_TRUE(box);
        box->setText(text);
        stage.show(box);
    }
    // The smallest rectangle around whatever is drawn, empty when nothing is in view. It relies on
    // a black background.
    Rect ink() { return stage.picture().boundsOfAllBut(kBlack); }
    float place() const { return box->getLocalPosition().y; }
    // Where the end of the text meets the column's lower edge: a text 300 high in the window of
    // 120 ends at 180. It holds for boxes shown in kColumn.
    float lastPlace() const { return box->getTextBounding().size.height - kColumn.size.height; }

    Stage stage{{.launchGame = false}};
    CCScrollText* box = nullptr;
};

} // namespace

TEST(ScrollTextOptions, AreReadLeniently) {
    CCScrollText::Option option;
    bool scrolls = false;
    EXPECT_FALSE(CCScrollText::ParseParam("IDS_TITLE;slink, a:b:c", option, scrolls));
    // The result tells whether the string was taken as options, and scrolls whether they ask for a
    // box: the unknown type gives true with scrolls false. A speed that is not a number reads as
    // 0.
    EXPECT_TRUE(CCScrollText::ParseParam("scrolltype:sideways, Dir:u, speed:fast, dir:x", option, scrolls));
    EXPECT_FALSE(scrolls);
    EXPECT_EQ(option.direction, CCScrollText::ScrollDirection::Left);
    EXPECT_EQ(option.speed, 0);

    // Spaces and the newline inside a key do no harm, 12.5px reads as 12.5, and hidescrollbar
    // counts as set without a value. Of dir:D and dir:l the first one holds. A and B both get the
    // form BIG, while the entry that names no form adds nothing.
    EXPECT_TRUE(CCScrollText::ParseParam(" font : IDS_A,scroll\ntype:AUTO_user,,dir:D,dir:l,speed:12.5px,slink:H,"
                                         "AutoScrollLoop:False,hidescrollbar:,spform@ BIG:A * B,spform@:C",
                                         option, scrolls));
    EXPECT_TRUE(scrolls && option.autoScroll && option.userScroll && !option.loop && option.hideScrollBar);
    EXPECT_EQ(option.font, "IDS_A");
    EXPECT_EQ(option.mode, eScrollLayerType::Vertical);
    EXPECT_EQ(option.direction, CCScrollText::ScrollDirection::Down);
    EXPECT_EQ(option.speed, 12.5f);
    EXPECT_EQ(option.autoSize, kAutoSizeHeight);
    EXPECT_EQ(option.specialStringForms, (std::map<std::string, std::string>{{"A", "BIG"}, {"B", "BIG"}}));

    constexpr CCZ4Font::TextAlignment kHorizontal[] = {CCZ4Font::kAlignCenter, CCZ4Font::kAlignLeft,
                                                       CCZ4Font::kAlignRight};
    constexpr CCZ4Font::VertAlignment kVertical[] = {CCZ4Font::kVertCenter, CCZ4Font::kVertTop,
                                                     CCZ4Font::kVertBottom};
    // Code 0 is the centre on either axis, 1 is left or top, and 2 is right or bottom.
    for (uint8_t code = 0; code < 3; ++code) {
        EXPECT_EQ(CCScrollText::convertTextTrackHoriz(code), kHorizontal[code]);
        EXPECT_EQ(CCScrollText::convertTextTrackVert(code), kVertical[code]);
    }
}

TEST_F(ScrollText, OnlyAScrollTypeMakesABox) {
    // An id from the table is replaced by its text, and an unknown one is shown as it stands.
    // slink works in a plain label too, even next to a scrolltype that makes no box.
    const struct {
        const char* script;
        bool isBox;
        eFontAutoSizeType autoSize;
        const char* text;
    } cases[] = {
        {"s1714", false, kAutoSizeOff, "under a minute"},
        {"s1714;slink", false, kAutoSizeBoth, "under a minute"},
        {"no such id", false, kAutoSizeOff, "no such id"},
        {"font:s1714, scrolltype:never, slink:w", false, kAutoSizeWidth, "under a minute"},
        {"font:s1714, scrolltype:auto, slink:all", true, kAutoSizeBoth, "under a minute"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.script);
        CCZ4FontEx* label = stage.show(CCScrollText::Create(each.script, kLine, kLine.center()));
        EXPECT_EQ(dynamic_cast<CCScrollText*>(label) != nullptr, each.isBox);
        EXPECT_EQ(label->getAutoSizeType(), each.autoSize);
        EXPECT_EQ(label->getText(), each.text);
        // Automatic sizing must not shrink the bounds to the text, so the rectangle is the same in
        // these cases.
        EXPECT_EQ(Stage::boundsOf(label), kLine);
    }
}

TEST_F(ScrollText, NoticesRunInEachDirectionAndSurviveALostSurface) {
    auto* board = makeAutoreleased<NoticeBoard>();
    ASSERT_TRUE(board->initWithMultiSceneOfFile("spr/scroll_text.z4spr", "notices"));
    stage.show(board);
    stage.picture().save("notices_start");
    // How far a notice goes in one second. The one for the user must not move by itself.
    const std::pair<const char*, Vec2> ways[] = {
        {"<text>left", {-50, 0}}, {"<text>right", {50, 0}},    {"<text>up", {0, 50}},
        {"<text>down", {0, -50}}, {"<text>outlined", {0, 50}}, {"<text>user", {0, 0}},
    };
    // The position is read anew for each notice, since the others go on running while one is
    // measured.
    for (const auto& [name, way] : ways) {
        const auto* notice = board->getControlAs<CCScrollText>(name);
        const Vec2 before = notice->getLocalPosition();
        stage.runFor(1);
        EXPECT_LT((notice->getLocalPosition() - before - way).length(), 0.1) << name;
    }
    stage.drag({100, 400}, {100, 440});
    stage.picture().save("notices_running");
    stage.runFor(2);

    // With the running stopped, a difference between the two pictures would come from the lost
    // surface and not from movement.
    for (CCScrollText* notice : Stage::findAll<CCScrollText>())
        notice->unscheduleUpdateScroll();
    // Makes sure that the comparison covers a notice for which IsMakeRenderTexture() holds;
    // without one it would prove less.
    ASSERT_TRUE(board->getControlAs<CCScrollText>("<text>outlined")->IsMakeRenderTexture());
    const Picture before = stage.picture();
    stage.loseSurface();
    EXPECT_EQ(stage.picture().save("notices_after_lost_surface").differenceFrom(before), 0);
}

TEST_F(ScrollText, ATickerEntersByItsOffsetAndStaysInItsWindow) {
    // Where the ink begins or ends, from the window's edge that the text comes from; half a font size is kept
    // clear.
    const struct {
        // The offset is a share of the window along the direction: 0.25 x 200 = 50 and 0.75 x 120
        // = 90. An offset of 2 ends at the full 200. Without an offset, dir:l gets 0.75 x 200 =
        // 150 and dir:u gets 0.5 x 120 = 60.
        const char* options;
        Rect window;
        float entered;
    } cases[] = {
        {"dir:l", kLine, 150},  {"dir:r, offset:0.25", kLine, 50},   {"dir:l, offset:2", kLine, 200},
        {"dir:u", kColumn, 60}, {"dir:d, offset:0.75", kColumn, 90},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.options);
        show(std::string("auto, speed:0, ") + each.options, each.window, lines(12));
        const Rect shown = ink();
        EXPECT_EQ(shown.intersection(each.window), shown);
        // Indexed by the direction below, so the order must be that of ScrollDirection: left,
        // right, up, down. A text that goes left comes from the right edge, one that goes up from
        // the lower edge.
        const float entered[] = {each.window.maxX() - shown.minX(), shown.maxX() - each.window.minX(),
                                 shown.maxY() - each.window.minY(), each.window.maxY() - shown.minY()};
        EXPECT_NEAR(entered[static_cast<int>(box->getOption().direction)], each.entered - box->getFontSize() / 2,
                    3);
    }
}

TEST_F(ScrollText, TheWindowFollowsItsNodeOnlyWhenItIsTold) {
    show("auto, speed:0, dir:l", kLine, lines(3));
    const Rect before = ink();
    // The clipping window stays behind when the node moves. It is 30 high, so after 100 units no
    // ink is left in it until setResizeScrollRect() brings it along.
    box->setPosition(box->getPosition() + Vec2{0, 100});
    EXPECT_TRUE(ink().isEmpty());
    box->setResizeScrollRect();
    EXPECT_EQ(ink(), Rect(before.origin + Vec2{0, 100}, before.size));
}

TEST_F(ScrollText, ALoopShowsTheSamePictureAfterEveryRound) {
    for (const char* direction : {"l", "r", "u", "d"}) {
        SCOPED_TRACE(direction);
        show(std::string("auto, speed:0, offset:1, dir:") + direction, kColumn, "");
        box->setOutline({255, 0, 0, 255}, 0.1f, 8);
        box->setText(lines(9));
        box->setTextColor({0, 255, 0, 255});
        stage.step();
        const Picture first = stage.picture();
        // The second copy follows one round behind the first, so the distance between them is the
        // length of a round.
        const Vec2 round = box->getLocalPosition() - box->getSecondFont()->getPosition();
        for (int rounds = 0; rounds < 3; ++rounds) {
            // Sixteen steps of a sixteenth make a full round. The speed is 0, so these calls alone
            // move the text.
            for (int step = 0; step < 16; ++step)
                box->IsVerticalMode() ? box->verticalScroll(round.y / 16) : box->horizontalScroll(round.x / 16);
            EXPECT_LT(stage.picture().differenceFrom(first), 0.0001);
        }
        // With true, 25 is the place along the direction and 10 the one across it. With false the
        // 25 has no effect, and the picture is the first again.
        box->resetPostion(10, true, 25);
        EXPECT_EQ(box->getLocalPosition(), box->IsVerticalMode() ? Vec2(10, 25) : Vec2(25, 10));
        box->resetPostion(0, false, 25);
        EXPECT_EQ(stage.picture().differenceFrom(first), 0);
    }
}

TEST_F(ScrollText, ASingleRunWaitsEndsOnceAndMayDestroyItsBox) {
    show("auto, AutoScrollLoop:false, delay:1, speed:400", kLine, lines(3));
    struct {
        void count(Node*) { ++ends; }
        int ends = 0;
    } listener;
    // The listener has to live for as long as the box may call it; further down another callback
    // takes its place.
    box->setAutoScrollEndCallback(&listener, &decltype(listener)::count);
    const Vec2 start = box->getLocalPosition();
    // Still within the delay of 1 s, so the text must not have moved.
    stage.runFor(0.9);
    EXPECT_EQ(box->getLocalPosition(), start);
    stage.runFor(5);
    EXPECT_EQ(listener.ends, 1);
    EXPECT_TRUE(ink().isEmpty());

    box->setAutoScrollEndCallback([](Node* node) { node->removeFromParent(); });
    // A new text starts a new run, delay included. The callback removes the box at its end, so box
    // may not be used after that.
    box->setText(lines(3));
    stage.runFor(2);
    EXPECT_TRUE(Stage::findAll<CCScrollText>().empty());
}

TEST_F(ScrollText, ATextThatFitsIsAnOrdinaryLabelAgain) {
    show("auto", kColumn, "A text that takes two lines");
    const Picture plain = stage.picture();
    // Counted while the text fits, so that a timer left behind by the long text would show.
    const size_t timers = Node::getScheduler()->getTimerCount();
    box->setText(lines(12));
    stage.runFor(1);
    box->setText("A text that takes two lines");
    EXPECT_FALSE(box->IsScrollable());
    EXPECT_EQ(Node::getScheduler()->getTimerCount(), timers);
    EXPECT_EQ(stage.picture().differenceFrom(plain), 0);
}

TEST_F(ScrollText, AColumnIsDraggedFlungAndSpringsBack) {
    show("user, dir:u", kColumn, lines(30));
    stage.press({200, 500});
    stage.moveTo({200, 496});
    stage.moveTo({200, 490});
    EXPECT_EQ(place(), 0);
    stage.moveTo({200, 400});
    // Ten units were still no drag. Once it is one, the full 100 from the press count, damped
    // beyond the start: 100 x 0.3 = 30.
    EXPECT_NEAR(place(), -30, 0.01);
    stage.release();
    stage.runFor(0.1);
    EXPECT_EQ(place(), 0);

    stage.press({200, 405});
    stage.runFor(1);
    stage.moveTo({200, 415});
    stage.runFor(4 * Stage::kFrameSeconds);
    stage.moveTo({200, 475});
    EXPECT_EQ(box->findTouchHistoryIndex(Clock::monotonicMicros(), 0.5f), 1) << "the press was a second before";
    stage.release();
    stage.runFor(1);
    // The drag itself gives 475 - 405 = 70. The last 60 units took 0.1 s, so the glide adds 60 x
    // 1.7 x 0.15 / 0.1 = 153.
    EXPECT_NEAR(place(), 70 + 153, 0.1);

    stage.drag({200, 405}, {200, 515}, 0.05);
    stage.runFor(1);
    EXPECT_NEAR(place(), lastPlace(), 0.01);
}

TEST_F(ScrollText, TheWheelMovesAColumnBetweenItsEnds) {
    show("user, dir:u", kColumn, lines(30));
    // The cases build on one another: turning back at the start stays at 0, 50 goes to 50, and
    // 5000 stops at the last place.
    for (const auto& [distance, expected] : {std::pair{-50.f, 0.f}, {50, 50}, {5000, lastPlace()}}) {
        Wheel{kColumn.center(), distance}.dispatch();
        EXPECT_NEAR(place(), expected, 0.01);
    }
}

TEST_F(ScrollText, TheScrollBarShowsForASecondUnlessHidden) {
    // The strip of 20 units at the window's right edge, where the bar is drawn. The lines are too
    // short to reach it, so ink found there is the bar's.
    const auto thumb = [&] { return stage.picture().region({280, 400, 20, 120}).boundsOfAllBut(kBlack); };
    show("user, dir:u", kColumn, lines(20));
    EXPECT_TRUE(thumb().isEmpty());
    box->setLocalPosition({0, lastPlace()});
    EXPECT_NEAR(thumb().minY(), kColumn.minY(), 1);
    // lastPlace() + 120 is the height of the text, so the thumb takes the window's share of the
    // bar: a text of 480 would give 120 x 120 / 480 = 30.
    EXPECT_NEAR(thumb().size.height, 120 * 120 / (lastPlace() + 120), 4);
    stage.runFor(1);
    EXPECT_TRUE(thumb().isEmpty());

    show("user, dir:u, hidescrollbar:true", kColumn, lines(20));
    box->setLocalPosition({0, 50});
    EXPECT_TRUE(thumb().isEmpty());
}

TEST_F(ScrollText, AFingerHoldsATickerUntilItIsLiftedOrLost) {
    show("auto_user, dir:u", kColumn, lines(20));
    stage.press(kColumn.center());
    const float held = place();
    stage.runFor(1);
    EXPECT_EQ(place(), held);
    // Called with neither touch nor event, so the handler has to let go without reading them. The
    // ticker then runs on from where it was held, not from where it would have been by now.
    box->onTouchCancelled(nullptr, nullptr);
    stage.runFor(1);
    EXPECT_NEAR(place(), held + 50, 0.1);
}

TEST_F(ScrollText, ALinkIsTappedWhereItHasMovedToButNotOutsideTheWindowOrInADrag) {
    int taps = 0;
    const Meanwhile counting(CCZ4FontEx::m_pTooltipFunc, [&](auto&&...) { ++taps; });
    show("user, dir:u", kColumn, lines(10) + "\n<tooltip=https://example.org>Rules</tooltip>\n" + lines(10));
    ASSERT_EQ(box->getHyperLinks().size(), 1u);
    // Taken while the box is at its first place, 0, so that a local position of y - laidOut.y
    // brings the link's centre to y.
    const Vec2 laidOut = box->convertToWorldSpace(box->getHyperLinks()[0].rect.center());
    const auto tapsWithLinkAt = [&](float y) {
        taps = 0;
        box->setLocalPosition({0, y - laidOut.y});
        stage.tap({laidOut.x, y});
        return taps;
    };
    // The window begins at 400. A tap 4 units below it still reaches the link, one 7 units below
    // does not.
    EXPECT_EQ(tapsWithLinkAt(kColumn.minY() - 7), 0);
    EXPECT_EQ(tapsWithLinkAt(kColumn.minY() - 4), 1);
    EXPECT_EQ(tapsWithLinkAt(450), 1);
    stage.drag({laidOut.x, 450}, {laidOut.x, 470});
    // Still the 1 from the tap before: a drag that begins on the link does not open it.
    EXPECT_EQ(taps, 1);

    show("auto, speed:0, dir:u", kColumn,
         lines(10) + "\n<tooltip=https://example.org>Rules</tooltip>\n" + lines(10));
    CCZ4FontEx* copy = box->getSecondFont();
    // In the copy a tap 4 units below the window misses, while one 3 units to the left of it hits.
    const std::pair<Vec2, int> places[] = {
        {{laidOut.x, kColumn.minY() - 4}, 0}, {{laidOut.x, 450}, 1}, {{kColumn.minX() - 3, 450}, 1}};
    for (const auto& [place, expected] : places) {
        // Shifts the copy so that its link is centred at the height of the tap.
        copy->setPositionY(copy->getPositionY() + place.y -
                           copy->convertToWorldSpace(copy->getHyperLinks()[0].rect.center()).y);
        taps = 0;
        stage.tap(place);
        EXPECT_EQ(taps, expected) << "in the copy that follows, at " << place.x << ", " << place.y;
    }
}
