#pragma once

#include "platform_common/AISettings.h"
#include "server/engine/Engine.h"

#include <optional>
#include <string>
#include <string_view>

namespace server {

/// A game against the AI: its terms and its moves.
class AIGame {
public:
    explicit AIGame(const AISettings& terms);
    /// The reverse of `savedText`; nothing for a text that is no such game.
    static std::optional<AIGame> fromSavedText(std::string_view text);
    /// In the form that `SavedAIGame` describes.
    std::string savedText() const;

    const Position& position() const { return m_position; }
    int level() const { return m_terms.power + AISettings::kFirstLevel; }
    Strength strength() const;
    eStone playerStone() const { return m_terms.playerStone(); }
    bool isPlayersTurn() const { return m_position.toMove() == playerStone(); }

    /// For the side to move. False, with nothing changed, for an illegal move.
    bool play(tagPOINTTTYPE point);
    void pass() { m_position.moves.push_back({m_position.toMove()}); }

private:
    AISettings m_terms;
    Position m_position;
};

} // namespace server
