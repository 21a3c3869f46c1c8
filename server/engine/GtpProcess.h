#pragma once

#include <sys/types.h>

#include <optional>
#include <string>
#include <vector>

namespace server {

/// A child process that speaks the Go Text Protocol. Nothing blocks: commands go out and answers come in during
/// `poll`.
class GtpProcess {
public:
    /// The program and its arguments. One that cannot be started is `broken` at once.
    explicit GtpProcess(const std::vector<std::string>& commandLine);
    /// Ends the child, whatever it is doing.
    ~GtpProcess();
    GtpProcess(const GtpProcess&) = delete;
    GtpProcess& operator=(const GtpProcess&) = delete;

    /// One batch at a time.
    void send(const std::vector<std::string>& commands);
    /// The answers to the batch, without their "=", once all of them are there.
    std::optional<std::vector<std::string>> poll();

    /// The child is gone, or has refused a command.
    bool broken() const { return m_broken; }
    /// Since it was sent its batch, or last said something.
    double secondsSilent() const;
    int descriptor() const { return m_socket; }

private:
    void write();
    void read();
    void takeAnswers();

    pid_t m_child = -1;
    int m_socket = -1;
    bool m_broken = false;
    double m_lastSignOfLife = 0;
    std::string m_outgoing;
    std::string m_incoming;
    size_t m_expected = 0;
    std::vector<std::string> m_answers;
};

} // namespace server
