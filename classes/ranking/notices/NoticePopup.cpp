/*
 * Shows a short text and decides when it goes. createPopup sets the touch behaviour, the text and
 * the closing time; a touch or the button then leads to ZeviFinishAction, which registers the
 * answer before closing. The close notification takes CloseCallBack instead and so skips the
 * answer.
 */
#include "ranking/notices/NoticePopup.h"

#include "text/CCZ4FontEx.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>

using namespace mirel2d;

namespace {

// One second to notice the text plus one for every 20 characters: 40 characters give 3 s, and from
// 100 on the limit of 6 s holds.
float secondsToRead(Utf8View text) {
    constexpr float kToNotice = 1, kCharactersPerSecond = 20, kLongest = 6;
    return std::min(kToNotice + Z4StringConvert::Utf8CharCount(text) / kCharactersPerSecond, kLongest);
}

} // namespace

NoticePopup* NoticePopup::createPopup(Utf8View text, int kind, float seconds, bool closesOnTouch) {
    const PopupArt art{.file = "spr/noticepopup.z4spr",
                       .multiScene = kind == kLarge ? "noticepopup_l" : "noticepopup_s",
                       .dimmed = false,
                       .open = ePopupActionType::None,
                       .takesKeyboard = false};
    return makePopup<NoticePopup>(art, [&](NoticePopup& notice) {
        notice.m_closesOnTouch = closesOnTouch;
        notice.m_listening.notification(kCloseNotification, &NoticePopup::CloseCallBack);
        notice.SetUI(text);
        // The limit of 6 s applies to the reading time alone: 2 s asked for 60 characters become 4
        // s, while 10 s asked stay 10 s.
        notice.AutoCloseAction(seconds > 0 ? std::max(seconds, secondsToRead(text)) : 0);
    });
}

void NoticePopup::SetUI(Utf8View text) {
    if (CCZ4FontEx* label = getControlAsCCZ4FontEx("<text>text")) {
        label->setIgnoreTooltip(true);
        label->setAutoSizeType(kAutoSizeHeight);
        label->setText(text);
    }
}

void NoticePopup::SetBtnNotice(BoxAnswer answer) {
    m_closeAnswer = std::move(answer);
    lockQuestion();
}

void NoticePopup::ZeviFinishAction(Node*) {
    if (m_closeAnswer)
        setOnClosePopupTarget(m_closeAnswer);
    // Whoever has touched beside it means what lies there, and touches that once more.
    setClaimTouchesOutside(false);
    closePopup();
}

void NoticePopup::onCommand(Ref*, const char* command) {
    pressButton(this, command, {{kCloseCommand, [&] { ZeviFinishAction(); }}});
}

bool NoticePopup::onTouchBegan(Touch* touch, Event* event) {
    // While locked, the touch is claimed without closing, even by a notice that otherwise lets
    // touches through.
    if (isLockedForNow())
        return true;
    if (isClosing())
        return m_closesOnTouch && BaseZ4Popup::onTouchBegan(touch, event);
    if (m_closesOnTouch)
        ZeviFinishAction();
    // False lets the touch go on to what lies beneath, so a notice that does not close on touch
    // does not block the game.
    return m_closesOnTouch;
}
