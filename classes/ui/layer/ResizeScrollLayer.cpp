/*
 * Fits a framed list to the height of its items, and lets it scroll once the maximum is reached.
 * The items go straight to the scroll layer; resizeWithScroll then has to be called to work out
 * the height. It passes that to resizeLayer, which stretches the frame, sets m_uiRect and has
 * arrangeControls move the controls. Only the height changes, and it is reckoned from the design
 * each time, so a list can shrink again as well.
 */
#include "ui/layer/ResizeScrollLayer.h"

#include "mirel2d/base/Director.h"
#include "z4/anim/XTrackData.h"
#include "z4render/scroll/CCZ4ScrollBar.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <algorithm>
#include <cmath>

using namespace mirel2d;

namespace {

constexpr const char* kBody = "<scroll>body";
constexpr const char* kChildBody = "<_scroll>body";
constexpr const char* kFrame = "<scene>resize";
/// What the scroll bar leaves free at both ends, where the frame's corners are round.
constexpr float kCornerLength = 5;

} // namespace

ResizeScrollLayer* ResizeScrollLayer::simpleUI(const char* file, const char* multiScene) {
    return makeInitialized<ResizeScrollLayer>(&ResizeScrollLayer::initWithMultiSceneOfFile, file, multiScene);
}

bool ResizeScrollLayer::initWithMultiSceneOfFile(const char* file, const char* multiScene) {
    if (!CCZ4UILayer::initWithMultiSceneOfFile(file, multiScene))
        return false;
    prepareVariableControl();
    return true;
}

void ResizeScrollLayer::prepareVariableControl() {
    if (!m_uiNode)
        return;
    m_designFrame = m_uiRect;
    // The name of a list that is a child control is tried only when there is no top-level one.
    const char* bodyName = hasControl(kBody) ? kBody : kChildBody;
    m_bodyProperty = getControlProperty(bodyName);
    m_body = getControlAs<CCZ4ScrollLayer>(bodyName);
    // The early returns leave m_body or m_resizeSprite null, and the methods below test these
    // before they do their work.
    if (!m_body)
        return;
    m_resizeProperty = getControlProperty(kFrame);
    m_resizeSprite = getControlAs<CCZ4Sprite>(kFrame);
    if (!m_resizeSprite)
        return;
    const Size window = Director::getInstance()->getWinSize();
    setMaxLayerSize({window.width / 2, window.height});
}

// The list

int ResizeScrollLayer::addItem(Node* item) {
    return m_body ? m_body->addItem(item) : -1;
}

void ResizeScrollLayer::RemoveAllItem() {
    if (m_body)
        m_body->removeAllItems();
}

void ResizeScrollLayer::lockUpdateItem() {
    if (m_body)
        m_body->lockUpdateItem();
}

void ResizeScrollLayer::unlockUpdateItem() {
    if (m_body)
        m_body->unlockUpdateItem();
}

// The size

Size ResizeScrollLayer::GetBodySize() const {
    // The height is that of the container with all its items, not of the window that shows them.
    return m_body ? Size{m_designFrame.size.width, m_body->getContainer()->getContentSize().height} : Size();
}

void ResizeScrollLayer::setMaxLayerSize(const Size& size) {
    // Neither side may fall below the design, because std::clamp in resizeLayer needs an upper
    // bound that is not under the lower one.
    m_maxSize = {std::max(m_designFrame.size.width, size.width), std::max(m_designFrame.size.height, size.height)};
}

void ResizeScrollLayer::resizeWithScroll() {
    if (!m_body)
        return;
    // What the layer needs above and below the list, taken from the drawing.
    const float frame = m_designFrame.size.height - m_bodyProperty->rect.size.height;
    float length = GetBodySize().height;
    if (const float room = m_maxSize.height - frame; length > room) {
        const float item = length / static_cast<float>(m_body->getItemCount());
        // Cuts the list to whole items, with the average as the item height. Ten items of 50 need
        // 500; if the room is 340, six fit and the length becomes 300. At least one item is kept,
        // even if it is higher than the room.
        length = std::max(std::floor(room / item), 1.0f) * item;
    }
    resizeLayer({m_designFrame.size.width, frame + length});
    // The bar stays in a list that scrolls, where no item that is cut in half tells of the others.
    m_body->getScrollBar()->setFade(m_body->getIsScrollLock());
    // Read only after resizeLayer, which can change the clipping window. A window from 0 to 300
    // gives the bar 5 to 295.
    const Rect window = m_body->getClippingRect();
    m_body->getScrollBar()->setScrollRect(Rect::fromEdges(window.minX(), window.minY() + kCornerLength,
                                                          window.maxX(), window.maxY() - kCornerLength));
}

void ResizeScrollLayer::resizeLayer(const Size& size) {
    if (!m_resizeSprite)
        return;
    const float height = std::clamp(size.height, m_designFrame.size.height, m_maxSize.height);
    const float growth = height - m_designFrame.size.height;
    const Vec2 shift = stretchFrame(growth);
    // Half the growth goes below the drawn origin, so without a shift the centre stays put: a
    // growth of 60 lowers the bottom by 30 and raises the top by 30.
    m_uiRect = {m_designFrame.origin - Vec2{0, growth / 2} + shift, Size{m_designFrame.size.width, height}};
    arrangeControls(shift);
    adjustUINodeAgain(true);
}

Vec2 ResizeScrollLayer::stretchFrame(float growth) {
    const ControlProperty& drawn = *m_resizeProperty;
    if (drawn.rect.isEmpty())
        return {};
    // Based on the drawn scale and not the present one, or each resize would multiply the last. A
    // frame drawn 300 high that grows by 60 gets 1.2 times its drawn scale.
    m_resizeSprite->setNativeScale({drawn.scale.x, drawn.scale.y * (1 + growth / drawn.rect.size.height)});
    // Cleared before the art is measured, so that no offset from an earlier resize enters the
    // bound.
    m_resizeSprite->setNativeOffset({0, 0});
    Rect bound =
        m_resizeSprite->getBoundingRect(m_resizeSprite->getDrawingType(), m_resizeSprite->getDrawingNo(), 0, true);
    // The bound is relative to the sprite; adding the scene's position brings it into the space of
    // drawn.center, from which the shift is taken.
    if (const XTrackData* track = drawn.track(); track && track->scene)
        bound.origin += track->scene->position;
    m_resizeSprite->aniMakeContentToCenter();
    return bound.center() - drawn.center;
}

void ResizeScrollLayer::arrangeControls(const Vec2& /*offset*/) {
    if (!m_resizeSprite)
        return;
    const float growth = m_uiRect.size.height - m_designFrame.size.height;
    for (Node* control : m_controlNodes) {
        const ControlProperty* property = getControlProperty(control);
        if (!property || property->parent)
            continue;
        const Rect& drawn = property->rect;
        // The upper edge stays and the lower one drops: 10 to 250 with a growth of 60 becomes -50
        // to 250. The list takes this whole area, while another control only moves to its centre,
        // 30 lower.
        const Rect grown{drawn.minX(), drawn.minY() - growth, drawn.size.width, drawn.size.height + growth};
        if (control == m_body)
            m_body->updateClippingRectEx({{m_body->getClippingRect().minX(), grown.minY()}, grown.size},
                                         eScrollLayerScrollPos::TopOrLeft);
        else
            control->setPosition(grown.center());
    }
}
