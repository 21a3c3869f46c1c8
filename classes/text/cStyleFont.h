#pragma once

#include "mirel2d/render/CustomCommand.h"
#include "text/cLetterList.h"
#include "text/cStyleList.h"
#include "z4/font/Z4Font.h"
#include "z4/text/TextView.h"
#include "z4render/label/CCZ4FontRender.h"

#include <optional>
#include <string>

class CCZ4FontEx;

/// How far a laid-out text reaches, in label units.
struct stBoundingInfo {
    float width = 0;       ///< Of the widest line.
    float top = 0;         ///< Of the first line's glyphs, above its baseline.
    float lineHeights = 0; ///< From the first baseline down to the last.
    float bottom = 0;      ///< Of the last line's glyphs; negative below its baseline.
};

/// Turns the marked-up text of a `CCZ4FontEx` into letters, places them in lines and draws them, all by the label's
/// settings. Until it has a label whose fonts are loaded it does nothing and measures zero.
class cStyleFont : public CCZ4FontRender {
public:
    /// Off, a text without styles, links, outline or Arabic is left to the plain label.
    static inline bool s_compulsoryUse = true;
    /// Whether a second font supplies the glyphs that the label's own lacks.
    static inline bool s_enableSubFont = true;

    cStyleFont();
    /// A copy has the same owner and the letters as they are laid out.
    cStyleFont(const cStyleFont& other);
    cStyleFont& operator=(const cStyleFont& other);

    /// Sets the owner and loads the sub font for its font.
    void setCCZ4Font(CCZ4FontEx* label);
    void makeSubFont();
    /// Forgets the owner, the sub font and the text.
    void Clear();

    // Parsing

    /// Parses and lays out the owner's text.
    void parse();
    /// Builds the three lists and reserves the owner's links.
    void parseText(Utf8View text);
    /// Fills a caller's lists. Only style tags are tags here, and the styles have the scale 1.
    static void ParseTextLogic(cStyleList& styles, cLetterList& letters, Utf16View text, const CCZ4FontEx* label);
    /// False while the owner is to be measured and drawn as a plain label.
    bool isValid() const { return m_text.valid; }
    bool isRightToLeft() const { return m_text.rightToLeft; }

    /// Line by line, each from left to right.
    const cLetterList& getLetters() const { return m_text.letters; }
    const cStyleList& getStyles() const { return m_text.styles; }
    const cUnderLineStyleList& getUnderLineStyles() const { return m_text.underlines; }

    // Measuring

    /// Label units for one glyph unit in that style. Styles shrink with a label that fits itself into its box.
    float fontScale(int style) const;
    // In glyph units, in the label's font (`main`) or the sub font.
    float fontLineHeight(bool main) const;
    Z4FontBox letterBox(char32_t code, bool main) const;
    float letterAdvance(char32_t code, bool main) const;
    /// False when the character has to come from the sub font.
    bool checkBaseFont(char32_t code) const;
    /// While on, every digit takes the room of `digit`, so that a running number stands still.
    void setFixedNumberFontSize(char digit, bool on);
    /// The width of the three dots that end a shortened text.
    float GetAbbreviationWidth() const;

    // Layout

    /// Breaks the parsed letters into lines and places them.
    void adjustLayout();
    /// The width by which a line is aligned. It goes by advances, so that a clock's digits do not jitter.
    float drawWidth(int first, int last) const;
    /// How far the vertical alignment lifts the whole text: the y of its first baseline.
    float getVerticalOffset() const { return m_text.verticalOffset; }
    const stBoundingInfo& getBoundingInfo() const { return m_text.bounding; }
    /// The size of the text, at (0, vertical offset).
    mirel2d::Rect getBounding() const;
    /// The letters that fit into so many lines, without tags and with three dots where a line is cut; nothing when
    /// no cut is needed.
    std::optional<std::string> cutToLines(int lines) const;

    // Drawing

    enum eColor { kColorText, kColorOutline, kColorShadow };

    void draw(mirel2d::Renderer* renderer, const mirel2d::Mat4& transform);
    bool OnUpdateZ4FontRender(Z4FontRenderI* sink) override;
    /// The colour of a pass for a style, tinted as the label is; nothing when the style has none for that pass.
    std::optional<mirel2d::Color4B> calcColor(int style, eColor kind) const;
    /// Draws without the label's tint and the alpha of its text colour: those are put on the cached picture.
    void setPaintsRenderTexture(bool paints);

private:
    /// Why a line ends.
    enum eLine { kLineOnly, kLineLast, kLineAtSpace, kLineInWord, kLineFeed, kLineAbbreviated };
    struct LineEnd {
        eLine kind;
        int next; ///< The first letter of the next line.
    };

    /// The owner's text as it was last parsed and laid out.
    struct LaidOutText {
        bool valid = false;
        bool rightToLeft = false;
        cLetterList parsed; ///< In reading order and uncut: every layout starts from these.
        cLetterList letters;
        cStyleList styles;
        cUnderLineStyleList underlines;
        stBoundingInfo bounding;
        bool hasInk = false; ///< While laying out: whether a line so far showed anything.
        float verticalOffset = 0;
    };

    bool isReady() const;
    bool needsStyles(const std::string& text) const;
    FTFont& face(bool main) const;
    char32_t measuredAs(char32_t code) const;
    void updateLetterInfoData(stLetterInfo& letter) const;

    LineEnd findLineEnd(int first, float mostWidth) const;
    void breakIntoLines();
    void abbreviateFrom(int index);
    void adjustLine(eLine kind, int first, int last);
    void orderRightToLeft(eLine kind, int first, int last);
    void addBoundingInfoWithNextLine(int first, int last);
    void updateLetterInfo(int first, int last);
    float verticalOffsetForAlignment() const;

    void render(eColor kind, mirel2d::Vec2 shift, float outline, Z4FontRenderI& sink) const;

    CCZ4FontEx* m_owner = nullptr;
    std::optional<char32_t> m_fixedDigit;
    LaidOutText m_text;
    Z4Ptr<Z4Font> m_subFont;
    bool m_paintsRenderTexture = false;
    mirel2d::CustomCommand m_command;
    mirel2d::Mat4 m_drawTransform;
};
