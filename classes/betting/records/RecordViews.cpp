/*
 * Writes the parts that the rows of several record lists share: fitted texts, player names,
 * captions and marks. The functions keep no state; each addresses the labels or sprites of the
 * given row by name, so a row's scene has to use the names found here.
 */
#include "betting/records/RecordViews.h"

#include "community/PlayerText.h"
#include "facade/GameSystemMgr.h"
#include "text/TableText.h"
#include "ui/ShownName.h"

void showRecordText(CCZ4UILayer* row, const char* label, Utf8View text) {
    setFittedText(row, label, text, "..");
}

void showRecordPlayers(CCZ4UILayer* row, const UserName (&nicknames)[2]) {
    showPlayerText(row, "<text>player", shownName(nicknames[0]));
    showPlayerText(row, "<text>player2", shownName(nicknames[1]));
}

void showRecordCaptions(CCZ4UILayer* row, const char* dateId, const char* stakeId) {
    GameSystemMgr::SetFontString(row, "<text>date", tableText(dateId));
    GameSystemMgr::SetFontString(row, "<text>betting_money", tableText(stakeId));
    GameSystemMgr::SetFontString(row, "<text>total", tableText("IDSM_BETRECORD_DESC3"));
}

// Each mark is set on every call, either shown or hidden, so a row that is filled again keeps none
// from before.
void showResultMark(CCZ4UILayer* row, BetResult result) {
    GameSystemMgr::ShowZ4Sprite(row, "<scene>win", result == BetResult::Won);
    GameSystemMgr::ShowZ4Sprite(row, "<scene>lose", result == BetResult::Lost);
    GameSystemMgr::ShowZ4Sprite(row, "<scene>ity", result == BetResult::Void);
}

void showBackedColour(CCZ4UILayer* row, int colour) {
    GameSystemMgr::ShowZ4Sprite(row, "<scene>black", colour == STONE_BLACK);
    GameSystemMgr::ShowZ4Sprite(row, "<scene>white", colour == STONE_WHITE);
}
