#pragma once

#include "mirel2d/base/Geometry.h"
#include "z4/font/Z4FontFace.h"

#include <limits>
#include <string_view>
#include <vector>

class FTFont;

/// Breaks a text into lines and places its characters, in glyph units. The first baseline is at y 0 and the
/// others lie below it.
class FTLayout {
public:
    enum Alignment { kLeft, kCentre, kRight, kJustified };
    /// The line length of a text that breaks at line feeds only.
    static constexpr float kEndless = std::numeric_limits<float>::infinity();

    struct Letter {
        char32_t character;
        mirel2d::Vec2 pen;
    };
    struct Line {
        mirel2d::Vec2 start; ///< On the baseline.
        float width;         ///< Without the spaces at which it was broken.
    };
    struct Text {
        std::vector<Letter> letters;
        std::vector<Line> lines; ///< One even for an empty text.
        Z4FontBox box; ///< From the first line's ascender to the last one's descender; zero for an empty text.
    };

    explicit FTLayout(FTFont& font) : m_font(font) {}

    /// On (the default), lines break between words, and inside one only when it is longer than a line.
    /// Off, they break wherever they are full.
    void setUseWordBreak(bool use) { m_useWordBreak = use; }
    bool getUseWordBreak() const { return m_useWordBreak; }

    /// An unknown alignment is left. Justified lines are stretched at their spaces, except a paragraph's last.
    Text place(std::string_view text, float lineLength, int alignment, float lineSpacing) const;

private:
    /// A line shows the characters before `end`; the next one starts at `next`.
    struct Break {
        size_t end;
        size_t next;
    };

    Break findBreak(std::u32string_view paragraph, float lineLength) const;
    void addLine(Text& placed, std::u32string_view line, float lineLength, int alignment, float baseline) const;

    FTFont& m_font;
    bool m_useWordBreak = true;
};
