/*
 * Builds a layer from a UI file, settles its position by pivot and anchor, and can later stretch
 * it to the height of one label's text. Stretching measures the label first and then applies a
 * single ratio to the panel, its sprites and the label.
 */
#include "ui/layer/CCZ4UILayerEx.h"

#include "text/CCZ4FontEx.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

CCZ4UILayerEx* CCZ4UILayerEx::simpleUI(const char* file, const char* multiScene) {
    return makeInitialized<CCZ4UILayerEx>(&CCZ4UILayerEx::initWithMultiSceneOfFile, file, multiScene);
}

bool CCZ4UILayerEx::initWithMultiSceneOfFile(const char* file, const char* multiScene) {
    const bool built = CCZ4UILayer::initWithMultiSceneOfFile(file, multiScene);
    adjustUINodeToPivot(true);
    cLayout::addPositionByAnchor(m_uiNode, m_verticalAnchor);
    return built;
}

void CCZ4UILayerEx::resizeHeightbyFont(Utf8View labelName) {
    CCZ4FontEx* label = getControlAsCCZ4FontEx(labelName);
    if (!label)
        return;
    const float boxHeight = label->getContentSize().height;
    const float textHeight = label->getTextBounding().size.height;
    if (textHeight <= boxHeight || boxHeight <= 0)
        return;

    // A box of 40 with text of 60 gives 1.5: a panel 100 high becomes 150, and child layers rise
    // by 50. The size is read before the loop, as the panel itself changes only afterwards.
    const float ratio = textHeight / boxHeight;
    const Size size = m_uiNode->getContentSize();
    for (Node* child : m_uiNode->getChildren()) {
        if (auto* sprite = dynamic_cast<CCZ4Sprite*>(child))
            sprite->setNativeScale({1, ratio});
        else if (dynamic_cast<Layer*>(child))
            child->setPositionY(child->getPositionY() + size.height * (ratio - 1));
    }
    m_uiNode->setContentSize({size.width, size.height * ratio});
    m_uiNode->setPositionY(m_uiNode->getPositionY() * ratio);
    label->setPositionY(label->getPositionY() * ratio);
    // The label's box takes the measured height itself; width, alignment and line spacing stay as
    // they were.
    label->setLayoutContent({label->getContentSize().width, textHeight}, label->getLayoutAlignment(),
                            label->getVertAlignment(), label->getLayoutLineSpacing());
}

void CCZ4UILayerEx::setControlDataVisible(bool visible) {
    for (const auto& [name, control] : getControls())
        control->setVisible(visible);
}
