/*
 * Builds the message box and carries its answer. createPopup chooses the art and the keyboard use,
 * then InitLogicByPopupKind shows the wanted buttons and prepares the label; callers add the text
 * and the answers afterwards. A press goes through onCommand to CloseWith, which registers the
 * chosen answer and closes the box.
 */
#include "ranking/notices/CommonPopup.h"

#include "facade/GameSystemMgr.h"
#include "text/CCZ4FontEx.h"
#include "text/cStringTable.h"
#include "ui/ButtonTable.h"
#include "ui/Gliding.h"
#include "ui/Making.h"

using namespace mirel2d;

namespace {

constexpr char kBoxText[] = "<text>text";
constexpr float kBoxLineSpacing = 1.5f;

// Pairs each button control with the set it belongs to, so a set of two has two rows. A new button
// needs a row here for its visibility and its name in onCommand for its answer.
constexpr std::pair<const char*, eCommonPopupBtn> kBoxButtons[] = {
    {"<btn>confirm", eCommonPopupBtn::Confirm},
    {"<btn>yes", eCommonPopupBtn::YesNo},
    {"<btn>no", eCommonPopupBtn::YesNo},
    {"<btn>confirm2", eCommonPopupBtn::ConfirmCancel},
    {"<btn>cancel", eCommonPopupBtn::ConfirmCancel},
    {"<btn>reconnection", eCommonPopupBtn::Reconnect},
    {"<btn>reconnect2", eCommonPopupBtn::ReconnectClose},
    {"<btn>close", eCommonPopupBtn::ReconnectClose},
};

} // namespace

CommonPopup* CommonPopup::createPopup(eCommonPopupKind kind, eCommonPopupBtn buttons,
                                      ePopupOpenActionType openType) {
    const bool basic = kind == eCommonPopupKind::Basic;
    // Any value besides the two known kinds ends here, before art is chosen, so callers must
    // expect null.
    if (!basic && kind != eCommonPopupKind::OverBoard)
        return nullptr;
    // Questions, and what is said over the board, come from other players, too.
    const bool takesKeyboard = basic && buttons != eCommonPopupBtn::YesNo;
    return makePopup<CommonPopup>({.file = "spr/basic_popup.z4spr",
                                   .multiScene = basic ? "basic_popup" : "gaega",
                                   .dimmed = basic,
                                   .open = openType,
                                   .takesKeyboard = takesKeyboard},
                                  &CommonPopup::InitLogicByPopupKind, kind, buttons, openType);
}

void CommonPopup::InitLogicByPopupKind(eCommonPopupKind kind, eCommonPopupBtn buttons,
                                       ePopupOpenActionType openType) {
    // Hides as well as shows: for YesNo the yes and no buttons become visible and the other six
    // are hidden.
    for (const auto& [name, set] : kBoxButtons) {
        if (Node* button = getControl(name))
            button->setVisible(set == buttons);
    }
    if (kind == eCommonPopupKind::OverBoard)
        adjustUINodeToPivot(true);
    if (openType == ePopupActionType::None)
        dropIntoPlace(*m_uiNode);
    if (CCZ4FontEx* label = getControlAsCCZ4FontEx(kBoxText)) {
        label->setLineSpacing(kBoxLineSpacing);
        label->setAutoSizeType(kAutoSizeHeight);
        label->setIgnoreTooltip(true);
    }
}

void CommonPopup::SetTextByTable(Utf8View id) {
    SetTextByString(cStringTable::sharedClass()->getText(id));
}

void CommonPopup::SetTextByString(Utf8View text) {
    GameSystemMgr::SetFontString(this, kBoxText, text);
}

Z4String CommonPopup::GetText() const {
    const CCZ4FontEx* label = getControlAsCCZ4FontEx(kBoxText);
    return label ? label->getText() : std::string();
}

void CommonPopup::SetOkBtnNotice(BoxAnswer answer) {
    m_okAnswer = std::move(answer);
    // With an empty answer OK merely closes the box, which needs no lock.
    if (m_okAnswer)
        lockQuestion();
}

void CommonPopup::onCommand(Ref*, const char* command) {
    pressButton(
        this, command,
        {{"<btn>confirm|<btn>yes|<btn>confirm2|<btn>reconnection|<btn>reconnect2", [&] { CloseWith(m_okAnswer); }},
         {"<btn>no|<btn>cancel|<btn>close", [&] { CloseWith(m_noAnswer); }}});
}

void CommonPopup::CloseWith(const BoxAnswer& answer) {
    // The answer must be registered before closePopup starts the closing. Without one the box just
    // closes.
    if (answer)
        setOnClosePopupTarget(answer);
    closePopup();
}

void CommonPopup::SetTimer(float interval, Answer<CommonPopup*> tick) {
    // An empty tick is refused because CallBackTimer calls m_timerAnswer without checking it.
    if (!tick)
        return;
    m_timerAnswer = std::move(tick);
    schedule(&CommonPopup::CallBackTimer, interval);
}

void CommonPopup::CallBackTimer(float) {
    // The schedule is not cancelled when closing begins, so a tick that still comes is dropped
    // here.
    if (!isClosing())
        m_timerAnswer(this);
}
