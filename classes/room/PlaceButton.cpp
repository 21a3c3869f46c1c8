/*
 * Switches the place under the board between three views: the place button, the call to move and
 * the status text. Their conditions exclude each other and cover every case, so exactly one of
 * them is asked to show.
 */
#include "room/PlaceButton.h"

#include "facade/GameSystemMgr.h"
#include "room/board/BoardLayerBase.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/sprite/CCZ4Sprite.h"

namespace {

/// Right after the magnifier starts, the finger on the board has yet to settle.
constexpr float kSettleSeconds = 0.3f;

} // namespace

void showPlaceButton(CCZ4UILayer* ui, const BoardLayerBase& board, bool myTurn, Utf8View status) {
    const bool aimed = myTurn && board.IsShowTarget();
    // True with no press under way, or once a press has lasted beyond the settling time. Until
    // then the button is visible but disabled, so a stone is not placed while the finger is still
    // moving.
    const bool settled =
        board.GetPressMode() == BoardLayerBase::kPressNone || !board.IsPressInsideTime(kSettleSeconds);
    GameSystemMgr::ShowEnableZ4MenuItem(ui, "<btn>chacksu", aimed, aimed && settled);

    auto* glow = ui->getControlAs<mirel2d::CCZ4Sprite>("<scene>aimed");
    if (glow && aimed) {
        glow->setAniPlayLoop(true);
        glow->playAnimation();
    }
    GameSystemMgr::ShowZ4Sprite(ui, "<scene>aimed", aimed);
    GameSystemMgr::ShowZ4Sprite(ui, "<scene>your_turn", myTurn && !aimed);
    GameSystemMgr::ShowZ4Sprite(ui, "<scene>status", !myTurn);
    GameSystemMgr::SetFontString(ui, "<_text>status", status);
}
