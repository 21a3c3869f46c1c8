/*
 * Checks the board layers by what they draw and by how they answer touches. A test loads a game
 * record into a numbered slot of the rule manager, mounts a board on the stage, and then reads
 * pixels, the state of single stones or the slot's move counters. The slot has to be loaded before
 * the board is created, since the board takes its position from there. Plain replay, trying out
 * moves, problems and lessons each have a board class of their own, and all are mounted through
 * the same fixture.
 */
#include "SingletonPack.h"
#include "mirel2d/base/NotificationCenter.h"
#include "room/board/BoardLayerEx.h"
#include "room/board/BoardLayerExGibo.h"
#include "room/board/BoardLayerMyosu.h"
#include "room/board/BoardLayerStudy.h"
#include "room/board/StoneObject.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "tests/support/BoardOnStage.h"
#include "tests/support/RealGames.h"
#include "tests/support/Stage.h"

#include <gmock/gmock.h>

using namespace mirel2d;

namespace {

struct BoardView : testing::Test {
    BoardView() { EXPECT_TRUE(Spec()->LoadSpec()); }

    /// A negative node is the last.
    static void load(int id, const std::string& sgf, int node) {
        GetRuleMgr()->Open(id);
        ASSERT_TRUE(GetRuleMgr()->SetSgf(id, sgf));
        GetRuleMgr()->Play(id, node);
    }

    template <class Board>
    Board& show(Board* board) {
        // The frame puts the board's lower edge at 242. The tests rely on this: a tap at 241 is
        // just below the board, and one at 243 is on its rim.
        Node* frame = Node::create();
        frame->setPosition(0, 242);
        board->mountIn(frame);
        stage.show(frame);
        return *board;
    }

    static const StoneObject& at(int x, int y) { return *shownBoard().GetStoneObject(x, y); }

    Stage stage;
};

std::string longRealGame() {
    GetRuleMgr()->Open(1);
    std::vector<std::filesystem::path> files(std::filesystem::directory_iterator(kRealGames), {});
    // Directory order is unspecified, so the files are sorted to pick the same game in each run.
    std::ranges::sort(files);
    for (const auto& file : files)
        if (GetRuleMgr()->SetSgf(1, realGame(file)) && GetRuleMgr()->GetTotalMove(1) > 290)
            return realGame(file);
    return {};
}

/// The middle of the dark pixels in a rectangle of the world.
Vec2 middleOfDark(const Picture& picture, const Rect& rect) {
    const Rect dark = picture.region(rect).boundsOf({30, 30, 30, 255}, 105);
    EXPECT_FALSE(dark.isEmpty());
    return dark.origin + Vec2{dark.size.width, dark.size.height} / 2;
}

} // namespace

TEST_F(BoardView, PutsStonesOnTheLinesAtEverySize) {
    for (const auto& [width, height] : {std::pair{480, 880}, {720, 1280}, {1080, 2400}})
        for (const int lines : {19, 13, 9}) {
            stage.resize(width, height);
            load(RULEBOARD_GIBO, "(;SZ[" + std::to_string(lines) + "]AB[bb][fh])", 0);
            show(BoardLayerExGibo::create());
            const Picture picture = stage.picture();
            // The world is 480 wide at each size, so this is one screen pixel in world units: 1 at
            // a width of 480, about 0.44 at 1080. The tolerance shrinks with it.
            const float pitch = BoardGeometry{lines}.pitch(), pixel = 480 / static_cast<float>(width);
            // The stones of 13 lines are scaled, so they lie between the pixels.
            const float tolerated = pixel * (lines == 13 ? 1.05f : 0.55f);

            for (const tagPOINTTTYPE point : {tagPOINTTTYPE{1, 1}, {5, 7}}) {
                // A strip through the stone beside each line, and a strip across the line beside the stone.
                const Vec2 centre = crossing(point);
                // At 0.8 of the pitch the strips get past the stone's edge but stop short of the
                // neighbouring lines, which are a whole pitch away. The first strip is also raised
                // by 3, so that the line running through the stone does not count as part of it.
                const float reach = pitch * 0.8f;
                EXPECT_NEAR(middleOfDark(picture, {centre + Vec2{-reach, 3}, {2 * reach, 1}}).x,
                            middleOfDark(picture, {centre + Vec2{-4, reach}, {8, 1}}).x, tolerated)
                    << width << " " << lines;
                EXPECT_NEAR(middleOfDark(picture, {centre + Vec2{-4, -reach}, {1, 2 * reach}}).y,
                            middleOfDark(picture, {centre + Vec2{-reach, -4}, {1, 8}}).y, tolerated)
                    << width << " " << lines;
            }
        }
}

TEST_F(BoardView, DrawsACrowdedEndingOnEverySkinInOneCall) {
    load(RULEBOARD_GIBO, longRealGame(), -1);
    BoardLayerExGibo& board = show(BoardLayerExGibo::create());
    std::vector<Color4B> grounds;
    for (const ZURIVBOARD_DATA& skin : Spec()->boards()) {
        // The player owns just this one skin, and the board that is already on the stage redraws
        // itself on the notification.
        GetPlayerMgr()->mobileItems = {{.itemCode = skin.itemCode, .unread4 = {}, .count = 1, .endTime = {}}};
        GetPlayerMgr()->settings.boardtype = skin.id;
        NotificationCenter::getInstance()->postNotification("REFRESH_BOARD_UI");
        // The point is 1.5 above the board's lower edge, on the rim, so it shows the skin's own
        // colour and no stone or line.
        grounds.push_back(stage.picture().save("board_" + skin.scene.utf8()).at({240, 243.5f}));
    }
    ASSERT_EQ(grounds.size(), 3u);
    EXPECT_FALSE(isNear(grounds[0], grounds[1]) || isNear(grounds[1], grounds[2]));

    GetPlayerMgr()->settings.boardtype = 77; // none: the first
    NotificationCenter::getInstance()->postNotification("REFRESH_BOARD_UI");
    board.SetShowStoneNumber(true);
    board.RefreshUI();
    EXPECT_EQ(stage.picture().save("board_numbers").at({240, 243.5f}), grounds[0]);
    EXPECT_EQ(stage.drawCalls(), 1);
    stage.resize(1080, 2400);
    stage.picture().save("board_numbers_large");
}

TEST_F(BoardView, ShowsTerritoryUntilTheNextRedraw) {
    load(RULEBOARD_GIBO, "(;SZ[9];B[cc];W[gg];B[gc];W[cg];B[ff];W[fg];B[eg])", -1);
    BoardLayerExGibo& board = show(BoardLayerExGibo::create());
    ByteGrid owners{};
    // Ownership falls by 30 a row and is clamped to 100 either way: 100 at row 0, 60 at row 2, 30
    // at row 3, -60 at row 6. The column plays no part.
    for (int x = 0; x < 9; ++x)
        for (int y = 0; y < 9; ++y)
            owners[x][y] = static_cast<std::int8_t>(std::clamp(120 - y * 30, -100, 100));
    board.ShowTerritory(owners);
    stage.picture().save("board_territory_9");

    EXPECT_EQ(at(0, 0).GetTerritory(), STONE_BLACK);
    EXPECT_EQ(at(0, 3).GetTerritory(), STONE_EMPTY) << "30 is too little";
    EXPECT_EQ(at(2, 2).GetTerritory(), STONE_EMPTY) << "its own stone";
    EXPECT_EQ(at(4, 6).GetTerritory(), STONE_WHITE) << "a dead stone";
    board.RefreshUI();
    EXPECT_EQ(at(0, 0).GetTerritory(), STONE_EMPTY);
}

TEST_F(BoardView, StepsThroughAReplayByTheHalfThatIsTapped) {
    load(RULEBOARD_GIBO, "(;SZ[19];B[aa];W[bb];B[cc])", 2);
    BoardLayerExGibo& board = show(BoardLayerExGibo::create());
    // The halves meet at 240, so 241 steps forward and 239 back. If the tap below the board
    // counted too, the stone at (1, 1) would be gone as well.
    stage.tap({241, 400});
    EXPECT_TRUE(at(2, 2).IsLastMove());
    stage.tap({239, 400});
    stage.tap({239, 241}); // just below the board
    EXPECT_EQ(at(2, 2).GetColour(), STONE_EMPTY);
    // Changing the colour of a stone must leave its mark as the last move alone.
    board.GetStoneObject(1, 1)->ChangeStoneType(STONE_BLACK);
    EXPECT_EQ(at(1, 1).GetColour(), STONE_BLACK);
    EXPECT_TRUE(at(1, 1).IsLastMove());

    board.MoveN(-5);
    EXPECT_EQ(GetRuleMgr()->GetCurrMove(RULEBOARD_GIBO), 0);
}

TEST_F(BoardView, TriesMovesOnACopyAndNumbersThemFromOne) {
    // Of the four moves, the second is a pass and the last is left unplayed, so Black is to move.
    // The copy starts from this position, with the point of the fourth move empty.
    load(RULEBOARD_GIBO, "(;SZ[19]AB[dd];W[pp];B[];W[pd];B[dp])", 3);
    BoardLayerEx& board = show(BoardLayerEx::create(RULEBOARD_GIBO_NOABOGI));
    board.SetShowStoneNumber(true);
    EXPECT_EQ(at(3, 3).GetColour(), STONE_BLACK);
    EXPECT_EQ(at(3, 15).GetColour(), STONE_EMPTY);
    EXPECT_FALSE(board.IsEnableShowCount());

    const int stones = board.GetStoneLayer()->getChildrenCount();
    stage.press(crossing({5, 5}));
    EXPECT_EQ(board.GetStoneLayer()->getChildrenCount(), stones + 1) << "no marker around it";
    stage.moveTo(crossing({9, 9}));
    // A second finger comes and goes while the first is down. Had it played, this corner would
    // hold number 1.
    stage.press(crossing({0, 18}), 1);
    stage.release(1);
    stage.release();
    stage.tap(crossing({9, 9}));
    // The rim counts as the nearest crossing, here the corner (0, 18), and so places White's stone
    // 2. The tap before it met an occupied point and used up no number.
    stage.tap({1, 243}); // the rim
    EXPECT_EQ(at(9, 9).GetMoveNum(), 1) << "where the first finger was lifted";
    EXPECT_EQ(at(0, 18).GetMoveNum(), 2);
    EXPECT_EQ(at(0, 18).GetColour(), STONE_WHITE);
    EXPECT_LT(at(15, 3).GetMoveNum(), 1);
    EXPECT_TRUE(board.IsEnableShowCount());
    // The game that was copied still stands at move 3 of 4, whatever was tried on the copy.
    EXPECT_EQ(GetRuleMgr()->GetCurrMove(RULEBOARD_GIBO), 3);
    EXPECT_EQ(GetRuleMgr()->GetTotalMove(RULEBOARD_GIBO), 4);
    board.ToggleShowStoneNumber();
    board.RefreshUI();
    EXPECT_EQ(at(9, 9).GetMoveNum(), StoneObject::kNoNumber);

    // Taking the board off the stage also closes the slot of its copy, after one more step.
    stage.show(Node::create());
    stage.step();
    EXPECT_FALSE(GetRuleMgr()->IsValid(RULEBOARD_GIBO_NOABOGI));
}

TEST_F(BoardView, JudgesTheAnswersToAProblem) {
    load(RULEBOARD_MYOSU, "(;SZ[19]AW[ra][rb]AB[qa][qb];B[rc];W[sb];B[sc])", 0);
    BoardLayerMyosu& board = show(BoardLayerMyosu::create());
    // Limits answers to the problem's corner. Column 8 lies outside it, so a tap there is not
    // judged, while column 9 is inside and can be wrong.
    board.SetViewPart(GetRuleMgr()->GetViewPart(RULEBOARD_MYOSU));
    EXPECT_EQ(board.SettingValue(), STONE_BLACK);
    const auto answer = [&](tagPOINTTTYPE point) {
        stage.tap(crossing(point));
        return board.Chacksu();
    };

    EXPECT_EQ(answer({8, 2}), board.kNothingToJudge) << "outside the problem's corner";
    EXPECT_EQ(answer({17, 0}), board.kNothingToJudge) << "occupied";
    EXPECT_EQ(answer({9, 2}), board.kWrong);
    EXPECT_EQ(at(9, 2).GetColour(), STONE_BLACK);
    // After a wrong answer the right point is not accepted either, until Retry has taken the stone
    // back.
    EXPECT_EQ(answer({17, 2}), board.kNothingToJudge);

    board.Retry();
    EXPECT_EQ(at(9, 2).GetColour(), STONE_EMPTY);
    EXPECT_EQ(answer({17, 2}), board.kRight);
    EXPECT_EQ(answer({18, 2}), board.kNothingToJudge) << "the reply is still to come";
    // Plays White's reply, after which the next answer can be judged. The second call finds no
    // moves left, and the problem is solved.
    board.UpdateNext();
    EXPECT_EQ(board.GetState(), board.kSolving);
    EXPECT_EQ(answer({18, 2}), board.kRight);
    board.UpdateNext();
    EXPECT_EQ(board.GetState(), board.kSolved);
}

TEST_F(BoardView, LetsALessonsVariationPlayOutAsAFailure) {
    // Circle, triangle, square, cross and letter each appear on a black stone, a white stone and
    // an empty point, so one picture shows them all. Of the two branches, the first is the right
    // answer and the second the variation.
    load(RULEBOARD_STUDY,
         "(;SZ[19]AB[cc][dc][ec][fc][gc]AW[cd][dd][ed][fd][gd]CR[cc][cd][ce]TR[dc][dd][de]SQ[ec][ed][ee]MA[fc][fd]["
         "fe]"
         "LB[gc:A][gd:B][ge:C](;B[pp];W[pd])(;B[qq];W[pp]))",
         0);
    BoardLayerStudy& board = show(BoardLayerStudy::create());
    board.SettingValue();
    stage.tap(crossing({16, 16}));
    stage.picture().save("board_marks");
    EXPECT_EQ(board.Chacksu(), board.kVariation);
    board.UpdateNext();
    EXPECT_EQ(at(15, 15).GetColour(), STONE_WHITE);
    EXPECT_EQ(board.GetState(), board.kFailed);

    // Entering the variation had made it the line being played. Retry must restore the first
    // branch, or (15, 15) would not be judged right.
    board.Retry();
    // The stone goes where the finger is lifted, not where it first touched.
    stage.press(crossing({15, 12}));
    stage.moveTo(crossing({15, 15}));
    stage.release();
    EXPECT_EQ(board.Chacksu(), board.kRight) << "the main line is the lesson's again";
    board.UpdateNext();
    EXPECT_EQ(board.GetState(), board.kSolved);

    board.MoveN(0);
    // With interaction off, a touch steps through the record instead of placing a stone.
    board.SetInteractive(false);
    stage.drag(crossing({9, 9}), crossing({12, 9}));
    EXPECT_EQ(GetRuleMgr()->GetCurrMove(RULEBOARD_STUDY), 1) << "one step, however far the finger slides";
}
