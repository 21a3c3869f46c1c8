#pragma once

#include "net/CCommMsg.h"
#include "server/FrameCoder.h"

#include <chrono>
#include <functional>
#include <sstream>
#include <string>
#include <thread>

/// "47 4F" as two bytes.
inline std::string hex(const std::string& digits) {
    std::istringstream in(digits);
    std::string bytes;
    for (int byte; in >> std::hex >> byte;)
        bytes += static_cast<char>(byte);
    return bytes;
}

inline std::string bytesOf(const CCommMsg& message) {
    return {message.GetFrame(), static_cast<size_t>(message.GetTotalSize())};
}

inline std::string bodyOf(const CCommMsg& message) {
    return bytesOf(message).substr(FrameHeader::kSize);
}

/// A frame as the client's socket would put it on the wire.
inline std::string scrambled(std::string frame, uint16_t key) {
    FrameHeader header = FrameHeader::of(frame.data());
    header.key = key;
    header.storeIn(frame.data());
    CCommMsg::EncodeAll(frame.data());
    return frame;
}

/// What the client makes of bytes from the wire, read from a block of exactly their size.
inline std::optional<server::Frame> readByClient(std::string_view wire) {
    std::vector<char> exact(wire.begin(), wire.end());
    CCommMsg message;
    if (!message.GetHeader(exact.data(), static_cast<int>(exact.size())))
        return std::nullopt;
    return server::Frame(FrameHeader::of(message.GetFrame()).id, bodyOf(message));
}

/// Whether a packed message accepts this body.
template <class Message>
bool reads(Message& message, const std::string& body) {
    std::string wire = server::wireBytes({Message::kId, body}, 1);
    return message.Get(wire.data(), static_cast<int>(wire.size()));
}

/// Repeats `work` until the condition holds. Sockets run on real time, whatever the game's clock says.
[[nodiscard]] inline bool repeatUntil(const std::function<void()>& work, const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        work();
        std::this_thread::yield();
    }
    return true;
}
