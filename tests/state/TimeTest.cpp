#include "SingletonPack.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/storage/UserDefault.h"
#include "platform_common/RecordReader.h"
#include "platform_common/money/ZurivPremium.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "state/UserMyosuDayInfo.h"
#include "tests/support/Stage.h"

#include <gtest/gtest.h>

using mirel2d::Clock;
using mirel2d::UserDefault;

namespace {

constexpr tagSYSTEMTIME kNewYearsEve{2024, 12, 2, 31, 14, 0, 0, 0};
constexpr int64_t kNewYearsEveSecond = 1'735'653'600;

/// Every test gives the same results on devices in three zones.
class TimeTest : public testing::TestWithParam<const char*> {
protected:
    Stage stage{{.launchGame = false, .timeZone = GetParam()}};
    void TearDown() override { SingletonPack::purgeSharedClass(); }
};
INSTANTIATE_TEST_SUITE_P(Zones, TimeTest, testing::Values("UTC0", "KST-9", "PST8PDT,M3.2.0,M11.1.0"));

TEST_P(TimeTest, CalendarFieldsAreThoseOfTheGamesZone) {
    const tagSYSTEMTIME evening{2024, 12, 2, 31, 20, 0, 0, 0};
    tagSYSTEMTIME moved;
    PCTime::UTCToLocalTime(moved, evening);
    EXPECT_EQ(recordBytes(moved), recordBytes(tagSYSTEMTIME{2025, 1, 3, 1, 5, 0, 0, 0}));
    PCTime::LocalToUTCTime(moved, moved);
    EXPECT_EQ(recordBytes(moved), recordBytes(evening));

    EXPECT_EQ(PCTime(2037, 12, 31, 23, 59, 59).GetTime(), ZurivPremium::kFreeGiftEndDate);
    EXPECT_EQ(PCTime(tagSYSTEMTIME{1899, 1, 0, 1, 0, 0, 0, 0}).GetTime(), 0);
    EXPECT_FALSE(PCTime(INT64_MAX).GetSystemTimePT(&moved));
    EXPECT_EQ(PCTime(INT64_MIN) - PCTime(5), INT64_MIN);
    PCTime time;
    EXPECT_EQ(time.UpdateTime(2037, 12, 31, 23, 59, 59), ZurivPremium::kFreeGiftEndDate);
    EXPECT_EQ(time.GetTime(), ZurivPremium::kFreeGiftEndDate);
    time.UpdateTime(5);
    EXPECT_EQ(time.GetTime(), 5);
    EXPECT_TRUE(PCTime::IsValidTime(evening));
    EXPECT_TRUE(PCTime::IsValidTime(2024, 2, 31, 0, 0, 0));
    EXPECT_FALSE(PCTime::IsValidTime(2024, 2, 31, 24, 0, 0));
    EXPECT_FALSE(PCTime::IsValidTime(1969, 12, 31, 23, 59, 59));
    const auto parts = [](PCTimeSpan span) {
        return std::tuple(span.GetDays(), span.GetHour(), span.GetMin(), span.GetSec());
    };
    EXPECT_EQ(parts(PCTimeSpan(90061)), std::tuple(1, 1, 1, 1));
    EXPECT_EQ(parts(PCTimeSpan(-90)), std::tuple(0, 0, -1, -30));
}

TEST_P(TimeTest, DaysAndSeasonsChangeAtTheGamesMidnight) {
    const int64_t lastSecond = PCTime(2025, 2, 28, 23, 59, 59).GetTime();
    const UTCTime earlier = UTCTime::of(lastSecond - 23 * 3600), last = UTCTime::of(lastSecond),
                  midnight = UTCTime::of(lastSecond + 1);
    EXPECT_TRUE(PCTimeUtil::CheckOverDayKor(last, midnight));
    EXPECT_FALSE(PCTimeUtil::CheckOverDayKor(earlier, last));
    EXPECT_FALSE(PCTimeUtil::CheckOverDayKor(midnight, last));

    Clock::set(lastSecond);
    EXPECT_EQ(GetSeasonKey(2024, 0), 202502);
    Clock::advance(1);
    EXPECT_EQ(GetSeasonKeyByEnum(kPreviousMonth), 202502);
    EXPECT_EQ(GetSeasonKeyByEnum(eCheckMonth{3}), 202412);
    EXPECT_EQ(GetSeasonKeyByEnum(eCheckMonth{15}), 202503);
}

TEST_P(TimeTest, TheClientFollowsTheServersClockAndMailExpiresByIt) {
    ClientTime* time = GetClientTime();
    EXPECT_FALSE(time->IsValid());
    EXPECT_EQ(time->GetLocalTime(), PCTime(2000, 1, 1, 10, 1, 0));
    time->Initialize(kNewYearsEve);
    Clock::advance(90 * 60);
    EXPECT_EQ(time->GetLocalTime().GetTime(), kNewYearsEveSecond + 90 * 60);
    EXPECT_EQ(std::pair(time->GetElapsedHour(), time->GetElapsedMinute()), std::pair(1L, 90L));

    MAIL_DATA& mail = GetPlayerMgr()->mails.emplace_back();
    EXPECT_TRUE(GetPlayerMgr()->HasMailList());
    mail.expire_date = {2024, 12, 2, 31, 15, 30, 1, 0};
    EXPECT_TRUE(GetPlayerMgr()->HasMailList());
    Clock::advance(1);
    EXPECT_FALSE(GetPlayerMgr()->HasMailList());
}

TEST_P(TimeTest, TheDailyProblemsMoveOnEachDayAndSurviveARestart) {
    ASSERT_TRUE(Spec()->LoadSpec());
    const auto restarted = [] {
        UserDefault::destroyInstance();
        UserMyosuDayInfo day;
        day.LoadUserMyosuDayInfo();
        day.UpdateMyosuDaySequence();
        return day;
    };
    const auto sequence = [] { return UserDefault::getInstance()->getInteger("myosu_day_sequence", -1); };
    GetClientTime()->Initialize(kNewYearsEve);
    UserDefault::getInstance()->setInteger("myosu_day_sequence", -7);
    UserMyosuDayInfo day = restarted();
    EXPECT_GE(sequence(), 0);
    for (const int slot : {-1, 32, 4}) {
        day.SetCurrentPlay(slot);
        day.SuccessCurrentPlay();
    }
    EXPECT_EQ(UserDefault::getInstance()->getInteger("myosu_day_clear_bit_flag"), 1 << 4);

    UserDefault::getInstance()->setInteger("myosu_day_sequence", 1'048'575);
    Clock::advance(3599);
    EXPECT_TRUE(restarted().CheckClearStage(4));
    Clock::advance(1);
    day = restarted();
    EXPECT_FALSE(day.CheckClearStage(4));
    EXPECT_EQ(sequence(), 0);

    int group1, number1, group2, number2;
    ASSERT_TRUE(day.GetMyosuDayInfo(1, group1, number1, group2, number2));
    EXPECT_EQ(std::tuple(group1, number1, group2, number2), std::tuple(101, 0, 101, 1));
    EXPECT_FALSE(day.GetMyosuDayInfo(3, group1, number1, group2, number2));
    EXPECT_EQ(group1, -1);
}

} // namespace
