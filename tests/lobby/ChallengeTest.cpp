// Agreeing on the terms of a game, and what else happens in the room that the lobby leads to.

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/ConnectManager.h"
#include "flow/cSceneManager.h"
#include "lobby/commentary/CommentaryListItem.h"
#include "lobby/matching/PlayPopupEx.h"
#include "platform_common/money/ZurivPremium.h"
#include "platform_common/records/GameRecords.h"
#include "room/RoomBase.h"
#include "state/ClientChannelMgr.h"
#include "state/PlayerMgr.h"
#include "tests/support/StagedLobby.h"
#include "ui/popup/PopupListItem.h"

#include <gmock/gmock.h>

using namespace mirel2d;
using namespace ProtoMSG;

namespace {

constexpr int kRoom = 12;
const std::string kOpponent(19, 'W');

struct Challenge : testing::Test, StagedLobby {
    USERINFO_C opponent = GetPlayerMgr()->GetUserInfo();

    Challenge() {
        CPremiumData::GetInstance()->GetPremiumData(0)->stakeLimit = 10'000'000;
        opponent.userNum = 7;
        opponent.id.set(Utf8View("dolsori"));
        opponent.nickname.set(Utf8View(kOpponent));
        opponent.wins = opponent.losses = 12'345;
    }

    void enterRoom(bool asChallenger) {
        const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
        const USERINFO_C& owner = asChallenger ? me : opponent;
        ROOMINFO info{};
        info.roomNum = kRoom;
        info.ownerId = owner.id;
        info.ownerNickname = owner.nickname;
        info.boardLineIndex = 2;
        MSG_SV_ACTROOM message;
        message.set_ri(recordBytes(info));
        message.set_ui1(recordBytes(me));
        message.set_ui2(recordBytes(opponent));
        message.set_jjang(asChallenger);
        hear(message);
        runFor(1, 0.25);
    }

    void hearChallenge(std::uint8_t handicap = 0) {
        BD_RULE rule{};
        rule.gameKind = kFriendlyGame;
        rule.colourChoice = rule.betRangeIndex = 1;
        rule.handicapIndex = handicap;
        rule.boardLineIndex = 2;
        REQ_SV_ZURIV_CHALLENGE message;
        message.set_bd_play(recordBytes(
            BDPLAY{kRoom, 7, opponent.id, opponent.nickname, GetPlayerMgr()->GetUserInfo().id, rule, 2}));
        hear(message);
    }

    void pick(const char* list, const std::string& text) {
        tap(list);
        for (PopupListItem* item : findAll<PopupListItem>()) {
            if (textOf("<text>item_text", item) == text)
                return tap(find("<btn>bg", item));
        }
        FAIL() << text << " is not offered";
    }

    /// What the client has answered since the last call.
    std::string answers() {
        std::string all;
        for (size_t count = sent<REQ_SV_ZURIV_CHALLENGE_ALLOW>().size(); count > 0; --count)
            all += "allow ";
        for (const auto& denial : sent<REQ_SV_ZURIV_CHALLENGE_DENY>())
            all += formatText("deny%d ", denial.rkind());
        return all;
    }
    BDPLAY offered() { return readRecord<BDPLAY>(sent<REQ_SV_ZURIV_CHALLENGE>().at(0).bd_play()).value(); }
};

TEST_F(Challenge, TheChallengerOffersWhatTheFormShows) {
    enterRoom(true);
    shot("challenge_offer");
    pick("<btn>arrow2", "2 stones");
    EXPECT_TRUE(shows("Only a friendly game"));
    runFor(5, 0.25);

    tap("<btn>closeness");
    tap("<btn>arrow2");
    drag({310, 60}, {310, 380}, 0.1);
    tapAtOnce({310, 67});
    EXPECT_TRUE(sent<REQ_SV_ZURIV_CHALLENGE>().empty()) << "a finger that stops the list means no button below it";
    pick("<btn>arrow1", "White");
    pick("<btn>arrow2", "7 stones");
    tap("<btn>dot1");
    tap("<btn>dot2");
    EXPECT_TRUE(shows("not offered"));
    runFor(5, 0.25);
    tap("<btn>arrow3");
    picture().save("challenge_clocks");
    tap("<btn>prohibit_tip_empty");
    tap("<btn>arrow3");
    tap("<btn>arrow3");
    pick("<btn>arrow3", "5 min  20 s × 3");
    tap("<btn>prohibit_judgment_empty");
    EXPECT_EQ(textOf("<text>dum"), "5 stones") << "the most that nine lines take";
    tap("<btn>accept");

    runFor(2, 0.25);
    EXPECT_TRUE(shows("Waiting for"));
    shot("challenge_awaiting_answer");

    const BDPLAY terms = offered();
    EXPECT_EQ(terms.roomNum, kRoom);
    EXPECT_EQ(terms.targetId.utf8(), "dolsori");
    EXPECT_EQ(terms.challengerNickname.utf8(), "mirae");
    const BD_RULE& rule = terms.rule;
    EXPECT_THAT((std::vector<int>{rule.gameKind, rule.colourChoice, rule.handicapIndex, rule.hasKomi,
                                  rule.stakeIndex, rule.boardLineIndex, rule.timeLimitIndex,
                                  rule.byoyomiSecondsIndex, rule.forbidsEstimates}),
                testing::ElementsAre(kFriendlyGame, 2, 5, 0, 0, 0, 1, 0, 1));

    BDCLNT from{};
    from.roomNum = kRoom;
    from.id = from.nickname = opponent.id;
    from.ownerId = terms.challengerId;
    REQ_SV_ZURIV_CHALLENGE_DENY denial;
    denial.set_bd_clnt(recordBytes(from));
    denial.set_rkind(kDenialNoAnswer);
    hear(denial);
    EXPECT_TRUE(shows("dolsori did not answer"));
    EXPECT_FALSE(shows("Waiting for"));
}

TEST_F(Challenge, UnequalPlayersGetOnlyAFriendlyGame) {
    opponent.rank = 20;
    enterRoom(true);
    tap("<btn>grade");
    runFor(5, 0.25);
    tap("<btn>accept");
    EXPECT_EQ(offered().rule.gameKind, kFriendlyGame);
}

TEST_F(Challenge, UnchangedTermsAreAcceptedAndChangedOnesGoBack) {
    enterRoom(false);
    runFor(12, 0.5);
    EXPECT_TRUE(shows("Waiting for " + kOpponent));
    shot("challenge_awaiting_terms");
    hearChallenge();
    hearChallenge();
    EXPECT_EQ(answers(), "deny2 ");
    runFor(6, 0.5);
    shot("challenge_received");
    EXPECT_TRUE(find("<scene>white_stone1") && find("<scene>black_stone2"));
    tap("<btn>arrow3");
    pressBack();
    EXPECT_EQ(answers(), "") << "the back key only closes the list";
    pick("<btn>arrow3", "20 min  30 s × 3");
    tap("<btn>accept");
    EXPECT_EQ(offered().rule.timeLimitIndex, 4);

    // The reply comes while the popup is still closing.
    hearChallenge();
    runFor(5, 0.25);
    tap("<btn>accept");
    EXPECT_EQ(readRecord<BDPLAY>(sent<REQ_SV_ZURIV_CHALLENGE_ALLOW>().at(0).bd_play())->rule.colourChoice, 2);
    EXPECT_EQ(answers(), "");
}

TEST_F(Challenge, AChallengeGetsExactlyOneAnswer) {
    enterRoom(false);
    hearChallenge();
    runFor(20.5, 0.5);
    runFor(0.45, 0.05);
    tap("<btn>accept");
    runFor(1, 0.1);
    EXPECT_EQ(answers(), "allow ");

    hearChallenge(3);
    runFor(0.5, 0.25);
    tap("<btn>accept");
    EXPECT_TRUE(shows("handicap of 3 stones"));
    runFor(21.5, 0.5);
    EXPECT_EQ(answers(), "deny1 ");
    EXPECT_FALSE(PlayPopupEx::s_instance || GameSystem()->FindPopup(kTagAcceptConfirm));

    runFor(3, 0.5);
    hearChallenge(3);
    runFor(0.5, 0.25);
    tap("<btn>accept");
    runFor(0.5, 0.25);
    tap("<btn>yes");
    runFor(0.5, 0.25);
    EXPECT_EQ(answers(), "allow ");
}

TEST_F(Challenge, NothingIsSentToAnOpponentWhoHasLeft) {
    enterRoom(true);
    GameSystem()->FindActiveRoom()->OutUser(1);
    tap("<btn>accept");
    EXPECT_TRUE(shows("has left the room"));
    EXPECT_TRUE(sent<REQ_SV_ZURIV_CHALLENGE>().empty());
}

TEST_F(Challenge, IsOfferedInTheRoomThatOpenedForIt) {
    enterRoom(true);
    GetSceneMgr()->ZeviGameMoveLobby();
    enterRoom(true);
    EXPECT_TRUE(PlayPopupEx::s_instance) << "the next room may open while the last one is being left";
    tap("<btn>close");
    EXPECT_EQ(answers(), "deny0 ") << "the opponent does not wait in vain";

    enterRoom(false); // which the scene, on the screen already, does not enter anew
    GetSceneMgr()->ZeviGameMoveLobby();
    runFor(1, 0.25);
    ROOMINFO watched{};
    watched.roomNum = kRoom + 1;
    ConnectMgr()->RecvAcceptEnterRoom(watched);
    runFor(1, 0.25);
    EXPECT_FALSE(shows("choosing the terms")) << "the player only watches";
}

TEST_F(Challenge, ClocksAreWrittenInWords) {
    EXPECT_EQ(SecondToTimeString(3661), "1 h 1 min 1 s");
    EXPECT_EQ(SecondToTimeString(3600), "1 h ");
    EXPECT_EQ(SecondToTimeString(-59), "");
    EXPECT_EQ(GameSystemMgr::LimitTimeIndexToString(0), "No main time");
    EXPECT_EQ(GameSystemMgr::PlayTimeIndexString(5), "");
    GetClientChannelMgr()->SetCurrentGroup(ClientChannelMgr::kSpeedGroup);
    EXPECT_EQ(GameSystemMgr::PlayTimeIndexString(0), "1 min  20 s × 3");
}

using Commentary = Challenge;

TEST_F(Commentary, IsReadMoveByMove) {
    enterRoom(false);
    MsgInterfaceMgr()->CloseOppUserNegotiatePopup();
    const std::string longest = "Black has to answer here, or the whole corner dies. White then takes the big "
                                "point on the left side and leads by a little.";
    for (const auto& [move, text] :
         {std::pair<int, std::string>{118, longest}, {50, "Calm."}, {118, "A close game."}}) {
        LIVEMATCH_GUIDEINFO remark{};
        remark.moveNum = move;
        remark.text.set(Utf8View(text));
        hear({MsgId::RES_LIVEMATCH_NC_ONEREFERENCEGUIDE, recordBytes(kRoom) + recordBytes(remark)});
    }
    MsgInterfaceMgr()->ShowCommentaryPopup();
    runFor(0.6, 0.2);
    const auto after = [&](const char* button) {
        tap(button);
        std::vector<std::string> lines;
        for (CommentaryListItem* row : findAll<CommentaryListItem>())
            lines.push_back(textOf("<text>text", row));
        return lines;
    };
    using testing::ElementsAre;
    EXPECT_THAT(after("<btn>previous_question"), ElementsAre("Move 0", testing::StartsWith("Nothing")));
    EXPECT_THAT(after("<btn>next_question"), ElementsAre("Move 50", "Calm."));
    after("<btn>next_question");
    EXPECT_THAT(after("<btn>next_question"), ElementsAre("Move 118", longest, "A close game."));
    shot("commentary");
    EXPECT_THAT(after("<btn>previous_question"), ElementsAre("Move 50", "Calm."));
}

} // namespace
