/*
 * Shows a short notice at the start of a game and closes it on a timer. InitUI fills two lines,
 * one for the stake and one for a player and a colour, and then starts the countdown.
 */
#include "lobby/StartPopup.h"

#include "facade/GameSystemMgr.h"
#include "rules/Stone.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/Controls.h"
#include "ui/Making.h"

namespace {

constexpr float kStartPopupSeconds = 3;

} // namespace

StartPopup* StartPopup::createPopup(int64_t stake, Utf8View nickname, int colour) {
    return makePopup<StartPopup>({.file = "spr/zuriv_matching.z4spr",
                                  .multiScene = "start",
                                  .open = ePopupActionType::None,
                                  .takesKeyboard = false},
                                 &StartPopup::InitUI, stake, nickname, colour);
}

void StartPopup::InitUI(int64_t stake, Utf8View nickname, int colour) {
    // A stake of zero gets a wording of its own instead of an amount.
    GameSystemMgr::SetFontString(this, "<text>info1",
                                 stake ? tableText("IDSM_STARTPOPUP_FORMAT_1", NumToStringEx(stake, false, false))
                                       : tableText("IDSM_STARTPOPUP_FORMAT_NONE"));
    // Any value other than STONE_BLACK is worded as white.
    const Z4String stone = tableText(colour == STONE_BLACK ? "IDSM_BLACK" : "IDSM_WHITE");
    setTextWithoutLinks(this, "<text>info2", tableText("IDSM_STARTPOPUP_FORMAT_2", nickname, stone));
    AutoCloseAction(kStartPopupSeconds);
}
