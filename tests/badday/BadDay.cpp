/*
 * Carries out an errand again and again, with a cut connection or a killed program at another
 * point each time, and compares what the client shows with what the database keeps. The parent
 * gives turns to a server child and a client child and passes their frames through the relay.
 * Shared memory carries the clock, the run number and the results: raising the number starts a
 * run, and the client ends it by reporting the same number as finished. A sweep is over when a run
 * goes by without a strike.
 */
#include "tests/badday/BadDay.h"

#include "flow/QuarvelinMgr.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Missing.h"
#include "mirel2d/base/Paths.h"
#include "mirel2d/base/Scheduler.h"
#include "net/NetworkManager.h"
#include "platform_common/data/DataRecords.h"
#include "server/Services.h"
#include "server/accounts/Accounts.h"
#include "server/core/Server.h"
#include "server/engine/QuickEngine.h"
#include "server/shop/Items.h"
#include "state/PlayerMgr.h"
#include "tests/badday/PatientPlayer.h"

#include <gmock/gmock.h>

#include <filesystem>

using mirel2d::Clock;

namespace {

constexpr int64_t kMicros = 1'000'000;
// Counted on the set clock for one run, not in real time.
constexpr int kPatienceSeconds = 150;
/// In turn: the client tries for ten seconds to get back into a game, and then asks.
constexpr int kOutageSeconds[] = {2, 14};
constexpr server::Money kPurse{.gold = 50'000'000, .diamonds = 9'000};
constexpr int kHintsInStock = 500;

void makeMember(server::Server& server) {
    auto& accounts = server.service<server::Accounts>();
    server::Account& member = accounts.member(BadDay::kPlayerId);
    // Every start of the server comes here. Filling the purse again after a kill would hide a
    // loss.
    if (member.isSetUp())
        return;
    accounts.update(member, [](server::Standing& standing) { standing = {.nickname = "Mirae", .rank = 20}; });
    accounts.give(member, kPurse);
    server.service<server::Items>().give(member, kHintItemCode, kHintsInStock);
}

// Puts itself in the queue again after each turn. The time is written before the turn ends, so
// that the parent and the server see this frame's clock. The reference must outlive the queue,
// which it does as part of the shared memory.
void endTurnInEveryFrame(int64_t& wallMicros) {
    mirel2d::scheduler().runOnMainThread([&wallMicros] {
        wallMicros = Clock::wallMicros();
        Child::endTurn();
        endTurnInEveryFrame(wallMicros);
    });
}

Belongings shownBelongings() {
    PlayerMgr& player = *GetPlayerMgr();
    const USERINFO_C& me = player.GetUserInfo();
    const auto hints =
        std::ranges::find_if(player.mobileItems, [](const auto& item) { return item.itemCode == kHintItemCode; });
    // The same five figures in the same order as in `keptBelongings`, since the two results are
    // compared. A player without the hint item has 0 of them.
    return {me.money, player.diamonds, hints == player.mobileItems.end() ? 0 : hints->count,
            std::ssize(player.mails), me.gameCounts[0] + me.gameCounts[1] + me.gameCounts[2]};
}

Belongings keptBelongings(server::Store& database, int64_t account) {
    const auto [gold, diamonds, hints, mails, games] =
        database
            .row<int64_t, int64_t, int64_t, int64_t, int64_t>(R"(
        SELECT gold, diamonds, (SELECT count FROM items WHERE account = key AND item = ?),
            (SELECT count(*) FROM mails WHERE account = key), wins + losses + draws
        FROM accounts WHERE key = ?)",
                                                              kHintItemCode, account)
            .value();
    return {gold, diamonds, hints, mails, games};
}

// For runs in which the relay must not strike: the first way to the lobby, and those where a disk
// trap does the killing.
bool neverFatal(const std::string&) {
    return false;
}

} // namespace

BadDay::BadDay(std::shared_ptr<Errand> errand)
    : m_errand(std::move(errand)), m_serverAddress(server::Listener::addressOfThisProcess()) {
    m_common->wallMicros = StageOptions().wallSeconds * kMicros;
    std::filesystem::create_directory(serverFolder());
    m_folder.write("player/account.ini",
                   std::string("channel = ") + LoginChannel::kGoogle + "\nplayer_id = " + kPlayerId);
    m_folder.write("player/preferences.ini", kOldPreference);
    // Run 0 counts as unfinished, since `finishedRun` starts at -1, so this goes on until the
    // player stands in the lobby.
    run(neverFatal, Mishap::Cut);
}

// The two programs

void BadDay::serve() {
    m_common->serverTrap.watch(serverFolder());
    // A server that starts again takes up the shared time, not the time at which the first one
    // began.
    Clock::set(m_common->wallMicros / kMicros);
    server::Server server(
        {.address = m_serverAddress, .database = databasePath(), .gameData = mirel2d::Paths::packagedFolder()},
        std::make_unique<server::QuickEngine>());
    server::startServices(server);
    m_relay.standBefore(server);
    makeMember(server);

    // `preparedRun` lives in this process. Run 0 is thus not prepared, but a server restarted in
    // the middle of run 3 starts from 0 again and prepares run 3 once more, so an errand's
    // `prepare` has to bear a repetition.
    for (int preparedRun = 0;; server.step()) {
        Child::endTurn();
        // The server's clock moves by exactly what the client's frames have added since its last
        // turn.
        Clock::advance(static_cast<double>(m_common->wallMicros - Clock::wallMicros()) / kMicros);
        if (std::exchange(preparedRun, m_common->run) != m_common->run)
            m_errand->prepare(server);
    }
}

void BadDay::play() {
    setenv("TMPDIR", m_folder.path().c_str(), true); // for the stage's own folder, which a kill leaves behind
    setenv("ZURIV_BASE_URL",
           ("http://" + m_serverAddress + ":" + std::to_string(server::Options().webPort)).c_str(), true);
    m_common->clientTrap.watch(playersFolder());
    // The division drops the fraction, so a client restarted at 5.7 seconds would begin at 5, and
    // the clock would run backwards. One more second makes it 6.
    Stage stage({.wallSeconds = m_common->wallMicros / kMicros + 1,
                 .leavesLogo = true,
                 .beforeLaunch = [this](const TempDir&) {
                     // Replaces the stage's fresh folder, so that a restarted client finds the
                     // files its predecessor left.
                     mirel2d::Paths::setWritableFolder(playersFolder());
                     mirel2d::setMissingListener(
                         [](auto, auto name) { throw std::runtime_error("missing: " + std::string(name)); });
                 }});
    PatientPlayer player(stage);
    GetSceneMgr()->setBackgroundTime(1); // scenes then change without a capture, which is slow to draw
    endTurnInEveryFrame(m_common->wallMicros);

    // The parent notices that time is up, but the client can describe its screen, so the flag
    // makes the client throw.
    while (!m_common->isOutOfPatience) {
        const int run = m_common->run;
        // Unlike the server's `preparedRun`, this is shared. A client that is killed and started
        // again goes on with the errand instead of setting out twice.
        if (std::exchange(m_common->begunRun, run) != run)
            m_errand->setOut(player);
        // The turn can end inside `look`, and the parent may raise the run meanwhile. What is then
        // on the screen must not count for the old run.
        if (player.look() && run == m_common->run && pursueErrand(player)) {
            m_common->shown = shownBelongings();
            m_common->finishedRun = run;
        }
    }
    throw std::runtime_error("the player is stuck: " + player.describeScreen());
}

/// True once it is done, and the player is in a lobby that lives.
bool BadDay::pursueErrand(PatientPlayer& player) {
    const bool isOnErrand = m_common->run > 0;
    // While the errand takes steps of its own, the way to the lobby waits.
    if (isOnErrand && m_errand->pursue(player))
        return false;
    if (player.standsIn(SCENE_LOBBY))
        return (!isOnErrand || m_errand->isDone()) && GetNetworkMgr()->CheckGameServerSocket();
    player.headForLobby();
    return false;
}

// What happens to them

void BadDay::strike(Mishap mishap) {
    if (mishap == Mishap::CutUnnoticedByServer)
        return m_relay.cutClientOff();
    // Both sides are cut before a program is killed. The two writing mishaps do not come through
    // here, as a disk trap brings those about.
    m_relay.cut();
    if (mishap == Mishap::ClientKilled)
        m_client.reset();
    else if (mishap == Mishap::ServerKilled)
        buryServer();
}

void BadDay::buryServer() {
    m_server.reset();
    // Outages take turns: the first death costs 2 seconds, the second 14, the third 2 again.
    m_serverReturnMicros = m_common->wallMicros + kOutageSeconds[m_serverDeaths++ % 2] * kMicros;
}

void BadDay::run(const Relay::Watcher& isFatal, Mishap mishap) {
    const int64_t end = m_common->wallMicros + kPatienceSeconds * kMicros;
    const auto passFrames = [&] {
        if (m_relay.pass(isFatal))
            strike(mishap);
    };
    while (m_common->finishedRun != m_common->run) {
        m_common->isOutOfPatience = m_common->wallMicros > end;
        // The time of return starts at 0, so the first server starts at once.
        if (!m_server && m_common->wallMicros >= m_serverReturnMicros)
            m_server.emplace([this] { serve(); });
        // A turn that fails means that the child has ended, as by its disk trap. The server then
        // stays away for its outage, while the client is replaced in the next round.
        if (m_server && !m_server->takeTurn())
            buryServer();
        // Frames pass after each child's turn, so the client can get the server's answer within
        // the same round. A strike here may take either child away, which is why both are looked
        // at anew.
        passFrames();

        if (!m_client)
            m_client.emplace([this] { play(); });
        if (!m_client->takeTurn())
            m_client.reset();
        passFrames();
    }
}

void BadDay::runAndCheck(const Relay::Watcher& isFatal, Mishap mishap) {
    // The database is open only for a moment, so that a server that starts finds it as the last one left it.
    std::optional<server::Store> database(databasePath());
    const int64_t account = database->value("SELECT key FROM accounts WHERE player_id = ?", kPlayerId).value();
    const Belongings before = keptBelongings(*database, account);
    const int64_t lastOldGame = database->value("SELECT max(number) FROM games").value();
    const int serverDeaths = m_serverDeaths;
    database.reset();

    // Must come before the run is raised, since the new number is what sets the children to work.
    m_errand->reset();
    ++m_common->run;
    try {
        run(isFatal, mishap);
    } catch (const std::runtime_error& error) {
        ADD_FAILURE() << m_point << ": " << error.what();
        return startAfresh();
    }

    SCOPED_TRACE(m_point);
    database.emplace(databasePath());
    const Belongings after = keptBelongings(*database, account);
    EXPECT_EQ(m_common->shown, after);
    // Deaths are compared by their count, which covers kills by the relay and by the disk trap
    // alike.
    m_errand->check(
        {*database, playersFolder(), account, before, after, lastOldGame, m_serverDeaths != serverDeaths});
}

/// So that one sweep tells of all the points that fail.
void BadDay::startAfresh() {
    m_client.reset();
    m_server.reset();
    m_relay.cut();
}

int BadDay::sweep(Mishap mishap, Sample sample) {
    const bool isAtWrite = mishap == Mishap::ServerKilledWriting || mishap == Mishap::ClientKilledWriting;
    return isAtWrite ? sweepWrites(mishap, sample.stride) : sweepFrames(mishap, sample);
}

/// Runs differ a little, as by the colour that is drawn. So a point is known by its frame and how often that has
/// come, and each run strikes at the first that is new.
int BadDay::sweepFrames(Mishap mishap, Sample sample) {
    std::set<std::string> known;
    for (int strikes = 0;; ++strikes) {
        std::map<std::string, int> counts;
        bool hasStruck = false;
        m_point = "in peace";
        const auto isFatal = [&](const std::string& frame) {
            if (!m_errand->isAtRisk())
                return false;
            const std::string point = "after " + frame + " no. " + std::to_string(++counts[frame]);
            // Once the mishap has struck, later points are not entered and stay new for the next
            // run. Points passed over by the stride are entered: with a stride of 4, the first run
            // passes three and strikes at the fourth, and the next passes three new ones and
            // strikes at the eighth.
            if (hasStruck || !known.insert(point).second)
                return false;
            hasStruck =
                known.size() % sample.stride == 0 || testing::Value(frame, testing::ContainsRegex(sample.frames));
            if (hasStruck)
                m_point = point;
            return hasStruck;
        };
        runAndCheck(isFatal, mishap);
        // This run met no new point to strike at, so it was the peaceful one and is not counted.
        if (!hasStruck)
            return strikes;
    }
}

int BadDay::sweepWrites(Mishap mishap, int stride) {
    DiskTrap& trap = mishap == Mishap::ServerKilledWriting ? m_common->serverTrap : m_common->clientTrap;
    for (int strikes = 0;; ++strikes) {
        trap.moments = 0;
        // Strikes in the middle of each stride: 6, 18, 30 for a stride of 12, and 0, 1, 2 for a
        // stride of 1.
        trap.fatalMoment = strikes * stride + stride / 2;
        m_point = "at change no. " + std::to_string(trap.fatalMoment) + " of its files";
        runAndCheck(neverFatal, mishap);
        // The run made too few changes to reach the fatal one, so it passed in peace.
        if (trap.moments <= trap.fatalMoment)
            return strikes;
    }
}
