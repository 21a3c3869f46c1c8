/*
 * Drives the sign-in SDK and compares, as short strings, what its listener hears. Requests queue
 * their answers; answers() steps a frame, in which they arrive in the order of the requests, and
 * empties the list. The home folder outlasts restart(), so what a fresh SDK object still knows is
 * what was stored. The last test looks at the credentials file by itself.
 */
#include "login/CredentialStore.h"
#include "login/LocalAccount.h"
#include "login/Q9QuarvelinSManager.h"
#include "mirel2d/base/Director.h"
#include "tests/support/LogCapture.h"
#include "tests/support/TempDir.h"

#include <gmock/gmock.h>

#include <filesystem>

using testing::ElementsAre;
using testing::StartsWith;

namespace {

/// Listens to an SDK that is as new as at the start of the program.
class Login : public testing::Test, public Q9QuarvelinS::Listener {
protected:
    Login() { restart(); }

    void restart() {
        // The fresh manager knows no listener, so it has to be set again.
        sdk = {};
        sdk.setListener(this);
    }

    /// Runs a frame and gives what was heard in it.
    std::vector<std::string> answers() {
        EXPECT_THAT(m_heard, testing::IsEmpty()) << "an answer came inside its request";
        mirel2d::Director::getInstance()->step(0);
        return std::exchange(m_heard, {});
    }

    /// Signs in and gives the player's id.
    std::string signIn() {
        sdk.createSession();
        sdk.SignIn();
        sdk.getPlayerId();
        // The id was asked for last, so it is the last answer of the frame; it is empty when
        // signing in failed.
        return answers().back();
    }

    // Declared ahead of sdk, so that it is made before the SDK and destroyed after it.
    TempHome home;
    Q9QuarvelinSManager sdk;

private:
    void hear(const std::string& name, bool success, Text json = "") {
        m_heard.push_back(name + (success ? " ok" : " failed") + json);
    }
    void onSignIn(bool success, int, Text json) override { hear("signIn", success, json); }
    void onChannelSignIn(bool success, Text json) override { hear("channel", success, json); }
    void onConnectToChannel(bool success, Text) override { hear("connect", success); }
    void onGetPlayerId(Text id) override { m_heard.push_back(id); }
    void onGetChannelId(Text id) override { m_heard.push_back(id); }
    void onGetGameToken(Text token) override { m_heard.push_back(token); }
    // Here ok and failed stand for a setting being on or off.
    void onGetAllowPushNotification(bool, Text, bool push, bool, bool atNight) override {
        hear("push", push);
        hear("night", atNight);
    }

    std::vector<std::string> m_heard;
};

TEST_F(Login, AConnectedChannelSignsInByItselfNextTime) {
    const std::string player = signIn();
    ASSERT_NE(player, "");
    // Takes back the signed-in mark, so that isAuthenticated() below shows that connecting a
    // channel sets it.
    sdk.setLogined(false);
    sdk.connectToChannel("GooglePlus");
    sdk.getChannelId("GooglePlus");
    sdk.getChannelId("QuarvelinPC");
    sdk.setAllowPushNotification(true, true, false);
    EXPECT_THAT(answers(), ElementsAre("connect ok", player, ""));
    EXPECT_TRUE(sdk.isAuthenticated());

    restart();
    sdk.createSession();
    sdk.SignIn();
    sdk.getAllowPushNotification();
    // One SignIn() now gives two answers, its own and the channel's, and the channel's id is the
    // player's.
    EXPECT_THAT(answers(), ElementsAre(R"(signIn ok{"channelIds":{"GooglePlus":")" + player + "\"}}",
                                       R"(channel ok{"channel":"GooglePlus"})", "push ok", "night failed"));
}

TEST_F(Login, SigningOutForgetsTheChannelButNotThePlayer) {
    const std::string player = signIn();
    // Either way out leaves a usable session: SignIn() succeeds afterwards without another
    // createSession().
    for (const bool reset : {true, false}) {
        sdk.connectToChannel("QuarvelinPC");
        reset ? sdk.resetSession() : sdk.disconnectFromChannel("QuarvelinPC");
        EXPECT_FALSE(sdk.isAuthenticated());
        sdk.SignIn();
        sdk.getPlayerId();
        EXPECT_THAT(answers(), ElementsAre("connect ok", R"(signIn ok{"channelIds":{}})", player));
    }
}

TEST_F(Login, TheTokenStaysAndIsNeitherShownNorLogged) {
    const LogCapture log;
    sdk.setUseLog(true);
    std::set<std::string> tokens;
    for (int round = 0; round < 2; ++round) {
        const std::string player = signIn();
        sdk.getGameToken();
        const std::string token = answers().back();
        sdk.quarvelinSLog(1, 2, "", token);
        // Also fails for an empty token, since find() gives 0 for an empty text.
        EXPECT_EQ(player.find(token), std::string::npos);
        EXPECT_EQ(log.count(token), 0);
        tokens.insert(token);
    }
    EXPECT_EQ(tokens.size(), 1u);
}

TEST_F(Login, FailuresAreAnswersToo) {
    sdk.SignIn(); // without a session
    sdk.connectToChannel("GooglePlus");
    sdk.getGameToken();
    EXPECT_THAT(answers(), ElementsAre(StartsWith(R"(signIn failed{"result":{"code":)"), "connect failed", ""));

    std::filesystem::create_directory(home.path() + "account.ini"); // so that it cannot be written
    EXPECT_EQ(signIn(), "");
    EXPECT_FALSE(sdk.isAuthenticated());

    sdk.getPlayerId();
    // The listener goes while an answer is still queued, so the answer is dropped in the frame.
    sdk.setListener(nullptr);
    EXPECT_THAT(answers(), testing::IsEmpty());
}

TEST_F(Login, ABrokenAccountFileStartsAfresh) {
    home.write("account.ini", "\x01\xFF\nplayer_id = a\"b\nchannel = \"}\n");
    sdk.createSession();
    sdk.SignIn();
    EXPECT_THAT(answers(), ElementsAre(R"(signIn ok{"channelIds":{}})"));
    // The damaged file has been replaced by a readable account with a token.
    EXPECT_NE(LocalAccount::load().token, "");
}

TEST(CredentialStore, CountsOnlyWhileItIsPrivate) {
    using std::filesystem::perms;
    const TempHome home;
    const LogCapture log;
    EXPECT_EQ(CredentialStore::get("ID"), "");

    home.write("credentials.ini", "PW = open sesame\n");
    std::filesystem::permissions(home.path() + "credentials.ini", perms::owner_read);
    EXPECT_EQ(CredentialStore::get("PW"), "open sesame");
    EXPECT_EQ(CredentialStore::get("ID"), "");

    std::filesystem::permissions(home.path() + "credentials.ini", perms::owner_read | perms::group_read);
    EXPECT_EQ(CredentialStore::get("PW"), "");
    // The single line is for the file that its group could read; a missing file or key is passed
    // over in silence.
    EXPECT_THAT(log.lines(), ElementsAre(testing::HasSubstr("credentials.ini: ignored")));
}

} // namespace
