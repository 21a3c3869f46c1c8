/*
 * Draws a text label with a shared font whose glyphs come in a few fixed sizes and are scaled to
 * the wanted font size. Setters store text, style and layout and mark what is out of date;
 * OnUpdateZ4FontRender then finds the offset, loads the style into the font and emits the glyphs.
 * Measuring goes through placeText, which works in glyph units, so its results must be multiplied
 * by the font scale. Underlines are a separate child, built during a visit and dropped by setText.
 */
#include "z4render/label/CCZ4Font.h"

#include "mirel2d/render/GLProgramCache.h"
#include "z4/text/Z4StringConvert.h"
#include "z4/text/Z4StringUtil.h"

#include <algorithm>
#include <array>
#include <utility>

namespace mirel2d {

namespace {

constexpr int kUnderlineZOrder = 100000;
/// From the baseline down to an underline, in font sizes.
constexpr float kUnderlineGap = 0.18f;
/// A text counts as fitting only with this many font sizes to spare.
constexpr float kFittingMargin = 0.15f;
constexpr size_t kLongestConvertedText = 2047;
/// Faint but readable both on the dark ground and on light cards, which no tint or opacity would be.
constexpr Color3B kDimmedText{0x6c, 0x80, 0x7e};

int glyphSizeOf(CCZ4Font::FontQuality quality) {
    constexpr std::array kSizes{16, 24, 32, 64, 128};
    // Quality 1 gives 16 and 5 gives 128. A quality of 0 wraps round to a huge unsigned index, so
    // it ends at 32 just as 6 does.
    const auto index = static_cast<std::uint32_t>(quality) - 1;
    return index < kSizes.size() ? kSizes[index] : 32;
}

/// Gives a shared font a label's word-break switch for one use.
class WordBreakScope {
public:
    WordBreakScope(Z4Font& font, bool useWordBreak) : m_layout(font.GetLayout()) {
        m_layout.setUseWordBreak(useWordBreak);
    }
    // Leaves the switch at true whatever it was before, so scopes on one font must not overlap:
    // the inner one would undo the outer one's setting.
    ~WordBreakScope() { m_layout.setUseWordBreak(true); }

private:
    FTLayout& m_layout;
};

} // namespace

CCZ4Font* CCZ4Font::fontWithFile(Utf8View file, float size, FontQuality quality) {
    return makeInitialized<CCZ4Font>([&](CCZ4Font& label) { return label.initWithFile(file, size, quality); });
}

bool CCZ4Font::initWithFile(Utf8View file, float size, FontQuality quality) {
    // A label is initialized once; with a font already in place the call fails and changes
    // nothing.
    if (m_font)
        return false;
    setName("Q9 Font");
    const int glyphSize = glyphSizeOf(quality == kQualityDefault ? s_defaultFontQuality : quality);
    m_font.reset(Z4Font::Font(std::string(file), glyphSize));
    if (!m_font)
        return false;
    // Needed before setFontSize, which divides by it: size 24 on glyphs of 32 gives a scale of
    // 0.75.
    m_glyphSize = glyphSize;
    setFontSize(size);
    m_isUTF8 = s_bDefaultTextEncodingIsUTF8;
    setGLProgram(GLProgramCache::instance().getGLProgram(GLProgramCache::kPositionTextureTextColor));
    return true;
}

void CCZ4Font::copyTextAndLook(const CCZ4Font& other) {
    m_font = z4Share(other.m_font);
    m_glyphSize = other.m_glyphSize;
    CCZ4Font::setFontSize(other.m_fontSize);
    m_isUTF8 = true; // as the stored text is
    CCZ4Font::setText(other.m_text);
    m_isUTF8 = other.m_isUTF8;
    m_textColor = other.m_textColor;
    m_shadow = other.m_shadow;
    m_outline = other.m_outline;
    setLayoutContent({other.m_layoutWidth, other.m_layoutHeight}, other.m_textAlignment, other.m_vertAlignment,
                     other.m_lineSpacing);
    // setLayoutContent has just made the content size equal to the layout size and switched the
    // layout on. The other label may differ in both, so these two lines must come after it.
    setContentSize(other.getContentSize());
    m_layout = other.m_layout;
}

// Text

void CCZ4Font::setText(Utf8View text) {
    // Copied first: the argument may be one of this label's own texts.
    std::string utf8(text);
    // The stored text is UTF-8 in either case. The length limit applies only to converted text;
    // UTF-8 input is kept whole.
    if (!m_isUTF8)
        utf8 = Z4StringConvert::WholeCharacters(Z4StringConvert::MbsToUtf8("euc-kr", text), kLongestConvertedText);
    m_metrics.clear();
    // A label that had no text is marked even if the new one is empty too; otherwise only a
    // changed text costs a new layout.
    if (m_text.empty() || m_text != utf8)
        setLayoutDirty();
    m_fullText.clear();
    m_text = std::move(utf8);
    // The bars were measured for the old text. The next visit builds new ones if the underline is
    // still on.
    removeUnderline();
}

// Shortens the text until it fits the width together with the suffix. If "abc.." fits and "abcd.."
// does not, "abc.." is shown. At least one letter stays, even if it is too wide with the suffix.
void CCZ4Font::setTextCanonical(Utf8View text, float width, Utf8View suffix) {
    // Copied before setText, which may overwrite the string that the suffix points into.
    const std::string ending(suffix);
    setText(text);
    // Without the layout the text is measured as one unwrapped line. The encoding is forced to
    // UTF-8 because the pieces are cut from m_text, which setText would otherwise convert a second
    // time.
    const bool layout = std::exchange(m_layout, false);
    const bool isUTF8 = std::exchange(m_isUTF8, true);

    // At width 100 and font size 20 the margin is 3, so a text 97 wide or wider is tried letter by
    // letter. If all of it still fits along with the suffix, it is shown whole and without the
    // suffix.
    if (width <= getTextBounding().size.width + kFittingMargin * getFontSize()) {
        const std::string whole = m_text;
        std::string shown = whole;
        for (size_t start = 0, end = 0; start < whole.size(); start = end) {
            end = endOfNextLetter(whole, start);
            setText(whole.substr(0, end) + ending);
            if (getTextBounding().size.width > width) {
                // Here start is the end of the last piece that fitted.
                shown = whole.substr(0, start > 0 ? start : end) + ending;
                break;
            }
        }
        setText(shown);
        // Must follow the last setText, which clears m_fullText.
        if (shown != whole)
            m_fullText = whole;
    }
    m_layout = layout;
    m_isUTF8 = isUTF8;
}

size_t CCZ4Font::endOfNextLetter(const std::string& text, size_t start) const {
    return static_cast<size_t>(z4UTF8CharNextIndex(text, static_cast<int>(start)));
}

// Governs only texts set from now on; the stored one is UTF-8 already. Before a font is loaded the
// call has no effect.
void CCZ4Font::setTextEncoding(bool isUTF8) {
    if (m_font)
        m_isUTF8 = isUTF8;
}

bool CCZ4Font::isValidText() const {
    return hasText() && m_font->CheckUTF8TextIsValid(m_text);
}

// Without text the result is -1 and not 0, so check it before adding it to anything.
int CCZ4Font::getUnicodeCount() const {
    return hasText() ? Z4StringConvert::Utf8CharCount(m_text) : -1;
}

// Measured on first use and kept until the text is set again, which also ends the life of the
// returned pointer. The font scale is not applied to the values.
const Z4CharMetric* CCZ4Font::getSimpleMetric() {
    if (!hasText())
        return nullptr;
    if (m_metrics.empty())
        m_metrics = m_font->GetFace().Metrics(m_text);
    return m_metrics.data();
}

// Size, colour and effects

void CCZ4Font::setFontSize(float size) {
    if (size != m_fontSize)
        setLayoutDirty();
    m_fontSize = size;
    // Worked out even for an unchanged size, since the glyph size may be new, as in
    // copyTextAndLook.
    m_fontScale = size / static_cast<float>(m_glyphSize);
}

Color4B CCZ4Font::shownTextColor(const Color4B& color) const {
    return m_dimmed ? Color4B::from(kDimmedText, color.a) : color;
}

void CCZ4Font::setOpacity(std::uint8_t opacity) {
    if (opacity != getOpacity())
        setDirtyZ4FontRenderState();
    CCZ4Node::setOpacity(opacity);
}

void CCZ4Font::setColor(const Color3B& color) {
    if (color != getColor())
        setDirtyZ4FontRenderState();
    CCZ4Node::setColor(color);
}

void CCZ4Font::setShadow(const Color4B& color, const Vec2& offset) {
    restyle(m_shadow.color, color);
    restyle(m_shadow.offset, offset);
    enableShadow(true);
}

// Shadow and outline exclude each other: switching one on switches the other off, but switching it
// off does not bring the other back.
void CCZ4Font::enableShadow(bool enable) {
    restyle(m_shadow.on, enable);
    if (enable)
        restyle(m_outline.on, false);
}

void CCZ4Font::setOutline(const Color4B& color, float thickness, int count) {
    restyle(m_outline.color, color);
    restyle(m_outline.thickness, thickness);
    restyle(m_outline.count, count);
    enableOutline(true);
}

void CCZ4Font::enableOutline(bool enable) {
    restyle(m_outline.on, enable);
    if (enable)
        restyle(m_shadow.on, false);
}

void CCZ4Font::setUnderLine(const Color4B& color) {
    m_underlineColor = color;
    m_underline = true;
}

// Layout

void CCZ4Font::setLayoutDirty() {
    // A new layout always needs a new rendering, but not the reverse: a change of colour marks
    // only the render state and spares the measuring.
    m_layoutDirty = true;
    setDirtyZ4FontRenderState();
}

void CCZ4Font::setLayoutContent(const Size& size, TextAlignment horizontal, VertAlignment vertical,
                                float lineSpacing) {
    setContentSize(size);
    m_layout = true;
    m_layoutWidth = size.width;
    m_layoutHeight = size.height;
    m_textAlignment = horizontal;
    m_vertAlignment = vertical;
    m_lineSpacing = lineSpacing;
    setLayoutDirty();
}

// Unlike setLayoutContent, this leaves the content size and the layout height alone; with
// kVertNone the height plays no part in getTextBounding.
void CCZ4Font::setLayoutWrapWidth(float width, TextAlignment horizontal, float lineSpacing) {
    setLayoutWidth(width);
    setTextAlignment(horizontal);
    setLineSpacing(lineSpacing);
    restyle(m_layout, true);
    restyle(m_vertAlignment, kVertNone);
}

void CCZ4Font::enableLayout(bool enable) {
    if (std::exchange(m_layout, enable) != enable)
        setLayoutDirty();
}

void CCZ4Font::setVerticalAlignment(VertAlignment alignment) {
    if (std::exchange(m_vertAlignment, alignment) != alignment)
        setLayoutDirty();
}

void CCZ4Font::getOffset(float* x, float* y) const {
    if (x)
        *x = m_offset.x;
    if (y)
        *y = m_offset.y;
}

// Works in glyph units, so the wrap width is divided by the scale: 150 at a scale of 0.75 breaks
// lines at 200. Without a layout the text is a single endless line.
FTLayout::Text CCZ4Font::placeText(Utf8View text) const {
    if (!m_layout)
        return m_font->GetLayout().place(text, FTLayout::kEndless, FTLayout::kLeft, 1);
    const WordBreakScope scope(*m_font, m_useWordBreak);
    return m_font->GetLayout().place(text, m_layoutWidth / m_fontScale, m_textAlignment, m_lineSpacing);
}

// The origin is the shift to give the text, not the corner of its box. With a layout height of 100
// and a text from -30 to 10, top gives 90, centre 60 and bottom 30, which puts the text at 60 to
// 100, 30 to 70 and 0 to 40.
Rect CCZ4Font::getTextBounding() {
    if (!hasText())
        return {};
    const Z4FontBox box = placeText(m_text).box;
    const float low = box.lower.y * m_fontScale;
    const float high = box.upper.y * m_fontScale;
    Rect bounding(0, 0, box.upper.x * m_fontScale, high - low);
    switch (m_layout ? m_vertAlignment : kVertNone) {
    case kVertTop:
        bounding.origin.y = m_layoutHeight - high;
        break;
    case kVertCenter:
        bounding.origin.y = (m_layoutHeight - high - low) / 2;
        break;
    case kVertBottom:
        bounding.origin.y = -low;
        break;
    default:
        break;
    }
    return bounding;
}

void CCZ4Font::adjustOffsetByVAlign() {
    Vec2 offset;
    // Without a layout the offset is simply zero and the dirty mark stays; with one, the old
    // offset is kept until something marks the layout again.
    if (m_layout) {
        if (!m_font || !m_layoutDirty)
            return;
        // Measured before the mark goes: it is what tells a subclass to lay its text out again.
        offset = getTextBounding().origin;
        m_layoutDirty = false;
    }
    setOffset(offset.x, offset.y);
}

// Scale

void CCZ4Font::setScaling(bool relative, Vec2 native) {
    // Read under the old settings; after the change the getters would divide by the new native
    // scale and give a wrong logical one.
    const Vec2 logical{getScaleX(), getScaleY()};
    m_relativeScale = relative;
    m_nativeScale = native;
    setScale(logical.x, logical.y);
}

void CCZ4Font::setRelativeScale(bool on) {
    if (on != m_relativeScale)
        setScaling(on, m_nativeScale);
}

void CCZ4Font::setNativeScale(const Vec2& scale) {
    setScaling(m_relativeScale, scale);
}

// The node stores the product: a logical scale of 2 with an applied native scale of 0.5 is kept as
// 1, and getScaleX divides to give 2 again.
void CCZ4Font::setScaleX(float scale) {
    Node::setScaleX(scale * appliedNativeScale().x);
}

void CCZ4Font::setScaleY(float scale) {
    Node::setScaleY(scale * appliedNativeScale().y);
}

// A native scale of 0 has wiped out the logical one; 1 lets the label come back with the next native scale.

float CCZ4Font::getScaleX() const {
    const float native = appliedNativeScale().x;
    return native != 0 ? Node::getScaleX() / native : 1;
}

float CCZ4Font::getScaleY() const {
    const float native = appliedNativeScale().y;
    return native != 0 ? Node::getScaleY() / native : 1;
}

// Drawing

void CCZ4Font::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags) {
    // Children are prepared before the base class visits them, so a new underline appears in the
    // same frame as its text.
    if (isVisible())
        prepareChildren(parentTransform);
    CCZ4Node::visit(renderer, parentTransform, flags);
}

void CCZ4Font::prepareChildren(const Mat4& /*parentTransform*/) {
    drawUnderline();
}

void CCZ4Font::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    if (!addRenderQueue(renderer, getGlobalZOrder(), multipleParentTransform(transform)))
        CCZ4Node::draw(renderer, transform, flags);
}

void CCZ4Font::onDraw(const Mat4& transform, std::uint32_t /*flags*/) {
    // The transform passed in must not have been through multipleParentTransform yet, since that
    // is applied here.
    if (hasText())
        drawImmediately(multipleParentTransform(transform));
}

// The font is shared, so the switches for both effects are written even when off; otherwise an
// effect left on by another label would show up here.
void CCZ4Font::applyStyleToFont() {
    m_font->SetFontSize(getFontSize());
    m_font->SetTextColor(adjustDrawColor(shownTextColor(m_textColor)));
    m_font->EnableShadow(m_shadow.on);
    if (m_shadow.on)
        m_font->SetShadow(adjustDrawColor(m_shadow.color), m_shadow.offset);
    m_font->EnableOutline(m_outline.on);
    if (m_outline.on) {
        // The font adds up one layer of the colour for every four of the count.
        Z4ColorB color = adjustDrawColor(m_outline.color);
        // An alpha of 200 with a count of 8 makes two layers of 100 each. The lower bound of 1
        // keeps a faint outline from vanishing, and counts below 4 are left out because count / 4
        // would be zero.
        if (color.a != 0 && m_outline.count >= 4)
            color.a = static_cast<std::uint8_t>(std::max(1, color.a / (m_outline.count / 4)));
        m_font->SetOutline(color, m_outline.thickness, m_outline.count);
    }
}

// The glyphs go to the sink if there is one, otherwise to this label. Having no text counts as
// success.
bool CCZ4Font::OnUpdateZ4FontRender(Z4FontRenderI* sink) {
    if (!hasText())
        return true;
    adjustOffsetByVAlign();
    applyStyleToFont();
    // Opened only after adjustOffsetByVAlign, which may measure through placeText; the scope in
    // there ends by setting the switch to true.
    const WordBreakScope scope(*m_font, m_useWordBreak);
    // The same conversion as in placeText, so that the drawn lines break where the measured ones
    // did.
    const float lineLength = m_layoutWidth / m_fontScale;
    if (m_layout && sink)
        m_font->RenderLayoutI(*sink, m_offset.x, m_offset.y, m_text, lineLength, m_textAlignment, m_lineSpacing);
    else if (m_layout)
        m_font->RenderLayout(*this, m_offset.x, m_offset.y, m_text, lineLength, m_textAlignment, m_lineSpacing);
    else if (sink)
        m_font->RenderTextI(*sink, m_offset.x, m_offset.y, m_text);
    else
        m_font->RenderText(*this, m_offset.x, m_offset.y, m_text);
    return true;
}

// Measures any text with this label's settings without changing its own. The returned list is
// overwritten by the next call.
const std::vector<CCZ4Font::stMultiLine>& CCZ4Font::multilineCalculate(Utf8View text) {
    m_lines.clear();
    if (!m_font)
        return m_lines;
    // At font size 20 a bar 2 thick has its top 3.6 below the baseline and its lower edge at -5.6,
    // which is the value stored for each line.
    const float barY = barUnder({}, 0, m_underlineSize).minY();
    const FTLayout::Text placed = placeText(text);
    for (const FTLayout::Line& line : placed.lines)
        m_lines.push_back({line.width * m_fontScale, barY});
    return m_lines;
}

Rect CCZ4Font::barUnder(Vec2 start, float width, int height) const {
    const float top = start.y - kUnderlineGap * m_fontSize;
    return Rect::fromEdges(start.x, top - static_cast<float>(height), start.x + width, top);
}

std::vector<CCZ4Underline::Bar> CCZ4Font::underlineBars() {
    std::vector<CCZ4Underline::Bar> bars;
    if (!hasText())
        return bars;
    // The origin is already in label units, while line starts and widths are in glyph units and
    // need the scale.
    const Vec2 origin = getTextBounding().origin;
    const FTLayout::Text placed = placeText(m_text);
    for (const FTLayout::Line& line : placed.lines)
        bars.push_back({barUnder(origin + line.start * m_fontScale, line.width * m_fontScale, m_underlineSize),
                        m_underlineColor});
    return bars;
}

void CCZ4Font::drawUnderline() {
    // An existing node is left alone, so the bars are not measured again on every visit.
    if (!m_underline || m_underlineNode)
        return;
    m_underlineNode = makeRef<CCZ4Underline>(underlineBars());
    addChild(m_underlineNode, kUnderlineZOrder);
}

void CCZ4Font::removeUnderline() {
    removeChild(m_underlineNode);
    m_underlineNode = nullptr;
}

} // namespace mirel2d
