/*
 * Shows a line of text through a clipping window and slides the layer behind it to the left when
 * the text outgrows the window. Until a label has been found by the init call, setting text,
 * colour or touch priority does nothing.
 */
#include "ui/edit/ClippingTextView.h"

#include "text/AsWritten.h"
#include "text/CCZ4FontEx.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "z4render/drawing/CCZ4ClippingLayer.h"

#include <algorithm>
#include <cmath>

using namespace mirel2d;

namespace {

constexpr float kRoomForCaret = 20;

} // namespace

ClippingTextView::ClippingTextView() = default;
ClippingTextView::~ClippingTextView() = default;

void ClippingTextView::InitClippingTextView(CCZ4Font* templateLabel, CCZ4UILayerEx* layer, Utf8View controlName) {
    CCZ4FontEx* label = layer->getControlAsCCZ4FontEx(controlName);
    if (!label)
        return;
    // Without wrapping, a long text stays on one line and its measured width keeps growing, which
    // the sliding relies on.
    label->m_wordWrap = false;
    m_label = label;

    const Rect window = templateLabel->getBoundingBox();
    layer->setContentSize(window.size);
    m_clippingLayer = CCZ4ClippingLayer::createClippingLayer(window, layer);
    m_clippingLayer->setIgnoreAnchorPointForPosition(true);
    m_clippingLayer->setPosition(window.origin);
    templateLabel->getParent()->addChild(m_clippingLayer);
}

void ClippingTextView::SetText(Utf8View text, bool caret) {
    if (!m_label)
        return;
    const std::string shown = asWritten(text);
    m_label->setText(shown);
    const Rect& window = m_clippingLayer->getClippingRect();
    const float width = m_label->getTextBounding().size.width + kRoomForCaret;
    m_clippingLayer->setContentSize({width, window.size.height});
    // For a window from x 100 to 300, a text 150 wide needs 170; 300 - 170 is 130, so the layer
    // stays at 100. A text 250 wide needs 270 and puts the layer at 30, so that its end is in
    // view.
    m_clippingLayer->setPositionX(std::min(window.minX(), std::trunc(window.maxX() - width)));
    // The caret is a letter added after measuring, so the text does not shift when it comes and
    // goes; kRoomForCaret leaves the space for it.
    if (caret)
        m_label->setText(shown + 'I');
}

void ClippingTextView::SetTextColour(const Color4B& colour) {
    if (m_label)
        m_label->setTextColor(colour);
}

void ClippingTextView::SetUITouchPriority(int priority) {
    if (m_clippingLayer)
        m_clippingLayer->setTouchPriority(priority);
}
