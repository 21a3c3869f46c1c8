// The arithmetic of the rankings, and answers that the practice server never gives.

#include "CommProtoMSG.pb.h"
#include "facade/GameSystemMgr.h"
#include "ranking/monthly/RankingPopup.h"
#include "ranking/monthly/RankingRows.h"
#include "tests/support/StagedLobby.h"

#include <gmock/gmock.h>

namespace {

constexpr int kStageSeason = 202506;

GoldRankRecord goldEntry(int64_t gain, int64_t start) {
    return {{}, {}, kStageSeason, gain, 0, start};
}

} // namespace

TEST(RankingData, MonthsPlacesAndPayouts) {
    // The month given is the latest one, so a step forward fails. Two steps back are allowed and a
    // third is not; the key is year times 100 plus month, here 202311.
    RankingMonth month{2024, 1};
    EXPECT_FALSE(month.step(+1));
    EXPECT_TRUE(month.step(-1) && month.step(-1));
    EXPECT_FALSE(month.step(-1));
    EXPECT_EQ(month.seasonKey(), 202311);
    month = {2023, 12};
    month.countFrom(2024, 1);
    EXPECT_TRUE(month.isPast()) << "its rewards can be collected";

    std::vector gold{goldEntry(400, 99), goldEntry(500, 10), goldEntry(500, 10)};
    // Equal entries share a place and the next one skips: gains of 500, 500 and 400 get places 1,
    // 1 and 3.
    SortGoldRankList(gold);
    EXPECT_EQ(std::tuple(+gold[0].rank, +gold[1].rank, +gold[2].rank, +gold[2].money_off),
              std::tuple(1, 1, 3, 400));

    // One rung: up to 7 percent, paying 10 percent of the gain. A tenth of 1,234,567 is 123,456,
    // cut down to 120,000; place 8 of 100 gets nothing.
    const std::vector<GoldRankRewardData> ladder{{{0, RankBound::kPercent, 7}, 10, 5}};
    EXPECT_EQ(goldRankPayout(ladder, 7, 100, 1'234'567), (RankPayout{120'000, 5}));
    EXPECT_EQ(goldRankPayout(ladder, 8, 100, 1'234'567), RankPayout{});
}

TEST(RankingData, AStatedCountIsBelievedOnlyAsFarAsAFrameCouldHoldIt) {
    const std::string field(200, '\1');
    // A stated 3 is taken as it is and -1 gives nothing, but INT32_MAX gives way to the 2 records
    // made from these 200 bytes.
    for (const auto& [stated, made] : {std::pair{3, 3u}, {1, 1u}, {-1, 0u}, {INT32_MAX, 2u}})
        EXPECT_EQ(readRankRecords<UserRatingGameInfo>(field, stated).size(), made) << stated;
}

TEST(RankingData, ALateAnswerIsNotDrawnOverAnotherTab) {
    StagedLobby lobby;
    GameSystem()->ShowPopup(RankingPopup::createPopup(eRankingTab::Rating), kTagRanking);
    ProtoMSG::RES_SV_USER_GOLD_RANK_LIST late;
    late.set_seasonkey(kStageSeason);
    late.set_rank_count(1);
    late.set_rank_list(recordBytes(goldEntry(0, 0)));
    lobby.hear(late);
    lobby.runFor(0.5, 0.1);
    EXPECT_EQ(lobby.textOf("<text>energy1"), "Rating");
    EXPECT_THAT(lobby.findAll<GoldRankListItem>(), testing::IsEmpty());
    lobby.shot("ranking_empty");
    // The late answer was kept though not drawn: its single row appears once its own tab is
    // chosen.
    lobby.tap("<btn>goldranking");
    EXPECT_THAT(lobby.findAll<GoldRankListItem>(), testing::SizeIs(1));
}
