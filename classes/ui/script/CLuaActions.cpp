#include "ui/script/CLuaActions.h"

#include "mirel2d/actions/Sequence.h"
#include "mirel2d/scene/Node.h"
#include "ui/script/CLua.h"

using namespace mirel2d;

void CLuaAction::addAction(FiniteTimeAction* action) {
    if (action)
        m_actions.emplace_back(action);
}

FiniteTimeAction* CLuaAction::getActions() {
    const auto actions = std::exchange(m_actions, {});
    return actions.empty() ? nullptr : combine({actions.begin(), actions.end()});
}

FiniteTimeAction* CLuaSequence::combine(const std::vector<FiniteTimeAction*>& actions) const {
    return Sequence::create(actions);
}

FiniteTimeAction* CLuaSpawn::combine(const std::vector<FiniteTimeAction*>& actions) const {
    return Spawn::create(actions);
}

void CLua::runAction(Node* node, CLuaAction* actions, bool releaseActions) {
    if (Action* action = node && actions ? actions->getActions() : nullptr)
        node->runAction(action);
    if (actions && releaseActions)
        actions->release();
}

void CLuaCallFunc::execute() const {
    if (m_functionId != 0)
        CLua::sharedClass()->executeFunction(m_functionId, {LuaValue(nullptr, "Ref")});
}

void CLuaCommand::setCommandTargetLua(int functionId, Ref* target) {
    m_functionId = functionId;
    m_target = target;
}

void CLuaCommand::OnCommand(Node* sender, const char* command) {
    if (m_functionId != 0) {
        CLua::sharedClass()->executeFunction(m_functionId, {LuaValue(m_target, "Ref"), LuaValue(sender, "Node"),
                                                            LuaValue(std::string(Utf8View(command)))});
    }
}
