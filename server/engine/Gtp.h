#pragma once

// Points and positions in the words of the Go Text Protocol.

#include "server/engine/Position.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace server::gtp {

const char* colourName(int colour);
/// "Q16", or "pass" for no point.
std::string vertexName(tagPOINTTTYPE point, int lines);
/// Nothing for a word that is no point of the board.
std::optional<tagPOINTTTYPE> parseVertex(std::string_view word, int lines);
std::vector<std::string> words(const std::string& answer);

/// The commands that give an engine the position, whatever it had before.
std::vector<std::string> setUp(const Position& position);
/// The same in one text, which no other position has.
std::string textOf(const Position& position);

} // namespace server::gtp
