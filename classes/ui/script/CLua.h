#pragma once

#include "TextFormat.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/script/LuaEngine.h"
#include "ui/script/CScheduleData.h"

#include <map>
#include <set>
#include <string>

class CLuaAction;
namespace mirel2d {
class Node;
}

/// The one bridge to the game's scripts. Script files are found as all game files are, and may be plain or coded
/// (see CLuaEncodeFunc). Globals last from one call to the next. For the engine's thread only.
class CLua : public mirel2d::LuaEngine {
public:
    using LuaValue = mirel2d::LuaValue;
    using LuaValueArray = mirel2d::LuaValueArray;

    /// What `executeScriptFile` gives for a file that is missing or empty.
    static constexpr int kFileNotFound = -1;

    /// The first call makes the bridge, and makes it the engine's script engine.
    static CLua* sharedClass();
    static void release();

    /// The folder of the script files; empty at first, which is the top of the game's files.
    static void setScriptPath(Utf8View path) { s_scriptPath = path; }
    /// The text of a script file; empty when it cannot be read.
    static std::string loadLua(Utf8View fileName);
    /// 0, or 1 when the file does not compile or raises an error.
    int executeScriptFile(const char* fileName) override;
    /// Runs the module's file, unless that has succeeded before.
    void require(Utf8View moduleName);

    /// The function's result as a number, true being 1; 0 for any other result, no such function and a failure.
    double executeFunction(const char* functionName, const LuaValueArray& arguments);
    double executeFunction(int functionId, const LuaValueArray& arguments);
    /// Whether the function ran to its end. `result` takes a number, a boolean or a string, and else is untouched.
    bool executeFunction(const char* functionName, const LuaValueArray& arguments, LuaValue& result) {
        return callGlobalFunction(functionName, arguments, result);
    }
    /// Runs the file, and if that succeeds, calls the function.
    bool callLuaFuncByFile(const char* fileName, const char* functionName, const LuaValueArray& arguments);
    bool callLuaFuncByFile(const char* fileName, const char* functionName, LuaValue& result,
                           const LuaValueArray& arguments);

    // Schedules. The function is called with the target, the seconds that passed and the entry's id.

    /// Gives the entry's id; 0 without a bridge, and for a function that was scheduled before, even if since
    /// stopped.
    static unsigned schedule(int functionId, mirel2d::Ref* target, float interval) {
        return addSchedule(functionId, target, interval, false);
    }
    static unsigned scheduleOnce(int functionId, mirel2d::Ref* target, float interval) {
        return addSchedule(functionId, target, interval, true);
    }
    /// Happens by itself when the target dies.
    static void unscheduleSelector(const mirel2d::Ref* target);
    void unscheduleAll();
    int executeSchedule(int functionId, float elapsed);
    int sendEvent(const mirel2d::ScriptEvent& tick) override { return executeSchedule(tick.handler, tick.elapsed); }
    void removeScriptObjectByObject(mirel2d::Ref* object) override;

    /// Runs what the list holds on the node, if there is one.
    static void runAction(mirel2d::Node* node, CLuaAction* actions, bool releaseActions);

    /// Writes the line at the debug level, and gives it back.
    template <class... Arguments>
    static std::string logf(Utf8View format, const Arguments&... arguments) {
        std::string line = "[LUA LOG] " + formatText(format, arguments...).substr(0, kLongestLogText);
        mirel2d::debugLog("%s", line.c_str());
        return line;
    }
    void onReceive(const char* /*data*/, int /*length*/, int /*kind*/) {}
    bool isDebug(int /*value*/) const { return false; }

private:
    static constexpr std::size_t kLongestLogText = 2047;

    CLua();
    static unsigned addSchedule(int functionId, mirel2d::Ref* target, float interval, bool once);

    static inline CLua* s_pSharedClass = nullptr;
    static inline std::string s_scriptPath;
    std::set<std::string> m_loadedFiles;
    std::map<int, mirel2d::RefPtr<CScheduleData>> m_schedules; ///< By function id.
};
