// What follows the game every frame: the players' cards, the buttons and the title.

#include "TextFormat.h"
#include "facade/GameSystemMgr.h"
#include "room/PlaceButton.h"
#include "room/ai/AIPlayScene.h"
#include "room/ai/RoomAIPlay.h"
#include "room/board/BoardLayer.h"
#include "rules/KWBDRuleExMgr.h"
#include "text/TableText.h"
#include "ui/layer/CCZ4UILayerEx.h"

namespace {

/// Both players are shown as from the game's home.
constexpr int kHomeNation = 0;

// Below two handicap stones only the komi is named, otherwise both numbers. A handicap of 0 with
// komi 6.5 gives ADD1 with 6.5; a handicap of 3 with komi 0 gives ADD4 with 3 and 0.
Z4String termsText(int handicap, float komi) {
    if (handicap < 2)
        return tableText(komi > 0 ? "IDSM_LIVEMATCHTITLE_ADD1" : "IDSM_LIVEMATCHTITLE_ADD2", komi);
    return tableText(komi > 0 ? "IDSM_LIVEMATCHTITLE_ADD5" : "IDSM_LIVEMATCHTITLE_ADD4", handicap, komi);
}

} // namespace

// Needs a room, as do the two methods below. Update() checks for it before calling them.
void AIPlayScene::UpdateUserInfoUI() {
    RoomAIPlay& room = *GetRoom();
    const eStone own = room.GetMyStone();
    for (const eStone colour : {STONE_BLACK, STONE_WHITE}) {
        const GameUser& seat = *room.FindGamer(colour);
        PlayerPanel::Content card;
        card.nickname = seat.m_nickName;
        // Only the player's own card carries a rank; the AI's is left empty.
        if (colour == own)
            card.grade = GameSystemMgr::RankText(seat.m_userInfo.rank);
        card.nation = kHomeNation;
        card.captures = GetRuleMgr()->GetCaptured(RULEBOARD_AIPLAY, colour);
        card.seconds = seat.m_time.secondsLeft;
        card.toMove = colour == room.FindActiveColour();
        // Black gives index 0. This relies on STONE_WHITE being the value right after STONE_BLACK.
        m_panels[colour - STONE_BLACK].show(card);
    }
}

void AIPlayScene::UpdateButtonState() {
    const RoomAIPlay& room = *GetRoom();
    const bool inGame = room.CheckOnGame();
    const bool begun = inGame && GetRuleMgr()->GetCurrMove(RULEBOARD_AIPLAY) > 0;
    const auto offer = [ui = getBG()](const char* name, bool shown, bool enabled) {
        GameSystemMgr::ShowEnableZ4MenuItem(ui, name, shown, enabled);
    };
    // One hint at a time: the button rests while a hint is on its way and while one is marked on
    // the board.
    offer("<btn>sin", true, canMove() && !m_strokePending && m_boardLayer->GetStrokePoint() == kNoBoardPoint);
    offer("<btn>friend", true, begun);
    // canCount() also holds after two passes, whoever's turn it is, so a count that got no answer
    // can be asked for again.
    offer("<btn>gaga", true, begun && canCount());
    offer("<btn>pass", true, canMove());
    offer("<btn>giveup", inGame, true);
    offer("<btn>close", !inGame, true);
    offer("<btn>ask", !inGame, true);

    // Two passes mean that the game waits for its count and not for a move.
    const char* status = room.GetPassCount() > 1 ? "IDSM_AI_COUNTING" : "IDSM_AI_THINKING";
    showPlaceButton(getBG(), *m_boardLayer, canMove(), inGame ? tableText(status) : Z4String());
}

void AIPlayScene::UpdateTitle() {
    KWBDRuleExMgr& rules = *GetRuleMgr();
    const std::string title =
        GetRoom()->CheckOnGame()
            ? formatText("%s  %s", tableText("IDSM_TITLE1_1_1", rules.GetTotalMove(RULEBOARD_AIPLAY)),
                         termsText(rules.GetHandy(RULEBOARD_AIPLAY), rules.GetDum(RULEBOARD_AIPLAY)))
            : formatText("%s %s", tableText("IDS_AI_GAME"), tableText("IDS_ZURIV_ROOMMENU_9"));
    GameSystemMgr::SetFontString(getBG(), "<text>info", title);
}
