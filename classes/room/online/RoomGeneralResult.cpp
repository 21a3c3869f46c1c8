// How a game in the online room ends: counting, draws, and the result.

#include "CommProtoMSG.pb.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/ConnectManager.h"
#include "lobby/ResultPopup.h"
#include "net/NetworkManager.h"
#include "platform_common/RecordReader.h"
#include "room/board/BoardLayer.h"
#include "room/online/GameScene.h"
#include "room/online/PlayerResult.h"
#include "room/online/ProtectScoreChecker.h"
#include "room/online/RoomGeneral.h"
#include "rules/KWBDRuleExMgr.h"
#include "rules/Rank.h"
#include "state/PlayerMgr.h"
#include "state/SoundMgr.h"

#include <algorithm>
#include <bit>
#include <climits>
#include <utility>

// Counting

bool RoomGeneral::isCounting() const {
    // The room keeps no flag for this. The rule manager's mode is the only source, and it is
    // switched off when play resumes and when a result is recorded.
    return GetRuleMgr()->IsPointDeadStoneMode(GetRoomNum());
}

void RoomGeneral::RequestCountHouse() {
    GetPacketProcessMan()->SP_REQ_ZURIV_MARKDEAD(MakeBasic());
    // The player who asks for a count gives up the turn at once and cannot place a stone while the
    // answer is open.
    EndTurn();
}

void RoomGeneral::RecvMsgZurivMakeDead(const BDUSER& request) {
    // A request that comes while a count is already under way is dropped, so the popup does not
    // appear a second time.
    if (request.roomNum != GetRoomNum() || !CheckOnGame() || isCounting())
        return;
    checkClocks();
    EndTurn();
    ZeviPlaySound(kSoundTurn);
    addProgressLine(textAbout("IDS_ZURIV_GAMEDLG_89", request.nickname.utf16()));
    // Only the player who was asked has to decide. The others see just the progress line.
    if (isMe(request.addresseeId))
        ProtectScoreChecker::ShowProtectScorePopup(ProtectScoreCheckType::AgreeToCount, GetRoomNum());
}

// Handles the answer to the proposed score. Consent leaves only a line in the progress list; a
// refusal adds an explanation, and watchers are told by an announcement as well.
void RoomGeneral::RecvAgreeAutoScoreMsg(const BDUSER& answer, bool agreed) {
    if (answer.roomNum != GetRoomNum() || !CheckOnGame() || !isCounting())
        return;
    const Z4String text =
        textAbout(agreed ? "IDS_ZURIV_GAMEDLG_93" : "IDS_ZURIV_GAMEDLG_94", answer.nickname.utf16());
    addProgressLine(text);
    if (agreed)
        return;
    addProgressLine(tableText("IDS_AUTOSCORE_REFUSE_INFO"));
    if (!CheckGamer())
        announce(text);
}

// Handles the answer to the wish to play on after a count has begun. A refusal only redraws the
// board and closes the open box, and the count continues.
void RoomGeneral::PP_MSG_ZURIV_RET_DAEGUKOK(const ProtoMSG::MSG_SV_ZURIV_RET_DAEGUKOK& answer) {
    const auto user = readRecord<BDUSER>(answer.bduser());
    if (!user || user->roomNum != GetRoomNum() || !CheckOnGame() || !isCounting())
        return;
    GameScene* scene = GameScene::current();
    if (scene) {
        scene->RefreshBoard();
        // This has to come before the new box further down, which uses the same tag and would
        // otherwise be closed with the old one.
        GameSystem()->ClosePopups(kTagGameBox);
    }
    if (!answer.is_allow())
        return;

    ++m_replayCount;
    // The count is switched off before the turn is handed on, because isCounting would otherwise
    // still hold the room in the count.
    GetRuleMgr()->CountHouseOff(GetRoomNum());
    GetRuleMgr()->SetPointDeadStoneMode(GetRoomNum(), false);
    // A turn of 0 means Black and any other value means White. The seconds for that player come
    // from the user record in the message.
    const USERINFO_C& next = (answer.turn() == 0 ? m_blackGamer : m_whiteGamer).m_userInfo;
    ChangeTurn(next.id.utf16(), user->secondsLeft);
    if (CheckGamer()) {
        GameSystem()->ShowMessageBoxCText(scene, textAbout("IDS_BD_MES_REPLAY_START", next.nickname.utf16()),
                                          kTagGameBox, eCommonPopupKind::OverBoard, eCommonPopupBtn::Confirm);
    }
}

// Shows who owns each point, either as an estimate or as a count. The std::bit_cast reads the map
// as plain bytes and compiles only as long as both grid types have the same size.
void RoomGeneral::ProcessCalculateResult(const ScoreMap& owners) {
    const GameScene* scene = GameScene::current();
    if (!scene || !scene->GetBoardLayer())
        return;
    // A count has closed any estimate.
    if (GetRuleMgr()->IsCalcHouseMode(GetRoomNum()))
        scene->GetBoardLayer()->ShowEstimate(std::bit_cast<ByteGrid>(owners));
    else
        scene->GetBoardLayer()->ShowCount(std::bit_cast<ByteGrid>(owners));
}

// Draws. Only watchers are told of them.

void RoomGeneral::RecvMsgDraw(const BDUSER& offer) {
    if (!isMe(offer.id) && !isMe(offer.addresseeId))
        announce(textAbout("IDS_ZURIV_GAMEDLG_102", offer.nickname.utf16()));
}

void RoomGeneral::RecvMsgDrawResult(const BDUSER& answer, bool accepted) {
    // An accepted draw is passed over here; only a refusal is announced.
    if (!accepted && !isMe(answer.id) && !isMe(answer.addresseeId))
        announce(textAbout("IDS_ZURIV_GAMEDLG_106", answer.nickname.utf16()));
}

// The result

bool RoomGeneral::IsResultGame() const {
    constexpr int kFewestMoves = 10;
    constexpr int kFewestSeconds = 31;
    // Both limits must be reached: 10 moves after 31 seconds are enough, 10 moves after 30 seconds
    // are not. ClearPlayData sets the seconds back to 0 for the next game.
    return CheckOnGame() && GetRuleMgr()->GetTotalMove(GetRoomNum()) >= kFewestMoves &&
           m_playSeconds >= kFewestSeconds;
}

void RoomGeneral::PP_MSG_ZURIV_ENDGAME(const ProtoMSG::MSG_SV_ZURIV_ENDGAME& message) {
    const auto end = readRecord<BDENDGAME>(message.bdend());
    if (!end || !beginResult(*end))
        return;
    GameResult(*end);
}

void RoomGeneral::PP_RES_LIVEMATCH_GAMEMSG_SETRESULT(const ProtoMSG::RES_SV_LIVEMATCH_GAMEMSG_SETRESULT& message) {
    const auto end = readRecord<BDENDGAME>(message.bd_end());
    if (!end || !beginResult(*end))
        return;
    LiveGameResult(*end);
}

// The common start of both kinds of result. It returns false for another room or when no game is
// running, and then the caller must not touch the record.
bool RoomGeneral::beginResult(const BDENDGAME& end) {
    if (end.roomNum != GetRoomNum() || !CheckOnGame())
        return false;
    postNotification(kGameResultNotification);
    m_roomInfo.state = RoomState::Ended;
    if (ConnectMgr()->IsReconnectingToRoom()) { // whoever comes back now needs no board any more
        ConnectMgr()->EndReconnectToRoom();
        // Without a board the seats and the record are still empty, so they have to be filled
        // before the result can be written and shown.
        if (!hasBoard())
            seatPlayersOf(end);
    }
    return true;
}

/// The board would have said who has played. The result names them, too.
void RoomGeneral::seatPlayersOf(const BDENDGAME& end) {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    for (const auto& [seat, nickname] : {std::pair(&m_blackGamer, end.blackId), {&m_whiteGamer, end.whiteId}}) {
        USERINFO_C other{};
        other.nickname = nickname;
        // The message gives nicknames only. The own one is swapped for the full user info, because
        // GameResult later finds the own colour by id. The other player is left with a nickname
        // and default values, and no seat number is known.
        seat->SetNewPlayer(GameUser::kFreeSeat, nickname.utf16() == me.nickname.utf16() ? me : other);
    }
    // Starts a record without moves, so that recordResult has something to write the result into.
    GetRuleMgr()->StartGame(
        GetRoomNum(),
        {.black = m_blackGamer.InRecord(), .white = m_whiteGamer.InRecord(), .lines = GetBoardLines()});
}

/// Writes the result into the record.
RESULT_POPUP_INFO RoomGeneral::recordResult(const BDENDGAME& end) {
    // A margin exists only after a count; any other ending is recorded with 0. It is in tenths, so
    // 3.5 points are 35, and it is capped while still in 64 bits, before the cast could cut it
    // off.
    const int64_t margin = end.endKind == BDENDGAME::kByCounting ? end.marginTenths() : 0;
    const RecordResult result{static_cast<unsigned>(end.winner), static_cast<unsigned>(end.endKind),
                              static_cast<unsigned>(std::min<int64_t>(margin, INT_MAX))};
    GetRuleMgr()->SetPointDeadStoneMode(GetRoomNum(), false);
    GetRuleMgr()->SetResult(GetRoomNum(), result.winner, result.reason, result.score);

    RESULT_POPUP_INFO info = DescribeResult(result);
    // The name in the message takes precedence. If it is empty, the one from DescribeResult stays.
    if (!end.winnerId().empty())
        info.nickName = end.winnerId().utf16();
    return info;
}

/// Only players of the same grade go straight into another game.
bool RoomGeneral::allowsRematch() const {
    // Watchers are never offered a rematch, nor are players on a nine-line board.
    return CheckGamer() && GetRuleMgr()->GetBoardSize(GetRoomNum()) != kNineLines &&
           exactGradeOf(m_blackGamer.m_userInfo.rank) == exactGradeOf(m_whiteGamer.m_userInfo.rank);
}

void RoomGeneral::GameResult(const BDENDGAME& end) {
    if (end.endKind == BDENDGAME::kByCounting) {
        // The territory belongs to the final position, so somebody who is looking back is brought
        // to the end before it is laid over the board.
        GetRuleMgr()->Play(GetRoomNum(), -1);
        GetRuleMgr()->SetSafety(GetRoomNum(), std::bit_cast<ByteGrid>(end.territory));
    } else {
        refreshBoard(); // nobody owns what was counted before
    }
    RESULT_POPUP_INFO info = recordResult(end);
    setClocks(end.blackTime, end.whiteTime);
    m_whiteGamer.m_userInfo.money = end.whiteMoney;
    ClearPlayData();

    if (CheckGamer()) {
        // CheckGamer has already established that the user is one of the two, so not being Black
        // means being White.
        const eStone colour = isMe(m_blackGamer.m_userInfo.id) ? STONE_BLACK : STONE_WHITE;
        const PlayerResult mine(end, m_roomInfo, colour, GetRuleMgr()->GetBoardSize(GetRoomNum()));
        // Without a winner the popup gets neither the own figures nor the rematch, but the result
        // is still applied below.
        if (isPlayer(end.winner)) {
            mine.describe(info);
            info.canRematch = allowsRematch();
        }
        mine.apply();
        GetNetworkMgr()->SendHeartBeat(); // so that the server need not tell of the result again
    }
    // The tag matters: PP_MSG_ZURIV_REMATCH finds the popup by it and closes it when an offer
    // comes in.
    GameSystem()->ShowPopup(ResultPopup::createPopup(info), kTagGameResult);
}

// The counterpart of GameResult for a relayed match. It closes the bets, records the result and
// shows it, but applies nothing to the own user.
void RoomGeneral::LiveGameResult(const BDENDGAME& end) {
    constexpr uint8_t kBetsClosed = 2;
    m_roomInfo.bettingRoom = kBetsClosed;
    RESULT_POPUP_INFO info = recordResult(end);
    info.canRematch = allowsRematch();
    GameSystem()->ShowPopup(ResultPopup::createPopup(info), kTagGameResult);
}

void RoomGeneral::ClearPlayData() {
    EndTurn();
    if (GameScene* scene = GameScene::current())
        scene->StopStrokeAni();
    // Absences belong to one game only. Left in place, they would make a player count as away in
    // the next one.
    m_disconnectInfo = {};
    m_playSeconds = 0;
    m_betCountInfo = {};
}
