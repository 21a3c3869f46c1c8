/*
 * Makes one row of a drop-down list and reports a tap on it to the list by index. The row holds a
 * plain pointer to its list, so the list must outlive the taps.
 */
#include "ui/popup/PopupListItem.h"

#include "mirel2d/base/Log.h"
#include "ui/popup/PopupListUI.h"

using namespace mirel2d;

namespace {

constexpr const char* kLabel = "<text>item_text";
constexpr const char* kButton = "<btn>bg";

} // namespace

PopupListItem* PopupListItem::CreateItem(const char* file, const char* multiScene, PopupListUI* list, int index,
                                         Utf8View text) {
    return makeInitialized<PopupListItem>(&PopupListItem::initItem, file, multiScene, list, index, text);
}

bool PopupListItem::initItem(const char* file, const char* multiScene, PopupListUI* list, int index,
                             Utf8View text) {
    m_list = list;
    m_index = index;
    m_text = text;
    // List, index and text are stored before this, because InitUI reads m_text as soon as the
    // controls exist.
    if (!initWithMultiSceneOfFile(file, multiScene))
        return false;
    InitUI();
    return true;
}

void PopupListItem::InitUI() {
    // A missing label is only logged: the item is still made and can be chosen.
    if (auto* label = getControlAs<CCZ4Font>(kLabel))
        label->setText(m_text);
    else
        log("NotFound %s Font", kLabel);
}

void PopupListItem::onCommand(Ref* /*sender*/, const char* command) {
    // This stays the last step, since the list's change callback may destroy the list.
    if (m_list && Utf8View(command) == kButton)
        m_list->OnSelectItem(m_index);
}
