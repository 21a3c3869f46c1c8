#pragma once

// The stakes that two players can play for. Their money decides a grade, and each grade has a few steps; a rule
// names its stake by grade and step.
//
// Grades 1 to 12 are the ordinary family, 201 to 206 that of the speed and rating servers. All start with a step of
// no stake; the grade plus 50 has the same steps without it.

#include <cstdint>
#include <map>
#include <vector>

struct CBetRangeArray {
    explicit CBetRangeArray(int grade);
    void Add(int64_t tenThousands) { stakes.push_back(tenThousands * 10'000); }

    std::vector<int64_t> stakes;
    int defaultIndex = 0; ///< the step that is offered first
};

class CBetRangeTable {
public:
    static CBetRangeTable* GetInstance();
    const CBetRangeArray& GetArray(int grade) { return m_arrays.try_emplace(grade, grade).first->second; }

private:
    std::map<int, CBetRangeArray> m_arrays;
};

/// The grade: by the smaller of money and limit, or in the second family by the money alone.
int GetBetRangeTableIndex(int64_t money, int64_t limit, bool noZeroStep, bool secondFamily);
/// 0 for a step that the grade does not have.
int64_t GetMoneyFromBetRangeTable(int grade, int index);
int GetArraySizeFromBetRangeTable(int grade);
int GetDefaultIdxFromBetRangeTable(int grade);
