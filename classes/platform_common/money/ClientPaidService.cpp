/*
 * Sorts a request for a service into one of four callbacks, testing premium benefits first, then
 * exclusivity, then money. The order matters: a member with benefits never reaches the price, and
 * an exclusive service is refused before its missing price is compared.
 */
#include "platform_common/money/ClientPaidService.h"

#include "platform_common/money/ZurivPremium.h"

bool ClientPaidService::Open(const USERINFO_C& user, eNewSubscriptType kind, int roomNum, int option) {
    if (ZurivPremium::IsPaidServiceBenefitPremium(user.premiumCode, user.premiumType)) {
        m_logic->SendRequest(kind, roomNum, option);
        return true;
    }
    if (IsPremiumExclusiveService(kind)) {
        m_logic->CallBack_IsPremiumExclusiveService(kind);
        return false;
    }
    const int64_t price = GetServicePrice(kind);
    if (user.money < price) {
        m_logic->CallBack_LackMoney(kind);
        return false;
    }
    // No money is taken here; the callback receives the price, and true means only that the user
    // was not refused. A balance equal to the price is enough.
    m_logic->CallBack_ServicePayMoney(kind, roomNum, option, price);
    return true;
}

bool ClientPaidService::IsPremiumExclusiveService(eNewSubscriptType kind) {
    return kind == kServiceNoabogi || kind == kServiceSubscription;
}

int64_t ClientPaidService::GetServicePrice(eNewSubscriptType kind) {
    return kind == kServiceCalcPower ? 30'000 : kind == kServiceAIGame ? 100'000 : -1;
}

int64_t ClientPaidService::CheckServicePrice(const USERINFO_C& user, eNewSubscriptType kind) {
    return ZurivPremium::IsPaidServiceBenefitPremium(user.premiumCode, user.premiumType) ? 0
                                                                                         : GetServicePrice(kind);
}
