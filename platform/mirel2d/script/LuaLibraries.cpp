#include "mirel2d/script/LuaLibraries.h"

#include "mirel2d/script/LuaEngine.h"
#include "mirel2d/script/LuaPatterns.h"

#include <lua.hpp>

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
    local error, pcall, select, tonumber, type = error, pcall, select, tonumber, type
    local collect, environment, metatable, unpackAll = collectgarbage, setfenv, getmetatable, unpack
    local insert, sort, rep = table.insert, table.sort, string.rep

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

    -- Level 0 would exchange the globals of all later scripts. The others are counted from here, one further in.
    function setfenv(target, new)
        local level = tonumber(target)
        if level == 0 then error("the globals cannot be exchanged", 2) end
        local changed = environment(level and level + 1 or target, new)
        return changed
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
    function table.insert(list, ...)
        local place = select("#", ...) > 1 and ... or 1
        if not (place + 0 > -1000000 and place + 0 < 2 ^ 31) then error("the place is too far away", 2) end
        return insert(list, ...)
    end
    function table.sort(list, isBefore)
        return sort(list, isBefore or function(a, b) return a < b end)
    end
    function string.rep(text, count)
        return text == "" and "" or rep(text, count)
    end
)";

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
    openLuaPatterns(state);
    return run(state, kConfinement) && run(state, kSafeForms);
}

} // namespace mirel2d
