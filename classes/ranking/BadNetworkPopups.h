#pragma once

// The popups of a connection that has stopped answering. Both close when it answers again.

#include "facade/GameSystemMgr.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// The first notice. After ten seconds it opens the second over itself.
class BadNetworkNotifyPopup : public BaseZ4Popup {
public:
    static inline BadNetworkNotifyPopup* s_instance = nullptr;
    static BadNetworkNotifyPopup* createPopup();

    void closePopup(mirel2d::Action* = nullptr) override { destroyUI(); }

private:
    void BadNetworkTimeout(float);

    InstanceMark<BadNetworkNotifyPopup> m_mark{this};
    MatchingInterrupter m_busy{this};
};

/// Offers to connect anew, and does so by itself after a minute.
class BadNetworkReconnectPopup : public BaseZ4Popup {
public:
    static inline BadNetworkReconnectPopup* s_instance = nullptr;
    static BadNetworkReconnectPopup* CreatePopup();

    void closePopup(mirel2d::Action* = nullptr) override { destroyUI(); }
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void CreateWin();
    void UpdateText();
    void OnSecond(float);

    int m_secondsLeft = 60;
    InstanceMark<BadNetworkReconnectPopup> m_mark{this};
};
