#include "ui/script/CLuaCommandEx.h"

#include "mirel2d/base/Log.h"
#include "mirel2d/scene/Node.h"
#include "ui/script/CLua.h"
#include "z4/anim/XTrackData.h"

using namespace mirel2d;

namespace {

constexpr const char* kUIScript = "luaCommandFunc.lua";

/// The file is read for every press, so a new one counts at once. Whether its function ran to the end.
bool callUIScript(const char* function, const LuaValueArray& arguments, bool runFileAgain) {
    CLua& lua = *CLua::sharedClass();
    if (lua.executeScriptFile(kUIScript) != 0)
        return false;
    LuaValue dropped;
    const bool called = runFileAgain ? lua.callLuaFuncByFile(kUIScript, function, arguments)
                                     : lua.executeFunction(function, arguments, dropped);
    if (!called)
        log("%s: %s is missing or has failed", kUIScript, function);
    return called;
}

} // namespace

void CLuaCommandEx::setLuaCommandTarget(Utf8View functionName, Ref* target) {
    OnLuaCommandTarget();
    m_luaTarget = target;
    m_luaFunctionName = functionName;
}

void CLuaCommandEx::OnCommand(Node* node, const char* command) {
    if (m_luaFunctionName.empty())
        return;
    CLua::sharedClass()->executeFunction(
        m_luaFunctionName.c_str(),
        {LuaValue(m_luaTarget, "Ref"), LuaValue(node, "Node"), LuaValue(std::string(Utf8View(command)))});
}

bool CLuaCommandEx::offerHandlerToScript(const XTrackData* handlerTrack, bool runFileAgain) {
    const XTRACK_SCRIPT* script = handlerTrack ? handlerTrack->GetDataAsScript() : nullptr;
    return script && !script->text.empty() &&
           callUIScript("onCommandHandlerByJSON", {LuaValue(script->text), LuaValue(handlerTrack->freeText)},
                        runFileAgain);
}

bool CLuaCommandEx::offerTrackDataToScript(const XTrackData* buttonTrack) {
    return buttonTrack && !buttonTrack->freeText.empty() &&
           callUIScript("onCommandTrackDataByJSON", {LuaValue(buttonTrack->freeText)}, true);
}
