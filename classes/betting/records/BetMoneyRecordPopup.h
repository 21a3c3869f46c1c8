#pragma once

#include "dispatch/Registrations.h"
#include "rules/Stone.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// The games that the player has played for a stake, with a tab for each size of board.
class BetMoneyRecordPopup : public BaseZ4Popup, public Counted<BetMoneyRecordPopup> {
public:
    static BetMoneyRecordPopup* createPopup();
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void CreateWin();
    void SetContents();
    void RefreshUI(mirel2d::Ref* = nullptr);
    void RefresTab();
    void changeBoard(int lines);
    void ZeviFinishAction() { closePopup(); }

    int m_boardLines = kMaxBoardLines;
    Registrations m_listening{this};
};
