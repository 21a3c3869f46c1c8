#pragma once

#include <memory>
#include <string>
#include <string_view>

/// The test agent's outer end: a Unix socket that only its owner may use, with one JSON object on each line.
///
///     {"id": 1, "type": 0, "name": "GetScene", "arg": "", "position": [0, 0, 1, 1]}   ->   {"id": 1, "reply":
///     "..."}
///
/// "arg" and "position" may be left out; any other line gets {"error": "..."}. A new harness takes the place of the
/// last. The next request is read only when the last reply is out, so one that does not read costs the game
/// nothing.
class AgentSocket {
public:
    /// To be opened before the launch. Null, and a log line, when the path cannot be had.
    static std::unique_ptr<AgentSocket> open(const std::string& path);
    ~AgentSocket();
    AgentSocket(const AgentSocket&) = delete;
    AgentSocket& operator=(const AgentSocket&) = delete;

    /// Once before each frame; it never waits.
    void poll();

private:
    AgentSocket(std::string path, int listener);
    void hangUp();
    void receive();
    void send();
    void takeRequest(std::string_view line);

    std::string m_path;
    int m_listener;
    int m_harness = -1;
    std::string m_incoming;
    std::string m_outgoing;
};
