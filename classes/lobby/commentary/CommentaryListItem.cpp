/*
 * Builds one row of text for the commentary list and fits the row's height to the text. InitUI
 * sets the text first, measures it, and then sizes label and row from that.
 */
#include "lobby/commentary/CommentaryListItem.h"

#include "text/CCZ4FontEx.h"
#include "ui/Making.h"

using namespace mirel2d;

namespace {

constexpr float kSpaceAroundRemark = 10;

} // namespace

CommentaryListItem* CommentaryListItem::simpleUI(const Color4B& color, Utf8View text) {
    return makeRow<CommentaryListItem>({"spr/zuriv_matching.z4spr", "chat_list_item"}, &CommentaryListItem::InitUI,
                                       color, text);
}

void CommentaryListItem::InitUI(const Color4B& color, Utf8View text) {
    CCZ4FontEx* label = getControlAsCCZ4FontEx("<text>text");
    if (!label)
        return;
    label->setIgnoreTooltip(true);
    label->setTextColor(color);
    label->setText(text);
    // The width stays and only the height follows the text: a text 40 high makes a row of 50.
    const Size box{label->getContentSize().width, label->getTextBounding().size.height + kSpaceAroundRemark};
    label->setLayoutContent(box, CCZ4Font::kAlignLeft, CCZ4Font::kVertCenter);
    label->setPositionY(box.height / 2);
    updateUIRect({0, 0, getUIRect().size.width, box.height}, true);
}
