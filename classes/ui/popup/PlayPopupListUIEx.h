#pragma once

#include "ui/popup/PopupListItem.h"
#include "ui/popup/PopupListUI.h"

class PlayPopupListUIEx;

/// A choice of a game's conditions.
class PlayPopupListItemEx : public PopupListItem {
public:
    static PlayPopupListItemEx* simpleUI(PlayPopupListUIEx* list, int index, Utf8View text);
};

/// The drop-down list of the popups that set a game's conditions. It knows its art, and starts with the first item
/// chosen.
class PlayPopupListUIEx : public PopupListUI {
public:
    PlayPopupListUIEx(CCZ4UILayer* owner, Utf8View anchor, Utf8View arrow, Utf8View button, Utf8View label);

    PlayPopupListItemEx* AddItem(Utf8View text) override;
};
