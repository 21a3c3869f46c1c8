#pragma once

#include "platform_common/records/GameRecords.h"
#include "rules/RecordResult.h"
#include "rules/Stone.h"
#include "server/engine/Position.h"

#include <vector>

namespace server {

/// Who owns what, and what that comes to by territory, prisoners and komi.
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

    /// Adds a map of owners up exactly as a client does that is sent it.
    static Score of(const Position& position, const ByteGrid& owners);
    /// With these stones off the board, each empty region goes to the one colour around it.
    static Score withDead(const Position& position, const std::vector<tagPOINTTTYPE>& dead);

    int blackLeadTenths() const { return black.tenths - white.tenths; }
    RecordResult result() const { return RecordResult::byCount(blackLeadTenths()); }
    CALCRESULT2 record() const;
};

} // namespace server
