#pragma once

#include "mirel2d/base/Color.h"
#include "mirel2d/base/Geometry.h"
#include "mirel2d/base/Mat4.h"
#include "mirel2d/base/Ref.h"
#include "mirel2d/base/Scheduler.h"

#include <concepts>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace mirel2d {

class Action;
class Component;
class EventListener;
class GLProgram;
class Renderer;
class Touch;

/// An element of the scene graph. It holds its children and places them in its own space, whose
/// origin is the lower left corner of its content. Its actions and timers wait while it is outside
/// the running scene. Any callback may add and remove nodes, also while the tree is being walked.
class Node : public Ref {
public:
    using Children = std::vector<RefPtr<Node>>;
    static constexpr int kNoTag = -1;

    static Node* create() { return makeInitialized<Node>(&Node::init); }
    Node();
    ~Node() override;
    Node(const Node&) = delete;
    Node& operator=(const Node&) = delete;
    virtual bool init() { return true; }

    // Geometry

    /// Where the anchor point lies in the parent's space.
    virtual void setPosition(const Vec2& position);
    void setPosition(float x, float y) { setPosition(Vec2{x, y}); }
    void setPositionX(float x) { setPosition(Vec2{x, m_position.y}); }
    void setPositionY(float y) { setPosition(Vec2{m_position.x, y}); }
    const Vec2& getPosition() const { return m_position; }
    float getPositionX() const { return m_position.x; }
    float getPositionY() const { return m_position.y; }

    /// Both forms go through setScaleX and setScaleY.
    virtual void setScale(float scale);
    virtual void setScale(float scaleX, float scaleY);
    virtual void setScaleX(float scale);
    virtual void setScaleY(float scale);
    virtual float getScale() const { return getScaleX(); }
    virtual float getScaleX() const { return m_scaleX; }
    virtual float getScaleY() const { return m_scaleY; }

    /// Degrees, clockwise.
    virtual void setRotation(float degrees);
    virtual float getRotation() const { return m_rotation; }

    /// The centre of scaling and rotation, as a fraction of the content size.
    virtual void setAnchorPoint(const Vec2& anchor);
    const Vec2& getAnchorPoint() const { return m_anchorPoint; }
    Vec2 getAnchorPointInPoints() const;
    /// When set, the position is that of the unscaled content's lower left corner.
    void setIgnoreAnchorPointForPosition(bool ignore);
    bool isIgnoreAnchorPointForPosition() const { return m_ignoreAnchorForPosition; }

    virtual void setContentSize(const Size& size);
    virtual const Size& getContentSize() const { return m_contentSize; }
    /// The upright box around the content, in the parent's space.
    virtual Rect getBoundingBox() const;

    const Mat4& getNodeToParentTransform() const;
    Mat4 getNodeToWorldTransform() const;
    Mat4 getWorldToNodeTransform() const;
    Vec2 convertToWorldSpace(const Vec2& nodePoint) const;
    /// A node scaled to nothing has no inside: the result then lies in no rectangle.
    Vec2 convertToNodeSpace(const Vec2& worldPoint) const;
    Vec2 convertTouchToNodeSpace(const Touch* touch) const;
    Vec2 convertToNodeSpaceAR(const Vec2& worldPoint) const;
    Vec2 convertTouchToNodeSpaceAR(const Touch* touch) const;

    // Appearance. Colour and opacity are the node's own: nothing cascades to the children.

    virtual void setVisible(bool visible) { m_visible = visible; }
    bool isVisible() const { return m_visible; }
    /// Whether the node and all its ancestors are visible.
    bool isVisibleInTree() const;

    virtual void setOpacity(std::uint8_t opacity) { m_opacity = opacity; }
    virtual std::uint8_t getOpacity() const { return m_opacity; }
    virtual void setColor(const Color3B& color) { m_color = color; }
    virtual Color3B getColor() const { return m_color; }

    /// The program that a subclass draws with; it belongs to the program cache.
    void setGLProgram(GLProgram* program) { m_program = program; }
    GLProgram* getGLProgram() const { return m_program; }

    // Identity

    void setTag(int tag) { m_tag = tag; }
    int getTag() const { return m_tag; }
    void setName(std::string name) { m_name = std::move(name); }
    const std::string& getName() const { return m_name; }
    /// Class and tag, for diagnostics.
    virtual std::string getDescription() const;
    /// For containers: the node hears touches and keys before its children, though they are drawn over it.
    void setOverChild(bool overChild) { m_overChild = overChild; }
    bool isOverChild() const { return m_overChild; }

    // The tree

    /// Children draw by rising z-order, equals in the order of adding, negative ones before their
    /// parent. Null and a node that has a parent are refused. The short forms keep the child's own
    /// z-order and tag.
    virtual void addChild(Node* child, int localZOrder, int tag);
    void addChild(Node* child, int localZOrder);
    void addChild(Node* child);

    /// With `cleanup` the actions and timers of the removed subtree are dropped; without, they go
    /// on when it is added again. What is not a child is ignored.
    virtual void removeChild(Node* child, bool cleanup = true);
    void removeChildByTag(int tag, bool cleanup = true);
    virtual void removeAllChildren(bool cleanup = true);
    /// May destroy this node.
    void removeFromParent(bool cleanup = true);

    Node* getParent() const { return m_parent; }
    /// In drawing order after sortAllChildren(). Walk a copy when children may come or go meanwhile.
    const Children& getChildren() const { return m_children; }
    int getChildrenCount() const { return static_cast<int>(m_children.size()); }
    /// The first that matches, or null.
    Node* getChildByTag(int tag) const;
    Node* getChildByName(std::string_view name) const;

    /// Puts the node after the siblings of that z-order.
    void setLocalZOrder(int zOrder);
    int getLocalZOrder() const { return m_localZOrder; }
    void reorderChild(Node* child, int zOrder);
    /// Outranks the tree's order for this node's own drawing and touches.
    void setGlobalZOrder(float zOrder) { m_globalZOrder = zOrder; }
    float getGlobalZOrder() const { return m_globalZOrder; }
    /// Brings the child list into drawing order now; drawing does so by itself.
    void sortAllChildren();
    /// Sorts the child list by another rule, which from then on orders children of equal z-order.
    void sortChildren(const std::function<bool(Node*, Node*)>& before);

    /// False for null, for a component that has an owner and for a name that is taken.
    bool addComponent(Component* component);
    Component* getComponent(std::string_view name) const;

    // Life in the running scene. Overrides call the base, which passes the call to the children.

    bool isRunning() const { return m_running; }
    virtual void onEnter();
    /// After onEnter, as soon as no scene transition runs.
    virtual void onEnterTransitionDidFinish();
    virtual void onExit();
    /// The node has just got a parent; comes before onEnter.
    virtual void onAttachedToParent() {}
    /// Drops the actions and timers of the subtree.
    virtual void cleanup();

    // Drawing

    /// Draws the subtree if visible. A child added meanwhile waits for the next visit.
    virtual void visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags);
    /// Queues the node's own drawing; `transform` leads from node space to the world.
    virtual void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags);

    // Actions

    Action* runAction(Action* action);
    /// Stops the first action with this tag.
    void stopActionByTag(int tag);
    void stopAllActions();
    Action* getActionByTag(int tag) const;
    int getNumberOfRunningActions() const;

    // Timers, by the rules of Scheduler

    /// Has update() called every frame.
    void scheduleUpdate() { schedule(&Node::update); }
    void unscheduleUpdate() { unschedule(&Node::update); }

    template <std::derived_from<Ref> T>
    void schedule(void (T::*member)(float), float interval = 0) {
        getScheduler()->schedule(this, member, interval, !m_running);
    }
    template <std::derived_from<Ref> T>
    void unschedule(void (T::*member)(float)) {
        getScheduler()->unschedule(this, member);
    }
    template <std::derived_from<Ref> T>
    bool isScheduled(void (T::*member)(float)) const {
        return getScheduler()->isScheduled(this, member);
    }
    void unscheduleAllCallbacks();
    static Scheduler* getScheduler();

private:
    friend class EventDispatcher;

    void transformChanged() { m_transformValid = false; }
    void enterChild(Node& child);
    void finishChildTransition(Node& child);
    static void exitChild(Node& child);
    void tellComponents(void (Component::*hook)());

    Node* m_parent = nullptr;
    Children m_children;
    std::vector<RefPtr<Component>> m_components;
    /// Those registered with this node's place in the scene graph as their priority.
    std::vector<RefPtr<EventListener>> m_listeners;

    Vec2 m_position;
    Vec2 m_anchorPoint;
    Size m_contentSize;
    float m_scaleX = 1;
    float m_scaleY = 1;
    float m_rotation = 0;
    mutable Mat4 m_transform;

    std::string m_name;
    GLProgram* m_program = nullptr;
    std::uint64_t m_arrival = 0; ///< orders siblings of equal z-order
    int m_tag = kNoTag;
    int m_localZOrder = 0;
    float m_globalZOrder = 0;
    Color3B m_color{255, 255, 255};
    std::uint8_t m_opacity = 255;

    mutable bool m_transformValid = false;
    bool m_childrenSorted = true;
    bool m_ignoreAnchorForPosition = false;
    bool m_visible = true;
    bool m_overChild = false;
    bool m_running = false;
    bool m_exiting = false; ///< inside its onExit, which may remove it
    bool m_transitionFinished = false;
};

} // namespace mirel2d
