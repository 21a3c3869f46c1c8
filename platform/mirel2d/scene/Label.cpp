/*
 * Keeps the text and its style in one record, which the painter lays out both to measure and to
 * draw. Setters lay out at once for the content size, while drawing adds colour and underline and
 * queues a command. Without a painter, layout, measuring and drawing do nothing.
 */
#include "mirel2d/scene/Label.h"

#include "mirel2d/render/Renderer.h"

namespace mirel2d {

bool Label::initWithTTF(std::string_view text, const std::string& fontFile, float fontSize, Size dimensions,
                        TextHAlignment horizontal, TextVAlignment vertical) {
    m_painter = LabelPainter::create(fontFile);
    if (!m_painter)
        return false;
    m_shown = {std::string(text), fontSize, dimensions, horizontal, vertical, m_textColor};
    setAnchorPoint({0.5f, 0.5f});
    setContentSize(dimensions);
    alignText();
    return true;
}

void Label::setDisplayedString(std::string_view text) {
    m_shown.text = text;
    alignText();
}

void Label::setDimensions(Size dimensions) {
    m_shown.dimensions = dimensions;
    setContentSize(dimensions);
    alignText();
}

bool Label::alignText() {
    if (!m_painter)
        return false;
    setContentSize(m_painter->layOut(m_shown));
    return true;
}

bool Label::wouldOverflow(std::string_view text) {
    if (!m_painter || m_shown.dimensions.height <= 0)
        return false;
    const auto heightOf = [this](std::string_view sample) {
        return m_painter->layOut({std::string(sample), m_shown.fontSize, {m_shown.dimensions.width, 0}, {}, {}, {}})
            .height;
    };
    // With dimensions 20 high and lines of 24, one line measures 24 and passes, as it is no higher
    // than "x"; two lines measure 48 and overflow.
    const float height = heightOf(text);
    return height > m_shown.dimensions.height && height > heightOf("x");
}

Rect Label::endOfText() const {
    if (!m_painter)
        return {};
    // The painter may still hold a sample from wouldOverflow, so the shown text is laid out again
    // first.
    m_painter->layOut(m_shown);
    return getNodeToWorldTransform().transform(m_painter->endOfText());
}

void Label::draw(Renderer* renderer, const Mat4& transform, std::uint32_t /*flags*/) {
    if (!m_painter || m_shown.text.empty())
        return;
    m_shown.color = getDisplayedTextColor() * Color4B::from(getColor(), getOpacity());
    m_shown.underlined = getUnderlined();
    m_painter->layOut(m_shown);
    m_drawTransform = transform;
    m_command.init(getGlobalZOrder());
    m_command.func = [this] { m_painter->draw(m_drawTransform); };
    renderer->addCommand(&m_command);
}

} // namespace mirel2d
