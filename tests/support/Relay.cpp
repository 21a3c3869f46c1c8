/*
 * Stands between client and server with two listeners of its own, and pairs each client connection
 * it takes with one to the server. With every pass, arriving frames are queued with the time at
 * which they are due, and those that are due go out at the other end. Frames from the server that
 * name the game server are rewritten to name the relay, which remembers the real port; only after
 * that can a game connection be linked. Cutting destroys connection ends, or parks the surviving
 * ones where pass no longer visits them.
 */
#include "tests/support/Relay.h"

#include "platform_common/MessageCatalog.h"
#include "platform_common/Protocol.h"
#include "platform_common/records/LoginRecords.h"
#include "server/core/Server.h"
#include "server/core/Wire.h"
#include "server/files/Files.h"
#include "tests/support/ConnectionTo.h"

namespace {

/// In a Link.
constexpr int kClient = 0, kServer = 1;

/// As far beyond the processes' own addresses as those are many.
std::string secondAddressOfThisProcess() {
    constexpr uint32_t kProcessIds = 1 << 22;
    return inet_ntoa({htonl(ntohl(inet_addr(server::Listener::addressOfThisProcess().c_str())) + kProcessIds)});
}

/// Those of all its messages.
std::string nameOf(const server::Frame& frame) {
    std::string name;
    for (const server::Frame& message : messagesIn(frame)) {
        const std::string_view type = MessageCatalog::typeOf(message.id);
        name += (name.empty() ? "" : " ") +
                (type.empty() ? "message " + std::to_string(message.id) : std::string(type));
    }
    return name;
}

} // namespace

// The server's master uses the same port, hence the second address.
Relay::Relay() : m_master(secondAddressOfThisProcess(), kMasterPort) {}

void Relay::standBefore(server::Server& server) const {
    std::string name(server::Files::kVersionFolder);
    name += "Real.ServerState.json"; // in one statement, GCC 12 takes this for an overflow
    server.service<server::Files>().serve(name, R"({"ServerList":[{"ServerCode":"q9orvun","MasterIP":")" +
                                                    m_master.address() + R"("}]})");
}

JourneyOptions Relay::between(JourneyOptions options) {
    // The caller's own preparation is moved into the new one and runs first. The subscription
    // keeps a pointer to this relay, which must therefore outlive the server's turns.
    options.prepare = [this, prepare = std::move(options.prepare)](TestServer& server) {
        if (prepare)
            prepare(server);
        standBefore(server.core());
        server.core().turnEnded.subscribe([this] { pass(); });
    };
    return options;
}

void Relay::accept(server::Listener& listener, uint16_t serverPort) {
    while (auto client = listener.accept()) {
        // The client's connection is dropped as it goes out of scope. The same happens below when
        // the server cannot be reached.
        if (refusesConnections)
            continue;
        if (auto server = connectionTo(m_serverAddress, serverPort))
            m_links.emplace_back().ends = {std::move(client), std::move(server)};
    }
}

bool Relay::pass(const Watcher& watcher) {
    accept(m_master, kMasterPort);
    accept(m_game, m_serverGamePort);
    for (Link& link : m_links) {
        for (const int from : {kServer, kClient}) {
            load(link, from);
            if (unload(link, from, watcher))
                return true;
        }
    }
    // Links are removed only here, after both directions have had their turn. A pass that the
    // watcher stops leaves them, and the remaining parcels, to the next one.
    m_links.remove_if([](const Link& link) { return link.isOver; });
    return false;
}

void Relay::load(Link& link, int from) {
    const Road& road = from == kClient ? toServer : toClient;
    // Fixed on arrival: changing the road's seconds later does not hurry what is already queued.
    const double due = server::monotonicSeconds() + road.seconds;
    server::Connection& end = *link.ends[from];
    Lane& lane = link.lanes[from];
    while (auto frame = end.receive()) {
        // Frames on a lost road are read all the same, or they would turn up once the road is good
        // again.
        if (!road.isLost)
            lane.parcels.push_back({due, std::move(frame)});
    }
    // Queued behind the last frames, and just once. The exchange comes before the test of isLost,
    // so a hang-up on a lost road is used up and is not reported later.
    if (end.ended() && !std::exchange(lane.hasHungUp, true) && !road.isLost)
        lane.parcels.push_back({due, std::nullopt});
}

bool Relay::unload(Link& link, int from, const Watcher& watcher) {
    const Road& road = from == kClient ? toServer : toClient;
    auto& parcels = link.lanes[from].parcels;
    // Only the front is looked at, which keeps the order: a frame due at 11 behind one due at 15
    // waits until 15.
    while (!road.isHeldUp && !parcels.empty() && parcels.front().due <= server::monotonicSeconds()) {
        const std::optional<server::Frame> frame = std::move(parcels.front().frame);
        // Gone from the queue before the watcher is asked, so the frame at which it stops has been
        // sent and is not sent twice.
        parcels.pop_front();
        if (!frame) {
            link.isOver = true;
            return false;
        }
        link.ends[1 - from]->send(from == kServer ? redirected(*frame) : *frame);
        if (watcher((from == kServer ? "< " : "> ") + nameOf(*frame)))
            return true;
    }
    return false;
}

bool Relay::isWhole() const {
    const auto works = [](const Road& road) { return !road.isHeldUp && !road.isLost; };
    // A forsaken link that still has its client's end is a connection the client believes in,
    // though nothing travels on it.
    return works(toServer) && works(toClient) &&
           std::ranges::all_of(m_forsaken, [](const Link& link) { return !link.ends[kClient]; });
}

void Relay::cut() {
    m_links.clear();
    m_forsaken.clear();
    // This resets the delay too, so slowDown has to be called again after a cut.
    toServer = toClient = {};
}

void Relay::cutOff(int end) {
    toServer = toClient = {};
    for (Link& link : m_links)
        link.ends[end].reset();
    // The surviving ends are kept open here; destroying them would tell the other side of the cut.
    m_forsaken.splice(m_forsaken.end(), m_links);
}

server::Frame Relay::redirected(const server::Frame& frame) {
    std::vector<server::Frame> messages = messagesIn(frame);
    for (server::Frame& message : messages) {
        if (auto answer = message.as<ProtoMSG::RES_MS_DESTSERVERINFO>()) {
            Ms_DestServerInfo destination = readRecord<Ms_DestServerInfo>(answer->di()).value();
            // The real port must be read before the relay's own overwrites it, or the relay would
            // later connect to a wrong one.
            m_serverGamePort = static_cast<uint16_t>(destination.port);
            destination.address.set(Utf8View(m_master.address()));
            destination.port = m_game.port();
            answer->set_di(recordBytes(destination));
            message = *answer;
        } else if (auto move = message.as<ProtoMSG::MSG_SV_DESTCHANNELINFO>()) {
            m_serverGamePort = static_cast<uint16_t>(move->port());
            move->set_domain(server::wireText(m_master.address()));
            move->set_port(m_game.port());
            message = *move;
        }
    }
    return messages.size() == 1 ? messages.front() : server::Frame::bundle(messages);
}
