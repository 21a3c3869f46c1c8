#pragma once

#include "flow/cSceneBase.h"

/// Replays the record on RULEBOARD_GIBO.
class GiboViewScene : public cSceneBase {
public:
    /// Called before an estimate is asked for. True: that of this move was shown again, and none is needed.
    bool CheckCalcPower(int boardId, int move);
};
