#pragma once

#include "mirel2d/script/LuaLimits.h"
#include "mirel2d/script/LuaValue.h"
#include "mirel2d/script/ScriptEngine.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>

struct lua_State;

namespace mirel2d {

/// One Lua state that can compute and no more: it has no files, processes, native modules or debug library, nothing
/// of the engine is registered in it, and its time and memory are limited. What goes wrong in a script is one log
/// line, and leaves the state usable and its stack as it was. For the engine's thread only.
class LuaEngine : public ScriptEngine {
public:
    /// The table of the registry that holds script functions under their handler numbers.
    static constexpr const char* kFunctionTable = "refid_func_mapping";

    LuaEngine();
    ~LuaEngine() override;
    LuaEngine(const LuaEngine&) = delete;
    LuaEngine& operator=(const LuaEngine&) = delete;

    lua_State* getLuaState() const { return m_state; }
    /// `require` knows only the preloaded modules and what these loaders give.
    void addLuaLoader(int (*loader)(lua_State*));
    /// Pushes the function of a source text; or the compiler's message, with false. Compiled code is refused, since
    /// Lua does not check it. The time that compiling takes is limited like that of a call.
    static bool compile(lua_State* state, std::string_view source, const char* chunkName);

    ScriptType getScriptType() const override { return ScriptType::Lua; }
    /// 1 when the code does not compile or raises an error.
    int executeString(const char* code) override { return executeChunk(code ? code : "", "string"); }
    /// 0 as well when there is no such function, when it fails and when it gives no number.
    int executeGlobalFunction(const char* name) override;
    void removeScriptObjectByObject(Ref* object) override;
    void removeScriptHandler(int handler) override;
    bool handleAssert(const char*) override { return true; }

    /// Dictionaries and arrays become tables, and a null object nil.
    void pushLuaValue(const LuaValue& value);

protected:
    /// Runs the code and collects the garbage. 0, or 1 on an error.
    int executeChunk(std::string_view code, std::string_view name);
    /// False when there is no such function or it fails. A number, a boolean or a string is stored in `result`,
    /// which anything else leaves untouched.
    bool callGlobalFunction(const char* name, const LuaValueArray& arguments, LuaValue& result);
    bool callHandler(int handler, const LuaValueArray& arguments, LuaValue& result);

private:
    bool callFunctionOnStack(const LuaValueArray& arguments, LuaValue& result);
    void pushObject(const LuaValue::Object& value);
    bool run(int argumentCount, int resultCount);
    void logError();

    LuaLimits m_limits; ///< before the state, which is under them to its end
    lua_State* m_state;
    /// Where in the registry the objects that scripts have seen are kept, by instance id.
    std::unordered_map<std::int32_t, int> m_objects;
};

} // namespace mirel2d
