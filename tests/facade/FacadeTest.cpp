/*
 * Checks the helpers between the game's state and its screen: wording of results and ranks, text
 * conversion and line breaking, the cache of estimates, the list of rooms, pages of bets, and
 * popups. Each test begins by putting up a Stage, or a StagedLobby where scenes, popups or server
 * messages take part, and then works on the singletons reached through functions such as
 * GameSystem() and GetRuleMgr(). In a lobby, hear() delivers a server message, runFor() lets time
 * pass, and shows(), tap() and findAll() look at or touch what is on the screen.
 */
#include "CommProtoMSG.pb.h"
#include "JavaBridge.h"
#include "community/CommunityManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/CommunityHandlers.h"
#include "facade/handlers/ShopHandlers.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Clock.h"
#include "platform_common/RecordReader.h"
#include "platform_common/data/DataRecords.h"
#include "platform_common/money/ZurivPremium.h"
#include "ranking/notices/CommonPopup.h"
#include "room/RoomBase.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "state/ZurivPremiumClient.h"
#include "tests/support/StagedLobby.h"
#include "ui/popup/CCZ4PopupEx.h"
#include "ui/widgets/cImgNumber.h"
#include "z4render/label/CCZ4Font.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(Facade, PutsResultsAndRanksIntoWords) {
    Stage stage;
    // The third number is the margin in tenths of a point: 5 reads as half a point, 70 as 7, and 0
    // leaves the margin out.
    const std::tuple<int, int, int, const char*> results[] = {
        {STONE_WHITE, RESULT_RESIGNATION, 0, "White wins by resignation"},
        {STONE_BLACK, RESULT_SCORE, 5, "Black wins by half a point"},
        {STONE_BLACK, RESULT_SCORE, 70, "Black wins by 7"},
        {STONE_WHITE, RESULT_SCORE, 0, "White wins"},
        {STONE_WHITE, RESULT_DRAW, 0, "Draw"}};
    for (const auto& [winner, kind, tenths, expected] : results) {
        Z4String text;
        GameSystemMgr::GetZurivResult(winner, kind, tenths, text);
        EXPECT_EQ(text, expected);
    }
    // The levels fit two to a rank: 1 to 41 spans 20 ranks, and (57 - 42) / 2 + 1 gives 8d. The
    // ninth holds on up to 63, and 64 has no text.
    const std::pair<int, const char*> ranks[] = {{1, "21k"}, {41, "1k"}, {42, "1d"},  {57, "8d"},
                                                 {63, "9d"}, {64, ""},   {101, "1p"}, {110, ""}};
    for (const auto& [level, expected] : ranks)
        EXPECT_EQ(GameSystemMgr::RankText(level), expected) << level;
    for (const auto& [level, expected] : {std::pair{41, "1k"}, {46, "3 dan"}, {60, "9 dan"}}) {
        Z4String live;
        GameSystemMgr::GetZurivRankString(level, live, false, false, true);
        EXPECT_EQ(live, expected);
    }
    EXPECT_EQ(GameSystemMgr::GetHandicap(100, 0), 29);
    const std::tuple<int, bool, const char*> nineDans[] = {
        {57, true, ""}, {59, true, "9d"}, {60, true, "9d++"}, {63, false, "9d+"}, {64, false, ""}};
    for (const auto& [level, flag, expected] : nineDans) {
        Z4String text;
        EXPECT_EQ(GameSystemMgr::GetZurivRankStringByNineRank(level, text, flag), *expected != '\0');
        EXPECT_EQ(text, expected) << level;
    }

    // A reference into the shared premium data. The bonuses have to be set before the table below,
    // which builds its texts at once.
    PremiumInfo& silver = *CPremiumData::GetInstance()->GetPremiumData(CPremiumData::kMobileSilver);
    silver.matchBonus[0] = 20'000;
    silver.matchBonus[1] = 5000;
    const std::pair<Z4String, const char*> terms[] = {
        {GameSystemMgr::PlayTypeIndexToString(1), "Friendly"},
        {GameSystemMgr::PlayTypeIndexToString(2), "Betting game"},
        {GameSystemMgr::PlayTypeIndexToString(4), ""},
        {GameSystemMgr::DumIndexToString(1), "Komi"},
        {GameSystemMgr::DumIndexToString(3), ""},
        {ZurivPremiumClient::GetRegularMatchBonusInfoString(0), "Premium members earn bonus gold in ranked games."},
        {ZurivPremiumClient::GetRegularMatchBonusInfoString(6),
         "Your premium bonus in a ranked game: 20,000 gold for a win, 5,000 gold for a loss."}};
    for (const auto& [text, expected] : terms)
        EXPECT_EQ(text, expected);

    int wins = 0, losses = 0;
    // Bits 0 and 19 are set in both words and make the two wins. Bits 1 and 2 stand in one word
    // each, and just one of them may count as a loss; bit 20 lies beyond twenty games.
    GameSystemMgr::GetRecentScore(0b11 | 3 << 19, 0b101 | 3 << 19, wins, losses);
    EXPECT_EQ(std::pair(wins, losses), std::pair(2, 1)) << "of the last twenty games";
    EXPECT_STREQ(GameSystemMgr::GetItemSceneNameByItemCode(1300021), "item_plus_3000");
    EXPECT_STREQ(GameSystemMgr::GetItemSceneNameByItemCode(1400011), "item_protect_1000");
    EXPECT_EQ(GameSystemMgr::GetItemSceneNameByItemCode(1300022), nullptr);

    auto* result = stage.show(CCZ4PopupEx::simplePopup("spr/widgets.z4spr", "result", true, {}));
    // Returns a copy of the text, because both calls in an expectation write to the same widget.
    // The short form drops what is below ten thousand, 123,456,789 - 6,789, and turns a negative
    // amount into 0.
    const auto goldOf = [&](int amount, bool isShort) {
        return GameSystemMgr::SetImgNumberMoneyToKorAccount(result, "<imgNum>gold", amount, isShort)->getText();
    };
    EXPECT_EQ(goldOf(123'456'789, false) + " " + goldOf(123'456'789, true), "123,456,789 123,450,000");
    EXPECT_EQ(goldOf(-20'000, false) + " " + goldOf(-20'000, true), "-20,000 0");
}

TEST(Facade, WritesRecordsAndTextsForOtherPrograms) {
    Stage stage;
    constexpr int kBoard = 7;
    GetRuleMgr()->Open(kBoard);
    GetRuleMgr()->Put(kBoard, 3, 2, STONE_BLACK, 0, true);
    GameSystem()->SaveSgf(kBoard);
    // The coordinates 3 and 2 count from zero, so the letters are d and c.
    EXPECT_THAT(readFile(GetExternalDirJNI() + "1.sgf"), testing::HasSubstr(";B[dc]"));

    const auto repeated = [](int times, const char* character) {
        Z4String text;
        while (times-- > 0)
            text += character;
        return text;
    };
    // A syllable takes three bytes in UTF-8 and two in EUC-KR. 1024 of them would need 2048 bytes
    // and 1023 need 2046; on the way back 683 would need 2049 and 682 need 2046. Both directions
    // thus stay below 2048 bytes, and report success although they shorten the text.
    Z4String text = repeated(1024, "가");
    EXPECT_TRUE(GameSystemMgr::EasyUtf8ToEucKr(&text));
    EXPECT_EQ(text, repeated(1023, "\xB0\xA1")) << "cut at a whole character";
    EXPECT_TRUE(GameSystemMgr::EasyEucKrToUtf8(&text));
    EXPECT_EQ(text, repeated(682, "가"));
}

TEST(Facade, ChecksANicknameByThePlayersScript) {
    using enum GameSystemMgr::NickNameCheck;
    Stage stage;
    // Length goes by characters, not bytes: eight syllables of three bytes pass, nine letters do
    // not, and an e with a combining accent counts as one. The reserved name is matched whole and
    // in either case, which is why admin2 passes.
    const std::tuple<int, const char*, GameSystemMgr::NickNameCheck> cases[] = {
        {0, "a", kNickWrongLength},         {2, "e\u0301", kNickWrongLength},
        {0, "abcdefghi", kNickWrongLength}, {0, "가나다라마바사아", kNickOk},
        {0, "ab c", kNickNotAllowed},       {2, "a_b", kNickNotAllowed},
        {2, "a\tb", kNickNotAllowed},       {2, "ab\x7f", kNickNotAllowed},
        {0, "가1棋", kNickNotAllowed},      {1, "棋士7", kNickOk},
        {1, "가나", kNickNotAllowed},       {2, "가棋", kNickOk},
        {0, "aDmin", kNickNotAllowed},      {0, "admin2", kNickOk}};
    for (const auto& [script, name, expected] : cases) {
        GetPlayerMgr()->GetUserInfo().nicknameScript = static_cast<uint8_t>(script);
        EXPECT_EQ(GameSystem()->LocalCheckNewNickName(name), expected) << name;
    }
}

TEST(Facade, BreaksATextIntoLinesHoweverNarrowTheLabel) {
    Stage stage;
    const auto linesOf = [](const char* text, float width) {
        auto* label = mirel2d::CCZ4Font::fontWithFile("font/NanumGothic.ttf", 20);
        label->setContentSize({width, 24});
        std::vector<std::string> lines;
        // Z4FontSetLineText returns where the next line starts, or -1 at the end. The bound of ten
        // lines stops the loop should the start no longer advance.
        for (int start = 0; start != -1 && lines.size() < 10;) {
            start = GameSystemMgr::Z4FontSetLineText(label, text, start);
            lines.push_back(label->getText());
        }
        return lines;
    };
    EXPECT_THAT(linesOf("ab\r\ncd\nef", 400), ElementsAre("ab", "cd", "ef"));
    EXPECT_THAT(linesOf("가나다라마", 66), ElementsAre("가나", "다라", "마"));
    // Five units hold not even one letter; a line still takes one whole character, or the text
    // would never end.
    EXPECT_THAT(linesOf("a가", 5), ElementsAre("a", "가"));
}

TEST(Facade, ReusesAnEstimateOnlyForThePositionThatWasAnswered) {
    Stage stage;
    constexpr int kBoard = 7;
    // Both games have one move on the board, so a cache that compared the move number alone would
    // confuse them.
    const auto startWith = [](int x, int y) {
        GetRuleMgr()->Open(kBoard);
        GetRuleMgr()->Put(kBoard, x, y, STONE_BLACK, 0, true);
    };
    EstimateCache cache;
    GetRuleMgr()->Open(kBoard);
    EXPECT_FALSE(cache.find(kBoard)) << "nothing is known of an empty board either";
    startWith(3, 3);
    cache.noteRequest(kBoard, [] {});
    EXPECT_FALSE(cache.find(kBoard)) << "asked, but not answered";
    cache.store(kBoard, {});
    EXPECT_TRUE(cache.find(kBoard));
    startWith(15, 15);
    EXPECT_FALSE(cache.find(kBoard)) << "another game at the same move";
}

TEST(Facade, SendsNoEstimateAgainForTenSecondsAndThenOnlyWhenAskedTo) {
    Stage stage;
    constexpr int kBoard = 7;
    GetRuleMgr()->Open(kBoard);
    EstimateCache cache;
    int sent = 0;
    const auto ask = [&] { cache.noteRequest(kBoard, [&] { ++sent; }); };
    ask();
    mirel2d::Clock::advance(9);
    EXPECT_TRUE(cache.isAgreedOn(kBoard));
    // Nine seconds in, the first request still blocks this one. At eleven seconds the block is
    // over, and the agreement has lapsed as well.
    ask();
    mirel2d::Clock::advance(2);
    cache.sendWhenFree();
    EXPECT_EQ(sent, 1) << "the popup stays open, but nobody has agreed to another price";
    EXPECT_FALSE(cache.isAgreedOn(kBoard));
    ask();
    EXPECT_EQ(sent, 2);
    // Two requests went out and neither was answered: the first refusal leaves one open, the
    // second leaves none.
    EXPECT_FALSE(cache.refuse()) << "the popup has another one to wait for";
    EXPECT_TRUE(cache.refuse());
}

TEST(Facade, EstimatesOnlyBoardsOfTheSizesThatTheServerKnows) {
    StagedLobby lobby;
    // The size that is turned down comes first, since a popup left open by the other round would
    // be found here too.
    for (const auto& [record, estimated] : {std::pair("(;SZ[13])", false), {"(;SZ[9])", true}}) {
        GetRuleMgr()->Open(RULEBOARD_GIBO);
        ASSERT_TRUE(GetRuleMgr()->SetSgf(RULEBOARD_GIBO, record));
        GameSystem()->UseCalcPower(GetSceneMgr()->getCurScene(), RULEBOARD_GIBO);
        EXPECT_EQ(GameSystem()->FindPopup(kTagCalcPower) != nullptr, estimated) << record;
    }
}

TEST(Facade, KeepsTheActiveRoomWhenAnotherGoes) {
    StagedLobby lobby;
    GameSystemMgr& system = *GameSystem();
    ROOMINFO room{};
    room.roomNum = RULEBOARD_AIPLAY;
    ASSERT_TRUE(system.CreateRoom(ROOMDATA_AIPLAY, room));
    room.roomNum = 5;
    const RoomBase* online = system.CreateRoom(ROOMDATA_GENERAL, room);
    ASSERT_TRUE(online);
    system.RemoveRoomByRoomNum(RULEBOARD_AIPLAY, false);
    EXPECT_EQ(system.FindActiveRoom(), online);
    system.RemoveRoomByRoomNum(6, false);
    EXPECT_EQ(system.FindActiveRoom(), nullptr) << "a number that is not listed leaves none active";
}

TEST(Facade, AnOnlineRoomTakesThePlaceOfTheFormerOneWhateverWasToFollowThat) {
    StagedLobby lobby;
    GameSystemMgr& system = *GameSystem();
    ROOMINFO room{};
    room.roomNum = RULEBOARD_AIPLAY;
    system.CreateRoom(ROOMDATA_AIPLAY, room);
    for (const uint16_t number : {5, 6}) {
        room.roomNum = number;
        system.CreateRoom(ROOMDATA_GENERAL, room);
        // Leaves a move to the shop pending behind the room's end. Room 6 ends room 5 by replacing
        // it, and the move must not be carried out then.
        system.RequestOutRoomMoveShop();
    }
    EXPECT_FALSE(system.FindRoomByRoomNum(5));
    EXPECT_TRUE(system.FindActiveRoom(6));
    EXPECT_TRUE(system.FindRoomByRoomNum(RULEBOARD_AIPLAY)) << "its scene removes it";
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_LOBBY);
}

TEST(Facade, CollectsPagesOfWholeBetRecords) {
    StagedLobby lobby;
    ProtoMSG::RES_SV_FINALBET_INFO page;
    page.set_bet_info_count_pro(1'000'000);
    // The three stray bytes are less than a record and are dropped, and the announced million
    // counts for nothing: the number of records follows from the bytes.
    page.set_bet_info_pro(recordBytes(std::vector<S_FINALBET_INFO>(2)) + "cut");
    lobby.hear(page);
    // page keeps its former fields, so the second message brings the two pro records again: 2 + 2
    // = 4 on two pages.
    page.set_ongoing_bet_info_count(2);
    page.set_ongoing_bet_info(recordBytes(std::vector<S_FINAL_ONGOING_BET_INFO>(2)));
    lobby.hear(page);
    lobby.hear(ProtoMSG::RES_SV_FINALBET_INFO());
    const auto& pro = GameSystem()->GetFinalBetList(kBetListPro);
    EXPECT_EQ(std::pair(pro.records.size(), pro.pageCount), std::pair(size_t{4}, 2u));
    EXPECT_EQ(GameSystem()->GetFinalBetList(kBetListNineDan).pageCount, 0u);
    EXPECT_EQ(GameSystem()->GetOngoingFinalBets().size(), 1u)
        << "one for each name, and an empty answer keeps them";
}

TEST(Facade, HasWordsForEveryRefusal) {
    StagedLobby lobby; // It fails the test for a text that is missing.
    MessageInterfaceManager& messages = *MsgInterfaceMgr();
    for (int code = -1; code <= 18; ++code) {
        messages.ShowRefuseEnterRoomErrorPopup(code);
        messages.ShowRefuseCreateRoomPopup(code);
        messages.ShowChangeNickNameError(code);
        messages.ShowRematchErrorPopup(code, 200'000);
        BaseZ4Popup::RemoveForceAllPopup();
    }
    for (const auto& [refills, words] :
         {std::pair{1, "The lobby has a free refill."}, {0, "used today's refills"}}) {
        GetPlayerMgr()->freeRefillsLeft = refills;
        messages.ShowMakeBDRuleError(kTooLittleToPlay);
        lobby.runFor(0.5, 0.1);
        EXPECT_TRUE(lobby.shows(words));
        BaseZ4Popup::RemoveForceAllPopup();
    }
    // The fields are year, month, day of the week, day, hour and minute, so these are 9:00 and
    // 18:05.
    constexpr tagSYSTEMTIME start{2025, 6, 0, 15, 9, 0, 0, 0}, end{2025, 6, 0, 15, 18, 5, 0, 0};
    for (const auto& [error, words] :
         {std::pair{20, "Administrators answer from 9:00 to 18:05."}, {21, "Their hours are 9:00 to 18:05."}}) {
        CommunityMgr()->ProcessError(eCommunityError{error}, &start, &end);
        lobby.runFor(0.5, 0.1);
        EXPECT_TRUE(lobby.shows(words));
        BaseZ4Popup::RemoveForceAllPopup();
    }
    messages.ShowRefuseEnterRoomErrorPopup(100);
    EXPECT_TRUE(lobby.shows("could not be resumed"));
    lobby.shot("facade_refusal");
}

TEST(Facade, ClosesWhatIsNotTrueAnyLonger) {
    StagedLobby lobby;
    MessageInterfaceManager& messages = *MsgInterfaceMgr();
    messages.ShowBadNetworkNotifyPopup();
    messages.ShowBadNetworkReconnectPopup();
    messages.ShowWithPlaySendPopup(lobby.user(2, "anna"));
    // Without this the empty list at the end would prove nothing.
    ASSERT_EQ(lobby.findAll<BaseZ4Popup>().size(), 3u);
    messages.CloseBadNetworkNotifyPopup();
    messages.CloseBadNetworkReconnectPopup();
    messages.CloseWithPlaySendPopup();
    lobby.runFor(0.5, 0.1);
    EXPECT_TRUE(lobby.findAll<BaseZ4Popup>().empty());
}

TEST(AnswerHandlers, LiveAsLongAsTheirQuestionAndLeadToTheShop) {
    StagedLobby lobby;
    // Asks, notes whether a chat handler is waiting while the question stands, then answers yes.
    // The result is that earlier state, so the caller can compare it with CheckUse after the
    // answer.
    const auto answer = [&](BoxAnswer yes) {
        GameSystem()->AskYesNo("Well?", kTagMessageBox, std::move(yes));
        lobby.runFor(0.5, 0.1);
        const bool chatWaited = CommunityAllowChatHandler::CheckUse();
        lobby.tap("<btn>yes");
        lobby.runFor(0.5, 0.1);
        return chatWaited;
    };
    const COMMUNITY_USER_DETAIL_INFO user{};
    EXPECT_TRUE(
        answer(CommunityAllowChatHandler::CreateHandler(user, COMMUNITY_CHATTING_USER_ETC_DATA{}, user)->yes()));
    EXPECT_FALSE(CommunityAllowChatHandler::CheckUse()) << "or no second request would ever be shown";
    answer(ShowBuyNoticeLackMoneyHandler::CreateHandler(kPaidInDiamonds)->yes());
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_SHOP);
}
