/*
 * Builds the five-line question about paying for a hint, and sends the request with useMoney set
 * once the player confirms.
 */
#include "lobby/helps/StrokePopup2.h"

#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

StrokePopup2* StrokePopup2::createPopup(bool forAIPlay) {
    return makePopup<StrokePopup2>(
        {.file = "spr/basic_popup.z4spr", .multiScene = "sin2", .open = ePopupActionType::None, .asks = true},
        &StrokePopup2::InitUI, forAIPlay);
}

void StrokePopup2::InitUI(bool forAIPlay) {
    m_forAIPlay = forAIPlay;
    // The order decides the label: the second entry, IDSM_STROKE_MSG_5, lands in "<text>info2" and
    // the last in "<text>info5".
    setLines({tableText("IDSM_STROKE_MSG_1"), tableText("IDSM_STROKE_MSG_5"), tableText("IDSM_STROKE_MSG_2"),
              tableText("IDSM_STROKE_MSG_3"), tableText("IDSM_STROKE_MSG_6")});
}

void StrokePopup2::onCommand(mirel2d::Ref* /*sender*/, const char* command) {
    pressButton(this, command,
                {{"<btn>cancel|<btn>close", [&] { closePopup(); }}, {"<btn>confirm", [&] { OnClickConfirm(); }}});
}

// A failed request, which means no active room, leaves the popup open.
void StrokePopup2::OnClickConfirm() {
    // Also without the diamonds: the last hint may be owed.
    if (RequestStroke(m_forAIPlay, true))
        closePopup();
}
