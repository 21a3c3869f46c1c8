/*
 * Turns the state of a game into frames that the clients understand. A typical builder fills a
 * fixed record from the game, packs its bytes into a protocol message and returns that as a Frame;
 * sending it is up to the caller. Small helpers put in the clocks, the players and the next turn,
 * so that related messages agree with each other. The builders take turn and clocks as they stand
 * at the call, so the messages about a stone or a pass must be built once the move has been made
 * and the turn has gone over.
 */
#include "server/games/GameMessages.h"

#include "platform_common/RoomCodes.h"
#include "rules/BDData.h"
#include "rules/KiboDatetime.h"
#include "server/accounts/Accounts.h"
#include "server/core/Wire.h"
#include "server/games/Game.h"
#include "server/games/Outcome.h"
#include "server/games/Room.h"

namespace server {
namespace {

/// For all the records that carry both clocks.
void putClocks(auto& record, const Game& game) {
    // A clock does not know whose turn it is, so it is told here whether its side is to move.
    record.blackTime = game.clock(STONE_BLACK).record(game.isTurnOf(STONE_BLACK));
    record.whiteTime = game.clock(STONE_WHITE).record(game.isTurnOf(STONE_WHITE));
}

void putNextTurn(auto& record, const Game& game) {
    // Id and seconds both belong to the side to move at this moment. After a move that is the
    // opponent of whoever made it.
    record.nextId.set(Utf8View(game.player(game.toMove()).id));
    record.nextSecondsLeft = game.clock(game.toMove()).wholeSecondsLeft();
    putClocks(record, game);
}

void putPlayers(auto& record, const Game& game, const Accounts& accounts) {
    record.black = accounts.profile(game.player(STONE_BLACK));
    record.white = accounts.profile(game.player(STONE_WHITE));
    putClocks(record, game);
}

// Name and periods are those of `colour`, but the next turn is always that of the side to move.
// After a pass these are two players; at the start of a period they are the same one.
std::string passRecord(const Game& game, int colour) {
    BDPASS record{};
    record.roomNum = game.room().number;
    record.name.set(Utf8View(game.player(colour).nickname));
    record.periodsLeft = game.clock(colour).periodsLeft();
    putNextTurn(record, game);
    return recordBytes(record);
}

/// A notice of what `colour` has done, to the other player, with the seconds of `clockColour`.
template <class Notice>
Notice noticeOf(const Game& game, int colour, int clockColour) {
    // The clock has a colour of its own because an answer names the player who gives it, but shows
    // the seconds of the one who asked.
    BDUSER user{};
    user.roomNum = game.room().number;
    user.id.set(Utf8View(game.player(colour).id));
    user.nickname.set(Utf8View(game.player(colour).nickname));
    user.addresseeId.set(Utf8View(game.player(opponentOf(colour)).id));
    user.secondsLeft = game.clock(clockColour).wholeSecondsLeft();
    Notice notice;
    notice.set_bduser(recordBytes(user));
    return notice;
}

// `colour` is the side that answers. Its opponent asked, is the addressee, and sees its own
// seconds in the answer.
template <class Answer>
Frame answerOf(const Game& game, int colour, bool agrees) {
    auto answer = noticeOf<Answer>(game, colour, opponentOf(colour));
    answer.set_is_allow(agrees);
    return completeFrame(answer);
}

void putResult(BDHeader& header, const RecordResult& result) {
    const bool blackWon = result.winner == STONE_BLACK;
    // The order of the tests matters: a draw is known by its reason, and only then does a missing
    // winner mean some other ending.
    header.state = result.reason == RESULT_DRAW ? BDState::Draw
                   : !isPlayer(result.winner)   ? BDState::OtherEnding
                   : blackWon                   ? BDState::BlackWon
                                                : BDState::WhiteWon;
    // Whatever was decided neither by score nor by time is sent as a resignation, even a draw,
    // which only the state tells apart.
    header.win = result.reason == RESULT_SCORE  ? BDWin::Score
                 : result.reason == RESULT_TIME ? BDWin::Time
                                                : BDWin::Resignation;
    header.hasDeadStones = result.reason == RESULT_SCORE;
    // The header has no field for a margin, so the winner's side carries it and the loser's is 0.
    // When Black wins by 35 tenths, blackScore is 35 and whiteScore 0.
    header.blackScore = blackWon ? result.score : 0;
    header.whiteScore = blackWon ? 0 : result.score;
}

BDHeader blobHeader(const Game& game) {
    const Account& black = game.player(STONE_BLACK);
    const Account& white = game.player(STONE_WHITE);
    // The braces zero the header first, so a field that is not set below goes out as 0.
    BDHeader header{};
    header.magic = BDHeader::kMagic;
    header.headerSize = sizeof header;
    header.blackId.set(Utf8View(black.id));
    header.whiteId.set(Utf8View(white.id));
    header.blackNick.set(Utf8View(black.nickname));
    header.whiteNick.set(Utf8View(white.nickname));
    header.blackRank = static_cast<int8_t>(black.rank);
    header.whiteRank = static_cast<int8_t>(white.rank);
    header.date.set(Utf8View(FormatKiboDatetime(game.startTime())));
    header.kind = static_cast<uint8_t>(game.terms().kind);
    header.handicap = static_cast<uint8_t>(game.terms().handicap);
    header.lines = static_cast<int8_t>(game.terms().lines);
    header.setKomi(game.terms().komi());
    header.moveCount = game.moveCount();
    // This holds only for a game that goes on. Once it is over, putResult writes the final state
    // over it, along with the scores.
    header.state = game.phase() == Game::Phase::Counting ? BDState::Counting : BDState::Playing;
    if (game.isOver())
        putResult(header, game.result());
    return header;
}

/// It lists no captures: a client plays the moves and finds them itself.
std::string blobOf(const Game& game) {
    std::vector<BDMove> moves;
    // The record counts colours one lower than the board does, hence the subtraction.
    for (const gpnt& move : game.board().GetHistory())
        moves.push_back({static_cast<uint8_t>(move.colour - 1), BDPoint::at(move.x, move.y), 0});
    BDHeader header = blobHeader(game);
    // The size is in bytes, not in moves, and must be set before the header is turned into bytes
    // in the return below.
    header.bodySize = static_cast<int32_t>(moves.size() * sizeof(BDMove));
    return recordBytes(header) + recordBytes(moves);
}

// The same move record travels in two kinds of message, which is why the message type is a
// parameter. Both need the setters for its bytes and their size.
template <class Message>
Frame moveIn(const BDSENDTURN& move) {
    Message message;
    message.set_bst_size(sizeof move);
    message.set_bst(recordBytes(move));
    return message;
}

} // namespace

// Some fields carry something other than their names suggest: result holds the kind of game,
// dump_type the index of the komi and bet_money the stake. Keep them in step with what the client
// reads.
Frame startMessage(const Game& game, const Accounts& accounts) {
    const Terms& terms = game.terms();
    ZURIV record{};
    record.roomNum = game.room().number;
    record.handicap = static_cast<uint8_t>(terms.handicap);
    putPlayers(record, game, accounts);

    MSG_SV_ZURIV_PLAYGAME start;
    start.set_bd(recordBytes(record));
    start.set_result(static_cast<int>(terms.kind));
    start.set_is_calc(terms.forbidsEstimates);
    start.set_dump_type(terms.komiIndex);
    start.set_bet_money(static_cast<uint32_t>(terms.stake));
    start.set_board_line_idx(terms.linesIndex());
    start.set_i_betting_room(game.room().billing.takesBets());
    return completeFrame(start);
}

Frame boardMessage(const Game& game, const Accounts& accounts) {
    ROOMGAMERINFO players{};
    players.blackRoomUserIndex = game.room().seatOf(game.player(STONE_BLACK));
    players.whiteRoomUserIndex = game.room().seatOf(game.player(STONE_WHITE));
    putPlayers(players, game, accounts);

    MSG_SV_ZURIV_DATA board;
    board.set_room_num(game.room().number);
    board.set_room_gamer_info(recordBytes(players));
    board.set_bd_data(blobOf(game));
    // Read back from the message, so the data has to be set before its size.
    board.set_bd_size(static_cast<int>(board.bd_data().size()));
    return completeFrame(board);
}

// Needs at least one entry in the history, since it takes the last. The mover comes from the
// colour of that stone, not from the turn, which has already gone over.
Frame stoneMessage(const Game& game) {
    const gpnt& stone = game.board().GetHistory().back();
    const Account& mover = game.player(stone.colour);
    BDSENDTURN move{};
    move.userNum = mover.userNum;
    move.roomNum = game.room().number;
    move.roomUserIndex = static_cast<uint16_t>(game.room().seatOf(mover));
    move.moveNum = static_cast<uint16_t>(game.moveCount());
    move.setStone({stone.x, stone.y, stone.colour});
    putNextTurn(move, game);
    // For a live match only the message around the record differs.
    return game.room().billing.isLiveMatch ? moveIn<RES_SV_LIVEMATCH_GAMEMSG_MOVE>(move)
                                           : moveIn<REQ_SV_ZURIV_MOVE>(move);
}

Frame passMessage(const Game& game) {
    MSG_SV_ZURIV_PASS pass;
    // The one who passed is found as the opponent of the side to move, so this is right only after
    // the turn has changed.
    pass.set_bd_pass(passRecord(game, opponentOf(game.toMove())));
    return pass;
}

Frame refusedStoneMessage(const Game& game, int colour) {
    RES_SV_ZURIV_MOVE_ERROR refusal;
    refusal.set_room_num(game.room().number);
    refusal.set_id(wireText(game.player(colour).id));
    // Off turn, the refusal carries neither the flag nor a clock. Games::playStone then sends the
    // whole board after it.
    if (game.isTurnOf(colour)) {
        refusal.set_result_flag(kTakeStoneBack);
        refusal.set_etc_data(recordBytes(game.clock(colour).record(true)));
        refusal.set_etc_data_size(sizeof(GamerTime));
    }
    return completeFrame(refusal);
}

Frame byoyomiMessage(const Game& game, bool isFirstPeriod) {
    MSG_SV_ZURIV_TIMELIMIT notice;
    // Unlike a pass, this names the side to move itself, since it is that side's periods that are
    // told.
    notice.set_bdpass(passRecord(game, game.toMove()));
    notice.set_timeout_mode_start(isFirstPeriod);
    return notice;
}

Frame standingClocksMessage(const Game& game) {
    BDPASS record{}; // without periods, of which a client would speak
    record.roomNum = game.room().number;
    putNextTurn(record, game);
    // This has to follow putNextTurn, which writes both clocks as the game has them. Only the
    // record says that they stand; the game's own clocks are not touched.
    record.blackTime.isRunning = record.whiteTime.isRunning = false;
    MSG_SV_ZURIV_TIMELIMIT notice;
    notice.set_bdpass(recordBytes(record));
    notice.set_timeout_mode_start(false);
    return notice;
}

Frame countRequestMessage(const Game& game) {
    // The side to move is the one who asks, and its clock is the one shown.
    return noticeOf<MSG_SV_ZURIV_MARKDEAD>(game, game.toMove(), game.toMove());
}

Frame countAnswerMessage(const Game& game, int colour, bool agrees) {
    return answerOf<MSG_SV_ZURIV_MARKDEADOK>(game, colour, agrees);
}

// Only for a game that has been counted: the score is used without a test for its being there.
Frame territoryMessage(const Game& game) {
    MSG_SV_COUNT_HOUSE_RESULT territory;
    territory.set_room_num(game.room().number);
    territory.set_result(recordBytes(game.score()->record()));
    return {MsgId::MSG_SV_COUNT_HOUSE_RESULT, territory};
}

Frame drawOfferMessage(const Game& game, int colour) {
    return noticeOf<MSG_SV_ZURIV_DRAW>(game, colour, colour);
}

Frame drawAnswerMessage(const Game& game, int colour, bool agrees) {
    return answerOf<MSG_SV_ZURIV_DRAWOK>(game, colour, agrees);
}

Frame refusedUndoMessage(const Game& game, int colour) {
    // The refusal is made out in the opponent's name, so that `colour`, who asked, is the
    // addressee and sees its own seconds.
    return answerOf<MSG_SV_ZURIV_UNDOOK>(game, opponentOf(colour), false);
}

Frame absenceMessage(const Game& game, int colour) {
    return noticeOf<MSG_SV_GAMER_OUTROOM>(game, colour, colour);
}

Frame returnMessage(const Game& game, int colour) {
    auto notice = noticeOf<MSG_SV_GAMER_INROOM>(game, colour, colour);
    // In spite of the field's name this is the side to move, counted one lower as in the move
    // list.
    notice.set_last_gamer(game.toMove() - 1);
    return notice;
}

// The result is a parameter because Games::settle also builds this message with a void result, for
// the case that the real one cannot be stored.
Frame resultMessage(const Game& game, const RecordResult& result, const Outcome& outcome) {
    BDENDGAME end{};
    end.roomNum = game.room().number;
    end.winner = result.winner;
    end.endKind = result.reason;
    // The winner's whole gain, with any bonus as well as the winnings.
    end.moneyMoved = outcome.side(end.winner).gain;
    // The result shows these as they stand, so they are the names that the players go by.
    end.blackId.set(Utf8View(game.player(STONE_BLACK).nickname));
    end.whiteId.set(Utf8View(game.player(STONE_WHITE).nickname));
    end.blackRankingPoints = outcome.black.standing.rating;
    end.whiteRankingPoints = outcome.white.standing.rating;
    // Games::settle builds this before the gold is moved, so the new balance is worked out here:
    // 1000 gold with no gain and a loss of 200 is sent as 800.
    end.whiteMoney = game.player(STONE_WHITE).money().gold + outcome.white.gain - outcome.white.loss;
    putClocks(end, game);
    // A counted game sends both sides' full totals in tenths. Without a count the winner gets the
    // margin and the other side 0.
    if (const auto& score = game.score()) {
        end.territory = score->record().scoreMap;
        end.blackTenths = score->black.tenths;
        end.whiteTenths = score->white.tenths;
    } else { // a replayed game knows only its margin
        end.blackTenths = result.winner == STONE_BLACK ? result.score : 0;
        end.whiteTenths = result.winner == STONE_WHITE ? result.score : 0;
    }

    if (game.room().billing.isLiveMatch) {
        RES_SV_LIVEMATCH_GAMEMSG_SETRESULT news;
        news.set_bd_end(recordBytes(end));
        return news;
    }
    MSG_SV_ZURIV_ENDGAME news;
    news.set_bdend(recordBytes(end));
    return news;
}

Frame newsMessage(std::string_view text) {
    MSG_SV_SERVERMSG news;
    news.set_chat(wireText(text));
    return completeFrame(news);
}

} // namespace server
