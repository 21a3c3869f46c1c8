/*
 * Turns games, bare boards and a client's turn data into a `Position`, and plays one back on a
 * board. Turn data is checked in two stages: first its size, handicap, komi and sides, then the
 * moves themselves, by replaying them under the rules. Whose turn it is and whether play has ended
 * are read from the end of the move list.
 */
#include "server/engine/Position.h"

#include "rules/BDData.h"
#include "rules/CBdRule.h"

#include <cstring>

namespace server {

Position Position::of(const CBdRule& game) {
    Position position{game.GetBoardSize(), game.GetDum(), game.GetBoard().GetHandy()};
    // A pass in the history holds the side to move next, so the one who passed is its opponent.
    for (const gpnt& move : game.GetHistory())
        position.moves.push_back(move.isPass() ? Move{opponentOf(move.turn)} : Move{move.colour, {move.x, move.y}});
    return position;
}

// No order of the stones captures any, as each has a liberty on the full board.
Position Position::of(const Board& board) {
    Position position{.lines = board.GetBoardSize()};
    for (int x = 0; x < position.lines; ++x)
        for (int y = 0; y < position.lines; ++y)
            if (const int stone = board.GetStone(x, y); isPlayer(stone))
                position.moves.push_back({stone, {x, y}});
    return position;
}

std::optional<Position> Position::fromTurnData(std::string_view data, int lines, float komi) {
    // One byte of handicap comes before the moves, so the remainder must be 1. That also refuses
    // empty data, whose first byte is read below.
    if (lines < kMinBoardLines || lines > kMaxBoardLines || data.size() % sizeof(BDMove) != 1 ||
        data.size() > 1 + kMostMoves * sizeof(BDMove))
        return {};
    // Read as unsigned, a byte of 200 stays 200 for the limit below; as -56 it would pass under
    // it.
    Position position{lines, komi, static_cast<uint8_t>(data.front())};
    if (position.handicap > Board::GetMaxHandy(lines) || std::abs(komi) > kMaxBoardLines * kMaxBoardLines)
        return {};
    for (data.remove_prefix(1); !data.empty(); data.remove_prefix(sizeof(BDMove))) {
        BDMove move;
        std::memcpy(&move, data.data(), sizeof move);
        const int side = move.side + 1;
        if (!isPlayer(side))
            return {};
        // A pass carries the side that moves after it.
        if (move.point == kTurnDataPass)
            position.moves.push_back({opponentOf(side)});
        else
            position.moves.push_back({side, {move.point.x(), move.point.y()}});
    }
    CBdRule game;
    return position.replay(game) ? std::optional(position) : std::nullopt;
}

bool Position::replay(CBdRule& game) const {
    game.Init(lines, komi, handicap);
    for (const Move& move : moves) {
        if (move.isPass())
            game.pass();
        else if (!game.put(move.point.x, move.point.y, move.colour))
            return false;
    }
    return true;
}

int Position::toMove() const {
    if (!moves.empty())
        return opponentOf(moves.back().colour);
    // White begins after a handicap, since those stones are not among the moves.
    return handicap > 0 ? STONE_WHITE : STONE_BLACK;
}

bool Position::isPlayedOut() const {
    return moves.size() >= 2 && moves.back().isPass() && moves[moves.size() - 2].isPass();
}

} // namespace server
