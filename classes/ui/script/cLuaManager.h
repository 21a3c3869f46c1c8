#pragma once

#include "TextFormat.h"
#include "cSingleton.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/script/LuaEngine.h"
#include "ui/script/cLuaScript.h"

#include <memory>
#include <vector>

/// Scripts that run as coroutines, in a state of their own with the same few libraries as the UI's scripts, and
/// "MM":
///
///     MM.LOG(text)    a debug line      MM.REG(name)    starts "Script/NAME"      MM.MSG(text)    a notice for 1 s
class cLuaManager : public mirel2d::Ref, public cRefSingleton<cLuaManager> {
public:
    cLuaManager();

    /// The manager owns it until it is unlinked.
    cLuaScript* CreateScript();
    /// Null for a script that is not the manager's. It must die before the manager does.
    std::shared_ptr<cLuaScript> UnlinkScript(const cLuaScript* script);
    /// Updates the scripts, the newest first.
    void Update(int elapsed);

    std::size_t GetScriptCount() const { return m_scripts.size(); }
    /// For registering native functions.
    lua_State* GetMasterState() const { return m_master.getLuaState(); }

private:
    struct MasterState : mirel2d::LuaEngine {
        int executeScriptFile(const char*) override { return 1; } // files run as scripts of their own
    };

    MasterState m_master;
    std::vector<std::shared_ptr<cLuaScript>> m_scripts;
};

inline cLuaManager* GetLuaManager() {
    return cLuaManager::sharedClass();
}

void LuaOpenScriptLib(lua_State* state);

/// Where the scripts' own lines go: to the debug level.
struct cLuaLog {
    static void LogA(Utf8View format, const auto&... values) {
        mirel2d::debugLog("%s", formatText(format, values...).c_str());
    }
};
