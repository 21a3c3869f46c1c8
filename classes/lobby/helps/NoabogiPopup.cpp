/*
 * Lets the player step through a game on a board of its own and shows an estimate for that board
 * when the answer arrives. ClearUI creates the board layer first, because the timer, the buttons
 * and the message handler all use it. The timer keeps two buttons in line with what the board
 * allows.
 */
#include "lobby/helps/NoabogiPopup.h"

#include "CommProtoMSG.pb.h"
#include "facade/GameSystemMgr.h"
#include "lobby/helps/CalcPowerPopup.h"
#include "lobby/helps/ShownPlayers.h"
#include "platform_common/MessageId.h"
#include "room/board/BoardLayerEx.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

NoabogiPopup* NoabogiPopup::createPopup(int boardId) {
    return makePopup<NoabogiPopup>({.file = "spr/zuriv_matching.z4spr", .multiScene = "maching3", .dimmed = false},
                                   &NoabogiPopup::ClearUI, boardId);
}

bool NoabogiPopup::ClearUI(int boardId) {
    constexpr float kUpdateInterval = 0.1f;
    showPlayers();
    // On failure neither the message nor the timer is set up, so nothing reaches for a missing
    // board.
    if (!createBoard(boardId))
        return false;
    m_listening.message(&NoabogiPopup::PP_RES_CALC_POWER_RESULT);
    // Sets the buttons at once instead of after the first tenth of a second.
    Update(0);
    schedule(&NoabogiPopup::Update, kUpdateInterval);
    return true;
}

void NoabogiPopup::showPlayers() {
    GameSystemMgr::SetFontString(this, "<text>info1", shownPlayerNameAndRank(STONE_BLACK));
    GameSystemMgr::SetFontString(this, "<text>info2", shownPlayerNameAndRank(STONE_WHITE));
}

void NoabogiPopup::Update(float /*dt*/) {
    for (const char* numbers : {"<btn>message", "<btn>erase"})
        GameSystemMgr::EnableZ4MenuItem(this, numbers, m_boardLayer->IsEnableShowCount());
}

void NoabogiPopup::onCommand(mirel2d::Ref* sender, const char* command) {
    const auto toLast = [&] {
        m_boardLayer->MoveLast();
        m_boardLayer->RefreshUI();
    };
    // Steps of one and five, the last move and the restart are handled here, other commands by the
    // base class.
    if (!pressButton(this, command,
                     {{"<btn>noabog_bt4", [&] { step(1); }},
                      {"<btn>noabog_bt5", [&] { step(5); }},
                      {"<btn>noabog_bt6", toLast},
                      {"<btn>noabog_bt7", [&] { startAgain(); }}}))
        NoabogiPopupBase::onCommand(sender, command);
}

void NoabogiPopup::startAgain() {
    showPlayers(); // the next game may have begun
    m_boardLayer->ReFreshBDRule();
    m_boardLayer->RefreshUI();
}

bool NoabogiPopup::CheckCalcPower(int boardId) {
    // Answers for other boards are turned away before the estimate is looked up. The result is
    // also false if no estimate is known or its popup is not open on this screen.
    return boardId == m_boardLayer->GetRuleBoardId() && CalcPowerPopup::ShowKnown(*this, *m_boardLayer);
}

void NoabogiPopup::PP_RES_CALC_POWER_RESULT(const ProtoMSG::RES_SV_CALC_POWER_RESULT& answer) {
    // Only the board number is taken from the answer; the figures are read from the stored
    // estimate.
    CheckCalcPower(answer.mobile_sub_num()); // The facade has kept it.
}
