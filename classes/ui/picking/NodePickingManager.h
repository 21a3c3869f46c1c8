#pragma once

#include "cSingleton.h"
#include "mirel2d/scene/Node.h"

#include <functional>
#include <unordered_map>

/// The wanted kind of node. Each also finds the kinds before it, when none of its own is under the point.
enum class FIND_PICKING_CHECK_TYPE : std::int32_t { Sprite, Button, Label };

/// A developer's tool for a shell with a mouse: picks a node of the running scene, lets it be dragged, and puts it
/// back. Mouse positions are pixels of the screen. It holds no node, and forgets one that leaves the scene.
class NodePickingManager : public cSingleton<NodePickingManager> {
public:
    using Node = mirel2d::Node;
    using Vec2 = mirel2d::Vec2;
    using NodeCallback = std::function<void(Node*)>;
    /// With a coordinate of this value a node is picked and not dragged.
    static constexpr float kNoDrag = -1;

    std::function<bool(Node*)> m_filter; ///< True drops a candidate.
    bool m_filterEnabled = true;
    bool m_dragMoveEnabled = false;
    NodeCallback m_onPicked;  ///< A search has picked the node.
    NodeCallback m_onSet;     ///< The node is picked, in whatever way.
    NodeCallback m_onChanged; ///< The node is picked or has moved.
    std::function<std::string(Node*)> m_nodeInfo;

    /// Picks the topmost node of the wanted kind under the point; false when there is none.
    bool FindPickingNodeStart(float x, float y, FIND_PICKING_CHECK_TYPE type);
    /// The node shakes, unless it is busy or the director is paused.
    void SetPickingNode(Node* node, Vec2 worldPoint);
    Node* GetPickingNode() const { return m_pickingNode; }
    void SwitchVisiblePickingNode(Node* node) const;

    bool OnMouseRButtonDown(float x, float y);
    void OnMouseMove(float x, float y);
    void OnMouseLButtonUp() { m_dragging = false; }
    void OnMouseRButtonUp() { m_dragging = false; }

    void SetPickingNodePosition(Node* node, Vec2 position, bool reverting) const;
    /// Puts every node back to where it was first picked.
    void RevertPickingNodePosition();
    Vec2 GetDistanceToOriginPosition(Node* node) const;

    std::string GetCustomNodeInfo(Node* node) const { return m_nodeInfo ? m_nodeInfo(node) : std::string(); }
    void OnCustomEventOnExit(Node* node);

private:
    void FindPickingNodeProcess(const Node& parent, Vec2 point, FIND_PICKING_CHECK_TYPE type,
                                std::vector<Node*>& found) const;
    bool SetPickingNodeOriginOffsetToMouse(const Node* node, Vec2 worldPoint);

    Node* m_pickingNode = nullptr;
    std::unordered_map<Node*, Vec2> m_origins;
    bool m_dragging = false;
    Vec2 m_dragOffset;
    Vec2 m_lastMouse;
};
