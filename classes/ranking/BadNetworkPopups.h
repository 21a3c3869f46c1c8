#pragma once

// The popups of a connection that has stopped answering. Not built yet: they open and close, but show nothing.

#include "ui/popup/BaseZ4Popup.h"

/// The first notice.
class BadNetworkNotifyPopup : public BaseZ4Popup {
public:
    BadNetworkNotifyPopup() { s_instance = this; }
    ~BadNetworkNotifyPopup() override { s_instance = nullptr; }

    void closePopup(mirel2d::Action* = nullptr) override { destroyUI(); }

    /// The one that is open, or null.
    static inline BadNetworkNotifyPopup* s_instance = nullptr;
};

/// Offers to connect anew.
class BadNetworkReconnectPopup : public BaseZ4Popup {
public:
    BadNetworkReconnectPopup() { s_instance = this; }
    ~BadNetworkReconnectPopup() override { s_instance = nullptr; }

    void closePopup(mirel2d::Action* = nullptr) override { destroyUI(); }

    /// The one that is open, or null.
    static inline BadNetworkReconnectPopup* s_instance = nullptr;
};
