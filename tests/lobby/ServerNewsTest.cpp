// What a server may tell a player in the lobby, and the practice server never does.

#include "SingletonPack.h"
#include "community/CommunityManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "lobby/ChannelItem.h"
#include "platform_common/RecordReader.h"
#include "platform_common/ShopCodes.h"
#include "ranking/monthly/RankingPopup.h"
#include "records/gibo/GiboMgr.h"
#include "state/ClientPaidServiceLogic.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "state/RoomDataMgr.h"
#include "state/ZurivPremiumClient.h"
#include "tests/support/StagedLobby.h"
#include "text/TableText.h"
#include "ui/popup/BaseZ4Popup.h"

#include <gmock/gmock.h>

using namespace ProtoMSG;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// A test plays the server with hear(), then looks at the popups, at the player's data or at the
// requests collected by sent(), and lets time pass with runFor(). gtest builds a new fixture for
// each test.
struct ServerNews : testing::Test, StagedLobby {
    /// Whether that text is shown; then all popups go.
    bool wasTold(const std::string& text) {
        // The text is looked up before the popups go, since afterwards there would be nothing left
        // to find. Clearing them keeps one check from meeting the words of the one before.
        const bool shown = shows(text);
        BaseZ4Popup::RemoveForceAllPopup();
        step();
        return shown;
    }
    // Returns a reference, so tests also change the player through it, as with me().money =
    // 29'999.
    static USERINFO_C& me() { return GetPlayerMgr()->GetUserInfo(); }
};

TEST_F(ServerNews, RewardsAndRefusalsArePutIntoWords) {
    RES_SV_INVITE_FRIENT_REWARD reward;
    // Code 1 is the failure and 0 the success. Only the success makes the client ask for its mail
    // list, once.
    for (const int code : {1, 0}) {
        reward.set_result_code(code);
        hear(reward);
        EXPECT_TRUE(
            wasTold(tableText(code ? "IDSM_INVITE_EVENT_REWARD_FAIL" : "IDSM_INVITE_EVENT_REWARD_SUCCESS")));
        EXPECT_THAT(sent<PROTO_REQ_MAIL_LIST>(), SizeIs(code ? 0 : 1));
    }
    // This message carries a bare four-byte record as its body instead of a protobuf message.
    hear({MsgId::SV_REFUSE_CREATEROOM, recordBytes(int32_t{0})});
    EXPECT_TRUE(wasTold(tableText("IDS_OVER_ROOM")));
    RES_SV_SELF_VERIFY verified;
    verified.set_is_success(true);
    hear(verified);
    EXPECT_TRUE(wasTold(tableText("IDSM_SELF_AUTH_SUCCESS")));
    RES_SV_FREEREFILL_MONEY refill;
    refill.set_flag(kRefillWhilePlaying);
    hear(refill);
    EXPECT_TRUE(wasTold(tableText("IDSM_FREE_REFILL_PLAY_GAME")));

    // The message has no body. The popup it opens must be gone after one confirmation, with no
    // other popup under it.
    hear({MsgId::RES_CHANNEL_LINK_REWARD});
    runFor(0.3, 0.1);
    tap("<btn>confirm");
    runFor(0.3, 0.1);
    EXPECT_FALSE(BaseZ4Popup::topmost());

    // The body is an eight-byte amount followed by the id of the player it belongs to. The second
    // message names anna, so the label has to stay at 770,000 and not move on to 880,000.
    hear({MsgId::SV_RES_GAME_CONTINUE, recordBytes(int64_t{770'000}) + recordBytes(me().id)});
    hear({MsgId::SV_RES_GAME_CONTINUE, recordBytes(int64_t{880'000}) + recordBytes(user(2, "anna").id)});
    EXPECT_THAT(textOf("<text>gold"), testing::StartsWith("770,000"));
}

TEST_F(ServerNews, OnlyAnAnswerEndsTheWaitingAlsoADamagedOneAndThatOfSomebodyElse) {
    // Tells whether a frame took the waiting popup away. The result is stored before the popup is
    // hidden by hand, so the next call starts without one whatever the frame did.
    const auto endsWaiting = [&](const server::Frame& frame) {
        MsgInterfaceMgr()->ShowWaittingPopup(true, 10);
        hear(frame);
        const bool ended = !GameSystem()->FindPopup(kTagWaiting);
        MsgInterfaceMgr()->ShowWaittingPopup(false);
        return ended;
    };
    // Addresses an answer to CN999, who is not this player. Such an answer has to end the waiting,
    // yet its contents must not be taken over.
    const auto toSomebodyElse = [](auto answer) {
        answer.set_user_cn(server::wireText("CN999"));
        return server::completeFrame(answer);
    };
    // One reward is put in so that a wrongly accepted rank answer would show as a changed list
    // below.
    GetPlayerMgr()->goldRankRewards = {{202504, true}};
    EXPECT_TRUE(endsWaiting(toSomebodyElse(MSG_SV_USER_GOLD_RANK_INFO())));
    EXPECT_TRUE(endsWaiting(toSomebodyElse(PROTO_RES_USER_MYOSU_USE_SERVICE())));
    EXPECT_TRUE(endsWaiting(toSomebodyElse(PROTO_RES_USER_MYOSU_STUDY_BUY())));
    // The ranking popup has to be open: without it there would be no place for the 77 wins to
    // appear, and the check below would prove nothing.
    GameSystem()->ShowPopup(RankingPopup::createPopup(eRankingTab::Rating), kTagRanking);
    RES_SV_RATING_GAME_RANK ranking;
    ranking.set_win_count(77);
    EXPECT_TRUE(endsWaiting(toSomebodyElse(ranking)));
    EXPECT_FALSE(shows("77"));
    EXPECT_THAT(GetPlayerMgr()->goldRankRewards, SizeIs(1));
    EXPECT_EQ(GetPlayerMgr()->diamonds, 35);

    GetGiboMgr(); // hears from now on
    MsgInterfaceMgr()->ShowUserInfoSettingPopup();
    // In protobuf's wire format 0x0A opens field 1 as length-delimited and 0x7F announces 127
    // bytes, of which none follow.
    constexpr char kDamaged[] = "\x0A\x7F"; // a field that is longer than the message
    // These are answers the player waits for. If damage kept them from ending the wait, the popup
    // would stay in the way although the server had replied.
    for (const int answer :
         {MsgId::MSG_SV_USERINFO, MsgId::RES_SV_GIBOLIST_DOWN, MsgId::PROTO_RES_READ_MAIL,
          MsgId::CM_ADD_BUDDY_SUCCESS, MsgId::RES_SV_CHECK_NEWNICKNAME, MsgId::RES_SV_SET_NEWNICKNAME})
        EXPECT_TRUE(endsWaiting({answer, kDamaged})) << answer;
    // These messages are treated as news rather than as the awaited answer, so the popup must
    // outlast them.
    for (const int news :
         {MsgId::MSG_SV_SERVERMSG, MsgId::RES_SV_GIBOLIST, MsgId::RES_SV_ALLUSERINFO, MsgId::PROTO_RES_MONEY_DATA})
        EXPECT_FALSE(endsWaiting({news, kDamaged})) << news;
}

TEST_F(ServerNews, OfADamagedMessageCountsWhatCouldBeRead) {
    // Cuts the given number of bytes off the end of the body, so the fields written first stay
    // readable.
    const auto hearPart = [&](const google::protobuf::Message& message, size_t lost) {
        server::Frame frame = server::completeFrame(message);
        frame.body.resize(frame.body.size() - lost);
        hear(frame);
    };
    PROTO_RES_MONEY_DATA money;
    money.set_money(770'000);
    money.set_diamond(99);
    hearPart(money, 1);
    // The money ahead of the cut counts, while the diamonds stay at 35 instead of becoming 99. The
    // unary plus makes a temporary value, because EXPECT_EQ takes its arguments by reference.
    EXPECT_EQ(+me().money, 770'000);
    EXPECT_EQ(GetPlayerMgr()->diamonds, 35);

    // Neither the odd user_cn nor the lost last byte may keep the result code from being put into
    // words.
    PROTO_RES_MOBILE_BUY_GOODS refusal;
    refusal.set_user_cn("any bytes");
    refusal.set_result_code(kGoodsGone);
    hearPart(refusal, 1);
    EXPECT_TRUE(wasTold(tableText("IDSM_BUYGOODRESULT_2")));
    EXPECT_THAT(sent<PROTO_REQ_MAIL_LIST>(), SizeIs(1));

    // A page of a list is taken whole.
    RES_SV_ALLUSERINFO users;
    users.set_totnum(1);
    users.set_arraysui(recordBytes(user(7, "anna")));
    // The end flag is missing here, so the page is dropped as a whole. The same page with its flag
    // then gives one user and not two, which shows that nothing of the first attempt was kept.
    hear(server::Frame(users));
    EXPECT_THAT(GetRoomDataMgr()->users(), IsEmpty());
    users.set_endflag(1);
    hear(users);
    EXPECT_THAT(GetRoomDataMgr()->users(), SizeIs(1));
}

TEST_F(ServerNews, AnAnswerThatHasLostItsResultIsNoSuccess) {
    PlayerMgr& player = *GetPlayerMgr();
    // The course answer must carry the player's own number, or it would be ignored as somebody
    // else's.
    const std::string owner = server::wireText(player.GetUserCN());
    // One mail and one item are needed so that an accepted answer can be seen to empty the lists.
    player.mails.resize(1);
    player.mobileItems.resize(1);
    RES_SV_FREEREFILL_MONEY refill;
    refill.set_money(5'000'000);
    PROTO_RES_USER_MYOSU_STUDY_BUY course;
    course.set_user_cn(owner);
    course.set_user_diamond(10);
    PROTO_RES_READ_MAIL receipt;
    receipt.set_read_mail_unique_list(recordBytes(int64_t{0}));
    PROTO_RES_MOBILE_ITEM_LIST items;
    items.set_list_item_size(sizeof(MOBILE_ITEM_DATA));
    items.set_list_stream("");
    // The incomplete answers come first and must change nothing. The completed ones then show that
    // the same contents do take effect; in the other order the lists would already be empty.
    for (const bool whole : {false, true}) {
        const auto answer = [&](const google::protobuf::Message& message) {
            hear(whole ? server::completeFrame(message) : server::Frame(message));
        };
        answer(refill), answer(course), answer(receipt), answer(items);
        EXPECT_EQ(me().money == 5'000'000, whole);
        EXPECT_EQ(player.diamonds == 10, whole);
        EXPECT_EQ(player.mails.empty(), whole);
        EXPECT_EQ(player.mobileItems.empty(), whole);
    }
}

TEST_F(ServerNews, MaintenanceClosesThePlayMenuUntilItIsOver) {
    MSG_SV_SERVER_CONNECT_DENY notice;
    for (const bool closed : {true, false}) {
        notice.set_is_connect_deny(closed);
        hear(notice);
        tap("<btn>matching_menu");
        // The menu is looked for before wasTold() runs, because that call removes the play menu
        // too.
        EXPECT_EQ(!GameSystem()->FindPopup(kTagPlayMenu), closed);
        EXPECT_EQ(wasTold(tableText("IDSM_MAINTANCE_MSG")), closed);
    }
}

TEST_F(ServerNews, AChannelThatNeverAnswersLeadsBackToTheIntro) {
    CHANNELINFO channel{};
    channel.group = 3;
    channel.channel = 1;
    add(ChannelItem::simpleUI("spr/popup3.z4spr", "list", channel));
    tap("<btn>enter_btn");
    // No answer is staged, and 11 seconds of silence are enough for the reconnection button to
    // appear.
    runFor(11, 0.5);
    tap("<btn>reconnection");
    runFor(0.5, 0.1);
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_INTRO);
}

TEST_F(ServerNews, ACommunityServiceThatHasRestartedIsToldWhatTheClientHolds) {
    COMMUNITY_BUDDY_INFO buddy{};
    buddy.buddyType = eCommunityBuddyType::Friend;
    CommunityMgr()->CallBack_RecvBuddyList({buddy, buddy});
    // Set to a value that must turn up in the answer as is_allow_recv_note being false.
    GetPlayerMgr()->receivesNotes = false;
    hear(REQ_CM_CLIENT_COMMUNITY_INFO());
    const auto answer = sent<RES_CM_CLIENT_COMMUNITY_INFO>().at(0);
    EXPECT_THAT(readRecords<COMMUNITY_ADD_BUDDY_DATA>(answer.buddy_data_array(), answer.buddy_data_count()),
                SizeIs(2));
    // The buddy list counts as loaded because its callback has run, whereas no notes have come in.
    EXPECT_TRUE(answer.is_buddy_loaded() && answer.is_allow_chat());
    EXPECT_FALSE(answer.is_note_loaded() || answer.is_allow_recv_note());
}

TEST_F(ServerNews, AMembershipThatHasRunOutIsAskedAboutUntilTheServerAnswers) {
    constexpr int kDesktopMembership = 2;
    const int64_t now = GetClientTime()->GetLocalTime().GetTime();
    me().premiumCode = kDesktopMembership;
    // The end time is the present moment, so the membership has run out as soon as time moves on.
    me().premiumEndTime = now;
    GetPremiumClient()->StartTimer();
    runFor(5 * 60, 10);
    // sent() hands out what has gone since it was last asked: two requests in the first 5 minutes,
    // two more in the next 20, then none.
    EXPECT_THAT(sent<REQ_SV_PREMIUM_END_DATE>(), SizeIs(2));
    runFor(20 * 60, 10);
    EXPECT_THAT(sent<REQ_SV_PREMIUM_END_DATE>(), SizeIs(2)) << "four in all";
    GetPremiumClient()->StartTimer();
    runFor(5 * 60, 10);
    EXPECT_THAT(sent<REQ_SV_PREMIUM_END_DATE>(), IsEmpty()) << "a new connection is no answer";

    MSG_SV_PREMIUM_CONTINUE renewal;
    renewal.set_id(server::wireText("mirae"));
    renewal.set_zuriv_premium_code(kDesktopMembership);
    // The end moves a day ahead, so the 10 minutes that follow lie well within the membership.
    renewal.set_zuriv_premium_end_date(now + kSecondsPerDay);
    hear(renewal);
    runFor(10 * 60, 10);
    EXPECT_THAT(sent<REQ_SV_PREMIUM_END_DATE>(), IsEmpty());
}

TEST_F(ServerNews, APaidServiceIsAskedAboutAndMayStillBeTooDear) {
    GameSystem()->UseAIPlay();
    runFor(1.2, 0.2);
    EXPECT_TRUE(shows("100,000 gold"));
    tap("<btn>yes");
    runFor(1.2, 0.2);
    RES_SV_PAID_SERVICE answer;
    // The answer repeats the service type the client really sent, so the test need not know its
    // number.
    answer.set_service_type(sent<REQ_SV_PAID_SERVICE>().at(0).service_type());
    answer.set_result(2);
    // The refusal for the neighbouring number has to stay silent; the same one for the player's
    // own number is shown.
    for (const int userNum : {kOwnNumber + 1, kOwnNumber}) {
        answer.set_user_num(userNum);
        hear(answer);
        EXPECT_EQ(wasTold("costs more gold than you can spend"), userNum == kOwnNumber);
    }
    // Opens a service directly and expects the client to refuse it with these words, with no
    // server answer played in.
    const auto isRefused = [&](eNewSubscriptType service, const char* words) {
        ClientPaidService(GetPaidServiceLogic()).Open(me(), service, 0, 0);
        runFor(0.5, 0.1);
        return wasTold(words);
    };
    EXPECT_TRUE(isRefused(kServiceNoabogi, "This is for premium members."));
    me().money = 29'999;
    EXPECT_TRUE(isRefused(kServiceCalcPower, "An estimate costs more gold than you can spend"));
}

} // namespace
