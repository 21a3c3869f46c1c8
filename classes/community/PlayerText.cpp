/*
 * Prepares other players' words for labels and keeps chat lists short. Masking, shortening to one
 * line, splitting into lines and trimming rows are separate steps that callers combine.
 */
#include "community/PlayerText.h"

#include "community/BadFilter.h"
#include "facade/GameSystemMgr.h"
#include "text/AsWritten.h"
#include "text/CCZ4FontEx.h"
#include "ui/Controls.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

std::string maskedText(Utf8View text) {
    std::string masked;
    BadFilter::sharedClass()->IsBadToReplaceUTF8(masked, text, "*");
    return asWritten(masked);
}

void showPlayerText(CCZ4UILayer* layer, const char* name, Utf8View text) {
    auto* label = layer->getControlAs<CCZ4FontEx>(name);
    if (!label)
        return;
    label->m_wordWrap = false;
    label->m_abbreviate = true;
    // The limit is the label's width as it stands before the new text is set.
    label->m_abbreviationWidth = label->getContentSize().width;
    label->setText(text);
}

int showLineOfWords(mirel2d::CCZ4Font* label, const std::string& text, int start) {
    const int fitting = GameSystemMgr::Z4FontSetLineText(label, text, start);
    // With "hello world" from 0 and room up to byte 8, the break moves back to 6: the label is set
    // again to "hello " and 6 is returned. If everything fits, -1 passes through unchanged.
    const int next = breakBetweenWords(start, fitting, [&](int place) { return text[place]; });
    if (next < fitting)
        label->setText(text.substr(start, next - start));
    return next < std::ssize(text) ? next : -1;
}

void showNewestChatRows(CCZ4ScrollLayer* list) {
    constexpr int kMostRows = 20;
    // Rows leave from the front, where the oldest are: of 23 rows the first three go.
    while (list->getItemCount() > kMostRows)
        list->removeItemByIndex(0);
    // A list that shows all of its rows rests at its start.
    list->scrollTo(list->getIsScrollLock() ? 0 : 1, 0);
}

void showWhetherEmpty(CCZ4UILayer* layer, const CCZ4ScrollLayer* list) {
    showEmptyListSign(layer, "no", list->getItemCount() == 0);
}
