#include "SingletonPack.h"
#include "analytics/Q9orvunLogAPI.h"
#include "login/Q9QuarvelinSManager.h"
#include "mirel2d/storage/UserDefault.h"
#include "state/ClientChannelMgr.h"
#include "state/PlayerMgr.h"
#include "state/WaitStateInfo.h"
#include "tests/support/Journey.h"

#include <gtest/gtest.h>
#include <picojson.h>

namespace {

using Log = Q9orvunLogAPI;

/// Sends an event whose arguments are 1, 2, 3 and so on, as numbers, texts or times. Gives the log's two numbers
/// and the key under which each argument was written.
template <class... Argument>
std::string keysOf(void (Log::*event)(Argument...) const) {
    std::string keys;
    const auto note = [&](int logId, int detailId, std::string_view, std::string_view description) {
        keys = std::to_string(logId) + '/' + std::to_string(detailId);
        picojson::value fields;
        picojson::parse(fields, std::string(description));
        for (size_t place = 1; place <= fields.get<picojson::object>().size(); ++place) {
            for (const auto& [key, value] : fields.get<picojson::object>()) {
                const bool isTime = key == "Now" || key.ends_with("_date");
                if (value.to_str() == (isTime ? ConvertLogTime(place) : std::to_string(place)))
                    keys += ' ' + key;
            }
        }
    };
    auto numbered = [place = 0]<class Value>(std::type_identity<Value>) mutable {
        ++place;
        if constexpr (std::is_same_v<Value, std::string>)
            return std::to_string(place);
        else
            return static_cast<Value>(place);
    };
    auto& observer = Q9QuarvelinSManager::getInstance()->eventObserver;
    observer = note;
    std::apply(std::bind_front(event, GetLogAPI()),
               std::tuple<std::decay_t<Argument>...>{numbered(std::type_identity<std::decay_t<Argument>>())...});
    observer = nullptr;
    return keys;
}

struct Player : testing::Test, Journey {};

TEST_F(Player, SettingsOutlastARestartAndNonsenseGivesTheDefaults) {
    PlayerSettings chosen{.invite9 = false, .autointerval = 3, .sound_move = false, .movetype = 1, .drag = false};
    chosen.save();
    restartClient();
    PlayerSettings stored;
    stored.load();
    chosen.drag = true;
    EXPECT_EQ(stored, chosen);

    PlayerSettings().save();
    auto* store = mirel2d::UserDefault::getInstance();
    store->setFloat("autointerval", -1);
    store->setInteger("movetype", 99);
    store->setInteger("boardtype", -7);
    stored.load();
    EXPECT_EQ(stored, PlayerSettings());
}

TEST_F(Player, IsInAChannelAsLongAsTheLineHoldsAndKeepsTheFlagsThatAreThere) {
    EXPECT_TRUE(GetClientChannelMgr()->CheckInChannel());
    cutConnection();
    EXPECT_TRUE(runUntil([] { return !GetClientChannelMgr()->CheckInChannel(); }));

    PlayerMgr& player = *GetPlayerMgr();
    player.SetWhereFlag(kWhereInChannel);
    player.AddWhereFlag(kWherePlaying);
    EXPECT_TRUE(player.CheckWhereFlag(kWhereInChannel) && player.CheckWhereFlag(kWherePlaying));
    for (const bool push : {true, false}) {
        player.SetAllPushAllow(push, !push);
        EXPECT_EQ(std::pair(player.IsPushAllowed(), player.IsNightPushAllowed()), std::pair(push, !push));
    }
}

TEST_F(Player, AnAnalyticsEventIsFlatJsonUnderTheSignedInUserCode) {
    std::string event;
    auto& observer = Q9QuarvelinSManager::getInstance()->eventObserver;
    observer = [&](int, int detailId, const auto& player, const auto& description) {
        event = std::to_string(detailId) + ' ' + std::string(player) + ' ' + std::string(description);
    };
    std::tm local{};
    strptime("2024-03-05 07:08:09", "%F %T", &local);
    local.tm_isdst = -1;
    GetLogAPI()->Login(std::mktime(&local), 12, 500, 1000000, 1);
    observer = nullptr;
    EXPECT_EQ(event, "2 " + GetPlayerMgr()->GetUserCN() +
                         R"( {"Level":12,"MyCash":500,"MyGold":1000000,"Now":"2024-03-05 07:08:09","uflag":1})");
}

TEST_F(Player, EventsThatNoScreenSendsKeepTheirKeys) {
    EXPECT_EQ(keysOf(&Log::Withdrawal), "1/4 Now");
    EXPECT_EQ(keysOf(&Log::WithdrawalCancel), "1/5 Now");
    EXPECT_EQ(keysOf(&Log::PatchStart), "1/6 Now OS PatchCount");
    EXPECT_EQ(keysOf(&Log::PatchEnd), "1/7 Now OS PatchCount");
    EXPECT_EQ(keysOf(&Log::CashExchange),
              "2/2 Now Level CharacterIdx CharacterLevel ItemIdx UseCash GetCash UsePoint GetPoint");
    EXPECT_EQ(keysOf(&Log::GameStart),
              "3/1 Now PlayMode Stage Level CharacterIdx CharacterLevel Type ItemIdx PetIdx WeaponIdx PlayKey");
    EXPECT_EQ(keysOf(&Log::GameEnd), "3/2 Now PlayMode Level Type ItemIdx arrUseItem PlayTime Score Result PlayKey "
                                     "GetCash UseCash GetGold UseGold");
    EXPECT_EQ(keysOf(&Log::ItemSell), "4/2 Now Level CharacterIdx CharacterLevel ItemIdx GetCash GetPoint");
    EXPECT_EQ(keysOf(&Log::ItemUpgragde),
              "4/3 Now Level CharacterIdx CharacterLevel ItemIdx BeforeLevel AfterLevel UseCash UsePoint");
    EXPECT_EQ(keysOf(&Log::ItemLottery),
              "4/4 Now Level CharacterIdx CharacterLevel ItemIdx GetCash UseCash GetPoint UsePoint");
    EXPECT_EQ(keysOf(&Log::CharacterBuy), "5/1 Now Level CharacterIdx UseCash MyCash UsePoint MyPoint");
    EXPECT_EQ(keysOf(&Log::CharacterSell), "5/2 Now Level CharacterIdx CharacterLevel GetCash GetPoint");
    EXPECT_EQ(keysOf(&Log::CharacterUpgragde),
              "5/3 Now Level CharacterIdx BeforeLevel AfterLevel UseCash UsePoint");
    EXPECT_EQ(keysOf(&Log::characterLottery), "5/4 Now Level CharacterIdx UseCash MyCash UsePoint MyPoint");
    EXPECT_EQ(keysOf(&Log::InviteFriend), "6/1 Now Level CharacterIdx CharacterLevel Hashed_talk_user_id");
    EXPECT_EQ(keysOf(&Log::Mission),
              "7/1 Now Level CharacterIdx CharacterLevel MissionIdx Itemidx GetCash GetPoint");
    EXPECT_EQ(keysOf(&Log::Event), "8/1 Now Level EventCount GetCash GetGold");
    EXPECT_EQ(keysOf(&Log::MailBox_Ranking), "9/1 Now Level PlayMode GetCash GetGold");
    EXPECT_EQ(keysOf(&Log::MailBox_Present), "9/2 Now Level SendUserID GetCash GetGold");
    EXPECT_EQ(keysOf(&Log::TicketSend), "10/1 Now Level CharacterIdx CharacterLevel ReceiveUserID");
    EXPECT_EQ(keysOf(&Log::Request), "10/2 Now Level CharacterIdx CharacterLevel ReceiveUserID");
    EXPECT_EQ(keysOf(&Log::Showoff), "10/3 Now Level CharacterIdx CharacterLevel ReceiveUserID");
    EXPECT_EQ(keysOf(&Log::gamble), "101/101 no play_no play_date black_userno black_id black_rank white_userno "
                                    "white_id white_rank bet_money result1 commision ins_date");
    EXPECT_EQ(keysOf(&Log::bet_game_info), "102/102 no");
    EXPECT_EQ(keysOf(&Log::SendInviteEvent), "105/1 Level OS");
    EXPECT_EQ(keysOf(&Log::SendInviteReward), "105/2 ins_date UserCount");

    Z4String items = "before";
    Log::ConvertLogCommaCnt(nullptr, &items);
    EXPECT_EQ(items, "before");
    const std::map<int, int> counts{{7, 2}, {3, 1}};
    Log::ConvertLogCommaCnt(&counts, &items);
    EXPECT_EQ(items, "3-1,7-2");
    const std::map<int, std::pair<int, int>> values{{5, {1, 2}}, {9, {3, 4}}};
    Log::ConvertLogCommaCntValue(&values, &items);
    EXPECT_EQ(items, "5-1-2,9-3-4");
}

TEST_F(Player, OldResultsFallOutOfTheTwentyThatMoveARank) {
    const auto needs = [](int rank, int games, int wins) {
        USERINFO_C user{};
        user.rank = rank;
        user.recentGames = games;
        user.recentWins = wins;
        GetPlayerMgr()->SetUserInfo(user);
        const CUserRecentGameResultInfo& recent = GetPlayerMgr()->GetRecentGameResults();
        return std::pair(recent.winsToRankUp, recent.lossesToRankDown);
    };
    EXPECT_EQ(needs(20, 0, 0), std::pair(9, 10));
    EXPECT_EQ(needs(45, 0xFFFFF, 0xFFFFE), std::pair(0, 12));
    EXPECT_EQ(needs(45, 0xFFFFF, 0x7FFFF), std::pair(0, 13));
    EXPECT_EQ(needs(20, 0x3FF, 0x1F), std::pair(4, 5));
}

TEST(WaitState, OnlyTheEndOfItsOwnWaitEndsIt) {
    WaitStateInfo wait;
    wait.BeginState(kWaitForAnswer);
    wait.EndState(kWaitNone);
    EXPECT_EQ(std::pair(wait.state, wait.limit), std::pair(kWaitForAnswer, 10'000.0f));
    wait.EndState(kWaitForAnswer);
    EXPECT_EQ(wait.state, kWaitNone);
}

} // namespace
