/*
 * Remembers how nodes were designed and lays them out again when the screen has changed. A static
 * create method attaches a component and records the node's state, which must happen before the
 * node is changed. `ResetApply` only marks components as out of date through a notification; the
 * work is done by `RestoreLayout`, called from outside or by `onEnter` for a component still
 * marked. The anchor and layout components put the recorded state back and then call cLayout
 * again, which finds the component in place and so leaves the record alone.
 */
#include "ui/layout/cLayoutComponents.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/base/NotificationCenter.h"
#include "mirel2d/scene/LayerColor.h"
#include "ui/layout/cLayoutRestoreManager.h"
#include "ui/widgets/CCZ4ScrollLayerEx.h"
#include "ui/widgets/cImgNumber.h"
#include "z4render/popup/CCZ4Popup.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

namespace {

template <class T>
T* componentOf(const Node* node) {
    // The lookup goes by name and the cast then checks the class, so a component of another class
    // under that name counts as none.
    return node ? dynamic_cast<T*>(node->getComponent(T::COMPONENT_NAME)) : nullptr;
}

/// The node's new component; null when it has one of that kind already.
template <class T>
T* attach(Node* node) {
    // Callers fill in the record only when they get a component, so the first recorded design is
    // never overwritten by a later, already shifted one.
    if (!node || componentOf<T>(node))
        return nullptr;
    T* component = T::create();
    return node->addComponent(component) ? component : nullptr;
}

/// Null for any other node, and for a list that is not set up.
CCZ4ScrollLayerEx* asList(Node& node) {
    auto* list = dynamic_cast<CCZ4ScrollLayerEx*>(&node);
    return list && list->getContainer() ? list : nullptr;
}

} // namespace

// The base

cLayoutComponenttInterface::cLayoutComponenttInterface(const char* name, int order) : m_order(order) {
    // Each component listens from construction on, whether or not it has an owner yet; the
    // destructor has to end this, so that no notification reaches a destroyed object.
    NotificationCenter::getInstance()->addObserver(this, &cLayoutComponenttInterface::resetApplyObserver,
                                                   OBSERVER_NAME);
    setName(name);
    // The manager learns of a kind of component by its name and pass when one is constructed.
    cLayoutRestoreManager::sharedClass()->addRestoreComponentName(name, order);
}

cLayoutComponenttInterface::~cLayoutComponenttInterface() {
    NotificationCenter::getInstance()->removeObserver(this, OBSERVER_NAME);
}

void cLayoutComponenttInterface::ResetApply() {
    NotificationCenter::getInstance()->postNotification(OBSERVER_NAME);
}

void cLayoutComponenttInterface::onEnter() {
    Component::onEnter();
    if (!m_applied)
        RestoreLayout();
}

void cLayoutComponenttInterface::RestoreLayout() {
    // Set before the work, so that an `onEnter` during `restoreUI` does not start it a second
    // time.
    m_applied = true;
    restoreUI();
}

// Anchors

cLayoutVerticalComponent* cLayoutVerticalComponent::create() {
    return makeInitialized<cLayoutVerticalComponent>(&Component::init);
}

void cLayoutVerticalComponent::createLayoutVerticalComponent(Node* node, cLayout::eVerticalAnchor anchor) {
    if (auto* component = attach<cLayoutVerticalComponent>(node)) {
        component->m_position = node->getPosition();
        component->m_anchor = anchor;
    }
}

void cLayoutVerticalComponent::restoreUI() {
    Node* owner = getOwner();
    if (!owner)
        return;
    // Only an anchor that moves sideways has a say in x.
    if (cLayout::getAnchorPointByAnchor(m_anchor).x != 0)
        owner->setPositionX(m_position.x);
    // The shift has to start from the recorded height. A node drawn at 100 stands at 140 while the
    // extra room is 80 and the anchor is `Middle`; with 120 it goes back to 100 and then to 160,
    // not to 200.
    owner->setPositionY(m_position.y);
    cLayout::addPositionByAnchor(owner, m_anchor);
}

// Layouts

cLayoutComponent* cLayoutComponent::create() {
    return makeInitialized<cLayoutComponent>(&Component::init);
}

void cLayoutComponent::createLayoutComponent(Node* node, cLayout::eLayout layout) {
    // `None` gets no component, as there is nothing to lay out again.
    if (auto* component = layout != cLayout::eLayout::None ? attach<cLayoutComponent>(node) : nullptr) {
        component->m_layout = layout;
        component->recordDesign(*node);
    }
}

cLayoutComponent* cLayoutComponent::getLayoutComponent(const Node* node) {
    return componentOf<cLayoutComponent>(node);
}

void cLayoutComponent::recordDesign(Node& node) {
    m_position = node.getPosition();
    m_contentSize = node.getContentSize();
    // Only what a layout changes for this kind of node is kept besides position and size. A list
    // without a container is recorded by those two alone.
    if (const auto* number = dynamic_cast<cImgNumber*>(&node)) {
        m_numberOrigin = number->getOriginPosition();
    } else if (const auto* sprite = dynamic_cast<CCZ4Sprite*>(&node)) {
        m_nativeScale = sprite->getNativeScale();
        m_nativeOffset = sprite->getNativeOffset();
    } else if (const CCZ4ScrollLayerEx* list = asList(node)) {
        m_containerPosition = list->getContainer()->getPosition();
        m_clippingRect = list->getClippingRect();
    }
}

void cLayoutComponent::restoreDesign(Node& node) const {
    // An edge has a say in y only: the screen may have fitted a label's width and place to its text since.
    const bool atEdge = m_layout == cLayout::eLayout::ToTop || m_layout == cLayout::eLayout::ToBottom;
    auto* number = dynamic_cast<cImgNumber*>(&node);
    // A number is excepted because its origin has to return together with its position.
    if (atEdge && !number)
        return node.setPositionY(m_position.y);

    node.setPosition(m_position);
    if (number)
        number->setOriginPosition(m_numberOrigin);

    // A sprite is stretched through its native scale and offset, so these are put back and its
    // content size is left alone.
    if (auto* sprite = dynamic_cast<CCZ4Sprite*>(&node)) {
        sprite->setNativeScale(m_nativeScale);
        sprite->setNativeOffset(m_nativeOffset);
        return;
    }
    node.setContentSize(m_contentSize);
    if (CCZ4ScrollLayerEx* list = asList(node)) {
        list->getContainer()->setPositionY(m_containerPosition.y);
        // Only the vertical place and the size of the clipping come from the record; its present
        // left edge is kept, as is the container's x.
        list->setClippingRect({{list->getClippingRect().minX(), m_clippingRect.minY()}, m_clippingRect.size});
    }
}

void cLayoutComponent::restoreUI() {
    Node* owner = getOwner();
    if (!owner)
        return;
    // The container was recorded before the list was filled or scrolled: the player keeps their place.
    CCZ4ScrollLayerEx* list = asList(*owner);
    // Read before the container is moved back, and set again once the list has its new height. A
    // list pulled beyond its end, say at 1.2, comes back at 1.
    const float scrollPos = list ? std::clamp(list->getScrollPos(), 0.f, 1.f) : 0;
    // Layouts work from the present size, so the design must be back first: a sprite 400 high that
    // was stretched to 480 becomes 520 for a growth of 120, not 600.
    restoreDesign(*owner);
    cLayout::setPositionByLayout(m_layout, owner);
    if (list)
        list->setScrollPos(scrollPos);
}

// Fixed places

cLayoutBoundComponent* cLayoutBoundComponent::create() {
    return makeInitialized<cLayoutBoundComponent>(&Component::init);
}

// The layout is not kept, since restoring needs the position alone.
void cLayoutBoundComponent::createLayoutBoundComponent(Node* node, cLayout::eLayout) {
    createLayoutBoundComponent(node, cLayout::eVerticalAnchor::None);
}

void cLayoutBoundComponent::createLayoutBoundComponent(Node* node, cLayout::eVerticalAnchor anchor) {
    if (auto* component = attach<cLayoutBoundComponent>(node)) {
        component->m_position = node->getPosition();
        // The anchor is stored for `getAnchor` and has no part in restoring.
        component->m_anchor = anchor;
    }
}

void cLayoutBoundComponent::restoreUI() {
    if (Node* owner = getOwner())
        owner->setPosition(m_position);
}

// Popups

cLayoutPopupComponent* cLayoutPopupComponent::create() {
    return makeInitialized<cLayoutPopupComponent>(&Component::init);
}

void cLayoutPopupComponent::createLayoutPopupComponent(Node* node) {
    attach<cLayoutPopupComponent>(node);
}

void cLayoutPopupComponent::restoreUI() {
    const Rect screen = Director::getInstance()->getLogicalRect();
    auto* colorLayer = dynamic_cast<LayerColor*>(getOwner());
    if (auto* popup = dynamic_cast<CCZ4Popup*>(getOwner())) {
        popup->setContentSize(cLayout::getScreenSize());
        // A popup's own dimming layer replaces whatever the cast above gave, and may be null. An
        // owner that is neither a popup nor a colour layer is left unchanged.
        colorLayer = popup->getBackColorLayer();
    }
    if (colorLayer) {
        // The layer starts at the screen's own origin, which need not be (0, 0) when the screen
        // reaches beyond the design.
        colorLayer->setPosition(screen.origin);
        colorLayer->setContentSize(screen.size);
    }
}

// Nodes that lay themselves out

cLayoutCustomComponent* cLayoutCustomComponent::create() {
    return makeInitialized<cLayoutCustomComponent>(&Component::init);
}

void cLayoutCustomComponent::createLayoutCustomComponent(Node* node) {
    // The cast goes sideways from the node to an interface that its class may also implement; it
    // gives null for a null node too, so neither case attaches anything.
    if (dynamic_cast<cInterfaceLayoutCustom*>(node))
        attach<cLayoutCustomComponent>(node);
}

void cLayoutCustomComponent::restoreUI() {
    if (auto* owner = dynamic_cast<cInterfaceLayoutCustom*>(getOwner()))
        owner->restoreCustomLayout();
}
