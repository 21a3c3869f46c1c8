#pragma once

#include "mirel2d/base/Log.h"
#include "mirel2d/base/Ref.h"

/// The way from the master server to a game server, and back in after a lost connection.
/// Not built yet: a lost connection is only logged.
class ConnectManager : public mirel2d::Ref {
public:
    void OnDisconnectFromMasterServer() { mirel2d::log("OnDisconnectFromMasterServer()"); }
    void OnDisconnectFromGameServer() { mirel2d::log("OnDisconnectFromGameServer()"); }
    /// The device's network has changed.
    void OnDisconnectFromClient() { mirel2d::log("OnDisconnectFromClient()"); }
};
