// How the online room plays: moves and their echoes, passes, whose turn it is, and the clocks.

#include "CommProtoMSG.pb.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "platform_common/RecordReader.h"
#include "platform_common/RoomCodes.h"
#include "room/board/BoardLayer.h"
#include "room/online/GameScene.h"
#include "room/online/RoomGeneral.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "state/SoundMgr.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {

constexpr int kToLastMove = -1;
constexpr int kUnknownTime = -1;

/// A game counts once it has this many moves, and has run for longer than this.
constexpr int kMovesOfResultGame = 10;
constexpr int kSecondsOfResultGame = 30;

/// What comes after a longer silence may have been held up on its way.
constexpr int kLongSilenceSeconds = 3;

/// The last ten seconds of a period are counted aloud.
constexpr int kSpokenSeconds = 10;

/// What the player hears when the own clock has just gone down to this.
void playClockSound(const GamerTime& clock) {
    const int left = clock.secondsLeft;
    // The warning comes just before the counting, which in the shortest periods begins at once.
    const bool countingIsNear =
        clock.isInByoyomi ? left == kSpokenSeconds + 1 : left == 1 && clock.byoyomiSeconds == kSpokenSeconds;
    if (countingIsNear && clock.byoyomiCount == 1)
        ZeviPlaySound(kSoundLastCount);
    if (clock.isInByoyomi && left >= 0 && left < kSpokenSeconds)
        ZeviPlaySound(kSoundCountTen - left);
}

void playByoyomiSound(bool begins, int periodsLeft) {
    if (begins)
        ZeviPlaySound(kSoundCountdown);
    else if (periodsLeft == 2)
        ZeviPlaySound(kSoundTwoMore);
    else if (periodsLeft == 1)
        ZeviPlaySound(kSoundOneMore);
}

} // namespace

// Moves

void RoomGeneral::PutStone(int roomNum, int x, int y) {
    const GameUser* opponent = FindOppGameUser();
    if (roomNum != GetRoomNum() || !opponent || !CheckMyTurn())
        return;
    if (!PlayOwnStone(x, y)) {
        if (GameScene* scene = GameScene::current(); scene && scene->GetBoardLayer())
            scene->GetBoardLayer()->HideTarget(true);
        return;
    }
    const eStone colour = GetMyStone();
    BDSENDTURN move{};
    move.userNum = GetPlayerMgr()->GetUserInfo().userNum;
    move.roomNum = m_roomInfo.roomNum;
    move.roomUserIndex = static_cast<uint16_t>(FindGamer(colour)->m_seatNum);
    move.nextId = opponent->m_userInfo.id;
    move.setStone({x, y, colour});
    GetPacketProcessMan()->SP_REQ_ZURIV_MOVE(move);
    EndTurn();
    refreshBoard();
}

void RoomGeneral::PP_REQ_ZURIV_MOVE(const ProtoMSG::REQ_SV_ZURIV_MOVE& echo) {
    const auto move = readExactRecord<BDSENDTURN>(sizedField(echo.bst(), echo.bst_size()));
    if (!move || move->roomNum != GetRoomNum() || move->nextId.empty())
        return;
    setClocks(move->blackTime, move->whiteTime);
    ChangeTurn(move->nextId.utf16(), move->nextSecondsLeft);
    if (playReportedMove(*move))
        PlayMoveSound(GetRuleMgr()->GetTotalMove(GetRoomNum()));
    refreshBoard();
}

bool RoomGeneral::playReportedMove(const BDSENDTURN& move) {
    const auto stone = move.stone();
    if (!stone)
        return false;
    KWBDRuleExMgr* rules = GetRuleMgr();
    if (rules->IsLastMove(GetRoomNum()))
        return rules->Put(GetRoomNum(), stone->x, stone->y, stone->colour, kUnknownTime, true);
    return rules->PutLast(GetRoomNum(), stone->x, stone->y, stone->colour, kUnknownTime);
}

void RoomGeneral::PP_RES_ZURIV_MOVE_ERROR(const ProtoMSG::RES_SV_ZURIV_MOVE_ERROR& refusal) {
    const std::u16string me = GetPlayerMgr()->GetUserInfo().id.utf16();
    GameUser* seat = FindGamer(GetMyStone());
    GameScene* scene = GameScene::current();
    if (!CheckOnGame() || refusal.room_num() != GetRoomNum() || readText(refusal.id()) != me || !seat || !scene)
        return;
    const auto clock = readExactRecord<GamerTime>(sizedField(refusal.etc_data(), refusal.etc_data_size()));
    if (refusal.result_flag() != kTakeStoneBack || !clock)
        return;

    seat->m_time = *clock;
    // The stone is gone already when the server's board came in between.
    if (GetRuleMgr()->GetGameTurn(GetRoomNum()) != GetMyStone())
        GetRuleMgr()->Undo(GetRoomNum(), STONE_TO_MOVE, true);
    ChangeTurn(me, clock->secondsLeft);
    refreshBoard();
    GameSystem()->ShowMessageBox(scene, "IDS_PUT_ERROR");
}

void RoomGeneral::PP_MSG_ZURIV_DATA(const ProtoMSG::MSG_SV_ZURIV_DATA& snapshot) {
    const auto players = readRecord<ROOMGAMERINFO>(snapshot.room_gamer_info());
    if (!players || snapshot.room_num() != GetRoomNum())
        return;
    if (std::exchange(m_clocksAskedFor, false)) {
        // The board is the one that is here, but for a stone that is on its way; its echo brings newer clocks.
        if (FindActiveColour() != STONE_EMPTY)
            setClocks(players->blackTime, players->whiteTime);
        return;
    }
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    AnalysisBDData(sizedField(snapshot.bd_data(), snapshot.bd_size()), *players);
}

int RoomGeneral::AnalysisBDData(std::string_view boardData, const ROOMGAMERINFO& players) {
    KWBDRuleExMgr* rules = GetRuleMgr();
    rules->Clear(GetRoomNum());
    rules->SetBDData(GetRoomNum(), boardData);
    rules->Play(GetRoomNum(), kToLastMove);
    m_blackGamer.SetNewPlayer(players.blackRoomUserIndex, players.black);
    m_whiteGamer.SetNewPlayer(players.whiteRoomUserIndex, players.white);
    setClocks(players.blackTime, players.whiteTime);
    refreshScene();
    return rules->GetTotalMove(GetRoomNum());
}

void RoomGeneral::PassLogic(const BDPASS& pass) {
    if (!CheckOnGame())
        return;
    setClocks(pass.blackTime, pass.whiteTime);
    changeRecordEnd([this] { GetRuleMgr()->Pass(GetRoomNum(), STONE_TO_MOVE, kUnknownTime, true); });
    ChangeTurn(pass.nextId.utf16(), pass.nextSecondsLeft);
    refreshBoard();
    announce(textAbout("IDS_ZURIV_GAMEDLG_88", pass.name.utf16()));
}

void RoomGeneral::changeRecordEnd(const std::function<void()>& change) {
    KWBDRuleExMgr* rules = GetRuleMgr();
    const int shown = rules->IsLastMove(GetRoomNum()) ? kToLastMove : rules->GetCurrMove(GetRoomNum());
    rules->Play(GetRoomNum(), kToLastMove);
    change();
    rules->Play(GetRoomNum(), shown);
}

// Turns

bool RoomGeneral::CheckMyTurn() const {
    const GameUser* seat = CheckOnGame() ? FindGamer(GetMyStone()) : nullptr;
    return seat && seat->m_time.isRunning;
}

void RoomGeneral::ChangeTurn(Utf16View id, int seconds) {
    if (!CheckOnGame())
        return;
    checkClocks();
    const eStone colour = m_whiteGamer.m_userInfo.id.utf16() == id ? STONE_WHITE : STONE_BLACK;
    ChangeTurn(colour);
    FindGamer(colour)->m_time.secondsLeft = seconds;
    if (GameScene* scene = GameScene::current())
        scene->StopStrokeAni();
}

void RoomGeneral::EndTurn() {
    for (GameUser* seat : {&m_blackGamer, &m_whiteGamer}) {
        seat->m_time.isRunning = false;
        seat->m_time.secondsLeft = std::max(int{seat->m_time.secondsLeft}, 0);
    }
    m_secondsUntold = 0;
}

// Clocks

void RoomGeneral::setClocks(const GamerTime& black, const GamerTime& white) {
    // A clock that has run here as it has there shows that the message is new. After a new period none does.
    const auto hasRunAlike = [](const GameUser& seat, const GamerTime& told) {
        return seat.m_time.isRunning && std::abs(seat.m_time.secondsLeft - told.secondsLeft) <= 1;
    };
    if (!hasRunAlike(m_blackGamer, black) && !hasRunAlike(m_whiteGamer, white))
        checkClocks();
    m_blackGamer.m_time = black;
    m_whiteGamer.m_time = white;
    m_secondsUntold = 0;
}

/// A message that was held up tells how the clocks stood when it was sent. With the room's users the server sends
/// the board, and with it the clocks of now.
void RoomGeneral::checkClocks() {
    constexpr int kBehindLastUser = kRoomUserCapacity - 1;
    const bool mayBeOld = CheckOnGame() && !isCounting() && m_secondsUntold >= kLongSilenceSeconds;
    // Where periods are short, all who watch would ask after every move.
    const bool isWorthwhile = CheckGamer() || !(m_blackGamer.m_time.isInByoyomi || m_whiteGamer.m_time.isInByoyomi);
    if (mayBeOld && isWorthwhile && !std::exchange(m_clocksAskedFor, true))
        GetPacketProcessMan()->SP_SV_ASK_ALLROOMUSERINFO(GetRoomNum(), kBehindLastUser, 1);
}

void RoomGeneral::OnSecTimer(int seconds) {
    if (CheckOnGame()) {
        tickClock(m_blackGamer, seconds);
        tickClock(m_whiteGamer, seconds);
        m_playSeconds += seconds;
    }
    m_secondsUntold += seconds;
    for (RoomDisconnectInfo& absence : m_disconnectInfo)
        absence.OnSecTimer(seconds);
}

void RoomGeneral::tickClock(GameUser& seat, int seconds) {
    GamerTime& clock = seat.m_time;
    if (!clock.isRunning || isCounting() || absenceOf(seat.m_userInfo.id).m_waiting)
        return;
    if (clock.secondsLeft <= 0) {
        clock.secondsLeft = 0;
        return;
    }
    clock.secondsLeft = std::max(clock.secondsLeft - seconds, 0);
    if (seconds == 1 && isMe(seat.m_userInfo.id))
        playClockSound(clock);
}

void RoomGeneral::RecvMsgTimeLimit(const BDPASS& notice, bool startMode) {
    if (const char* textId = startMode ? "IDS_ZURIV_GAMEDLG_85" : notice.timeLimitTextKey())
        announce(textAbout(textId, notice.name.utf16(), int{notice.periodsLeft}));
    // In short periods these words would run into the counting.
    if (CheckGamer() && isMe(notice.nextId) && m_blackGamer.m_time.byoyomiSeconds > kSpokenSeconds)
        playByoyomiSound(startMode, notice.periodsLeft);
    if (!CheckOnGame())
        return;
    // The player's move may have crossed the notice, and the turn is given up with it.
    const eStone toMove = FindActiveColour();
    setClocks(notice.blackTime, notice.whiteTime);
    ChangeTurn(toMove);
}

bool RoomGeneral::IsResultGame() const {
    return CheckOnGame() && GetRuleMgr()->IsSetOK(GetRoomNum()) &&
           GetRuleMgr()->GetTotalMove(GetRoomNum()) >= kMovesOfResultGame && m_playSeconds > kSecondsOfResultGame;
}
