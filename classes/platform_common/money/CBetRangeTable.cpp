/*
 * Derives stake grades and their steps from one constant table. Choosing a grade scans the table
 * by money, while the other functions ask the shared instance for the grade's array, which is
 * built on first use and then kept. Both sides apply the same offset for grades without a zero
 * step, so a grade chosen here can be looked up again later.
 */
#include "platform_common/money/CBetRangeTable.h"

#include "platform_common/ElementAt.h"

#include <algorithm>

namespace {

constexpr int kNoZeroStepOffset = 50;
constexpr int kFirstOfSecondFamily = 201;

struct StakeGrade {
    int grade;
    int64_t leastMoney;
    int defaultIndex; ///< counting the zero step
    int steps[5];     ///< in ten thousands, up to the first 0
};

// Within a family the rows must rise by money, since the last row that fits wins. The INT64_MIN
// rows give even a negative amount a grade.
constexpr StakeGrade kStakeGrades[] = {
    {1, INT64_MIN, 0, {}},
    {2, 50'000, 1, {5}},
    {3, 100'000, 1, {10}},
    {4, 200'000, 2, {10, 20}},
    {5, 500'000, 3, {10, 20, 50}},
    {6, 1'000'000, 3, {20, 50, 100}},
    {7, 2'000'000, 3, {50, 100, 200}},
    {8, 5'000'000, 4, {50, 100, 200, 500}},
    {9, 10'000'000, 4, {100, 200, 500, 1000}},
    {10, 20'000'000, 4, {200, 500, 1000, 2000}},
    {11, 50'000'000, 4, {500, 1000, 2000, 5000}},
    {12, 100'000'000, 4, {1000, 2000, 5000, 10000}},
    {201, INT64_MIN, 0, {}},
    {202, 50'000, 1, {5}},
    {203, 100'000, 2, {5, 10}},
    {204, 200'000, 3, {5, 10, 20, 30}},
    {205, 500'000, 4, {5, 10, 20, 50}},
    {206, 1'000'000, 5, {5, 10, 20, 50, 100}},
};

} // namespace

CBetRangeArray::CBetRangeArray(int grade) {
    const StakeGrade* row = std::ranges::find_if(kStakeGrades, [&](const StakeGrade& known) {
        return grade == known.grade || grade == known.grade + kNoZeroStepOffset;
    });
    const bool known = row != std::end(kStakeGrades);
    // An unknown grade still gets one step of no stake, so its default index 0 is valid.
    const bool hasZeroStep = !known || grade == row->grade;
    if (hasZeroStep)
        Add(0);
    if (!known)
        return;
    for (const int step : row->steps) {
        if (step != 0)
            Add(step);
    }
    // Without the zero step each stake moves down one place: grade 5 offers 500,000 at index 3,
    // grade 55 at index 2. The lower bound keeps grade 51, which has no steps, at 0.
    defaultIndex = hasZeroStep ? row->defaultIndex : std::max(row->defaultIndex - 1, 0);
}

CBetRangeTable* CBetRangeTable::GetInstance() {
    static CBetRangeTable table;
    return &table;
}

int GetBetRangeTableIndex(int64_t money, int64_t limit, bool noZeroStep, bool secondFamily) {
    const int64_t deciding = secondFamily ? money : std::min(money, limit);
    int grade = 0;
    for (const StakeGrade& row : kStakeGrades) {
        // Money of 700,000 with a limit of 300,000 is decided by 300,000 and ends at grade 4, or
        // 54 without the zero step.
        if ((row.grade >= kFirstOfSecondFamily) == secondFamily && deciding >= row.leastMoney)
            grade = row.grade;
    }
    return noZeroStep ? grade + kNoZeroStepOffset : grade;
}

int64_t GetMoneyFromBetRangeTable(int grade, int index) {
    return valueAt(CBetRangeTable::GetInstance()->GetArray(grade).stakes, index);
}

int GetArraySizeFromBetRangeTable(int grade) {
    return static_cast<int>(CBetRangeTable::GetInstance()->GetArray(grade).stakes.size());
}

int GetDefaultIdxFromBetRangeTable(int grade) {
    return CBetRangeTable::GetInstance()->GetArray(grade).defaultIndex;
}
