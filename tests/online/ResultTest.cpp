// The end of an online game, against a scripted server.

#include "dispatch/Messages.h"
#include "lobby/ResultPopup.h"
#include "platform_common/RecordReader.h"
#include "room/online/RoomGeneral.h"
#include "rules/RecordResult.h"
#include "state/PlayerMgr.h"
#include "tests/support/GameOnScreen.h"
#include "tests/support/HeardSounds.h"
#include "tests/support/ScriptedRoom.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <gmock/gmock.h>

namespace {

using Words = std::vector<std::string>;

// Expected words are built from the winner, the margin and the kind of ending. A won game opens
// with 101 for Black or 108 for White and closes with 104; a draw gives no words at all. Whole
// points are spelt digit by digit, so 105 becomes "1", "0", "5" and then a space, while 0.5 has
// neither digit nor space, just 113 for the half.
TEST(Result, IsSpeltInWordImages) {
    const struct {
        int winner, kind;
        float score;
        Words words;
    } cases[] = {
        {STONE_BLACK, RESULT_SCORE, 6.5f, {"101", "6", " ", "107", "113", "104"}},
        {STONE_WHITE, RESULT_SCORE, 105, {"108", "1", "0", "5", " ", "107", "104"}},
        {STONE_WHITE, RESULT_SCORE, 0.5f, {"108", "113", "107", "104"}},
        {STONE_BLACK, RESULT_RESIGNATION, 0, {"101", "102", "103", "104"}},
        {STONE_WHITE, RESULT_TIME, 0, {"108", "105", "106", "104"}},
        {STONE_EMPTY, RESULT_DRAW, 0, {}},
    };
    for (const auto& [winner, kind, score, words] : cases) {
        RESULT_POPUP_INFO info;
        info.winnerColour = winner;
        info.resultKind = kind;
        info.score = score;
        EXPECT_EQ(ResultPopup::MakeStringVector(info), words);
    }
}

/// The scenes of those on the screen.
Words wordImages() {
    // The names are those of the scenes being drawn at this moment, in the order the stage finds
    // the sprites.
    Words names;
    for (const auto* image : Stage::findAll<mirel2d::CCZ4Sprite>(Stage::find("<layer>words")))
        names.emplace_back(image->getSceneName(image->getDrawingNo()));
    return names;
}

// All cases run one after another in the same room, with the player as Black. Each expects the
// counts to start again from 255 won and 300 lost, so a loss reads 301 lost and the win after it
// 256 won with 300 lost again.
TEST(Result, TellsAPlayerWhatTheGameBrought) {
    const struct {
        const char* name;
        int winner, kind;
        Words said, sounds;
    } cases[] = {
        {"count",
         STONE_BLACK,
         RESULT_SCORE,
         {"You won", "+80,000 gold", "Play again\nStake: 100,000 gold"},
         {"WIN", "CELEBRATE"}},
        {"resignation", STONE_WHITE, RESULT_RESIGNATION, {"You lost", "-100,000 gold"}, {"LOSE", "COMFORT"}},
        {"time", STONE_WHITE, RESULT_TIME, {"You lost", "255 won, 301 lost"}, {"LOSE", "TIMEOUT"}},
        {"forfeit", STONE_BLACK, RESULT_ENDING_N, {"You won", "256 won, 300 lost"}, {"WIN", "CELEBRATE"}},
        {"draw", STONE_EMPTY, RESULT_DRAW, {"Draw"}, {"LOSE"}},
        {"void", STONE_EMPTY, RESULT_ENDING_I, {"No result"}, {"LOSE"}},
    };
    ScriptedRoom game({.stake = 100'000});
    USERINFO_C& player = GetPlayerMgr()->GetUserInfo();
    // 255 stands for "at least this many", so an exact count has to win over it where one is
    // known. Losses have one, 300, and wins do not, which is why they go on from 255.
    player.recordCounts[0] = player.recordCounts[1] = 255; // or more
    player.gameCounts[1] = 300;                            // which not every server says
    for (const auto& [name, winner, kind, said, sounds] : cases) {
        SCOPED_TRACE(name);
        game.start();
        game.replay("Hon-67-5.mgt", 30);
        // The question about resigning and the news of White's pass are both open when the game
        // ends, so that the ending has something to clear away.
        game.stage.tap("<btn>giveup");
        BDPASS pass{};
        pass.name = game.player(STONE_WHITE).nickname;
        game.room().PassLogic(pass);
        game.stage.step();
        BDENDGAME end = game.ending(winner, kind);
        // A winner is told the amount moved, +80,000, but a loser the whole stake, -100,000.
        end.moneyMoved = 80'000;
        // The scores are in tenths: 1865 - 1860 = 5, so Black wins by 0.5.
        end.blackTenths = 1865;
        end.whiteTenths = 1860;

        HeardSounds heard;
        game.end(end);
        // The same ending arrives twice. The second must change nothing: the sounds are heard once
        // and one popup stands.
        game.end(end);
        EXPECT_EQ(heard.take(), sounds);
        game.stage.runFor(1.2, 0.1);
        EXPECT_FALSE(screenSays("Resign?"));
        EXPECT_FALSE(screenSays("dolsori passed"));
        EXPECT_EQ(Stage::findAll<ResultPopup>().size(), 1);
        for (const std::string& words : said)
            EXPECT_TRUE(screenSays(words)) << words;
        if (kind == RESULT_SCORE) {
            EXPECT_THAT(wordImages(), testing::ElementsAre("101", "by", "0", "113", "107", "104")) << "by 0.5";
        }
        game.stage.shot(formatText("online_result_%s", name));
        // Nobody touches the popup; it has to be gone by itself within these 31 seconds, or the
        // next case would start beneath it.
        game.stage.runFor(31, 0.5);
        EXPECT_FALSE(BaseZ4Popup::topmost());
    }

    ProtoMSG::MSG_SV_ZURIV_REMATCH question;
    question.set_room_num(ScriptedRoom::kRoomNum);
    question.set_challenger_nick(textBytes(u"dolsori"));
    // The question is addressed by the player's own id, while the challenger comes as a nickname.
    // The stake in the text is not in the message; it comes from the room.
    question.set_target_id(textBytes(player.id.utf16()));
    game.deliver(question);
    EXPECT_TRUE(screenSays("dolsori would like another game. Play again?\nStake: 100,000 gold"));
    game.stage.runFor(1, 0.1);
    game.stage.shot("online_rematch_question");
}

TEST(Result, OnNineLinesChangesTheRatingAndOffersNoRematch) {
    ScriptedRoom game({.colour = STONE_WHITE, .lines = 9});
    game.start();
    BDENDGAME end = game.ending(STONE_WHITE, RESULT_RESIGNATION);
    end.whiteRankingPoints = 1512;
    // An ending that names another room must leave this game running. The assertion stops the test
    // here if it does not, since the ending below needs a game to end.
    end.roomNum = ScriptedRoom::kRoomNum + 1;
    game.end(end);
    ASSERT_TRUE(game.room().CheckOnGame()) << "that was another room's";

    end.roomNum = ScriptedRoom::kRoomNum;
    game.end(end);
    EXPECT_TRUE(screenSays("1512 (+12)"));
    // Adding 0 hands the macro a temporary value instead of the field itself.
    EXPECT_EQ(GetPlayerMgr()->GetUserInfo().rating.energy + 0, 1512);
    EXPECT_FALSE(isOffered("<btn>again"));

    game.start();
    end.whiteRankingPoints = 1530;
    // The rating still arrives and is shown, but without its change, which would be 1530 - 1512 =
    // 18. The state is set on Black's clock although the player is White.
    end.blackTime.rankingState = 3;
    game.end(end);
    EXPECT_TRUE(screenSays("1530"));
    EXPECT_FALSE(screenSays("+18")) << "the server keeps the change to itself";
}

} // namespace
