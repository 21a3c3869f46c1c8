#pragma once

#include "facade/EstimateCache.h"
#include "platform_common/MessageId.h"

class BoardLayerBase;
namespace mirel2d {
class Node;
}

/// The estimates of a board that only this client has, a replay or a try-out. Those of rooms are the facade's.
/// They are shown on the board and in the estimate popup, which is a child of the screen.
class OwnBoardEstimates {
public:
    explicit OwnBoardEstimates(mirel2d::Node& screen) : m_screen(screen) {}

    /// Shows the last estimate again when it is that of the board's position. False when one has to be asked for.
    bool showKnown(BoardLayerBase& board);
    /// Keeps the server's answer, when it is for this board, and shows it while the position is still the same.
    void receiveAnswer(BoardLayerBase& board, const ProtoMSG::RES_SV_CALC_POWER_RESULT& answer);

private:
    bool show(BoardLayerBase& board) const;

    mirel2d::Node& m_screen;
    EstimateCache m_cache;
};
