#pragma once

#include "mirel2d/base/Ref.h"
#include "state/MobileItemSpec.h"

#include <array>
#include <map>
#include <string>
#include <vector>

// Members that end in "Id" and hold a text are ids of the string table.

/// A problem.
struct MyosuInfo {
    int groupId = 0;
    int number = 0;
    std::string numberId, titleId;
    std::string info1Id; ///< also its name in the list
    std::string info2Id, sgfFile;
};

/// A group of problems, in the order of play.
struct MyosuListInfo {
    int id = 0;
    bool shown = false;
    std::string nameId, descriptionId, iconFile, iconScene;
    std::vector<MyosuInfo> problems;
};

/// A lesson.
struct StudyInfo {
    int courseId = 0;
    int number = 0;
    int colour = 0; ///< the learner's; 0: each tap plays the next move
    std::string numberId, nameId, sgfFile;
};

/// A course.
struct StudyListInfo {
    int id = 0;
    bool shown = false;
    int price = 0; ///< in diamonds
    std::string nameId, descriptionId, iconFile, iconScene;
    std::vector<StudyInfo> lessons;
};

/// A premium offer.
struct ShopPremiumInfo {
    int id = 0;
    int kind = 0;               ///< 1 silver, 2 gold
    std::array<int, 2> shopIds; ///< what its two buttons buy
    std::string rowScene, iconFile, iconScene;
    std::array<std::string, 5> descriptionIds;
};

/// What the patch information says about a maintenance.
struct CheckTimeNotice {
    std::string time, message;
};

/// The static data files, read once patching is over. Reached through Spec(). A look-up gives null for what is
/// missing, and its result lasts until the next load.
class SpecMgr : public mirel2d::Ref {
public:
    /// Reads the string table again and then the files. False at the first that cannot be read, with the earlier
    /// ones loaded; the catalogues of problems, courses and premium offers may be missing.
    bool LoadSpec();
    void Clear();
    /// Problems and courses. One whose group or course is not listed is logged and dropped.
    bool MyosuLoad();
    void MyosuClear();
    bool ShopPremiumLoad();
    void ShopPremiumClear() { m_premiumOffers.clear(); }

    const MobileItemSpec& itemSpec() const { return m_itemSpec; }
    const std::map<int, ShopPremiumInfo>& premiumOffers() const { return m_premiumOffers; }

    const std::vector<ZURIVBOARD_DATA>& boards() const { return m_boards; }
    const ZURIVBOARD_DATA* FindBoardSpec(int itemCode) const;
    const std::vector<ZURIVBETITEM_DATA>& betItems() const { return m_betItems; }
    /// -1 for an item that is no betting item.
    int GetShopIDFromBetSpec(int itemCode) const;

    /// The ladders of the rankings, for findRewardStep.
    const std::vector<NINE_MONTH_REWARD_DATA>& nineRankRewards() const { return m_nineRankRewards; }
    const std::vector<GoldRankRewardData>& goldRankRewards() const { return m_goldRankRewards; }
    const std::vector<BettingWinnerRewardData>& bettingWinnerRewards() const { return m_bettingWinnerRewards; }
    const std::vector<OptionData>& options() const { return m_options; }

    const std::map<int, MyosuListInfo>& myosuGroups() const { return m_myosuGroups; }
    const MyosuListInfo* GetMyosuListSpec(int group) const { return findInfo(m_myosuGroups, group); }
    const MyosuInfo* GetMyosuInfo(int group, int index) const;
    const std::map<int, StudyListInfo>& courses() const { return m_courses; }
    const StudyListInfo* GetStudyListSpec(int course) const { return findInfo(m_courses, course); }
    const StudyInfo* GetStudyInfo(int course, int index) const;

    CheckTimeNotice checkTimeNotice;

private:
    bool LoadProblems();
    bool LoadCourses();

    std::vector<ZURIVBOARD_DATA> m_boards;
    std::vector<ZURIVBETITEM_DATA> m_betItems;
    std::vector<NINE_MONTH_REWARD_DATA> m_nineRankRewards;
    std::vector<GoldRankRewardData> m_goldRankRewards;
    std::vector<BettingWinnerRewardData> m_bettingWinnerRewards;
    std::vector<OptionData> m_options;
    MobileItemSpec m_itemSpec;
    std::map<int, MyosuListInfo> m_myosuGroups;
    std::map<int, StudyListInfo> m_courses;
    std::map<int, ShopPremiumInfo> m_premiumOffers;
};
