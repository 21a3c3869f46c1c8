/*
 * Plays the server's part in an online game room. Each sending method fills a wire record, puts
 * its bytes into a protobuf message and hands the frame straight to the client's packet handlers,
 * with no socket between. The constructor signs a user in and adds the game scene before it
 * creates the room and changes to that scene. The turn, the move count and both clocks are kept
 * here, so start resets what move advances, and replay goes on from the count that move has
 * reached.
 */
#include "tests/support/ScriptedRoom.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "net/CCommMsg.h"
#include "platform_common/GameTerms.h"
#include "platform_common/RecordReader.h"
#include "room/online/GameScene.h"
#include "room/online/RoomGeneral.h"
#include "rules/CKWBdRule.h"
#include "server/core/Wire.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "tests/support/RealGames.h"

#include <stdexcept>

namespace {

// The id differs from the nickname, so a mix-up of the two shows: "mirae" has the id "id-mirae".
// Fields not set here stay zero.
USERINFO_C scriptedUser(int number, const std::string& nickname, int nation) {
    constexpr int kThirdDan = 46;
    USERINFO_C user{};
    user.userNum = static_cast<uint16_t>(number);
    user.rank = kThirdDan;
    user.id.set("id-" + nickname);
    user.nickname.set(nickname);
    user.nicknameScript = static_cast<uint8_t>(nation);
    user.money = 5'000'000;
    user.rating.energy = 1500;
    return user;
}

} // namespace

ScriptedRoom::ScriptedRoom(Terms terms, StageOptions options)
    : stage(std::move(options)),
      m_terms(terms), m_players{scriptedUser(1, "mirae", 0), scriptedUser(2, "dolsori", 2)} {
    // Without periods the length of a period is zero too; the default terms give 1200 seconds and
    // then 3 periods of 30.
    for (GamerTime& time : m_clocks) {
        time.secondsLeft = terms.seconds;
        time.byoyomiCount = static_cast<int16_t>(terms.periods);
        time.byoyomiSeconds = terms.periods ? 30 : 0;
    }
    // A colour that is neither side makes the signed-in user a third person, number 3, who has no
    // seat in the room.
    GetPlayerMgr()->SetUserInfo(isPlayer(terms.colour) ? player(terms.colour) : scriptedUser(3, "kumo", 0));
    Spec()->LoadSpec();
    GetSceneMgr()->AddScene(SCENE_GAME, cSceneBase::node<GameScene>());

    ROOMINFO info{};
    info.roomNum = kRoomNum;
    // The wire carries an index for the board size, not the number of lines; the start message
    // does the same.
    info.boardLineIndex = static_cast<uint8_t>(BoardLineInfo::GetBoardLineIndexByNum(terms.lines));
    info.isLiveMatch = terms.liveMatch;
    GameSystem()->CreateRoom(ROOMDATA_GENERAL, info);
    // room() finds the room by its number, so this has to come after CreateRoom.
    room().CreateActRoomProcess(player(STONE_BLACK), player(STONE_WHITE));
    GetSceneMgr()->ChangeScene(SCENE_GAME);
    stage.runFor(1, 0.1);
}

// Looks the room up anew on each call, so no pointer to it is kept. A room of another class makes
// the cast throw std::bad_cast.
RoomGeneral& ScriptedRoom::room() const {
    return dynamic_cast<RoomGeneral&>(*GameSystem()->FindRoomByRoomNum(kRoomNum));
}

void ScriptedRoom::deliver(const server::Frame& frame) {
    CCommMsg wire;
    wire.SetHeader(frame.id);
    wire.PushData(frame.body.data(), static_cast<int>(frame.body.size()));
    GetPacketProcessMan()->ProcessPacket(frame.id, wire.GetFrame(), wire.GetTotalSize());
    stage.step();
}

void ScriptedRoom::deliver(const google::protobuf::Message& message) {
    deliver(server::completeFrame(message));
}

void ScriptedRoom::start(bool wait) {
    m_turn = STONE_BLACK;
    m_moves = 0;
    ZURIV game{.roomNum = kRoomNum,
               .unread4 = {},
               .handicap = 0,
               .black = m_players[0],
               .white = m_players[1],
               .blackTime = m_clocks[0],
               .whiteTime = m_clocks[1]};
    // Black moves first, so only black's clock starts running. The flag is set in the message's
    // copy, and m_clocks keeps its own.
    game.blackTime.isRunning = true;
    ProtoMSG::MSG_SV_ZURIV_PLAYGAME message;
    message.set_bd(recordBytes(game));
    message.set_dump_type(1);
    message.set_board_line_idx(BoardLineInfo::GetBoardLineIndexByNum(m_terms.lines));
    message.set_bet_money(m_terms.stake);
    message.set_i_betting_room(m_terms.bettingRoom);
    deliver(message);
    if (wait)
        stage.runFor(3.5, 0.1);
}

// Move numbers count from 1, and the stone is set before the turn passes, because the next
// player's id and clock are read by the new turn. The first move after start has number 1, a black
// stone and white's id in nextId.
void ScriptedRoom::move(tagPOINTTTYPE point) {
    BDSENDTURN record{};
    record.roomNum = kRoomNum;
    record.moveNum = static_cast<uint16_t>(++m_moves);
    record.setStone({point.x, point.y, m_turn});
    m_turn = opponentOf(m_turn);
    record.nextId = player(m_turn).id;
    record.nextSecondsLeft = clock(m_turn).secondsLeft;
    record.blackTime = m_clocks[0];
    record.whiteTime = m_clocks[1];

    // Both kinds of message carry the same record in fields of the same names, so one generic
    // lambda fills either.
    const auto report = [&](auto message) {
        message.set_bst_size(sizeof record);
        message.set_bst(recordBytes(record));
        deliver(message);
    };
    if (m_terms.liveMatch)
        report(ProtoMSG::RES_SV_LIVEMATCH_GAMEMSG_MOVE());
    else
        report(ProtoMSG::REQ_SV_ZURIV_MOVE());
}

std::vector<tagPOINTTTYPE> ScriptedRoom::movesOf(const std::string& game) {
    CKWBdRule record;
    if (!record.SetSgf(realGame(game)))
        throw std::runtime_error(game + " is not among the real games");
    record.Play(0);
    std::vector<tagPOINTTTYPE> moves;
    for (tagPOINTTTYPE point; record.GetNextTurn(point.x, point.y); record.Next())
        moves.push_back(point);
    return moves;
}

// m_moves is the number of moves made and also the index of the next one: after 10 moves, a call
// with 12 plays points 10 and 11. A target already reached does nothing, and one past the game's
// end throws std::out_of_range.
void ScriptedRoom::replay(const std::string& game, int moves) {
    const std::vector<tagPOINTTTYPE> points = movesOf(game);
    while (m_moves < moves)
        move(points.at(m_moves));
}

void ScriptedRoom::sendBoard(const std::string& game, int moves) {
    CKWBdRule board;
    board.StartGame({.black = {player(STONE_BLACK).id.utf8(), player(STONE_BLACK).nickname.utf8()},
                     .white = {player(STONE_WHITE).id.utf8(), player(STONE_WHITE).nickname.utf8()},
                     .lines = m_terms.lines});
    const std::vector<tagPOINTTTYPE> points = movesOf(game);
    for (int move = 0; move < moves; ++move)
        board.Put(points.at(move).x, points.at(move).y, STONE_TO_MOVE, CKWBdRule::kNoTime, true);
    ROOMGAMERINFO seats{};
    seats.whiteRoomUserIndex = 1;
    seats.black = m_players[0];
    seats.white = m_players[1];
    seats.blackTime = m_clocks[0];
    seats.whiteTime = m_clocks[1];
    ProtoMSG::MSG_SV_ZURIV_DATA message;
    message.set_room_num(kRoomNum);
    message.set_room_gamer_info(recordBytes(seats));
    message.set_bd_data(board.GetBDData());
    message.set_bd_size(static_cast<int>(message.bd_data().size()));
    deliver(message);
}

BDENDGAME ScriptedRoom::ending(int winner, int kind) const {
    BDENDGAME record{};
    record.roomNum = kRoomNum;
    record.winner = winner;
    record.endKind = kind;
    record.blackId = m_players[0].nickname;
    record.whiteId = m_players[1].nickname;
    record.blackTime = m_clocks[0];
    record.whiteTime = m_clocks[1];
    return record;
}

void ScriptedRoom::end(const BDENDGAME& record) {
    ProtoMSG::MSG_SV_ZURIV_ENDGAME message;
    message.set_bdend(recordBytes(record));
    deliver(message);
}

// Colours count from 1 and the array from 0. For black the notice has the id "id-mirae" and the
// addressee "id-dolsori".
BDUSER ScriptedRoom::about(int colour) const {
    BDUSER notice{};
    notice.roomNum = kRoomNum;
    notice.id = m_players[colour - 1].id;
    notice.nickname = m_players[colour - 1].nickname;
    notice.addresseeId = m_players[opponentOf(colour) - 1].id;
    return notice;
}
