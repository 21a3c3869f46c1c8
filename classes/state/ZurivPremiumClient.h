#pragma once

#include "Z4String.h"
#include "mirel2d/base/Ref.h"

#include <cstdint>
#include <optional>

/// Watches the end of the player's premium. Once one of the publisher's has run out it asks the server how things
/// stand: after a delay that spreads the clients over five minutes, and at most four times.
class ZurivPremiumClient : public mirel2d::Ref {
public:
    ~ZurivPremiumClient() override;

    /// Checks once a minute, for as long as a game connection stands.
    void StartTimer();
    void EndTimer();
    void CheckPremiumDate(float elapsed);
    /// They were another player's, or have been answered.
    void ForgetRequests();

    void SendPremiumEndDate();
    /// The server's answer: it goes into the own record, and the watch starts afresh.
    void ResPremiumContinue(int premiumCode, std::int64_t endTime);

    /// What a graded game earns with this premium, in words.
    static Z4String GetRegularMatchBonusInfoString(int premiumCode);

private:
    std::optional<float> m_untilFirstRequest;
    std::optional<float> m_untilResend; ///< set while a request is unanswered
    int m_resendCount = 0;
};
