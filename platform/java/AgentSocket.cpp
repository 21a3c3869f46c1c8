/*
 * Carries requests from a socket into the game and the game's answers back, one step per poll and
 * without threads. A complete line in m_incoming becomes a call of onMessage; the answer comes
 * back through the entries that the constructor defines in javaSide, waits in m_outgoing and
 * leaves at a later send. The buffers have no lock, so those entries must be called on the thread
 * that polls. Any lasting socket error ends in hangUp, which leaves the listener open for the next
 * harness.
 */
#include "java/AgentSocket.h"

#include "java/JavaNatives.h"
#include "java/JavaSide.h"
#include "mirel2d/base/Log.h"

#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <optional>

namespace {

// In bytes, and tested only while the line's end has not arrived.
constexpr std::size_t kLongestRequest = 64 * 1024;

// Without an id the member is left out, as for errors and async texts. The writer escapes line
// breaks inside the text, so the one added at the end is the only one on the line.
std::string replyLine(std::optional<int> id, const char* member, const std::string& text) {
    rapidjson::StringBuffer buffer;
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
    writer.StartObject();
    if (id) {
        writer.Key("id");
        writer.Int(*id);
    }
    writer.Key(member);
    writer.String(text.data(), static_cast<rapidjson::SizeType>(text.size()));
    writer.EndObject();
    return std::string(buffer.GetString(), buffer.GetSize()) + '\n';
}

/// Empty for a member that is missing or no text.
std::string textMember(const rapidjson::Value& object, const char* name) {
    const bool isText = object.HasMember(name) && object[name].IsString();
    return isText ? std::string(object[name].GetString(), object[name].GetStringLength()) : std::string();
}

/// Nothing when the members are of the wrong kinds.
std::optional<YrbRequest> requestOf(const rapidjson::Value& object) {
    const auto isInt = [&](const char* name) { return object.HasMember(name) && object[name].IsInt(); };
    // The order matters: members may be looked up only once the value is known to be an object.
    // "type" and "name" are checked here so that takeRequest can read them without tests.
    if (!object.IsObject() || !isInt("id") || !isInt("type") || !object.HasMember("name") ||
        !object["name"].IsString())
        return std::nullopt;
    YrbRequest request{object["id"].GetInt(), textMember(object, "arg"), {}};
    if (!object.HasMember("position"))
        return request;
    if (!object["position"].IsArray())
        return std::nullopt;
    // A single entry that is no number refuses the whole request.
    for (const rapidjson::Value& number : object["position"].GetArray()) {
        if (!number.IsNumber())
            return std::nullopt;
        request.position.push_back(static_cast<float>(number.GetDouble()));
    }
    return request;
}

/// -1, with errno set, on failure.
int listenAt(const std::string& path) {
    sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
    // One byte must stay free for the closing zero, which comes from the zeroed address, since
    // copy() writes none.
    if (path.size() >= sizeof address.sun_path) {
        errno = ENAMETOOLONG;
        return -1;
    }
    path.copy(address.sun_path, path.size());
    // Only a socket is removed. Any other file at the path stays, and bind then fails.
    if (std::error_code ignored; std::filesystem::is_socket(path, ignored))
        unlink(path.c_str()); // left by a game that was killed

    // The file gets the rights of the socket, so it is never open to others.
    const int listener = socket(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    // The chain stops at the first step that fails.
    if (listener < 0 ||
        (fchmod(listener, S_IRUSR | S_IWUSR) == 0 &&
         bind(listener, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0 && listen(listener, 4) == 0))
        return listener;
    close(listener);
    return -1;
}

} // namespace

std::unique_ptr<AgentSocket> AgentSocket::open(const std::string& path) {
    const int listener = listenAt(path);
    if (listener < 0) {
        mirel2d::log("The agent cannot listen at %s: %s", path.c_str(), std::strerror(errno));
        return nullptr;
    }
    return std::unique_ptr<AgentSocket>(new AgentSocket(path, listener));
}

// The entries hold `this`, so they must not outlive the object; the destructor clears them.
AgentSocket::AgentSocket(std::string path, int listener) : m_path(std::move(path)), m_listener(listener) {
    auto& agent = javaSide().Yrb;
    agent.initialize.define([] { return true; });
    // An answer may come after the harness has left. The next send then fails on the descriptor
    // -1, and hangUp empties the buffer.
    agent.sendMessage.define(
        [this](int id, const std::string& reply) { m_outgoing += replyLine(id, "reply", reply); });
    agent.sendAsyncMessage.define([this](const std::string& text) {
        if (m_harness >= 0)
            m_outgoing += replyLine(std::nullopt, "async", text);
    });
}

AgentSocket::~AgentSocket() {
    javaSide().Yrb = {};
    hangUp();
    close(m_listener);
    unlink(m_path.c_str());
}

// Both buffers go too, so that a new harness gets neither half a request nor an answer meant for
// the last one.
void AgentSocket::hangUp() {
    if (m_harness >= 0)
        close(m_harness);
    m_harness = -1;
    m_incoming.clear();
    m_outgoing.clear();
}

void AgentSocket::poll() {
    // The listener does not block; with nobody waiting this gives -1 and the present harness
    // stays.
    if (const int newcomer = accept4(m_listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC); newcomer >= 0) {
        hangUp();
        m_harness = newcomer;
    }
    send();
    // Asked after the send, which may have hung up or got only part of the text out. Unsent bytes
    // hold back the next request.
    if (m_harness < 0 || !m_outgoing.empty())
        return;
    // When two requests arrive together, the second is still in the buffer at the next poll and is
    // taken without reading again.
    if (m_incoming.find('\n') == m_incoming.npos)
        receive();
    if (const std::size_t end = m_incoming.find('\n'); end != m_incoming.npos) {
        takeRequest(std::string_view(m_incoming).substr(0, end));
        // The request was a view into this buffer, so it is erased only after the call.
        m_incoming.erase(0, end + 1);
    } else if (m_incoming.size() > kLongestRequest) {
        m_outgoing = replyLine(std::nullopt, "error", "the line is too long");
        send();
        // The rest of an endless line cannot be told from a new request, so the connection is
        // given up.
        hangUp();
    }
}

void AgentSocket::receive() {
    char bytes[4096];
    const ssize_t count = recv(m_harness, bytes, sizeof bytes, 0);
    if (count > 0)
        m_incoming.append(bytes, static_cast<std::size_t>(count));
    else if (count == 0 || errno != EAGAIN)
        hangUp();
}

void AgentSocket::send() {
    if (m_outgoing.empty())
        return;
    // MSG_NOSIGNAL turns a closed connection into an error instead of a signal that would end the
    // game. The socket may take only part: of 8000 bytes with 5000 taken, 3000 wait for the next
    // poll.
    const ssize_t count = ::send(m_harness, m_outgoing.data(), m_outgoing.size(), MSG_NOSIGNAL);
    if (count >= 0)
        m_outgoing.erase(0, static_cast<std::size_t>(count));
    else if (errno != EAGAIN)
        hangUp();
}

void AgentSocket::takeRequest(std::string_view line) {
    rapidjson::Document object;
    // The iterative parser does not recurse, so deeply nested input cannot use up the call stack.
    object.Parse<rapidjson::kParseIterativeFlag>(line.data(), line.size());
    if (const auto request = object.HasParseError() ? std::nullopt : requestOf(object))
        javaNatives().YrbNativeBinder.onMessage(object["type"].GetInt(), textMember(object, "name"), *request);
    else
        m_outgoing = replyLine(std::nullopt, "error", R"(a request is a JSON object with "id", "type" and "name")");
}
