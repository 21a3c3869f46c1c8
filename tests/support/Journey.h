#pragma once

#include "flow/cSceneBase.h"
#include "tests/support/OnScreen.h"
#include "tests/support/Stage.h"
#include "tests/support/TestServer.h"

struct JourneyOptions {
    enum class Player {
        Member,   ///< has signed in before and is set up: stands in the lobby
        Newcomer, ///< signs in for the first time: stands in the lobby, under the first set-up
        Guest,    ///< stands in the lobby
        Nobody,   ///< stands on the login screen
    };

    Player player = Player::Member;
    /// The member's.
    std::string nickname = "Mirae";
    int rank = TestServer::kUsualRank;
    /// False leaves the game on its logo, for a test of the way itself.
    bool travels = true;
    StageOptions stage = {};
    TestServerOptions server = {};
    /// Runs before the launch; the member's account is there by then.
    std::function<void(TestServer&)> prepare = {};
};

/// So that the server is there before the stage, and after it.
struct JourneyServer {
    explicit JourneyServer(const JourneyOptions& options);
    TestServer server;
};

/// A stage on which the game has come all the way to the lobby of a practice server, which takes a turn in every
/// frame. The same test plays the same frames, however busy the machine is.
///
///     Journey game;
///     game.tap("<btn>shop");
///     ASSERT_TRUE(game.reach(SCENE_SHOP));
///     WirePlayer dolsori(game.server, "Dolsori");
///
/// A way that does not lead there throws, and says what is on the screen.
class Journey : public JourneyServer, public Stage {
public:
    using Player = JourneyOptions::Player;
    /// The member's, at the login SDK.
    static constexpr const char* kPlayerId = "JOURNEY1";
    static constexpr const char* kToken = "JOURNEY1SECRETS1";

    explicit Journey(const JourneyOptions& options = {});

    /// The server's side of whoever is signed in.
    server::Account& account();

    /// Frames until that scene is current and stands on the screen. Intro and patch scene pass in long frames, and
    /// their downloads in no time at all.
    [[nodiscard]] bool reach(SCENE scene, double seconds = 20);
    /// The same until any condition holds.
    [[nodiscard]] bool travelUntil(const std::function<bool()>& condition, double seconds = 20);
    /// Frames until the server and the client have nothing more to tell each other.
    void settle();
    /// The same, and until popups have opened or closed.
    void rest();
    /// A tap and a rest.
    void choose(Spot spot);
    /// The back key and a rest.
    void goBack();
    /// Until a notice that goes by itself has gone.
    void awaitNotice();
    /// The lobby's list gets the running live match as a new one.
    void announceLiveMatch();
    /// Whether a visible label holds that text, or the string table's text of that id.
    bool shows(const std::string& textOrId) const;

    /// Ends the program, as a crash or a closed window does, and starts it again with the same folder; then goes to
    /// where a remembered sign-in leads: the lobby, or a game that is still open. `server.restart()` is the other
    /// half.
    void restartClient(SCENE destination = SCENE_LOBBY);
    /// As a bad network does; the client notices in the next frames.
    void cutConnection() { server.cut(account()); }

private:
    void hurryTo(SCENE scene);
    void arriveAt(SCENE scene);
};

/// Whether the program has asked to end.
bool hasQuit();
