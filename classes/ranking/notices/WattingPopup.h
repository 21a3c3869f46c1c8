#pragma once

#include "facade/Answer.h"
#include "facade/GameSystemMgr.h"
#include "ui/popup/BaseZ4Popup.h"

/// The spinner that takes all touches while a request is under way. There is never a second one.
class WattingPopup : public BaseZ4Popup {
public:
    static WattingPopup* CreatePopup(bool dimmed, bool spinner);

    /// Runs after `AutoCloseAction` has closed the popup, and for no other closing.
    void SetTimeoutCallBack(TimeoutAnswer answer) { m_timeoutAnswer = std::move(answer); }
    void AutoClose() override;
    void ZeviFinishAction(mirel2d::Node* = nullptr) { closePopup(); }

private:
    /// Whoever goes through months or pages has the same button under the finger before and after.
    void expectSecondTap() const override {}
    void InitSpinner(bool shown);

    TimeoutAnswer m_timeoutAnswer;
    MatchingInterrupter m_interrupter{this};
};
