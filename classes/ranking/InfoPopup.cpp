/*
 * Shared behaviour of popups that only inform: one action for both closing buttons, and rows added
 * to a scroll list.
 */
#include "ranking/InfoPopup.h"

#include "ui/ButtonTable.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

using namespace mirel2d;

void InfoPopup::onCommand(Ref*, const char* command) {
    pressButton(this, command, {{"<btn>close|<btn>confirm", [&] { closePopup(); }}});
}

CCZ4UILayerEx* InfoPopup::addRow(const char* rowScene, const char* listName) {
    auto* list = getControlAs<CCZ4ScrollLayer>(listName);
    // The list is looked up first, so no row is made that would have nowhere to go.
    CCZ4UILayerEx* row = list ? CCZ4UILayerEx::simpleUI(kFile, rowScene) : nullptr;
    if (row)
        list->addItem(row);
    return row;
}
