/*
 * Opens Lua's standard libraries in a state, then removes or replaces part of them. The order is
 * fixed: the libraries first, then native replacements for loadstring and the pattern functions,
 * and last the Lua text in kConfinement, which uses the libraries to do its work. If that text
 * does not compile or raises an error, the whole opening fails.
 */
#include "mirel2d/script/LuaLibraries.h"

#include "mirel2d/script/LuaEngine.h"

#include <lua.hpp>

namespace mirel2d {
namespace {

/// Scripts come with patches, so they can compute and no more; and not even that may crash the game.
constexpr std::string_view kConfinement = R"(
    for _, name in ipairs {"io", "debug", "dofile", "loadfile", "load"} do
        _G[name], package.loaded[name] = nil, nil
    end
    for name in pairs(os) do
        if name ~= "time" and name ~= "date" and name ~= "clock" and name ~= "difftime" then os[name] = nil end
    end
    package.loadlib, package.path, package.cpath = nil, nil, nil
    for place = #package.loaders, 2, -1 do package.loaders[place] = nil end

    local error, pcall, select, type = error, pcall, select, type
    local metatable, unpackAll = getmetatable, unpack

    -- Nothing catches the error of a finaliser, and only objects have them.
    newproxy = nil
    function getmetatable(value)
        return type(value) ~= "userdata" and metatable(value) or nil
    end

    -- Lua's own calls the handler where the error is raised. That may be in the look at the clock, where nothing would
    -- stop a handler without an end.
    function xpcall(call, handler)
        local function finish(succeeded, ...)
            if succeeded then return true, ... end
            return false, (select(2, pcall(handler, (...))))
        end
        return finish(pcall(call))
    end

    -- Lua's own overflows with 2^31 results. Written so that what is no number fails as well.
    function unpack(list, first, last)
        first, last = first or 1, last or #list
        if not (last - first < 8000) then error("too many results to unpack", 2) end
        return unpackAll(list, first, last)
    end
)";

/// Matching calls itself for nearly every character of a pattern, which takes room on the stack.
constexpr std::size_t kLongestPattern = 1000;

/// Stands before a function of the string library, its upvalue.
int matchShortPattern(lua_State* state) {
    luaL_argcheck(state, lua_objlen(state, 2) <= kLongestPattern, 2, "the pattern is too long");
    // The wrapped function is called directly, so it finds the same arguments on the stack, and
    // its result count is passed on.
    return lua_tocfunction(state, lua_upvalueindex(1))(state);
}

/// `loadstring`, for source text only.
int loadSourceString(lua_State* state) {
    std::size_t length = 0;
    const char* source = luaL_checklstring(state, 1, &length);
    // Without a second argument the source is its own chunk name. On failure the message is
    // already on the stack, so nil is slipped in below it: the caller gets nil and the message, as
    // from Lua's own loadstring.
    if (LuaEngine::compile(state, {source, length}, luaL_optstring(state, 2, source)))
        return 1;
    lua_pushnil(state);
    lua_insert(state, -2);
    return 2;
}

} // namespace

bool openScriptLibraries(lua_State* state) {
    luaL_openlibs(state);
    lua_register(state, "loadstring", loadSourceString);
    lua_getglobal(state, LUA_STRLIBNAME);
    for (const char* name : {"find", "match", "gmatch", "gfind", "gsub"}) {
        lua_getfield(state, -1, name);
        // The closure takes the old function off the stack as its upvalue and is then stored under
        // the same name.
        lua_pushcclosure(state, matchShortPattern, 1);
        lua_setfield(state, -2, name);
    }
    lua_pop(state, 1);
    return LuaEngine::compile(state, kConfinement, "=libraries") && lua_pcall(state, 0, 0, 0) == 0;
}

} // namespace mirel2d
