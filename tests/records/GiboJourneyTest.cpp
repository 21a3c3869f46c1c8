/*
 * Follows game records from the list to the replay, in the real client with a practice server
 * behind it. The list manager holds the rows and pages, the rule board RULEBOARD_GIBO holds the
 * position, and the tests compare both with what the screen shows. Opening a record goes through a
 * download, which runs in real time while the rest runs on the game's clock; the helpers in Reader
 * keep the two apart. One test needs no client and puts a folder of real games through the rules
 * directly.
 */
#include "flow/cSceneManager.h"
#include "lobby/helps/CalcPowerPopup.h"
#include "mirel2d/view/GLView.h"
#include "ranking/notices/WattingPopup.h"
#include "records/gibo/GiboListItem.h"
#include "records/gibo/GiboMgr.h"
#include "rules/KWBDRuleExMgr.h"
#include "server/files/Files.h"
#include "server/records/ProGame.h"
#include "server/records/ProRecords.h"
#include "tests/support/Journey.h"
#include "tests/support/RealGames.h"
#include "tests/support/WireGamer.h"
#include "text/CTextFieldTTFExt.h"

#include <gtest/gtest.h>

#include <future>
#include <thread>

namespace {

// The helpers build on each other: enterList starts in the lobby, and openFirstRow needs the list
// that it leaves on screen. A failed ASSERT in one of them ends that helper, not the test.
struct Reader : Journey {
    using Journey::Journey;

    void enterList(const char* choice) {
        tap("<btn>gibo");
        runFor(0.5, 0.1);
        tap(choice);
        ASSERT_TRUE(reach(SCENE_GIBO));
        settle();
    }
    void tapFirstRow() { tap(find("<btn>list_btn", findAll<GiboListItemBase>().at(0))); }
    /// A download takes real time, in which none of the game's passes.
    void awaitDownload() {
        // Waits up to a minute, 20,000 times 3 ms, while the game's clock moves by 0.2 seconds at
        // most. A time limit counted in game time therefore does not run out here.
        for (int tries = 0; tries < 20'000 && findAll<WattingPopup>().size() > 0; ++tries) {
            std::this_thread::sleep_for(std::chrono::milliseconds(3));
            runFor(1e-5, 1e-5);
        }
    }
    void openFirstRow() {
        tapFirstRow();
        awaitDownload();
        ASSERT_TRUE(reach(SCENE_GIBO_VIEW));
    }
    static int move() { return GetRuleMgr()->GetCurrMove(RULEBOARD_GIBO); }
};

TEST(GiboJourney, AGameJustPlayedIsListedAndReplaysToTheSameEnd) {
    Reader game({.prepare = [](TestServer& server) {
        WireGamer me(server), other(server, "Dolsori");
        me.signIn(Journey::kToken);
        BDPLAY terms = WireGamer::friendlyGame(STONE_BLACK, 9);
        terms.rule.handicapIndex = 1;
        WireGamer::startGame(me, other, terms);
        // White's stone in the corner (0,0) is captured by the black ones at (1,0) and (0,1). The
        // replay must show this one capture and an empty corner after five moves.
        me.play(1, 0), other.play(0, 0), me.play(0, 1), other.play(4, 4), me.play(6, 2);
        other.resign();
        me.awaitResult();
        me.leaveRoom(); // or the lobby would tell of the result
        // The journey's own client signs in as the same player next, so this connection is given
        // up first.
        me.hangUp();
        server.runFor(0.1);
    }});
    game.enterList("<btn>2");
    EXPECT_TRUE(game.shows("IDSM_NO_GIBO"));
    game.shot("records_empty");
    // The game was played on nine lines, so it appears once this filter is chosen.
    game.choose("<btn>9");
    EXPECT_TRUE(game.shows("Black wins by resignation"));
    EXPECT_TRUE(game.shows("Dolsori")) << "without a rank on nine lines";
    EXPECT_TRUE(game.shows("No komi · Moves: 5"));
    game.shot("records_own");

    game.openFirstRow();
    EXPECT_EQ(game.move(), 5);
    EXPECT_EQ(GetRuleMgr()->GetStone(RULEBOARD_GIBO, 0, 0), STONE_EMPTY);
    EXPECT_EQ(GetRuleMgr()->GetStone(RULEBOARD_GIBO, 6, 2), STONE_BLACK);
    EXPECT_TRUE(game.shows("Captures 1"));
    game.shot("replay_nine");

    game.tap("<btn>noabog_bt1");
    game.tap("<btn>noabog_bt7");
    // Playing makes one step at once and then about one a second: move 1 here, and two more in the
    // 2.3 seconds that follow.
    EXPECT_EQ(game.move(), 1) << "the first step is at once";
    game.runFor(2.3, 0.1);
    EXPECT_EQ(game.move(), 3);
    game.tap("<btn>noabog_bt8");
    game.runFor(3, 0.1);
    EXPECT_EQ(game.move(), 3) << "it stands still";
    game.tap("<btn>noabog_bt7");
    game.runFor(3, 0.1);
    EXPECT_EQ(game.move(), 5);
    EXPECT_FALSE(game.find("<btn>noabog_bt8")) << "it stops at the end";

    game.pressBack();
    ASSERT_TRUE(game.reach(SCENE_GIBO));
    game.settle();
    EXPECT_TRUE(game.shows("Dolsori")) << "the list is where it was left";

    // A copy, so that the changed handicap and length do not touch the list itself.
    GIBOLIST longGame = GetGiboMgr()->m_vecGibo.at(0);
    longGame.handicap = 2;
    longGame.moves = 400;
    game.add(GiboListItem::simpleUI(longGame));
    EXPECT_TRUE(game.shows("2 stones · Moves: 400")) << "not cut off";
}

TEST(GiboJourney, ProfessionalRecordsArePagedAndSearched) {
    Reader game;
    // A reference to the live manager, whose fields change with each page; the values needed for
    // comparison later are copied out of it.
    const GiboMgr& lists = *GetGiboMgr();
    game.enterList("<btn>1");
    const int pages = lists.m_totalPage;
    ASSERT_GT(pages, 20);
    game.shot("records_pro");
    const int first = lists.m_vecProGibo.at(0).number;
    game.choose("<btn>right");
    EXPECT_TRUE(game.shows("2 / " + std::to_string(pages)));
    EXPECT_NE(+lists.m_vecProGibo.at(0).number, first);

    const auto searchRowFoot = [&] { return game.boundsOf(game.find("<btn>find")).origin.y; };
    const float atRest = searchRowFoot();
    game.view().setSoftKeyboardHeight(300);
    game.tap("<input>search");
    // The whole row has to move up by the height of the keyboard, and back down once the newline
    // ends the input.
    EXPECT_EQ(searchRowFoot(), atRest + 300) << "it stays above a soft keyboard";
    game.type("sakata\n");
    game.settle();
    EXPECT_EQ(searchRowFoot(), atRest);
    // The list stood on page 2 before the search, so the results must start again at the first
    // page.
    EXPECT_EQ(lists.m_curPage, 1);
    ASSERT_FALSE(lists.m_vecProGibo.empty());
    // The name may be on either side, and it is found although it was typed without its capital.
    for (const PROGIBOLIST& record : lists.m_vecProGibo)
        EXPECT_NE((record.black.name.utf8() + record.white.name.utf8()).find("Sakata"), std::string::npos);
    game.resize(480, 1060);
    game.setNotch(40, 20);
    game.shot("records_search_tall");

    // Taken after the search, so it is the number of pages found and not that of all records.
    const std::string ofPages = formatText(" / %d", lists.m_totalPage);
    game.choose("<btn>right");
    ASSERT_TRUE(game.shows("2" + ofPages));
    const int onSecondPage = lists.m_vecProGibo.at(0).number;
    game.openFirstRow();
    game.pressBack();
    ASSERT_TRUE(game.reach(SCENE_GIBO));
    game.settle();
    EXPECT_TRUE(game.shows("2" + ofPages));
    EXPECT_EQ(+lists.m_vecProGibo.at(0).number, onSecondPage) << "the search outlasts the replay, as its page does";
    EXPECT_EQ(dynamic_cast<CTextFieldTTFExt&>(*game.find("<input>search")).getString(), "sakata");
    game.shot("records_search_again");
    game.choose("<btn>left");
    EXPECT_TRUE(game.shows("1" + ofPages));
    EXPECT_NE(+lists.m_vecProGibo.at(0).number, onSecondPage);
    game.choose("<btn>reset");
    EXPECT_EQ(lists.m_totalPage, pages);

    // Leaves the first page on purpose: the other tab must begin at its own page 1 and not inherit
    // this 2.
    game.choose("<btn>right");
    game.choose("<btn>select0");
    game.picture().save("records_selector");
    game.choose("<btn>select2");
    EXPECT_EQ(lists.m_tabType, GIBOTAB_MINE);
    EXPECT_TRUE(game.shows("1 / 1"));
}

TEST(GiboJourney, AProfessionalRecordIsSteppedThroughAndStudied) {
    Reader game;
    game.enterList("<btn>1");
    const int total = GetGiboMgr()->m_vecProGibo.at(0).moves;
    game.openFirstRow();
    EXPECT_EQ(game.move(), total);
    game.shot("replay");

    // Starting from the last move: 3 and 4 go one move back or on, 2 and 5 go five, 1 and 6 go to
    // the ends. The repeated buttons try the limits: back from 0 stays at 0, and five back from 1
    // gives 0.
    const std::pair<const char*, int> steps[] = {{"3", total - 1}, {"5", total}, {"1", 0}, {"3", 0},    {"5", 5},
                                                 {"4", 6},         {"2", 1},     {"2", 0}, {"6", total}};
    for (const auto& [button, expected] : steps) {
        game.tap(std::string("<btn>noabog_bt") + button);
        EXPECT_EQ(game.move(), expected) << button;
    }
    game.tap({100, 480});
    game.step();
    EXPECT_TRUE(game.shows(formatText("Move %d of %d", total - 1, total))) << "a tap on the board steps too";
    game.tap("<btn>message");
    game.shot("replay_numbers");
    game.tap("<btn>erase");

    int estimatesAsked = 0;
    // Counts the requests and sends no answer to them.
    game.server.core().on<ProtoMSG::REQ_SV_CALC_POWER>([&](auto&, auto&) { ++estimatesAsked; });
    // Returns the number of requests so far, not those of this call, so an unchanged number means
    // that nothing was sent.
    const auto estimate = [&](const char* picture = nullptr) {
        game.tap("<btn>friend");
        game.runFor(1, 0.1);
        EXPECT_TRUE(CalcPowerPopup::s_instance);
        if (picture)
            game.picture().save(picture);
        game.pressBack();
        game.runFor(0.5, 0.1);
        return estimatesAsked;
    };
    EXPECT_EQ(estimate(), 1);
    EXPECT_EQ(estimate("replay_estimate"), 1) << "the same position is not asked for twice";
    game.tap("<btn>noabog_bt2");
    EXPECT_EQ(estimate(), 2);

    game.choose("<btn>friend");
    game.choose("<btn>confirm2");
    game.choose("<btn>ViewBenefits");
    ASSERT_TRUE(game.reach(SCENE_SHOP));
    game.pressBack();
    ASSERT_TRUE(game.reach(SCENE_GIBO_VIEW)) << "back from the shop to the record";
    // One move back by the tap on the board and five by the button make total - 6; the trip to the
    // shop must not lose that position.
    EXPECT_TRUE(game.shows(formatText("Move %d of %d", total - 6, total)));

    game.tap("<btn>noabogi");
    game.runFor(0.5, 0.1);
    EXPECT_EQ(GetRuleMgr()->GetCurrMove(RULEBOARD_GIBO_NOABOGI), game.move());
    game.picture().save("replay_try_out");
    game.pressBack();
    game.runFor(0.5, 0.1);
    game.tap("<btn>main");
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    // Leaving for the lobby closes the rule board of the replay.
    EXPECT_FALSE(GetRuleMgr()->IsValid(RULEBOARD_GIBO));

    // The first node of this one holds no move.
    GiboMgr::Replay(server::readProGame(kRealGames / "M-96-4.sgf"), 0);
    ASSERT_TRUE(game.reach(SCENE_GIBO_VIEW));
    game.tap("<btn>noabog_bt7");
    game.runFor(4.5, 0.1);
    // Five steps fit into 4.5 seconds, one at once and four after it, but the step onto the empty
    // first node adds no move.
    EXPECT_EQ(game.move(), 4);
}

TEST(ProGames, CanAllBeReplayed) {
    KWBDRuleExMgr& rules = *GetRuleMgr();
    rules.Open(RULEBOARD_GIBO);
    for (const auto& file : std::filesystem::directory_iterator(kRealGames)) {
        SCOPED_TRACE(file.path());
        EXPECT_TRUE(server::describeProGame(file));

        rules.SetSgf(RULEBOARD_GIBO, server::readProGame(file));
        rules.Play(RULEBOARD_GIBO, -1);
        const int last = rules.GetCurrMove(RULEBOARD_GIBO), taken = rules.GetLastCaptureCount(RULEBOARD_GIBO);
        // Goes one step back before asking for the captures of the last move, so that the answer
        // has to be worked out from another position than the one shown.
        rules.Prev(RULEBOARD_GIBO);
        const int shown = rules.GetCurrNode(RULEBOARD_GIBO);
        eStone colour = STONE_EMPTY;
        int captures = 0;
        GameSystemMgr::TurnCaptureStoneCount(RULEBOARD_GIBO, last, colour, captures);
        EXPECT_EQ(captures, taken);
        EXPECT_EQ(rules.GetCurrNode(RULEBOARD_GIBO), shown) << "asking leaves the position as it is";
    }
    // Drops the shared rules, so that the board opened here is not left to later tests.
    KWBDRuleExMgr::purgeSharedClass();

    const TempDir folder;
    // A backslash keeps a closing bracket inside a value. The PB within the comment C is plain
    // text and must not be taken for the black player; the expected name comes from the real PB
    // after it.
    const std::string brackets = folder.write(
        "brackets.sgf", R"((;C[PB[nobody\]]PB[Kato [Shin\]]BR[8 dan]PW[Sakata]EV[Judan [10th\]]RO[2 [b\]];B[pd]))");
    const PROGIBOLIST game = server::describeProGame(brackets).value();
    EXPECT_EQ(game.black.name.utf8() + ", " + game.black.rank.utf8(), "Kato [Shin], 8p");
    EXPECT_EQ(game.contest.utf8(), "Judan [10th], 2 [b]");
}

TEST(GiboJourney, ADownloadThatFailsLeavesThePlayerInTheList) {
    const std::string record = "(;SZ[19];B[pd])";
    std::promise<void> release;
    Reader game;
    game.enterList("<btn>1");
    auto& files = game.server.service<server::Files>();
    // A valid record followed by two megabytes of spaces: it is refused for its length, not for
    // its content.
    files.serve("/endless", record + std::string(2 << 20, ' '));
    files.serve("/no-record", "<html>Moved</html>");
    // A shared future can be copied along with the handler and waited on more than once, which a
    // plain one cannot.
    files.serveFolder("/slow", [record, released = release.get_future().share()](const std::string&) {
        released.wait();
        return record;
    });

    for (const char* path : {"/missing", "/endless", "/no-record"}) {
        GetGiboMgr()->RequestDownLoad(files.baseAddress() + path);
        game.awaitDownload();
        EXPECT_TRUE(game.shows("IDSM_GIBO_OPEN_FAILED")) << path;
        // Gives the message time to go, since the next path is checked by the same text.
        game.runFor(2, 0.5);
    }
    GetGiboMgr()->RequestDownLoad(files.baseAddress() + "/slow");
    // Here the game's clock has to move, unlike in awaitDownload: the client is to give up by
    // itself while the server still holds back its answer.
    game.runFor(9.5, 0.25);
    EXPECT_TRUE(game.shows("IDSM_GIBO_OPEN_FAILED"));
    release.set_value();
    // The answer arrives after the client has given up; this good record must no longer open a
    // replay.
    EXPECT_FALSE(game.waitUntil([] { return GetSceneMgr()->getCurSceneEnum() != SCENE_GIBO; }, 0.5));
}

} // namespace
