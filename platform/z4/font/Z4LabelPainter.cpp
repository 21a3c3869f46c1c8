/*
 * Lays a label out in the units of a font loaded at one fixed size, and scales the result to the
 * size asked for. layOut has to come first: it stores the text, the line length and the baseline
 * from which endOfText, render and underline work. Drawing goes through the mesh, which calls
 * render back only when it needs a new recording.
 */
#include "z4/font/Z4LabelPainter.h"

#include "z4/text/Z4StringUtil.h"

#include <algorithm>
#include <utility>

using namespace mirel2d;

namespace {

constexpr int kGlyphSize = 32;
/// In font sizes, from the baseline downwards.
constexpr float kUnderlineTop = 0.16f;
constexpr float kUnderlineBottom = 0.23f;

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
    // The recording shows the old text, so the next update has to render again.
    m_mesh.invalidate();

    const float scale = text.fontSize / kGlyphSize;
    const bool wraps = text.dimensions.width > 0 && scale > 0;
    // Font size 16 gives a scale of 0.5, so a width of 200 allows lines of 400 glyph units.
    // Without a width, the line is as long as the unbroken text.
    m_lineLength = wraps ? text.dimensions.width / scale : m_font->GetTextBound(text.text).upper.x;
    const Z4FontBox box = m_font->GetLayoutBound(text.text, m_lineLength, FTLayout::kLeft, 1);
    const float height = (box.upper.y - box.lower.y) * scale;
    m_size = {wraps ? text.dimensions.width : m_lineLength * scale,
              text.dimensions.height > 0 ? text.dimensions.height : height};

    // With a height of 100 and text 40 high, 60 are spare: centred text gets 30 above it, bottom
    // text all 60. Text higher than the label makes this negative and sticks out, at both ends
    // when centred.
    const float spare = m_size.height - height;
    const float above = text.vertical == TextVAlignment::Top      ? 0
                        : text.vertical == TextVAlignment::Center ? spare / 2
                                                                  : spare;
    m_baseline = m_size.height - above - box.upper.y * scale;
    return m_size;
}

// Takes the same line length and alignment as render, so that the underline and the end of the
// text match the drawn glyphs. The alignment is passed by number, so its values have to agree with
// those of the layout.
FTLayout::Text Z4LabelPainter::placedText() const {
    return m_font->GetLayout().place(m_text.text, m_lineLength, static_cast<int>(m_text.horizontal), 1);
}

// A rectangle without width at the right end of the last line, from the descender up to the
// ascender.
Rect Z4LabelPainter::endOfText() {
    const float scale = m_text.fontSize / kGlyphSize;
    const FTLayout::Line last = placedText().lines.back();
    const FTFont& face = m_font->GetFace();
    return {(last.start.x + last.width) * scale, m_baseline + (last.start.y + face.Descender()) * scale, 0,
            (face.Ascender() - face.Descender()) * scale};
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
    underline(sink);
    return true;
}

void Z4LabelPainter::underline(Z4FontRenderI& sink) const {
    const auto [start, end] = m_text.underlined;
    if (start >= end)
        return;
    // Counted from the end, since a line that is broken loses the spaces there.
    const FTLayout::Text placed = placedText();
    // For "ab cd" broken after "ab", four letters are placed. Byte 3 has two characters from there
    // on, so it finds the second letter from the end, "c". The minimum stops at the first letter
    // when dropped spaces make the count too large.
    const auto letterAt = [&](size_t byte) {
        const int following = z4UTF8CharNum(std::string_view(m_text.text).substr(byte));
        return placed.letters.end() - std::min<std::ptrdiff_t>(following, std::ssize(placed.letters));
    };
    const float scale = m_text.fontSize / kGlyphSize;
    // Without a texture the quads are plain colour.
    sink.FTGlyphRender_BindTexture(nullptr);
    for (auto letter = letterAt(start); letter != letterAt(end); ++letter) {
        const float left = letter->pen.x * scale;
        const float right = left + m_font->GetFace().Advance(letter->character) * scale;
        const float baseline = m_baseline + letter->pen.y * scale;
        // At font size 20 the line runs from 3.2 to 4.6 below the baseline.
        const float top = baseline - kUnderlineTop * m_text.fontSize;
        const float bottom = baseline - kUnderlineBottom * m_text.fontSize;
        sink.FTGlyphRender_Begin();
        for (const Vec2 corner : {Vec2{left, top}, Vec2{left, bottom}, Vec2{right, bottom}, Vec2{right, top}})
            sink.FTGlyphRender_Vertex3fTexCoord2f(corner.x, corner.y, 0, 0, 0);
        sink.FTGlyphRender_End();
    }
}
