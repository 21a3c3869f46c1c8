#pragma once

#include "platform_common/records/GameRecords.h"
#include "rules/RecordResult.h"
#include "rules/Stone.h"
#include "server/engine/Position.h"

#include <vector>

namespace server {

/// Who owns what, and what that comes to by territory, prisoners and komi. How far it can be relied on while
/// somebody would play on, `isSettled` and `isDecided` tell.
struct Score {
    /// An owner's strength when there is no doubt.
    static constexpr int kCertain = 100;

    struct Side {
        int territory = 0; ///< The points under dead stones included.
        int dead = 0;      ///< The other side's stones that lie in it.
        int tenths = 0;    ///< All of it, with prisoners and komi, in tenths of a point.
    };

    ByteGrid owners{}; ///< Positive black, negative white; living stones belong to their colour.
    std::vector<tagPOINTTTYPE> deadStones;
    Side black;
    Side white;
    int lines = 0;
    int openPoints = 0; ///< Those that may still change hands, as the engine sees it.

    /// Adds a map of owners up exactly as a client does that is sent it.
    static Score of(const Position& position, const ByteGrid& owners);
    /// With these stones off the board, each empty region goes to the one colour around it.
    static Score withDead(const Position& position, const std::vector<tagPOINTTTYPE>& dead);

    int blackLeadTenths() const { return black.tenths - white.tenths; }
    RecordResult result() const { return RecordResult::byCount(blackLeadTenths()); }
    /// Hardly anything is left to play for, so nobody loses by counting now.
    bool isSettled() const { return openPoints * 7 <= lines * lines; }
    /// `result` names the right winner: the game is settled, or one side is too far ahead to be caught up with.
    bool isDecided() const;
    CALCRESULT2 record() const;
};

} // namespace server
