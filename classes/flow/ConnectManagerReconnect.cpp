#include "flow/ConnectManager.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/base/Scheduler.h"

using namespace mirel2d;

ConnectManager::~ConnectManager() {
    scheduler().unscheduleAllForTarget(this);
}

void ConnectManager::OnDisconnectFromMasterServer() {
    log("OnDisconnectFromMasterServer()");
}

void ConnectManager::OnDisconnectFromGameServer() {
    log("OnDisconnectFromGameServer()");
}

void ConnectManager::OnDisconnectFromClient() {
    log("OnDisconnectFromClient()");
}
