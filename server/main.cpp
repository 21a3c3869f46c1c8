/*
 * Runs the practice server as a process. The arguments go in pairs into a CommandLine, and serve()
 * checks the engine, locks the database, builds the server with its services, then alternates
 * waiting and stepping until a signal comes or the players' file is deserted. Failures in serve()
 * travel as exceptions to main(), which prints them and chooses the exit code. The umask and the
 * lock have to come before the Server, which is given the database's path.
 */
#include "mirel2d/base/Paths.h"
#include "server/Services.h"
#include "server/core/Server.h"
#include "server/engine/GnuGo.h"
#include "server/files/Files.h"
#include "server/games/Rooms.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <charconv>
#include <csignal>
#include <cstdio>
#include <span>
#include <system_error>

namespace {

constexpr const char* kUsage = R"(Usage: zuriv_server [OPTION]...
The practice server. It listens on the loopback interface only, until it is interrupted.
  --address A.B.C.D  an address of 127.0.0.0/8 (127.0.0.1)
  --port N           the port of the client's base address (%d)
  --database FILE    where accounts and games are kept (server.sqlite in ~/.local/share/zuriv)
  --engine FILE      the GNU Go program (the system's)
  --seed N           decides all chance (another one each time)
  --invites yes|no   whether a house player invites whoever sits in the lobby (yes)
  --players FILE     end when nobody shares the lock on FILE any more, as the games of ./run do, and no game waits
                     for a player who is away
  --help             show this
)";

constexpr int kBadUsage = 2;
/// A signal that comes just before the loop falls asleep is noticed this much later.
constexpr double kLongestSleepSeconds = 0.5;

struct CommandLine {
    server::Options options{.seed = std::random_device()(), .houseInvites = true};
    std::string engine = server::GnuGo::installedProgram();
    std::string players;

    // False stands both for an unknown option and for a value that does not fit, so main() has one
    // message for the two. An option given twice keeps its last value.
    bool read(std::string_view option, std::string_view value) {
        if (option == "--port")
            return readNumber(value, options.webPort);
        if (option == "--seed")
            return readNumber(value, options.seed);
        if (option == "--invites") {
            options.houseInvites = value == "yes";
            return options.houseInvites || value == "no";
        }
        std::string* text = option == "--address"    ? &options.address
                            : option == "--database" ? &options.database
                            : option == "--engine"   ? &engine
                            : option == "--players"  ? &players
                                                     : nullptr;
        // For an unknown option the pointer is null and nothing is assigned; an empty value is
        // refused as well.
        return text && !(*text = value).empty();
    }

    // from_chars stops at the first character that does not belong to the number, so the end is
    // compared too: "80x" yields 80 but is refused. So is a number beyond the range of the
    // variable passed in.
    static bool readNumber(std::string_view text, auto& number) {
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        return error == std::errc() && end == text.data() + text.size();
    }
};

// The signal handler only sets this, since little else is allowed there; the loop in serve() reads
// it after each step.
volatile std::sig_atomic_t g_interrupted = 0;

/// Opened for its lock, and never closed.
int openForLock(const std::string& path) {
    // A flock belongs to the open file, not to the process. Without O_CLOEXEC a program started
    // from here would inherit the descriptor and could keep the lock after the server's end.
    const int file = ::open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (file < 0)
        throw std::system_error(errno, std::generic_category(), "cannot lock " + path);
    return file;
}

/// If not, this program has the lock until it has ended.
bool isLockedByOthers(int file) {
    // An exclusive lock conflicts with shared ones too, so a single sharer is enough for true.
    // LOCK_NB makes the call fail at once instead of waiting.
    return ::flock(file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
}

void serve(CommandLine commandLine) {
    if (access(commandLine.engine.c_str(), X_OK) != 0)
        throw std::runtime_error("there is no Go engine at " + commandLine.engine + "; install the package gnugo");
    server::Options& options = commandLine.options;
    options.gameData = mirel2d::Paths::packagedFolder();
    if (options.database.empty())
        options.database = mirel2d::Paths::commonFolder() + "server.sqlite";
    // Letters lie in the database, and the tokens that open accounts, so new files are their owner's alone.
    ::umask(S_IRWXG | S_IRWXO);
    // Not the database itself: on a network drive SQLite would meet that lock.
    if (isLockedByOthers(openForLock(options.database + ".lock")))
        throw std::runtime_error("another practice server is using " + options.database);

    // Otherwise a write to a connection that the other end has closed would kill the process
    // instead of failing with EPIPE.
    std::signal(SIGPIPE, SIG_IGN);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP})
        std::signal(signal, [](int) { g_interrupted = 1; });

    server::Server server(options, std::make_unique<server::GnuGo>(options.seed, commandLine.engine));
    // The file is opened once and its descriptor stays in the closure; -1 means that no --players
    // was given, and then the answer is always false.
    const auto isDeserted = [players = commandLine.players.empty() ? -1 : openForLock(commandLine.players)] {
        return players >= 0 && !isLockedByOthers(players);
    };
    server::startServices(server);
    std::printf("The practice server is ready at %s\n", server.service<server::Files>().baseAddress().c_str());
    // Output to a pipe or a file is buffered, so whoever waits there for this line would not get
    // it yet.
    std::fflush(stdout);
    const auto& rooms = server.service<server::Rooms>();
    do {
        server.wait(kLongestSleepSeconds);
        server.step();
        // In this order: the lock would keep out whoever comes back to a game.
    } while (!g_interrupted && (rooms.isAnybodyPlaying() || !isDeserted()));
}

} // namespace

int main(int count, char** values) {
    const std::span arguments(values + 1, count - 1);
    CommandLine commandLine;
    // With "--port 80 --seed", i is 2 at the last option and i + 1 equals the size, 3, so the lone
    // --seed is refused.
    for (size_t i = 0; i < arguments.size(); i += 2) {
        if (std::string_view(arguments[i]) == "--help") {
            std::printf(kUsage, kWebPort);
            return EXIT_SUCCESS;
        }
        if (i + 1 == arguments.size() || !commandLine.read(arguments[i], arguments[i + 1])) {
            std::fprintf(stderr, "zuriv_server: %s is unknown or lacks a good value\n", arguments[i]);
            return kBadUsage;
        }
    }
    try {
        serve(commandLine);
        return EXIT_SUCCESS;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "zuriv_server: %s\n", error.what());
        return EXIT_FAILURE;
    }
}
