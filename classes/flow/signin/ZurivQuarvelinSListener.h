#pragma once

#include "login/Q9QuarvelinSListener.h"

class QuarvelinMgr;

/// Hears the login SDK's answers, stores them in the wrapper and passes them on, mostly to the sign-in frame. The
/// answers that it does not name mean nothing to the game.
class ZurivQuarvelinSListener : public Q9QuarvelinS::Listener {
public:
    explicit ZurivQuarvelinSListener(QuarvelinMgr& wrapper) : m_wrapper(wrapper) {}

    void onCreateSession(bool success) override;
    void onResetSession() override;
    void onSignIn(bool success, int code, Text json) override;
    void onChannelSignIn(bool success, Text json) override;
    void onQuarvelinPCAuthenticate(bool success, Text json) override;
    void onConnectToChannel(bool success, Text json) override;
    void onSelectChannelConnectOption(bool success, Text json) override;
    void onAppleGameCenterObserveAuthStatus(int status) override;

    void onGetChannelId(Text id) override;
    void onGetChannelIdByAuthServer(Text json) override;
    void onGetPlayerId(Text id) override;
    void onGetGameToken(Text token) override;
    void onGetAllowPushNotification(bool success, Text json, bool push, bool advertising, bool atNight) override;

    void onUiViewTermsOfService(int result) override;
    void onUiViewNotice(int result) override;
    void onUiViewCoupon(int result) override;
    void onUiViewExit(int result) override;
    void onUiViewSelfCertification(int result) override;

private:
    QuarvelinMgr& m_wrapper;
};
