#include "mirel2d/actions/ActionManager.h"

#include "mirel2d/scene/Node.h"

#include <algorithm>
#include <utility>

namespace mirel2d {

ActionManager::~ActionManager() {
    removeAllActions();
}

void ActionManager::addAction(Action* action, Node* target, bool paused) {
    if (!action || !target)
        return;
    const RefPtr<Action> held(action);
    removeAction(action);
    m_entries.push_back({held, target, paused});
    action->startWithTarget(target);
}

void ActionManager::removeAction(Action* action) {
    const auto found = std::ranges::find(m_entries, action, [](const Entry& entry) { return entry.action.get(); });
    if (found != m_entries.end())
        removeAt(static_cast<std::size_t>(found - m_entries.begin()));
}

void ActionManager::removeActionByTag(int tag, Node* target) {
    removeAction(getActionByTag(tag, target));
}

void ActionManager::removeAllActionsFromTarget(Node* target) {
    for (std::size_t i = 0; i < m_entries.size(); ++i) {
        if (m_entries[i].target == target)
            removeAt(i);
    }
}

void ActionManager::removeAllActions() {
    for (std::size_t i = 0; i < m_entries.size(); ++i)
        removeAt(i);
}

Action* ActionManager::getActionByTag(int tag, const Node* target) const {
    for (const Entry& entry : m_entries) {
        if (entry.action && entry.target == target && entry.action->getTag() == tag)
            return entry.action.get();
    }
    return nullptr;
}

std::size_t ActionManager::getNumberOfRunningActionsInTarget(const Node* target) const {
    return static_cast<std::size_t>(std::ranges::count(m_entries, target, &Entry::target));
}

std::size_t ActionManager::getNumberOfRunningActions() const {
    return m_entries.size() - getNumberOfRunningActionsInTarget(nullptr);
}

void ActionManager::pauseTarget(Node* target) {
    setPaused(target, true);
}

void ActionManager::resumeTarget(Node* target) {
    setPaused(target, false);
}

void ActionManager::update(float dt) {
    const std::size_t count = m_entries.size();
    for (std::size_t i = 0; i < count; ++i) {
        if (!m_entries[i].action || m_entries[i].paused)
            continue;
        const RefPtr<Node> target(m_entries[i].target);
        const RefPtr<Action> action = m_entries[i].action;
        action->step(dt);
        if (action->isDone())
            removeAt(i);
    }
    std::erase_if(m_entries, [](const Entry& entry) { return !entry.action; });
}

void ActionManager::removeAt(std::size_t index) {
    // Emptied first: releasing the action may destroy a node that its callback held, which comes back here.
    const Entry removed = std::exchange(m_entries[index], Entry{});
    if (removed.action)
        removed.action->stop();
}

void ActionManager::setPaused(const Node* target, bool paused) {
    for (Entry& entry : m_entries) {
        if (entry.target == target)
            entry.paused = paused;
    }
}

} // namespace mirel2d
