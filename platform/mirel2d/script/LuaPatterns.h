#pragma once

struct lua_State;

namespace mirel2d {

/// Puts functions of our own in the place of `string.find`, `match`, `gmatch` and `gsub`. They do what the manual
/// of Lua 5.1 says, but neither a deep pattern nor one that tries for ages can take the program down.
void openLuaPatterns(lua_State* state);

} // namespace mirel2d
