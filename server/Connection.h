#pragma once

#include "server/FrameCoder.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace server {

/// The server's end of one client's connection. Nothing blocks: bytes move during the calls, so a server calls
/// `receive` or `poll` regularly.
class Connection {
public:
    /// Takes over a connected socket.
    explicit Connection(int descriptor);
    /// Hangs up. What the socket has not taken yet is lost.
    ~Connection();
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    /// Takes a protobuf message as well.
    void send(const Frame& frame, Packing packing = Packing::None) { sendBytes(encode(frame, packing)); }
    /// The wire form under this connection's next key, for a caller that wants to split or damage it.
    std::string encode(const Frame& frame, Packing packing = Packing::None);
    void sendBytes(std::string_view bytes);

    /// The client's next frame, when one is whole. Frames that came before the end are still given.
    std::optional<Frame> receive();

    /// Writes what waits and reads what has come, as far as there is room for it.
    void poll();

    /// For a loop to sleep on.
    int descriptor() const { return m_descriptor; }
    /// Bytes that the socket has not taken yet.
    size_t unsent() const { return m_outgoing.size(); }
    /// The client hung up; a reset counts as that too.
    bool ended() const { return m_ended; }
    /// See FrameReader.
    const std::string& fault() const { return m_reader.fault(); }
    const std::string& preamble() const { return m_reader.preamble(); }

private:
    void write();
    void read();

    int m_descriptor;
    uint16_t m_framesSent = 0;
    bool m_ended = false;
    std::string m_outgoing;
    FrameReader m_reader;
};

} // namespace server
