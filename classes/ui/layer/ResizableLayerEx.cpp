/*
 * Grows a layer from its drawn size to fit its texts, up to a maximum. prepareVariableControl runs
 * once after the build, records the drawn rectangle and finds the body, the title and the frame.
 * resizeWithText measures the texts and passes a size to resizeLayer, which stretches the frame,
 * sets m_uiRect and has arrangeControls place the rest. Each resize starts from the drawn sizes,
 * not from the last result, so repeated calls do not add up.
 */
#include "ui/layer/ResizableLayerEx.h"

#include "mirel2d/base/Director.h"
#include "z4/text/Z4StringUtil.h"
#include "z4render/sprite/CCZ4Sprite.h"
#include "z4render/sprite/CCZ4Stretching.h"

using namespace mirel2d;
using namespace CCZ4Stretching;

ResizableLayerEx* ResizableLayerEx::simpleUI(const char* file, const char* multiScene) {
    return makeInitialized<ResizableLayerEx>(&ResizableLayerEx::initWithMultiSceneOfFile, file, multiScene);
}

bool ResizableLayerEx::initWithMultiSceneOfFile(const char* file, const char* multiScene) {
    if (!CCZ4UILayer::initWithMultiSceneOfFile(file, multiScene))
        return false;
    prepareVariableControl();
    return true;
}

ResizableLayerEx::Control<CCZ4Font> ResizableLayerEx::findLabel(const std::string& ownName,
                                                                std::uint64_t layoutFlags) const {
    ControlProperty* property = findTextProperty(*this, ownName, layoutFlags);
    return {property, property ? getControlAs<CCZ4Font>(property->name) : nullptr};
}

CCZ4ControlProperty* ResizableLayerEx::arrangedProperty(const Node* node) const {
    ControlProperty* property = getControlProperty(node);
    // The body and the title are let through even as children, since they change size themselves;
    // other children are left to their parents.
    return property && (!property->parent || node == m_body.node || node == m_title.node) ? property : nullptr;
}

void ResizableLayerEx::prepareVariableControl() {
    if (!m_uiNode)
        return;
    m_designedRect = m_uiRect;
    m_body = findLabel("body", kWiden | kHeighten);
    // Leaving here keeps m_frame unset, and without it resizeLayer and arrangeControls do nothing.
    if (!m_body)
        return;
    // Both labels must be known before the loop, because arrangedProperty compares each node with
    // them.
    m_title = findLabel("title", kWiden | kMoveUp);

    for (Node* node : m_controlNodes) {
        ControlProperty* property = arrangedProperty(node);
        if (!property || node == m_body.node || node == m_title.node)
            continue;
        const bool isFrame = z4stricmp(property->name, kFrameName) == 0;
        // The frame starts without flags, as stretchFrame sizes it. The others follow from where
        // they lie beside the body.
        property->layoutFlags = isFrame ? 0 : flagsBeside(*m_body.property, *property, *node, *m_uiNode);
        if (isFrame)
            m_frame = {property, dynamic_cast<CCZ4Sprite*>(node)};
    }
    const Size window = Director::getInstance()->getWinSize();
    setMaxLayerSize({window.width / 2, window.height});
}

void ResizableLayerEx::addArrangeFlags(std::uint64_t flags) {
    for (Node* node : m_controlNodes) {
        ControlProperty* property = arrangedProperty(node);
        if (property && (node == m_frame.node || dynamic_cast<CCZ4Font*>(node)))
            property->layoutFlags |= flags;
    }
}

void ResizableLayerEx::setMaxLayerSize(const Size& size) {
    m_maxSize = larger(size, m_designedRect.size);
    // Keeps the drawn margin around the body: for a layer 200 wide with a body of 160, a maximum
    // of 300 gives a wrap width of 260.
    if (m_body.property)
        m_wrapWidth = m_maxSize.width - m_designedRect.size.width + m_body.property->rect.size.width;
}

float ResizableLayerEx::getRequiredTitleTextWidth(Utf8View text) {
    return m_title ? measureLine(*m_title.node, text) : 0;
}

Size ResizableLayerEx::getRequiredBodyTextSize(float wrapWidth, Utf8View text) {
    return m_body ? measureWrapped(*m_body.node, wrapWidth, text, m_guaranteeWidth) : Size();
}

void ResizableLayerEx::resizeWithText(Utf8View body, Utf8View title) {
    if (!m_body)
        return;
    // Copies: each may be a label's own text, which measuring replaces.
    const std::string bodyText(body);
    const std::string titleText(title);
    const bool withTitle = m_title && title.isGiven();

    // Negative differences become 0. A body box of 160x40 whose text needs 200x60 asks for 40x20;
    // a title that lacks 50 in width raises that to 50x20.
    Size growth = larger(minus(getRequiredBodyTextSize(m_wrapWidth, bodyText), m_body.property->rect.size), {});
    if (withTitle)
        growth.width =
            std::max(growth.width, getRequiredTitleTextWidth(titleText) - m_title.property->rect.size.width);
    resizeLayer(plus(m_designedRect.size, growth));

    // Set last, over whatever measuring left in the labels.
    m_body.node->setText(bodyText);
    if (withTitle)
        m_title.node->setText(titleText);
}

void ResizableLayerEx::resizeByBodyTextContentSize(const Size& size) {
    if (m_body)
        resizeLayer(plus(m_designedRect.size, minus(size, m_body.property->rect.size)));
}

void ResizableLayerEx::resizeLayer(const Size& size) {
    if (!m_frame)
        return;
    const Size newSize = smaller(larger(size, m_designedRect.size), m_maxSize);
    const Vec2 offset = stretchFrame(*m_frame.node, *m_frame.property, minus(newSize, m_designedRect.size));
    // Must be set before arrangeControls, which reads its size. With no offset, a layer 200 wide
    // at x 0 that grows to 300 starts at -50, so both sides gain alike. m_overStateSize enters the
    // size but not the origin.
    m_uiRect = {m_designedRect.center() + offset - newSize.center(), plus(newSize, m_overStateSize)};
    arrangeControls(offset);
    adjustUINodeAgain(true);
}

void ResizableLayerEx::arrangeControls(const Vec2& offset) {
    if (!m_frame)
        return;
    const Size growth = minus(m_uiRect.size, m_designedRect.size);
    for (Node* node : m_controlNodes) {
        if (const ControlProperty* property = arrangedProperty(node)) {
            Rect rect = grownRect(*property, growth);
            // A child of the frame is placed in the frame's own space, so only the others take the
            // shift. A growth of 100 in width without an offset moves them 50 to the left, as it
            // does the rectangle.
            if (property->parent != m_frame.node)
                rect.origin += offset - growth.center();
            placeControl(*node, rect);
        }
    }
}
