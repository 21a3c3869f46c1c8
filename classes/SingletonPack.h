#pragma once

#include "mirel2d/base/Ref.h"

class ClientPaidServiceLogic;
class ClientTime;
class CommunityManager;
class ConnectManager;
class MessageInterfaceManager;
class MyosuManager;
class Q9orvunLogAPI;
class QuarvelinMgr;
class QuarvelinSLoginFrame;
class ShutdownChecker;
class SpecMgr;
class ThreadWorkManager;
class ZurivPremiumClient;

/// Holds the services that live as long as the program. The first use of any of them creates them all.
///
/// A service's constructor may ask for the services made before it, and its destructor for those released after it;
/// the others are null then.
class SingletonPack : public mirel2d::Ref {
public:
    static SingletonPack* sharedClass();
    /// The pack if there is one. For destructors, which must not bring it back.
    static SingletonPack* existing();
    static void purgeSharedClass();
    static void purgeSharedClassNull() { purgeSharedClass(); }

    mirel2d::RefPtr<ClientTime> clientTime;
    mirel2d::RefPtr<ZurivPremiumClient> premiumClient;
    mirel2d::RefPtr<ClientPaidServiceLogic> paidServiceLogic;
    mirel2d::RefPtr<ConnectManager> connectManager;
    mirel2d::RefPtr<MessageInterfaceManager> messageInterface;
    mirel2d::RefPtr<SpecMgr> spec;
    mirel2d::RefPtr<CommunityManager> community;
    mirel2d::RefPtr<QuarvelinMgr> loginSdk;
    mirel2d::RefPtr<Q9orvunLogAPI> logApi;
    mirel2d::RefPtr<ThreadWorkManager> threadWork;
    mirel2d::RefPtr<MyosuManager> myosu;
    mirel2d::RefPtr<ShutdownChecker> shutdownChecker;
    mirel2d::RefPtr<QuarvelinSLoginFrame> loginFrame;

private:
    SingletonPack();
    ~SingletonPack() override;
};

inline ClientTime* GetClientTime() {
    return SingletonPack::sharedClass()->clientTime;
}
inline ZurivPremiumClient* GetPremiumClient() {
    return SingletonPack::sharedClass()->premiumClient;
}
inline ClientPaidServiceLogic* GetPaidServiceLogic() {
    return SingletonPack::sharedClass()->paidServiceLogic;
}
inline ConnectManager* ConnectMgr() {
    return SingletonPack::sharedClass()->connectManager;
}
inline MessageInterfaceManager* MsgInterfaceMgr() {
    return SingletonPack::sharedClass()->messageInterface;
}
inline SpecMgr* Spec() {
    return SingletonPack::sharedClass()->spec;
}
inline CommunityManager* CommunityMgr() {
    return SingletonPack::sharedClass()->community;
}
inline QuarvelinMgr* KWMgr() {
    return SingletonPack::sharedClass()->loginSdk;
}
inline Q9orvunLogAPI* GetLogAPI() {
    return SingletonPack::sharedClass()->logApi;
}
inline ThreadWorkManager* ThreadWorkMgr() {
    return SingletonPack::sharedClass()->threadWork;
}
inline MyosuManager* MyosuMgr() {
    return SingletonPack::sharedClass()->myosu;
}
inline ShutdownChecker* GetShutdownChecker() {
    return SingletonPack::sharedClass()->shutdownChecker;
}
inline QuarvelinSLoginFrame* GetQuarvelinSLoginFrame() {
    return SingletonPack::sharedClass()->loginFrame;
}
