/*
 * Each client that connects gets a connection of its own to the real server, and pass() carries
 * frames across each such pair when it is called. The master's answer is rewritten on its way, so
 * that the client comes to the relay's game listener too.
 */
#include "tests/badday/Relay.h"

#include "platform_common/MessageCatalog.h"
#include "platform_common/records/LoginRecords.h"
#include "server/core/Wire.h"
#include "tests/support/ConnectionTo.h"

namespace {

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

void Relay::accept(server::Listener& listener, uint16_t serverPort) {
    while (auto client = listener.accept()) {
        // Without a server at the other end no link is made, and the client's connection is
        // dropped here.
        if (auto server = connectionTo(m_serverAddress, serverPort))
            m_links.push_back({std::move(client), std::move(server)});
    }
}

bool Relay::pass(const Watcher& watcher) {
    accept(m_master, server::Listener::kMasterPort);
    // The port is known only once redirected() has seen the master's answer, which the client
    // needs before it can come here.
    accept(m_game, m_serverGamePort);
    for (Link& link : m_links) {
        while (const auto frame = link.server->receive()) {
            // Sent before the watcher hears of it: a cut at "< X" comes after X was handed on, and
            // later frames stay unread.
            link.client->send(redirected(*frame));
            if (watcher("< " + nameOf(*frame)))
                return true;
        }
        while (const auto frame = link.client->receive()) {
            link.server->send(*frame);
            if (watcher("> " + nameOf(*frame)))
                return true;
        }
    }
    m_links.remove_if([](const Link& link) { return link.client->ended() || link.server->ended(); });
    return false;
}

void Relay::cutClientOff() {
    for (Link& link : m_links)
        link.client.reset();
    // Moved out of m_links because pass() uses both ends of every link there, and kept so that the
    // server's ends stay open.
    m_forsaken.splice(m_forsaken.end(), m_links);
}

server::Frame Relay::redirected(server::Frame frame) {
    auto answer = frame.as<ProtoMSG::RES_MS_DESTSERVERINFO>();
    if (!answer)
        return frame;
    Ms_DestServerInfo destination = readRecord<Ms_DestServerInfo>(answer->di()).value();
    // Must be remembered before the record's port is overwritten with the relay's own.
    m_serverGamePort = static_cast<uint16_t>(destination.port);
    destination.address.set(Utf8View(address()));
    destination.port = m_game.port();
    answer->set_di(recordBytes(destination));
    return *answer;
}
