/*
 * Talks to a child over one socket that is both its input and its output. `send` queues a batch
 * and starts writing; each `poll` writes what is left, reads what has come, cuts it into answers
 * and hands them over once there are as many as commands. Once `m_broken` is set it stays so:
 * reading and writing stop, and `poll` gives nothing more.
 */
#include "server/engine/GtpProcess.h"

#include "server/core/Time.h"

#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <utility>

namespace server {

GtpProcess::GtpProcess(const std::vector<std::string>& commandLine) {
    // A socket rather than pipes: writing to a dead child then raises no signal.
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) {
        m_broken = true;
        return;
    }
    m_socket = ends[0];

    std::vector<char*> arguments;
    arguments.reserve(commandLine.size() + 1);
    for (const std::string& argument : commandLine)
        arguments.push_back(const_cast<char*>(argument.c_str()));
    arguments.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    // A connection that the child inherited would stay open after the server has hung up.
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
    if (posix_spawn(&m_child, arguments.front(), &actions, nullptr, arguments.data(), environ) != 0) {
        m_child = -1;
        m_broken = true;
    }
    posix_spawn_file_actions_destroy(&actions);
    // The child has its own copies. Were this one left open, the child's death would not show as
    // the end of the stream in `read`.
    close(ends[1]);
}

GtpProcess::~GtpProcess() {
    if (m_socket >= 0)
        close(m_socket);
    if (m_child > 0) {
        kill(m_child, SIGKILL);
        // Reaps the child, which would otherwise stay a zombie while the server runs.
        waitpid(m_child, nullptr, 0);
    }
}

void GtpProcess::send(const std::vector<std::string>& commands) {
    // Answers are matched to commands by number alone, so a batch sent before the last was handed
    // over would mix with it.
    m_expected = commands.size();
    m_lastSignOfLife = monotonicSeconds();
    for (const std::string& command : commands)
        m_outgoing += command + '\n';
    write();
}

std::optional<std::vector<std::string>> GtpProcess::poll() {
    write();
    read();
    takeAnswers();
    if (m_broken || m_expected == 0 || m_answers.size() < m_expected)
        return {};
    m_expected = 0;
    return std::exchange(m_answers, {});
}

double GtpProcess::secondsSilent() const {
    return monotonicSeconds() - m_lastSignOfLife;
}

void GtpProcess::write() {
    if (m_broken || m_outgoing.empty())
        return;
    const ssize_t sent = ::send(m_socket, m_outgoing.data(), m_outgoing.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
    // The socket may take only a part. The rest waits for the next `poll`, as does everything when
    // the socket is full.
    if (sent >= 0)
        m_outgoing.erase(0, static_cast<size_t>(sent));
    else
        m_broken = errno != EAGAIN && errno != EINTR;
}

void GtpProcess::read() {
    char buffer[4096];
    while (!m_broken) {
        const ssize_t got = recv(m_socket, buffer, sizeof buffer, MSG_DONTWAIT);
        if (got < 0 && (errno == EAGAIN || errno == EINTR))
            return;
        // Zero bytes mean that the child has closed its end.
        m_broken = got <= 0;
        if (m_broken)
            return;
        m_incoming.append(buffer, static_cast<size_t>(got));
        m_lastSignOfLife = monotonicSeconds();
    }
}

/// An answer is "= text" or "? error", and ends with an empty line.
void GtpProcess::takeAnswers() {
    constexpr std::string_view kEnd = "\n\n";
    for (size_t end = m_incoming.find(kEnd); end != m_incoming.npos; end = m_incoming.find(kEnd)) {
        // "= Q16" and its empty line become " Q16": the space after the sign stays.
        if (m_incoming.front() == '=')
            m_answers.push_back(m_incoming.substr(1, end - 1));
        else
            m_broken = true;
        m_incoming.erase(0, end + kEnd.size());
    }
}

} // namespace server
