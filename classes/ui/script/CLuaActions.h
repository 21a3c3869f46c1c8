#pragma once

// Actions and commands for scripts, whose functions are known by their ids.

#include "mirel2d/actions/Action.h"

#include <vector>

/// A list of actions that is put together one by one.
class CLuaAction : public mirel2d::Ref {
public:
    /// Null is ignored.
    void addAction(mirel2d::FiniteTimeAction* action);
    /// All as one action, or null for none. The list is empty afterwards.
    mirel2d::FiniteTimeAction* getActions();

private:
    virtual mirel2d::FiniteTimeAction* combine(const std::vector<mirel2d::FiniteTimeAction*>& actions) const = 0;

    std::vector<mirel2d::RefPtr<mirel2d::FiniteTimeAction>> m_actions;
};

class CLuaSequence : public CLuaAction {
public:
    static CLuaSequence* create() { return mirel2d::makeAutoreleased<CLuaSequence>(); }

private:
    mirel2d::FiniteTimeAction* combine(const std::vector<mirel2d::FiniteTimeAction*>& actions) const override;
};

class CLuaSpawn : public CLuaAction {
public:
    static CLuaSpawn* create() { return mirel2d::makeAutoreleased<CLuaSpawn>(); }

private:
    mirel2d::FiniteTimeAction* combine(const std::vector<mirel2d::FiniteTimeAction*>& actions) const override;
};

/// Calls a script function with nil; nothing for the id 0.
class CLuaCallFunc : public mirel2d::ActionInstant {
public:
    static CLuaCallFunc* create(int functionId) { return mirel2d::makeAutoreleased<CLuaCallFunc>(functionId); }
    explicit CLuaCallFunc(int functionId) : m_functionId(functionId) {}

    void execute() const;
    void update(float) override { execute(); }

private:
    int m_functionId;
};

/// A command target that calls a script function with its target, the sender and the command.
class CLuaCommand {
public:
    virtual ~CLuaCommand() = default;

    /// The target is not retained.
    virtual void setCommandTargetLua(int functionId, mirel2d::Ref* target);
    void OnCommand(mirel2d::Node* sender, const char* command);

private:
    mirel2d::Ref* m_target = nullptr;
    int m_functionId = 0;
};
