/*
 * Slides a node to a target and later back, remembering its original place in a component attached
 * to the node. `moveAway` stores that place and `moveBack` clears it when its slide ends; leaving
 * the scene ends either slide early. Both slides share one action tag, so at most one of them runs
 * on a node.
 */
#include "z4render/input/CCZ4KeyboardShift.h"

#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Ease.h"
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/scene/Node.h"
#include "mirel2d/view/GLView.h"

using namespace mirel2d;

namespace {

constexpr const char* kComponentName = "CCZ4KeyboardShift";

bool hasSoftKeyboard() {
    const GLView* view = Director::getInstance()->getGLView();
    return view && view->getSoftKeyboardHeight() > 0;
}

FiniteTimeAction* glide(Curve curve, const Vec2& target) {
    return Ease::create(curve, MoveTo::create(CCZ4KeyboardShift::kSeconds, target));
}

/// Other actions go on: a popup may be in the middle of opening or closing.
void replaceMove(Node& node, Action* move) {
    node.stopActionByTag(CCZ4KeyboardShift::kActionTag);
    move->setTag(CCZ4KeyboardShift::kActionTag);
    node.runAction(move);
}

} // namespace

CCZ4KeyboardShift::CCZ4KeyboardShift() {
    setName(kComponentName);
}

CCZ4KeyboardShift* CCZ4KeyboardShift::of(const Node& node) {
    return static_cast<CCZ4KeyboardShift*>(node.getComponent(kComponentName));
}

Vec2 CCZ4KeyboardShift::homeOf(const Node& node) {
    const CCZ4KeyboardShift* shift = of(node);
    // During a slide the node's position is a passing one, so the stored place wins.
    return shift && shift->m_home ? *shift->m_home : node.getPosition();
}

void CCZ4KeyboardShift::moveAway(Node& node, const Vec2& target) {
    if (!hasSoftKeyboard())
        return;
    if (!of(node))
        node.addComponent(makeRef<CCZ4KeyboardShift>());
    // A second move keeps the first home: a node from (0, 100) that stands at (0, 400) and is sent
    // to (0, 500) still returns to (0, 100).
    of(node)->m_home = homeOf(node);
    replaceMove(node, glide(Curve::SineOut, target));
}

void CCZ4KeyboardShift::moveBack(Node& node) {
    CCZ4KeyboardShift* shift = of(node);
    if (!shift || !shift->m_home)
        return;
    // The home is cleared at the very end. A `moveAway` in mid-return stops this sequence, the
    // clearing included, and so finds the true home.
    replaceMove(node, Sequence::create({glide(Curve::SineIn, *shift->m_home),
                                        CallFunc::create([shift] { shift->m_home.reset(); })}));
}

float CCZ4KeyboardShift::keyboardTop(float pixels) {
    // The world is centred on the screen, so what holds from the top holds from the bottom too.
    const Director* director = Director::getInstance();
    // Device pixels count from the top, hence the subtraction. With one pixel to a unit and a
    // height of 640, 200 pixels convert to 440 and give 200.
    return director->getWinSize().height - director->deviceScreenToGL({0, pixels}).y;
}

void CCZ4KeyboardShift::onExit() {
    if (const std::optional<Vec2> home = std::exchange(m_home, {})) {
        // A slide left in place could go on after the node enters a scene again and pull it from
        // home.
        getOwner()->stopActionByTag(kActionTag);
        getOwner()->setPosition(*home);
    }
}
