// The styled label's creation, text and size.

#include "text/CCZ4FontEx.h"

#include "LeadingNumber.h"
#include "TextFormat.h"
#include "mirel2d/input/EventListener.h"
#include "text/CFontCachingComponent.h"
#include "text/MarkUp.h"
#include "text/cStringTable.h"
#include "z4/file/Z4FileUtils.h"
#include "z4/system/Z4MessageBox.h"
#include "z4render/layer/CCZ4UILayer.h"

#include <algorithm>
#include <utility>

using namespace mirel2d;

namespace {

// Loads a label's font, takes its text and finds the size at which it fits. Layout waits until
// SetStyleFontParse is asked for it, and runs only when the dirty mark or a change in the recorded
// settings calls for it. Two sizes are kept apart: m_requestedFontSize is what setFontSize was
// given, while fitsAt changes only the size in use, so each parse can start from the requested one
// again.
constexpr float kSmallestAutoSize = 8;
constexpr int kAutoSizeTries = 8;

std::string without(char unwanted, Utf8View text) {
    std::string rest(text);
    std::erase(rest, unwanted);
    return rest;
}

} // namespace

// Creation

CCZ4FontEx* CCZ4FontEx::fontWithFile(Utf8View file, float size, FontQuality quality) {
    return makeInitialized<CCZ4FontEx>(&CCZ4FontEx::initWithFile, file, size, quality);
}

std::string CCZ4FontEx::getFontFilenameWithIgnoreList(Utf8View file) {
    const std::string name(file);
    const bool ignored = !file.isGiven() || std::ranges::find(IgnoreFontNames, name) != IgnoreFontNames.end();
    return ignored ? CCZ4UILayer::s_defaultFontName : name;
}

// Works once per label. A font that fails goes on the ignore list, so later labels turn straight
// to the default one; the default itself is not put there.
bool CCZ4FontEx::initWithFile(Utf8View file, float size, FontQuality quality) {
    if (m_font)
        return false;
    // Popups are off while fonts are tried, since the default font may still make up for a
    // failure. The old state comes back before either return.
    const bool notified = Z4FileUtils::GetIsPopupNotify();
    Z4FileUtils::SetIsPopupNotify(false);
    const std::string name = getFontFilenameWithIgnoreList(file);
    bool loaded = CCZ4Font::initWithFile(name, size, quality);
    if (!loaded && name != CCZ4UILayer::s_defaultFontName) {
        IgnoreFontNames.push_back(name);
        loaded = CCZ4Font::initWithFile(CCZ4UILayer::s_defaultFontName, size, quality);
    }
    Z4FileUtils::SetIsPopupNotify(notified);
    if (!loaded) {
        Z4MessageBox(formatText("Get Font data from file(%s) failed!", name), "Notification", "OK");
        return false;
    }
    m_styleFont.setCCZ4Font(this);
    addComponent(CFontCachingComponent::Create());
    return true;
}

CCZ4FontEx::CCZ4FontEx() = default;
CCZ4FontEx::~CCZ4FontEx() = default;

CCZ4FontEx::CCZ4FontEx(const CCZ4FontEx& other) : CCZ4FontEx() {
    *this = other;
}

CCZ4FontEx& CCZ4FontEx::operator=(const CCZ4FontEx& other) {
    if (this == &other)
        return *this;
    RemoveRenderTextureFont();
    RemoveTouchEventListener();
    copyTextAndLook(other);
    m_styleFont = other.m_styleFont;
    // The style font works on one label, so after the copy it has to be tied to this label and not
    // to the other.
    m_styleFont.setCCZ4Font(this);
    m_fontCacheType = other.m_fontCacheType;
    m_autoSizeType = other.m_autoSizeType;
    m_specialStringForms = other.m_specialStringForms;
    m_requestedFontSize = other.m_requestedFontSize;
    m_wordWrap = other.m_wordWrap;
    m_abbreviate = other.m_abbreviate;
    m_abbreviationWidth = other.m_abbreviationWidth;
    m_hyperLinks = other.m_hyperLinks;
    m_ignoreTooltip = other.m_ignoreTooltip;
    return *this;
}

// Text

void CCZ4FontEx::setText(Utf8View given) {
    // Cleaned before the comparison, as m_text holds cleaned text: setting the same raw text again
    // is then seen as no change.
    std::string text = without('\r', given);
    ReplaceMultipleStyleID(text);
    if (text == m_text)
        return;
    RemoveAllStyleUnderLine();
    RemoveRenderTextureFont();
    m_hyperLinks.clear();
    CCZ4Font::setText(text);
    // The picture waits for `draw`: colour or box often change next, and a text may be set only to be measured.
    if (IsNeedRenderTexture())
        updateSpecialStringForm();
    SetTouchEventListener();
}

// With 255,0,0 and 0,255,0 registered, index 1 turns its opening tag into a style tag for 0,255,0
// and its closing tag into STYLE_END. Index 2 is unknown, so both tags are cut out and the words
// between them stay.
void CCZ4FontEx::ReplaceMultipleStyleID(std::string& text) const {
    constexpr std::string_view kStart = MULTIPLE_STYLE_BEGIN_START;
    for (size_t start = text.find(kStart); start != text.npos; start = text.find(kStart)) {
        const size_t equals = text.find(MULTIPLE_INDEX_START, start);
        // Without an equals sign this search starts at npos and finds nothing, so one check covers
        // both missing parts.
        const size_t end = text.find(MULTIPLE_STYLE_BEGIN_LAST, equals);
        if (end == text.npos)
            return;
        const int index = leadingInt(std::string_view(text).substr(equals + 1, end - equals - 1));
        const bool known = index >= 0 && std::cmp_less(index, m_multipleStyleIds.size());
        std::string opening;
        if (known)
            opening.append(STYLE_BEGIN_START).append(m_multipleStyleIds[index]).append(STYLE_BEGIN_LAST);
        text.replace(start, end + 1 - start, opening);

        const size_t closing = text.find(MULTIPLE_STYLE_END);
        if (closing == text.npos)
            return;
        text.replace(closing, MULTIPLE_STYLE_END.size(), known ? STYLE_END : "");
    }
}

void CCZ4FontEx::setTextCanonical(Utf8View text, int maxLines) {
    if (maxLines <= 0)
        return;
    setText(text);
    if (getTextBounding().size.height <= m_layoutHeight)
        return;

    // A copy, because setText below replaces m_text with the cut text; m_fullText is set after
    // that to keep the whole.
    const std::string whole = m_text;
    const bool isUTF8 = std::exchange(m_isUTF8, true);
    if (!m_styleFont.isValid()) {
        CCZ4Font::setTextCanonical(whole, m_layoutWidth, "...");
    } else if (const std::optional<std::string> cut = m_styleFont.cutToLines(maxLines)) {
        setText(*cut);
        m_fullText = whole;
    }
    m_isUTF8 = isUTF8;
}

/// A tag that was cut in two would show as text.
size_t CCZ4FontEx::endOfNextLetter(const std::string& text, size_t start) const {
    return CCZ4Font::endOfNextLetter(text, start + MarkUp::leadingTagsLength(std::string_view(text).substr(start)));
}

void CCZ4FontEx::setIgnoreTooltip(bool ignore) {
    if (std::exchange(m_ignoreTooltip, ignore) == ignore)
        return;
    m_hyperLinks.clear();
    setLayoutDirty();
}

void CCZ4FontEx::updateSpecialStringForm() {
    if (m_text.empty() || m_specialStringForms.empty())
        return;
    const cStringTable& table = *cStringTable::sharedClass();
    // Line breaks are left out on both sides, so a text that is broken differently from its table
    // entry still matches.
    const std::string shown = without('\n', m_text);
    const auto form = std::ranges::find_if(m_specialStringForms, [&](const auto& entry) {
        return without('\n', table.getText(entry.first).c_str()) == shown;
    });
    if (form == m_specialStringForms.end())
        return;
    const _stringTableData* look = table.getTableData(form->second);
    if (!look) {
        m_specialStringForms.erase(form);
        return;
    }
    table.cloneFontProperty(form->second, this);
    setTextAlignment(static_cast<TextAlignment>(look->horizontalAlignment));
    setVerticalAlignment(static_cast<VertAlignment>(look->verticalAlignment));
}

// Size and layout

void CCZ4FontEx::setFontSize(float size) {
    // Only a new request marks the layout, but the size in use is set each time, as shrinking may
    // have left it below the same request.
    if (std::exchange(m_requestedFontSize, size) != size)
        setLayoutDirty();
    CCZ4Font::setFontSize(size);
}

CCZ4FontEx::LayoutSettings CCZ4FontEx::layoutSettings() const {
    // The content size counts only while shrinking is on; otherwise a change of it alone needs no
    // new parse.
    return {m_layout,           m_layoutWidth, m_textAlignment,
            m_vertAlignment,    m_lineSpacing, m_autoSizeType == kAutoSizeOff ? Size() : getContentSize(),
            m_autoSizeType,     m_wordWrap,    m_abbreviate,
            m_abbreviationWidth};
}

bool CCZ4FontEx::IsNeedStyleFontParse() const {
    // Before the first parse m_parsedWith is empty and so differs from whatever the settings are.
    return m_layoutDirty || m_parsedWith != layoutSettings();
}

bool CCZ4FontEx::SetStyleFontParse() {
    if (!IsNeedStyleFontParse())
        return true;
    m_parsedWith = layoutSettings();
    CCZ4Font::setFontSize(m_requestedFontSize); // what an earlier text was shrunk to does not last
    m_styleFont.parse();
    // Cleared after the parse, so that a mark set on the way does not cause another.
    m_layoutDirty = false;
    if (!m_styleFont.isValid()) {
        const Vec2 offset = CCZ4Font::getTextBounding().origin;
        setOffset(offset.x, offset.y);
    }

    RemoveRenderTextureFont();
    removeUnderline();
    MakeStyleUnderLine();
    ParsingHyperLinkInfo();
    return true;
}

// Measures without parsing, which getTextBounding would do, so fitsAt can try sizes on the layout
// at hand.
Rect CCZ4FontEx::currentBounding() {
    return m_styleFont.isValid() ? m_styleFont.getBounding() : CCZ4Font::getTextBounding();
}

Rect CCZ4FontEx::getTextBounding() {
    SetStyleFontParse();
    return currentBounding();
}

bool CCZ4FontEx::IsIncludeSize(eFontAutoSizeType type, const Size& outer, const Size& inner) {
    const bool checksWidth = type == kAutoSizeWidth || type == kAutoSizeBoth;
    const bool checksHeight = type == kAutoSizeHeight || type == kAutoSizeBoth;
    // A side that the type does not name counts as fitting, and equal sizes fit.
    return (!checksWidth || outer.width >= inner.width) && (!checksHeight || outer.height >= inner.height);
}

/// Leaves the text laid out at that size.
bool CCZ4FontEx::fitsAt(float size) {
    if (size != m_fontSize) {
        CCZ4Font::setFontSize(size);
        if (m_styleFont.isValid())
            m_styleFont.adjustLayout();
    }
    return IsIncludeSize(m_autoSizeType, getContentSize(), currentBounding().size);
}

/// Searches by halving for the largest size that fits. When none does, the last and smallest one tried stays.
void CCZ4FontEx::resizeText() {
    if (m_autoSizeType == kAutoSizeOff || fitsAt(m_requestedFontSize))
        return;
    float low = kSmallestAutoSize;
    float high = m_requestedFontSize;
    // For a request of 32 and a text that fits up to 17: 20 is too big, 14 and 17 fit, 18.5 and
    // 17.75 do not; then the range is below 1 and low is 17. A request under 9 leaves no range to
    // halve and keeps its size.
    for (int tries = 0; tries < kAutoSizeTries && high - low >= 1; ++tries) {
        const float size = (low + high) / 2;
        if (fitsAt(size))
            low = size;
        else
            high = size;
    }
    // The last try may have been too big, so the best size is laid out again.
    if (low > kSmallestAutoSize)
        fitsAt(low);
}
