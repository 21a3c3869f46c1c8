/*
 * Answers questions about the geometry, drawing order and identity of scene nodes, and keeps no
 * state between calls. A hit test brings the world point into the node's own space; drawing order
 * comes from comparing two paths that start at the root. The text for a node joins its class, its
 * role in a button and a detail taken from the UI layer around it. Both that detail and the
 * highlight rectangle let a menu be represented by its first button.
 */
#include "ui/picking/NodeInspection.h"

#include "TextFormat.h"
#include "mirel2d/base/ClassName.h"
#include "mirel2d/scene/Menu.h"
#include "mirel2d/scene/RenderTexture.h"
#include "mirel2d/scene/Sprite.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"
#include "z4render/node/CCZ4NodeTree.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <algorithm>

using namespace mirel2d;

namespace NodeInspection {
namespace {

constexpr Size kSizeOfAPoint{50, 50};

std::vector<const Node*> pathFromRoot(const Node* node) {
    std::vector<const Node*> path;
    for (; node; node = node->getParent())
        path.insert(path.begin(), node);
    return path;
}

// The result is an empty string rather than null when there is no role, because GetNodeName joins
// it to a std::string without a check.
const char* roleInButton(const Node* node) {
    const auto* button = dynamic_cast<const MenuItemSprite*>(node->getParent());
    if (!button || !dynamic_cast<const CCZ4Sprite*>(node))
        return "";
    return node == button->getNormalImage()     ? "[NormalImage]"
           : node == button->getSelectedImage() ? "[SelectImage]"
           : node == button->getDisabledImage() ? "[DisableImage]"
                                                : "";
}

std::string tracksOf(const CCZ4Sprite& sprite) {
    // If the call leaves both at -1, the loop runs from 0 to -1 and the text stays empty. A scope
    // of 2 to 4 gives "2, 3, 4".
    int first = -1, last = -1;
    sprite.getMultiSceneDrawingTrackScope(&first, &last);
    std::string tracks;
    for (int track = std::max(first, 0); track <= last; ++track)
        tracks += std::to_string(track) + (track < last ? ", " : "");
    return tracks;
}

std::string shownItemOf(const CCZ4Sprite& sprite) {
    switch (sprite.getDrawingType()) {
    case CCZ4Sprite::DrawingType::MultiScene:
        return sprite.getMultiSceneName(sprite.getDrawingNo());
    case CCZ4Sprite::DrawingType::Scene:
        return sprite.getSceneName(sprite.getDrawingNo());
    default:
        return {};
    }
}

// Outside a UI layer only a sprite has a detail, the name of what it draws. The layer itself gives
// its multi-scene; a node inside it gives its command, or its tracks if it is a sprite without
// one.
std::string detailOf(Node* node) {
    const CCZ4UILayer* layer = GetUiLayerFromParent(node);
    const auto* sprite = dynamic_cast<const CCZ4Sprite*>(node);
    if (!layer)
        return sprite ? shownItemOf(*sprite) : "";
    if (layer == node)
        return layer->getMultiSceneName();
    const Node* button = GetFirstMenuItemFromMenu(node);
    const std::string command = layer->getCommandString(button ? button : node);
    return command.empty() && sprite ? tracksOf(*sprite) : command;
}

} // namespace

bool IsSelect(const Node* node, Vec2 worldPoint) {
    if (!node)
        return false;
    Rect rect({}, node->getContentSize());
    if (const auto* sprite = dynamic_cast<const CCZ4Sprite*>(node); sprite && rect.size == Size())
        sprite->aniGetBoundingRect(&rect, true);
    else if (rect.size == Size())
        rect.size = kSizeOfAPoint;
    return !rect.isEmpty() && rect.contains(node->convertToNodeSpace(worldPoint));
}

bool CompareZOrder(const Node* current, const Node* candidate) {
    if (!current || !candidate)
        return false;
    const auto lowerPath = pathFromRoot(current), upperPath = pathFromRoot(candidate);
    const auto [lower, upper] = std::ranges::mismatch(lowerPath, upperPath);
    // One path has ended, so one node is an ancestor of the other or both are the same. The answer
    // is true when `current` is the ancestor, and also for a node compared with itself.
    if (lower == lowerPath.end() || upper == upperPath.end())
        return lower == lowerPath.end();
    // The nodes compared here are the first ones that differ, normally siblings. Z order decides,
    // then the place among the children: (0, 3) is below (1, 0), and (0, 1) is below (0, 2).
    const auto rank = [](const Node* node) {
        return std::pair(node->getLocalZOrder(), GetChildIndex(node->getParent(), node));
    };
    return rank(*lower) < rank(*upper);
}

bool InsidePolygon(std::span<const Vec2> corners, Vec2 point) {
    bool inside = false;
    for (std::size_t index = 0; index < corners.size(); ++index) {
        const Vec2 from = corners[index], to = corners[(index + 1) % corners.size()];
        // The first test skips level edges, so the division cannot be by zero, and counts a corner
        // shared by two edges once. In a square from 0, 0 to 10, 10 the point 5, 5 is left of the
        // edge at x = 10 but not of the one at x = 0: one flip, so it is inside.
        if ((from.y > point.y) != (to.y > point.y) &&
            point.x < from.x + (to.x - from.x) * (point.y - from.y) / (to.y - from.y))
            inside = !inside;
    }
    return inside;
}

int GetChildIndex(const Node* parent, const Node* child) {
    if (!parent)
        return -1;
    const Node::Children& children = parent->getChildren();
    const auto found = std::ranges::find_if(children, [&](const Node* each) { return each == child; });
    return found == children.end() ? -1 : static_cast<int>(found - children.begin());
}

CCZ4UILayer* GetUiLayerFromParent(Node* node) {
    auto* layer = dynamic_cast<CCZ4UILayer*>(node);
    return layer ? layer : ccz4GetCCZ4UILayerFromAncestor(node);
}

CCZ4MenuItemSprite* GetFirstMenuItemFromMenu(const Node* node) {
    if (!dynamic_cast<const Menu*>(node))
        return nullptr;
    for (Node* child : node->getChildren()) {
        if (auto* button = dynamic_cast<CCZ4MenuItemSprite*>(child))
            return button;
    }
    return nullptr;
}

std::optional<Rect> GetPickingNodeBgRect(const Node* node) {
    // A menu without a button turns the node into null here; the tests below let null through and
    // the result is nullopt.
    if (dynamic_cast<const Menu*>(node))
        node = GetFirstMenuItemFromMenu(node);
    if (node && !node->getContentSize().isEmpty())
        return Rect({}, node->getContentSize());
    if (const auto* picture = dynamic_cast<const RenderTexture*>(node); picture && picture->getSprite())
        return picture->getSprite()->getBoundingBox();
    const auto* sprite = dynamic_cast<const CCZ4Sprite*>(node);
    if (!sprite)
        return std::nullopt;
    const bool composed = sprite->getDrawingType() == CCZ4Sprite::DrawingType::MultiScene;
    // A multi-scene's "<bound>" rectangle takes precedence. When it is empty, or the sprite draws
    // something else, the bounding rectangle of the art is used, and nullopt is returned if that
    // fails too.
    Rect rect = composed ? sprite->getScriptRect(sprite->getDrawingNo(), "<bound>") : Rect();
    return !rect.isEmpty() || sprite->aniGetBoundingRect(&rect, true) ? std::optional(rect) : std::nullopt;
}

std::string GetNodeName(Node* node) {
    if (!node)
        return {};
    const std::string detail = detailOf(node);
    return classNameOf(typeid(*node)) + roleInButton(node) + (detail.empty() ? "" : " : " + detail) +
           formatText(" (%p)", static_cast<const void*>(node));
}

} // namespace NodeInspection
