#pragma once

#include <cstdint>
#include <ostream>
#include <string>

class PatientPlayer;

namespace server {
class Server;
class Store;
} // namespace server

/// What a player owns.
struct Belongings {
    int64_t gold = 0;
    int64_t diamonds = 0;
    int64_t hints = 0;
    int64_t mails = 0;
    int64_t countedGames = 0; ///< The wins, losses and draws of the profile.

    bool operator==(const Belongings&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const Belongings& has) {
        return out << has.gold << " gold, " << has.diamonds << " diamonds, " << has.hints << " hints, " << has.mails
                   << " mails, " << has.countedGames << " games";
    }
};

/// What there is to go by once an errand has been run.
struct Aftermath {
    server::Store& database;
    const std::string& playersFolder;
    int64_t accountKey;
    /// As the database has them.
    Belongings before, after;
    /// The number of the latest kept game, before.
    int64_t lastOldGame;
    bool serverWasKilled;
};

/// Something that a player sets out to do, from the lobby and back to it, again and again. The object is shared by
/// all processes, and so its members are what a person remembers when a program has died.
class Errand {
public:
    /// In the test, before each run.
    virtual void reset() {}
    /// In the server, before each run and after each start.
    virtual void prepare(server::Server&) {}
    /// In the client, to begin a run.
    virtual void setOut(PatientPlayer&) {}
    /// In the client, after each look at the screen: at most one step. False when there is none to take here.
    virtual bool pursue(PatientPlayer&) { return false; }
    /// Whether all that is left is to get back to the lobby.
    virtual bool isDone() const { return true; }
    /// In the test: whether a frame that passes now is one to strike after.
    virtual bool isAtRisk() const { return true; }
    /// In the test, after each run.
    virtual void check(const Aftermath&) const = 0;

protected:
    ~Errand() = default;
};
