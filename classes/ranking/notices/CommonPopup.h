#pragma once

#include "facade/Answer.h"
#include "ranking/notices/NoticeTypes.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// The message box of the whole game: a text and one or two buttons. It is answered once. The back key gives the No
/// answer, whatever its buttons, and a change of scene gives none.
class CommonPopup : public BaseZ4Popup, public Counted<CommonPopup> {
public:
    using eCommonPopupKind = ::eCommonPopupKind;
    using eCommonPopupBtn = ::eCommonPopupBtn;

    /// Null for an unknown kind. Without an opening animation the box slides down into place.
    static CommonPopup* createPopup(eCommonPopupKind kind, eCommonPopupBtn buttons, ePopupOpenActionType openType);

    void SetTextByTable(Utf8View id);
    /// A long text is shrunk to fit. Links in it are ignored, since it may quote another player.
    void SetTextByString(Utf8View text);
    Z4String GetText() const;

    /// An answer runs while the box is still on the screen, and may open another.
    /// A box whose OK does something is a question, and locked at first.
    void SetOkBtnNotice(BoxAnswer answer);
    void SetNoBtnNotice(BoxAnswer answer) { m_noAnswer = std::move(answer); }
    /// Calls at every interval until the box starts closing.
    void SetTimer(float interval, Answer<CommonPopup*> tick);

    void ZeviFinishAction(mirel2d::Node* = nullptr) { closePopup(); }
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitLogicByPopupKind(eCommonPopupKind kind, eCommonPopupBtn buttons, ePopupOpenActionType openType);
    void CloseWith(const BoxAnswer& answer);
    void CallBackTimer(float);

    BoxAnswer m_okAnswer;
    BoxAnswer m_noAnswer;
    Answer<CommonPopup*> m_timerAnswer;
};
