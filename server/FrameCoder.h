#pragma once

#include "server/Frame.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// The server's side of the frame format. It shares no code with the client's on purpose: a mistake in one of the
// two shows when they talk.
namespace server {

/// What the header says about the body.
enum class Packing : int8_t { None = 0, Wanted = 4, Zlib = 40, NoGain = -1 };

/// Four bytes, the lowest first.
std::string int32Bytes(int64_t value);

/// The form inside a bundle: not scrambled, without key and check word.
std::string plainBytes(const Frame& frame);

/// The form on the wire. With `Packing::Zlib` the body is compressed first.
std::string wireBytes(const Frame& frame, uint16_t key, Packing packing = Packing::None);

/// Like `wireBytes`, but takes the body as it stands, whatever the header claims.
std::string scrambledBytes(const Frame& frame, uint16_t key, Packing claimed);

/// The plain length, then the zlib stream.
std::string compressedBody(std::string_view body);

/// Cuts a client's byte stream into frames. It forgives nothing: the first byte out of order ends the stream.
class FrameReader {
public:
    void append(std::string_view bytes);

    /// False while more than the longest frame waits to be taken, so that a flood stays in the client's socket.
    bool wantsMore() const;

    /// Nothing until another frame is whole, and after a fault.
    std::optional<Frame> next();

    /// What was wrong with the stream; empty while all is well.
    const std::string& fault() const { return m_fault; }
    /// The text that a client sends to a gateway before its first frame; empty when there was none.
    const std::string& preamble() const { return m_preamble; }

private:
    std::string_view unread() const { return std::string_view(m_stream).substr(m_readAt); }
    bool passPreamble();
    const char* headerFault(std::string_view header) const;

    std::string m_stream;
    size_t m_readAt = 0;
    bool m_pastPreamble = false;
    uint16_t m_nextKey = 1;
    std::string m_preamble;
    std::string m_fault;
};

} // namespace server
