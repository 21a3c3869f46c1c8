#include "ui/script/cLuaManager.h"

#include "SingletonPack.h"
#include "facade/MessageInterfaceManager.h"

#include <lua.hpp>

#include <algorithm>

namespace {

constexpr float kScriptNoticeSeconds = 1;

int LuaLog(lua_State* state) {
    cLuaLog::LogA("%s", luaL_optstring(state, 1, ""));
    return 0;
}

int LuaRegister(lua_State* state) {
    const std::string_view name = luaL_optstring(state, 1, "");
    if (name.empty() || name.find("..") != name.npos)
        return 0;
    const mirel2d::NativeWork work(state);
    cLuaScript* script = GetLuaManager()->CreateScript();
    if (script->RunFile("Script/" + std::string(name), false))
        script->Resume(0, state);
    else
        GetLuaManager()->UnlinkScript(script);
    return 0;
}

int LuaMsg(lua_State* state) {
    if (const std::string_view text = luaL_optstring(state, 1, ""); !text.empty())
        MsgInterfaceMgr()->ShowNoticeSmallPopup(text, kScriptNoticeSeconds, true);
    return 0;
}

} // namespace

void LuaOpenScriptLib(lua_State* state) {
    const luaL_Reg functions[] = {{"LOG", LuaLog}, {"REG", LuaRegister}, {"MSG", LuaMsg}, {nullptr, nullptr}};
    luaL_register(state, "MM", functions);
    lua_pop(state, 1);
}

cLuaManager::cLuaManager() {
    LuaOpenScriptLib(GetMasterState());
}

cLuaScript* cLuaManager::CreateScript() {
    return m_scripts.insert(m_scripts.begin(), std::make_shared<cLuaScript>(GetMasterState()))->get();
}

std::shared_ptr<cLuaScript> cLuaManager::UnlinkScript(const cLuaScript* script) {
    const auto found = std::ranges::find_if(m_scripts, [&](const auto& each) { return each.get() == script; });
    if (found == m_scripts.end())
        return nullptr;
    std::shared_ptr<cLuaScript> unlinked = std::move(*found);
    m_scripts.erase(found);
    return unlinked;
}

void cLuaManager::Update(int elapsed) {
    // A script that wakes may start others.
    for (const auto scripts = m_scripts; const auto& script : scripts)
        script->Update(elapsed);
}
