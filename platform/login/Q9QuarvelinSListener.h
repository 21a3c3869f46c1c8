#pragma once

#include <string>

namespace Q9QuarvelinS {

/// How one of the SDK's views was left.
enum ViewResult : int { kViewAccepted = 1, kViewClosed = 2 };

/// The state of the Game Center sign-in.
enum GameCenterStatus : int { kGameCenterSignedIn = 0, kGameCenterSignedOut = 1, kGameCenterUnavailable = 2 };

/// Hears the login SDK's answers, on the engine thread. `json` of a failure is
/// {"result": {"code": N, "domain": "...", "message": "..."}}.
class Listener {
public:
    using Text = const std::string&;

    virtual ~Listener() = default;

    virtual void onGetGameCode(Text /*code*/) {}
    virtual void onQuarvelinPCAuthenticate(bool /*success*/, Text /*json*/) {}
    virtual void onGetAllowPushNotification(bool /*success*/, Text /*json*/, bool /*push*/, bool /*advertising*/,
                                            bool /*atNight*/) {}
    virtual void onSetAllowPushNotification(bool /*success*/, Text /*json*/) {}
    virtual void onCreateSession(bool /*success*/) {}
    /// On success {"channelIds": {"CHANNEL": "ID"}}, with the remembered channel if there is one.
    virtual void onSignIn(bool /*success*/, int /*code*/, Text /*json*/) {}
    /// The remembered channel has signed in by itself: {"channel": "CHANNEL"}.
    virtual void onChannelSignIn(bool /*success*/, Text /*json*/) {}
    virtual void onConnectToChannel(bool /*success*/, Text /*json*/) {}
    virtual void onDisconnectFromChannel(bool /*success*/, Text /*json*/) {}
    virtual void onSelectChannelConnectOption(bool /*success*/, Text /*json*/) {}
    virtual void onGetPlayerId(Text /*id*/) {}
    /// A credential: never log it.
    virtual void onGetGameToken(Text /*token*/) {}
    virtual void onGetChannelId(Text /*id*/) {}
    /// {"gameCenter": "ID"}
    virtual void onGetChannelIdByAuthServer(Text /*json*/) {}
    virtual void onResetSession() {}
    virtual void onUiViewTermsOfService(int /*result*/) {}
    virtual void onUiViewNotice(int /*result*/) {}
    virtual void onUiViewCoupon(int /*result*/) {}
    virtual void onUiViewCustomerSupport(int /*result*/) {}
    virtual void onUiViewExit(int /*result*/) {}
    virtual void onUiViewSelfCertification(int /*result*/) {}
    virtual void onAppleGameCenterLogin(bool /*success*/, Text /*json*/) {}
    virtual void onAppleGameCenterObserveAuthStatus(int /*status*/) {}
    virtual void onUiViewPromotion(int /*result*/) {}
    virtual void onGetGameCenterPlayerId(Text /*id*/) {}
};

} // namespace Q9QuarvelinS
