/*
 * Builds the program's shared services as one object and takes them down again in a fixed order.
 * The constructor enters the pack in tagSingletonPack itself, so sharedClass() needs no
 * assignment.
 */
#include "SingletonPack.h"

#include "ThreadWorkManager.h"
#include "analytics/Q9orvunLogAPI.h"
#include "community/CommunityManager.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/ConnectManager.h"
#include "flow/QuarvelinMgr.h"
#include "flow/QuarvelinSLoginFrame.h"
#include "net/ShutdownChecker.h"
#include "state/ClientPaidServiceLogic.h"
#include "state/ClientTime.h"
#include "state/MyosuManager.h"
#include "state/SpecMgr.h"
#include "state/ZurivPremiumClient.h"

namespace {

SingletonPack* tagSingletonPack = nullptr;

template <class... Services>
void createInOrder(mirel2d::RefPtr<Services>&... services) {
    ((services = mirel2d::makeRef<Services>()), ...);
}

template <class... Services>
void releaseInOrder(mirel2d::RefPtr<Services>&... services) {
    (services.reset(), ...);
}

} // namespace

SingletonPack* SingletonPack::sharedClass() {
    return tagSingletonPack ? tagSingletonPack : new SingletonPack();
}

SingletonPack* SingletonPack::existing() {
    return tagSingletonPack;
}

void SingletonPack::purgeSharedClass() {
    if (tagSingletonPack)
        tagSingletonPack->release();
    // Cleared only after the release, so that destructors still find the pack through existing().
    tagSingletonPack = nullptr;
}

SingletonPack::SingletonPack() {
    tagSingletonPack = this; // first, or a service that asks for another would create a second pack
    createInOrder(logApi, clientTime, premiumClient, paidServiceLogic, connectManager, messageInterface, spec,
                  community, loginSdk, threadWork, myosu, shutdownChecker, loginFrame);
}

SingletonPack::~SingletonPack() {
    // This is the reverse of the creation, except that community and loginSdk stay until
    // clientTime is gone.
    releaseInOrder(loginFrame, shutdownChecker, myosu, threadWork, spec, messageInterface, connectManager,
                   paidServiceLogic, premiumClient, clientTime, community, loginSdk, logApi);
}
