#pragma once

#include "lobby/ResultPopupInfo.h"
#include "platform_common/records/GameRecords.h"
#include "platform_common/records/RoomRecords.h"
#include "rules/Stone.h"

/// What the end of an online game means for the signed-in player, who played it.
class PlayerResult {
public:
    /// The records must outlive it.
    PlayerResult(const BDENDGAME& end, const ROOMINFO& room, eStone colour, int lines);

    /// Fills in the four lines of a game that had a winner.
    void describe(RESULT_POPUP_INFO& info) const;
    /// Stores the new rating, plays the sounds and says what became of the stake.
    void apply() const;
    /// Those of any game's end.
    static void playSounds(int resultKind, bool won);

private:
    bool won() const { return m_end.winner == m_colour; }
    Z4String recordText() const;
    Z4String moneyText() const;
    Z4String costText() const;
    void announceStake() const;

    const BDENDGAME& m_end;
    const ROOMINFO& m_room;
    eStone m_colour;
    bool m_rated; ///< For the rating, with wins and losses of its own.
    int m_oldRating;
    int m_newRating;
};
