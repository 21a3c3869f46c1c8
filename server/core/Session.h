#pragma once

#include "server/core/Outbox.h"

#include <memory>
#include <utility>

namespace server {

class Account;

/// One client's connection to the master or the game server. Only signing in deals with sessions; every other
/// service speaks to an `Account`.
class Session {
public:
    enum class Port { Master, Game };

    Session(Port port, std::unique_ptr<Connection> connection) : port(port), m_connection(std::move(connection)) {}

    void send(Frame frame) {
        if (!m_isClosing)
            m_outbox.add(std::move(frame));
    }
    /// Hangs up at the end of the loop's turn; nothing more is read or sent.
    void close() { m_isClosing = true; }
    bool isClosing() const { return m_isClosing; }
    size_t unsentBytes() const { return m_connection->unsent() + m_outbox.bytes(); }
    /// So much waits to be sent that whatever the client can do without is left out.
    bool isFarBehind() const { return unsentBytes() > kMostChatter; }
    Connection& connection() { return *m_connection; }
    Outbox& outbox() { return m_outbox; }

    const Port port;
    /// Who has signed in here, if anybody.
    Account* account = nullptr;

private:
    static constexpr size_t kMostChatter = 256 << 10;

    std::unique_ptr<Connection> m_connection;
    Outbox m_outbox{*m_connection};
    bool m_isClosing = false;
};

} // namespace server
