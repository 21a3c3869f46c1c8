// Drawing the letters: shadow, outline and text, each a pass over all of them.

#include "mirel2d/render/Renderer.h"
#include "text/CCZ4FontEx.h"
#include "text/cStyleFont.h"

using namespace mirel2d;

void cStyleFont::setPaintsRenderTexture(bool paints) {
    m_paintsRenderTexture = paints;
    // calcColor() depends on the flag, so what was recorded with the old colours no longer holds.
    setDirtyZ4FontRenderState();
}

std::optional<Color4B> cStyleFont::calcColor(int style, eColor kind) const {
    if (!isReady())
        return std::nullopt;
    const CCZ4FontEx& label = *m_owner;
    std::optional<Color4B> color;
    // A style replaces the label's colours as a whole: one without an outline colour gives nothing
    // for that pass, even when the label has its outline on.
    if (const stLetterStyle* own = m_text.styles.get(style))
        color = kind == kColorText ? own->textColor : kind == kColorOutline ? own->outlineColor : own->shadowColor;
    else if (kind == kColorText)
        color = label.getTextColor();
    else if (kind == kColorOutline && label.getOutline().on)
        color = label.getOutline().color;
    else if (kind == kColorShadow && label.getShadow().on)
        color = label.getShadow().color;

    if (!color)
        return std::nullopt;
    if (kind == kColorText)
        color = label.shownTextColor(*color);
    if (!m_paintsRenderTexture)
        return label.adjustDrawColor(*color);
    // Only the text drops its own alpha here; outline and shadow keep theirs.
    return kind == kColorText ? Color4B::from(color->rgb()) : *color;
}

void cStyleFont::draw(Renderer* renderer, const Mat4& transform) {
    if (!isReady() || m_text.letters.size() == 0)
        return;
    const float zOrder = m_owner->getGlobalZOrder();
    // When the render queue takes the label, the command below is not needed.
    if (addRenderQueue(renderer, zOrder, transform))
        return;
    // The command runs after this method has returned, so both the transform and the command
    // itself live in members and have to last until then.
    m_drawTransform = transform;
    m_command.init(zOrder);
    renderer->addCommand(&m_command);
}

// Records into the given sink, or into the object's own recorder when there is none. The passes go
// from back to front: shadow, outline, text, so that each covers the one before.
bool cStyleFont::OnUpdateZ4FontRender(Z4FontRenderI* given) {
    if (!isReady())
        return true;
    Z4FontRenderI& sink = given ? *given : recorder();
    const CCZ4FontEx& label = *m_owner;
    const CCZ4Font::Shadow& shadow = label.getShadow();
    const CCZ4Font::Outline& outline = label.getOutline();

    sink.Z4FontRender_Push();
    sink.Z4FontRender_MultMatrix(Z4Font::s_pMatTransform);
    sink.Z4FontRender_Translate(0, m_text.verticalOffset, 0);
    // The offset is a fraction of the font size and counts downwards, while y here grows upwards:
    // (0.1, 0.1) at font size 20 becomes (2, -2).
    if (shadow.on)
        render(kColorShadow, Vec2{shadow.offset.x, -shadow.offset.y} * label.getFontSize(), 0, sink);
    // The font fattens the shapes, so one pass gives a smooth outline whatever the count of samples.
    if (outline.on && outline.count > 0 && outline.thickness > 0)
        render(kColorOutline, {}, outline.thickness * label.getFontSize(), sink);
    render(kColorText, {}, 0, sink);
    sink.Z4FontRender_Pop();
    return true;
}

/// `shift` and `outline` are in label units.
void cStyleFont::render(eColor kind, Vec2 shift, float outline, Z4FontRenderI& sink) const {
    // A style without a colour for this pass keeps the one before.
    const auto applyColor = [&](int style) {
        if (const std::optional<Color4B> bytes = calcColor(style, kind)) {
            const auto color = Color4F::from(*bytes);
            sink.Z4FontRender_TextColor(color.r, color.g, color.b, color.a);
        }
    };
    sink.Z4FontRender_addZorder();
    // Starts the pass with the label's own colour. Otherwise a first run whose style has none
    // would be drawn in the last colour of the previous pass.
    applyColor(kNoStyle);

    const cLetterList& letters = m_text.letters;
    // Scale follows from style, so letters of one run share both, and the first letter can speak
    // for all.
    for (const auto [first, last] : letters.runs(0, letters.size() - 1, std::mem_fn(&stLetterInfo::style))) {
        const float scale = letters.get(first)->scale;
        // Zero would be a divisor below; written this way the test also stops NaN.
        if (!(scale > 0))
            continue;
        applyColor(letters.get(first)->style);
        sink.Z4FontRender_Push();
        // The matrix now scales everything in the run, so label units are divided by the scale
        // before they are handed over: x = 10 at scale 0.5 is passed as 20 and lands at 10 again.
        sink.Z4FontRender_Scale(scale, scale, 1);
        for (const stLetterInfo& letter : letters.range(first, last)) {
            if (!letter.notDrawn)
                face(letter.inBaseFont)
                    .Render(letter.code, (Vec2{letter.x, letter.y} + shift) / scale, outline / scale, sink);
        }
        sink.Z4FontRender_Pop();
    }
}
