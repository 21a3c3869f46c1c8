/*
 * Shows the figures of a territory estimate and takes the territory off the board again when it
 * closes. The popup opens with placeholders and, until it closes, keeps prompting the shared
 * estimates to send their request. Once an estimate is known, ShowKnown draws it on the board and
 * hands it to the popup, which takes its totals from the rule board or from the estimate. Every
 * way of closing here goes through CloseAction, which ends the counting mode first.
 */
#include "lobby/helps/CalcPowerPopup.h"

#include "TextFormat.h"
#include "facade/GameSystemMgr.h"
#include "lobby/helps/CalcPowerInfo.h"
#include "lobby/helps/ShownPlayers.h"
#include "ranking/shortcuts/ViewBenefitsPopup.h"
#include "room/RoomBase.h"
#include "room/board/BoardLayerBase.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Gliding.h"
#include "ui/Making.h"

#include <algorithm>
#include <bit>

using namespace mirel2d;

namespace {

// Nine-line boards qualify at any move, others from move 250 or once the active room's game has
// ended.
bool isCountedLocally(int boardId) {
    constexpr int kLateMove = 250;
    const RoomBase* room = GameSystem()->FindActiveRoom();
    return GetRuleMgr()->GetBoardSize(boardId) == kNineLines || GetRuleMgr()->GetCurrMove(boardId) >= kLateMove ||
           (room && room->GetRoomState() == RoomState::Ended);
}

/// The popup lies on the screen that holds its board.
void redrawBoardsBelow(Node& node, int boardId) {
    // The search stops at a board and does not enter its children. Boards with another id are
    // passed over.
    if (auto* board = dynamic_cast<BoardLayerBase*>(&node); !board) {
        for (const auto& child : node.getChildren())
            redrawBoardsBelow(*child, boardId);
    } else if (board->GetRuleBoardId() == boardId) {
        board->RefreshUI();
    }
}

/// Figures from the wire, kept to what a board can hold.
int boardTotal(std::int64_t territory, std::int64_t dead) {
    // The sum is made and clamped in 64 bits, so it is in range before it is narrowed to int.
    return static_cast<int>(std::clamp<std::int64_t>(territory + dead, 0, 2 * kMaxBoardLines * kMaxBoardLines));
}

} // namespace

CalcPowerPopup* CalcPowerPopup::createPopup(int boardId) {
    return makePopup<CalcPowerPopup>(
        {.file = "spr/basic_popup.z4spr", .multiScene = "hungsea_pandan_wind", .dimmed = false},
        &CalcPowerPopup::InitUI, boardId);
}

void CalcPowerPopup::InitUI(int boardId) {
    m_boardId = boardId;
    // A dash stands for a figure still to come; UpdatePowerInfo later overwrites these five labels
    // and the waiting text.
    for (const char* figure : {"info1", "info11", "info2", "info22", "info33"})
        GameSystemMgr::SetFontString(this, std::string("<text>") + figure, "-");
    GameSystemMgr::SetFontString(this, "<text>info3", "0");
    GameSystemMgr::SetFontString(this, "<text>nickname", shownPlayerName(STONE_BLACK));
    GameSystemMgr::SetFontString(this, "<text>nickname2", shownPlayerName(STONE_WHITE));
    GameSystemMgr::SetFontString(this, "<text>info55", tableText("IDSM_CALC_POWER_WAIT"));

    schedule(&CalcPowerPopup::Update);
    riseIntoPlace(*this);
}

void CalcPowerPopup::Update(float) {
    // A closing popup must not ask for another estimate.
    if (!isClosing())
        GameSystem()->GetEstimates().sendWhenFree();
}

bool CalcPowerPopup::ShowKnown(const Node& screen, BoardLayerBase& board) {
    const CALCRESULT2* estimate = GameSystem()->GetEstimates().find(board.GetRuleBoardId());
    auto* popup = dynamic_cast<CalcPowerPopup*>(GameSystemMgr::FindPopupOn(&screen, kTagCalcPower));
    // Both are checked before anything is drawn, so on false the board is unchanged.
    if (!estimate || !popup)
        return false;
    // bit_cast compiles only while the score map and ByteGrid have the same size.
    board.ShowEstimate(std::bit_cast<ByteGrid>(estimate->scoreMap));
    popup->SetCalcPowerInfo(*estimate);
    return true;
}

void CalcPowerPopup::SetCalcPowerInfo(const CALCRESULT2& estimate) {
    KWBDRuleExMgr& rules = *GetRuleMgr();
    CalcPowerInfo info{.blackName = shownPlayerName(STONE_BLACK),
                       .whiteName = shownPlayerName(STONE_WHITE),
                       .blackCaptured = rules.GetCaptured(m_boardId, STONE_BLACK),
                       .whiteCaptured = rules.GetCaptured(m_boardId, STONE_WHITE),
                       .komi = rules.GetDum(m_boardId)};
    // The rule board must also have counted its houses; otherwise the estimate's figures are used
    // even late in a game.
    if (isCountedLocally(m_boardId) && rules.IsCountHouse(m_boardId)) {
        info.blackTotal = rules.GetHouse(m_boardId, STONE_BLACK) + rules.GetDead(m_boardId, STONE_BLACK);
        info.whiteTotal = rules.GetHouse(m_boardId, STONE_WHITE) + rules.GetDead(m_boardId, STONE_WHITE);
        info.judgeByTotals();
    } else {
        info.blackTotal = boardTotal(estimate.blackTerritory, estimate.blackDead);
        info.whiteTotal = boardTotal(estimate.whiteTerritory, estimate.whiteDead);
        // The totals are fitted to the estimated lead. With komi 6.5, no captures, totals of 48
        // and 40 and a lead of 35 tenths, black needs a whole lead of 4 but has 48 - 40 - 6 = 2,
        // so black's total becomes 50.
        info.judgeByMargin(estimate.blackLeadTenths);
    }
    UpdatePowerInfo(info);
}

void CalcPowerPopup::UpdatePowerInfo(const CalcPowerInfo& info) {
    const auto show = [this](Utf8View label, Utf8View text) { GameSystemMgr::SetFontString(this, label, text); };
    show("<text>nickname", info.blackName);
    show("<text>nickname2", info.whiteName);
    show("<text>info1", std::to_string(info.blackTotal));
    show("<text>info11", std::to_string(info.whiteTotal));
    show("<text>info2", std::to_string(info.blackCaptured));
    show("<text>info22", std::to_string(info.whiteCaptured));
    show("<text>info33", formatText("%.1f", info.komi));
    show("<text>info55", info.text);
}

void CalcPowerPopup::onCommand(Ref* /*sender*/, const char* command) {
    pressButton(this, command,
                {{"<btn>close", [&] { CloseAction(); }}, {"<btn>confirm2", [&] { OnClickBenefits(); }}});
}

void CalcPowerPopup::OnClickBenefits() {
    // The estimate is ended before the next popup opens, so its territory does not stay on the
    // board behind it.
    CloseAction();
    GameSystem()->ShowPopup(ViewBenefitsPopup::createPopup(), kTagGameCommand2);
}

bool CalcPowerPopup::onTouchBegan(Touch* /*touch*/, Event* /*event*/) {
    // While it closes, the popup leaves touches unclaimed and does not run CloseAction a second
    // time.
    if (isClosing())
        return false;
    CloseAction();
    return true;
}

void CalcPowerPopup::CloseOnScene() {
    // With no popup under the tag, or one of another type, nothing happens.
    if (auto* estimate = dynamic_cast<CalcPowerPopup*>(GameSystem()->FindPopup(kTagCalcPower)))
        estimate->CloseAction();
}

void CalcPowerPopup::CloseAction() {
    // Counting has to be off before the boards are redrawn, or they would be drawn while still in
    // that mode.
    GetRuleMgr()->SetCalcHouseMode(m_boardId, false);
    // The search starts at the parent because the board is not a child of the popup.
    if (getParent())
        redrawBoardsBelow(*getParent(), m_boardId);
    setClaimTouchesOutside(false); // the next tap is for what lies there
    closePopup();
}
