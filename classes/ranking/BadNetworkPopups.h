#pragma once

// The popups of a connection that has stopped answering. Not built yet: they open and close, but show nothing.

#include "mirel2d/scene/Node.h"

/// The first notice.
class BadNetworkNotifyPopup : public mirel2d::Node {
public:
    BadNetworkNotifyPopup() { s_instance = this; }
    ~BadNetworkNotifyPopup() override { s_instance = nullptr; }

    void closePopup() { removeFromParent(); }

    /// The one that is open, or null.
    static inline BadNetworkNotifyPopup* s_instance = nullptr;
};

/// Offers to connect anew.
class BadNetworkReconnectPopup : public mirel2d::Node {
public:
    BadNetworkReconnectPopup() { s_instance = this; }
    ~BadNetworkReconnectPopup() override { s_instance = nullptr; }

    void closePopup() { removeFromParent(); }

    /// The one that is open, or null.
    static inline BadNetworkReconnectPopup* s_instance = nullptr;
};
