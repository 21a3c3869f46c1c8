/*
 * Runs the practice server in the test's own process, where it moves only when a test lets time
 * pass. Alone, each pass advances the clock and takes one turn of the server's loop. Beside a
 * stage, the stage's frames move the time, and a callback that queues itself again takes the turn.
 * The server can be stopped and started again in between, as its options and the queued callback
 * belong to the fixture and not to the server.
 */
#include "tests/support/TestServer.h"

#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Paths.h"
#include "mirel2d/base/Scheduler.h"
#include "server/Services.h"
#include "server/accounts/Accounts.h"
#include "server/engine/GnuGo.h"
#include "server/files/Files.h"
#include "tests/support/Stage.h"

#include <poll.h>

#include <cstdlib>

namespace {

constexpr const char* kBaseAddressVariable = "ZURIV_BASE_URL";
constexpr const char* kRecordHostVariable = "ZURIV_RECORD_HOST";
constexpr int kLongestThoughtMillis = 120'000;

/// So that a test does not depend on how fast the machine thinks.
void awaitAnswer(const server::Engine& engine) {
    // Blocks in real time, up to 120 seconds for each descriptor, while the set clock stands
    // still.
    for (const int descriptor : engine.descriptors()) {
        pollfd child{descriptor, POLLIN, 0};
        poll(&child, 1, kLongestThoughtMillis);
    }
}

} // namespace

TestServer::TestServer(TestServerOptions options)
    : m_options{.address = server::Listener::addressOfThisProcess(),
                .database = m_folder.path() + "server.sqlite",
                .gameData = mirel2d::Paths::packagedFolder(),
                .seed = options.seed,
                .houseInvites = options.houseInvites},
      m_realEngine(options.realEngine) {
    // Set before start(), so that the services begin at the wall time of a default stage.
    mirel2d::Clock::set(StageOptions().wallSeconds);
    start();
    setenv(kBaseAddressVariable, service<server::Files>().baseAddress().c_str(), true);
    setenv(kRecordHostVariable, address().c_str(), true);
}

TestServer::~TestServer() {
    stop();
    unsetenv(kBaseAddressVariable);
    unsetenv(kRecordHostVariable);
}

void TestServer::start() {
    std::unique_ptr<server::Engine> engine = std::make_unique<server::QuickEngine>();
    if (m_realEngine)
        engine = std::make_unique<server::GnuGo>(m_options.seed);
    m_server = std::make_unique<server::Server>(m_options, std::move(engine));
    m_server->store().run("PRAGMA synchronous = OFF"); // no test waits for the disk, as none cuts the power
    server::startServices(*m_server);
}

void TestServer::stop() {
    m_server.reset();
}

void TestServer::runBeside(Stage& stage) {
    m_stage = &stage;
    turnWithNextFrame();
}

void TestServer::turnWithNextFrame() {
    // The callback holds only a weak pointer: once the fixture is gone the lock fails, and the
    // chain ends.
    mirel2d::scheduler().runOnMainThread([fixture = std::weak_ptr(m_self)] {
        if (const auto self = fixture.lock()) {
            (*self)->turn();
            (*self)->turnWithNextFrame();
        }
    });
}

void TestServer::turn() {
    // A stopped server skips its turn but the chain of callbacks goes on, so start() needs no
    // second runBeside().
    if (!m_server)
        return;
    m_server->step();
    awaitAnswer(m_server->engine());
}

void TestServer::pass(double seconds) {
    // One frame as long as the whole span. The queued callback takes the turn in it, so turn() is
    // not called here.
    if (m_stage)
        return m_stage->runFor(seconds, seconds);
    mirel2d::Clock::advance(seconds);
    turn();
}

void TestServer::step() {
    pass(m_stage ? Stage::kFrameSeconds : kStepSeconds);
}

void TestServer::runFor(double seconds, double stepSeconds) {
    // Rounds to whole steps: one second at 0.02 makes 50 passes, and less than half a step makes
    // none.
    for (long steps = std::lround(seconds / stepSeconds); steps > 0; --steps)
        pass(stepSeconds);
}

bool TestServer::runUntil(const std::function<bool()>& condition, double seconds) {
    // The condition is tried before the deadline, so it still counts when it comes true in the
    // last step.
    for (const double end = server::monotonicSeconds() + seconds; !condition(); step()) {
        if (server::monotonicSeconds() >= end)
            return false;
    }
    return true;
}

server::QuickEngine& TestServer::quickEngine() {
    return dynamic_cast<server::QuickEngine&>(m_server->engine());
}

server::Account& TestServer::member(const std::string& token, const std::string& nickname, int rank) {
    auto& accounts = service<server::Accounts>();
    server::Account& account = accounts.member(token);
    // An account that is already set up keeps its nickname and rank, whatever is passed here.
    if (!account.isSetUp()) {
        accounts.update(account, [&](server::Standing& standing) {
            standing.nickname = nickname;
            standing.rank = rank;
        });
    }
    return account;
}

server::Account& TestServer::account(const std::string& nickname) {
    if (server::Account* found = service<server::Accounts>().byNickname(nickname))
        return *found;
    throw std::runtime_error("the server knows nobody called " + nickname);
}

void TestServer::setMoney(server::Account& account, server::Money money) {
    auto& accounts = service<server::Accounts>();
    core().store().transaction([&] {
        // To go from 500 to 200, it gives 200, which makes 700, and then takes the earlier 500.
        const server::Money before = account.money();
        accounts.give(account, money); // first, as a stake that is set aside cannot be taken
        return accounts.take(account, before);
    });
}

void TestServer::cut(server::Account& player) {
    if (!player.session)
        throw std::runtime_error(player.nickname + " has no connection to cut");
    player.session->close();
    // This turn lets the server deal with the closed session without moving the clock.
    turn();
}
