#pragma once

#include "z4/text/TextView.h"

#include <span>
#include <string>

struct lua_State;

/// A coroutine of the script manager's state. It runs a file or a text, can wait for frames or a time, and can be
/// called into. What fails is told by the result and kept as the last error.
class cLuaScript {
public:
    explicit cLuaScript(lua_State* master);
    ~cLuaScript();
    cLuaScript(const cLuaScript&) = delete;
    cLuaScript& operator=(const cLuaScript&) = delete;
    /// The script that a native function was called from; null for any other thread.
    static cLuaScript* of(lua_State* thread);

    /// Source text only. Without `start` it waits for `Resume`.
    bool RunFile(const std::string& fileName, bool start);
    /// -1 when the text does not compile, else 0, whatever it then does.
    int RunString(Utf8View text);
    /// A native function passes on the state of the script that called it. Scripts that start each other then nest
    /// no deeper than Lua lets functions nest, and one too many gets an error.
    void Resume(double value, lua_State* caller = nullptr);

    // For a native function, which returns the result.

    int Wait();
    int WaitFrames(int frames);
    /// In the unit of `Update`.
    int WaitTime(int duration);

    /// Calls a global function. Its result as a whole number, 0 when it is no number; -1 on an error.
    int CallFn(const char* name, int number);
    int CallFn(const char* name, float number);
    int CallFn(const char* name, std::span<const int> numbers);
    int CallFn(const char* name, std::string_view text);

    /// Wakes the script when what it waits for has come.
    void Update(int elapsed);
    const std::string& GetLastError() const { return m_lastError; }

private:
    enum class State { WaitingFrames, WaitingTime, Running, Created };

    bool compile(std::string_view code, const char* chunkName);
    int call(const char* name, int argumentCount, const char* errorKind);
    void FormatError(const std::string& prefix, lua_State* failed);

    lua_State* m_master;
    lua_State* m_thread;
    int m_threadReference;
    State m_state = State::Created;
    int m_wakeTime = 0;
    int m_framesLeft = 0;
    int m_time = 0;
    std::string m_lastError = "No error.\n";
};
