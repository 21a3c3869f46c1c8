#pragma once

#include "server/core/Server.h"
#include "server/engine/QuickEngine.h"
#include "tests/support/TempDir.h"

#include <functional>
#include <memory>
#include <string>

class Stage;

struct TestServerOptions {
    /// GNU Go in place of the quick engine.
    bool realEngine = false;
    bool houseInvites = false;
    uint32_t seed = 1;
};

/// The whole practice server inside the test's process, on this process's own loopback address, with a set clock
/// and an empty database. It works only while the test lets time pass.
///
///     TestServer server;                        // alone: `runFor` and the waits of a WirePlayer move the clock
///     WirePlayer mirae(server, "Mirae");
///
///     TestServer server;                        // with the game: make it first, as it sets the base address
///     Stage stage;
///     server.runBeside(stage);                  // from now on every frame holds a turn of its loop
class TestServer {
public:
    explicit TestServer(TestServerOptions options = {});
    ~TestServer();
    TestServer(const TestServer&) = delete;

    void runBeside(Stage& stage);

    /// One frame, beside a stage; else one turn of the loop, a fiftieth of a second later.
    void step();
    /// Longer steps make long waits cheaper: `runFor(600, 1.0)`.
    void runFor(double seconds, double stepSeconds = kStepSeconds);
    /// False when the condition does not hold within that much of the server's time. While the real engine is
    /// thinking, that time stands still.
    [[nodiscard]] bool runUntil(const std::function<bool()>& condition, double seconds = 10);
    /// Before a step that is to read what was just sent: some systems deliver it only after a moment.
    void awaitMessage() { m_server->wait(0.01); }

    /// Ends the server, with all its connections. The database stays.
    void stop();
    void start();
    void restart() {
        stop();
        start();
    }

    server::Server& core() { return *m_server; }
    template <class Service>
    Service& service() {
        return m_server->service<Service>();
    }
    /// Not with `realEngine`.
    server::QuickEngine& quickEngine();

    /// The member with that token, made and set up if need be, so that a sign-in skips the first set-up.
    server::Account& member(const std::string& token, const std::string& nickname, int rank = kUsualRank);
    /// Throws when nobody has that nickname.
    server::Account& account(const std::string& nickname);
    void setMoney(server::Account& account, server::Money money);
    /// Breaks the player's connection, as a bad network does.
    void cut(server::Account& player);

    const std::string& address() const { return m_options.address; }
    const std::string& databasePath() const { return m_options.database; }

    /// 11 kyu.
    static constexpr int kUsualRank = 20;

private:
    static constexpr double kStepSeconds = 0.02;

    void pass(double seconds);
    void turn();
    void turnWithNextFrame();

    TempDir m_folder;
    server::Options m_options;
    bool m_realEngine;
    std::unique_ptr<server::Server> m_server;
    Stage* m_stage = nullptr;
    /// The stage's scheduler reaches this fixture through it, whichever of the two ends first.
    std::shared_ptr<TestServer*> m_self = std::make_shared<TestServer*>(this);
};
