/*
 * Builds the question that precedes spending a hint, with the number of hints in its fourth line.
 * The tick lives in m_ticked and reaches the stored settings only when a request has gone out,
 * after which IsSwitchedOff reports it.
 */
#include "lobby/helps/StrokePopup1.h"

#include "facade/GameSystemMgr.h"
#include "mirel2d/storage/UserDefault.h"
#include "platform_common/records/ShopRecords.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

using namespace mirel2d;

namespace {

constexpr const char* kSwitchedOffKey = "disable_stroke_popup";

} // namespace

StrokePopup1* StrokePopup1::createPopup(const MOBILE_ITEM_DATA& hints, bool forAIPlay) {
    return makePopup<StrokePopup1>(
        {.file = "spr/basic_popup.z4spr", .multiScene = "sin1", .open = ePopupActionType::None, .asks = true},
        &StrokePopup1::InitUi, hints, forAIPlay);
}

bool StrokePopup1::IsSwitchedOff() {
    // The default of false keeps the question on until a player has ticked the box and confirmed.
    return UserDefault::getInstance()->getBool(kSwitchedOffKey, false);
}

void StrokePopup1::InitUi(const MOBILE_ITEM_DATA& hints, bool forAIPlay) {
    m_forAIPlay = forAIPlay;
    setLines({tableText("IDSM_STROKE_MSG_1"), tableText("IDSM_STROKE_MSG_2"), tableText("IDSM_STROKE_MSG_3"),
              tableText("IDSM_STROKE_MSG_4", std::int64_t{hints.count})});
    // Brings the tick sprite in line with the field, whatever the art shows at first.
    setTicked(false);
}

void StrokePopup1::onCommand(Ref* /*sender*/, const char* command) {
    pressButton(this, command,
                {{"<btn>cancel|<btn>close", [&] { closePopup(); }},
                 {"<btn>check1", [&] { setTicked(!m_ticked); }},
                 {"<btn>confirm", [&] { OnClickConfirm(); }}});
}

void StrokePopup1::setTicked(bool ticked) {
    m_ticked = ticked;
    GameSystemMgr::ShowZ4Sprite(this, "<scene>check1_on", ticked);
}

void StrokePopup1::OnClickConfirm() {
    // Without an active room nothing is sent, the popup stays open and the tick is not stored.
    if (!RequestStroke(m_forAIPlay, false))
        return;
    if (m_ticked) {
        UserDefault::getInstance()->setBool(kSwitchedOffKey, true);
        UserDefault::getInstance()->flush();
    }
    closePopup();
}
