/*
 * Turns a premium code and flag into a row of one shared benefits table, and hands out and
 * recognises gift premiums. SetData overwrites that table in place, so pointers obtained earlier
 * show the new figures.
 */
#include "platform_common/money/ZurivPremium.h"

#include "platform_common/RecordReader.h"

#include <algorithm>

CPremiumData* CPremiumData::GetInstance() {
    static CPremiumData table;
    return &table;
}

CPremiumData::ePremiumDataIdx CPremiumData::IndexOf(int code, int flag) {
    constexpr ePremiumDataIdx kOfCode[] = {kCode1,        kCode2,        kCode3,      kCode4,
                                           kMobileSilver, kMobileSilver, kMobileGold, kMobileGold};
    // The flag counts only for codes outside 1 to 8. Code 6 reads entry 5, the silver row that
    // code 5 also uses.
    if (code >= 1 && code <= std::ssize(kOfCode))
        return kOfCode[code - 1];
    return flag == 1 ? kFlagOnly : kNoPremium;
}

bool CPremiumData::SetData(std::string_view records) {
    // The size check keeps the copy inside the array. Two records, 236 bytes, replace rows 0 and 1
    // and leave the other seven as they were.
    if (records.empty() || records.size() > sizeof m_records || records.size() % sizeof(PremiumInfo) != 0)
        return false;
    std::ranges::copy(readRecords<PremiumInfo>(records), m_records.begin());
    return true;
}

const PremiumInfo* ZurivPremium::GetPremiumInfoPtr(ePremiumCodeType code, int flag) {
    return CPremiumData::GetInstance()->GetPremiumData(CPremiumData::IndexOf(code, flag));
}

int64_t ZurivPremium::GetGambleMoneyLimit(ePremiumCodeType codeA, ePremiumCodeType codeB) {
    // The lowest code among 0, 1 and 2 that either player holds sets the limit: codes 7 and 2 play
    // under the limit of code 2.
    for (const ePremiumCodeType lowest : {0, 1, 2}) {
        if (codeA == lowest || codeB == lowest)
            return GetPremiumInfoPtr(lowest, 0)->stakeLimit;
    }
    return GetPremiumInfoPtr(codeA >= 5 && codeA <= 8 ? codeA : 3, 0)->stakeLimit;
}

bool ZurivPremium::IsFreeGivePremiumUser(const USERINFO_C& user) {
    // The end date alone marks a gift, so it must be exactly the value that SetFreeGivePremiumUser
    // writes.
    return user.premiumCode != 0 && user.premiumEndTime == kFreeGiftEndDate;
}

void ZurivPremium::SetFreeGivePremiumUser(USERINFO_S& user) {
    const auto give = [&](ePremiumCodeType code) {
        user.premiumCode = code;
        user.premiumEndTime = kFreeGiftEndDate;
    };
    // The first match wins: site 8 gets code 1 even with rankFlag 0. The first two branches
    // replace an existing code; the last one requires that there is none.
    if (user.siteNo == 8)
        give(1);
    else if (user.siteNo == 3 || user.siteNo == 4 || user.rankFlag == 0)
        give(2);
    else if (user.rankChangeState == 1 && user.premiumCode == 0)
        give(1);
}
