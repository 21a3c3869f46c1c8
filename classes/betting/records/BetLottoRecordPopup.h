/*
 * Fills in the hooks of the shared wager list for lotto entries: where the records are kept, how
 * more are requested, which row shows them and when a game may be watched.
 */
#pragma once

#include "betting/records/WagerListPopup.h"
#include "ui/Instances.h"

/// The player's entries in the lottos of the games.
class BetLottoRecordPopup : public WagerListPopup, public Counted<BetLottoRecordPopup> {
public:
    static BetLottoRecordPopup* createPopup();

private:
    Stored stored(BetListKind kind) const override;
    void forget(BetListKind kind) override;
    void request(int page, int pageSize, int kinds) override;
    const AwaitedPages& awaited() const override { return GameSystem()->GetAwaitedLottoEntries(); }
    WagerRow* rowFor(BetListKind kind, std::size_t index) const override;
    bool mayWatch() const override;
};
