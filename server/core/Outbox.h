#pragma once

#include "server/Connection.h"

#include <optional>
#include <vector>

namespace server {

/// What a client is sent and has not gone out yet. A client handles one frame from the wire in each frame that it
/// draws, but all the messages of a bundle at once. So what comes up in one turn of the loop goes as one bundle,
/// and a client that has several frames to handle gets the next when it has caught up.
class Outbox {
public:
    explicit Outbox(Connection& connection) : m_connection(connection) {}
    /// Sends what waits.
    ~Outbox() { send(); }
    Outbox(const Outbox&) = delete;

    void add(Frame frame) { m_frames.push_back(std::move(frame)); }
    size_t bytes() const;

    /// At the end of each turn.
    void sendWhenDue();
    /// Nothing while nothing waits.
    std::optional<double> secondsToSend() const;

private:
    using Frames = std::vector<Frame>;

    void send();
    Frames::const_iterator endOfBundle(Frames::const_iterator first) const;

    Connection& m_connection;
    Frames m_frames;
    double m_clientIsBusyUntil = 0;
};

} // namespace server
