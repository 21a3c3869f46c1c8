#pragma once

#include "betting/records/WagerRow.h"
#include "platform_common/records/BettingRecords.h"

/// The row of a bet.
class BetRecordBase : public WagerRow {
public:
    enum class Style { Plain, Folded, Unfolded };

    Style GetStyle() const { return m_style; }
    void SetStyle(Style style) { m_style = style; }
    const S_FINALBET_INFO& record() const { return m_record; }
    Place place() const override { return {m_record.channel, m_record.channelGroup, m_record.roomNum}; }

protected:
    void show(const S_FINALBET_INFO& record, Type type, Style style);
    /// The captions, the players and the date.
    void showGame();

private:
    S_FINALBET_INFO m_record{};
    Style m_style = Style::Plain;
};

/// A bet on a game that is still running. It is selected to watch that game.
class BettingItem : public BetRecordBase {
public:
    static BettingItem* simpleUI(const char* file, const char* scene, const S_FINALBET_INFO& record);
    void ClearUI() override;
    void onCommand(mirel2d::Ref*, const char* command) override { selectOnPress(command); }
};

/// A settled bet. Unfolded, it shows how its payout is made up.
class FinalBetItem : public BetRecordBase {
public:
    static FinalBetItem* simpleUI(const char* file, const char* scene, const S_FINALBET_INFO& record, Style style);
    void ClearUI() override;
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void showDetails();
};
