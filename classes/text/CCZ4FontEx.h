#pragma once

#include "text/FontRenderTexture.h"
#include "text/cStyleFont.h"
#include "z4render/label/CCZ4Font.h"

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace mirel2d {
class Event;
class TouchListener;
} // namespace mirel2d

/// Which sides of its content size a label shrinks its text to fit. One that fits the width never wraps.
enum eFontAutoSizeType : std::int32_t { kAutoSizeOff, kAutoSizeWidth, kAutoSizeHeight, kAutoSizeBoth };

/// When a label of size 32 or less is shown as a cached picture.
enum eFontCacheType : std::int32_t { kFontCacheNone, kFontCacheWithEffect, kFontCacheAlways };

/// The label of the whole game: a font label whose text may have colours, underlines and links (see MarkUp.h).
///
/// It is lazy: setters only mark it, and the next `draw` or `getTextBounding` parses and lays out once.
class CCZ4FontEx : public mirel2d::CCZ4Font {
public:
    struct stHyperLinkInfo;
    using TooltipFunc = std::function<void(CCZ4FontEx* label, mirel2d::Node* touched, const stHyperLinkInfo& info)>;

    /// Where a link can be touched, in the label's space. A link has one for each of its lines.
    struct stHyperLinkInfo {
        mirel2d::Rect rect;
        std::string link;
        TooltipFunc action;
    };
    /// A link as the parser found it; the indexes count letters in reading order.
    struct stHyperLinkReserveInfo {
        int first;
        int last;
        std::string link;
        TooltipFunc action;
    };

    /// Tags of the children: the cached picture, and the bars of the underlined spans.
    static constexpr int kRenderTextureTag = 100000;
    static constexpr int kStyleUnderLineTag = 300000;
    /// A touch that misses is tried again this far to the right.
    static constexpr float kTouchTolerance = 6;

    static constexpr std::string_view MULTIPLE_STYLE_BEGIN_START = "<styleIndex";
    static constexpr std::string_view MULTIPLE_INDEX_START = "=";
    static constexpr std::string_view MULTIPLE_STYLE_BEGIN_LAST = ">";
    static constexpr std::string_view MULTIPLE_STYLE_END = "</styleIndex>";

    /// The action that every link gets.
    static inline TooltipFunc m_pTooltipFunc;
    static inline bool s_bToolTipUnderLine = false;
    /// What a new label starts with.
    static inline eFontCacheType s_eFontCacheType = kFontCacheWithEffect;
    static inline int s_underLineSizeWhenDefaultFontSize = 6;
    /// The height that mark-up asks for is kept within these.
    static inline int s_underLineMinSize = 1;
    static inline int s_underLineMaxSize = 32;
    /// Font files that failed to load; the default font stands in for them.
    static inline std::vector<std::string> IgnoreFontNames;

    static void SetToolTipUnderLine(bool underline) { s_bToolTipUnderLine = underline; }
    static void SetFontCacheType(eFontCacheType type) { s_eFontCacheType = type; }
    static void SetUnderLineSizeWhenDefaultFontSize(int size) { s_underLineSizeWhenDefaultFontSize = size; }
    static int CalcUnderLineSize(float /*fontSize*/) { return 1; }

    // Creation

    /// A file that does not load is replaced by the default font. Null when that fails too.
    static CCZ4FontEx* fontWithFile(Utf8View file, float size, FontQuality quality = kQualityDefault);
    bool initWithFile(Utf8View file, float size, FontQuality quality = kQualityDefault);
    static std::string getFontFilenameWithIgnoreList(Utf8View file);

    CCZ4FontEx();
    /// A copy takes font, text, look and box, but nothing of the label's place in the scene and no style ids.
    CCZ4FontEx(const CCZ4FontEx& other);
    CCZ4FontEx& operator=(const CCZ4FontEx& other);
    ~CCZ4FontEx() override;

    // Text

    /// Carriage returns are dropped and style indexes resolved. Setting the current text again does nothing.
    void setText(Utf8View text) override;
    using CCZ4Font::setTextCanonical;
    /// Sets the text; when it is higher than the box, cuts it to that many lines, and its tags with it.
    void setTextCanonical(Utf8View text, int maxLines);
    /// Registers the next style index for the texts set from now on: three numbers, as in "255,0,0".
    void AddMultipleStyleID(std::string id) { m_multipleStyleIds.push_back(std::move(id)); }
    /// Turns style-index tags into style tags; those with an unknown index vanish.
    void ReplaceMultipleStyleID(std::string& text) const;
    /// Makes tooltip tags vanish without effect. What players write has no tags at all: see AsWritten.h.
    void setIgnoreTooltip(bool ignore);
    bool isIgnoreTooltip() const { return m_ignoreTooltip; }
    /// String-table ids: while the label shows the text of a key, its cached picture has the look of the value.
    void setSpecialStringForms(std::map<std::string, std::string> forms) {
        m_specialStringForms = std::move(forms);
    }
    void updateSpecialStringForm();

    // Size and layout

    void setFontSize(float size) override;
    /// The size last set; `getFontSize` is less while the text is shrunk to fit.
    float getRequestedFontSize() const { return m_requestedFontSize; }
    void setAutoSizeType(eFontAutoSizeType type) { m_autoSizeType = type; }
    eFontAutoSizeType getAutoSizeType() const { return m_autoSizeType; }
    /// Whether `inner` fits into `outer` on the sides that the type names.
    static bool IsIncludeSize(eFontAutoSizeType type, const mirel2d::Size& outer, const mirel2d::Size& inner);
    /// The size of the ink, at the start of the first baseline.
    mirel2d::Rect getTextBounding() override;

    bool IsNeedStyleFontParse() const;
    /// Parses and lays out if anything changed. Always true.
    bool SetStyleFontParse();
    /// As of the last parse.
    cStyleFont& getStyleFont() { return m_styleFont; }
    const cStyleFont& getStyleFont() const { return m_styleFont; }

    /// Lines break at the width of the box.
    bool m_wordWrap = true;
    /// A text that reaches beyond the width ends there in three dots.
    bool m_abbreviate = false;
    float m_abbreviationWidth = 0;

    // Drawing

    void setTextColor(const mirel2d::Color4B& color) override;
    void setDirtyZ4FontRenderState() override;
    void draw(mirel2d::Renderer* renderer, const mirel2d::Mat4& transform, std::uint32_t flags) override;

    /// Makes the bars of the underlined spans anew.
    void MakeStyleUnderLine();
    void RemoveAllStyleUnderLine() { removeChildByTag(kStyleUnderLineTag); }
    /// Underlines the whole text, if that is switched on and it has no coloured span.
    void MakeCommonUnderLine();

    // The cached picture

    void setFontCacheType(eFontCacheType type) { m_fontCacheType = type; }
    eFontCacheType getFontCacheType() const { return m_fontCacheType; }
    /// Whether the cache type asks for a picture ...
    bool IsUseRenderTexture() const;
    /// ... and text and size allow one.
    bool IsNeedRenderTexture() const;
    bool IsMakeRenderTexture() const { return m_renderTexture != nullptr; }
    bool IsUseReserveResource() const { return isRunning() && getParent() && isVisible(); }
    FontRenderTexture* getRenderTexture() const { return m_renderTexture; }
    /// Paints the picture anew where one is needed. False while the label is not on show.
    bool SetRenderTexture();
    /// A label whose picture cannot be made stops caching for good.
    void MakeRenderTextureFont();
    virtual void RemoveRenderTextureFont();
    /// Has the picture painted again at the next `draw`.
    void RestoreRenderTextureFont();
    void SetReserveRenderTexture(bool reserve);

    // Links

    void ReserveHyperLinkInfo(int first, int last, std::string link, TooltipFunc action);
    void ClearReserveHyperLinkInfo() { m_reservedHyperLinks.clear(); }
    /// Turns the reserved links into rectangles.
    void ParsingHyperLinkInfo();
    /// Ignored unless both ends are letters of the text.
    void AddHyperLinkInfo(int first, int last, const std::string& link, const TooltipFunc& action);
    const std::vector<stHyperLinkInfo>& getHyperLinks() const { return m_hyperLinks; }

    void SetTouchEventListener();
    void RemoveTouchEventListener();
    /// Claims only a touch on a link. In a list it shares that touch, and a drag of the list opens nothing.
    virtual bool onTouchBegan(mirel2d::Touch* touch, mirel2d::Event* event);
    virtual void onTouchMoved(mirel2d::Touch* /*touch*/, mirel2d::Event* /*event*/) { noteListDrag(); }
    virtual void onTouchEnded(mirel2d::Touch* touch, mirel2d::Event* event);
    virtual void onTouchCancelled(mirel2d::Touch* /*touch*/, mirel2d::Event* /*event*/) {}
    /// A label that shows only a window of its text says whether a touch, moved by `shiftX`, lies in it. The labels
    /// among its children ask this before they take a touch.
    virtual bool IsScrollRectInsideTouch(const mirel2d::Touch* /*touch*/, float /*shiftX*/) const { return true; }

protected:
    void prepareChildren(const mirel2d::Mat4& parentTransform) override;
    size_t endOfNextLetter(const std::string& text, size_t start) const override;
    /// With `needsAction`, links that have none are passed over.
    virtual const stHyperLinkInfo* touchedLink(const mirel2d::Touch* touch, bool needsAction) const;
    /// A point that misses all links is tried again, moved by `tolerance`.
    const stHyperLinkInfo* linkAt(mirel2d::Vec2 point, mirel2d::Vec2 tolerance, bool needsAction) const;

private:
    friend class cStyleFont;

    /// The settings that change the layout without marking it.
    struct LayoutSettings {
        bool layout;
        float wrapWidth;
        TextAlignment horizontal;
        VertAlignment vertical;
        float lineSpacing;
        mirel2d::Size content;
        eFontAutoSizeType autoSize;
        bool wordWrap;
        bool abbreviate;
        float abbreviationWidth;
        bool operator==(const LayoutSettings&) const = default;
    };
    /// What the picture depends on besides the layout and the text colour.
    struct PictureSettings {
        Shadow shadow;
        Outline outline;
        bool dimmed;
        mirel2d::Vec2 pixelsPerUnit;
        bool operator==(const PictureSettings&) const = default;
    };

    LayoutSettings layoutSettings() const;
    mirel2d::Rect currentBounding();
    void resizeText();
    bool fitsAt(float size);

    std::vector<CCZ4Underline::Bar> underlineBars() override;
    void addBars(std::vector<CCZ4Underline::Bar>& bars, cLetterList::Range letters,
                 const stUnderLineStyle& style) const;

    PictureSettings pictureSettings();
    mirel2d::Rect pictureArea() const;
    void updateRenderTexture(const mirel2d::Mat4& parentTransform);
    void tintRenderTexture();

    bool passesScrollText(const mirel2d::Touch* touch) const;
    void noteListDrag();

    cStyleFont m_styleFont;
    std::optional<LayoutSettings> m_parsedWith;
    float m_requestedFontSize = 32;
    eFontAutoSizeType m_autoSizeType = kAutoSizeOff;
    bool m_ignoreTooltip = false;
    std::map<std::string, std::string> m_specialStringForms;
    std::vector<std::string> m_multipleStyleIds;

    eFontCacheType m_fontCacheType = s_eFontCacheType;
    mirel2d::RefPtr<FontRenderTexture> m_renderTexture;
    PictureSettings m_paintedWith;

    std::vector<stHyperLinkInfo> m_hyperLinks;
    std::vector<stHyperLinkReserveInfo> m_reservedHyperLinks;
    mirel2d::RefPtr<mirel2d::TouchListener> m_touchListener;
    bool m_touchDraggedList = false;
};
