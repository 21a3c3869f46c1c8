/*
 * Checks the packaged tables and sounds that the game loads at run time. The table tests write
 * changed files into a temporary folder set as the download cache, where the loader finds them
 * ahead of the packaged ones, and then load again. Records are written as raw bytes, so a file is
 * valid when it holds whole records. The sound tests measure the samples and then play each id
 * through the sound manager with a silent driver.
 */
#include "mirel2d/audio/AudioEngine.h"
#include "state/PlayerMgr.h"
#include "state/SoundMgr.h"
#include "state/SpecMgr.h"
#include "tests/support/LogCapture.h"
#include "tests/support/TempDir.h"
#include "z4/file/Z4FileUtils.h"

#include <gmock/gmock.h>

#include <cmath>
#include <filesystem>

namespace fs = std::filesystem;
using testing::ElementsAre;

namespace {

/// The packaged files with that ending, by their names for the game.
std::vector<std::string> packaged(const char* folder, const std::string& ending) {
    // The folder of settings.ini is the root, and names relative to it are what the loader
    // expects.
    const fs::path root = fs::path(Z4FileUtils::FindFileBySearchPath("settings.ini")).parent_path();
    std::vector<std::string> files;
    for (const auto& entry : fs::recursive_directory_iterator(root / folder)) {
        if (entry.is_regular_file() && entry.path().string().ends_with(ending))
            files.push_back(entry.path().lexically_relative(root));
    }
    return files;
}

class DataFilesTest : public testing::Test {
protected:
    // The folder already exists here, since members are built before the body runs.
    DataFilesTest() { Z4FileUtils::SetDownloadedCachePath(patched.path()); }

    template <class Record>
    void patch(const std::vector<Record>& records) {
        // The record type names its own file, so a patch replaces that whole table.
        patched.write(Record::kFile, recordBytes(records));
    }

    TempDir patched;
    mirel2d::RefPtr<SpecMgr> spec = mirel2d::makeRef<SpecMgr>();
};

TEST_F(DataFilesTest, ThePackagedTablesGiveEveryScreenItsContent) {
    ASSERT_TRUE(spec->LoadSpec());
    ASSERT_EQ(spec->boards().size(), 3u);
    EXPECT_FALSE(spec->boards()[0].paid);
    EXPECT_EQ(spec->FindBoardSpec(spec->boards()[2].itemCode), &spec->boards()[2]);
    const MobileItemSpec& goods = spec->itemSpec();
    EXPECT_EQ(goods.GetItemMobileInfo(kAIGameItemCode)->kind, kItemTimed);
    // Follows the bet item to its shop offer, on to the offer's reward, and back to the item in
    // it.
    EXPECT_EQ(goods.GetRewardInfo(goods.GetShopInfo(spec->GetShopIDFromBetSpec(10003))->rewardId)->items[0].itemId,
              10003);
    EXPECT_EQ(spec->GetShopIDFromBetSpec(1), -1);
    EXPECT_GT(goods.CountInReward(findRewardStep(spec->nineRankRewards(), 1, 1)->rewardId, kItemGold), 0);
    EXPECT_FALSE(spec->premiumOffers().empty() || spec->courses().empty());
    EXPECT_TRUE(spec->GetMyosuInfo(201, 1));
    // Stages before the first and past the last give null, as does an unknown course.
    EXPECT_FALSE(spec->GetMyosuInfo(201, -1) || spec->GetMyosuInfo(201, 9999) || spec->GetStudyInfo(-1, 0));
}

TEST_F(DataFilesTest, EachIsRefusedWhenCutInsideARecordAndHarmlessWhenChanged) {
    std::vector<std::string> files = packaged("data_client", ".dat");
    std::ranges::copy(packaged("data_common", ".dat"), std::back_inserter(files));
    ASSERT_EQ(files.size(), 17u);
    patched.write("data_client/ADD_ALL", "");
    // One record of each keeps the many loads short.
    std::map<std::string, std::string> firstRecords;
    const LogCapture quiet;
    for (const std::string& file : files) {
        const std::string whole = Z4FileUtils::GetFileData(file).value();
        // Grows the file byte by byte until a load logs nothing about it; that size is one record.
        // Each shorter cut must log exactly one line, so one bad file may not make others fail.
        // For a record of 8 bytes, sizes 0 to 7 complain and 8 passes.
        for (size_t size = 0; size <= whole.size() && !firstRecords.contains(file); ++size) {
            patched.write(file, whole.substr(0, size));
            const LogCapture log;
            spec->LoadSpec();
            if (log.count(file) == 0)
                firstRecords[file] = whole.substr(0, size);
            else
                ASSERT_EQ(log.lines().size(), 1u) << file << " cut to " << size;
        }
        // A whole file must be a multiple of the record size just found.
        EXPECT_EQ(whole.size() % firstRecords.at(file).size(), 0u) << file;
        patched.write(file, whole);
        // Files with "list" in their name stay whole; the others shrink to one record for the
        // loads that follow.
        if (file.find("list") == file.npos)
            patched.write(file, firstRecords[file]);
    }
    for (const auto& [file, record] : firstRecords) {
        for (size_t place = 0; place < record.size(); ++place) {
            // Changes a copy, so a single byte of the record differs at a time.
            patched.write(file, std::string(record).replace(place, 1, "\xFF"));
            ASSERT_TRUE(spec->LoadSpec()) << file << " changed at " << place;
        }
    }
}

TEST_F(DataFilesTest, DetailsJoinTheirSharedRecords) {
    ZURIV_REWARD_DATA reward{};
    // Empty entries are skipped and a missing count is 0, so this gives 5 of item 1001 and 0 of
    // item 1002.
    reward.itemIds.set("1001,,1002,");
    reward.counts.set("5");
    patch<ZURIV_REWARD_DATA>({reward});
    std::vector<ZURIV_SHOP_DATA> offers;
    std::vector<ZURIV_SHOP_MOBILE_DATA> details;
    // Ids count up from 0 in this sequence, so id 0 has order 30 and id 3 has order 15.
    for (const int order : {30, 10, 20, 15, 1}) {
        const int id = static_cast<int>(details.size());
        details.emplace_back().id = id;
        details.back().order = order;
        details.back().category.set(order == 15 ? "ITEM_AOSONLY" : "ITEM");
        offers.emplace_back().id = order == 1 ? 0 : id; // the last detail has no offer of its own
        offers.back().code.set("Gold_Pack");
    }
    patch(offers);
    patch(details);
    ASSERT_TRUE(spec->LoadSpec());

    const MobileItemSpec& goods = spec->itemSpec();
    EXPECT_THAT(goods.GetRewardInfo(0)->items, ElementsAre(RewardItem{1001, 5, 0}, RewardItem{1002, 0, 0}));
    MobileItemSpec::Offers listed;
    goods.GetShopItemByCategory("ITEM", listed);
    goods.AddShopItemByCategory("ITEM_AOSONLY", listed);
    // Both categories are merged by order: 10, 15, 20, 30 are ids 1, 3, 2, 0. Id 4 would come
    // first with order 1, but is left out for want of an offer.
    EXPECT_THAT(listed, ElementsAre(goods.GetShopMobileInfo(1), goods.GetShopMobileInfo(3),
                                    goods.GetShopMobileInfo(2), goods.GetShopMobileInfo(0)));
    // The code is matched without regard to case.
    EXPECT_EQ(goods.GetShopInfoByItemCode("gold_pack"), goods.GetShopInfo(0));
    EXPECT_EQ(goods.GetShopIDByItemCode("gold_pack"), -1);

    MobileItemInfo shared;
    ASSERT_TRUE(shared.LoadData());
    EXPECT_TRUE(shared.GetItemInfo(kAIGameItemCode) && shared.GetRewardInfo(0) && shared.GetShopInfo(3));
    // Loading stops at the broken table: items were read before it and stay, while rewards and
    // offers are gone.
    patched.write(ZURIV_REWARD_DATA::kFile, "cut");
    const LogCapture quiet;
    EXPECT_FALSE(shared.LoadData());
    EXPECT_TRUE(shared.GetItemInfo(kAIGameItemCode)) << "what was read before it stays";
    EXPECT_FALSE(shared.GetRewardInfo(0) || shared.GetShopInfo(3));

    // The first step takes the best 10 percent, the second takes ranks up to 100. Rank 10 of 100
    // falls in the first and rank 50 in the second; rank 150 of 200 is 75 percent and past 100, so
    // it gets nothing, and neither does rank 0.
    const std::vector<GoldRankRewardData> ladder{{{0, RankBound::kPercent, 10}, 1, 0}, {{0, 0, 100}, 2, 0}};
    EXPECT_EQ(findRewardStep(ladder, 10, 100), &ladder[0]);
    EXPECT_EQ(findRewardStep(ladder, 50, 100), &ladder[1]);
    EXPECT_FALSE(findRewardStep(ladder, 150, 200) || findRewardStep(ladder, 0, 100));
}

TEST(Sounds, NoneIsSilentClippedOrMuchLouderThanTheRest) {
    const std::vector<std::string> files = packaged("Sound", "");
    EXPECT_EQ(files.size(), 40u);
    for (const std::string& file : files) {
        constexpr size_t kHeader = 44, kMoment = 2048;
        const auto samples = readRecords<int16_t>(Z4FileUtils::GetFileData(file).value().substr(kHeader));
        double loudest = 0, energy = 0, last = 0, rest = 0;
        std::vector<double> heard; // a small speaker gives little below 400 Hz
        for (const int16_t sample : samples) {
            // A simple high-pass filter: it keeps the changes between samples and lets steady or
            // slow parts fade. The exchange stores this sample for the next round and hands back
            // the previous one.
            rest = 0.945 * (rest + sample / 32768.0 - std::exchange(last, sample / 32768.0));
            heard.push_back(rest * rest);
            // Keeps the sum of the latest 2048 values by adding the newest and taking off the one
            // that drops out: with 2049 values that is number 0.
            energy += heard.back() - (heard.size() <= kMoment ? 0 : heard[heard.size() - 1 - kMoment]);
            loudest = std::max(loudest, energy);
        }
        // The root of the mean over the loudest moment, so silence around a short sound does not
        // count against it.
        EXPECT_THAT(std::sqrt(loudest / kMoment), testing::AllOf(testing::Gt(0.05), testing::Lt(0.2))) << file;
        // The signs turn the samples into int, so that negating -32768 does not overflow.
        EXPECT_LT(std::max(+std::ranges::max(samples), -std::ranges::min(samples)), 30000) << file;
    }
}

TEST(Sounds, EveryIdPlaysItsOwnFileUnlessItsSettingIsOff) {
    // Must be set before Init opens the audio device.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    SoundMgr* sounds = SoundMgr::sharedClass();
    sounds->Init();
    const LogCapture log;
    // Plays the ids one at a time and stops each before the next, so the set holds the distinct
    // files that were started.
    const auto heard = [&] {
        std::set<std::string> files;
        for (int id = 0; id < 256; ++id) {
            ZeviPlaySound(id, true);
            for (const std::string& file : mirel2d::AudioEngine::getInstance()->playingEffects())
                files.insert(fs::path(file).filename());
            ZeviStopSound(id);
        }
        return files;
    };
    EXPECT_EQ(heard().size(), 40u);
    // Counted after a single round, as each further round would try id 33 again.
    EXPECT_EQ(log.count("Error Not Exist SE 33"), 1);
    GetPlayerMgr()->settings.sound_effect = false;
    // Switching off effects leaves the files that follow other settings; with moves off as well,
    // one remains.
    EXPECT_EQ(heard().size(), 8u);
    GetPlayerMgr()->settings.sound_move = false;
    EXPECT_THAT(heard(), ElementsAre("zoom.wav"));
    // The forced call plays although effects are switched off.
    EXPECT_GE(sounds->ForcePlaySE(kSoundClick, true), 0);
    sounds->PlaySE("Sound/HI.wav", true);
    EXPECT_EQ(mirel2d::AudioEngine::getInstance()->playingEffects().size(), 2u);
    sounds->StopSE();
    EXPECT_EQ(mirel2d::AudioEngine::getInstance()->playingEffects().size(), 0u);
    SoundMgr::purgeSharedClass();
}

} // namespace
