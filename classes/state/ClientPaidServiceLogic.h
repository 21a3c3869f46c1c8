#pragma once

#include "Z4String.h"
#include "mirel2d/base/Ref.h"
#include "platform_common/money/ClientPaidService.h"

/// The player's side of the services that are paid per use: the messages, the request and its result. A screen
/// starts one with `ClientPaidService(GetPaidServiceLogic()).Open(...)`.
class ClientPaidServiceLogic : public mirel2d::Ref, public ClientPaidService::CallBackLogic {
public:
    /// The service's name; empty for a kind that has none.
    static Z4String GetServiceString(eNewSubscriptType kind);

    void CallBack_LackMoney(eNewSubscriptType kind) override;
    void CallBack_IsPremiumExclusiveService(eNewSubscriptType kind) override;
    void CallBack_ServicePayMoney(eNewSubscriptType kind, int roomNum, int option, int64_t price) override;
    void SendRequest(eNewSubscriptType kind, int roomNum, int option) override;

    /// The server's answer to a request.
    void ResultProcessLogic(int result, eNewSubscriptType kind, int roomNum, int option);
};
