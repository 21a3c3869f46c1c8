#pragma once

// Questions about a node's ancestors, and switches that reach a node and all below it. A null node is allowed.

namespace mirel2d {
class Node;
}
class CCZ4UILayer;

/// Whether the node and all its ancestors are visible.
bool ccz4GetIsVisibleFromAncestor(const mirel2d::Node* node);
/// The product of the scales of the node and its ancestors.
float ccz4GetScaleXFromAncestor(const mirel2d::Node* node);
float ccz4GetScaleYFromAncestor(const mirel2d::Node* node);
/// The nearest UI layer above the node, or null.
CCZ4UILayer* ccz4GetCCZ4UILayerFromAncestor(const mirel2d::Node* node);

/// Switches touch on or off for every layer, menus included.
void ccz4RecursiveSetIsTouchEnabled(mirel2d::Node* node, bool enabled);
void ccz4RecursiveSetCCZ4MenuTouchIgnore(mirel2d::Node* node, bool ignore);
/// With false, layers and menus let the touches they claim go on to lower listeners, as the rows of a list must.
void ccz4RecursiveSwallowsTouches(mirel2d::Node* node, bool swallows);
/// Adds the number of descendants that are themselves visible to `*count`.
void ccz4RecursiveGetChildrenCount(const mirel2d::Node* node, int* count);

// Touches arrive in the order of the scene graph, so there are no priorities to hand down: these do nothing.
inline void ccz4RecursiveSetTouchPriority(mirel2d::Node*, int) {}
inline void ccz4RecursiveChangeTouchPriority(mirel2d::Node*, int) {}
inline void ccz4RecursiveSetCCZ4MenuTouchPriority(mirel2d::Node*, int) {}
inline void _recursiveCall_onChangedTouchPriority(mirel2d::Node*, int) {}
