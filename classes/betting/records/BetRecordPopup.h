#pragma once

#include "betting/records/BetRecordRows.h"
#include "betting/records/WagerListPopup.h"
#include "ui/Instances.h"

/// The player's bets on other people's games.
class BetRecordPopup : public WagerListPopup, public Counted<BetRecordPopup> {
public:
    static BetRecordPopup* createPopup();
    /// Puts a row of the same bet, in that style, in the place of a settled one.
    void ActionItem(BetRecordBase* row, BetRecordBase::Style style);

private:
    void SetContents() override;
    Stored stored(BetListKind kind) const override;
    void forget(BetListKind kind) override;
    void request(int page, int pageSize, int kinds) override;
    const AwaitedPages& awaited() const override { return GameSystem()->GetAwaitedBets(); }
    WagerRow* rowFor(BetListKind kind, std::size_t index) const override;
};
