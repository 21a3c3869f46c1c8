#pragma once

#include "login/Q9QuarvelinSListener.h"

#include <functional>
#include <string>

/// The login SDK, with a LocalAccount in place of the publisher's servers: every login channel leads to that one
/// account, and nothing goes over the network.
///
/// Each request has exactly one answer, the listener's callback of the like name. It comes in a later frame, in the
/// order of the requests, to whoever listens by then. Engine thread only.
class Q9QuarvelinSManager {
public:
    using Text = const std::string&;

    /// What the game has told the SDK about itself.
    struct Configuration {
        std::string gameCode, market, zone, language, customLanguage, tvx2Url;
        int httpTimeOutSeconds = 0;
        bool useLog = false;
    };

    static Q9QuarvelinSManager* getInstance();

    /// Not owned; null removes it.
    void setListener(Q9QuarvelinS::Listener* listener) { m_listener = listener; }

    void setGameCode(Text code) { m_configuration.gameCode = code; }
    void setMarket(Text market) { m_configuration.market = market; }
    void setZone(Text zone) { m_configuration.zone = zone; }
    void setLanguage(Text language) { m_configuration.language = language; }
    void setCustomLanguage(Text language) { m_configuration.customLanguage = language; }
    void setTvx2Url(Text url) { m_configuration.tvx2Url = url; }
    void setHttpTimeOutSec(int seconds) { m_configuration.httpTimeOutSeconds = seconds; }
    void setUseLog(bool use) { m_configuration.useLog = use; }
    void getGameCode();

    // Signing in

    void createSession();
    /// Signs out and forgets the remembered channel. The player stays the same at the next sign-in, unless the
    /// account has been deleted.
    void resetSession();
    /// No game server can tell a local account of its deletion, so the game does: sign-ins are refused from that
    /// second since 1970 on. 0 takes it back.
    void setDeletionTime(std::int64_t seconds);
    /// Needs a session. The first sign-in makes the account. A remembered channel follows with onChannelSignIn.
    void SignIn();
    /// Session and sign-in in one, with the answers of both.
    void runSimple(int options);
    void quarvelinPCAuthenticate();
    /// Needs a sign-in. The channel is remembered from now on, in place of any other.
    void connectToChannel(Text channel);
    void disconnectFromChannel(Text channel);
    /// Always fails: with one account there is never a choice to make.
    void selectChannelConnectOption(int index);
    bool isAuthenticated() const { return m_authenticated; }
    void setLogined(bool authenticated) { m_authenticated = authenticated; }

    // The player. Each answer is empty while nobody is signed in.

    void getPlayerId();
    /// The secret that opens the account; the same at each sign-in.
    void getGameToken();
    /// Empty, too, for a channel that is not connected.
    void getChannelId(Text channel);
    void GetChannelIDByAuthServer(Text channel);

    void setAllowPushNotification(bool push, bool advertising, bool atNight);
    void getAllowPushNotification();

    // Web views. A local account has none: its terms count as accepted, and any other view as closed. The server's
    // news and its calendar are pages for the browser.

    bool hasPages() const { return false; }
    /// Its address; empty when there is none.
    static std::string pageOfPromotion(int location);
    void displayTermsOfServiceView();
    void displayNoticeView(int kind);
    void displayPromotionView(int location);
    void displayCouponView();
    void displayCustomerSupportView(int kind);
    void displaySelfCertificationView();

    // Game Center, which is never available.

    void appleGameCenterObserveAuthStatus();
    void appleGameCenterLogin();
    void getAppleGameCenterPlayerID();

    /// An analytics event; it has no answer. It goes nowhere, but with `setUseLog` its two ids go into the log.
    void quarvelinSLog(int logId, int detailId, Text player, Text description);
    /// Lets a test read the events.
    std::function<void(int logId, int detailId, Text player, Text description)> eventObserver;

private:
    template <class Callback, class... Values>
    void answer(Callback callback, Values... values);
    bool isSignedIn() const { return !m_playerId.empty(); }
    std::string channelIdOf(Text channel) const;

    Q9QuarvelinS::Listener* m_listener = nullptr;
    Configuration m_configuration;
    bool m_hasSession = false;
    bool m_authenticated = false;
    std::string m_playerId;
    std::string m_gameToken;
};
