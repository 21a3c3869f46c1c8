/*
 * Runs one text through a window without a break by using two labels in turn. Init moves both
 * labels into a clipped layer, works out the start, the left limit and the gap from the text
 * width, and schedules Scroll. Scroll then moves both by the time passed and puts a label that has
 * left the window behind the other.
 */
#include "ranking/notices/ScrollText.h"

#include "z4render/drawing/CCZ4ClippingLayer.h"
#include "z4render/label/CCZ4Font.h"

using namespace mirel2d;

namespace {

constexpr float kMarqueeSpeed = 50;
constexpr float kMarqueeGapInWidths = 1.5f;

void SetNameFontStyle(CCZ4Font& label, Size window) {
    label.enableLayout(false);
    label.setLayoutContent(label.getTextBounding().size, CCZ4Font::kAlignCenter, CCZ4Font::kVertCenter);
    label.setAnchorPoint({0.5f, 0.5f});
    label.setPosition(window.center());
}

} // namespace

bool ScrollText::Init(Node* host, CCZ4Font* first, CCZ4Font* second, Utf8View text) {
    if (!host || !first || !second)
        return false;
    const Size window = host->getContentSize();
    Node* content = Layer::create();
    m_labels = {first, second};
    // The RefPtr holds the label between removeFromParent and addChild, when no parent does.
    // Afterwards m_labels are plain pointers that rely on the content layer.
    for (const RefPtr<CCZ4Font> label : m_labels) {
        label->setText(text);
        label->setVisible(true);
        SetNameFontStyle(*label, window);
        label->removeFromParent(false);
        content->addChild(label);
    }
    addChild(CCZ4ClippingLayer::createClippingLayer({{}, window}, content));
    host->addChild(this);

    const float width = first->getContentSize().width;
    // Positions are label centres. For a window of 300 and a text of 200 the start is 400, the
    // limit -100 and the gap 300, which leaves 100 empty between the copies.
    m_startX = window.width + width / 2;
    m_leftLimit = -width / 2;
    m_gap = kMarqueeGapInWidths * width;
    first->setPositionX(m_startX);
    second->setPositionX(m_startX + m_gap);
    schedule(&ScrollText::Scroll);
    return true;
}

void ScrollText::Scroll(float seconds) {
    float first = m_labels[0]->getPositionX() - kMarqueeSpeed * seconds;
    float second = m_labels[1]->getPositionX() - kMarqueeSpeed * seconds;
    // With those numbers, when the first passes -100 the second is near 200 and the first goes to
    // about 500. If one long frame carries both out, the run begins again at the start.
    if (first < m_leftLimit)
        first = second < m_leftLimit ? m_startX : second + m_gap;
    if (second < m_leftLimit)
        second = first + m_gap;
    m_labels[0]->setPositionX(first);
    m_labels[1]->setPositionX(second);
}
