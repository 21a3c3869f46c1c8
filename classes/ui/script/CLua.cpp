/*
 * Loads Lua scripts from the game's files, runs them and calls their functions from C++. Reading
 * goes through loadLua, which adds the script path and decodes encoded files, and both direct
 * execution and the loader behind Lua's own require use it. One shared object is made on first use
 * together with the script engine, and release takes both down. Results come back either as a
 * LuaValue or reduced to a number.
 */
#include "ui/script/CLua.h"

#include "ui/script/CLuaEncodeFunc.h"
#include "ui/script/LuaMirelAdapter.h"
#include "ui/script/ScriptFile.h"

#include <lua.hpp>

#include <optional>

using namespace mirel2d;

namespace {

/// Pushes the module's chunk, or nil when it has no file. False, with the compiler's message pushed, on an error.
bool pushModule(lua_State* state, const char* name) {
    const NativeWork work(state);
    const std::string fileName = std::string(name) + ".lua";
    // The name is tried at the top of the files first and then under the script path, so "ui"
    // looks for "ui.lua" before the script folder's "ui.lua".
    std::string code = readScriptFile(fileName).value_or("");
    if (code.empty())
        code = CLua::loadLua(fileName);
    // The leading "=" makes Lua show the rest of the chunk name unchanged in its messages.
    if (!code.empty())
        return LuaEngine::compile(state, code, ("=" + fileName).c_str());
    // Nil is not an error to Lua's require, which goes on to its next loader.
    lua_pushnil(state);
    return true;
}

/// Lets `require` find modules among the game's files, at their top or in the script folder. Lua's errors jump past
/// destructors, so nothing is owned here.
int loader_Android(lua_State* state) {
    const char* name = luaL_checkstring(state, 1);
    if (!pushModule(state, name))
        return luaL_error(state, "error loading module %s from file %s.lua :\n\t%s", name, name,
                          lua_tostring(state, -1));
    return 1;
}

double numberOf(const LuaValue& result) {
    // Truth becomes 1 or 0, and a result that is neither truth nor number, such as a string,
    // becomes 0.
    if (const bool* truth = result.getIf<bool>())
        return *truth;
    const double* number = result.getIf<double>();
    return number ? *number : 0;
}

} // namespace

CLua::CLua() {
    addLuaLoader(loader_Android);
}

CLua* CLua::sharedClass() {
    if (!s_pSharedClass) {
        // The pointer is set before the adapter is built, so a call to sharedClass from there gets
        // this object and does not make a second one.
        s_pSharedClass = new CLua();
        ScriptEngineManager::setScriptEngine(std::make_unique<LuaMirelAdapter>());
    }
    return s_pSharedClass;
}

void CLua::release() {
    ScriptEngineManager::removeScriptEngine();
    // The pointer is already null while the object is destroyed. A second release deletes null,
    // which does nothing, and a later sharedClass starts anew.
    delete std::exchange(s_pSharedClass, nullptr);
}

std::string CLua::loadLua(Utf8View fileName) {
    // Without a script path a leading separator would lead to the root of the machine's files.
    const std::string folder = s_scriptPath.empty() ? "" : s_scriptPath + "/";
    const std::string file = readScriptFile(folder + std::string(fileName)).value_or("");
    if (CLuaEncodeFunc::checkHeaderInfo(file))
        return CLuaEncodeFunc::decode(file);
    return std::string(CLuaEncodeFunc::withoutByteOrderMark(file));
}

int CLua::executeScriptFile(const char* fileName) {
    const std::string code = loadLua(fileName);
    // loadLua gives an empty string for a missing file, so a file with no content is reported as
    // not found too.
    if (code.empty()) {
        logf("file not found <%s>", fileName);
        return kFileNotFound;
    }
    return executeChunk(code, fileName);
}

void CLua::require(Utf8View moduleName) {
    const std::string fileName = std::string(moduleName) + ".lua";
    // A name is recorded only after its file ran with result 0, so a failed module is tried again
    // at the next call.
    if (!m_loadedFiles.contains(fileName) && executeScriptFile(fileName.c_str()) == 0)
        m_loadedFiles.insert(fileName);
}

double CLua::executeFunction(const char* functionName, const LuaValueArray& arguments) {
    LuaValue result;
    callGlobalFunction(functionName, arguments, result);
    return numberOf(result);
}

double CLua::executeFunction(int functionId, const LuaValueArray& arguments) {
    LuaValue result;
    try {
        callHandler(functionId, arguments, result);
    } catch (const std::exception&) {
        // A failed call gives 0, which the caller cannot tell from a handler that returned 0 or
        // false.
        return 0;
    }
    return numberOf(result);
}

bool CLua::callLuaFuncByFile(const char* fileName, const char* functionName, const LuaValueArray& arguments) {
    LuaValue dropped;
    return callLuaFuncByFile(fileName, functionName, dropped, arguments);
}

bool CLua::callLuaFuncByFile(const char* fileName, const char* functionName, LuaValue& result,
                             const LuaValueArray& arguments) {
    // The file is run again at each call, whatever require has recorded, and the function is
    // called only if that run gave 0.
    return executeScriptFile(fileName) == 0 && executeFunction(functionName, arguments, result);
}
