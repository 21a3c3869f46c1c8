#pragma once

#include "dispatch/Registrations.h"
#include "facade/Answer.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// A short text that closes after some seconds, at a touch, by its button or by the back key.
class NoticePopup : public BaseZ4Popup, public Counted<NoticePopup> {
public:
    enum Kind : std::int32_t { kSmall = 1, kLarge = 2 };
    /// Closes every open notice, without its answer.
    static constexpr const char* kCloseNotification = "CLOSE_NOTICE_POPUP";

    /// It stays for that time, or longer if its text takes longer to read; with 0 seconds until it is closed.
    static NoticePopup* createPopup(Utf8View text, int kind, float seconds, bool closesOnTouch);

    /// Runs once, when the player or the time closes the notice, which is locked at first.
    void SetBtnNotice(BoxAnswer answer);
    void SetUI(Utf8View text);
    void ZeviFinishAction(mirel2d::Node* = nullptr);

    void onCommand(mirel2d::Ref* sender, const char* command) override;
    bool onTouchBegan(mirel2d::Touch* touch, mirel2d::Event* event) override;

private:
    /// One that lets touches through changes nothing under a finger.
    void expectSecondTap() const override {
        if (m_closesOnTouch)
            BaseZ4Popup::expectSecondTap();
    }
    void CloseCallBack(mirel2d::Ref*) { closePopup(); }

    BoxAnswer m_closeAnswer;
    bool m_closesOnTouch = true;
    Registrations m_listening{this};
};
