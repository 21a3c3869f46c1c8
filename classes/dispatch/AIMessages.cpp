// The game against the AI, and hints.

#include "CommProtoMSG.pb.h"
#include "dispatch/AICandidates.h"
#include "dispatch/Messages.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "lobby/ResultPopupInfo.h"
#include "net/NetworkManager.h"
#include "net/RawMessages.h"
#include "platform_common/GameTerms.h"
#include "platform_common/RecordReader.h"
#include "platform_common/SavedAIGame.h"
#include "room/ai/AIPlayScene.h"
#include "room/ai/RoomAIPlay.h"
#include "room/online/GameScene.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/AIGameEnding.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"

namespace {

constexpr float kHintNoticeSeconds = 5;
constexpr float kAIRefusalSeconds = 2;

// Takes the answers to both the analysis and the hint, which have the same list of entries. The
// order is kept, as it settles ties in chooseAIMove and chooseHint.
std::vector<AICandidate> candidatesOf(const auto& answer) {
    std::vector<AICandidate> candidates;
    for (const auto& entry : answer.pos_list())
        candidates.push_back({entry.x(), entry.y(), static_cast<AIMoveKind>(entry.pos_type()), entry.pro()});
    return candidates;
}

/// A request about the running game.
template <class Request>
Request aboutStage(int userNum, int aiKey, const std::string& stageId) {
    Request request;
    request.set_user_num(userNum);
    request.set_stage_id(stageId);
    request.set_ai_key(aiKey);
    return request;
}

// The online game comes first and the AI scene only without one. If neither is open, nothing is
// marked.
void setStrokePending(bool pending) {
    if (GameScene* scene = GameScene::current())
        scene->SetStrokePending(pending);
    else if (AIPlayScene* aiScene = AIPlayScene::current())
        aiScene->SetStrokePending(pending);
}

// Both kinds of hint use the same message and differ in the id it is sent under. The notice and
// the pending mark set here are undone by the handlers of the answer: a refusal clears both in
// PP_MSG_FAIL_AI_STROKE_ERROR.
void askForHint(int id, int userNum, int roomNum, bool useMoney, const std::string& sgf) {
    ProtoMSG::REQ_SV_AI_STROKE request;
    request.set_user_num(userNum);
    request.set_sgf(sgf);
    request.set_visit_limit(0);
    request.set_room_num(roomNum);
    request.set_use_money(useMoney);
    sendToGameServer(id, request);
    MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_OPERATING_STROKE"), kHintNoticeSeconds, false);
    setStrokePending(true);
}

/// A record without its first node.
std::string movesOf(const std::string& sgf) {
    // The second semicolon starts the first move: "(;SZ[19];B[pd];W[dd])" gives ";B[pd];W[dd])". A
    // record without a move gives just ")", so the caller can put its own opening and first node
    // in front and still get a closed record.
    const size_t root = sgf.find(';');
    const size_t firstMove = root == std::string::npos ? root : sgf.find(';', root + 1);
    return firstMove == std::string::npos || firstMove + 1 == sgf.size() ? ")" : sgf.substr(firstMove);
}

// Like the other answers for the AI scene, this one is dropped if the player has left the scene
// meanwhile.
void PP_RES_AI_CREATE(const ProtoMSG::RES_SV_AI_CREATESTAGE& answer) {
    if (AIPlayScene* scene = AIPlayScene::current())
        scene->ForcePlayAIGame(answer.ai_key(), answer.stage_id(), answer.pos_x(), answer.pos_y());
}

void PP_RES_AI_MOVE(const ProtoMSG::RES_SV_AI_MOVE& answer) {
    if (AIPlayScene* scene = AIPlayScene::current())
        scene->ReceiveAIMove(answer.player_type());
}

void PP_RES_AI_ANALYZE(const ProtoMSG::RES_SV_AI_ANALYZE& answer) {
    if (AIPlayScene* scene = AIPlayScene::current()) {
        // The number of moves comes from the AI board and not from the answer. It decides whether
        // a hopeless position may already be resigned. The kind is passed on with the point, as
        // the choice can also be a pass or a resignation.
        const AICandidate move = chooseAIMove(candidatesOf(answer), GetRuleMgr()->GetTotalMove(RULEBOARD_AIPLAY));
        scene->OnDelayAIPut(move.x, move.y, move.kind);
    }
}

void PP_RES_AI_PASS(const ProtoMSG::RES_SV_AI_PASS& answer) {
    // The turn passes only when the server has accepted the pass.
    if (AIPlayScene* scene = AIPlayScene::current(); scene && answer.is_success())
        scene->ChangeTurn();
}

void PP_RES_AI_STROKE(const ProtoMSG::RES_SV_AI_STROKE& answer) {
    // The candidates count their rows from the bottom, so the size of the board is needed to turn
    // them over.
    const int lines = GetRuleMgr()->GetBoardSize(GameSystem()->GetActiveRoomNum());
    // Without a suitable stone this is kNoBoardPoint, which is still handed to RecvStroke below,
    // so the scene learns that the answer has come.
    const auto [x, y] = chooseHint(candidatesOf(answer), lines);
    if (GameScene* scene = GameScene::current()) {
        MsgInterfaceMgr()->CloseNoticeSmallPopup();
        const std::int64_t used = std::int64_t{kHintsPerGame} + 1 - answer.remain_count();
        MsgInterfaceMgr()->ShowAlarmPopup(eAlarmType::None, tableText("IDSM_ALARM_USE_STROKE", used));
        scene->RecvStroke(x, y);
    } else if (AIPlayScene* aiScene = AIPlayScene::current()) {
        MsgInterfaceMgr()->CloseNoticeSmallPopup();
        aiScene->RecvStroke(x, y);
    }
}

void PP_MSG_FAIL_AI_STROKE_ERROR(const ProtoMSG::RES_SV_FAIL_AI_STROKE& answer) {
    // Has to come before the refusal is shown, because both use the small notice and closing it
    // later would take the refusal away. The pending mark is cleared in whichever scene is open.
    MsgInterfaceMgr()->CloseNoticeSmallPopup();
    setStrokePending(false);
    // An error type that is not listed gets the general text for a failed hint.
    const char* reason = answer.error_type() == kHintUsedUp         ? "IDSM_NOT_SUFFICIENTLY_USE_COUNT"
                         : answer.error_type() == kHintHopeless     ? "IDSM_UNDER_5PERCENTAGE"
                         : answer.error_type() == kHintForbidden    ? "IDSM_STROKE_FORBIDDEN"
                         : answer.error_type() == kHintUnaffordable ? "IDSM_NOT_SUFFICIENTLY_DIA"
                                                                    : "IDSM_STROKE_FAILED";
    MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText(reason), kAIRefusalSeconds);
}

void PP_RES_AI_CONTINUE(const ProtoMSG::RES_SV_CONTINUE_AI_GAME& answer) {
    if (AIPlayScene* scene = AIPlayScene::current()) {
        MsgInterfaceMgr()->CloseNoticeSmallPopup();
        scene->RecvContinue(answer.stage_id(), answer.ai_key());
    }
}

void PP_RES_SV_LOAD_AI_GAME_INFO(const ProtoMSG::RES_SV_LOAD_AI_GAME_INFO& saved) {
    PlayerMgr& player = *GetPlayerMgr();
    // Stored before any of the checks below, so the saved game is known even when no scene is
    // opened for it.
    player.aiGameSgf = saved.sgf();
    player.aiGameTime = saved.time64();
    if (const RoomAIPlay* room = AIPlayScene::GetRoom(); room && room->CheckOnGame())
        return; // the game that breaks off next
    const std::int64_t age = GetClientTime()->GetLocalTime() - PCTime(saved.time64());
    // Who is at the AI before this news starts there anew, with the saved game.
    const bool opens = AIPlayScene::current() ? age <= SavedAIGame::kKeptSeconds
                                              : (age <= SavedAIGame::kFreshSeconds || AIGameEnding::kept()) &&
                                                    !player.aiSceneEntered && !player.hasAbandonedGame;
    // In the AI scene a game up to kKeptSeconds old is resumed. Elsewhere it has to be within
    // kFreshSeconds or have a kept ending, and the player must neither have entered the AI scene
    // nor have an abandoned game. An empty record means that there is nothing to resume.
    if (opens && !saved.sgf().empty())
        GetSceneMgr()->ChangeScene(SCENE_AI_PLAY);
}

void PP_RES_AI_COUNT_HOUSE(const ProtoMSG::MSG_SV_COUNT_HOUSE_RESULT& answer) {
    AIPlayScene* scene = AIPlayScene::current();
    // A result that cannot be read as a CALCRESULT2 is ignored, as is one that arrives after the
    // scene was left.
    if (const auto result = readRecord<CALCRESULT2>(answer.result()); scene && result)
        scene->OnCountHouseResult(*result);
}

void PP_RES_FAIL_COUNT_HOUSE(const ProtoMSG::MSG_SV_COUNT_HOUSE_FAIL& answer) {
    AIPlayScene* scene = AIPlayScene::current();
    // Only a void game on the AI board ends here. Other failures to count leave the game running.
    if (!scene || answer.room_num() != RULEBOARD_AIPLAY || answer.err_type() != kAIGameVoid)
        return;
    RESULT_POPUP_INFO result;
    result.roomNum = RULEBOARD_AIPLAY;
    result.resultKind = RESULT_ENDING_I;
    // The result carries the player's own nickname, since the message brings none.
    result.nickName = GetPlayerMgr()->GetUserInfo().nickname.utf16();
    scene->EndAIPlayLogic(result);
    if (!GameSystem()->FindPopup(kTagMessageBox)) // which says so, too
        MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDS_GIBO_FLAG5"), kAIRefusalSeconds);
}

} // namespace

void PacketProcessManager::AddAIHandlers() {
    on(PP_RES_AI_CREATE);
    on(PP_RES_AI_MOVE);
    on(PP_RES_AI_ANALYZE);
    on(PP_RES_AI_PASS);
    on(PP_RES_AI_STROKE);
    on(PP_MSG_FAIL_AI_STROKE_ERROR);
    on(PP_RES_AI_CONTINUE);
    on(PP_RES_SV_LOAD_AI_GAME_INFO);
    // This id carries the message type MSG_SV_COUNT_HOUSE_RESULT, so it has to be given explicitly
    // instead of following from the handler.
    on(MsgId::MSG_SV_COUNT_HOUSE_RESULT_AI, PP_RES_AI_COUNT_HOUSE);
    on(PP_RES_FAIL_COUNT_HOUSE);
}

// One packet reports both the beginning and the end of a game against the AI; the flag tells them
// apart.
void PacketProcessManager::SP_SV_ASK_AIGAME(bool entering) {
    CSV_ASK_AIGAME request;
    request.Set(entering ? CSV_ASK_AIGAME::kBegins : CSV_ASK_AIGAME::kEnds);
    GetNetworkMgr()->SendPacketToGameServer(&request);
}

void PacketProcessManager::SP_REQ_AI_CREATE(int userNum, int level, int stone, int handicap, int komiIndex,
                                            bool checkItem) {
    // The stone is 0 for black and 1 for white. With another value no request goes out.
    if (stone != 0 && stone != 1)
        return;
    ProtoMSG::REQ_SV_AI_CREATESTAGE request;
    request.set_user_num(userNum);
    // The level comes in counted from 0 and is shifted to the server's first level.
    // SP_REQ_AI_CONTINUE has to shift it in the same way, or a resumed game would change its
    // strength.
    request.set_level(level + AISettings::kFirstLevel);
    request.set_stone(stone == 0 ? "B" : "W");
    request.set_handy(handicap);
    // The caller passes a position in the list of komi values, and the value itself is sent.
    request.set_komi(AISettings::komiAt(komiIndex));
    request.set_check_item(checkItem);
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_AI_CONTINUE(int userNum, int level, const std::string& sgf) {
    ProtoMSG::REQ_SV_CONTINUE_AI_GAME request;
    request.set_user_num(userNum);
    request.set_level(level + AISettings::kFirstLevel);
    request.set_sgf(sgf);
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_AI_MOVE(int userNum, int aiKey, const std::string& stageId, int x, int y,
                                          int moveType) {
    auto request = aboutStage<ProtoMSG::REQ_SV_AI_MOVE>(userNum, aiKey, stageId);
    request.set_x(x);
    request.set_y(y);
    request.set_move_type(moveType);
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_AI_PASS(int userNum, int aiKey, const std::string& stageId, int moveType) {
    auto request = aboutStage<ProtoMSG::REQ_SV_AI_PASS>(userNum, aiKey, stageId);
    request.set_move_type(moveType);
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_AI_ANALYZE(int userNum, int aiKey, const std::string& stageId) {
    auto request = aboutStage<ProtoMSG::REQ_SV_AI_ANALYZE>(userNum, aiKey, stageId);
    request.set_visit_limit(0);
    sendToGameServer(request);
}

// Has the position on the AI board counted. The moves are always those of RULEBOARD_AIPLAY,
// whatever room number is passed, and without moves nothing is sent.
void PacketProcessManager::SP_REQ_AI_HOUSE_COUNT(int roomNum) {
    const std::string moves = GetRuleMgr()->GetTurnData(RULEBOARD_AIPLAY);
    if (moves.empty())
        return;
    const USERINFO_C& user = GetPlayerMgr()->GetUserInfo();
    ProtoMSG::REQ_SV_AI_HOUSE_COUNT request;
    request.set_room_num(roomNum);
    request.set_user_num(user.userNum);
    request.set_id(textBytes(user.id.utf16()));
    request.set_line_cnt(kMaxBoardLines);
    // The cast cuts off a fraction: 6.5 would be sent as 6.
    request.set_dum(static_cast<int>(GetRuleMgr()->GetDum(RULEBOARD_AIPLAY)));
    request.set_turn(opponentOf(GetRuleMgr()->GetGameTurn(RULEBOARD_AIPLAY)));
    // The size has to be that of the very string sent as data, in bytes.
    request.set_data_size(static_cast<int>(moves.size()));
    request.set_data(moves);
    request.set_mobile_sub_num(RULEBOARD_AIPLAY);
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_AI_REMOVE_GAME(int userNum, const std::string& stageId, bool removeForce) {
    ProtoMSG::REQ_SV_REMOVE_AI_GAME request;
    request.set_user_num(userNum);
    request.set_stage_id(stageId);
    request.set_remove_force(removeForce);
    sendToGameServer(request);
}

// The record stays empty here and the room number says which game is meant, whereas
// SP_REQ_AI_PLAY_STROKE sends the moves themselves.
void PacketProcessManager::SP_REQ_AI_STROKE(int userNum, int roomNum, bool useMoney) {
    askForHint(MsgId::REQ_SV_AI_STROKE, userNum, roomNum, useMoney, "");
}

void PacketProcessManager::SP_REQ_AI_PLAY_STROKE(int userNum, int roomNum, bool useMoney) {
    // If no record can be made, nothing is sent and no hint is marked as pending, so no answer is
    // waited for.
    if (std::string sgf; GetRuleMgr()->GetSgf(RULEBOARD_AIPLAY, sgf))
        askForHint(MsgId::REQ_SV_AI_STROKE_IN_GAME, userNum, roomNum, useMoney,
                   "(" + GetHendySgf(GetRuleMgr()->GetHandy(RULEBOARD_AIPLAY)) + movesOf(sgf));
}
