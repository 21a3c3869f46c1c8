// The styled label's drawing: directly or as a cached picture, and its underlines.

#include "mirel2d/render/Renderer.h"
#include "mirel2d/scene/Sprite.h"
#include "text/CCZ4FontEx.h"

#include <algorithm>
#include <cmath>

using namespace mirel2d;

// PictureSettings does not hold the text color, so the comparison in updateRenderTexture cannot
// notice a new one. The picture is therefore dropped here, and the next prepareChildren paints
// another. An unchanged color returns first and keeps the picture.
void CCZ4FontEx::setTextColor(const Color4B& color) {
    if (color == m_textColor)
        return;
    CCZ4Font::setTextColor(color);
    RestoreRenderTextureFont();
}

void CCZ4FontEx::setDirtyZ4FontRenderState() {
    CCZ4Font::setDirtyZ4FontRenderState();
    m_styleFont.setDirtyZ4FontRenderState();
}

void CCZ4FontEx::prepareChildren(const Mat4& parentTransform) {
    if (m_text.empty())
        return;
    // This has to come first, as both the picture and the choice of underline below read
    // m_styleFont.
    SetStyleFontParse();
    updateRenderTexture(parentTransform);
    MakeCommonUnderLine();
}

// There are three ways to draw. Without a valid style font the base class draws the plain text.
// With a picture nothing is drawn here, because the picture is a child node and draws itself.
// Otherwise the style font draws its letters directly.
void CCZ4FontEx::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    if (m_text.empty())
        return;
    if (!m_styleFont.isValid())
        CCZ4Font::draw(renderer, transform, flags);
    else if (!m_renderTexture)
        m_styleFont.draw(renderer, multipleParentTransform(transform));
}

// Underlines

void CCZ4FontEx::addBars(std::vector<CCZ4Underline::Bar>& bars, cLetterList::Range letters,
                         const stUnderLineStyle& style) const {
    const cLetterList& all = m_styleFont.getLetters();
    for (const auto [first, last] : all.GetSplitRect(letters.first, letters.last)) {
        // All bars of one piece take their height from its first letter, so the underline stays
        // level.
        const float baseline = all.get(first)->y + m_styleFont.getVerticalOffset();
        for (const Rect& ink : all.GetLetterRect(first, last))
            bars.push_back({barUnder({ink.minX(), baseline}, ink.size.width, style.size), style.color});
    }
}

std::vector<CCZ4Underline::Bar> CCZ4FontEx::underlineBars() {
    if (!m_styleFont.isValid())
        return CCZ4Font::underlineBars();
    std::vector<CCZ4Underline::Bar> bars;
    // A range includes its last index, hence size() - 1.
    addBars(bars, {0, m_styleFont.getLetters().size() - 1}, {m_underlineColor, m_underlineSize});
    return bars;
}

// Once the style font has styles, the common underline is no longer drawn from here.
void CCZ4FontEx::MakeCommonUnderLine() {
    if (!m_styleFont.isValid() || m_styleFont.getStyles().size() == 0)
        drawUnderline();
}

void CCZ4FontEx::MakeStyleUnderLine() {
    // The old bars go before the early return, so they also vanish when the text has no underline
    // styles left, and repeated calls do not pile up children.
    RemoveAllStyleUnderLine();
    const cUnderLineStyleList& styles = m_styleFont.getUnderLineStyles();
    if (!m_styleFont.isValid() || styles.size() == 0)
        return;
    const cLetterList& letters = m_styleFont.getLetters();
    std::vector<CCZ4Underline::Bar> bars;
    for (const cLetterList::Range run :
         letters.runs(0, letters.size() - 1, std::mem_fn(&stLetterInfo::underline))) {
        // The size may come from another player, who must not be able to paint over the screen.
        if (const stUnderLineStyle* style = styles.get(letters.get(run.first)->underline))
            addBars(bars, run, {style->color, std::clamp(style->size, s_underLineMinSize, s_underLineMaxSize)});
    }
    if (!bars.empty())
        addChild(makeRef<CCZ4Underline>(std::move(bars)), kStyleUnderLineTag, kStyleUnderLineTag);
}

// The cached picture

bool CCZ4FontEx::IsUseRenderTexture() const {
    return m_fontCacheType == kFontCacheAlways ||
           (m_fontCacheType == kFontCacheWithEffect && (m_outline.on || m_shadow.on));
}

bool CCZ4FontEx::IsNeedRenderTexture() const {
    // Above kPaintedFontSize a label is drawn directly, even with kFontCacheAlways.
    return IsUseRenderTexture() && !m_text.empty() && m_fontSize <= FontRenderTexture::kPaintedFontSize;
}

// False means only that a picture is needed but IsUseReserveResource does not allow it now. True
// does not promise a picture: none may be needed, or painting may have failed.
bool CCZ4FontEx::SetRenderTexture() {
    if (!IsNeedRenderTexture())
        return true;
    if (!IsUseReserveResource())
        return false;
    MakeRenderTextureFont();
    return true;
}

void CCZ4FontEx::MakeRenderTextureFont() {
    RemoveRenderTextureFont();
    updateSpecialStringForm();
    SetStyleFontParse();
    // Checked again after parsing, since the text and the style font may have changed in the two
    // calls above.
    if (!m_styleFont.isValid() || !IsNeedRenderTexture())
        return;
    // Noted before painting, so that updateRenderTexture can later tell whether the picture still
    // matches the label.
    m_paintedWith = pictureSettings();
    m_renderTexture = FontRenderTexture::paint(m_styleFont, m_fontSize, pictureArea(), m_paintedWith.pixelsPerUnit);
    if (!m_renderTexture) {
        // After a failed attempt caching is switched off, so the label does not try again at every
        // frame and draw takes the direct way.
        m_fontCacheType = kFontCacheNone;
        return;
    }
    addChild(m_renderTexture, 0, kRenderTextureTag);
    tintRenderTexture();
}

void CCZ4FontEx::RemoveRenderTextureFont() {
    removeChild(m_renderTexture);
    // The pointer must be cleared as well, since draw and updateRenderTexture take it as the sign
    // that a picture exists.
    m_renderTexture = nullptr;
}

void CCZ4FontEx::RestoreRenderTextureFont() {
    if (m_renderTexture)
        RemoveRenderTextureFont();
}

void CCZ4FontEx::SetReserveRenderTexture(bool reserve) {
    if (reserve)
        RestoreRenderTextureFont();
}

CCZ4FontEx::PictureSettings CCZ4FontEx::pictureSettings() {
    // Whatever is listed here makes updateRenderTexture paint anew when it changes.
    return {m_shadow, m_outline, m_dimmed, m_styleFont.recorder().pixelsPerUnit()};
}

/// The ink of all letters, with their outline or shadow.
Rect CCZ4FontEx::pictureArea() const {
    const cLetterList& letters = m_styleFont.getLetters();
    const std::vector<Rect> lines = letters.GetLetterRect(0, letters.size() - 1);
    Rect ink = lines.empty() ? Rect() : lines.front();
    for (const Rect& line : lines)
        ink = ink.united(line);
    ink.origin.y += m_styleFont.getVerticalOffset();
    // The margin is a fraction of the font size and goes on all four sides, whatever the shadow's
    // direction. At size 32 an outline of -0.1 gives 3.2, and a shadow offset of (0.03, 0.04),
    // which is 0.05 long, gives 1.6. With both on, the outline decides.
    const float reach = m_fontSize * (m_outline.on  ? std::abs(m_outline.thickness)
                                      : m_shadow.on ? m_shadow.offset.length()
                                                    : 0);
    return Rect::fromEdges(ink.minX() - reach, ink.minY() - reach, ink.maxX() + reach, ink.maxY() + reach);
}

void CCZ4FontEx::updateRenderTexture(const Mat4& parentTransform) {
    if (!IsNeedRenderTexture())
        return RestoreRenderTextureFont();
    // The scale is followed before the settings are compared, because pictureSettings reads
    // pixelsPerUnit from this same recorder. On false the present picture, if there is one, stays
    // untouched.
    if (!m_styleFont.recorder().followScale(parentTransform * getNodeToParentTransform()))
        return;
    // A label that was outside the running scene did not hear of a lost surface.
    if (m_renderTexture && (m_renderTexture->isLost() || m_paintedWith != pictureSettings()))
        RemoveRenderTextureFont();
    if (m_renderTexture)
        tintRenderTexture();
    else
        SetRenderTexture();
}

// Needs a picture. Node color, opacity and global order are put on the sprite, so changing them
// costs no new painting.
void CCZ4FontEx::tintRenderTexture() {
    Sprite* picture = m_renderTexture->getSprite();
    picture->setColor(getColor());
    picture->setOpacity(adjustDrawColor(m_textColor).a);
    picture->setGlobalZOrder(getGlobalZOrder());
}
