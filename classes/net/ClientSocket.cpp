/*
 * Runs one non-blocking TCP connection, driven by repeated calls of Update. Connect resolves the
 * host and starts on the first address; Update then waits for the outcome, goes on to the next
 * address after a failure or timeout, and once connected sends queued bytes and reads new ones.
 * Outgoing frames are copied, compressed if wanted, scrambled and queued, while incoming bytes are
 * collected and cut into frames for the delegate. Closing resets the state, both buffers and the
 * key counter, so each connection starts afresh.
 */
#include "net/ClientSocket.h"

#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/base/Settings.h"
#include "net/CCommMsg.h"
#include "net/FrameCutter.h"
#include "platform_common/GameSocket.h"

#include <fcntl.h>
#include <netdb.h>
#include <poll.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

namespace {

constexpr size_t kMaxPreambleLength = 255;

bool shouldRetry() {
    return errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR;
}

/// Which of the events are there now; nothing when that cannot be told.
std::optional<int> pollNow(int descriptor, short events) {
    pollfd request{descriptor, events, 0};
    // An interrupted poll counts as no events, since revents starts at 0; the next Update asks
    // again.
    if (poll(&request, 1, 0) < 0 && !shouldRetry())
        return std::nullopt;
    return request.revents;
}

/// A peer that has gone is an error here, not a signal that ends the program.
ssize_t sendSome(int descriptor, std::string_view bytes) {
    return send(descriptor, bytes.data(), bytes.size(), MSG_NOSIGNAL);
}

} // namespace

// Blocks the calling thread while the name is looked up, unlike the connection attempts. A failed
// lookup gives an empty list, which TryNextAddress reports as kNoAddress.
std::deque<ClientSocket::Address> ClientSocket::Resolve(const std::string& host, uint16_t port) const {
    addrinfo hints{};
    hints.ai_flags = AI_PASSIVE;
    hints.ai_family = AF_UNSPEC;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* results = nullptr;
    if (getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &results) != 0)
        return {};

    std::deque<Address> addresses;
    for (const addrinfo* entry = results; entry; entry = entry->ai_next) {
        addresses.push_back({entry->ai_family, entry->ai_socktype, entry->ai_protocol, {}, entry->ai_addrlen});
        // The address is copied because the attempts go on over later updates, long after
        // freeaddrinfo has released the list.
        std::memcpy(&addresses.back().bytes, entry->ai_addr, entry->ai_addrlen);
    }
    freeaddrinfo(results);
    return addresses;
}

bool ClientSocket::Connect(const std::string& host, uint16_t port, int timeoutSeconds) {
    // Comes first because it destroys the buffers and clears the address list that are set up
    // below. It does not tell the delegate that an earlier connection has ended.
    CloseSocket();
    m_sendBuffer.Init(kSendBufferSize);
    m_receiveBuffer.Init(kReceiveBufferSize);
    m_host = host;
    m_port = port;
    m_timeoutSeconds = timeoutSeconds;
    m_untriedAddresses = Resolve(host, port);
    return TryNextAddress(kNoAddress);
}

// True means only that an attempt is under way; success is announced later, by FinishAttempt. Each
// address that fails at once replaces `lastError`, and the delegate gets just the last one, when
// no address is left. OnDisConnect follows that OnError.
bool ClientSocket::TryNextAddress(ConnectError lastError) {
    while (!m_untriedAddresses.empty()) {
        const auto error = StartAttempt(m_untriedAddresses.front());
        m_untriedAddresses.pop_front();
        if (!error)
            return true;
        lastError = *error;
    }
    if (m_delegate)
        m_delegate->OnError(this, lastError);
    Close(true);
    return false;
}

std::optional<ClientSocket::ConnectError> ClientSocket::StartAttempt(const Address& address) {
    // A descriptor whose connect has failed cannot be used again, and the next address may be of another family.
    CloseDescriptor();
    m_descriptor = socket(address.family, address.type | SOCK_CLOEXEC, address.protocol);
    if (m_descriptor < 0) {
        mirel2d::log("socket error handle -1");
        return kNoAddress;
    }
    prepareGameSocket(m_descriptor);
    const int flags = fcntl(m_descriptor, F_GETFL);
    if (flags < 0)
        return kFlagsUnreadable;
    if (fcntl(m_descriptor, F_SETFL, flags | O_NONBLOCK) < 0)
        return kFlagsUnwritable;
    // EINPROGRESS is the usual answer of a non-blocking connect. One that succeeds at once is also
    // treated as connecting, and the next Update completes it.
    if (connect(m_descriptor, reinterpret_cast<const sockaddr*>(&address.bytes), address.length) < 0 &&
        errno != EINPROGRESS)
        return kFailedAtOnce;

    m_state = State::Connecting;
    m_attemptStart = mirel2d::Clock::monotonicSeconds();
    return std::nullopt;
}

void ClientSocket::FinishAttempt() {
    const auto events = pollNow(m_descriptor, POLLIN | POLLOUT);
    // A socket becomes ready after a failed connect as well as after a successful one, so the
    // pending socket error has to tell them apart.
    int error = 0;
    socklen_t errorSize = sizeof error;
    if (!events) {
        TryNextAddress(kPollFailed);
    } else if (*events == 0) {
        // The time is counted per address: with a timeout of 5 seconds, three silent addresses
        // take more than 15 seconds in all.
        if (mirel2d::Clock::monotonicSeconds() - m_attemptStart > m_timeoutSeconds)
            TryNextAddress(kTimedOut);
    } else if (getsockopt(m_descriptor, SOL_SOCKET, SO_ERROR, &error, &errorSize) < 0 || error != 0) {
        TryNextAddress(kRefused);
    } else {
        m_state = State::Connected;
        m_untriedAddresses.clear();
        // Goes ahead of the delegate's callback, because a frame sent from there would otherwise
        // precede the preamble.
        OnConnect();
        if (m_delegate)
            m_delegate->OnConnect(this);
    }
}

/// A gateway must be told, ahead of all frames, which server is meant.
void ClientSocket::OnConnect() {
    const std::string domain = mirel2d::Settings::get("gateway_domain");
    // The domain may stand anywhere in the host name; an empty setting turns the preamble off.
    if (domain.empty() || m_host.find(domain) == std::string::npos)
        return;
    const std::string preamble = "tgw_17_forward\r\nHost: " + m_host + ": " + std::to_string(m_port) + "\r\n\r\n";
    sendSome(m_descriptor, preamble.substr(0, kMaxPreambleLength));
}

void ClientSocket::Update() {
    if (m_state == State::Connecting)
        return FinishAttempt();
    if (m_state != State::Connected)
        return;

    const auto events = pollNow(m_descriptor, POLLIN | POLLOUT | POLLPRI);
    if (!events || *events & (POLLPRI | POLLNVAL))
        return Close(true);
    if (*events & POLLOUT)
        OnSend();
    // A broken connection is read like any other: what came before the break counts, then the read fails.
    if (*events & (POLLIN | POLLERR | POLLHUP))
        OnReceive();
}

void ClientSocket::SendData(const CCommMsg* message) {
    if (message)
        SendData(message->GetFrame(), message->GetTotalSize());
}

void ClientSocket::SendData(const void* frame, int length) {
    const auto* bytes = static_cast<const char*>(frame);
    if (!IsConnected() || length < FrameHeader::kSize)
        return;
    const FrameHeader original = FrameHeader::of(bytes);
    if (!original.fitsIn(length))
        return;

    // Compressing and scrambling happen in a copy, so the caller's frame stays plain and can be
    // sent again. A frame that is already scrambled goes out unchanged under its own key.
    const PacketPool copy(length);
    const bool isScrambled = original.state == FrameHeader::kScrambled;
    if (!isScrambled && CCommMsg::IsCompress(original.bodyLength))
        length = CCommMsg::CompressAll(bytes, copy.data());
    else
        std::memcpy(copy.data(), bytes, length);

    if (!isScrambled) {
        FrameHeader header = FrameHeader::of(copy.data());
        // The first frame of a connection gets key 1. The key must be in the header before
        // EncodeAll, which derives the scrambling from it.
        header.key = ++m_lastKey;
        header.storeIn(copy.data());
        CCommMsg::EncodeAll(copy.data());
    }
    if (m_sendBuffer.AddData(copy.data(), length) > 0)
        OnSend();
}

/// What cannot be sent stays queued. A lost connection is left for the receiving side to notice.
void ClientSocket::OnSend() {
    if (m_sendBuffer.PeekData().empty())
        return;
    const ssize_t sent = sendSome(m_descriptor, m_sendBuffer.PeekData());
    if (sent > 0)
        m_sendBuffer.DelData(static_cast<int>(sent));
}

void ClientSocket::OnReceive() {
    const std::span<char> space = m_receiveBuffer.FreeSpace();
    const ssize_t received = recv(m_descriptor, space.data(), space.size(), 0);
    if (received > 0) {
        m_receiveBuffer.AddUsedSize(static_cast<int>(received));
        PacketProc();
    } else if (received == 0 || !shouldRetry()) {
        Close(true);
    }
}

void ClientSocket::PacketProc() {
    if (m_delegate)
        m_delegate->OnRecvPacket(this);

    // The cutter looks straight into the receive buffer, so nothing is deleted until the loop is
    // done, and a delegate that needs a frame after its callback must copy it.
    FrameCutter cutter(m_receiveBuffer.PeekData(), kReceiveBufferSize);
    while (const auto frame = cutter.next()) {
        if (m_delegate)
            m_delegate->OnCompletePacket(this, frame->data(), static_cast<int>(frame->size()));
        // The delegate may have closed the connection, which destroys the buffer under the cutter.
        if (!IsConnected())
            return;
    }
    if (cutter.foundOversizedFrame())
        return Close(true);
    // Keeps the start of an unfinished frame for the next read: of 1000 bytes with frames of 400
    // and 500, 900 are deleted and 100 stay.
    m_receiveBuffer.DelData(static_cast<int>(m_receiveBuffer.PeekData().size() - cutter.rest().size()));
}

void ClientSocket::Close(bool notify) {
    // The state is reset before the delegate is told, so its callback finds a closed socket and
    // may connect again.
    CloseSocket();
    if (notify && m_delegate)
        m_delegate->OnDisConnect(this);
}

void ClientSocket::CloseSocket() {
    CloseDescriptor();
    m_state = State::Closed;
    m_lastKey = 0;
    m_untriedAddresses.clear();
    m_sendBuffer.Destroy();
    m_receiveBuffer.Destroy();
}

void ClientSocket::CloseDescriptor() {
    if (m_descriptor < 0)
        return;
    shutdown(m_descriptor, SHUT_RD);
    close(m_descriptor);
    // Makes a repeated call do nothing; closing the old number twice could hit a descriptor that
    // has since been given to something else.
    m_descriptor = -1;
}
