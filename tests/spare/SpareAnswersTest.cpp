// Answers to questions that no screen asks, and requests that none sends.

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/ConnectionHandlers.h"
#include "facade/handlers/RoomHandlers.h"
#include "facade/handlers/ShopHandlers.h"
#include "flow/cSceneManager.h"
#include "platform_common/money/ZurivPremium.h"
#include "platform_common/records/ChallengeRecords.h"
#include "room/online/RoomGeneral.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/ClientChannelMgr.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "tests/support/StagedLobby.h"

#include <gtest/gtest.h>

using namespace ProtoMSG;

namespace {

// The room of the tests; one more stands for a room that the player is not in.
constexpr int kRoomNum = 7;

struct SpareAnswers : testing::Test, StagedLobby {
    // Opens a room already at play through CreateRoom() and seats the signed-in player as black,
    // with the rest of the game data left empty. The cast throws if the room is of another kind.
    RoomGeneral& enterGame() {
        ROOMINFO info{};
        info.roomNum = kRoomNum;
        info.state = RoomState::Playing;
        auto& room = dynamic_cast<RoomGeneral&>(*GameSystem()->CreateRoom(ROOMDATA_GENERAL, info));
        ROOMGAMERINFO players{};
        players.black = GetPlayerMgr()->GetUserInfo();
        room.AnalysisBDData({}, players);
        return room;
    }
    // Lets frames pass before the tap, for the question to appear, and after it, for the answer to
    // take effect.
    void answerYes() {
        runFor(1.2, 0.2);
        tap("<btn>yes");
        runFor(1.2, 0.2);
    }
};

TEST_F(SpareAnswers, InTheLobby) {
    PlayerSettings& settings = GetPlayerMgr()->settings;
    // Both start off, so that the yes has something to turn on.
    settings.invite = settings.invite9 = false;
    MsgInterfaceMgr()->ShowCheckInviteSettingPopup();
    answerYes();
    EXPECT_TRUE(settings.invite && settings.invite9);

    MsgInterfaceMgr()->ShowUserMyosuRetryPopup();
    answerYes();
    const auto attempt = sent<PROTO_REQ_USER_MYOSU_USE_SERVICE>().at(0);
    EXPECT_TRUE(attempt.retry_flag() && attempt.use_money_flag());
    MsgInterfaceMgr()->ShowWaittingPopup(false); // for an answer that nobody gives here

    Spec()->LoadSpec();
    MobileItemSpec::Offers boards;
    Spec()->itemSpec().GetShopItemByCategory("BOARD", boards);
    // No is not the end here: a further question follows, and its yes sends the purchase.
    IOSGuestShopBuyHandler::CreateHandler(boards.front()->id)->Handler_No(nullptr);
    answerYes();
    EXPECT_EQ(sent<PROTO_REQ_MOBILE_BUY_GOODS>().at(0).shop_no(), boards.front()->id);

    DisconnectNetworkHandler::CreateHandler()->Handler_No(nullptr);
    EXPECT_EQ(sent<REQ_SV_LOGOUT>().size(), 1u) << "who does not connect again quits";
    GetPlayerMgr()->logoutRequested = true; // or the login scene would sign in by itself
    ReconnectRefuseLoginMsgHandler::CreateHandler()->Handler_Yes(nullptr);
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_LOGIN);
}

TEST_F(SpareAnswers, InAGame) {
    EXPECT_FALSE(GameSystem()->CheckEnableCntHouse());
    RoomGeneral& room = enterGame();
    // The comma runs a frame first, so that queued requests go out. sent() hands over what has
    // come since it was last asked for that type, so a later 1 means one new request, not the same
    // one again.
    const auto resignations = [&] { return step(), sent<REQ_SV_ZURIV_FOLD>().size(); };

    GiveUpHandler::CreateHandler(kRoomNum + 1)->Handler_Yes(nullptr);
    WaitDisconPlayerHandler::CreateHandler(kRoomNum)->Handler_No(nullptr);
    EXPECT_EQ(resignations(), 0u) << "it is another room, and nobody is waited for";
    GiveUpHandler::CreateHandler(kRoomNum)->Handler_Yes(nullptr);
    EXPECT_EQ(resignations(), 1u);
    // Now somebody is waited for, and the No that did nothing before resigns.
    room.RecvGamerOutRoom({});
    WaitDisconPlayerHandler::CreateHandler(kRoomNum)->Handler_No(nullptr);
    EXPECT_EQ(resignations(), 1u);

    int moves = 0;
    // Black and white pass in turn, and the loop stops at the first pass after which counting is
    // possible. The bound of 50 ends it if that does not come.
    for (; moves < 50 && !GameSystem()->CheckEnableCntHouse(); ++moves)
        GetRuleMgr()->Pass(kRoomNum, moves % 2 ? STONE_WHITE : STONE_BLACK, 0, true);
    EXPECT_EQ(moves, 19) << "as many as the board has lines";
    GetRuleMgr()->SetPointDeadStoneMode(kRoomNum, true);
    // Each round answers both questions, the automatic score and the marked stones. Agreeing also
    // sends the result for comparison; refusing sends the request to play on instead.
    for (const bool agrees : {true, false}) {
        auto* handler = AgreeAutoScoreHandler::CreateHandler(kRoomNum);
        agrees ? handler->Handler_Yes(nullptr) : handler->Handler_No(nullptr);
        agrees ? GameSystem()->SendMarkDeadOK() : GameSystem()->SendMarkDeadFalse();
        step();
        EXPECT_EQ(sent<REQ_SV_ZURIV_MARKDEADOK>().at(0).is_allow(), agrees);
        EXPECT_EQ(sent<REQ_SV_ZURIV_AGREE_AUTOSCORE>().at(0).is_agree(), agrees);
        EXPECT_EQ(sent<REQ_SV_ZURIV_COMPARE_RESULT>().empty(), !agrees);
        EXPECT_EQ(sent<REQ_SV_ZURIV_RET_DAEGUKOK>().empty(), agrees) << "who does not agree plays on";
    }
}

TEST_F(SpareAnswers, RequestsNameTheGameOrThePlayer) {
    const BDCLNT me = enterGame().MakeBasic();
    // Makes the turn count 1, which the timeout message has to carry.
    GetRuleMgr()->Pass(kRoomNum, STONE_BLACK, 0, true);
    PacketProcessManager& ask = *GetPacketProcessMan();
    ask.SP_REQ_ZURIV_UNDO(me);
    ask.SP_REQ_ZURIV_UNDOOK(kRoomNum, true);
    ask.SP_REQ_ZURIV_UNDOOK(kRoomNum + 1, true); // another room than the player's
    ask.SP_REQ_ZURIV_DRAW(me);
    ask.SP_REQ_ZURIV_DRAWOK(me, true);
    ask.SP_MSG_ZURIV_CLIENT_TIMEOUT(kRoomNum);
    ScoreMap count{};
    count.owner[1][0] = 100;
    ask.SP_REQ_ZURIV_AUTO_GAMEOVER(me, 9, count);
    BD_RULE rule{};
    rule.handicapIndex = 3;
    // The sequence number needs more than 32 bits and must arrive uncut.
    ask.SP_REQ_AUTO_MATCHING(rule, 8, u"haneul", 1LL << 40);
    ask.SP_REQ_SET_NEWNICKNAME(2, "바둑");
    // Set before the study request, which carries the code as user_cn.
    GetPlayerMgr()->GetUserInfo().userCode.set(Utf8View("M-17"));
    ask.SP_REQ_USER_MYOSU_STUDY_PLAY(12);
    GameSystem()->RequestBeMoneyRecord9();
    step();

    // Records travel as raw bytes, so the sender is recognized by comparing the whole record.
    const auto isFromMe = [&](const auto& request) { return request.bdclnt() == recordBytes(me); };
    // Exactly one: the answer for the other room must not have been sent.
    const auto allows = [&](const auto& answers) {
        return answers.size() == 1 && isFromMe(answers[0]) && answers[0].is_allow();
    };
    EXPECT_TRUE(isFromMe(sent<REQ_SV_ZURIV_UNDO>().at(0)));
    EXPECT_TRUE(allows(sent<REQ_SV_ZURIV_UNDOOK>()));
    EXPECT_TRUE(isFromMe(sent<REQ_SV_ZURIV_DRAW>().at(0)));
    EXPECT_TRUE(allows(sent<REQ_SV_ZURIV_DRAWOK>()));
    const auto timeout = sent<MSG_SV_ZURIV_CLIENT_TIMEOUT>().at(0);
    EXPECT_EQ(std::tuple(timeout.room_num(), timeout.turn_count(), timeout.user_id()),
              std::tuple(kRoomNum, 1, server::wireText("mirae")));
    const auto ending = sent<REQ_SV_ZURIV_AUTO_GAMEOVER>().at(0);
    EXPECT_TRUE(isFromMe(ending) && ending.score_map() == recordBytes(count));
    EXPECT_EQ(std::pair(ending.room_num(), ending.bd_size()), std::pair(kRoomNum, 9));

    const auto match = sent<REQ_SV_AUTO_MATCHING>().at(0);
    EXPECT_EQ(std::tuple(match.target_user_num(), match.target_id(), match.bd_rule(), match.auto_matching_seq()),
              std::tuple(8, server::wireText("haneul"), recordBytes(rule), 1LL << 40));
    EXPECT_EQ(readRecord<USERINFO_C_INVITE>(match.my_info())->wins, 128) << "those on nineteen lines";
    const auto nickname = sent<REQ_SV_SET_NEWNICKNAME>().at(0);
    EXPECT_EQ(std::pair(nickname.flag(), nickname.nickname()), std::pair(2, server::wireText("바둑")));
    const auto course = sent<PROTO_REQ_USER_MYOSU_STUDY_PLAY>().at(0);
    EXPECT_EQ(std::pair(course.study_unique(), course.user_cn()), std::pair(12, server::wireText("M-17")));
    EXPECT_EQ(sent<REQ_SV_FINALBATTLEBET_INFO>().at(0).line_num(), 9);
}

TEST_F(SpareAnswers, AnAutomaticMatchIsForAStakeThatThePlayersCanAfford) {
    // A reference into the shared data, so the matching below works with these two figures.
    PremiumInfo& benefits = *CPremiumData::GetInstance()->GetPremiumData(CPremiumData::kNoPremium);
    benefits.stakeLimit = 10'000'000;
    benefits.playCost = 40'000;
    PlayerMgr& player = *GetPlayerMgr();
    USERINFO_C& me = player.GetUserInfo();
    const auto termsOf = [](const BD_RULE& rule) {
        return std::tuple<int, int, int>(rule.gameKind, rule.betRangeIndex, rule.stakeIndex);
    };

    // Each row gives the player's channel, rank and money and the terms expected for them. A
    // graded game holds back the cost first: 1,039,999 less 40,000 leaves 999,999, whereas the
    // betting game of rank 58 counts the whole sum.
    const struct {
        int group, rankFlag, rank, money;
        std::tuple<int, int, int> terms;
    } own[] = {
        {2, 1, 57, 1'039'999, {kGradedGame, 5, 3}},
        {2, 1, 58, 1'039'999, {kBettingGame, 56, 2}}, // nothing is held back
        {2, 0, 58, 1'039'999, {kGradedGame, 1, 0}},
        {ClientChannelMgr::kDizozGroup, 1, 58, 539'999, {kDizozGame, 204, 4}},
        {ClientChannelMgr::kSpeedGroup, 1, 58, 539'999, {kFriendlyGame, 204, 3}}, // the kind is the caller's
    };
    for (const auto& [group, rankFlag, rank, money, terms] : own) {
        GetClientChannelMgr()->SetCurrentGroup(group);
        me.rankFlag = rankFlag;
        me.rank = rank;
        me.money = money;
        BD_RULE rule{};
        // A kind set beforehand shows which channels choose it themselves; the speed group leaves
        // it.
        rule.gameKind = kFriendlyGame;
        player.MakeNewAutoMatchBDRule(rule);
        EXPECT_EQ(termsOf(rule), terms) << "channel group " << group << ", rank " << rank;
    }

    // Plenty, so that the opponent's money or the limit decides in the rows below.
    me.money = 200'000'000;
    // Bet range 6 asks for 500,000. A graded game holds back the cost, so 540,000 is just enough
    // and 539,999 drops to range 4; a betting game manages with 500,000. Range 12 comes down to 9
    // under the limit of 10,000,000, though both players have far more.
    const struct {
        std::tuple<int, int, int> offered;
        int money;
        std::tuple<int, int, int> terms;
    } matched[] = {
        {{kGradedGame, 6, 2}, 540'000, {kGradedGame, 6, 2}},
        {{kGradedGame, 6, 2}, 539'999, {kGradedGame, 4, 2}},
        {{kBettingGame, 6, 2}, 500'000, {kBettingGame, 6, 2}},
        {{kGradedGame, 12, 4}, 200'000'000, {kGradedGame, 9, 4}}, // above the limit
        {{kGradedGame, 1, 0}, 39'999, {}},
    };
    for (const auto& [offered, money, terms] : matched) {
        BD_RULE offer{}, rule{};
        std::tie(offer.gameKind, offer.betRangeIndex, offer.stakeIndex) = offered;
        SMALLUSERINFO target = user(8, "haneul");
        target.money = money;
        // An opponent who cannot pay the cost gets no match, and the three terms stay zero.
        EXPECT_EQ(player.MakeAutoMatchBDRule(rule, offer, target), money >= benefits.playCost);
        EXPECT_EQ(termsOf(rule), terms) << money;
    }
}

} // namespace
