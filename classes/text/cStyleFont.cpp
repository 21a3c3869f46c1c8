// The style font's life, its parse and its measuring of single letters.

#include "text/cStyleFont.h"

#include "text/ArabicText.h"
#include "text/CCZ4FontEx.h"
#include "text/MarkUp.h"
#include "z4/text/Z4StringConvert.h"
#include "z4render/layer/CCZ4UILayer.h"

cStyleFont::cStyleFont() {
    // Runs when the renderer reaches the command that draw() queued, and draws with the transform
    // stored there. It captures this object, so the command belongs to one instance and must not
    // be copied to another.
    m_command.func = [this] { drawImmediately(m_drawTransform); };
}

// Delegates first so that the copy gets a callback bound to itself; the assignment then brings
// over only the text state.
cStyleFont::cStyleFont(const cStyleFont& other) : cStyleFont() {
    *this = other;
}

// The draw command, its transform and m_paintsRenderTexture are left as they are in the target.
cStyleFont& cStyleFont::operator=(const cStyleFont& other) {
    if (this == &other)
        return *this;
    m_owner = other.m_owner;
    m_fixedDigit = other.m_fixedDigit;
    m_text = other.m_text;
    m_subFont = z4Share(other.m_subFont);
    setDirtyZ4FontRenderState();
    return *this;
}

void cStyleFont::setCCZ4Font(CCZ4FontEx* label) {
    m_owner = label;
    makeSubFont();
}

// The sub font is loaded at the glyph size of the main one, so one letter scale serves both faces.
// With no font on the owner, or with sub fonts switched off, m_subFont keeps what it held.
void cStyleFont::makeSubFont() {
    const Z4Font* font = m_owner ? m_owner->getZ4Font() : nullptr;
    if (s_enableSubFont && font)
        m_subFont.reset(Z4Font::Font(font->GetSubFontFileName(), font->GetGlyphSize()));
}

void cStyleFont::Clear() {
    m_owner = nullptr;
    m_fixedDigit.reset();
    m_text = {};
    m_subFont.reset();
    setDirtyZ4FontRenderState();
}

// Everything that dereferences m_owner or calls face() relies on this check. A missing sub font
// only matters while s_enableSubFont is on.
bool cStyleFont::isReady() const {
    return m_owner && m_owner->getZ4Font() && (m_subFont || !s_enableSubFont);
}

// Parsing

bool cStyleFont::needsStyles(const std::string& text) const {
    // Reads m_owner unchecked and m_text.rightToLeft as already set, so parse() calls it only
    // after both are settled.
    return s_compulsoryUse || m_text.rightToLeft || m_owner->getOutline().on ||
           text.find(STYLE_BEGIN_START) != text.npos || text.find(TOOLTIP_BEGIN_START) != text.npos;
}

void cStyleFont::parse() {
    // Cleared before the check, so an owner without text or fonts ends up with no letters and
    // isValid() false.
    m_text = {};
    if (!isReady() || m_owner->getText().empty())
        return;
    CCZ4FontEx& label = *m_owner;
    const std::string& text = label.getText();
    const std::u32string characters = Z4StringConvert::Utf8ToUtf32(text);
    // Has to be known before needsStyles(), which reads it, and before adjustLayout(), which
    // reorders each line by it.
    m_text.rightToLeft = ArabicText::checkArabic(characters);

    if (needsStyles(text)) {
        m_text.valid = true;
        parseText(m_text.rightToLeft ? ArabicText::replaceArabicGraphic(characters) : text);
        adjustLayout();
    }
    // Called for a plain label too, and after the layout, so that the new bounds are there to be
    // read.
    label.resizeText();
    setDirtyZ4FontRenderState();
}

void cStyleFont::parseText(Utf8View text) {
    if (!isReady() || !text.isGiven())
        return;
    CCZ4FontEx& label = *m_owner;
    // Style scales are worked out for the requested font size; fontScale() later corrects them
    // when the label has shrunk.
    MarkUp markUp = MarkUp::parse(text, {.fontSize = label.getRequestedFontSize(),
                                         .glyphSize = static_cast<float>(label.getGlyphSize()),
                                         .ignoreTooltips = label.isIgnoreTooltip(),
                                         .underlineTooltips = CCZ4FontEx::s_bToolTipUnderLine,
                                         .inBaseFont = [this](char32_t code) { return checkBaseFont(code); }});
    m_text.parsed = std::move(markUp.letters);
    m_text.letters = m_text.parsed;
    m_text.styles = std::move(markUp.styles);
    m_text.underlines = std::move(markUp.underlines);
    // The loop below only adds links, so those of the previous text have to go first.
    label.ClearReserveHyperLinkInfo();
    for (const MarkUp::Link& link : markUp.links)
        label.ReserveHyperLinkInfo(link.letters.first, link.letters.last, link.address, CCZ4FontEx::m_pTooltipFunc);
    setDirtyZ4FontRenderState();
}

// Without a text or a label the caller's lists stay untouched.
void cStyleFont::ParseTextLogic(cStyleList& styles, cLetterList& letters, Utf16View text, const CCZ4FontEx* label) {
    if (!text.isGiven() || !label)
        return;
    // A null font makes every character count as one of the base font, the same answer
    // checkBaseFont() gives with sub fonts off.
    Z4Font* font = s_enableSubFont ? label->getZ4Font() : nullptr;
    const auto glyphSize = static_cast<float>(label->getGlyphSize());
    MarkUp markUp = MarkUp::parse(
        Z4StringConvert::Utf16ToUtf8(text),
        {.fontSize = glyphSize, .glyphSize = glyphSize, .stylesOnly = true, .inBaseFont = [font](char32_t code) {
             return !font || font->GetFace().HasGlyph(code);
         }});
    styles = std::move(markUp.styles);
    letters = std::move(markUp.letters);
}

// Measuring

FTFont& cStyleFont::face(bool main) const {
    // Without a sub font, the main font answers for both. Needs isReady().
    return (main || !m_subFont ? m_owner->getZ4Font() : m_subFont.get())->GetFace();
}

float cStyleFont::fontScale(int style) const {
    if (!isReady())
        return CCZ4UILayer::s_defaultFontSize;
    const CCZ4FontEx& label = *m_owner;
    const stLetterStyle* found = m_text.styles.get(style);
    if (!found)
        return label.getFontScale();
    const float requested = label.getRequestedFontSize();
    // A style of scale 0.5 in a label requested at 20 but shrunk to 10 gives 0.5 * (10 / 20) =
    // 0.25. A requested size of 0 gives 0 instead of a division by zero, and render() skips such
    // letters.
    return requested > 0 ? found->scale * (label.getFontSize() / requested) : 0;
}

float cStyleFont::fontLineHeight(bool main) const {
    return isReady() ? face(main).LineHeight() : 0;
}

// Changes only the measuring: with '0' fixed, a '1' gets the box and advance of '0', while
// render() still draws the '1'.
char32_t cStyleFont::measuredAs(char32_t code) const {
    return m_fixedDigit && ArabicText::checkNumber(code) ? *m_fixedDigit : code;
}

Z4FontBox cStyleFont::letterBox(char32_t code, bool main) const {
    return isReady() ? face(main).BBox(measuredAs(code)) : Z4FontBox{};
}

float cStyleFont::letterAdvance(char32_t code, bool main) const {
    return isReady() ? face(main).Advance(measuredAs(code)) : 0;
}

bool cStyleFont::checkBaseFont(char32_t code) const {
    return !s_enableSubFont || !isReady() || face(true).HasGlyph(code);
}

// The new widths reach the letters only when the next layout measures them again.
void cStyleFont::setFixedNumberFontSize(char digit, bool on) {
    m_fixedDigit = on ? std::optional<char32_t>(digit) : std::nullopt;
    if (m_owner)
        m_owner->setLayoutDirty();
}

// The font and the scale come first because the measures below depend on them. The box stays in
// glyph units, so its users multiply by the scale themselves, while width, height and advance are
// already in label units: a box from 1 to 9 at scale 0.5 has the width 4.
void cStyleFont::updateLetterInfoData(stLetterInfo& letter) const {
    letter.inBaseFont = checkBaseFont(letter.code);
    letter.notDrawn = letter.code == U' ' || letter.code == U'\n';
    letter.scale = fontScale(letter.style);
    letter.box = letterBox(letter.code, letter.inBaseFont);
    letter.width = (letter.box.upper.x - letter.box.lower.x) * letter.scale;
    letter.height = (letter.box.upper.y - letter.box.lower.y) * letter.scale;
    letter.advance = letterAdvance(letter.code, letter.inBaseFont) * letter.scale;
}
