#pragma once

#include "z4/text/TextView.h"

#include <string>

struct XTrackData;
namespace mirel2d {
class Node;
class Ref;
} // namespace mirel2d

/// Passes a layer's commands on to a global script function. Layers get it through CLuaScriptedLayer.
class CLuaCommandEx {
public:
    virtual ~CLuaCommandEx() = default;

    /// From now on commands call the function with the target, the button and the command. The target is the
    /// layer unless another is given, and is not retained. With an empty name, commands go nowhere.
    virtual void setLuaCommandTarget(Utf8View /*functionName*/) {}
    virtual void setLuaCommandTarget(Utf8View functionName, mirel2d::Ref* target);
    /// Where a layer sees to it that its commands reach `OnCommand`.
    virtual void OnLuaCommandTarget() {}
    void OnCommand(mirel2d::Node* node, const char* command);

protected:
    /// Offer a pressed button's handler track, or its own track, to the UI script "luaCommandFunc.lua". False when
    /// the track says nothing or the script is missing or broken: the press then goes its native way.
    static bool offerHandlerToScript(const XTrackData* handlerTrack, bool runFileAgain);
    static bool offerTrackDataToScript(const XTrackData* buttonTrack);

private:
    mirel2d::Ref* m_luaTarget = nullptr;
    std::string m_luaFunctionName;
};
