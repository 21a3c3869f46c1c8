#pragma once

#include "net/StreamBuffer.h"

#include <sys/socket.h>

#include <cstdint>
#include <deque>
#include <optional>
#include <string>

class CCommMsg;
class ClientSocket;

/// Hears what happens to a socket. It may close the socket in any call, but delete it only in OnDisConnect.
class ClientSocketEventDelegate {
public:
    virtual ~ClientSocketEventDelegate() = default;

    virtual void OnConnect(ClientSocket* socket) = 0;
    virtual void OnDisConnect(ClientSocket* socket) = 0;
    /// One whole frame as it came, valid during the call.
    virtual void OnCompletePacket(ClientSocket* socket, const char* frame, int length) = 0;
    /// No address could be reached; the code is a ClientSocket::ConnectError. OnDisConnect follows.
    virtual void OnError(ClientSocket* socket, int code) = 0;
    /// Bytes have arrived.
    virtual void OnRecvPacket(ClientSocket* /*socket*/) {}
};

/// One TCP connection that carries frames. It works only inside Update, and nothing in it waits but the look-up of
/// a host name.
class ClientSocket {
public:
    static constexpr int kSendBufferSize = 655'360;
    /// Also the longest frame that can arrive.
    static constexpr int kReceiveBufferSize = 327'680;

    enum ConnectError {
        kNoAddress = 1, ///< the host is unknown, or no socket could be made
        kPollFailed = 2,
        kFlagsUnreadable = 3,
        kFlagsUnwritable = 4,
        kFailedAtOnce = 5,
        kTimedOut = 6,
        kRefused = 7,
    };

    explicit ClientSocket(ClientSocketEventDelegate* delegate) : m_delegate(delegate) {}
    /// Closes without telling the delegate.
    virtual ~ClientSocket() { CloseSocket(); }
    ClientSocket(const ClientSocket&) = delete;
    ClientSocket& operator=(const ClientSocket&) = delete;

    /// Starts trying the host's addresses in turn, each for the given time. When this returns false the delegate
    /// has been told, and may have deleted the socket.
    bool Connect(const std::string& host, uint16_t port, int timeoutSeconds);
    bool IsConnected() const { return m_state == State::Connected; }
    bool IsClosed() const { return m_state == State::Closed; }

    /// Goes on connecting, sends what waits and receives what is there. The socket may be deleted on return.
    void Update();

    /// Gives the frame the next key, scrambles a copy and sends it. A frame is lost when the socket is not
    /// connected or the send buffer has no room for it.
    void SendData(const CCommMsg* message);
    void SendData(const void* frame, int length);

    /// With `notify` the delegate is told, and may delete the socket.
    void Close(bool notify);
    void CloseSocket();

    /// Whether bytes wait in either direction.
    bool CheckUseBuffer() const { return !m_sendBuffer.PeekData().empty() || !m_receiveBuffer.PeekData().empty(); }

protected:
    struct Address {
        int family;
        int type;
        int protocol;
        sockaddr_storage bytes;
        socklen_t length;
    };

    /// The host's addresses in the order to try them.
    virtual std::deque<Address> Resolve(const std::string& host, uint16_t port) const;

private:
    enum class State { Closed, Connecting, Connected };

    bool TryNextAddress(ConnectError lastError);
    std::optional<ConnectError> StartAttempt(const Address& address);
    void FinishAttempt();
    void CloseDescriptor();

    void OnConnect();
    void OnSend();
    void OnReceive();
    void PacketProc();

    ClientSocketEventDelegate* m_delegate;
    State m_state = State::Closed;
    int m_descriptor = -1;

    std::string m_host;
    uint16_t m_port = 0;
    std::deque<Address> m_untriedAddresses;
    int m_timeoutSeconds = 0;
    double m_attemptStart = 0;

    uint16_t m_lastKey = 0;
    StreamBuffer m_sendBuffer;
    StreamBuffer m_receiveBuffer;
};
