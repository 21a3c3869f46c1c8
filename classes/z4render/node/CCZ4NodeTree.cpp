/*
 * Answers questions by climbing from a node to its parents, and sets touch switches by descending
 * through its children. The climbs recurse until they reach a null parent, which also covers a
 * null argument. The touch switches share forEachIn, which picks its targets by dynamic type, so
 * subclasses are reached too.
 */
#include "z4render/node/CCZ4NodeTree.h"

#include "mirel2d/scene/Menu.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/menu/CCZ4Menu.h"

using namespace mirel2d;

namespace {

/// Calls `act` for every T among the node and its descendants.
template <class T, class Act>
void forEachIn(Node* node, const Act& act) {
    if (!node)
        return;
    if (auto* match = dynamic_cast<T*>(node))
        act(*match);
    // A copy: a button that loses its touch tells its owner, who may change the tree.
    for (const Node::Children children = node->getChildren(); Node * child : children)
        forEachIn<T>(child, act);
}

} // namespace

bool ccz4GetIsVisibleFromAncestor(const Node* node) {
    return node && node->isVisibleInTree();
}

float ccz4GetScaleXFromAncestor(const Node* node) {
    // Above the root the factor is 1: a node scaled 2 under a root scaled 0.5 gives 2 * 0.5 * 1 =
    // 1.
    return node ? node->getScaleX() * ccz4GetScaleXFromAncestor(node->getParent()) : 1;
}

float ccz4GetScaleYFromAncestor(const Node* node) {
    return node ? node->getScaleY() * ccz4GetScaleYFromAncestor(node->getParent()) : 1;
}

CCZ4UILayer* ccz4GetCCZ4UILayerFromAncestor(const Node* node) {
    if (!node)
        return nullptr;
    // The search starts at the parent, so a UI layer passed in is not its own answer.
    auto* layer = dynamic_cast<CCZ4UILayer*>(node->getParent());
    return layer ? layer : ccz4GetCCZ4UILayerFromAncestor(node->getParent());
}

void ccz4RecursiveSetIsTouchEnabled(Node* node, bool enabled) {
    forEachIn<Layer>(node, [enabled](Layer& layer) { layer.setTouchEnabled(enabled); });
}

void ccz4RecursiveSetCCZ4MenuTouchIgnore(Node* node, bool ignore) {
    forEachIn<CCZ4Menu>(node, [ignore](CCZ4Menu& menu) { menu.setIsTouchIgnore(ignore); });
}

void ccz4RecursiveSwallowsTouches(Node* node, bool swallows) {
    forEachIn<Layer>(node, [swallows](Layer& layer) {
        layer.setSwallowsTouches(swallows);
        // A menu that already has a listener gets the mode set on that listener as well.
        if (dynamic_cast<Menu*>(&layer) && layer.getTouchListener())
            layer.getTouchListener()->setSwallowMode(swallows ? SwallowMode::Swallow : SwallowMode::Share);
    });
}

void ccz4RecursiveGetChildrenCount(const Node* node, int* count) {
    if (!node || !count)
        return;
    for (const Node* child : node->getChildren()) {
        if (child->isVisible())
            ++*count;
        // Descends below hidden children too: a visible node under a hidden one still adds 1.
        ccz4RecursiveGetChildrenCount(child, count);
    }
}
