#pragma once

#include <string>

/// What GNU Go itself makes of a record, apart from any code of the server's engine: "B+3.5".
std::string gnuGosScoreOf(const std::string& sgf);
