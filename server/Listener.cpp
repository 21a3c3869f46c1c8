#include "server/Listener.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>

namespace server {
namespace {

/// Gives the port that was bound; 0 with errno set on failure.
uint16_t listenOn(int descriptor, const std::string& address, uint16_t port) {
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_port = htons(port);
    if (inet_pton(AF_INET, address.c_str(), &place.sin_addr) != 1) {
        errno = EINVAL;
        return 0;
    }
    const int on = 1;
    socklen_t size = sizeof place;
    auto* generic = reinterpret_cast<sockaddr*>(&place);
    const bool listening = setsockopt(descriptor, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on) == 0 &&
                           bind(descriptor, generic, size) == 0 && listen(descriptor, SOMAXCONN) == 0 &&
                           getsockname(descriptor, generic, &size) == 0;
    return listening ? ntohs(place.sin_port) : 0;
}

} // namespace

Listener::Listener(std::string address, uint16_t port)
    : m_address(std::move(address)), m_descriptor(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {
    if (m_descriptor >= 0)
        m_port = listenOn(m_descriptor, m_address, port);
    if (m_port == 0) {
        const int error = errno;
        close(m_descriptor);
        throw std::system_error(error, std::generic_category(),
                                "cannot listen on " + m_address + ":" + std::to_string(port));
    }
}

Listener::~Listener() {
    close(m_descriptor);
}

std::string Listener::addressOfThisProcess() {
    // Process ids have 22 bits at most; the offset keeps clear of 127.0.x.x, which the system uses.
    constexpr uint32_t kFirst = 0x7F'40'00'00, kProcessIds = 1 << 22;
    // Containers may share the machine's loopback, and each counts its processes from 1: so the container's own
    // number counts too. Those numbers are neighbours, which the odd factor puts far apart.
    constexpr uint32_t kApart = 2'592'223;
    struct stat container {};
    stat("/proc/self/ns/pid", &container);
    const uint32_t id = static_cast<uint32_t>(getpid()) + static_cast<uint32_t>(container.st_ino) * kApart;
    const in_addr address{htonl(kFirst + id % kProcessIds)};
    char text[INET_ADDRSTRLEN];
    return inet_ntop(AF_INET, &address, text, sizeof text);
}

std::unique_ptr<Connection> Listener::accept() {
    const int client = accept4(m_descriptor, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    return client >= 0 ? std::make_unique<Connection>(client) : nullptr;
}

} // namespace server
