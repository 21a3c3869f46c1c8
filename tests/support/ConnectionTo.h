#pragma once

#include "net/RawMessages.h"
#include "server/Connection.h"

#include <arpa/inet.h>
#include <sys/socket.h>

#include <memory>
#include <stdexcept>
#include <vector>

/// Null when nobody listens there. Both directions have the same frames, so the server's end of a connection does
/// for a client too.
inline std::unique_ptr<server::Connection> connectionTo(const std::string& address, uint16_t port) {
    const int descriptor = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    auto connection = std::make_unique<server::Connection>(descriptor);
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_port = htons(port);
    inet_pton(AF_INET, address.c_str(), &place.sin_addr);
    if (connect(descriptor, reinterpret_cast<const sockaddr*>(&place), sizeof place) != 0)
        return nullptr;
    return connection;
}

/// What a frame from the server brings: itself, or what the client would read out of the bundle that it is.
inline std::vector<server::Frame> messagesIn(const server::Frame& frame) {
    if (frame.id != MsgId::MSG_USER_PRESS_PACKET)
        return {frame};
    std::string bytes = server::plainBytes(frame);
    CMSG_USER_PRESS_PACKET bundle;
    if (!bundle.Get(bytes.data(), static_cast<int>(bytes.size())))
        throw std::runtime_error("the server sent a damaged bundle");
    std::vector<server::Frame> messages;
    while (const char* inner = bundle.NextFrame()) {
        const FrameHeader header = FrameHeader::of(inner);
        messages.emplace_back(header.id, std::string(inner + FrameHeader::kSize, header.bodyLength));
    }
    return messages;
}
