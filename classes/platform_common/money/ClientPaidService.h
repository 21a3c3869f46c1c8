#pragma once

#include <cstdint>

struct USERINFO_C;

enum eNewSubscriptType : int32_t {
    kServiceCalcPower = 0, ///< the estimate of a position
    kServiceNoabogi = 1,   ///< the try-out board
    kServiceSubscription = 2,
    kServiceAIGame = 5,
};

/// Decides whether a service is free for a user, for premium members only, or paid with game money.
class ClientPaidService {
public:
    class CallBackLogic {
    public:
        virtual void CallBack_LackMoney(eNewSubscriptType kind) = 0;
        virtual void CallBack_IsPremiumExclusiveService(eNewSubscriptType kind) = 0;
        virtual void CallBack_ServicePayMoney(eNewSubscriptType kind, int roomNum, int option, int64_t price) = 0;
        virtual void SendRequest(eNewSubscriptType kind, int roomNum, int option) = 0;

    protected:
        ~CallBackLogic() = default;
    };

    explicit ClientPaidService(CallBackLogic* logic) : m_logic(logic) {}

    /// Makes one of the four calls. False when the user is refused.
    bool Open(const USERINFO_C& user, eNewSubscriptType kind, int roomNum, int option);

    static bool IsPremiumExclusiveService(eNewSubscriptType kind);
    /// -1 for a service that has no price.
    static int64_t GetServicePrice(eNewSubscriptType kind);
    /// What this user pays.
    static int64_t CheckServicePrice(const USERINFO_C& user, eNewSubscriptType kind);

private:
    CallBackLogic* m_logic;
};
