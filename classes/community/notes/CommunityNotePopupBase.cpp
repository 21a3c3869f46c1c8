/*
 * Breaks a note's text into rows of a scroll list that lies over the popup, in the colour of the
 * popup's own label. AddNoteScroll has to find the list first; until then UpdateNoteScroll does
 * nothing.
 */
#include "community/notes/CommunityNotePopupBase.h"

#include "community/PlayerText.h"
#include "text/CCZ4FontEx.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "z4render/node/CCZ4Node.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

void CommunityNotePopupBase::AddNoteScroll(const char* multiScene) {
    constexpr int kAboveThePaper = 100;
    if (const CCZ4FontEx* model = getControlAsCCZ4FontEx("<text>text2"))
        m_textColour = model->getTextColor();
    if (CCZ4UILayerEx* paper = CCZ4UILayerEx::simpleUI(kArt, multiScene)) {
        // The paper lies on top of the popup, so touches on it are left to what is beneath.
        paper->setClaimTouchesInside(false);
        getUINode()->addChild(paper, kAboveThePaper);
        m_lines = paper->getControlAs<CCZ4ScrollLayer>("<scroll>note_scroll");
    }
}

void CommunityNotePopupBase::UpdateNoteScroll(const std::string& text) {
    if (!m_lines)
        return;
    m_lines->removeAllItems();
    // Every way out of the loop has to reach unlockUpdateItem. A return in place of the break
    // would leave the list locked.
    m_lines->lockUpdateItem();
    // A negative `next` ends the text. An empty note still gets one row.
    for (int next = 0; next >= 0;) {
        CCZ4UILayerEx* row = CCZ4UILayerEx::simpleUI(kArt, "note_scroll_item");
        CCZ4FontEx* label = row ? row->getControlAsCCZ4FontEx("<text>text_data") : nullptr;
        if (!label)
            break;
        label->setTextColor(m_textColour);
        next = showLineOfWords(label, text, next);
        m_lines->addItem(row);
    }
    m_lines->unlockUpdateItem();
    m_lines->scrollTo(1, 0);
}
