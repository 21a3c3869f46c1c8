#pragma once

#include "platform_common/records/GameRecords.h"
#include "rules/Stone.h"

#include <functional>
#include <map>
#include <optional>

/// The server's position estimates, each kept for the position that it was asked for, so that none is paid for
/// twice.
///
/// An answer names its board but not the position. So one request at a time is under way, and the next one goes out
/// after its answer, or after ten seconds. From then on the same position may be asked for again, but not by itself,
/// as it would be paid for again too.
class EstimateCache {
public:
    /// The estimate of what that rule board shows now; null when it has to be asked for.
    const CALCRESULT2* find(int boardId) const;
    /// The same, or its answer is awaited.
    bool isAgreedOn(int boardId) const { return find(boardId) || isAwaited(Position::of(boardId)); }
    /// The popup that has just opened is about what that rule board shows now. Unless that is known or awaited,
    /// `send` asks for it once no other answer is awaited.
    void noteRequest(int boardId, std::function<void()> send);
    /// For the popup, as long as it is open.
    void sendWhenFree();

    // The request ends with an answer or a refusal. Both tell whether the popup that opened last is about its
    // position.

    bool store(int boardId, const CALCRESULT2& answer);
    bool endRequest();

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

    std::map<Position, CALCRESULT2> m_known;
    std::optional<Position> m_asked;
    double m_freeAt = 0;             ///< when the next one may go out all the same
    std::optional<Position> m_shown; ///< in the popup that opened last
    std::function<void()> m_send;    ///< Null when there is nothing to ask for.
};
