#pragma once

#include <memory>
#include <string>
#include <utility>

namespace mirel2d {

class Ref;

enum class ScriptType { None = 0, Lua = 1 };

/// Something that happened in the engine and that a script may want to hear of.
struct ScriptEvent {
    int handler = 0;
    float elapsed = 0;
};

/// What the engine asks of a script interpreter. A handler is the number under which a script function is kept.
class ScriptEngine {
public:
    virtual ~ScriptEngine() = default;

    virtual ScriptType getScriptType() const = 0;

    /// Both give 0 on success.
    virtual int executeString(const char* code) = 0;
    virtual int executeScriptFile(const char* fileName) = 0;
    /// Gives the function's result.
    virtual int executeGlobalFunction(const char* name) = 0;

    virtual void removeScriptObjectByObject(Ref*) {}
    virtual void removeScriptHandler(int /*handler*/) {}
    virtual int reallocateScriptHandler(int /*handler*/) { return 0; }
    virtual int sendEvent(const ScriptEvent&) { return 0; }
    virtual bool handleAssert(const char* /*message*/) { return false; }
    virtual void setCalledFromScript(bool) {}
    virtual bool isCalledFromScript() const { return false; }
};

/// Owns the one script engine. There is none until the program sets one, on the engine's thread.
class ScriptEngineManager {
public:
    static ScriptEngine* getScriptEngine() { return s_engine; }
    static void setScriptEngine(std::unique_ptr<ScriptEngine> engine) {
        s_isScriptThread = true;
        delete std::exchange(s_engine, engine.release());
    }
    static void removeScriptEngine() { setScriptEngine(nullptr); }

    /// Every counted object reports its end. What dies on another thread was never handed to a script.
    static void objectDestroyed(Ref* object) {
        if (s_isScriptThread && s_engine)
            s_engine->removeScriptObjectByObject(object);
    }

private:
    /// A plain pointer, because objects still die after the statics.
    static inline ScriptEngine* s_engine = nullptr;
    static inline thread_local bool s_isScriptThread = false;
};

} // namespace mirel2d
