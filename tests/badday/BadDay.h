#pragma once

#include "tests/badday/Child.h"
#include "tests/badday/DiskTrap.h"
#include "tests/badday/Errand.h"
#include "tests/support/Relay.h"
#include "tests/support/TempDir.h"

#include <map>
#include <optional>
#include <set>

enum class Mishap {
    // After a frame on the wire
    Cut,
    CutUnnoticedByServer,
    ServerKilled,
    ClientKilled,
    // At a change of a file
    ServerKilledWriting,
    ClientKilledWriting,
};

/// Which of the points to try.
struct Sample {
    int stride = 1;
    /// And those after a frame whose name holds a match of this regular expression.
    const char* frames = "^$";
};

/// The real client and the real server, each in a process of its own, with a relay between them. They take turns on
/// one set clock. A program that has been killed is started again on the files that it left.
class BadDay {
public:
    static constexpr const char* kPlayerId = "BADDAY1";
    /// A line that is in the preferences from the start.
    static constexpr const char* kOldPreference = "movetype = 2\n";

    /// Starts both, and brings the player to the lobby. The errand is `sharedWithChildren`.
    explicit BadDay(std::shared_ptr<Errand> errand);

    /// Runs the errand once for each point at which the mishap can strike (or for a sample of them), and once in
    /// peace. The test fails unless the player gets it done and is back in the lobby, the errand's check holds, and
    /// the client shows what the database has. Gives the number of strikes.
    int sweep(Mishap mishap, Sample sample);

private:
    /// What the processes tell each other.
    struct Common {
        int64_t wallMicros = 0; ///< The client's frames move it.
        int run = 0;            ///< Run 0 only leads to the lobby.
        int begunRun = 0;
        int finishedRun = -1;
        bool isOutOfPatience = false;
        Belongings shown;
        DiskTrap serverTrap, clientTrap;
    };

    void serve();
    void play();
    bool pursueErrand(PatientPlayer& player);

    /// Turns until the player has finished.
    void run(const Relay::Watcher& isFatal, Mishap mishap);
    void strike(Mishap mishap);
    void buryServer();
    void startAfresh();
    void runAndCheck(const Relay::Watcher& isFatal, Mishap mishap);
    int sweepFrames(Mishap mishap, Sample sample);
    int sweepWrites(Mishap mishap, int stride);

    std::string serverFolder() const { return m_folder.path() + "server/"; }
    std::string playersFolder() const { return m_folder.path() + "player/"; }
    std::string databasePath() const { return serverFolder() + "server.sqlite"; }

    TempDir m_folder;
    std::shared_ptr<Errand> m_errand;
    std::shared_ptr<Common> m_common = sharedWithChildren<Common>();
    std::string m_serverAddress;
    Relay m_relay;
    std::optional<Child> m_server, m_client;
    int64_t m_serverReturnMicros = 0;
    int m_serverDeaths = 0;
    std::string m_point; ///< Where this run's mishap has struck.
};
