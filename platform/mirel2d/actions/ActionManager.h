#pragma once

#include "mirel2d/actions/Action.h"
#include "mirel2d/base/Ref.h"

#include <cstddef>
#include <memory>
#include <unordered_map>
#include <vector>

namespace mirel2d {

/// Steps all running actions once a frame, in the order in which they were added.
///
/// It holds the actions but not their targets: a node removes its actions when it is destroyed. An
/// action and its target stay alive while the action is stepped, so a callback may stop actions, start
/// new ones (first stepped by the next update) or remove and release its node.
class ActionManager {
public:
    ActionManager() = default;
    ActionManager(const ActionManager&) = delete;
    ActionManager& operator=(const ActionManager&) = delete;
    ~ActionManager();

    /// Starts `action`; one that is still running starts afresh. A `paused` action waits for resumeTarget.
    void addAction(Action* action, Node* target, bool paused);

    void removeAction(Action* action);
    /// Removes the oldest action of `target` that has the tag.
    void removeActionByTag(int tag, Node* target);
    void removeAllActionsFromTarget(Node* target);
    void removeAllActions();

    /// The oldest action of `target` that has the tag, or null.
    Action* getActionByTag(int tag, const Node* target) const;
    std::size_t getNumberOfRunningActionsInTarget(const Node* target) const;
    /// Paused actions count too.
    std::size_t getNumberOfRunningActions() const;

    void pauseTarget(Node* target);
    void resumeTarget(Node* target);

    void update(float dt);

private:
    /// A removed entry stays, empty, until the next update ends: its place holds while callbacks run.
    struct Entry {
        RefPtr<Action> action;
        Node* target = nullptr;
        bool paused = false;
    };
    /// The oldest first.
    using Entries = std::vector<Entry*>;

    const Entries& entriesOf(const Node* target) const;
    void remove(Entry& entry);
    void setPaused(const Node* target, bool paused);

    std::vector<std::unique_ptr<Entry>> m_entries;
    /// Every node that enters or leaves the scene asks for its actions, and most have none.
    std::unordered_map<const Node*, Entries> m_entriesByTarget;
};

} // namespace mirel2d
