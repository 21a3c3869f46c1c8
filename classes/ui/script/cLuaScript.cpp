#include "ui/script/cLuaScript.h"

#include "mirel2d/script/LuaEngine.h"
#include "ui/script/ScriptFile.h"

#include <lua.hpp>

#include <algorithm>
#include <climits>
#include <cmath>

using namespace mirel2d;

namespace {

constexpr std::size_t kLongestError = 255;
constexpr char kNoMessage[] = "(error with no message)";

void noteScriptOfThread(lua_State* master, lua_State* thread, cLuaScript* script) {
    lua_pushlightuserdata(master, thread);
    if (script)
        lua_pushlightuserdata(master, script);
    else
        lua_pushnil(master);
    lua_settable(master, LUA_REGISTRYINDEX);
}

} // namespace

cLuaScript::cLuaScript(lua_State* master)
    : m_master(master), m_thread(lua_newthread(master)), m_threadReference(luaL_ref(master, LUA_REGISTRYINDEX)) {
    noteScriptOfThread(m_master, m_thread, this);
}

cLuaScript::~cLuaScript() {
    noteScriptOfThread(m_master, m_thread, nullptr);
    luaL_unref(m_master, LUA_REGISTRYINDEX, m_threadReference);
}

cLuaScript* cLuaScript::of(lua_State* thread) {
    lua_pushlightuserdata(thread, thread);
    lua_gettable(thread, LUA_REGISTRYINDEX);
    auto* script = static_cast<cLuaScript*>(lua_touserdata(thread, -1));
    lua_pop(thread, 1);
    return script;
}

// The thread only runs the script's own flow. Texts and calls run on the master state, which shares its globals,
// since a thread that waits can run nothing else.

/// Leaves the chunk on the master's stack.
bool cLuaScript::compile(std::string_view code, const char* chunkName) {
    if (LuaEngine::compile(m_master, code, chunkName))
        return true;
    FormatError("Syntax Error", m_master);
    return false;
}

bool cLuaScript::RunFile(const std::string& fileName, bool start) {
    const auto code = readScriptFile(fileName);
    if (!code)
        m_lastError.assign("Syntax Error").append(kNoMessage);
    if (!code || !compile(*code, fileName.c_str()))
        return false;
    lua_xmove(m_master, m_thread, 1);
    if (start)
        Resume(0);
    return true;
}

int cLuaScript::RunString(Utf8View text) {
    if (!compile(text, "Console"))
        return -1;
    const ScriptCall limited(m_master);
    if (lua_pcall(m_master, 0, 0, 0) != 0)
        FormatError("Runtime Error: ", m_master);
    return 0;
}

void cLuaScript::Resume(double value, lua_State* caller) {
    const bool waits = lua_status(m_thread) == LUA_YIELD;
    if (!waits && (lua_status(m_thread) != 0 || !lua_isfunction(m_thread, -1)))
        return; // it has ended, or never begun
    if (waits)
        lua_settop(m_thread, 0);
    m_state = State::Running;
    const ScriptCall limited(m_thread);
    lua_setlevel(caller ? caller : m_master, m_thread);
    lua_pushnumber(m_thread, value);
    if (const int status = lua_resume(m_thread, 1); status == 0)
        lua_settop(m_thread, 0);
    else if (status != LUA_YIELD)
        FormatError("Runtime Error: ", m_thread);
}

int cLuaScript::Wait() {
    return lua_yield(m_thread, std::min(lua_gettop(m_thread), 1));
}

int cLuaScript::WaitFrames(int frames) {
    m_state = State::WaitingFrames;
    m_framesLeft = frames;
    return Wait();
}

int cLuaScript::WaitTime(int duration) {
    m_state = State::WaitingTime;
    m_wakeTime = m_time + duration;
    return Wait();
}

void cLuaScript::Update(int elapsed) {
    m_time += elapsed;
    if ((m_state == State::WaitingFrames && m_framesLeft-- <= 1) ||
        (m_state == State::WaitingTime && m_time >= m_wakeTime))
        Resume(0);
}

int cLuaScript::CallFn(const char* name, int number) {
    lua_pushnumber(m_master, number);
    return call(name, 1, "Error");
}

int cLuaScript::CallFn(const char* name, float number) {
    lua_pushnumber(m_master, number);
    return call(name, 1, "Runtime Error");
}

int cLuaScript::CallFn(const char* name, std::span<const int> numbers) {
    const int count = static_cast<int>(numbers.size());
    if (!lua_checkstack(m_master, count + 1))
        return -1;
    for (const int number : numbers)
        lua_pushnumber(m_master, number);
    return call(name, count, "Runtime Error");
}

int cLuaScript::CallFn(const char* name, std::string_view text) {
    lua_pushlstring(m_master, text.data(), text.size());
    return call(name, 1, "Error");
}

int cLuaScript::call(const char* name, int argumentCount, const char* errorKind) {
    lua_pushstring(m_master, name);
    lua_rawget(m_master, LUA_GLOBALSINDEX);
    lua_insert(m_master, -argumentCount - 1);
    const ScriptCall limited(m_master);
    if (lua_pcall(m_master, argumentCount, 1, 0) != 0) {
        FormatError(std::string(errorKind) + ": " + name + " Lua:", m_master);
        return -1;
    }
    const double result = lua_tonumber(m_master, -1);
    lua_pop(m_master, 1);
    return std::isnan(result) ? 0 : static_cast<int>(std::clamp<double>(result, INT_MIN, INT_MAX));
}

void cLuaScript::FormatError(const std::string& prefix, lua_State* failed) {
    const char* message = lua_tostring(failed, -1);
    m_lastError = (prefix + (message ? message : kNoMessage)).substr(0, kLongestError);
    lua_pop(failed, 1);
}
