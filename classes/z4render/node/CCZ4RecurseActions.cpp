/*
 * Applies one change to a whole subtree, and builds timed fades and tints on that. Both public
 * setters hand a small function to the same recursive walk, which decides which nodes it is called
 * for. The actions keep only their target value and flags; the base classes supply the timing and
 * the value for the current progress, and each update walks the tree again, so children added
 * meanwhile are reached too.
 */
#include "z4render/node/CCZ4RecurseActions.h"

#include "mirel2d/scene/Menu.h"

using namespace mirel2d;

namespace {

// `skipNode` spares this one node, not what is below it: the walk still goes down to its children.
template <class Change>
void changeTree(Node& node, bool skipNode, bool skipMenuChildren, const Change& change) {
    if (!skipNode)
        change(node);
    if (node.getChildren().empty())
        return;
    // Worked out afresh at each level, so only direct children of a menu are spared; their own
    // children are changed again.
    const bool skipChildren = skipMenuChildren && dynamic_cast<Menu*>(&node);
    for (Node* child : node.getChildren())
        changeTree(*child, skipChildren, skipMenuChildren, change);
}

template <class Change>
void changeTree(Node* root, bool skipMenuChildren, const Change& change) {
    // The walk may start at a menu item, so the root's parent decides whether the root itself is
    // spared.
    if (root)
        changeTree(*root, skipMenuChildren && dynamic_cast<Menu*>(root->getParent()), skipMenuChildren, change);
}

// The product is formed as an int and cannot overflow. 255 leaves the other value as it is, and
// the division rounds down: 128 and 128 give 64.
std::uint8_t times(std::uint8_t a, std::uint8_t b) {
    return static_cast<std::uint8_t>(a * b / 255);
}

} // namespace

void ccz4RecursiveSetOpacity(Node* node, std::uint8_t opacity, bool relative, bool skipMenuChildren) {
    // A relative call reads the opacity that the last one wrote: with 128, a node at 200 goes to
    // 100, then to 50.
    changeTree(node, skipMenuChildren,
               [&](Node& each) { each.setOpacity(relative ? times(opacity, each.getOpacity()) : opacity); });
}

void ccz4RecursiveSetColor(Node* node, const Color3B& color, bool relative, bool skipMenuChildren) {
    changeTree(node, skipMenuChildren, [color, relative](Node& each) {
        const Color3B own = each.getColor();
        each.setColor(relative ? Color3B{times(color.r, own.r), times(color.g, own.g), times(color.b, own.b)}
                               : color);
    });
}

CCZ4RecurseFadeTo* CCZ4RecurseFadeTo::actionWithDuration(float duration, std::uint8_t opacity, bool relative,
                                                         bool skipMenuChildren) {
    return makeInitialized<CCZ4RecurseFadeTo>(&CCZ4RecurseFadeTo::initWithDuration, duration, opacity, relative,
                                              skipMenuChildren);
}

CCZ4RecurseFadeTo* CCZ4RecurseFadeTo::create(float duration, std::uint8_t opacity, bool relative) {
    return actionWithDuration(duration, opacity, relative, true);
}

bool CCZ4RecurseFadeTo::initWithDuration(float duration, std::uint8_t opacity, bool relative,
                                         bool skipMenuChildren) {
    // Only the duration goes to the base class, so the target value has to be stored here.
    m_toOpacity = opacity;
    m_relative = relative;
    m_skipMenuChildren = skipMenuChildren;
    return FadeTo::initWithDuration(duration);
}

void CCZ4RecurseFadeTo::update(float progress) {
    ccz4RecursiveSetOpacity(m_target, opacityAt(progress), m_relative, m_skipMenuChildren);
}

CCZ4RecurseTintTo* CCZ4RecurseTintTo::create(float duration, std::uint8_t r, std::uint8_t g, std::uint8_t b,
                                             bool relative) {
    return makeInitialized<CCZ4RecurseTintTo>(&CCZ4RecurseTintTo::initWithDuration, duration, r, g, b, relative);
}

CCZ4RecurseTintTo* CCZ4RecurseTintTo::actionWithDuration(float duration, std::uint8_t r, std::uint8_t g,
                                                         std::uint8_t b, bool relative) {
    return create(duration, r, g, b, relative);
}

bool CCZ4RecurseTintTo::initWithDuration(float duration, std::uint8_t r, std::uint8_t g, std::uint8_t b,
                                         bool relative) {
    m_toColor = {r, g, b};
    m_relative = relative;
    return TintTo::initWithDuration(duration);
}

void CCZ4RecurseTintTo::update(float progress) {
    // The value comes from the base class's interpolation; the node's own colour enters only when
    // the tint is relative.
    ccz4RecursiveSetColor(m_target, colorAt(progress), m_relative, true);
}
