#pragma once

#include "Z4String.h"
#include "login/Q9QuarvelinSManager.h"
#include "mirel2d/base/Ref.h"

#include <memory>
#include <string>
#include <utility>

/// How the player signed in. The numbers travel to the server.
enum eLoginType : int { kLoginNone = 0, kLoginPC = 1, kLoginGoogle = 2, kLoginGameCenter = 3, kLoginGuest = 4 };

/// The SDK's names for the ways of signing in.
namespace LoginChannel {
inline constexpr const char* kPC = "QuarvelinPC";
inline constexpr const char* kGoogle = "GooglePlus";
inline constexpr const char* kGameCenter = "AppleGameCenter";
inline constexpr const char* kGuest = "Guest";
} // namespace LoginChannel

/// The game's side of the login SDK, Quarvelin (`KWMgr()`): passes requests on, and keeps what the SDK has
/// answered. The answers come to ZurivQuarvelinSListener in a later frame.
class QuarvelinMgr : public mirel2d::Ref {
public:
    using Text = const std::string&;

    QuarvelinMgr();
    ~QuarvelinMgr() override;
    /// Listens to the SDK, with nobody signed in to a channel.
    void init();

    // What the SDK has answered

    bool hasSession() const { return m_hasSession; }
    /// A sign-in has been completed, also a guest's.
    bool isSignedIn() const { return m_signedIn; }
    eLoginType getLoginType() const { return m_loginType; }
    /// Empty for a guest, and while nobody is signed in.
    const std::string& getChannelName() const { return m_channelName; }
    const Z4String& getPlayerId() const { return m_playerId; }
    const Z4String& getChannelId() const { return m_channelId; }
    /// A credential: never logged.
    const Z4String& getGameToken() const { return m_gameToken; }
    /// A credential: never logged.
    const Z4String& getPushRegistrationId() const { return m_pushRegistrationId; }
    void setPushRegistrationId(Z4String id) { m_pushRegistrationId = std::move(id); }

    /// kLoginNone for any other name, a guest's too.
    static eLoginType ConvertChannelStringToMobileAuthType(Text channel);

    // Configuration

    void setGameCode(Text code) { sdk().setGameCode(code); }
    void setMarket(Text market) { sdk().setMarket(market); }
    void setZone(Text zone) { sdk().setZone(zone); }
    void setHttpTimeOutSec(int seconds) { sdk().setHttpTimeOutSec(seconds); }
    void setUseLog(bool use) { sdk().setUseLog(use); }
    void setTvx2Url(Text url) { sdk().setTvx2Url(url); }
    void setLanguage(Text language) { sdk().setLanguage(language); }
    void setCustomLanguage(Text language) { sdk().setCustomLanguage(language); }
    void getGameCode() { sdk().getGameCode(); }

    // Signing in and out

    void CreateSession() { sdk().createSession(); }
    void SignIn() { sdk().SignIn(); }
    /// Session and sign-in in one, under the connecting notice.
    void simpleSignIn();
    void quarvelinPCAuthenticate() { sdk().quarvelinPCAuthenticate(); }
    void connectToChannel(Text channel);
    void SelectChannelConnectOption(int index) { sdk().selectChannelConnectOption(index); }
    void setLogined(bool authenticated) { sdk().setLogined(authenticated); }
    bool IsAuthenticated() const { return sdk().isAuthenticated(); }
    /// From the channel that is signed in, if any.
    void disconnectFromChannel();
    /// The answer leads on to the terms of service and a new sign-in.
    void resetSession() { sdk().resetSession(); }
    /// The account has been deleted: nothing follows this reset.
    void resetSessionAfterDeletion();
    void noteDeletionTime(std::int64_t seconds) { sdk().setDeletionTime(seconds); }

    void GetChannelID(Text channel) { sdk().getChannelId(channel); }
    void GetChannelIDByAuthServer(Text channel) { sdk().GetChannelIDByAuthServer(channel); }
    void GetPlayerID() { sdk().getPlayerId(); }
    void GetGameToken() { sdk().getGameToken(); }

    void AppleGameCenterLogin() { sdk().appleGameCenterLogin(); }
    void GetGameCenterPlayerId() { sdk().getAppleGameCenterPlayerID(); }

    // Push notifications and analytics

    void setPushAllow(bool push, bool advertising, bool atNight) {
        sdk().setAllowPushNotification(push, advertising, atNight);
    }
    /// The answer sets the player manager's push flags.
    void getPushAllow() { sdk().getAllowPushNotification(); }
    /// Sets those flags to their first values: pushes, but none at night.
    void initGCM();
    void quarvelinSLog(int logId, int detailId, Text player, Text description) {
        sdk().quarvelinSLog(logId, detailId, player, description);
    }

    // The SDK's pages. When it has none, a player who asked for one is told so; the kinds "at start" open by
    // themselves, and are passed over in silence.

    static constexpr int kNoticeAtStart = 1, kNoticeOnRequest = 2;
    static constexpr int kPromotionAfterNotice = 1, kPromotionSchedule = 2, kPromotionNews = 3,
                         kPromotionAtStart = 100;

    void DisplayTermsOfServiceView() { sdk().displayTermsOfServiceView(); }
    void displayNoticeView(int kind);
    void displayPromotionView(int kind);
    void displayCouponView();
    void displayCustomerSupportView(int kind);
    void displaySelfCertificationView();

private:
    // The two that hear the answers.
    friend class ZurivQuarvelinSListener;
    friend class QuarvelinSLoginFrame;

    static Q9QuarvelinSManager& sdk() { return *Q9QuarvelinSManager::getInstance(); }

    std::unique_ptr<Q9QuarvelinS::Listener> m_listener;
    bool m_hasSession = false;
    bool m_signedIn = false;
    bool m_resetAfterDeletion = false;
    eLoginType m_loginType = kLoginNone;
    int m_noticeKind = 0; ///< of the notice that is open
    std::string m_channelName;
    Z4String m_playerId;
    Z4String m_channelId;
    Z4String m_gameToken;
    Z4String m_pushRegistrationId;
};
