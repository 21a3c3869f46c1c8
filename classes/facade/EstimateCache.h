#pragma once

#include "platform_common/records/GameRecords.h"
#include "rules/Stone.h"

#include <optional>

/// The server's last position estimate, kept so that the same position is not asked and paid for twice.
///
/// An answer does not say which position it is about, so the position is noted when it is asked for and counts as
/// known only once the answer has come.
class EstimateCache {
public:
    /// The estimate of what that rule board shows now; null when it has to be asked for.
    const CALCRESULT2* find(int boardId) const;
    /// A request for what that rule board shows now goes out.
    void noteRequest(int boardId);
    void store(const CALCRESULT2& answer);

private:
    /// Everything that an estimate depends on, so neither another game nor a move taken back is mistaken for it.
    struct Position {
        int boardId, lines, moveNum, turn, blackCaptures, whiteCaptures;
        float komi;
        ByteGrid stones;

        static Position of(int boardId);
        bool operator==(const Position&) const = default;
    };

    std::optional<Position> m_asked;
    std::optional<Position> m_answered;
    CALCRESULT2 m_answer{};
};
