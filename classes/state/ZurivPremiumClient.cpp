/*
 * Asks the server about a premium that has run out, driven by a timer that calls CheckPremiumDate.
 * The state lies in two countdowns: one delays the first request, the other runs while an answer
 * is due and leads to resends. ResPremiumContinue stores the answer and clears both. EndTimer
 * leaves them as they are, so a restarted timer goes on where it stopped.
 */
#include "state/ZurivPremiumClient.h"

#include "SingletonPack.h"
#include "dispatch/PacketProcessManager.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Scheduler.h"
#include "platform_common/money/ZurivPremium.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"

namespace {

constexpr float kCheckSeconds = 60;
constexpr float kResendSeconds = 120;
constexpr int kMostResends = 3;
constexpr int kSpreadChecks = 5;

} // namespace

ZurivPremiumClient::~ZurivPremiumClient() {
    // The scheduler was given `this` and must not call it after its end.
    EndTimer();
}

void ZurivPremiumClient::StartTimer() {
    mirel2d::scheduler().schedule(this, &ZurivPremiumClient::CheckPremiumDate, kCheckSeconds);
}

void ZurivPremiumClient::EndTimer() {
    mirel2d::scheduler().unscheduleAllForTarget(this);
}

void ZurivPremiumClient::CheckPremiumDate(float elapsed) {
    if (m_untilResend) {
        // After the third resend the countdown stands still but stays set, so nothing more is sent
        // until ForgetRequests.
        if (m_resendCount < kMostResends && (*m_untilResend -= elapsed) <= 0) {
            ++m_resendCount;
            SendPremiumEndDate();
        }
        return;
    }
    const USERINFO_C& user = GetPlayerMgr()->GetUserInfo();
    if (!ZurivPremium::isQuarvelinPremium(user.premiumCode) ||
        GetClientTime()->GetLocalTime() < PCTime(user.premiumEndTime))
        return;
    if (!m_untilFirstRequest) {
        // User number 7 gives 7 % 5 * 60 = 120 seconds. This check only sets the delay; the later
        // ones count it down, so the request leaves about two minutes from now.
        m_untilFirstRequest = user.userNum % kSpreadChecks * kCheckSeconds;
    } else if ((*m_untilFirstRequest -= elapsed) <= 0) {
        m_untilFirstRequest.reset();
        SendPremiumEndDate();
    }
}

void ZurivPremiumClient::SendPremiumEndDate() {
    GetPacketProcessMan()->SP_REQ_PREMIUM_END_DATE();
    m_untilResend = kResendSeconds;
}

void ZurivPremiumClient::ResPremiumContinue(int premiumCode, std::int64_t endTime) {
    USERINFO_C& user = GetPlayerMgr()->GetUserInfo();
    user.premiumCode = premiumCode;
    user.premiumEndTime = endTime;
    // If the new end has passed too, the next check begins again with the delay and a full set of
    // resends.
    ForgetRequests();
}

void ZurivPremiumClient::ForgetRequests() {
    m_untilFirstRequest.reset();
    m_untilResend.reset();
    m_resendCount = 0;
}

Z4String ZurivPremiumClient::GetRegularMatchBonusInfoString(int premiumCode) {
    if (premiumCode == 0)
        return tableText("IDS_NORMAL_BONUS_MONEY_NOTICE");
    const PremiumInfo* benefits = ZurivPremium::GetPremiumInfoPtr(premiumCode, 0);
    return tableText("IDS_PREMIUM_BONUS_MONEY_NOTICE", MoneyToString(benefits->matchBonus[0]),
                     MoneyToString(benefits->matchBonus[1]));
}
