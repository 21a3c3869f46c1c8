/*
 * Keeps the running actions in two structures: an owning list, whose order is the order of
 * stepping, and an index of the same entries by target for quick lookups. Removals meet in remove,
 * which takes an entry out of the index but leaves it empty in the list. The list shrinks only at
 * the end of update, so positions hold while callbacks add and remove actions.
 */
#include "mirel2d/actions/ActionManager.h"

#include "mirel2d/scene/Node.h"

#include <algorithm>
#include <utility>

namespace mirel2d {

ActionManager::~ActionManager() {
    removeAllActions();
}

const ActionManager::Entries& ActionManager::entriesOf(const Node* target) const {
    static const Entries none;
    const auto found = m_entriesByTarget.find(target);
    return found == m_entriesByTarget.end() ? none : found->second;
}

void ActionManager::addAction(Action* action, Node* target, bool paused) {
    if (!action || !target)
        return;
    // Removing an action that still runs may drop the last other reference to it.
    const RefPtr<Action> held(action);
    removeAction(action);
    const auto& entry = m_entries.emplace_back(std::make_unique<Entry>(Entry{held, target, paused}));
    m_entriesByTarget[target].push_back(entry.get());
    action->startWithTarget(target);
}

void ActionManager::removeAction(Action* action) {
    // An action that is not running has a null target, under which nothing is indexed, so the
    // search finds nothing.
    const Entries& entries = entriesOf(action ? action->getTarget() : nullptr);
    const auto found = std::ranges::find(entries, action, [](const Entry* entry) { return entry->action.get(); });
    if (found != entries.end())
        remove(**found);
}

void ActionManager::removeActionByTag(int tag, Node* target) {
    removeAction(getActionByTag(tag, target));
}

void ActionManager::removeAllActionsFromTarget(Node* target) {
    // Looked up anew each round, because removing the last entry also destroys the target's list.
    while (!entriesOf(target).empty())
        remove(*entriesOf(target).front());
}

void ActionManager::removeAllActions() {
    // An index stays valid if a stop adds an action, and the loop then reaches that one as well.
    for (std::size_t i = 0; i < m_entries.size(); ++i)
        remove(*m_entries[i]);
}

Action* ActionManager::getActionByTag(int tag, const Node* target) const {
    const Entries& entries = entriesOf(target);
    const auto found = std::ranges::find(entries, tag, [](const Entry* entry) { return entry->action->getTag(); });
    return found == entries.end() ? nullptr : (*found)->action.get();
}

std::size_t ActionManager::getNumberOfRunningActionsInTarget(const Node* target) const {
    return entriesOf(target).size();
}

std::size_t ActionManager::getNumberOfRunningActions() const {
    return static_cast<std::size_t>(
        std::ranges::count_if(m_entries, [](const auto& entry) { return entry->action != nullptr; }));
}

void ActionManager::pauseTarget(Node* target) {
    setPaused(target, true);
}

void ActionManager::resumeTarget(Node* target) {
    setPaused(target, false);
}

void ActionManager::update(float dt) {
    // Fixed beforehand, so actions added during the loop wait for the next update.
    const std::size_t count = m_entries.size();
    for (std::size_t i = 0; i < count; ++i) {
        Entry& entry = *m_entries[i];
        if (!entry.action || entry.paused)
            continue;
        const RefPtr<Node> target(entry.target);
        const RefPtr<Action> action = entry.action;
        action->step(dt);
        // If the step has already removed the action, the entry is empty and remove does nothing,
        // so stop is not called twice.
        if (action->isDone())
            remove(entry);
    }
    std::erase_if(m_entries, [](const auto& entry) { return !entry->action; });
}

void ActionManager::remove(Entry& entry) {
    // Emptied first: releasing the action may destroy a node that its callback held, which comes back here.
    const Entry removed = std::exchange(entry, Entry{});
    if (!removed.action)
        return;
    const auto ofTarget = m_entriesByTarget.find(removed.target);
    std::erase(ofTarget->second, &entry);
    if (ofTarget->second.empty())
        m_entriesByTarget.erase(ofTarget);
    // Comes last, when list and index no longer know the action, so stop may add or remove actions
    // itself.
    removed.action->stop();
}

void ActionManager::setPaused(const Node* target, bool paused) {
    for (Entry* entry : entriesOf(target))
        entry->paused = paused;
}

} // namespace mirel2d
