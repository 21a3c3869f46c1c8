/*
 * Plays the real client against a scripted opponent over a relay that can be cut, on the real
 * clock. One group of methods leads to a certain moment of a game, and another brings on a mishap
 * there. Then `liveFor` or `liveOn` lets time pass in small moments, in which both players act,
 * the screen is compared with the server's game and new words go into a diary. `liveOn` waits for
 * a quiet lobby and then settles the gold against the games in the database.
 */
#include "tests/badday/BadLine.h"

#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "lobby/ResultPopup.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Scheduler.h"
#include "net/NetworkManager.h"
#include "room/RoomBase.h"
#include "room/board/BoardLayerBase.h"
#include "server/accounts/Accounts.h"
#include "server/shop/Benefits.h"
#include "state/PlayerMgr.h"
#include "tests/support/GameOnScreen.h"
#include "tests/support/Screen.h"
#include "ui/popup/BaseZ4Popup.h"
#include "z4/system/Z4Device.h"

#include <gtest/gtest.h>

using server::monotonicSeconds;

namespace {

constexpr server::Money kPurse{.gold = 5'000'000, .diamonds = 1'000};
constexpr double kLongestMoment = 0.1;
constexpr double kPatienceSeconds = 200;
constexpr double kRestSeconds = 4;
/// How long somebody sits in a room for the other's terms, and before a finished game.
constexpr double kHopefulSeconds = 15, kReadingSeconds = 2;
/// What is on its way explains a difference for so long.
constexpr double kSettlingSeconds = 2.5;

// Turns friendly terms into a graded game with a stake, so that a result moves gold.
BDPLAY gameForGold(int lines) {
    BDPLAY terms = WireGamer::friendlyGame(0, lines);
    terms.rule.gameKind = kGradedGame;
    terms.rule.betRangeIndex = 8;
    terms.rule.stakeIndex = 1;
    return terms;
}

/// The scene, and what its popups say. Numbers are left out, as clocks would be news all the time.
std::string wordsOnScreen() {
    std::string words = sceneClass();
    for (BaseZ4Popup* popup : Stage::findAll<BaseZ4Popup>()) {
        words += " {";
        for (const auto* label : Stage::findAll<mirel2d::CCZ4Font>(popup))
            words += label->getText() + "|";
        words += "}";
    }
    // Line breaks go too, so that an entry in the diary stays on one line.
    std::erase_if(words, [](char letter) { return letter == '\n' || (letter >= '0' && letter <= '9'); });
    return words;
}

bool isBoardShown() {
    return !Stage::findAll<BoardLayerBase>().empty();
}

} // namespace

// `throughRelay` uses `relay` while `table` is being built, so `relay` must be declared before it.
// The last game's number is taken before anything is played, and `checkAccount` counts the games
// after it.
BadLine::BadLine()
    : table(throughRelay()), dolsori(table.game.server, table.other, gameForGold(9)),
      m_player(table.game, kLongestMoment),
      m_lastOldGame(table.game.server.core().store().value("SELECT max(number) FROM games").value()) {
    table.game.server.setMoney(table.other.account(), kPurse);
    settleDown();
}

JourneyOptions BadLine::throughRelay() {
    JourneyOptions options;
    options.prepare = [](TestServer& server) { server.setMoney(server.account("Mirae"), kPurse); };
    return relay.between(options);
}

BadLine::~BadLine() {
    // The status belongs to the whole process and would otherwise stay off for the next test if
    // this one stopped halfway.
    z4SetNetworkStatus(kZ4NetworkAvailable);
}

// Needed after every launch, as `restartClient` shows: a new client has neither this setting nor
// the queued call.
void BadLine::settleDown() {
    GetSceneMgr()->setBackgroundTime(1); // scenes then change without a capture, which is slow to draw
    passInEveryFrame();
}

void BadLine::passInEveryFrame() {
    // Queues itself again each time, so the relay keeps passing frames as long as the client runs.
    // The call holds `this`, which must still exist when it comes.
    mirel2d::scheduler().runOnMainThread([this] {
        relay.pass();
        passInEveryFrame();
    });
}

// Ways to a moment

void BadLine::findDolsori() {
    Journey& game = table.game;
    game.choose("<btn>waiting");
    game.tap("<btn>search_cancel");
    game.tap("<input>search");
    game.type("Dolsori\n");
    game.step();
    game.choose("<btn>ask");
}

void BadLine::inviteDolsori() {
    // Stops at the question, so that a mishap can also come before the answer.
    findDolsori();
    table.game.choose("<btn>yes");
    table.other.acceptInvitation();
    table.awaitOffer("<btn>accept");
}

void BadLine::hearTerms(int lines) {
    table.enterRoom();
    table.other.challenge(gameForGold(lines));
    table.awaitOffer("<btn>accept");
}

void BadLine::playUntil(bool isOwnTurn, int lines) {
    hearTerms(lines);
    table.game.tap("<btn>accept");
    table.awaitStart();
    table.open();
    // The colours can fall either way. If it is the wrong side's turn, one stone passes it on.
    if (table.judge->isTurnOf(table.colour) != isOwnTurn)
        table.move(freePoint(*table.judge));
}

void BadLine::askPlayerToCount() {
    playUntil(false);
    table.other.askToCount();
    table.awaitOffer("<btn>yes");
}

void BadLine::win() {
    playUntil(true, 19);
    table.other.resign();
    table.awaitResult();
    // The result was seen outside `passMoment`, so it has to be noted here, or `checkAccount`
    // would miss it.
    m_hasReadResult = true;
}

// Mishaps

void BadLine::loseNetworkFor(double seconds) {
    // The status changes before the cut, so that the client already finds no network when it loses
    // the connection.
    z4SetNetworkStatus(kZ4NoNetwork);
    relay.cut();
    liveFor(seconds);
    z4SetNetworkStatus(kZ4NetworkAvailable);
}

void BadLine::restartServerAfter(double seconds) {
    TestServer& server = table.game.server;
    server.stop();
    relay.cut();
    relay.refusesConnections = true;
    // Only the client is looked after here. `passMoment` would ask a stopped server for its game.
    for (const double end = monotonicSeconds() + seconds; monotonicSeconds() < end;)
        m_player.look();
    server.start();
    // The relay must stand before the restarted core by the time it accepts connections again.
    relay.standBefore(server.core());
    relay.refusesConnections = false;
}

void BadLine::restartClient() {
    relay.cut();
    table.game.relaunch();
    table.game.server.runBeside(table.game);
    settleDown();
}

void BadLine::stayInBackground(double seconds) {
    table.game.enterBackground();
    // The opponent goes on living while the client is away, but the screen is not compared.
    for (const double end = monotonicSeconds() + seconds; monotonicSeconds() < end; dolsori.live())
        table.game.runFor(kLongestMoment, kLongestMoment);
    table.game.enterForeground();
}

// What happens then

void BadLine::liveFor(double seconds) {
    for (const double end = monotonicSeconds() + seconds; monotonicSeconds() < end;)
        passMoment();
}

void BadLine::liveOn() {
    double restsSince = kNever;
    for (const double end = monotonicSeconds() + kPatienceSeconds; monotonicSeconds() < end;) {
        passMoment();
        const bool isAtRest = PatientPlayer::standsIn(SCENE_LOBBY) && !BaseZ4Popup::topmost() &&
                              GetNetworkMgr()->CheckGameServerSocket();
        // Keeps the earliest moment of an unbroken rest. At rest since second 10, the player is
        // done shortly after 14, but a popup at 12 starts the count anew.
        restsSince = isAtRest ? std::min(restsSince, monotonicSeconds()) : kNever;
        if (monotonicSeconds() - restsSince > kRestSeconds)
            return checkAccount();
    }
    ADD_FAILURE() << "the player is stuck: " << m_player.describeScreen();
}

void BadLine::passMoment() {
    const bool canAct = m_player.look();
    dolsori.live();
    // Compared before the player's next step, so that a fresh tap does not count as a difference.
    compareScreen();
    noteWhatIsTold();
    if (canAct)
        takeStep();
}

void BadLine::takeStep() {
    const RoomBase* room = GameSystem()->FindActiveRoom();
    const bool isPlaying = room && room->CheckOnGame();
    if (isPlaying || PatientPlayer::standsIn(SCENE_LOBBY))
        m_idleSince = kNever;
    if (PatientPlayer::standsIn(SCENE_LOBBY))
        return;
    if (!PatientPlayer::standsIn(SCENE_GAME))
        return m_player.headForLobby();
    if (isPlaying) {
        // From here on the player must be told how the game ended, and `noteWhatIsTold` clears
        // this.
        m_isOwedResult = true;
        if (room->CheckMyTurn())
            placeStoneOrResign();
        return;
    }
    // Time in a room without a running game. The player leaves after 2 seconds if the game is
    // over, and after 15 if it is still waiting for one.
    m_idleSince = std::min(m_idleSince, monotonicSeconds());
    const bool isOver = room && room->GetRoomState() == RoomState::Ended;
    if (monotonicSeconds() - m_idleSince > (isOver ? kReadingSeconds : kHopefulSeconds))
        m_player.press({"<btn>close"});
}

void BadLine::placeStoneOrResign() {
    const server::Game* game = judge();
    if (m_stonesToPlace == 0)
        m_player.press({"<btn>giveup"});
    else if (m_player.press({"<btn>chacksu"}))
        --m_stonesToPlace;
    else if (game && isBoardShown())
        table.game.tap(crossing(freePoint(*game)));
}

// What must hold

const server::Game* BadLine::judge() {
    // Asked afresh each time, as a restart or a new game replaces the object. Null means that the
    // player has no game on the server.
    TestServer& server = table.game.server;
    const server::Room* room = server.service<server::Rooms>().gameRoomOf(server.account("Mirae"));
    return room ? room->game.get() : nullptr;
}

void BadLine::compareScreen() {
    const server::Game* game = judge();
    const RoomBase* room = GameSystem()->FindActiveRoom();
    // Both sides must have a game, a board and a whole connection. Otherwise a difference says
    // nothing, and its clock starts again.
    const bool isComparable = game && room && room->CheckOnGame() && PatientPlayer::standsIn(SCENE_GAME) &&
                              isBoardShown() && GetNetworkMgr()->CheckGameServerSocket() && relay.isWhole();
    const double delay = relay.toServer.seconds + relay.toClient.seconds;
    const std::string difference =
        isComparable ? OnlineTable::difference(*game, game->colourOf(table.game.account()), 2 + delay) : "";
    m_differsSince = difference.empty() ? kNever : std::min(m_differsSince, monotonicSeconds());
    // With half a second of delay each way, a difference may last 3.5 seconds. `exchange` lets the
    // failure be reported once and not in every later moment.
    if (monotonicSeconds() - m_differsSince > kSettlingSeconds + delay && !std::exchange(m_hasDiffered, true))
        ADD_FAILURE() << difference;
}

void BadLine::noteWhatIsTold() {
    if (!Stage::findAll<ResultPopup>().empty() || screenSays("our game with ")) {
        m_isOwedResult = false;
        m_hasReadResult = true;
    }
    if (std::string words = wordsOnScreen(); words != m_lastWords) {
        m_diary += std::to_string(std::lround(monotonicSeconds())) + " s: " + words + "\n";
        m_lastWords = std::move(words);
    }
}

void BadLine::checkAccount() {
    const server::Account& me = table.game.account();
    // The two comparisons agree if the player won. For White and a win by White both are false, so
    // the winnings count. If they disagree, the stake is lost, and a game without a winner moves
    // nothing.
    const auto games = table.game.server.core().store().rows<int64_t>(
        "SELECT CASE WHEN winner = 0 THEN 0 WHEN (black = ?1) = (winner = ?2) THEN winnings ELSE -stake END "
        "FROM games WHERE ?1 IN (black, white) AND number > ?3",
        me.key, STONE_BLACK, m_lastOldGame);
    int64_t due = kPurse.gold;
    for (const auto& [gain] : games)
        due += gain - server::benefitsOf(0).playCost;
    EXPECT_EQ(me.money().gold, due) << "after " << games.size() << " games";
    EXPECT_EQ(int64_t{GetPlayerMgr()->GetUserInfo().money}, me.money().gold) << "on the screen";
    // Fails if a game seen running was never followed by its result, or if games have ended and no
    // result was read at all.
    EXPECT_FALSE(m_isOwedResult || (!games.empty() && !m_hasReadResult)) << "a game has ended without a word";
}
