#pragma once

#include "platform_common/records/BettingRecords.h"
#include "ui/layer/CCZ4UILayerEx.h"

/// The row of a game that the player has played for a stake.
class BetMoneyItem : public CCZ4UILayerEx {
public:
    static BetMoneyItem* simpleUI(const char* file, const char* scene, const S_FINALBATTLE_INFO& record);
    virtual void ClearUI();

private:
    S_FINALBATTLE_INFO m_record{};
};
