/*
 * Lets a parent and its forked child run strictly by turns, over a socket pair on which one byte
 * hands over the turn. Whoever has passed it on blocks in recv until a byte comes back. End of
 * file instead means that the other side is gone: the parent then reaps the child and looks at how
 * it ended, and a child left alone exits.
 */
#include "tests/badday/Child.h"

#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstdio>
#include <stdexcept>
#include <system_error>
#include <utility>

namespace {

constexpr int kLineToParent = STDERR_FILENO + 1;

void passTurn(int line) {
    // Without MSG_NOSIGNAL, passing the turn to a dead child would end the parent by SIGPIPE.
    send(line, "", 1, MSG_NOSIGNAL);
}

bool receiveTurn(int line) {
    char token = 0;
    return TEMP_FAILURE_RETRY(recv(line, &token, 1, 0)) == 1;
}

[[noreturn]] void live(const std::function<void()>& life, int line) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    // A connection that the child inherited would stay open after the parent has hung up.
    dup2(line, kLineToParent);
    closefrom(kLineToParent + 1);
    try {
        life();
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
    }
    _exit(EXIT_FAILURE);
}

} // namespace

Child::Child(const std::function<void()>& life) {
    int ends[2];
    std::fflush(nullptr);
    if (socketpair(AF_UNIX, SOCK_STREAM, 0, ends) != 0 || (m_id = fork()) < 0)
        throw std::system_error(errno, std::generic_category(), "no child process");
    if (m_id == 0)
        live(life, ends[1]);
    // If the parent kept this end open too, a child's death would never show as end of file.
    close(ends[1]);
    m_line = ends[0];
    awaitEndOfTurn();
}

Child::~Child() {
    if (m_id > 0) {
        kill(m_id, SIGKILL);
        waitpid(m_id, nullptr, 0);
    }
    close(m_line);
}

bool Child::takeTurn() {
    passTurn(m_line);
    return m_id > 0 && awaitEndOfTurn();
}

bool Child::awaitEndOfTurn() {
    if (receiveTurn(m_line))
        return true;
    int status = 0;
    // The id is given up here, so that the destructor does not signal a process number that may be
    // in use again.
    waitpid(std::exchange(m_id, -1), &status, 0);
    if (!WIFSIGNALED(status) || WTERMSIG(status) != SIGKILL)
        throw std::runtime_error("a child process has failed; its words are above");
    return false;
}

void Child::endTurn() {
    passTurn(kLineToParent);
    if (!receiveTurn(kLineToParent))
        _exit(EXIT_FAILURE);
}
