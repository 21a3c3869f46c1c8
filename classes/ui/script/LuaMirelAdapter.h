#pragma once

#include "ui/script/CLua.h"

/// Stands for the bridge in the engine's script-engine manager, which owns what it is given.
class LuaMirelAdapter : public mirel2d::ScriptEngine {
public:
    mirel2d::ScriptType getScriptType() const override { return mirel2d::ScriptType::Lua; }

    int executeString(const char* code) override { return bridge().executeString(code); }
    int executeScriptFile(const char* fileName) override { return bridge().executeScriptFile(fileName); }
    int executeGlobalFunction(const char* name) override { return bridge().executeGlobalFunction(name); }

    void removeScriptObjectByObject(mirel2d::Ref* object) override { bridge().removeScriptObjectByObject(object); }
    void removeScriptHandler(int handler) override { bridge().removeScriptHandler(handler); }
    int reallocateScriptHandler(int handler) override { return bridge().reallocateScriptHandler(handler); }
    int sendEvent(const mirel2d::ScriptEvent& event) override { return bridge().sendEvent(event); }
    bool handleAssert(const char*) override { return true; }

    void setCalledFromScript(bool called) override { m_calledFromScript = called; }
    bool isCalledFromScript() const override { return m_calledFromScript; }

private:
    static CLua& bridge() { return *CLua::sharedClass(); }

    bool m_calledFromScript = false;
};
