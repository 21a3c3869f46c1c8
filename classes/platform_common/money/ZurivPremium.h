#pragma once

// Premium membership. A user has a code and a flag (premiumCode and premiumType in the records); what they give is
// in a table that the game server sends.

#include "platform_common/records/UserRecords.h"

#include <array>
#include <cstdint>
#include <string_view>

#pragma pack(push, 1)
/// What one kind of premium gives.
struct PremiumInfo {
    int64_t matchBonus[2]; ///< for a graded game
    uint8_t unread16;
    int64_t freeRefillMoney;
    int64_t refilledMoney; ///< what the notice of a refill shows
    /// The most that may be bet in one section, by the room's match kind: this one for all but 1, 2 and 6.
    int64_t sectionBetLimit;
    int64_t unread41;
    int64_t sectionBetLimitKind2;
    int64_t sectionBetLimitKind1;
    int64_t sectionBetLimitKind6;
    int64_t stakeLimit;
    int64_t playCost; ///< the money that is held back for one game
    uint8_t unread89[10];
    uint8_t feePercent; ///< taken off the winnings
    uint8_t betsPerSection;
    int32_t noteAllowance;
    uint8_t unread105[8];
    uint8_t freeProblems; ///< no payment after the day's free attempts
    uint8_t unread114[4];
};
static_assert(sizeof(PremiumInfo) == 118);
#pragma pack(pop)

/// The table of benefits: all zero until the server's arrives, and kept over a logout.
class CPremiumData {
public:
    enum ePremiumDataIdx : int32_t {
        kNoPremium,
        kFlagOnly,
        kCode1,
        kCode2,
        kCode3,
        kCode4,
        kMobileSilver,
        kMobileGold,
        kMatchKind7, ///< only its section-bet limit counts
        kRecordCount,
    };

    static CPremiumData* GetInstance();
    static ePremiumDataIdx IndexOf(int code, int flag);

    PremiumInfo* GetPremiumData(int index) { return &m_records.at(index); }
    /// Replaces the first records. False, with nothing changed, unless the bytes are one to nine whole records.
    bool SetData(std::string_view records);
    std::string_view GetData() const { return {reinterpret_cast<const char*>(&m_records), sizeof m_records}; }

private:
    std::array<PremiumInfo, kRecordCount> m_records{};
};

/// The servers' user record; as far as the shared rules read it, it is laid out like the client's.
using USERINFO_S = USERINFO_C;

namespace ZurivPremium {

/// 0 none, 1 to 4 those of the publisher's sites, 5 and 6 mobile silver, 7 and 8 mobile gold.
using ePremiumCodeType = int;
inline constexpr ePremiumCodeType kSilverMonth = 5, kGoldMonth = 7;

/// The end date of a premium that was a gift: the last second of 2037.
inline constexpr int64_t kFreeGiftEndDate = 2'145'884'399;

/// The benefits of a user with this premium code and flag; never null.
const PremiumInfo* GetPremiumInfoPtr(ePremiumCodeType code, int flag);
/// The same for any record of a user.
const PremiumInfo& benefitsOf(const auto& user) {
    return *GetPremiumInfoPtr(user.premiumCode, user.premiumType);
}
/// The stake limit of a game between two users.
int64_t GetGambleMoneyLimit(ePremiumCodeType codeA, ePremiumCodeType codeB);

constexpr bool IsPaidPremium(ePremiumCodeType code) {
    return code > 0;
}
constexpr bool isQuarvelinPremium(ePremiumCodeType code) {
    return code >= 1 && code <= 4;
}
/// What the house keeps of a stake that was won, in per cent.
constexpr int winnersFeePercent(ePremiumCodeType code) {
    constexpr int kOfCode[] = {20, 10, 5, 2, 0, 10, 10, 5, 5};
    return kOfCode[code];
}
/// A mobile premium that is still running.
constexpr bool IsMobilePremium(ePremiumCodeType code, int64_t now, int64_t endTime) {
    return code >= 5 && code <= 8 && now < endTime;
}
constexpr bool IsPaidServiceBenefitPremium(ePremiumCodeType code, int flag) {
    return code != 0 || flag != 0;
}
constexpr bool IsEnterRoomBenefitPremium(ePremiumCodeType code, int flag) {
    return IsPaidServiceBenefitPremium(code, flag);
}
constexpr bool IsEnterChannelBenefitPremium(ePremiumCodeType code, int flag) {
    return IsPaidServiceBenefitPremium(code, flag);
}

bool IsFreeGivePremiumUser(const USERINFO_C& user);
/// Gives premium to those who get it as a gift: users of some partner sites, users without game money and users
/// with a fixed rank.
void SetFreeGivePremiumUser(USERINFO_S& user);

} // namespace ZurivPremium
