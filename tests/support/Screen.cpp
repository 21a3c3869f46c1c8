/*
 * Looks at the running scene from outside and tells what is on top and where a tap could land.
 * Nothing is remembered between calls: the nodes are searched afresh, so a result holds only until
 * the scene changes. The functions for controls, lists and crossings leave out what lies under a
 * modal popup, and keep to touchableWorld. Places are points of the world, ready for a tap.
 */
#include "tests/support/Screen.h"

#include "flow/cSceneManager.h"
#include "mirel2d/base/ClassName.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/input/TextField.h"
#include "mirel2d/scene/MenuItem.h"
#include "room/board/BoardLayerBase.h"
#include "room/board/StoneObject.h"
#include "tests/support/Stage.h"
#include "ui/popup/BaseZ4Popup.h"
#include "z4render/drawing/CCZ4ClippingLayer.h"
#include "z4render/node/CCZ4NodeTree.h"

using namespace mirel2d;

namespace {

std::string classOf(const Node& node) {
    // The typeid of a reference gives the object's actual class, not Node.
    return classNameOf(typeid(node));
}

/// What the screen's edges and the lists around the node leave of it.
Rect seenPartOf(const Node& node) {
    Rect seen = Stage::boundsOf(&node).intersection(touchableWorld());
    // Goes up to the root, so that a list inside another list is cut by both windows.
    for (const Node* around = node.getParent(); around; around = around->getParent()) {
        if (const auto* list = dynamic_cast<const CCZ4ClippingLayer*>(around))
            seen = seen.intersection(list->getWorldClippingRect());
    }
    return seen;
}

bool invitesTap(const Node* node) {
    const auto* button = dynamic_cast<const MenuItem*>(node);
    // A disabled button does not count, while a text field does without further question.
    return button ? button->isEnabled() : dynamic_cast<const TextField*>(node) != nullptr;
}

} // namespace

std::string sceneClass() {
    const cSceneBase* scene = GetSceneMgr()->getCurScene();
    return scene ? classOf(*scene) : "no scene";
}

std::vector<std::string> popupClasses() {
    std::vector<std::string> classes;
    for (const CCZ4Popup* popup : Stage::findAll<CCZ4Popup>())
        classes.push_back(classOf(*popup));
    return classes;
}

std::string screenName() {
    const BaseZ4Popup* popup = BaseZ4Popup::topmost();
    // A popup that lets touches through to the scene does not give the screen its name.
    return popup && isSceneCovered() ? classOf(*popup) + " " + popup->getMultiSceneName() : sceneClass();
}

bool isSceneCovered() {
    const cSceneBase* scene = GetSceneMgr()->getCurScene();
    // Without a scene there is nothing to touch, which counts as covered.
    return !scene || CCZ4Popup::isUnderModalPopup(scene->getRoot());
}

std::vector<Control> offeredControls() {
    std::vector<Control> controls;
    for (const Node* node : Stage::findAll<Node>()) {
        if (!invitesTap(node) || CCZ4Popup::isUnderModalPopup(node))
            continue;
        const Rect seen = seenPartOf(*node);
        if (seen.isEmpty())
            continue;
        const CCZ4UILayer* layer = ccz4GetCCZ4UILayerFromAncestor(node);
        const std::string command = layer ? layer->getCommand(node) : "";
        // Controls without a command go by their node's name. The layer's name in the key keeps
        // two "<btn>ok" of different layers apart.
        const std::string name = command.empty() ? node->getName() : command;
        // The middle of the visible part, not of the whole control: a button from 80 to 140 in a
        // list that ends at 100 is tapped at 90, where its own middle, 110, would miss.
        controls.push_back({name, layer ? name + " of " + layer->getMultiSceneName() : name, seen.center()});
    }
    return controls;
}

std::vector<Rect> offeredLists() {
    std::vector<Rect> windows;
    for (const CCZ4ClippingLayer* list : Stage::findAll<CCZ4ClippingLayer>()) {
        const Rect window = list->getWorldClippingRect().intersection(touchableWorld());
        if (!window.isEmpty() && !CCZ4Popup::isUnderModalPopup(list))
            windows.push_back(window);
    }
    return windows;
}

std::vector<Vec2> offeredCrossings() {
    const auto boards = Stage::findAll<BoardLayerBase>();
    // If there are several boards, the last one found counts; when that is covered, the others are
    // not tried.
    if (boards.empty() || CCZ4Popup::isUnderModalPopup(boards.back()))
        return {};
    const BoardLayerBase& board = *boards.back();
    const Rect world = touchableWorld();
    std::vector<Vec2> crossings;
    for (int x = 0; x < board.GetBoardLine(); ++x) {
        for (int y = 0; y < board.GetBoardLine(); ++y) {
            const Node* stone = board.GetStoneObject(x, y);
            // Whether a stone has been played there is not asked, so occupied crossings are
            // offered too. Those beyond the reachable world are left out, as on a board that is
            // partly off the screen.
            if (stone && world.contains(stone->convertToWorldSpace({0, 0})))
                crossings.push_back(stone->convertToWorldSpace({0, 0}));
        }
    }
    return crossings;
}

Rect touchableWorld() {
    constexpr float kMargin = 1;
    const Rect world = Director::getInstance()->getLogicalRect();
    // A world of 800 x 480 at (0, 0) leaves 798 x 478 at (1, 1), the margin being taken off both
    // sides.
    return {world.origin + Vec2{kMargin, kMargin},
            {world.size.width - 2 * kMargin, world.size.height - 2 * kMargin}};
}
