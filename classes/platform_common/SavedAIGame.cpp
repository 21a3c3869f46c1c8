/*
 * Turns the server's text of a game against the AI into a proper record and reads the settings out
 * of it. The at signs must go first, since they could split the tokens that the later searches
 * look for. Then the handicap moves are cut out and the rows mirrored, and only the corrected text
 * is given to CKWBdRule, which supplies the board size, the comment and the komi. A failed check
 * gives no game at all.
 */
#include "platform_common/SavedAIGame.h"

#include "rules/CKWBdRule.h"

#include <cstdlib>

namespace {

/// Takes out the moves that stand for handicap stones, as far as they are there, and gives the handicap.
int eraseHandicapMoves(std::string& text) {
    constexpr std::string_view kProperty = "HA[", kBlackMove = ";B[";
    constexpr size_t kMoveLength = 6;
    const size_t property = text.find(kProperty);
    if (property == std::string::npos)
        return 0;
    // Only one character is read, so the handicap is 0 to 9. If the text ends at the bracket, this
    // is the string's terminating null and gives 0.
    const char digit = text[property + kProperty.size()];
    const int handicap = digit >= '0' && digit <= '9' ? digit - '0' : 0;

    // This position stays fixed: each erasure moves the following text up to it. Only black moves
    // standing back to back are removed, and anything else found here stops the removal.
    const size_t first = text.find(kBlackMove, property);
    // A handicap of 1 is a game without komi, and without stones.
    for (int stone = 0; handicap > 1 && stone < handicap && first != std::string::npos; ++stone)
        if (const std::string move = text.substr(first, kMoveLength);
            move.size() == kMoveLength && move.starts_with(kBlackMove) && move.back() == ']')
            text.erase(first, kMoveLength);
    return handicap;
}

/// False when a move is neither a point nor a pass.
bool mirrorRows(std::string& text) {
    const auto isLine = [](char letter) { return letter >= 'a' && letter <= 's'; };
    for (const std::string_view start : {";B[", ";W["})
        for (size_t at = text.find(start); at != std::string::npos; at = text.find(start, at)) {
            at += start.size();
            const std::string_view point = std::string_view(text).substr(at, 3);
            // A pass, written empty or as "tt", has no row to mirror.
            if (point.starts_with(']') || point == "tt]")
                continue;
            if (point.size() < 3 || !isLine(point[0]) || !isLine(point[1]) || point[2] != ']')
                return false;
            // The second letter is the row, and a and s swap ends: d becomes p, while j, the
            // middle, stays.
            text[at + 1] = static_cast<char>('a' + 's' - point[1]);
        }
    return true;
}

} // namespace

std::optional<SavedAIGame> SavedAIGame::read(std::string_view text) {
    SavedAIGame game{.sgf = std::string(text)};
    std::erase(game.sgf, '@');
    game.settings.handicap = static_cast<std::uint8_t>(eraseHandicapMoves(game.sgf));
    const auto record = std::make_unique<CKWBdRule>();
    if (!mirrorRows(game.sgf) || !record->SetSgf(game.sgf) || record->GetBoardSize() != kMaxBoardLines)
        return {};

    const std::string comment(Utf8View(record->GetRecord().FindGameComment()));
    const size_t comma = comment.find(',');
    // Exactly one comma must part colour and level.
    if (comma == std::string::npos || comma != comment.rfind(','))
        return {};
    // Text without a number gives 0, and the range is checked on the long, before it is narrowed
    // to a byte.
    const long level = std::strtol(comment.c_str() + comma + 1, nullptr, 10);
    if (!AISettings::isLevel(level))
        return {};
    const std::string colour = comment.substr(0, comma);
    // Anything but w or W counts as the other colour; it is not refused.
    game.settings.colour = colour == "w" || colour == "W";
    game.settings.power = static_cast<std::uint8_t>(level - AISettings::kFirstLevel);
    game.settings.komiIndex = AISettings::indexOfKomi(record->GetDum());
    return game;
}
