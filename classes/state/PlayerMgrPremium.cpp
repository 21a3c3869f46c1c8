/*
 * Tells whether the player's premium is running: some codes suffice alone, a mobile one is also
 * checked against its end time.
 */
#include "SingletonPack.h"
#include "platform_common/money/ZurivPremium.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"

bool PlayerMgr::HasRunningPremium() const {
    const int code = m_userInfo.premiumCode;
    return ZurivPremium::isQuarvelinPremium(code) ||
           ZurivPremium::IsMobilePremium(code, GetClientTime()->GetLocalTime().GetTime(),
                                         m_userInfo.premiumEndTime);
}
