/*
 * Moves bytes between a socket and two buffers. Outgoing bytes are offered to the socket at once,
 * and what it refuses waits in `m_outgoing` for the next send, `poll` or `receive`. Incoming bytes
 * go to the FrameReader, which `receive` asks for whole frames.
 */
#include "server/Connection.h"

#include "platform_common/GameSocket.h"

#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>

namespace server {
namespace {

bool worthRetrying() {
    return errno == EAGAIN || errno == EINTR;
}

} // namespace

Connection::Connection(int descriptor) : m_descriptor(descriptor) {
    prepareGameSocket(m_descriptor);
}

Connection::~Connection() {
    // Closing over unread bytes would reset the connection and could cost the client our last frames.
    poll();
    close(m_descriptor);
}

std::string Connection::encode(const Frame& frame, Packing packing) {
    // Each call uses up a key, even if its bytes are never sent. The first key is 1, and 65535 is
    // followed by 0.
    return wireBytes(frame, ++m_framesSent, packing);
}

void Connection::sendBytes(std::string_view bytes) {
    m_outgoing += bytes;
    write();
}

std::optional<Frame> Connection::receive() {
    // Buffered frames go first, without touching the socket.
    if (auto frame = m_reader.next())
        return frame;
    poll();
    return m_reader.next();
}

void Connection::poll() {
    write();
    read();
}

void Connection::write() {
    if (m_outgoing.empty())
        return;
    // MSG_NOSIGNAL turns a write to a closed peer into an error; otherwise SIGPIPE could end the
    // process.
    const ssize_t sent = ::send(m_descriptor, m_outgoing.data(), m_outgoing.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
    // After a partial write the rest stays queued in order; a lasting error drops it, so `unsent`
    // falls to 0.
    if (sent > 0)
        m_outgoing.erase(0, sent);
    else if (!worthRetrying())
        m_outgoing.clear();
}

void Connection::read() {
    char chunk[16'384];
    while (!m_ended && m_reader.wantsMore()) {
        const ssize_t received = recv(m_descriptor, chunk, sizeof chunk, MSG_DONTWAIT);
        if (received > 0)
            m_reader.append({chunk, static_cast<size_t>(received)});
        else if (received < 0 && worthRetrying())
            return;
        else
            m_ended = true;
    }
}

} // namespace server
