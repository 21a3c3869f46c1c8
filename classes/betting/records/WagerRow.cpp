#include "betting/records/WagerRow.h"

#include "betting/records/RecordViews.h"
#include "betting/records/WagerListPopup.h"
#include "ui/ButtonTable.h"

void WagerRow::ClearUI() {
    RefreshUI();
    showRecordPlayers(this, {});
    showRecordCaptions(this, "IDSM_BETRECORD_DESC1", "IDSM_BETRECORD_DESC2");
    for (const char* value : {"<text>date2", "<text>betting_money3", "<text>total4"})
        GameSystemMgr::SetFontString(this, value, "-");
}

void WagerRow::RefreshUI() {
    GameSystemMgr::ShowZ4Sprite(this, "<scene>select", m_selected);
}

void WagerRow::RevertCheck() {
    SetSelect(!IsSelect());
    RefreshUI();
}

void WagerRow::selectOnPress(const char* command) {
    if (auto* popup = listPopup<WagerListPopup>())
        pressButton(popup, command, {{"<btn>select", [&] { popup->SelectItem(this); }}});
}
