/*
 * Takes a snapshot of a node and all that lies under it, in the terms a harness uses. setObject
 * copies the names, the geometry and the recognised content, and calls getObject for the children,
 * so the snapshot does not need the nodes afterwards. Rectangles are fractions of the device
 * screen, measured from its top left. isContained tests the centre derived from them, and
 * getJsonObject writes the result.
 */
#include "testagent/YrbUIObject.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/scene/Label.h"
#include "mirel2d/scene/Menu.h"
#include "mirel2d/scene/Sprite.h"
#include "text/CCZ4FontEx.h"
#include "ui/widgets/CCZ4MenuItemSpriteEx.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

namespace {

/// A subclass does not count.
template <class... Classes>
bool isExactly(const Node& node) {
    return ((typeid(node) == typeid(Classes)) || ...);
}

} // namespace

// A null node gives an empty object and not a null handle, so callers can go on to use the result
// directly.
YrbUIObject::Handle YrbUIObject::getObject(const Node* node) {
    auto object = std::make_shared<YrbUIObject>();
    object->setObject(node);
    return object;
}

void YrbUIObject::setObject(const Node* node) {
    *this = {};
    if (!node)
        return;
    m_clazz = {demangleClass(typeid(*node).name())};
    m_name = node->getName().empty() ? node->getDescription() : node->getName();
    m_instanceId = node->getInstanceId();
    m_rect = getObjectRect(node);
    // The centre is computed from m_rect, which therefore has to be set first.
    m_position = getObjectPosition(m_rect);
    recognise(*node);
    for (const Node* child : node->getChildren())
        m_children.push_back(getObject(child));
}

// The exact class test is what makes the static casts valid. A node of a class not named here
// keeps the empty type, text and sprite left by the reset.
void YrbUIObject::recognise(const Node& node) {
    if (isExactly<Label>(node)) {
        m_type = {"text"};
        m_text = static_cast<const Label&>(node).getString();
    } else if (isExactly<CCZ4Font, CCZ4FontEx>(node)) {
        m_type = {"text"};
        m_text = static_cast<const CCZ4Font&>(node).getText();
    } else if (isExactly<Sprite>(node)) {
        m_type = {"image"};
        m_sprite = ""; // it shows a render texture, which has no file
    } else if (isExactly<CCZ4Sprite>(node)) {
        m_type = {"image"};
        m_sprite = Utf8View(static_cast<const CCZ4Sprite&>(node).getFileName());
    } else if (isExactly<CCZ4MenuItemSpriteEx, CCZ4MenuItemSprite, Menu>(node)) {
        m_type = {"button"};
    }
}

YrbUIObject::Numbers YrbUIObject::getObjectRect(const Node* node) {
    const Rect box = node->getBoundingBox();
    // A bounding box is given in the parent's space, so the parent converts its origin; a node
    // without a parent needs no conversion.
    const Vec2 origin = node->getParent() ? node->getParent()->convertToWorldSpace(box.origin) : box.origin;
    const Director* director = Director::getInstance();
    const Size frame = director->getDeviceScreenSize();
    // GL counts y upwards and the device downwards, so the top left is the origin plus the height.
    // On an 800 by 600 screen of equal units, a box at (200, 150) sized 400 by 300 has its top
    // left at device (200, 150) and its extent is (400, 300), which gives {0.25, 0.25, 0.5, 0.5}.
    const Vec2 topLeft = director->glToDeviceScreen(origin + Vec2{0, box.size.height});
    const Vec2 extent = director->glToDeviceScreen(origin + Vec2{box.size.width, 0}) - topLeft;
    return {topLeft.x / frame.width, topLeft.y / frame.height, extent.x / frame.width, extent.y / frame.height};
}

// For {0.25, 0.25, 0.5, 0.5} this gives {0.5, 0.5}.
YrbUIObject::Numbers YrbUIObject::getObjectPosition(const Numbers& rect) {
    return {rect[0] + rect[2] / 2, rect[1] + rect[3] / 2};
}

bool YrbUIObject::isContained(const Numbers& area) const {
    const auto isInside = [&](int axis) {
        // Both bounds are strict: in the area {0, 0, 0.5, 1} a centre at x = 0.5 is outside.
        return area[axis] < m_position[axis] && m_position[axis] < area[axis] + area[axis + 2];
    };
    // The sizes are tested first, because isInside indexes both vectors unchecked.
    return area.size() >= 4 && !m_position.empty() && isInside(0) && isInside(1);
}

YrbJsonObject::Handle YrbUIObject::getJsonObject(bool withChildren) const {
    std::vector<YrbJsonObject::Handle> children;
    // Without children the loop ends at once, and "children" is written as [].
    for (std::size_t index = 0; withChildren && index < m_children.size(); ++index)
        children.push_back(m_children[index]->getJsonObject(true));

    auto json = std::make_shared<YrbJsonObject>();
    json->add("clazz", m_clazz).add("type", m_type).add("name", m_name);
    json->add("position", m_position).add("rect", m_rect);
    json->add("marker", "").add("componentInfo", std::vector<std::string>());
    json->add("text", m_text).add("sprite", m_sprite).add("instanceId", m_instanceId).add("children", children);
    return json;
}
