/*
 * Fixes the art, stacking order and position of a general drop-down list, so that its users give
 * only their control names and the item texts. Opening, choosing and labelling stay in
 * PopupListUI.
 */
#include "ui/popup/PlayPopupListUIEx.h"

#include "ui/layer/ResizeScrollLayer.h"

using namespace mirel2d;

namespace {

constexpr const char* kFile = "spr/waiting_list.z4spr";
constexpr const char* kListScene = "resize_list";
constexpr const char* kItemScene = "negotiation_open_list";
constexpr Vec2 kOffsetFromAnchor{-2, -5};
constexpr int kAboveControls = 100;

} // namespace

PlayPopupListItemEx* PlayPopupListItemEx::simpleUI(PlayPopupListUIEx* list, int index, Utf8View text) {
    return makeInitialized<PlayPopupListItemEx>(&PlayPopupListItemEx::initItem, kFile, kItemScene, list, index,
                                                text);
}

PlayPopupListUIEx::PlayPopupListUIEx(CCZ4UILayer* owner, Utf8View anchor, Utf8View arrow, Utf8View button,
                                     Utf8View label)
    : PopupListUI(0) {
    Initialize(owner, kFile, kListScene, anchor, arrow, button, label, kAboveControls);
    // The layer is null when the base could not make the list. Otherwise an anchor at (100, 50)
    // puts it at (98, 45).
    if (ResizeScrollLayer* layer = getListLayer())
        layer->setPosition(layer->getPosition() + kOffsetFromAnchor);
}

PlayPopupListItemEx* PlayPopupListUIEx::AddItem(Utf8View text) {
    // The count before appending is the new item's index, so the first item gets 0.
    PlayPopupListItemEx* item = PlayPopupListItemEx::simpleUI(this, itemCount(), text);
    return append(item) ? item : nullptr;
}
