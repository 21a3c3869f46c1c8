/*
 * Picks a scene node under the mouse, drags it and puts it back. A search gathers candidates from
 * the tree, chooses one and hands it to SetPickingNode, which records the drag offset and the
 * starting position before it tells the callbacks. Mouse moves then place the node in its parent's
 * space, less that offset. The manager keeps plain pointers, so picking attaches a component that
 * reports the node's exit, upon which its entries are erased.
 */
#include "ui/picking/NodePickingManager.h"

#include "mirel2d/actions/Ease.h"
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/scene/Component.h"
#include "mirel2d/scene/Scene.h"
#include "ui/picking/NodeInspection.h"
#include "z4render/layer/CCZ4AnimationUILayer.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <optional>

using namespace mirel2d;
using namespace NodeInspection;

namespace {

constexpr int kShakeTag = 6566;

/// Tells the manager when a node that it knows leaves the scene.
class ExitReporter : public Component {
public:
    ExitReporter() { setName("onExit"); }
    void onExit() override {
        if (NodePickingManager* manager = NodePickingManager::existing())
            manager->OnCustomEventOnExit(getOwner());
    }
};

std::optional<FIND_PICKING_CHECK_TYPE> pickingKindOf(const Node* node) {
    if (dynamic_cast<const CCZ4MenuItemSprite*>(node))
        return FIND_PICKING_CHECK_TYPE::Button;
    if (dynamic_cast<const CCZ4Font*>(node))
        return FIND_PICKING_CHECK_TYPE::Label;
    if (dynamic_cast<const CCZ4Sprite*>(node))
        return FIND_PICKING_CHECK_TYPE::Sprite;
    return std::nullopt;
}

// MoveTo is given the position from before the shake, so the node ends exactly where it began,
// after 0.4 seconds. The tag lets a drag stop the shake early.
void shake(Node& node) {
    Action* shaking = Sequence::create({Ease::create(Curve::ElasticOut, MoveBy::create(0.3f, {10, 10})),
                                        MoveTo::create(0.1f, node.getPosition())});
    shaking->setTag(kShakeTag);
    node.runAction(shaking);
}

} // namespace

bool NodePickingManager::FindPickingNodeStart(float x, float y, FIND_PICKING_CHECK_TYPE type) {
    const Director* director = Director::getInstance();
    if (!director->getRunningScene())
        return false;
    const Vec2 point = director->deviceScreenToGL({x, y});
    // Cleared before the search, so that one without a result does not leave the former node
    // picked.
    m_pickingNode = nullptr;
    std::vector<Node*> candidates;
    FindPickingNodeProcess(*director->getRunningScene(), point, type, candidates);

    // One of the wanted kind comes before all others, and then the topmost.
    const auto isBehind = [type](const Node* node, const Node* other) {
        // When a button is wanted, a button below a sprite still beats that sprite; CompareZOrder
        // decides only between two wanted or two unwanted nodes.
        const bool wanted = pickingKindOf(node) == type, otherWanted = pickingKindOf(other) == type;
        return wanted != otherWanted ? otherWanted : CompareZOrder(node, other);
    };
    Node* best = nullptr;
    for (Node* candidate : candidates) {
        if (!best || isBehind(best, candidate))
            best = candidate;
    }
    const RefPtr<Node> held(best); // the callbacks may take it out of the scene
    SetPickingNode(best, point);
    if (best && m_onPicked)
        m_onPicked(best);
    // The member is read again because a callback may have taken the node out of the scene, which
    // clears it; the search then returns false.
    return m_pickingNode != nullptr;
}

void NodePickingManager::FindPickingNodeProcess(const Node& parent, Vec2 point, FIND_PICKING_CHECK_TYPE type,
                                                std::vector<Node*>& found) const {
    for (Node* child : parent.getChildren()) {
        // An invisible node hides its whole subtree from the search. The filter below drops just
        // the one node, since its children have been searched by then.
        if (!child->isVisible())
            continue;
        const auto* list = dynamic_cast<CCZ4ScrollLayer*>(child);
        FindPickingNodeProcess(list && list->getContainer() ? *list->getContainer() : *child, point, type, found);
        const auto kind = pickingKindOf(child);
        // Kinds compare by their order in the enum: a search for Button takes sprites and buttons
        // but no labels.
        if (kind && *kind <= type && IsSelect(child, point) && !(m_filterEnabled && m_filter && m_filter(child)))
            found.push_back(child);
    }
}

void NodePickingManager::SetPickingNode(Node* node, Vec2 worldPoint) {
    if (!node || !node->isRunning())
        return;
    node->addComponent(makeRef<ExitReporter>());
    m_pickingNode = node;
    // Offset and origin must be taken before the shake starts to move the node.
    SetPickingNodeOriginOffsetToMouse(node, worldPoint);
    // `emplace` leaves an existing entry alone, so picking a node again after a drag keeps its
    // first position for the revert.
    m_origins.emplace(node, node->getPosition());
    if (!Director::getInstance()->isPaused() && node->getNumberOfRunningActions() == 0)
        shake(*node);
    const RefPtr<Node> held(node);
    // The braces copy both callbacks, so one of them may replace the members while it runs.
    for (const NodeCallback& callback : {m_onSet, m_onChanged}) {
        if (callback)
            callback(node);
    }
}

void NodePickingManager::SwitchVisiblePickingNode(Node* node) const {
    if (node && node == m_pickingNode)
        node->setVisible(!node->isVisible());
}

bool NodePickingManager::SetPickingNodeOriginOffsetToMouse(const Node* node, Vec2 worldPoint) {
    if (!node || !node->getParent() || worldPoint.x == kNoDrag || worldPoint.y == kNoDrag)
        return false;
    m_dragging = true;
    // With the mouse at 120, 80 in the parent's space and the node at 100, 50, the offset is 20,
    // 30. A move to 130, 80 then puts the node at 110, 50, and it does not jump to the pointer.
    m_dragOffset = node->getParent()->convertToNodeSpace(worldPoint) - node->getPosition();
    return true;
}

bool NodePickingManager::OnMouseRButtonDown(float x, float y) {
    return x != kNoDrag && y != kNoDrag &&
           SetPickingNodeOriginOffsetToMouse(m_pickingNode, Director::getInstance()->deviceScreenToGL({x, y}));
}

void NodePickingManager::OnMouseMove(float x, float y) {
    const Vec2 mouse{x, y};
    // The exchange comes first so that the last position stays current even while nothing is
    // dragged.
    if (std::exchange(m_lastMouse, mouse) == mouse || !m_dragMoveEnabled || !m_dragging || !m_pickingNode ||
        !m_pickingNode->getParent())
        return;
    const Vec2 point =
        m_pickingNode->getParent()->convertToNodeSpace(Director::getInstance()->deviceScreenToGL(mouse));
    SetPickingNodePosition(m_pickingNode, point - m_dragOffset, false);
}

void NodePickingManager::SetPickingNodePosition(Node* node, Vec2 position, bool reverting) const {
    // A shake left running would go on moving the node and end by putting it back at its old
    // position.
    node->stopActionByTag(kShakeTag);
    node->setPosition(position);
    if (auto* animated = dynamic_cast<CCZ4AnimationUILayer*>(GetUiLayerFromParent(node)))
        animated->setEnableMoveCtrl(!reverting);
    if (m_onChanged)
        m_onChanged(node);
}

void NodePickingManager::RevertPickingNodePosition() {
    // The callback may take nodes out of the scene.
    for (const auto origins = m_origins; const auto& [node, origin] : origins) {
        // A callback in an earlier round may have made this node leave the scene. Its entry is
        // then gone from the member, and the pointer in the copy must not be used.
        if (m_origins.contains(node))
            SetPickingNodePosition(node, origin, true);
    }
    // The picked node keeps its origin, so its distance can still be measured and it can be
    // reverted again after another drag.
    std::erase_if(m_origins, [&](const auto& entry) { return entry.first != m_pickingNode; });
}

Vec2 NodePickingManager::GetDistanceToOriginPosition(Node* node) const {
    const auto origin = m_origins.find(node);
    // A node without a recorded origin counts as unmoved.
    return origin == m_origins.end() ? Vec2() : node->getPosition() - origin->second;
}

void NodePickingManager::OnCustomEventOnExit(Node* node) {
    m_origins.erase(node);
    if (node == m_pickingNode)
        m_pickingNode = nullptr;
}
