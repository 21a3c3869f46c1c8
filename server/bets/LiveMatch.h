#pragma once

#include "server/games/Games.h"

#include <deque>
#include <filesystem>

namespace server {

class ProRecords;

/// The live match that is always on: a professional game, replayed move by move and named as a replay. Like the
/// house players' games it stands still while nobody follows it. Without the records there is none.
class LiveMatch {
public:
    static constexpr double kMoveSeconds = 4;

    explicit LiveMatch(Server& server);

    /// Null between two matches.
    Room* room() const { return m_room; }
    /// Plays the next move, or ends the match after the last.
    void advance();

private:
    void openNext();
    bool open(const std::filesystem::path& file);

    Server& m_server;
    ProRecords& m_records;
    Rooms& m_rooms;
    Games& m_games;
    /// They are in no list and no table; rooms that are still open point at those of earlier matches.
    std::deque<Account> m_professionals;
    Room* m_room = nullptr;
    std::vector<Position::Move> m_moves;
    RecordResult m_result;
    Timer m_next;
};

} // namespace server
