#pragma once

#include "platform_common/records/GameRecords.h"
#include "rules/Stone.h"

#include <deque>
#include <functional>
#include <map>
#include <optional>

/// The server's position estimates, each kept for the position that it was asked for, so that none is paid for
/// twice.
///
/// An answer names its board but not the position. But each request has one, and they keep their order, so a late
/// one finds its position too. One request at a time is awaited, for ten seconds at most. After them the next one
/// may go out, even for the same position, but then the player has to agree anew, as both may have their price.
class EstimateCache {
public:
    /// Whether the server estimates boards of that size.
    static bool isPossible(int boardId);
    /// The estimate of what that rule board shows now; null when it has to be asked for.
    const CALCRESULT2* find(int boardId) const;
    /// The same, or its answer is awaited.
    bool isAgreedOn(int boardId) const { return find(boardId) || isAwaited(Position::of(boardId)); }
    /// The popup that has just opened is about what that rule board shows now. Unless that is known or awaited,
    /// `send` asks for it once no other answer is awaited.
    void noteRequest(int boardId, std::function<void()> send);
    /// For the popup, as long as it is open.
    void sendWhenFree();

    /// The oldest request is answered. Whether the popup that opened last is about its position.
    bool store(int boardId, const CALCRESULT2& answer);
    /// It is refused. Whether that popup now waits in vain.
    bool refuse() { return endRequest() && m_asked.empty(); }
    /// No answer comes over a new connection, and no request goes out before the sign-in.
    void forgetAwaited();
    /// After the sign-in: the popup's request goes out again, if it is still to be answered. What was paid for is
    /// had for nothing then, but only once; the next time this gives false, and the popup waits in vain.
    bool repeatRequest();

private:
    /// Everything that an estimate depends on, so neither another game nor a move taken back is mistaken for it.
    struct Position {
        int boardId, lines, moveNum, turn, blackCaptures, whiteCaptures;
        float komi;
        ByteGrid stones;

        static Position of(int boardId);
        auto operator<=>(const Position&) const = default;
    };

    bool isAwaited(const Position& position) const;
    bool endRequest();

    std::map<Position, CALCRESULT2> m_known;
    std::deque<Position> m_asked;    ///< The oldest first.
    double m_freeAt = 0;             ///< when the next one may go out all the same
    std::optional<Position> m_shown; ///< in the popup that opened last
    std::function<void()> m_send;    ///< asks for that one
    bool m_isDue = false;            ///< It is still to be asked for.
    bool m_isRepeated = false;
};
