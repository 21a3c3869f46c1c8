#pragma once

#include "mirel2d/base/Geometry.h"

#include <optional>
#include <span>
#include <string>

namespace mirel2d {
class CCZ4MenuItemSprite;
class Node;
} // namespace mirel2d
class CCZ4UILayer;

/// What the node picker asks of a node. Null is allowed everywhere.
namespace NodeInspection {

/// Whether the point lies on the node. A sprite without a size is as large as its art, any other node 50 x 50.
bool IsSelect(const mirel2d::Node* node, mirel2d::Vec2 worldPoint);
/// Whether `candidate` is drawn above `current`; a descendant is above its ancestor.
bool CompareZOrder(const mirel2d::Node* current, const mirel2d::Node* candidate);
/// By the even-odd rule.
bool InsidePolygon(std::span<const mirel2d::Vec2> corners, mirel2d::Vec2 point);
/// -1 when it is no child of that parent.
int GetChildIndex(const mirel2d::Node* parent, const mirel2d::Node* child);

/// The node itself, or the nearest UI layer above it.
CCZ4UILayer* GetUiLayerFromParent(mirel2d::Node* node);
mirel2d::CCZ4MenuItemSprite* GetFirstMenuItemFromMenu(const mirel2d::Node* node);
/// What a highlight would cover, in the node's space; for a menu, in that of its first button.
std::optional<mirel2d::Rect> GetPickingNodeBgRect(const mirel2d::Node* node);
/// One line: class, what it is in its UI, and address.
std::string GetNodeName(mirel2d::Node* node);

} // namespace NodeInspection
