#pragma once

#include "server/Connection.h"

#include <arpa/inet.h>
#include <sys/socket.h>

#include <memory>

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
