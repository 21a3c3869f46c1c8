#pragma once

// Deleting the account: the request, its acceptance, the chance to take it back, and the end.

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

#include <cstdint>

/// Asks whether to delete the account. Yes needs the tick in the box.
class WithDrawalPopup : public BaseZ4Popup, public Counted<WithDrawalPopup> {
public:
    static WithDrawalPopup* createPopup();
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void UpdateButton(bool agree);

    bool m_bAgree = false;
};

/// The request was accepted; leaving the popup logs out.
class WithDrawalNoticePopup : public BaseZ4Popup, public Counted<WithDrawalNoticePopup> {
public:
    static WithDrawalNoticePopup* createPopup();
    void onCommand(mirel2d::Ref* sender, const char* command) override;
};

/// At every sign-in while the deletion is pending: keep the account, or log out.
class WithDrawalCancelPopup : public BaseZ4Popup, public Counted<WithDrawalCancelPopup> {
public:
    static WithDrawalCancelPopup* createPopup(std::int64_t requestTime);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void CreateWin(std::int64_t requestTime);
};

/// The account is gone; leaving the popup starts over as somebody new.
class WithDrawalCompletePopup : public BaseZ4Popup, public Counted<WithDrawalCompletePopup> {
public:
    static WithDrawalCompletePopup* createPopup();
    void onCommand(mirel2d::Ref* sender, const char* command) override;
};
