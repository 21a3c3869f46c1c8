#include "z4/font/Z4LabelPainter.h"

#include <utility>

using namespace mirel2d;

namespace {

constexpr int kGlyphSize = 32;

} // namespace

std::unique_ptr<LabelPainter> Z4LabelPainter::create(const std::string& fontFile) {
    Z4Ptr<Z4Font> font(Z4Font::Font(fontFile, kGlyphSize));
    return font ? std::make_unique<Z4LabelPainter>(std::move(font)) : nullptr;
}

Z4LabelPainter::Z4LabelPainter(Z4Ptr<Z4Font> font)
    : m_font(std::move(font)), m_mesh([this](Z4FontRenderI& sink) { return render(sink); }) {}

Size Z4LabelPainter::layOut(const LabelText& text) {
    if (text == m_text)
        return m_size;
    m_text = text;
    m_mesh.invalidate();

    const float scale = text.fontSize / kGlyphSize;
    const bool wraps = text.dimensions.width > 0 && scale > 0;
    m_lineLength = wraps ? text.dimensions.width / scale : m_font->GetTextBound(text.text).upper.x;
    const Z4FontBox box = m_font->GetLayoutBound(text.text, m_lineLength, FTLayout::kLeft, 1);
    const float height = (box.upper.y - box.lower.y) * scale;
    m_size = {wraps ? text.dimensions.width : m_lineLength * scale,
              text.dimensions.height > 0 ? text.dimensions.height : height};

    const float spare = m_size.height - height;
    const float above = text.vertical == TextVAlignment::Top      ? 0
                        : text.vertical == TextVAlignment::Center ? spare / 2
                                                                  : spare;
    m_baseline = m_size.height - above - box.upper.y * scale;
    return m_size;
}

void Z4LabelPainter::draw(const Mat4& transform) {
    m_mesh.update(transform);
    m_mesh.draw(transform);
}

bool Z4LabelPainter::render(Z4FontRenderI& sink) {
    m_font->SetFontSize(m_text.fontSize);
    m_font->SetTextColor(m_text.color);
    m_font->EnableShadow(false);
    m_font->EnableOutline(false);
    m_font->RenderLayoutI(sink, 0, m_baseline, m_text.text, m_lineLength, static_cast<int>(m_text.horizontal), 1);
    return true;
}
