#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

struct BettingWinnerRank;

/// Asks whether to spend an item on a broken streak of won bets, offers to buy one, or says why neither would help.
/// The ranking popup takes the server's answer.
class BetWinProtectPopup : public BaseZ4Popup, public Counted<BetWinProtectPopup> {
public:
    static BetWinProtectPopup* createPopup(const BettingWinnerRank& own);

    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    enum class ProtectMode { Protect, Buy };

    void InitUI(const BettingWinnerRank& own);
    void Say(Utf8View text, bool asks);
    void OnYes();

    ProtectMode m_iProtectMode = ProtectMode::Protect;
};
