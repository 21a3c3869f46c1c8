#pragma once

#include "server/Listener.h"
#include "tests/support/Journey.h"

#include <array>
#include <deque>
#include <functional>
#include <list>

/// The network between a client and the practice server, master and game server alike. It hands frames on one at a
/// time, and can fail after any of them, or be slow, stand still and lose them.
class Relay {
public:
    /// Told of each frame that has been handed on, as "> REQ_SV_LOGIN" or, from the server, "<
    /// RES_SV_LOGIN_ACCEPT". True stops the passing.
    using Watcher = std::function<bool(const std::string& frame)>;

    /// One way through it.
    struct Road {
        double seconds = 0; ///< What each frame takes.
        bool isHeldUp = false;
        /// What comes then never arrives, hang-ups included.
        bool isLost = false;
    };

    /// The server has this process's own address.
    Relay();

    /// Has the server's clients connect here.
    void standBefore(server::Server& server) const;
    /// Options for a journey through this relay, which hands frames on with every turn of the server.
    ///
    ///     Relay line;
    ///     Journey game(line.between());
    ///     line.slowDown(1);
    JourneyOptions between(JourneyOptions options = {});

    Road toServer, toClient;
    /// From now on each frame takes that long, either way.
    void slowDown(double seconds) { toServer.seconds = toClient.seconds = seconds; }
    bool refusesConnections = false;
    /// Whether all that is sent arrives, as far as the client knows.
    bool isWhole() const;

    /// Hands on what has come through, and then any hang-up. True when the watcher has stopped it.
    bool pass(const Watcher& watcher = [](const std::string&) { return false; });
    /// Both ends find all their connections closed. What was not handed on is lost, and the roads are good again.
    void cut();
    /// Only the client does; the server is left waiting.
    void cutClientOff() { cutOff(0); }
    /// The other way round.
    void cutServerOff() { cutOff(1); }

private:
    struct Parcel {
        double due;
        std::optional<server::Frame> frame; ///< None is a hang-up.
    };
    struct Lane {
        std::deque<Parcel> parcels;
        bool hasHungUp = false;
    };
    /// The client's end comes first, and what travels from it.
    struct Link {
        std::array<std::unique_ptr<server::Connection>, 2> ends;
        std::array<Lane, 2> lanes;
        bool isOver = false;
    };

    void accept(server::Listener& listener, uint16_t serverPort);
    void load(Link& link, int from);
    bool unload(Link& link, int from, const Watcher& watcher);
    void cutOff(int end);
    /// The master names the game server, and so does a move to another group's channel; the client is told of the
    /// relay.
    server::Frame redirected(const server::Frame& frame);

    const std::string m_serverAddress = server::Listener::addressOfThisProcess();
    uint16_t m_serverGamePort = 0;
    server::Listener m_master;
    server::Listener m_game{m_master.address()};
    std::list<Link> m_links;
    std::list<Link> m_forsaken;
};
