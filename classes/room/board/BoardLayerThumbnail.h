#pragma once

#include "room/board/BoardLayerBase.h"

/// A picture of any rule board: stones only, and no touch. Scale it to the size wanted.
class BoardLayerThumbnail : public BoardLayerBase {
public:
    static BoardLayerThumbnail* create(int ruleBoardId);
    explicit BoardLayerThumbnail(int ruleBoardId) : m_ruleBoardId(ruleBoardId) {}
    bool init() override;

    int GetRuleBoardId() const override { return m_ruleBoardId; }

protected:
    tagPOINTTTYPE lastMove() const override { return kNoBoardPoint; }

private:
    int m_ruleBoardId;
};
