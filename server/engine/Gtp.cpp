/*
 * Puts points and positions into the words of the Go Text Protocol and reads points back. `setUp`
 * replaces the engine's whole state: board size, empty board and komi come first, then the
 * handicap stones, then the moves in the order they were played. `textOf` joins those same
 * commands.
 */
#include "server/engine/Gtp.h"

#include "rules/Board.h"

#include <charconv>
#include <iterator>
#include <sstream>

namespace server::gtp {
namespace {

// The protocol leaves out I, so x = 8 is J and x = 18 is T.
constexpr std::string_view kColumnLetters = "ABCDEFGHJKLMNOPQRST";

std::string playCommand(int colour, tagPOINTTTYPE point, int lines) {
    return std::string("play ") + colourName(colour) + ' ' + vertexName(point, lines);
}

} // namespace

const char* colourName(int colour) {
    return colour == STONE_BLACK ? "black" : "white";
}

// Rows count from the bottom, but y runs from the top: on 19 lines {15, 3} is Q16, as 19 - 3 = 16.
std::string vertexName(tagPOINTTTYPE point, int lines) {
    return isOnBoard(point.x, point.y, lines) ? kColumnLetters[point.x] + std::to_string(lines - point.y) : "pass";
}

std::optional<tagPOINTTTYPE> parseVertex(std::string_view word, int lines) {
    const size_t column = word.empty() ? std::string_view::npos : kColumnLetters.find(word.front());
    if (column == std::string_view::npos)
        return {};
    // A word without a number leaves this at 0, which puts the point at y = `lines`, just off the
    // board. So "PASS" gives nothing, although P is a column.
    int row = 0;
    std::from_chars(word.data() + 1, word.data() + word.size(), row);
    const tagPOINTTTYPE point{static_cast<int>(column), lines - row};
    return isOnBoard(point.x, point.y, lines) ? std::optional(point) : std::nullopt;
}

std::vector<std::string> words(const std::string& answer) {
    std::istringstream text(answer);
    return {std::istream_iterator<std::string>(text), {}};
}

std::vector<std::string> setUp(const Position& position) {
    const int lines = position.lines;
    std::vector<std::string> commands{"boardsize " + std::to_string(lines), "clear_board",
                                      "komi " + std::to_string(position.komi)};
    Board start;
    start.Init(lines, position.handicap);
    std::string handicap;
    for (int x = 0; x < lines; ++x)
        for (int y = 0; y < lines; ++y)
            if (start.GetStone(x, y) == STONE_BLACK)
                handicap += ' ' + vertexName({x, y}, lines);
    // A single stone is no handicap to the protocol.
    if (!handicap.empty())
        commands.push_back((start.GetHandy() > 1 ? "set_free_handicap" : "play black") + handicap);

    for (const Position::Move& move : position.moves)
        commands.push_back(playCommand(move.colour, move.point, lines));
    return commands;
}

std::string textOf(const Position& position) {
    std::string text;
    for (const std::string& command : setUp(position))
        text += command + ';';
    return text;
}

} // namespace server::gtp
