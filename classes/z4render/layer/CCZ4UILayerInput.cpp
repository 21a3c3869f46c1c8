// The way of a press to its receiver, and the touches that a UI layer claims.

#include "mirel2d/base/KeepAlive.h"
#include "mirel2d/script/ScriptEngine.h"
#include "z4/anim/XTrackData.h"
#include "z4render/drawing/CCZ4Clipping.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/menu/CCZ4Menu.h"
#include "z4render/node/CCZ4NodeTree.h"

using namespace mirel2d;

// A press passes through several stations, and each may end the way: the handler controls, the
// layer's own script, the script hook, and last deliverCommand. The script hook is asked up to
// three times; its two flags tell it whether the layer script's turn is over and whether the
// command is still to come.
void CCZ4UILayer::defaultMenuCallback(Ref* sender) {
    if (!m_uiNode || !m_uiEnabled)
        return;
    // A handler may drop the last reference to this layer, while the code below still uses its
    // members.
    const auto alive = keepAlive(this);
    const std::string command = getCommand(sender);
    if (m_commandHandlerEnabled && offerToHandlers(sender, command))
        return;

    const ControlProperty* property = getControlProperty(command);
    XTrackData* track = property ? property->track() : nullptr;
    const auto offerToScriptHook = [track](bool afterLayerScript, bool beforeCommand) {
        return s_funcOnCommandScript && track && !track->freeText.empty() &&
               s_funcOnCommandScript(track->freeText, afterLayerScript, beforeCommand);
    };

    bool handled = false;
    // A true from this first offer only skips the layer's script. `handled` stays false, so the
    // hook is asked again below and the command can still go out.
    if (!offerToScriptHook(false, true) && track && track->scene && track->scene->scriptCount > 0)
        onCommandScript(sender, command.c_str(), track, handled);
    if (handled || offerToScriptHook(true, true))
        return;
    // By now the command has been delivered, so the hook's answer no longer matters.
    if (deliverCommand(sender, command))
        offerToScriptHook(true, false);
}

// Asks the handler controls whose parent is the pressed node, in the order of m_controlProperties,
// until one reports the command as handled.
bool CCZ4UILayer::offerToHandlers(Ref* sender, const std::string& command) {
    for (const ControlProperty& property : m_controlProperties) {
        if (property.type != CCZ4UIControl::eType::Handler || !property.parent || property.parent != sender)
            continue;
        bool handled = false;
        onCommandHandler(sender, command.c_str(), property.track(), handled);
        if (handled)
            return true;
    }
    return false;
}

/// False when the common hook or a script file took the command.
bool CCZ4UILayer::deliverCommand(Ref* sender, const std::string& command) {
    auto* node = dynamic_cast<Node*>(sender);
    if (node && s_funcOnCommandCommon && s_funcOnCommandCommon(node, command.c_str()))
        return false;

    const CommandTarget target = m_commandTarget; // It may replace itself.
    // Without a target the command goes to onCommand, whatever the sender is. With one, only a
    // Node is passed on.
    if (!target) {
        onCommand(sender, command.c_str());
    } else if (node) {
        // A command that contains ".lua" anywhere is run as a script file, but only if a target is
        // set and a script engine exists. Otherwise it reaches its receiver like any other name.
        if (ScriptEngine* engine = ScriptEngineManager::getScriptEngine();
            engine && command.find(".lua") != std::string::npos) {
            engine->executeScriptFile(command.c_str());
            return false;
        }
        target(node, command.c_str());
    }
    return true;
}

// Sends the control the way of a real press. True means only that the control exists: a disabled
// layer drops the command and the result is still true.
bool CCZ4UILayer::sendCommand(Utf8View name) {
    Node* control = getControl(name);
    if (control)
        defaultMenuCallback(control);
    return control != nullptr;
}

std::string CCZ4UILayer::getCommand(const Ref* node) const {
    const auto found = m_namesByNode.find(node);
    return found != m_namesByNode.end() ? found->second : std::string();
}

// Searches all entries by value, so it is slower than getCommand. If a node has several names, the
// first in the map's order is returned; an unknown node gives an empty string.
std::string CCZ4UILayer::getCommandString(const Ref* node) const {
    const auto found =
        std::ranges::find_if(m_nodesByName, [node](const auto& entry) { return entry.second == node; });
    return found != m_nodesByName.end() ? found->first : std::string();
}

bool CCZ4UILayer::onTouchBegan(Touch* touch, Event*) {
    return m_claimTouchesInside && isVisibleInTree() && isTouchInUIRect(touch) &&
           ccz4TouchOfClippingArea(this, touch);
}

// m_uiRect is kept in the coordinates of m_uiNode, so the touch is converted to that space before
// the test.
bool CCZ4UILayer::isTouchInUIRect(const Touch* touch) const {
    return m_uiNode && m_uiRect.contains(m_uiNode->convertTouchToNodeSpace(touch));
}

// Reaches only the controls that are menus. Their onTouchBegan then refuses new touches; one
// already under way goes on.
void CCZ4UILayer::setTouchIgnoreForControl(bool ignore) {
    for (Node* node : m_controlNodes) {
        if (auto* menu = dynamic_cast<CCZ4Menu*>(node))
            menu->setIsTouchIgnore(ignore);
    }
}

void CCZ4UILayer::recursiveLayerTouchEnabled(bool enabled) {
    ccz4RecursiveSetIsTouchEnabled(this, enabled);
}
