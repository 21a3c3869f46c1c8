#pragma once

#include "betting/records/WagerRow.h"
#include "platform_common/records/BettingRecords.h"

/// The row of a lotto entry.
class BetLottoRecordBase : public WagerRow {
public:
    const S_JOIN_LOTTO_INFO& record() const { return m_record; }
    Place place() const override { return {m_record.channel, m_record.channelGroup, m_record.roomNum}; }

protected:
    void show(const S_JOIN_LOTTO_INFO& record, Type type);
    /// The players, which entry it is, and what it has won.
    void showEntry();

private:
    S_JOIN_LOTTO_INFO m_record{};
};

/// An entry whose game is still running. It is selected to watch that game.
class BettingLottoItem : public BetLottoRecordBase {
public:
    static BettingLottoItem* simpleUI(const char* file, const char* scene, const S_JOIN_LOTTO_INFO& record);
    void ClearUI() override;
    void onCommand(mirel2d::Ref*, const char* command) override { selectOnPress(command); }
};

/// An entry whose lotto has been drawn or called off.
class FinalBetLottoItem : public BetLottoRecordBase {
public:
    static FinalBetLottoItem* simpleUI(const char* file, const char* scene, const S_JOIN_LOTTO_INFO& record);
    void ClearUI() override;
};
