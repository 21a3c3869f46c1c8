/*
 * Maps a premium code to its record in one shared table.
 */
#include "state/ZurivPremium.h"

CPremiumData* CPremiumData::GetInstance() {
    static CPremiumData table;
    return &table;
}

const PremiumInfo* ZurivPremium::GetPremiumInfoPtr(std::uint16_t code, std::uint8_t flag) {
    // Codes 5 and 6 share record 6, codes 7 and 8 record 7. The flag counts only for codes outside
    // 1 to 8.
    constexpr std::array<std::size_t, 8> kRecordOfCode{2, 3, 4, 5, 6, 6, 7, 7};
    const std::size_t withoutCode = flag == 1 ? 1 : 0;
    const bool known = code >= 1 && code <= kRecordOfCode.size();
    return CPremiumData::GetInstance()->GetPremiumData(known ? kRecordOfCode[code - 1] : withoutCode);
}
