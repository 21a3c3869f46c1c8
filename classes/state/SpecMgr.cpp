/*
 * Reads the static data files into vectors and maps and answers look-ups from them. The flat
 * tables stay as the records that were read, while problems, lessons and premium offers become
 * structs with UTF-8 strings. Problems and lessons hang below their group or course, so the owners
 * have to be in the map first. LoadSpec drops the old data before it reads, so pointers from
 * earlier look-ups end there.
 */
#include "state/SpecMgr.h"

#include "mirel2d/base/Log.h"
#include "platform_common/ElementAt.h"
#include "text/cStringTable.h"

namespace {

template <class Record>
bool reloadDataFile(std::vector<Record>& list) {
    // The old records go before the read, so that a failed one cannot leave them in use.
    list.clear();
    return LoadExcelDataByVector(Record::kFile, list);
}

/// Appends a problem or a lesson to its group or course.
template <class Owner, class Info>
void attachToOwner(std::map<int, Owner>& owners, int id, std::vector<Info> Owner::*list, Info info) {
    // Info is deduced from `list` alone, which lets the callers pass the new element as a braced
    // list. Appending keeps the order of the file, and that is the order in which GetMyosuInfo and
    // GetStudyInfo count their index.
    if (const auto owner = owners.find(id); owner != owners.end())
        (owner->second.*list).push_back(std::move(info));
    else
        mirel2d::log("%s belongs to %d, which is not listed", info.sgfFile.c_str(), id);
}

} // namespace

bool SpecMgr::LoadSpec() {
    Clear();
    cStringTable::sharedClass()->load("data_client/ADD_ALL");
    // The chain stops at the first failure: later files are not read, and the catalogues of
    // problems, courses and premium offers stay empty after the Clear above.
    if (!(reloadDataFile(m_boards) && reloadDataFile(m_betItems) && reloadDataFile(m_nineRankRewards) &&
          reloadDataFile(m_goldRankRewards) && reloadDataFile(m_bettingWinnerRewards) &&
          reloadDataFile(m_options) && m_itemSpec.LoadData()))
        return false;
    MyosuLoad();
    ShopPremiumLoad();
    return true;
}

void SpecMgr::Clear() {
    m_boards.clear();
    m_itemSpec.Clear();
    ShopPremiumClear();
    MyosuClear();
}

bool SpecMgr::MyosuLoad() {
    MyosuClear();
    // If the problems fail, the courses are not tried and remain empty.
    return LoadProblems() && LoadCourses();
}

void SpecMgr::MyosuClear() {
    m_myosuGroups.clear();
    m_courses.clear();
}

bool SpecMgr::LoadProblems() {
    std::vector<MYOSULIST_DATA> groups;
    std::vector<MYOSU_DATA> problems;
    // Without the groups the problems are not read either. The loops below still take whatever
    // arrived, so a failure in the second file leaves the groups listed, though the result is
    // false.
    const bool read = reloadDataFile(groups) && reloadDataFile(problems);
    // Of two groups with the same id the first stays. A group that is not to be shown is listed as
    // well, with its flag, and can be looked up.
    for (const MYOSULIST_DATA& group : groups)
        m_myosuGroups.emplace(int{group.id}, MyosuListInfo{group.id,
                                                           group.shown != 0,
                                                           group.nameId.utf8(),
                                                           group.descriptionId.utf8(),
                                                           group.iconFile.utf8(),
                                                           group.iconScene.utf8(),
                                                           {}});
    // This has to follow the loop over the groups, since attachToOwner drops a problem whose group
    // is not in the map yet.
    for (const MYOSU_DATA& problem : problems)
        attachToOwner(m_myosuGroups, problem.groupId, &MyosuListInfo::problems,
                      {problem.groupId, problem.number, problem.numberId.utf8(), problem.titleId.utf8(),
                       problem.info1Id.utf8(), problem.info2Id.utf8(), problem.sgfFile.utf8()});
    return read;
}

bool SpecMgr::LoadCourses() {
    std::vector<STUDYLIST_DATA> courses;
    std::vector<STUDY_DATA> lessons;
    // Works like LoadProblems: the lessons are read only after the courses, and a partial result
    // is kept.
    const bool read = reloadDataFile(courses) && reloadDataFile(lessons);
    for (const STUDYLIST_DATA& course : courses)
        m_courses.emplace(int{course.id}, StudyListInfo{course.id,
                                                        course.shown != 0,
                                                        course.price,
                                                        course.nameId.utf8(),
                                                        course.descriptionId.utf8(),
                                                        course.iconFile.utf8(),
                                                        course.iconScene.utf8(),
                                                        {}});
    for (const STUDY_DATA& lesson : lessons)
        attachToOwner(m_courses, lesson.courseId, &StudyListInfo::lessons,
                      {lesson.courseId, lesson.number, lesson.colour, lesson.numberId.utf8(), lesson.nameId.utf8(),
                       lesson.sgfFile.utf8()});
    return read;
}

bool SpecMgr::ShopPremiumLoad() {
    ShopPremiumClear();
    std::vector<ZURIV_PREMIUM_SHOP_DATA> records;
    const bool read = reloadDataFile(records);
    for (const ZURIV_PREMIUM_SHOP_DATA& record : records) {
        // A hidden offer is left out altogether, unlike a group or course, which keeps a flag for
        // it.
        if (record.hidden)
            continue;
        ShopPremiumInfo offer{record.id,
                              record.kind,
                              {record.shopIds[0], record.shopIds[1]},
                              record.rowScene.utf8(),
                              record.iconFile.utf8(),
                              record.iconScene.utf8(),
                              {}};
        // transform does not check the room in its target, so a record must not hold more
        // description ids than the five of ShopPremiumInfo.
        std::ranges::transform(record.descriptionIds, offer.descriptionIds.begin(), &FixedUtf8<64>::utf8);
        m_premiumOffers.emplace(offer.id, offer);
    }
    return read;
}

const ZURIVBOARD_DATA* SpecMgr::FindBoardSpec(int itemCode) const {
    const auto found =
        std::ranges::find_if(m_boards, [&](const auto& board) { return board.itemCode == itemCode; });
    // Without a match the index equals the size, 3 for a list of three boards, and the look-up
    // counts on elementAt to give null for that.
    return elementAt(m_boards, found - m_boards.begin());
}

int SpecMgr::GetShopIDFromBetSpec(int itemCode) const {
    const auto found =
        std::ranges::find_if(m_betItems, [&](const auto& item) { return item.itemCode == itemCode; });
    return found == m_betItems.end() ? -1 : found->shopId;
}

const MyosuInfo* SpecMgr::GetMyosuInfo(int group, int index) const {
    // `index` is the place in the group's list, counted from 0, and not the problem's `number`.
    const MyosuListInfo* listed = GetMyosuListSpec(group);
    return listed ? elementAt(listed->problems, index) : nullptr;
}

const StudyInfo* SpecMgr::GetStudyInfo(int course, int index) const {
    const StudyListInfo* listed = GetStudyListSpec(course);
    return listed ? elementAt(listed->lessons, index) : nullptr;
}
