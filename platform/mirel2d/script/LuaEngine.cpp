/*
 * Runs script text and script functions in one limited Lua state and carries values between C++
 * and Lua. Text goes through compile() and run(); functions are put on the stack by global name or
 * handler number and called by callFunctionOnStack(). executeChunk(), callGlobalFunction() and
 * callHandler() hold a StackGuard, so a result or message has to be copied or logged before they
 * return. Engine objects reach scripts as empty userdata, one for each instance id, which
 * m_objects finds again in the registry.
 */
#include "mirel2d/script/LuaEngine.h"

#include "mirel2d/base/Log.h"
#include "mirel2d/script/LuaLibraries.h"

#include <lua.hpp>

#include <algorithm>
#include <climits>
#include <cmath>
#include <new>
#include <type_traits>

namespace mirel2d {
namespace {

/// What pushing one value may need: an object comes with tables.
constexpr int kSlotsPerValue = 10;

/// The compiler cannot be interrupted inside a piece of its text, and may go back over all that it has made.
constexpr std::size_t kSourcePiece = 1 << 10;

/// Gives the compiler the next piece of a text, unless its time is up.
const char* readSource(lua_State* state, void* text, std::size_t* size) {
    // lua_load runs this reader in protected mode, so the error comes back as a failed compile. An
    // empty piece, once the text is used up, tells Lua that it has ended.
    LuaLimits::checkTime(state);
    auto& rest = *static_cast<std::string_view*>(text);
    const std::string_view piece = rest.substr(0, kSourcePiece);
    rest.remove_prefix(piece.size());
    *size = piece.size();
    return piece.data();
}

/// Drops whatever was pushed during its life.
class StackGuard {
public:
    explicit StackGuard(lua_State* state) : m_state(state), m_top(lua_gettop(state)) {}
    StackGuard(const StackGuard&) = delete;
    ~StackGuard() { lua_settop(m_state, m_top); }

private:
    lua_State* m_state;
    int m_top;
};

/// Pushes a member of the package library. That is taken from the registry, since a script may reuse the global.
void pushPackageField(lua_State* state, const char* field) {
    lua_getfield(state, LUA_REGISTRYINDEX, "_LOADED");
    lua_getfield(state, -1, LUA_LOADLIBNAME);
    lua_getfield(state, -1, field);
}

// The fields that scripts give an object are in its environment.

int getObjectField(lua_State* state) {
    lua_getfenv(state, 1);
    lua_replace(state, 1);
    lua_rawget(state, 1);
    return 1;
}

int setObjectField(lua_State* state) {
    lua_getfenv(state, 1);
    lua_replace(state, 1);
    lua_rawset(state, 1);
    return 0;
}

} // namespace

LuaEngine::LuaEngine() : m_state(m_limits.newState()) {
    if (!m_state || !openScriptLibraries(m_state))
        throw std::bad_alloc();
    lua_newtable(m_state);
    lua_setfield(m_state, LUA_REGISTRYINDEX, kFunctionTable);
}

LuaEngine::~LuaEngine() {
    lua_close(m_state);
}

void LuaEngine::addLuaLoader(lua_CFunction loader) {
    const StackGuard guard(m_state);
    pushPackageField(m_state, "loaders");
    lua_pushcfunction(m_state, loader);
    // The function is on top and the table below it, hence -2. Since kConfinement leaves just the
    // preload loader, the first loader added gets place 2, and require asks them in that order.
    lua_rawseti(m_state, -2, static_cast<int>(lua_objlen(m_state, -2)) + 1);
}

bool LuaEngine::compile(lua_State* state, std::string_view source, const char* chunkName) {
    if (source.starts_with(LUA_SIGNATURE[0])) {
        lua_pushliteral(state, "compiled scripts are not loaded");
        return false;
    }
    const ScriptCall limited(state);
    return lua_load(state, readSource, &source, chunkName) == 0;
}

// Running scripts

int LuaEngine::executeChunk(std::string_view code, std::string_view name) {
    const StackGuard guard(m_state);
    // The equals sign makes Lua show the name as it is in messages, not as a piece of source text.
    const std::string chunkName = "=" + std::string(name);
    const bool ran = compile(m_state, code, chunkName.c_str()) && run(0, 0);
    if (!ran)
        logError();
    lua_gc(m_state, LUA_GCCOLLECT, 0);
    return ran ? 0 : 1;
}

int LuaEngine::executeGlobalFunction(const char* name) {
    LuaValue result;
    callGlobalFunction(name, {}, result);
    const double* number = result.getIf<double>();
    // The number is brought into the range of int before the cast, which is undefined outside it:
    // 1e10 gives INT_MAX, 2.9 gives 2. Clamping does not help with NaN, so that is sorted out
    // first.
    return number && !std::isnan(*number) ? static_cast<int>(std::clamp<double>(*number, INT_MIN, INT_MAX)) : 0;
}

bool LuaEngine::callGlobalFunction(const char* name, const LuaValueArray& arguments, LuaValue& result) {
    const StackGuard guard(m_state);
    // Raw, because a script may have made the reading of an unknown global an error, and nothing would catch it.
    lua_pushstring(m_state, name);
    lua_rawget(m_state, LUA_GLOBALSINDEX);
    return callFunctionOnStack(arguments, result);
}

bool LuaEngine::callHandler(int handler, const LuaValueArray& arguments, LuaValue& result) {
    const StackGuard guard(m_state);
    lua_getfield(m_state, LUA_REGISTRYINDEX, kFunctionTable);
    // An unknown or removed handler gives nil here, which callFunctionOnStack() answers with false
    // and no log line.
    lua_rawgeti(m_state, -1, handler);
    return callFunctionOnStack(arguments, result);
}

bool LuaEngine::callFunctionOnStack(const LuaValueArray& arguments, LuaValue& result) {
    if (!lua_isfunction(m_state, -1))
        return false;
    for (const LuaValue& argument : arguments)
        pushLuaValue(argument);
    if (!run(static_cast<int>(arguments.size()), 1)) {
        logError();
        return false;
    }

    // The type itself is asked for, because lua_isnumber() would take the string "10" for a number
    // too.
    const int type = lua_type(m_state, -1);
    if (type == LUA_TNUMBER)
        result = LuaValue(lua_tonumber(m_state, -1));
    else if (type == LUA_TBOOLEAN)
        result = LuaValue(lua_toboolean(m_state, -1) != 0);
    else if (type == LUA_TSTRING)
        result = LuaValue(std::string(lua_tostring(m_state, -1)));
    return true;
}

bool LuaEngine::run(int argumentCount, int resultCount) {
    const ScriptCall limited(m_state);
    // lua_pcall takes the function and its arguments off the stack and leaves the results, or one
    // error value for logError().
    return lua_pcall(m_state, argumentCount, resultCount, 0) == 0;
}

void LuaEngine::logError() {
    const char* message = lua_tostring(m_state, -1);
    log("[LUA ERROR] %s", message ? message : "no message");
}

void LuaEngine::removeScriptHandler(int handler) {
    const StackGuard guard(m_state);
    lua_getfield(m_state, LUA_REGISTRYINDEX, kFunctionTable);
    lua_pushnil(m_state);
    lua_rawseti(m_state, -2, handler);
}

// Values

void LuaEngine::pushLuaValue(const LuaValue& value) {
    // Nested containers call this again while their own table stays on the stack, so every level
    // makes sure of its own slots.
    if (!lua_checkstack(m_state, kSlotsPerValue))
        throw std::bad_alloc();
    const auto push = [this]<class T>(const T& payload) {
        // This has to come before the arithmetic case, which bool belongs to as well: false would
        // become the number 0, and that counts as true in Lua.
        if constexpr (std::is_same_v<T, bool>) {
            lua_pushboolean(m_state, payload);
        } else if constexpr (std::is_arithmetic_v<T>) {
            lua_pushnumber(m_state, static_cast<lua_Number>(payload));
        } else if constexpr (std::is_same_v<T, std::string>) {
            lua_pushstring(m_state, payload.c_str());
        } else if constexpr (std::is_same_v<T, LuaValueDict>) {
            lua_newtable(m_state);
            for (const auto& [key, member] : payload) {
                pushLuaValue(member);
                lua_setfield(m_state, -2, key.c_str());
            }
        } else if constexpr (std::is_same_v<T, LuaValueArray>) {
            lua_newtable(m_state);
            for (int index = 0; const LuaValue& element : payload) {
                pushLuaValue(element);
                lua_rawseti(m_state, -2, ++index);
            }
        } else {
            pushObject(payload);
        }
    };
    std::visit(push, value.getPayload());
}

void LuaEngine::pushObject(const LuaValue::Object& value) {
    if (!value.object) {
        lua_pushnil(m_state);
        return;
    }
    // One userdata serves an object as long as its entry exists, so scripts can compare it and
    // find their fields again after the next push.
    const auto [entry, isNew] = m_objects.try_emplace(value.object->getInstanceId());
    if (isNew) {
        lua_newuserdata(m_state, 0); // A script may keep it longer than the object lives, so it has no pointer.
        // Without a table of its own, the userdata would share the environment that is current
        // here, and different objects would share their fields.
        lua_newtable(m_state);
        lua_setfenv(m_state, -2);
        entry->second = luaL_ref(m_state, LUA_REGISTRYINDEX);
    }
    lua_rawgeti(m_state, LUA_REGISTRYINDEX, entry->second);
    // luaL_newmetatable() pushes the table in either case and says whether it is new, so the two
    // functions are set once for a type name.
    if (luaL_newmetatable(m_state, value.typeName.c_str())) {
        lua_pushcfunction(m_state, getObjectField);
        lua_setfield(m_state, -2, "__index");
        lua_pushcfunction(m_state, setObjectField);
        lua_setfield(m_state, -2, "__newindex");
    }
    lua_setmetatable(m_state, -2);
}

void LuaEngine::removeScriptObjectByObject(Ref* object) {
    const auto entry = object ? m_objects.find(object->getInstanceId()) : m_objects.end();
    if (entry == m_objects.end())
        return;
    // A script may still hold the userdata, with its fields; only the engine's hold on it ends.
    luaL_unref(m_state, LUA_REGISTRYINDEX, entry->second);
    m_objects.erase(entry);
}

} // namespace mirel2d
