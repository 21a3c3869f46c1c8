/*
 * Plays the login SDK against one account file. Requests that concern the account load it afresh,
 * store it if they change it, and queue their answer on the scheduler. SignIn copies the player's
 * id and token into memory and resetSession empties them; that id decides whether somebody is
 * signed in, while the authenticated flag is a separate state that channel requests and the game
 * change too. createSession has to come before SignIn, and SignIn before connectToChannel.
 */
#include "login/Q9QuarvelinSManager.h"

#include "java/Browser.h"
#include "login/LocalAccount.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/base/Scheduler.h"

#include <random>
#include <string_view>

using Q9QuarvelinS::Listener;

namespace {

constexpr std::string_view kHexDigits = "0123456789ABCDEF";
// The longest name that isAccountName accepts: with one digit more, the stored token would load as
// empty and the next sign-in would make another account.
constexpr int kTokenLength = 32;

struct Result {
    int code;
    const char* message;

    bool ok() const { return code == 0; }
    // The message is inserted without escaping, so the texts of the results must not contain
    // quotes or backslashes.
    std::string json() const {
        return R"({"result":{"code":)" + std::to_string(code) + R"(,"domain":"local","message":")" + message +
               "\"}}";
    }
};

constexpr Result kSuccess{0, "success"};
constexpr Result kNoSession{1, "there is no session"};
constexpr Result kNotSignedIn{2, "nobody is signed in"};
constexpr Result kNotStored{3, "the account cannot be stored"};
constexpr Result kNotAvailable{4, "not available"};
constexpr Result kAccountDeleted{65538, "the account was deleted"};
/// Comes with that result, in place of its code.
constexpr int kSignInOfDeletedAccount = 1009;

bool isDeleted(const LocalAccount& account) {
    // With a deletion time of 1000 the account still works at second 999 and is gone at 1000; 0
    // stands for no deletion.
    return account.deletionTime > 0 && account.deletionTime <= mirel2d::Clock::wallSeconds();
}

Result store(const LocalAccount& account) {
    return account.save() ? kSuccess : kNotStored;
}

std::string randomHex(int length) {
    std::random_device random;
    std::string text;
    // 16 divides the range of random_device evenly, so the remainder favours no digit.
    while (std::ssize(text) < length)
        text += kHexDigits[random() % kHexDigits.size()];
    return text;
}

/// Neither text needs escaping: both are account names.
std::string jsonObject(const std::string& name, const std::string& value) {
    // An empty value drops the whole pair, so the listener gets {} and not a key with an empty
    // text.
    return value.empty() ? "{}" : "{\"" + name + "\":\"" + value + "\"}";
}

} // namespace

template <class Callback, class... Values>
void Q9QuarvelinSManager::answer(Callback callback, Values... values) {
    // The values are copied now and the listener is looked up at delivery. A getGameToken followed
    // by resetSession in the same frame therefore still delivers the old token, and a listener
    // removed in between is not called.
    mirel2d::scheduler().runOnMainThread([=, this] {
        if (m_listener)
            (m_listener->*callback)(values...);
    });
}

Q9QuarvelinSManager* Q9QuarvelinSManager::getInstance() {
    static Q9QuarvelinSManager instance;
    return &instance;
}

void Q9QuarvelinSManager::getGameCode() {
    answer(&Listener::onGetGameCode, m_configuration.gameCode);
}

void Q9QuarvelinSManager::createSession() {
    m_hasSession = true;
    answer(&Listener::onCreateSession, true);
}

void Q9QuarvelinSManager::resetSession() {
    // The session flag stays set, so SignIn may follow without another createSession.
    m_authenticated = false;
    m_playerId.clear();
    m_gameToken.clear();
    // A deleted account is rewritten with its token alone: channel, push choices and deletion time
    // fall back to their defaults. Otherwise the file is written only if there is a channel to
    // forget.
    if (LocalAccount account = LocalAccount::load(); isDeleted(account)) {
        LocalAccount{.token = account.token}.save(); // another device may have taken the deletion back
    } else if (!account.channel.empty()) {
        account.channel.clear();
        account.save();
    }
    answer(&Listener::onResetSession);
}

void Q9QuarvelinSManager::setDeletionTime(std::int64_t seconds) {
    LocalAccount account = LocalAccount::load();
    if (account.deletionTime == seconds)
        return;
    // Changes the file alone. A player who is signed in stays so, and the refusal comes with the
    // next SignIn.
    account.deletionTime = seconds;
    account.save();
}

void Q9QuarvelinSManager::SignIn() {
    LocalAccount account = LocalAccount::load();
    // Tested only within a session; without one, even a deleted account is answered with
    // kNoSession. The listener's code is 1009 here, while the JSON carries 65538.
    if (m_hasSession && isDeleted(account))
        return answer(&Listener::onSignIn, false, kSignInOfDeletedAccount, kAccountDeleted.json());
    Result result = m_hasSession ? kSuccess : kNoSession;
    // The new token is stored before it is used. If that fails, the token is dropped, the sign-in
    // fails, and the next attempt draws another.
    if (result.ok() && account.token.empty()) {
        account.token = randomHex(kTokenLength);
        result = store(account);
    }
    if (!result.ok())
        return answer(&Listener::onSignIn, false, result.code, result.json());

    m_authenticated = true;
    // Has to be set before the answer is built, because channelIdOf returns it. A token of 32
    // digits gives an id of its first 16.
    m_playerId = account.playerId();
    m_gameToken = account.token;
    answer(&Listener::onSignIn, true, result.code,
           R"({"channelIds":)" + jsonObject(account.channel, channelIdOf(account.channel)) + "}");
    if (!account.channel.empty())
        answer(&Listener::onChannelSignIn, true, jsonObject("channel", account.channel));
}

void Q9QuarvelinSManager::runSimple(int /*options*/) {
    // Sets the session flag at once, so SignIn need not wait for the session's answer, which is
    // still queued ahead of its own.
    createSession();
    SignIn();
}

void Q9QuarvelinSManager::quarvelinPCAuthenticate() {
    const Result result = isSignedIn() ? kSuccess : kNotSignedIn;
    answer(&Listener::onQuarvelinPCAuthenticate, result.ok(), result.json());
}

void Q9QuarvelinSManager::connectToChannel(Text channel) {
    LocalAccount account = LocalAccount::load();
    account.channel = channel;
    // The order matters: store is reached only after both checks pass, so a refused channel never
    // gets into the file. A refusal also leaves the authenticated flag as it was.
    const Result result = !isSignedIn() ? kNotSignedIn : !isAccountName(channel) ? kNotAvailable : store(account);
    m_authenticated |= result.ok();
    answer(&Listener::onConnectToChannel, result.ok(), result.json());
}

void Q9QuarvelinSManager::disconnectFromChannel(Text channel) {
    Result result = kNotAvailable;
    // Any channel but the remembered one is refused without a change. On a match the player's id
    // stays in memory, so connectToChannel still works afterwards.
    if (LocalAccount account = LocalAccount::load(); !channel.empty() && account.channel == channel) {
        m_authenticated = false;
        account.channel.clear();
        result = store(account);
    }
    answer(&Listener::onDisconnectFromChannel, result.ok(), result.json());
}

void Q9QuarvelinSManager::selectChannelConnectOption(int /*index*/) {
    answer(&Listener::onSelectChannelConnectOption, false, kNotAvailable.json());
}

void Q9QuarvelinSManager::getPlayerId() {
    answer(&Listener::onGetPlayerId, m_playerId);
}

void Q9QuarvelinSManager::getGameToken() {
    answer(&Listener::onGetGameToken, m_gameToken);
}

std::string Q9QuarvelinSManager::channelIdOf(Text channel) const {
    // The player's id doubles as the id of the connected channel. The file is asked each time, so
    // a channel counts from the moment it is stored.
    return !channel.empty() && LocalAccount::load().channel == channel ? m_playerId : "";
}

void Q9QuarvelinSManager::getChannelId(Text channel) {
    answer(&Listener::onGetChannelId, channelIdOf(channel));
}

void Q9QuarvelinSManager::GetChannelIDByAuthServer(Text channel) {
    answer(&Listener::onGetChannelIdByAuthServer, jsonObject("gameCenter", channelIdOf(channel)));
}

void Q9QuarvelinSManager::setAllowPushNotification(bool push, bool advertising, bool atNight) {
    // Loaded first because save writes the whole account: starting from an empty one would wipe
    // the token and the channel.
    LocalAccount account = LocalAccount::load();
    account.allowsPush = push;
    account.allowsAdvertisingPush = advertising;
    account.allowsPushAtNight = atNight;
    const Result result = store(account);
    answer(&Listener::onSetAllowPushNotification, result.ok(), result.json());
}

void Q9QuarvelinSManager::getAllowPushNotification() {
    const LocalAccount account = LocalAccount::load();
    answer(&Listener::onGetAllowPushNotification, true, kSuccess.json(), account.allowsPush,
           account.allowsAdvertisingPush, account.allowsPushAtNight);
}

void Q9QuarvelinSManager::displayTermsOfServiceView() {
    answer(&Listener::onUiViewTermsOfService, Q9QuarvelinS::kViewAccepted);
}

void Q9QuarvelinSManager::displayNoticeView(int /*kind*/) {
    answer(&Listener::onUiViewNotice, Q9QuarvelinS::kViewClosed);
}

std::string Q9QuarvelinSManager::pageOfPromotion(int location) {
    constexpr int kCalendar = 2, kNews = 3;
    const char* page = location == kCalendar ? "/eventCalendar" : location == kNews ? "/noticeList" : nullptr;
    return page ? pageAddress("notice_site", page) : "";
}

void Q9QuarvelinSManager::displayPromotionView(int /*location*/) {
    answer(&Listener::onUiViewPromotion, Q9QuarvelinS::kViewClosed);
}

void Q9QuarvelinSManager::displayCouponView() {
    answer(&Listener::onUiViewCoupon, Q9QuarvelinS::kViewClosed);
}

void Q9QuarvelinSManager::displayCustomerSupportView(int /*kind*/) {
    answer(&Listener::onUiViewCustomerSupport, Q9QuarvelinS::kViewClosed);
}

void Q9QuarvelinSManager::displaySelfCertificationView() {
    answer(&Listener::onUiViewSelfCertification, Q9QuarvelinS::kViewClosed);
}

void Q9QuarvelinSManager::appleGameCenterObserveAuthStatus() {
    answer(&Listener::onAppleGameCenterObserveAuthStatus, Q9QuarvelinS::kGameCenterUnavailable);
}

void Q9QuarvelinSManager::appleGameCenterLogin() {
    answer(&Listener::onAppleGameCenterLogin, false, kNotAvailable.json());
}

void Q9QuarvelinSManager::getAppleGameCenterPlayerID() {
    answer(&Listener::onGetGameCenterPlayerId, std::string());
}

void Q9QuarvelinSManager::quarvelinSLog(int logId, int detailId, Text player, Text description) {
    // The observer is called at once and gets the texts too, whether or not logging is on; the
    // player and the description stay out of the log.
    if (eventObserver)
        eventObserver(logId, detailId, player, description);
    if (m_configuration.useLog)
        mirel2d::log("analytics event %d/%d", logId, detailId);
}
