/*
 * Keeps a game against the AI as terms plus a list of moves, with no board stored: whether a move
 * is legal is found by replaying the list. savedText writes terms and moves as SGF text, and
 * fromSavedText reads them back, refusing a record whose moves do not replay.
 */
#include "server/ai/AIGame.h"

#include "TextFormat.h"
#include "platform_common/SavedAIGame.h"
#include "rules/CKWBdRule.h"

namespace server {
namespace {

// Columns count up from 'a' and rows down from 's': Black at x 3, y 3 becomes ";B[dp]", and y 18
// is row 'a'. A pass has empty brackets.
std::string savedMove(int colour, tagPOINTTTYPE point) {
    const char side = colour == STONE_BLACK ? 'B' : 'W';
    return point == kNoBoardPoint ? formatText(";%c[]", side)
                                  : formatText(";%c[%c%c]", side, 'a' + point.x, 's' - point.y);
}

} // namespace

AIGame::AIGame(const AISettings& terms)
    : m_terms(terms), m_position{kMaxBoardLines, terms.komi(), terms.handicapStones()} {}

std::optional<AIGame> AIGame::fromSavedText(std::string_view text) {
    const auto saved = SavedAIGame::read(text);
    const auto record = std::make_unique<CKWBdRule>();
    if (!saved || !record->SetSgf(saved->sgf))
        return {};
    record->Play(-1);
    AIGame game(saved->settings);
    // Handicap and komi stay those of the settings; the record gives just its moves.
    game.m_position.moves = Position::of(*record).moves;
    CBdRule replayed;
    // play ignores the result of its own replay and so relies on this check.
    return game.m_position.replay(replayed) ? std::optional(game) : std::nullopt;
}

std::string AIGame::savedText() const {
    std::string text = formatText("(;GM[1]FF[4]SZ[19]HA[%d]KM[%.1f]GC[%s,%d]", m_position.handicap, m_position.komi,
                                  m_terms.playerStone() == STONE_BLACK ? "b" : "w", level());
    Board start;
    start.Init(kMaxBoardLines, m_position.handicap);
    // Handicap stones are written as moves of Black, ahead of the game's own.
    for (const tagPOINTTTYPE point : Board::HandyPoints(kMaxBoardLines, m_position.handicap))
        if (start.GetStone(point.x, point.y) == STONE_BLACK)
            text += savedMove(STONE_BLACK, point);
    for (const Position::Move& move : m_position.moves)
        text += savedMove(move.colour, move.point);
    return text + ")";
}

Strength AIGame::strength() const {
    // Indexed by power, where 0 is the strongest and 3 gives Easy.
    constexpr Strength byPower[AISettings::kPowers] = {Strength::Master, Strength::Strong, Strength::Fair,
                                                       Strength::Easy};
    return byPower[m_terms.power];
}

bool AIGame::play(tagPOINTTTYPE point) {
    CBdRule game;
    m_position.replay(game);
    const int colour = m_position.toMove();
    if (!game.put(point.x, point.y, colour))
        return false;
    m_position.moves.push_back({colour, point});
    return true;
}

} // namespace server
