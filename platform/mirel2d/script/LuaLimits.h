#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>

struct lua_State;

namespace mirel2d {

/// What a script may take: a share of the processor's time for each call into Lua, and so much memory for all of
/// its state. One that takes more gets an ordinary error; if it catches that and goes on, the next step raises
/// another. A function of Lua's libraries, such as the search for a pattern, is a single step.
struct LuaLimits {
    static constexpr std::int64_t kMostMillis = 500;
    static constexpr std::size_t kMostBytes = 32 << 20;

    /// A state under these limits, which it must not outlive. Null without memory.
    lua_State* newState();
    static LuaLimits& of(lua_State* state);
    /// Raises the error when the time is up. Lua asks by itself, but not inside native functions.
    static void checkTime(lua_State* state);

    /// When a call's time is up: not before both clocks say so. The thread's own stands still while other programs
    /// have the processor, but is slow to read.
    struct Deadline {
        std::int64_t millis;
        std::int64_t threadMillis;
    };

    std::size_t bytes = 0;
    std::optional<Deadline> deadline; ///< while a script runs
    bool memoryIsLimited = false;
};

/// Stands around every call into Lua. A call inside another has to make do with what is left of that one's time.
/// What a wasteful one leaves behind is collected at once, for Lua does not do it when memory runs out.
class ScriptCall {
public:
    explicit ScriptCall(lua_State* state);
    ScriptCall(const ScriptCall&) = delete;
    ~ScriptCall();

private:
    lua_State* m_state;
    LuaLimits& m_limits;
    const std::optional<LuaLimits::Deadline> m_outerDeadline;
    const bool m_outerMemoryIsLimited;
};

/// Stands in a native function that owns something while it uses the state: running out of memory would jump past
/// its destructors.
class NativeWork {
public:
    explicit NativeWork(lua_State* state);
    NativeWork(const NativeWork&) = delete;
    ~NativeWork() { m_limits.memoryIsLimited = m_wasLimited; }

private:
    LuaLimits& m_limits;
    const bool m_wasLimited;
};

} // namespace mirel2d
