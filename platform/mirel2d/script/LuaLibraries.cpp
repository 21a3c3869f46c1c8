#include "mirel2d/script/LuaLibraries.h"

#include "mirel2d/base/Log.h"
#include "mirel2d/script/LuaEngine.h"
#include "mirel2d/script/LuaPatterns.h"

#include <lua.hpp>

#include <algorithm>
#include <climits>

namespace mirel2d {
namespace {

/// Scripts come with patches, so they can compute and no more.
constexpr std::string_view kConfinement = R"(
    for _, name in ipairs {"io", "debug", "dofile", "loadfile", "load"} do
        _G[name], package.loaded[name] = nil, nil
    end
    for name in pairs(os) do
        if name ~= "time" and name ~= "date" and name ~= "clock" and name ~= "difftime" then os[name] = nil end
    end
    package.loadlib, package.path, package.cpath = nil, nil, nil
    for place = #package.loaders, 2, -1 do package.loaders[place] = nil end
)";

/// The limits on time and memory are looked after between instructions and calls. These functions would get past
/// that or, asked for something absurd, work on for ages without either.
constexpr std::string_view kSafeForms = R"(
    local error, pcall, select, tonumber, tostring, type = error, pcall, select, tonumber, tostring, type
    local collect, environment, metatable, unpackAll = collectgarbage, setfenv, getmetatable, unpack
    local log, concat, sort, rep = print, table.concat, table.sort, string.rep

    -- Finalisers run without limits, and only objects have them.
    newproxy = nil
    function getmetatable(value)
        return type(value) ~= "userdata" and metatable(value) or nil
    end

    -- So does an error handler that is called where the error is raised.
    function xpcall(call, handler)
        local function finish(succeeded, ...)
            if succeeded then return true, ... end
            return false, (select(2, pcall(handler, (...))))
        end
        return finish(pcall(call))
    end

    -- Level 0 would exchange the globals of all later scripts. Those above are counted from here, one further in.
    function setfenv(target, new)
        local level = tonumber(target)
        if level and not (level >= 1) then error("the globals cannot be exchanged", 2) end
        local changed = environment(level and level + 1 or target, new)
        return changed
    end

    function print(...)
        local words = {...}
        for i = 1, select("#", ...) do words[i] = tostring(words[i]) end
        log(concat(words, "\t"))
    end

    function collectgarbage(what)
        if what == "count" then return collect("count") end
        return (what or "collect") == "collect" and collect() or 0
    end

    -- Written so that what is no number fails as well.
    function unpack(list, first, last)
        first, last = first or 1, last or #list
        if not (last - first < 8000) then error("too many results to unpack", 2) end
        return unpackAll(list, first, last)
    end
    function table.sort(list, isBefore)
        return sort(list, isBefore or function(a, b) return a < b end)
    end
    function string.rep(text, count)
        return text == "" and "" or rep(text, count)
    end
)";

/// Into the log, since a terminal may be slow to take it.
int logLine(lua_State* state) {
    debugLog("[LUA LOG] %s", luaL_checkstring(state, 1));
    return 0;
}

/// A list with holes may claim to be far longer than the memory, so the time is looked at for every element.
void moveElement(lua_State* state, int from, int to) {
    LuaLimits::checkTime(state);
    lua_rawgeti(state, 1, from);
    lua_rawseti(state, 1, to);
}

int lengthOfList(lua_State* state) {
    luaL_checktype(state, 1, LUA_TTABLE);
    return static_cast<int>(std::min<std::size_t>(lua_objlen(state, 1), INT_MAX - 1));
}

int insertIntoList(lua_State* state) {
    const int end = lengthOfList(state) + 1;
    const int arguments = lua_gettop(state);
    if (arguments != 2 && arguments != 3)
        return luaL_error(state, "wrong number of arguments to " LUA_QL("insert"));
    const int place = arguments == 2 ? end : luaL_checkint(state, 2);
    for (int to = end; to > place; --to)
        moveElement(state, to - 1, to);
    lua_rawseti(state, 1, place);
    return 0;
}

int removeFromList(lua_State* state) {
    const int last = lengthOfList(state);
    const int place = luaL_optint(state, 2, last);
    if (place < 1 || place > last)
        return 0;
    lua_rawgeti(state, 1, place);
    for (int to = place; to < last; ++to)
        moveElement(state, to + 1, to);
    lua_pushnil(state);
    lua_rawseti(state, 1, last);
    return 1;
}

/// `loadstring`, for source text only.
int loadSourceString(lua_State* state) {
    std::size_t length = 0;
    const char* source = luaL_checklstring(state, 1, &length);
    if (LuaEngine::compile(state, {source, length}, luaL_optstring(state, 2, source)))
        return 1;
    lua_pushnil(state);
    lua_insert(state, -2);
    return 2;
}

bool run(lua_State* state, std::string_view code) {
    return LuaEngine::compile(state, code, "=libraries") && lua_pcall(state, 0, 0, 0) == 0;
}

} // namespace

bool openScriptLibraries(lua_State* state) {
    luaL_openlibs(state);
    lua_register(state, "loadstring", loadSourceString);
    lua_register(state, "print", logLine);
    constexpr luaL_Reg listFunctions[] = {{"insert", insertIntoList}, {"remove", removeFromList}, {}};
    luaL_register(state, LUA_TABLIBNAME, listFunctions);
    lua_pop(state, 1);
    openLuaPatterns(state);
    return run(state, kConfinement) && run(state, kSafeForms);
}

} // namespace mirel2d
