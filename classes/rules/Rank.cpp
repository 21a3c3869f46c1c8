/*
 * Converts ranks between text such as "3d*" and a single integer scale, on which an odd amateur
 * rank carries a star. Text too short for a number and a unit gives 0, which ItoStrRank refuses
 * along with negative ranks.
 */
#include "rules/Rank.h"

#include "LeadingNumber.h"
#include "TextFormat.h"

#include <algorithm>

namespace {

/// Keeps the arithmetic in range whatever a record says.
constexpr int kLargestGrade = 1'000'000;

} // namespace

int StrtoIRank(Utf8View text) {
    std::string_view rank = text;
    const bool hasStar = rank.ends_with('*');
    // The flag counts as 0 or 1, here as characters to drop and below as the step added to the
    // rank.
    rank.remove_suffix(hasStar);
    if (rank.size() < 2)
        return 0;

    const int grade = std::clamp(leadingInt(rank.substr(0, rank.size() - 1)), -kLargestGrade, kLargestGrade);
    const char unit = rank.back();
    if (unit == 'p' || unit == 'P')
        return kProfessionalBase + grade;
    if (unit == 'd' || unit == 'D')
        return rankOfDan(grade) + hasStar;
    return rankOfKyu(grade) + hasStar;
}

bool ItoStrRank(int rank, char* out, int size) {
    if (rank <= 0 || !out)
        return false;
    std::fill_n(out, size, '\0');
    const char* star = rank % 2 ? "*" : "";
    if (rank > kProfessionalBase)
        format_message(out, size, "%dp", rank - kProfessionalBase);
    else if (rank >= kFirstDanRank)
        format_message(out, size, "%dd%s", danOfRank(rank), star);
    else
        format_message(out, size, "%dk%s", kyuOfRank(rank), star);
    return true;
}
