// What the game scene works out anew every frame: the cards, the title, and which buttons are on offer.

#include "SingletonPack.h"
#include "facade/GameSystemMgr.h"
#include "facade/ResultText.h"
#include "flow/ConnectManager.h"
#include "mirel2d/base/Missing.h"
#include "room/PlaceButton.h"
#include "room/RoomBase.h"
#include "room/board/BoardLayer.h"
#include "room/online/GameScene.h"
#include "room/online/RoomDisconnectPopup.h"
#include "rules/KWBDRuleExMgr.h"
#include "text/CCZ4FontEx.h"
#include "text/TableText.h"
#include "ui/ShownName.h"
#include "ui/layer/CCZ4UILayerEx.h"

#include <algorithm>

using namespace mirel2d;

namespace {

constexpr int kLastSeconds = 10;
/// A relayed match has no clocks to show; its cards name the usual terms.
constexpr PlayerPanel::Byoyomi kLiveMatchByoyomi{3, 30};

constexpr int kMovesBeforeCount = 100;
constexpr int kMovesBeforeCountOnSmallBoards = 25;
constexpr int kLastMoveForOwnBets = 20;

// The title is centred on 240 and may be 464 wide, so it reaches from 8 to 472 at most.
constexpr float kTitleMiddle = 240;
constexpr float kTitleGap = 12;
constexpr float kTitleRoom = 464;

// Fills the card in stages and stops early. No user in the seat gives an empty card, a seat that
// is neither set nor named gives only captures and the turn, and a live match gets the fixed terms
// in place of clocks.
PlayerPanel::Content cardOf(const RoomBase& room, eStone colour) {
    const GameUser* seat = room.FindGamer(colour);
    if (!seat)
        return {};
    const GamerTime& clock = seat->m_time;
    // A capture count below 0 is shown as 0.
    PlayerPanel::Content card{.nickname = seat->m_nickName,
                              .captures = std::max(GetRuleMgr()->GetCaptured(room.GetRoomNum(), colour), 0),
                              .toMove = room.FindActiveColour() == colour};
    if (!seat->IsSet() && seat->m_nickName.empty())
        return card;

    // Nine-line boards show the rating number; other sizes show rank and nation instead.
    const bool rated = room.GetBoardLines() == kNineLines;
    if (rated) {
        card.rating = std::to_string(seat->m_userInfo.rating.energy);
    } else {
        card.grade = GameSystemMgr::RankText(seat->m_userInfo.rank);
        card.nation = seat->m_userInfo.nicknameScript;
    }

    if (room.GetRoomInfo().isLiveMatch) {
        card.byoyomi = kLiveMatchByoyomi;
        return card;
    }
    // Also the basis of the warning below. With 10 seconds left and this colour to move, it is on
    // in byo-yomi or when no periods remain, but off when main time is still running and three
    // periods follow.
    card.seconds = clock.secondsLeft;
    // On larger boards the period length alone is enough: a count of 0 with 30 seconds is still
    // shown there, while a nine-line board shows byo-yomi only with a count above 0.
    if (clock.byoyomiCount > 0 || (!rated && clock.byoyomiSeconds > 0))
        card.byoyomi = PlayerPanel::Byoyomi{clock.byoyomiCount, clock.byoyomiSeconds};
    // Main time that is followed by byo-yomi runs out harmlessly.
    card.lastSeconds =
        card.toMove && card.seconds <= kLastSeconds && (clock.isInByoyomi || clock.byoyomiCount == 0);
    return card;
}

/// What is going on while it is not the player's turn.
Z4String statusOf(const RoomBase& room) {
    const int board = room.GetRoomNum();
    // The first match wins, so the order matters. An awaited player hides everything else, an
    // ended game shows its result even without a connection, and a watcher without a connection
    // gets an empty text rather than the watching one.
    if (const Z4String awaited = room.GetAwaitedPlayer(); !awaited.empty())
        return tableText("IDSM_PLAY_STATUS_AWAITING", shownName(awaited));
    if (room.GetRoomState() == RoomState::Waiting)
        return tableText("IDSM_PLAY_STATUS_BEFORE");
    if (room.GetRoomState() == RoomState::Ended)
        return resultText(resultOnBoard(board));
    if (GetRuleMgr()->IsPointDeadStoneMode(board))
        return tableText("IDSM_PLAY_STATUS_COUNTING");
    if (GameScene::hasLostConnection()) // or the player comes from the sign-in, and there is no board yet
        return room.CheckGamer() ? tableText("IDSM_PLAY_STATUS_OFFLINE") : Z4String();
    if (!room.CheckGamer())
        return tableText("IDSM_PLAY_STATUS_WATCHING");
    // Only a seated player gets this far, and the text names the other colour: whoever holds black
    // reads the one for white.
    return tableText(room.GetMyStone() == STONE_BLACK ? "IDSM_PLAY_STATUS_WHITE" : "IDSM_PLAY_STATUS_BLACK");
}

/// Gives the label the text in a box that just holds it.
float fitTitlePart(CCZ4FontEx& label, const std::string& text) {
    // Auto-sizing and layout are switched off before measuring, so that the text shows its natural
    // width instead of one squeezed into the old box. A text 100 wide returns 112, gap included.
    const float height = label.getContentSize().height;
    label.setAutoSizeType(kAutoSizeOff);
    label.enableLayout(false);
    label.setText(text);
    const float width = label.getTextBounding().size.width + kTitleGap;
    label.setLayoutContent({width, height}, CCZ4Font::kAlignCenter, CCZ4Font::kVertCenter);
    return width;
}

} // namespace

bool GameScene::hasLostConnection() {
    const RoomDisconnectPopup* popup = RoomDisconnectPopup::Instance();
    // A disconnect popup of another type does not count as a lost connection of the player's own.
    return ConnectMgr()->IsReconnectingToRoom() || (popup && popup->GetType() == RoomDisconnectPopupType::Own);
}

void GameScene::RefreshUserUI() {
    const RoomBase* room = GameSystem()->FindActiveRoom();
    if (!room || !m_boardLayer)
        return;
    // A stone that was aimed when the turn ended, by a pass or a request to count, is not to stay.
    if (m_boardLayer->IsShowTarget() && !room->CheckMyTurn())
        m_boardLayer->HideTarget(true);
    RefreshUserUI_Information(*room);
    RefreshUserUI_RoomButton(*room);
}

void GameScene::RefreshUserUI_Information(const RoomBase& room) {
    m_blackPanel.show(cardOf(room, STONE_BLACK));
    m_whitePanel.show(cardOf(room, STONE_WHITE));
    refreshTitle();
}

void GameScene::refreshTitle() {
    CCZ4FontEx* moves = getBG()->getControlAsCCZ4FontEx("<text>info1");
    CCZ4FontEx* terms = getBG()->getControlAsCCZ4FontEx("<text>info2");
    Z4String movesText, termsText;
    GameSystem()->GetTitleInfo1(movesText);
    GameSystem()->GetTitleInfo2(termsText);
    // This is reached on every refresh, so measuring and placing are skipped unless one of the two
    // texts has changed. A layout that lacks either label is left alone.
    if (!moves || !terms || (moves->getText() == movesText && terms->getText() == termsText))
        return;

    const float movesWidth = fitTitlePart(*moves, movesText);
    float termsWidth = fitTitlePart(*terms, termsText);
    // Only the terms give way; the moves keep their width. With 200 and 300 the sum of 500 exceeds
    // 464, so the terms get 264 and their text is fitted into that.
    if (movesWidth + termsWidth > kTitleRoom) {
        termsWidth = kTitleRoom - movesWidth;
        terms->setAutoSizeType(kAutoSizeBoth);
        terms->setLayoutContent({termsWidth, terms->getContentSize().height}, CCZ4Font::kAlignCenter,
                                CCZ4Font::kVertCenter);
    }
    // Each part is moved off the middle by half the other's width, which centres the pair. Widths
    // of 100 and 200 put the centres at 140 and 290, so the parts meet at 190 and together span 90
    // to 390.
    moves->setPositionX(kTitleMiddle - termsWidth / 2);
    terms->setPositionX(kTitleMiddle + movesWidth / 2);
}

void GameScene::RefreshUserUI_RoomButton(const RoomBase& room) {
    // It has to live until the end of the function, so that the calls below, refreshBettingButtons
    // among them, are covered too.
    const MayBeMissing optional; // each layout has only the buttons that its users can be offered
    const auto offer = [ui = getBG()](const char* name, bool shown, bool enabled = true) {
        GameSystemMgr::ShowEnableZ4MenuItem(ui, name, shown, enabled);
    };
    // Both are needed: someone watching a running game and a player whose game is over get the
    // same set of buttons as each other.
    const bool playing = room.CheckOnGame() && room.CheckGamer();
    const bool myTurn = room.CheckMyTurn();
    const bool fullSize = room.GetBoardLines() == kMaxBoardLines;
    const int moves = GetRuleMgr()->GetTotalMove(room.GetRoomNum());
    const bool numbered = m_boardLayer->IsShowStoneNumber();
    const bool commented = room.GetRoomInfo().isLiveMatch && room.GetBoardLines() != kNineLines;

    // The limit itself counts: on the largest board the button is disabled at 99 moves and enabled
    // at 100, on smaller ones from 25.
    offer("<btn>gaga", playing, myTurn && moves >= (fullSize ? kMovesBeforeCount : kMovesBeforeCountOnSmallBoards));
    offer("<btn>noabogi", !playing);
    // Always shown, but enabled only when no hint is on its way and none is on the board, so a
    // second cannot be asked for over the first.
    offer("<btn>sin", true, myTurn && !m_strokePending && m_boardLayer->GetStrokePoint() == kNoBoardPoint);
    offer("<btn>pass", playing, myTurn);
    // These two are one switch: outside play exactly one of them is shown, depending on whether
    // the stones are numbered.
    offer("<btn>message", !playing && !numbered);
    offer("<btn>erase", !playing && numbered);
    offer("<btn>giveup", playing);
    offer("<btn>close", !playing);
    offer("<btn>Odds", commented);
    offer("<btn>exposition", commented);
    showPlaceButton(getBG(), *m_boardLayer, myTurn, statusOf(room));
    refreshBettingButtons(room);
}

void GameScene::refreshBettingButtons(const RoomBase& room) {
    constexpr int kTakesBets = 1;
    const ROOMINFO& info = room.GetRoomInfo();
    const bool hasBets = info.bettingRoom != 0;
    // Players may bet up to and including move 20, or at any move with is8DanBetting. Watchers
    // need bettingRoom to be exactly 1; another non-zero value still shows the button, but
    // disabled.
    const bool open = room.CheckGamer()
                          ? info.is8DanBetting || GetRuleMgr()->GetTotalMove(info.roomNum) <= kLastMoveForOwnBets
                          : info.bettingRoom == kTakesBets;
    GameSystemMgr::ShowEnableZ4MenuItem(getBG(), "<btn>betting", hasBets, hasBets && open && room.CheckOnGame());
    GameSystemMgr::ShowEnableZ4MenuItem(getBG(), "<btn>betting_info", hasBets, hasBets);
    // In the watchers' layout these two take the status's place.
    if (hasBets && !getBG()->getControl("<btn>chacksu"))
        GameSystemMgr::ShowZ4Sprite(getBG(), "<scene>status", false);
}
