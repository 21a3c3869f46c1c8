/*
 * Carries a tree of positioned, drawable objects through their life in the running scene. Parents
 * own their children by counted pointers, while a child's parent pointer is plain and is cleared
 * when either side lets go. Entering, finishing a transition, leaving and drawing descend from
 * parent to child through ChildWalk, since the hooks called on the way may add or remove nodes.
 * Flags for running, finished and exiting guard against repeated hooks when such changes overlap.
 * Sibling order is settled lazily, before drawing, by z-order and then by arrival.
 */
#include "mirel2d/scene/Node.h"

#include "mirel2d/actions/ActionManager.h"
#include "mirel2d/base/ClassName.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/KeepAlive.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/input/EventDispatcher.h"
#include "mirel2d/input/Touch.h"
#include "mirel2d/scene/Component.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace mirel2d {
namespace {

/// Outside every rectangle, yet small enough to be turned into an int.
constexpr Vec2 kNowhere{-1e8f, -1e8f};

// Shared by all nodes and only counted up, so a larger number means a later arrival among siblings
// of equal z-order.
std::uint64_t s_lastArrival = 0;

ActionManager& actions() {
    return *Director::getInstance()->getActionManager();
}

/// The children that a node has now, held for a walk whose calls may change the tree. Walks nest, so they all
/// share one stack, and a frame allocates nothing.
class ChildWalk {
public:
    // Each walk owns the slice from m_begin to m_end. An outer walk over three children may hold
    // entries 0 to 2; a nested one over two children then takes 3 and 4 and must end first, which
    // scoping ensures.
    explicit ChildWalk(const Node& parent) : m_parent(&parent), m_begin(stack().size()), m_next(m_begin) {
        stack().insert(stack().end(), parent.getChildren().begin(), parent.getChildren().end());
        m_end = stack().size();
    }

    ~ChildWalk() {
        // One by one: the destructor of a removed child may start a walk of its own.
        while (stack().size() > m_begin) {
            const RefPtr<Node> last = std::move(stack().back());
            stack().pop_back();
        }
    }

    ChildWalk(const ChildWalk&) = delete;
    ChildWalk& operator=(const ChildWalk&) = delete;

    /// The next of them that is still a child, or null.
    Node* peek() {
        // Entries are reached by index because a nested walk may grow the vector and move them. A
        // child removed since the walk began has lost its parent or has another, and is skipped.
        while (m_next < m_end && stack()[m_next]->getParent() != m_parent)
            ++m_next;
        return m_next < m_end ? stack()[m_next].get() : nullptr;
    }

    Node* next() {
        Node* child = peek();
        ++m_next;
        return child;
    }

private:
    static Node::Children& stack() {
        // Allocated once and never deleted, so nodes destroyed during static destruction can still
        // walk.
        static auto* const held = new Node::Children;
        return *held;
    }

    const Node* m_parent;
    size_t m_begin;
    size_t m_next;
    size_t m_end;
};

} // namespace

Node::Node() = default;

Node::~Node() {
    actions().removeAllActionsFromTarget(this);
    getScheduler()->unscheduleAllForTarget(this);
    Director::getInstance()->getEventDispatcher()->removeEventListenersForTarget(this);
    // Others may still hold components or children, which must not keep a pointer to a dead owner.
    for (Component* component : m_components)
        component->m_owner = nullptr;
    for (Node* child : m_children)
        child->m_parent = nullptr;
}

// Geometry

void Node::setPosition(const Vec2& position) {
    m_position = position;
    transformChanged();
}

void Node::setScale(float scale) {
    setScaleX(scale);
    setScaleY(scale);
}

void Node::setScale(float scaleX, float scaleY) {
    setScaleX(scaleX);
    setScaleY(scaleY);
}

void Node::setScaleX(float scale) {
    m_scaleX = scale;
    transformChanged();
}

void Node::setScaleY(float scale) {
    m_scaleY = scale;
    transformChanged();
}

void Node::setRotation(float degrees) {
    m_rotation = degrees;
    transformChanged();
}

void Node::setAnchorPoint(const Vec2& anchor) {
    m_anchorPoint = anchor;
    transformChanged();
}

Vec2 Node::getAnchorPointInPoints() const {
    return {m_anchorPoint.x * m_contentSize.width, m_anchorPoint.y * m_contentSize.height};
}

void Node::setIgnoreAnchorPointForPosition(bool ignore) {
    m_ignoreAnchorForPosition = ignore;
    transformChanged();
}

void Node::setContentSize(const Size& size) {
    m_contentSize = size;
    transformChanged();
}

Rect Node::getBoundingBox() const {
    return getNodeToParentTransform().transform(Rect({}, getContentSize()));
}

const Mat4& Node::getNodeToParentTransform() const {
    if (m_transformValid)
        return m_transform;

    // Negated: a rotation of 90 gives cosine 0 and sine -1, so the x axis turns to (0, -1).
    const float radians = -m_rotation * std::numbers::pi_v<float> / 180;
    const float cosine = m_rotation == 0 ? 1 : std::cos(radians);
    const float sine = m_rotation == 0 ? 0 : std::sin(radians);
    const Vec2 xAxis = Vec2{cosine, sine} * m_scaleX;
    const Vec2 yAxis = Vec2{-sine, cosine} * m_scaleY;

    const Vec2 anchor = getAnchorPointInPoints();
    const Vec2 movedAnchor = xAxis * anchor.x + yAxis * anchor.y;
    // At position (100, 50), with anchor (20, 10) and scale 2, the scaled anchor is (40, 20) and
    // the origin (60, 30), which puts the anchor on the position. When the anchor is ignored the
    // origin is (80, 40): scaling still works about the anchor, but unscaled the origin would be
    // the position.
    const Vec2 origin = m_position + ((m_ignoreAnchorForPosition ? anchor : Vec2()) - movedAnchor);

    m_transform.m = {xAxis.x, xAxis.y, 0, 0, yAxis.x, yAxis.y, 0, 0, 0, 0, 1, 0, origin.x, origin.y, 0, 1};
    m_transformValid = true;
    return m_transform;
}

Mat4 Node::getNodeToWorldTransform() const {
    return m_parent ? m_parent->getNodeToWorldTransform() * getNodeToParentTransform() : getNodeToParentTransform();
}

Mat4 Node::getWorldToNodeTransform() const {
    return getNodeToWorldTransform().inverse();
}

Vec2 Node::convertToWorldSpace(const Vec2& nodePoint) const {
    Vec2 point = nodePoint;
    for (const Node* node = this; node; node = node->m_parent)
        point = node->getNodeToParentTransform().transform(point);
    return point;
}

Vec2 Node::convertToNodeSpace(const Vec2& worldPoint) const {
    const auto m = getNodeToWorldTransform().m;
    const float determinant = m[0] * m[5] - m[1] * m[4];
    // A scale of 0 flattens the node and has no inverse; the far point lies outside its content,
    // so hit tests fail.
    if (determinant == 0)
        return kNowhere;
    const Vec2 offset = worldPoint - Vec2{m[12], m[13]};
    // Inverts only the 2x2 part. With scale 2 and origin (60, 30), world point (100, 50) has
    // offset (40, 20) and determinant 4, giving (80, 40) / 4 = (20, 10).
    return Vec2{offset.x * m[5] - offset.y * m[4], offset.y * m[0] - offset.x * m[1]} / determinant;
}

Vec2 Node::convertTouchToNodeSpace(const Touch* touch) const {
    return convertToNodeSpace(touch->getLocation());
}

Vec2 Node::convertToNodeSpaceAR(const Vec2& worldPoint) const {
    return convertToNodeSpace(worldPoint) - getAnchorPointInPoints();
}

Vec2 Node::convertTouchToNodeSpaceAR(const Touch* touch) const {
    return convertToNodeSpaceAR(touch->getLocation());
}

bool Node::isVisibleInTree() const {
    return m_visible && (!m_parent || m_parent->isVisibleInTree());
}

std::string Node::getDescription() const {
    return classNameOf(typeid(*this)) + " (tag " + std::to_string(m_tag) + ")";
}

// The tree

void Node::addChild(Node* child, int localZOrder, int tag) {
    if (!child)
        return;
    if (child->m_parent || child == this) {
        log("addChild: %s has a parent already", child->getDescription().c_str());
        return;
    }
    // Appending keeps a sorted list sorted unless the last child has a higher z-order: 3 after 5
    // needs a sort, 5 after 5 does not, as the newcomer has the later arrival.
    if (!m_children.empty() && m_children.back()->m_localZOrder > localZOrder)
        m_childrenSorted = false;
    m_children.emplace_back(child);
    child->m_parent = this;
    child->m_localZOrder = localZOrder;
    child->m_arrival = ++s_lastArrival;
    child->m_tag = tag;

    // The hooks below may remove the child or release this node, so both are held until the end.
    const auto self = keepAlive(this);
    const RefPtr<Node> held(child);
    child->onAttachedToParent();
    enterChild(*child);
    finishChildTransition(*child);
}

void Node::addChild(Node* child, int localZOrder) {
    if (child)
        addChild(child, localZOrder, child->m_tag);
}

void Node::addChild(Node* child) {
    if (child)
        addChild(child, child->m_localZOrder, child->m_tag);
}

void Node::removeChild(Node* child, bool cleanup) {
    // From the back, where most of those stand that go.
    const auto found = std::ranges::find(m_children.rbegin(), m_children.rend(), child, &RefPtr<Node>::get);
    if (found == m_children.rend())
        return;
    const auto self = keepAlive(this);
    const RefPtr<Node> held(child);
    // Out of the list first, so that its onExit cannot remove it again; it knows its parent until the end.
    m_children.erase(std::prev(found.base()));
    exitChild(*child);
    if (cleanup)
        child->cleanup();
    child->m_parent = nullptr;
}

void Node::removeChildByTag(int tag, bool cleanup) {
    if (Node* child = getChildByTag(tag))
        removeChild(child, cleanup);
}

void Node::removeAllChildren(bool cleanup) {
    const auto self = keepAlive(this);
    // Copied before the reversal, so the walk keeps the original order. Children added by a hook
    // meanwhile are not in it and stay.
    ChildWalk walk(*this);
    // The first goes first, and from the back: at the front, all the others would move up each time.
    std::ranges::reverse(m_children);
    // Not the virtual one: an override may be built on this function.
    while (Node* child = walk.next())
        Node::removeChild(child, cleanup);
}

void Node::removeFromParent(bool cleanup) {
    if (m_parent)
        m_parent->removeChild(this, cleanup);
}

Node* Node::getChildByTag(int tag) const {
    const auto found = std::ranges::find(m_children, tag, &Node::m_tag);
    return found != m_children.end() ? found->get() : nullptr;
}

Node* Node::getChildByName(std::string_view name) const {
    const auto found = std::ranges::find(m_children, name, &Node::m_name);
    return found != m_children.end() ? found->get() : nullptr;
}

void Node::setLocalZOrder(int zOrder) {
    m_localZOrder = zOrder;
    // A new arrival number puts the node after its siblings of the same z-order, even if the value
    // has not changed.
    m_arrival = ++s_lastArrival;
    if (m_parent)
        m_parent->m_childrenSorted = false;
}

void Node::reorderChild(Node* child, int zOrder) {
    if (child && child->m_parent == this)
        child->setLocalZOrder(zOrder);
}

void Node::sortAllChildren() {
    if (std::exchange(m_childrenSorted, true))
        return;
    // Arrival numbers differ, so equal z-orders still have one definite order: (0, 7) comes before
    // (0, 9), and both before (1, 3).
    std::ranges::sort(m_children, {},
                      [](const RefPtr<Node>& child) { return std::pair(child->m_localZOrder, child->m_arrival); });
}

void Node::sortChildren(const std::function<bool(Node*, Node*)>& before) {
    std::ranges::stable_sort(m_children, before, &RefPtr<Node>::get);
    // Renumbered so that the new order lasts among equal z-orders; across different ones z-order
    // decides again at the next sort.
    for (Node* child : m_children)
        child->m_arrival = ++s_lastArrival;
    m_childrenSorted = false;
}

bool Node::addComponent(Component* component) {
    if (!component || component->m_owner || getComponent(component->getName()))
        return false;
    const RefPtr<Component> held = m_components.emplace_back(component);
    component->m_owner = this;
    if (m_running)
        component->onEnter();
    return true;
}

Component* Node::getComponent(std::string_view name) const {
    const auto found = std::ranges::find(m_components, name, &Component::m_name);
    return found != m_components.end() ? found->get() : nullptr;
}

// Life in the running scene

void Node::onEnter() {
    // Set before components and children are told, since enterChild does nothing under a node that
    // is not running.
    m_running = true;
    m_transitionFinished = false;
    getScheduler()->resumeTarget(this);
    actions().resumeTarget(this);
    tellComponents(&Component::onEnter);
    for (ChildWalk walk(*this); Node* child = walk.next();)
        enterChild(*child);
}

void Node::onEnterTransitionDidFinish() {
    m_transitionFinished = true;
    for (ChildWalk walk(*this); Node* child = walk.next();)
        finishChildTransition(*child);
}

void Node::onExit() {
    m_running = false;
    m_transitionFinished = false;
    getScheduler()->pauseTarget(this);
    actions().pauseTarget(this);
    tellComponents(&Component::onExit);
    for (ChildWalk walk(*this); Node* child = walk.next();)
        exitChild(*child);
}

void Node::cleanup() {
    stopAllActions();
    unscheduleAllCallbacks();
    for (ChildWalk walk(*this); Node* child = walk.next();)
        child->cleanup();
}

void Node::enterChild(Node& child) {
    // A child that a component adds while the parent enters has entered through addChild already,
    // and is skipped here by its own flag.
    if (!m_running || child.m_parent != this || child.m_running)
        return;
    child.onEnter();
    // An override may have removed the child, or an ancestor, before the base marked it as running.
    if (!child.m_parent || !child.m_parent->m_running)
        exitChild(child);
}

void Node::finishChildTransition(Node& child) {
    // While the parent's transition is running a new child waits here, and is told later by the
    // parent's own onEnterTransitionDidFinish.
    if (m_transitionFinished && child.m_parent == this && child.m_running && !child.m_transitionFinished)
        child.onEnterTransitionDidFinish();
}

void Node::exitChild(Node& child) {
    // m_running falls only in the base onExit, so m_exiting stops an override that removes its
    // node before calling the base from starting a second exit.
    if (!child.m_running || child.m_exiting)
        return;
    child.m_exiting = true;
    child.onExit();
    child.m_exiting = false;
}

void Node::tellComponents(void (Component::*hook)()) {
    // Iterates over a copy, as hooks may change the list. A component whose owner has changed
    // meanwhile is skipped; one added gets its onEnter from addComponent.
    for (const auto components = m_components; Component * component : components) {
        if (component->m_owner == this)
            (component->*hook)();
    }
}

// Drawing

void Node::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags) {
    if (!m_visible)
        return;
    const Mat4 transform = parentTransform * getNodeToParentTransform();
    if (m_children.empty()) {
        draw(renderer, transform, flags);
        return;
    }

    // Sorting must come before the walk, which copies the order it finds.
    sortAllChildren();
    ChildWalk walk(*this);
    // With z-orders -1, 0 and 2 the drawing order is -1, the node itself, 0, 2.
    while (walk.peek() && walk.peek()->m_localZOrder < 0)
        walk.next()->visit(renderer, transform, flags);
    draw(renderer, transform, flags);
    while (Node* child = walk.next())
        child->visit(renderer, transform, flags);
}

void Node::draw(Renderer*, const Mat4&, std::uint32_t) {}

// Actions and timers

Action* Node::runAction(Action* action) {
    // Paused while the node is not running; onEnter resumes it.
    if (action)
        actions().addAction(action, this, !m_running);
    return action;
}

void Node::stopActionByTag(int tag) {
    actions().removeActionByTag(tag, this);
}

void Node::stopAllActions() {
    actions().removeAllActionsFromTarget(this);
}

Action* Node::getActionByTag(int tag) const {
    return actions().getActionByTag(tag, this);
}

int Node::getNumberOfRunningActions() const {
    return static_cast<int>(actions().getNumberOfRunningActionsInTarget(this));
}

void Node::unscheduleAllCallbacks() {
    getScheduler()->unscheduleAllForTarget(this);
}

Scheduler* Node::getScheduler() {
    return Director::getInstance()->getScheduler();
}

} // namespace mirel2d
