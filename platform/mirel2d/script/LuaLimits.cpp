#include "mirel2d/script/LuaLimits.h"

#include <lua.hpp>

#include <cstdlib>
#include <ctime>
#include <utility>

namespace mirel2d {
namespace {

/// One instruction can work through megabytes of text, so the clock is looked at often.
constexpr int kInstructionsPerLook = 20;

std::int64_t millisOf(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return time.tv_sec * std::int64_t{1000} + time.tv_nsec / 1'000'000;
}

void* allocate(void* limits, void* block, std::size_t oldSize, std::size_t size) {
    LuaLimits& state = *static_cast<LuaLimits*>(limits);
    const std::size_t total = state.bytes - oldSize + size;
    if (size > oldSize && state.memoryIsLimited && total > LuaLimits::kMostBytes)
        return nullptr;
    void* moved = nullptr;
    if (size == 0)
        std::free(block);
    else if (moved = std::realloc(block, size); !moved)
        return nullptr;
    state.bytes = total;
    return moved;
}

} // namespace

lua_State* LuaLimits::newState() {
    lua_State* state = lua_newstate(allocate, this);
    // Coroutines take the hook over from the thread that makes them. Each call of a function asks too, because that
    // is how a script would catch the error and go on.
    if (state)
        lua_sethook(
            state, [](lua_State* running, lua_Debug*) { checkTime(running); }, LUA_MASKCOUNT | LUA_MASKCALL,
            kInstructionsPerLook);
    return state;
}

LuaLimits& LuaLimits::of(lua_State* state) {
    void* limits = nullptr;
    lua_getallocf(state, &limits);
    return *static_cast<LuaLimits*>(limits);
}

void LuaLimits::checkTime(lua_State* state) {
    const auto& deadline = of(state).deadline;
    if (deadline && millisOf(CLOCK_MONOTONIC) > deadline->millis &&
        millisOf(CLOCK_THREAD_CPUTIME_ID) > deadline->threadMillis)
        luaL_error(state, "the script takes too long");
}

ScriptCall::ScriptCall(lua_State* state)
    : m_state(state), m_limits(LuaLimits::of(state)), m_outerDeadline(m_limits.deadline),
      m_outerMemoryIsLimited(std::exchange(m_limits.memoryIsLimited, true)) {
    if (!m_outerDeadline)
        m_limits.deadline = {millisOf(CLOCK_MONOTONIC) + LuaLimits::kMostMillis,
                             millisOf(CLOCK_THREAD_CPUTIME_ID) + LuaLimits::kMostMillis};
}

ScriptCall::~ScriptCall() {
    m_limits.deadline = m_outerDeadline;
    m_limits.memoryIsLimited = m_outerMemoryIsLimited;
    if (!m_outerDeadline && m_limits.bytes > LuaLimits::kMostBytes / 2)
        lua_gc(m_state, LUA_GCCOLLECT, 0);
}

NativeWork::NativeWork(lua_State* state)
    : m_limits(LuaLimits::of(state)), m_wasLimited(std::exchange(m_limits.memoryIsLimited, false)) {}

} // namespace mirel2d
