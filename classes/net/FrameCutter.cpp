/*
 * Walks a string_view over the received bytes, dropping junk and handing out frames that point
 * into the caller's buffer, so that buffer must outlive them unchanged.
 */
#include "net/FrameCutter.h"

#include "net/CCommMsg.h"

#include <algorithm>

namespace {
constexpr size_t kHeaderBytes = FrameHeader::kSize;
}

/// Without a whole header, keeps just the bytes that may still become one.
bool FrameCutter::skipToHeader() {
    if (m_rest.size() < kHeaderBytes)
        return false;
    // Without "GO", find gives npos and min picks the other bound: of 40 bytes, 25 go and 15 stay,
    // one short of a header.
    m_rest.remove_prefix(std::min(m_rest.find("GO"), m_rest.size() - (kHeaderBytes - 1)));
    return m_rest.size() >= kHeaderBytes;
}

std::optional<std::string_view> FrameCutter::next() {
    while (skipToHeader()) {
        int id = 0;
        int bodyLength = 0;
        CCommMsg::CheckInfo(m_rest.data(), &id, &bodyLength);
        if (bodyLength < 0) {
            m_rest.remove_prefix(kHeaderBytes);
            continue;
        }
        // Subtracting from the limit, not adding to the length, keeps a huge announced length from
        // overflowing.
        m_oversized = bodyLength > m_maxFrameLength - FrameHeader::kSize;
        if (m_oversized || m_rest.size() < kHeaderBytes + bodyLength)
            break;

        const std::string_view frame = m_rest.substr(0, kHeaderBytes + bodyLength);
        m_rest.remove_prefix(frame.size());
        return frame;
    }
    return std::nullopt;
}
