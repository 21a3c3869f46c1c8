/*
 * Shows a small bubble whose size follows its text, used for any short notice or as a counter. The
 * counter turns its number into text and passes it through the same resizing step, which also
 * decides whether the bubble is visible.
 */
#include "ui/popup/ChatNoticeUI.h"

#include "text/CCZ4FontEx.h"
#include "z4/anim/XTrackData.h"

using namespace mirel2d;

namespace {

constexpr int kLargestShownCount = 99;

} // namespace

ChatNoticeUI* ChatNoticeUI::simpleUI(const char* file, const char* multiScene) {
    return makeInitialized<ChatNoticeUI>([&](ChatNoticeUI& bubble) {
        return bubble.initWithMultiSceneOfFile(file, multiScene, false, ePopupActionType::None);
    });
}

Node* ChatNoticeUI::createDefaultControl(ControlProperty* property) {
    const XTrackData* track = property && m_uiSprite ? property->track() : nullptr;
    const XTRACK_SCRIPT* script =
        track && property->type == CCZ4UIControl::eType::Text ? track->GetDataAsScript() : nullptr;
    CCZ4FontEx* label =
        script ? CCZ4FontEx::fontWithFile("font/NanumGothicBold.ttf", getFontSize(), getFontQuality()) : nullptr;
    // Everything but a text control with a script track, and also a label whose font could not be
    // made, is left to the base class.
    if (!label)
        return CCZ4ResizablePopupEx::createDefaultControl(property);
    label->setIgnoreTooltip(true);
    label->setText(script->text);
    label->setAnchorPoint({0.5f, 0.5f});
    label->setLayoutContent(property->rect.size, CCZ4Font::kAlignLeft, CCZ4Font::kVertCenter);
    label->setPosition(property->center);
    return label;
}

void ChatNoticeUI::resizeWithText(Utf8View text, Utf8View title) {
    if (!m_body)
        return;
    CCZ4ResizablePopup::resizeWithText(text, title);
    // The font cuts the text to maxWidth, and the second pass then sizes the bubble to what is
    // left instead of the full text.
    m_body.font->setTextCanonical(text, m_body.maxWidth, "...");
    const std::string shown = m_body.font->getText();
    CCZ4ResizablePopup::resizeWithText(shown, "");
    setVisible(!shown.empty());
}

void ChatNoticeUI::IncreaseCount() {
    // m_count goes on past the limit: 99 shows "99", while 100 and above show "99+".
    resizeWithText(++m_count <= kLargestShownCount ? std::to_string(m_count) : "99+");
}

void ChatNoticeUI::ClearCount() {
    m_count = 0;
    // The empty text hides the bubble; the next IncreaseCount brings it back with "1".
    resizeWithText("");
}
