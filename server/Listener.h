#pragma once

#include "server/Connection.h"

#include <cstdint>
#include <memory>
#include <string>

namespace server {

/// A port that clients can connect to.
class Listener {
public:
    /// Port 0 takes any free one. Throws std::system_error when the IPv4 address or the port cannot be had.
    explicit Listener(std::string address = "127.0.0.1", uint16_t port = 0);
    ~Listener();
    Listener(const Listener&) = delete;
    Listener& operator=(const Listener&) = delete;

    /// A loopback address that no other running process gets from this function. Master servers that run side by
    /// side need one each, as their port is fixed.
    static std::string addressOfThisProcess();

    const std::string& address() const { return m_address; }
    uint16_t port() const { return m_port; }
    /// For a loop to sleep on.
    int descriptor() const { return m_descriptor; }

    /// Null when no client waits.
    std::unique_ptr<Connection> accept();

private:
    std::string m_address;
    uint16_t m_port = 0;
    int m_descriptor;
};

} // namespace server
