#include "cUtil.h"
#include "text/cStringTable.h"

#include <algorithm>

namespace {

std::string signOf(std::int64_t value) {
    return value < 0 ? "-" : "";
}

std::string digitsOf(std::int64_t value) {
    return std::to_string(value).substr(signOf(value).size());
}

std::string paddedDigitsOf(std::int64_t value, int minimumDigits, const std::string& pad) {
    std::string digits = digitsOf(value);
    for (auto count = std::ssize(digits); count < minimumDigits; ++count)
        digits.insert(0, pad);
    return digits;
}

/// Groups count from 1, the ones.
constexpr std::size_t kFirstGroupWithUnit = 2;

std::string unitOfGroup(std::size_t group, bool latin) {
    struct Unit {
        const char* latin;
        const char* textId;
    };
    constexpr Unit kUnits[] = {{"K", "IDSM_TENTHOUSAND"}, {"M", "IDSM_HUNDREDMILLION"}, {"B", "IDSM_TRILLION"}};
    if (group < kFirstGroupWithUnit || group >= kFirstGroupWithUnit + std::size(kUnits))
        return {};
    const Unit& unit = kUnits[group - kFirstGroupWithUnit];
    return latin ? unit.latin : cStringTable::sharedClass()->getText(unit.textId);
}

} // namespace

std::string cUtil::NumToString(std::int64_t value, int minimumDigits, const Z4String& pad) {
    return signOf(value) + paddedDigitsOf(value, minimumDigits, pad);
}

std::string cUtil::NumToMoney(std::int64_t value, int minimumDigits, const Z4String& pad) {
    constexpr int kGroupDigits = 3;
    std::string digits = paddedDigitsOf(value, minimumDigits, pad);
    for (auto position = std::ssize(digits) - kGroupDigits; position > 0; position -= kGroupDigits)
        digits.insert(position, ",");
    return signOf(value) + digits;
}

std::string cUtil::NumToKorAccountMoney(std::int64_t value, int digits, bool latinUnits) {
    if (!latinUnits && unitOfGroup(kFirstGroupWithUnit, false).empty())
        return NumToMoney(value);
    constexpr int kGroupDigits = 4;
    const std::string all = digitsOf(value);
    const std::size_t groups = (all.size() + kGroupDigits - 1) / kGroupDigits;
    const std::size_t topLength = all.size() - (groups - 1) * kGroupDigits;

    std::string text = signOf(value) + all.substr(0, topLength) + unitOfGroup(groups, latinUnits);
    const std::string next = all.substr(topLength, std::clamp(digits, 0, kGroupDigits));
    if (next.find_first_not_of('0') != next.npos)
        text += next + unitOfGroup(groups - 1, latinUnits);
    return text;
}
