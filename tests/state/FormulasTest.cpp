// The tables and rules that the client shares with the servers.

#include "community/CommunityManager.h"
#include "platform_common/GFUtil_SV.h"
#include "platform_common/GameTerms.h"
#include "platform_common/PlaySettingInfo.h"
#include "platform_common/RecordReader.h"
#include "platform_common/UserMyosuPlayInfo.h"
#include "platform_common/money/BettingFormulas.h"
#include "platform_common/money/CBetRangeTable.h"
#include "platform_common/money/ClientPaidService.h"
#include "platform_common/money/Dizoz.h"
#include "platform_common/money/SectionBetItem.h"
#include "platform_common/money/ZurivPremium.h"
#include "platform_common/records/CommunityRecords.h"
#include "platform_common/records/RoomRecords.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

/// Checks a function of one number against its cases.
void expectValues(auto function, std::initializer_list<std::pair<int64_t, int64_t>> cases) {
    // Both sides are compared as whole numbers, so a function that returns bool is checked against
    // 0 and 1.
    for (const auto& [argument, expected] : cases)
        EXPECT_EQ(function(argument), expected) << "for " << argument;
}

TEST(Formulas, ClocksComeFromTheListsOfTheirKindOfServer) {
    using namespace PlaySettingInfo;
    // A preset holds positions in lists, not times, and the same position can mean another time
    // for another kind of server. So each index is looked up with the server it came from.
    const auto clockOf = [](ServerType server) {
        const PlayTimeInfo* preset = GetPlayTimeInfoByIndex(server, DefaultPlayTimeInfoIndx(server));
        return std::tuple(GetLimitTimeByIndex(server, preset->limitTimeIndex),
                          GetSecondByIndex(server, preset->secondIndex),
                          GetSecondCountByIndex(server, preset->secondCountIndex));
    };
    EXPECT_EQ(clockOf(kGeneralServer), std::tuple(600, 30, 3));
    EXPECT_EQ(clockOf(kDizozServer), std::tuple(600, 30, 3));
    EXPECT_EQ(clockOf(kSpeedServer), std::tuple(60, 20, 3));
    // Index 7 is the last; indexes outside the list give 0, the same as the valid index 0.
    expectValues([](int index) { return GetLimitTimeByIndex(kGeneralServer, index); },
                 {{-1, 0}, {0, 0}, {7, 3600}, {8, 0}});
    EXPECT_EQ(GetPlayTimeInfoByIndex(kSpeedServer, 1), nullptr);
    // A server kind without a list gives 0 instead of reading past the lists.
    EXPECT_EQ(GetSecondByIndex(ServerType{3}, 0), 0);

    // The text holds one B for each stone from 2 to 9; other counts, such as 1 and 10, give none.
    for (int stones = -1; stones <= 10; ++stones)
        EXPECT_EQ(std::ranges::count(GetHendySgf(stones), 'B'), stones >= 2 && stones <= 9 ? stones : 0);
}

TEST(Formulas, AnEstimateCostsOnlyInARunningGameAndIsDeniedWhereOthersBet) {
    using namespace ClientCommonLogic;
    ROOMINFO room{};
    USERINFO_C user{};
    // The fields change step by step from here and each check builds on the ones before. The game
    // is not running yet, so the estimate is free.
    user.rankFlag = room.bettingRoom = 1;
    room.boardLineIndex = 2;
    EXPECT_EQ(GetStatusCalcPower(room, user, true), kCalcPowerFree);
    room.state = RoomState::Playing;
    EXPECT_EQ(GetStatusCalcPower(room, user, true), kCalcPowerUnavailable);
    // In the same room the last argument alone decides between refusal and a fee.
    EXPECT_EQ(GetStatusCalcPower(room, user, false), kCalcPowerForFee);
    // With this board the bet no longer forbids the estimate, but it still costs.
    room.boardLineIndex = 0;
    EXPECT_EQ(GetStatusCalcPower(room, user, true), kCalcPowerForFee);
    // The room's ban counts when the last argument is true. When it is false the premium shows
    // instead, and lifts the fee.
    room.forbidsEstimates = user.premiumType = 1;
    EXPECT_EQ(GetStatusCalcPower(room, user, true), kCalcPowerUnavailable);
    EXPECT_EQ(GetStatusCalcPower(room, user, false), kCalcPowerFree);
}

TEST(Formulas, RatingLevels) {
    // Level 2 starts at 10000, but level 10 starts as late as 97001. Points below zero count as
    // level 1, and there is no level above 10.
    expectValues(Dizoz::GetLevelByRatingPoint,
                 {{-5, 1}, {0, 1}, {9999, 1}, {10000, 2}, {97000, 9}, {97001, 10}, {250000, 10}});
    // Levels outside 1 to 10 give 0, here and for the money limit.
    expectValues(Dizoz::GetMaxRatingPointByLevel, {{0, 0}, {1, 10000}, {10, 100000}, {11, 0}});
    expectValues(Dizoz::GetLimitMoneyByDizozLevel, {{0, 0}, {1, 200'000}, {10, 500'000'000}, {11, 0}});
    // The second player has 20000 points and the first has that plus the lead. What one gains is
    // what the other loses.
    const auto gainWithLead = [](int lead) {
        int gain = 0, loss = 0;
        Dizoz::GetDizozRatingVariation(gain, loss, 20000 + lead, 20000);
        EXPECT_EQ(loss, -gain);
        return gain;
    };
    // The gain changes in bands: 1499 is the last lead of its band, and a lead of 8000 gains
    // nothing where 7999 still gains 250.
    expectValues(gainWithLead,
                 {{0, 300}, {1499, 300}, {1500, 350}, {-2000, 400}, {-4499, 500}, {7999, 250}, {8000, 0}});
    // Starts from values that are no valid result, so that an output left unset would show.
    int lowest = -1, highest = -1;
    Dizoz::GetLevelMinMaxRatingValue(lowest, highest, 9);
    EXPECT_EQ(std::pair(lowest, highest), std::pair(90000, 97001));
    EXPECT_EQ(Dizoz::GetMaxRatingValue(), 100'000);
}

TEST(Formulas, StakesGrowWithTheMoneyOfThePoorerPlayer) {
    // The first amount stays at 100 million, so the smaller second one decides the grade. One less
    // than a bound still gives the lower grade: 49,999 is grade 1 and 50,000 is grade 2.
    expectValues([](int64_t limit) { return GetBetRangeTableIndex(100'000'000, limit, false, false); },
                 {{-1, 1}, {49'999, 1}, {50'000, 2}, {4'999'999, 7}, {99'999'999, 11}, {100'000'000, 12}});
    // With both flags set the first amount alone counts, or the 0 would put each case into the
    // lowest grade. These grades start at 251.
    expectValues([](int64_t money) { return GetBetRangeTableIndex(money, 0, true, true); },
                 {{49'999, 251}, {199'999, 253}, {1'000'000, 256}});

    // Each row is a grade, its stakes and the index of the stake offered first.
    const std::tuple<int, std::vector<int64_t>, int> grades[] = {
        {1, {0}, 0},
        {51, {}, 0},
        {4, {0, 100'000, 200'000}, 2},
        {54, {100'000, 200'000}, 1},
        {58, {500'000, 1'000'000, 2'000'000, 5'000'000}, 3},
        {204, {0, 50'000, 100'000, 200'000, 300'000}, 3},
        {63, {0}, 0}};
    for (const auto& [grade, stakes, defaultIndex] : grades) {
        std::vector<int64_t> found;
        for (int index = 0; index < GetArraySizeFromBetRangeTable(grade); ++index)
            found.push_back(GetMoneyFromBetRangeTable(grade, index));
        EXPECT_EQ(found, stakes) << grade;
        EXPECT_EQ(GetDefaultIdxFromBetRangeTable(grade), defaultIndex) << grade;
        // The longest list here has five stakes, 0 to 4, so -1 and 5 are outside each of them and
        // both must give 0.
        EXPECT_EQ(GetMoneyFromBetRangeTable(grade, -1) + GetMoneyFromBetRangeTable(grade, 5), 0);
    }
}

TEST(Formulas, BetsOnOtherPlayersGames) {
    S_BET_BASIC_INFO bets{};
    // Sections 0, 1 and 3 hold the same bets and section 2 stays empty. A multiplier of 100 in
    // section 1 then leaves it nothing to add.
    bets.sections[0] = bets.sections[1] = bets.sections[3] = {{}, 300'000, 200'000, 150, 250, {}, 1, 1, {}};
    bets.sections[1].blackMultiplier = 100;
    // Adds up the sections before the given one, which counts from 1. Section 2 has the 10,000 of
    // entry 0 behind it, 4 has no more than that, and 5 also has the 10,000 of entry 3. Numbers
    // past the end give the full sum.
    expectValues([&](int section) { return CalcStepBettingJackpotMoney(&bets, section); },
                 {{1, 0}, {2, 10'000}, {4, 10'000}, {5, 20'000}, {99, 20'000}});
    // The upper bound belongs to the section: move 50 is still in section 1 and move 51 is in
    // section 2. A negative number is in none.
    expectValues(GetSectionByTotalMove, {{-1, 0}, {0, 1}, {50, 1}, {51, 2}, {91, 3}, {150, 4}, {151, 5}});
    // Here moves up to 20 form section 1, and both -1 and 21 give 5.
    expectValues(GetSectionByTotalMoveNineLine, {{-1, 5}, {20, 1}, {21, 5}});
    // Steps run from 0 to 12; outside them the amount is 0.
    expectValues([](int step) { return GetStockBetMoneyWithAdjustTax(1, step, 1); },
                 {{-1, 0}, {0, 880}, {12, 920}, {13, 0}});
    EXPECT_EQ(GetStockBetMoneyWithAdjustTax(2, 1, 10), 9000);
    EXPECT_EQ(std::pair(GetStockBonusMoney(3), GetStockCommission(3)), std::pair(int64_t{60}, int64_t{120}));
    expectValues(IsBroadCastBettingInfoRoom, {{0, false}, {1, true}});

    // Five bits are set but four codes come back, since a bit that stands for no item is passed
    // over.
    EXPECT_THAT(SBItem()->GetItemCodeListFromFlags(512 + 256 + 4 + 2 + 1),
                ElementsAre(1300001, 1300011, 1400001, 10003));
    expectValues([](int code) { return SBItem()->GetFaceValue(code); }, {{10006, 50'000'000}, {1300002, 0}});
    EXPECT_EQ(SBItem()->GetItemCodeByFlag(SBItem()->GetFlagByItemCode(10005)), 10005);
    // Checks both ends of each range and the first number outside them.
    expectValues(IsOnlineItem, {{1100001, false}, {1100002, true}, {1900001, true}, {1900002, false}});
    expectValues(IsMobileItem, {{10000, false}, {10001, true}, {49999, true}, {50000, false}});
    // One number fills all three arguments, the middle one halved: 1 + 64 goes in as 65, 32 and
    // 65.
    expectValues([](int flags) { return CheckProtectItemUseCondition(flags, flags >> 1, flags); },
                 {{0, 1}, {1 + 2, 2}, {1 + 64, 3}, {1 + 32, 0}});
}

TEST(Formulas, PremiumCodesChooseTheirBenefits) {
    // Each record carries its own index in its values, so a limit of 105 tells that record 5 was
    // read.
    std::vector<PremiumInfo> table(10);
    for (int index = 0; index < 10; ++index) {
        table[index].stakeLimit = 100 + index;
        table[index].noteAllowance = 10 + index;
    }
    const std::string bytes = recordBytes(table);
    CPremiumData* benefits = CPremiumData::GetInstance();
    // A record has 118 bytes. Refused are no data, a part of a record, and ten records, one more
    // than fit.
    for (const size_t size : {0, 100, 1180})
        EXPECT_FALSE(benefits->SetData(bytes.substr(0, size)));
    ASSERT_TRUE(benefits->SetData(bytes.substr(0, 1062)));
    // First nine records fill the table, then a single one, number 9, replaces the first place and
    // leaves the rest. From here place 0 holds 109 and places 1 to 8 hold 101 to 108.
    ASSERT_TRUE(benefits->SetData(bytes.substr(118 * 9)));
    // The code is not the place: code 1 reads place 2 and code 4 reads place 5, while codes 6 and
    // 7 read their own. Code 9 is asked for with the flag set and gets place 1.
    expectValues([](int code) { return +ZurivPremium::GetPremiumInfoPtr(code, code == 9)->stakeLimit; },
                 {{0, 109}, {9, 101}, {1, 102}, {4, 105}, {6, 106}, {7, 107}});
    // The money limit differs for code 4, which reads place 4 here and not 5.
    expectValues([](int code) { return ZurivPremium::GetGambleMoneyLimit(code, 7); },
                 {{0, 109}, {1, 102}, {4, 104}, {5, 106}});
    EXPECT_TRUE(benefits->GetData() == bytes.substr(118 * 9) + bytes.substr(118, 118 * 8));
    // Either argument is enough for the benefit.
    for (auto* helps : {ZurivPremium::IsEnterRoomBenefitPremium, ZurivPremium::IsEnterChannelBenefitPremium})
        EXPECT_TRUE(helps(1, 0) && helps(0, 1) && !helps(0, 0));

    USERINFO_S user{};
    ZurivPremium::SetFreeGivePremiumUser(user);
    EXPECT_EQ(+user.premiumCode, 2);
    EXPECT_TRUE(ZurivPremium::IsFreeGivePremiumUser(user));
    // Code 2 reads place 3 of the shared table filled above, whose allowance is 10 + 3 = 13.
    EXPECT_EQ(CommunityManager::AllowSendNoteCount(user), 13);
}

TEST(Formulas, ACommunityErrorIsOfOneKind) {
    std::string kinds;
    // Writes one letter for each code, so a letter's position in the text is its code: buddy
    // errors are 4 to 6 and chatting errors 9 to 15. A dash is a code of no kind.
    for (int code = 0; code < 30; ++code) {
        const eCommunityError error{code};
        kinds += IsBuddyError(error)      ? 'b'
                 : IsChattingError(error) ? 'c'
                 : IsAdminError(error)    ? 'a'
                 : IsNoteError(error)     ? 'n'
                                          : '-';
    }
    EXPECT_EQ(kinds, "----bbb--ccccccc--aaaa--nnnn--");
}

TEST(Formulas, APaidServiceIsFreeExclusiveOrPaid) {
    // Keeps the latest callback, so a case shows both which way the service went and the price it
    // was given.
    struct Calls final : ClientPaidService::CallBackLogic {
        std::string last;
        void CallBack_LackMoney(eNewSubscriptType) override { last = "too poor"; }
        void CallBack_IsPremiumExclusiveService(eNewSubscriptType) override { last = "exclusive"; }
        void CallBack_ServicePayMoney(eNewSubscriptType, int, int, int64_t price) override {
            last = std::to_string(price);
        }
        void SendRequest(eNewSubscriptType, int, int) override { last = "sent"; }
    } calls;
    // The fee for an estimate is 30,000, so exactly that much is enough and one less is not. The
    // exclusive service refuses a rich user without premium and goes straight to the request for a
    // premium user with no money.
    const std::tuple<int64_t, bool, eNewSubscriptType, const char*, bool> cases[] = {
        {30'000, false, kServiceCalcPower, "30000", true},
        {29'999, false, kServiceCalcPower, "too poor", false},
        {100'000, false, kServiceAIGame, "100000", true},
        {100'000, false, kServiceNoabogi, "exclusive", false},
        {0, true, kServiceNoabogi, "sent", true}};
    for (const auto& [money, premium, kind, call, opens] : cases) {
        USERINFO_C user{};
        user.money = money;
        user.premiumType = premium;
        EXPECT_EQ(ClientPaidService(&calls).Open(user, kind, 1, 0), opens);
        EXPECT_EQ(calls.last, call);
    }
}

TEST(Formulas, AnIdsPrefixNamesItsSite) {
    using namespace GFUtil_SV;
    // The prefix counts when it is known and complete: "#ZZ_" and a bare "#GG" stay in the id and
    // give site 1. A null id gives site 1 and an empty text.
    const std::tuple<const char16_t*, int, std::u16string> ids[] = {{u"#GG_abc", 21, u"abc"},
                                                                    {u"#ZZ_abc", 1, u"#ZZ_abc"},
                                                                    {u"$abc", 7, u"$abc"},
                                                                    {u"#GG", 1, u"#GG"},
                                                                    {nullptr, 1, u""}};
    for (const auto& [id, site, shown] : ids) {
        EXPECT_EQ(GetSiteNoFromID(id, 21), site);
        // With 30 as the second argument the id makes no difference.
        EXPECT_EQ(GetSiteNoFromID(id, 30), 30);
        EXPECT_TRUE(RemoveSitePrefix(id) == shown);
    }
    // Called without a second argument, this form gives 1 for the "$" id, where the check above
    // gives 7.
    EXPECT_EQ(GetUTF8SiteNoFromID("$abc"), 1);
    EXPECT_EQ(RemoveUTF8SitePrefix("#QQ_abc"), "abc");
    // Exactly enough for the 4 characters of the prefix, 5 of the id and the closing zero.
    char id[10];
    EXPECT_TRUE(AddUTF8SitePrefix(23, "abcde", id));
    EXPECT_STREQ(id, "#AP_abcde");
    // One more character does not fit, and site 5 has no prefix. The first call returns false, so
    // the second runs too, and the buffer is left empty.
    EXPECT_FALSE(AddUTF8SitePrefix(23, "abcdef", id) || AddUTF8SitePrefix(5, "a", id));
    EXPECT_STREQ(id, "");

    // Each row is a site, its type, platform, system, channel code and channel key. Null and -1
    // mean that the site has none; the key and the code are independent, as site 23 has a key but
    // no code.
    const std::tuple<int, int, int, const char*, int, const char*> sites[] = {
        {0, 0, -1, nullptr, -1, nullptr},      {5, 0, -1, nullptr, -1, nullptr},
        {7, 1, 0, nullptr, -1, nullptr},       {9, 0, -1, nullptr, -1, nullptr},
        {20, 20, 1, "android", 15, "kwPCKey"}, {21, 21, 1, "android", 5, "vpnwicUat"},
        {22, 0, 1, nullptr, -1, nullptr},      {23, 23, 2, "ios", -1, "xcupWgwbkaYdz"},
        {30, 1, -1, nullptr, -1, nullptr}};
    for (const auto& [site, type, platform, system, channel, channelKey] : sites) {
        EXPECT_EQ(std::tuple(GetSiteType(site), SNOtoPlatformType(site), SNOtoChannelCode(site)),
                  std::tuple(type, platform, channel))
            << site;
        EXPECT_STREQ(SNOtoOSString(site), system) << site;
        EXPECT_STREQ(SNOtoChannelCodeString(site), channelKey) << site;
    }
    // Two entries far apart, the second of them the last, show that the order of the list is kept.
    const auto nations = GetLiveRoomNationVtr(kLiveRoomNations);
    ASSERT_EQ(nations.size(), 22u);
    EXPECT_TRUE(nations[12] == u"오스트레일리아" && nations[21] == u"벨기에");
    EXPECT_TRUE(GetLiveRoomNationVtr(eNationCodeType{1}).empty());

    EXPECT_TRUE(std::u16string(GetSiteName(21)) == u"GG");
    EXPECT_STREQ(GetUTF8SiteName(23), "AP");
    EXPECT_FALSE(GetSiteName(5) || GetUTF8SiteName(0));
    // Sites 20 to 23 allow one room, their neighbours on both sides 4.
    expectValues([](int site) { return GetMaxJoinRoomBySNO(site, false); }, {{19, 4}, {20, 1}, {23, 1}, {24, 4}});
    EXPECT_EQ(GetMaxJoinRoomBySNO(1, true), 6);

    // A level starts at its bound, and the largest possible amount must still give a level.
    expectValues(GetUserLevel, {{49'999, 0}, {50'000, 1}, {9'999'999'999, 10}, {INT64_MAX, 11}});
}

TEST(Formulas, StagesAreSolvedInOrderWithThreeFreeAttemptsADay) {
    // The second time is exactly one day later, enough to renew the free attempts.
    constexpr UTCTime kNow{1'749'956'400}, kNextDay{kNow.value + kSecondsPerDay};
    UserMyosuPlayInfo progress;
    // With no progress yet, the first stage is open and the next is closed.
    EXPECT_TRUE(progress.CheckPlayable(5, 0));
    EXPECT_FALSE(progress.CheckPlayable(5, 1));
    EXPECT_EQ(progress.SetClearStage(5, 0, kNow), UserMyosuPlayInfo::kCleared);
    // Clearing a stage again is told apart from clearing it first and moves nothing forward;
    // skipping ahead is refused.
    EXPECT_EQ(progress.SetClearStage(5, 0, kNow), UserMyosuPlayInfo::kClearedBefore);
    EXPECT_EQ(progress.SetClearStage(5, 2, kNow), UserMyosuPlayInfo::kNotTheNextStage);
    expectValues([&](int stage) { return progress.CheckPlayable(5, stage); }, {{0, true}, {1, true}, {2, false}});

    for (int use = 0; use < 5; ++use) {
        // Asked before each use: uses 0, 1 and 2 are free, and from the third on the answer is to
        // pay.
        EXPECT_EQ(progress.CheckPayMoney(5, 1, kNow), use >= 3);
        progress.UseService(5, kNow);
    }
    // The count stops at 3 although the service was used five times.
    EXPECT_EQ(+progress.GetGroupInfo(5).useCount, 3);
    // A stage that was already cleared stays free even when the day's attempts are used up.
    EXPECT_FALSE(progress.CheckPayMoney(5, 0, kNow));
    EXPECT_FALSE(progress.CheckPayMoney(5, 1, kNextDay));

    UserMyosuStudyBuyInfo courses;
    // Two bytes are left after the one whole record, too few for another, and are dropped.
    courses.SetMyosuStudyBuyInfoStream(recordBytes(7) + "xy");
    EXPECT_THAT(courses.GetMyosuStudyBuyInfoStream(), ElementsAre(7));
}

} // namespace
