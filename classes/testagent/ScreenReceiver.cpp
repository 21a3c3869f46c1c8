/*
 * Walks the running scene's node tree and turns each recognised, uncovered control into one JSON
 * text in a result builder. describeScreen first checks that the scene manager and the director
 * agree on the scene, then listVisible goes down the tree, parents before children, and hands what
 * it recognises to listThing. A board is spread into its points by listCrossings.
 */
#include "testagent/ScreenReceiver.h"

#include "TextFormat.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/input/TextField.h"
#include "mirel2d/scene/MenuItem.h"
#include "mirel2d/scene/Scene.h"
#include "room/board/BoardLayerBase.h"
#include "room/board/StoneObject.h"
#include "testagent/YrbUIObject.h"
#include "ui/popup/BaseZ4Popup.h"
#include "z4render/label/CCZ4Font.h"
#include "z4render/node/CCZ4NodeTree.h"

using namespace mirel2d;

namespace {

void listThing(YrbResultBuilder& screen, const char* kind, const std::string& name, const Node* node) {
    if (CCZ4Popup::isUnderModalPopup(node))
        return;
    YrbJsonObject thing;
    thing.add("kind", kind).add("name", name).add("rect", YrbUIObject::getObjectRect(node));
    screen.add(thing.getJsonString());
}

void listCrossings(YrbResultBuilder& screen, const BoardLayerBase& board) {
    for (int x = 0; x < board.GetBoardLine(); ++x) {
        for (int y = 0; y < board.GetBoardLine(); ++y) {
            // A point without an object is skipped. GetBoardLine bounds both axes, so a value of
            // 19 means 361 lookups.
            if (const StoneObject* point = board.GetStoneObject(x, y))
                listThing(screen, point->GetColour() == STONE_EMPTY ? "crossing" : "stone",
                          formatText("%d,%d", x, y), point);
        }
    }
}

std::string nameInArt(const Node* control) {
    const CCZ4UILayer* layer = ccz4GetCCZ4UILayerFromAncestor(control);
    // The layer's command comes first; a control outside such a layer, or without a command in it,
    // goes by its node name.
    const std::string command = layer ? layer->getCommand(control) : "";
    return command.empty() ? control->getName() : command;
}

void listVisible(YrbResultBuilder& screen, const Node* node) {
    // A question is there once it can be answered.
    const auto* popup = dynamic_cast<const BaseZ4Popup*>(node);
    // Returning here drops the whole subtree, so a child of a hidden node needs no check of its
    // parents.
    if (!node->isVisible() || (popup && popup->isLockedForNow()))
        return;
    // A disabled button fails this test, but its children are still walked, so its caption can
    // appear as a label.
    if (const auto* button = dynamic_cast<const MenuItem*>(node); button && button->isEnabled())
        listThing(screen, "button", nameInArt(node), node);
    else if (const auto* field = dynamic_cast<const TextField*>(node))
        listThing(screen, field->isAttachedWithIME() ? "typing" : "field", nameInArt(node), node);
    else if (const auto* label = dynamic_cast<const CCZ4Font*>(node))
        listThing(screen, "label", label->getText(), node);
    else if (const auto* board = dynamic_cast<const BoardLayerBase*>(node))
        listCrossings(screen, *board);
    for (const Node* child : node->getChildren())
        listVisible(screen, child);
}

} // namespace

YrbResult::Handle describeScreen(const std::string&) {
    const cSceneBase* scene = GetSceneMgr()->getCurScene();
    const Scene* running = Director::getInstance()->getRunningScene();
    // While the two scenes do not belong together, a false result with an empty message and list
    // is given instead of a half-changed tree.
    if (!scene || !running || scene->getParent() != running)
        return YrbResultBuilder::buildFalseResult();
    YrbResultBuilder screen(true, YrbUIObject::demangleClass(typeid(*scene).name()));
    listVisible(screen, running);
    return screen.build();
}
