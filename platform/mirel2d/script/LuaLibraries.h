#pragma once

struct lua_State;

namespace mirel2d {

/// Opens Lua's own libraries, without what reaches files, programs or the machine's memory, and with safe forms of
/// what a script could crash the program with. False when that fails.
bool openScriptLibraries(lua_State* state);

} // namespace mirel2d
