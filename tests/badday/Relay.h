#pragma once

#include "server/Listener.h"

#include <functional>
#include <list>

/// The network between a client and the practice server, master and game server alike. It hands frames on one at a
/// time, and can fail after any of them.
class Relay {
public:
    /// Told of each frame that has been handed on, as "> REQ_SV_LOGIN" or, from the server, "<
    /// RES_SV_LOGIN_ACCEPT". True stops the passing.
    using Watcher = std::function<bool(const std::string& frame)>;

    explicit Relay(std::string serverAddress) : m_serverAddress(std::move(serverAddress)) {}

    /// What the client must take for the master's.
    const std::string& address() const { return m_master.address(); }

    /// Hands on what waits, and then any hang-up. True when the watcher has stopped it.
    bool pass(const Watcher& watcher);
    /// Both ends find all their connections closed. What was not handed on is lost.
    void cut() { m_links.clear(); }
    /// Only the client does; the server is left waiting.
    void cutClientOff();

private:
    struct Link {
        std::unique_ptr<server::Connection> client;
        std::unique_ptr<server::Connection> server;
    };

    void accept(server::Listener& listener, uint16_t serverPort);
    /// The master names the game server; the client is told of the relay.
    server::Frame redirected(server::Frame frame);

    std::string m_serverAddress;
    uint16_t m_serverGamePort = 0;
    server::Listener m_master{server::Listener::addressOfThisProcess(), server::Listener::kMasterPort};
    server::Listener m_game{m_master.address()};
    std::list<Link> m_links;
    std::list<Link> m_forsaken;
};
