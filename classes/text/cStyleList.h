#pragma once

#include "mirel2d/base/Color.h"

#include <optional>
#include <vector>

struct _stringTableData;

/// How the letters of one span are drawn.
struct stLetterStyle {
    float scale = 1; ///< Label units for one glyph unit.
    mirel2d::Color4B textColor;
    std::optional<mirel2d::Color4B> outlineColor;
    std::optional<mirel2d::Color4B> shadowColor;
};

struct stUnderLineStyle {
    mirel2d::Color4B color;
    int size = 1; ///< The bar's height.
};

/// Styles that letters name by index.
template <class Style>
class IndexedStyles {
public:
    /// Null outside the list.
    const Style* get(int index) const { return index >= 0 && index < size() ? &m_styles[index] : nullptr; }
    int size() const { return static_cast<int>(m_styles.size()); }
    void clear() { m_styles.clear(); }

protected:
    int append(const Style& style) {
        m_styles.push_back(style);
        return size() - 1;
    }

private:
    std::vector<Style> m_styles;
};

class cStyleList : public IndexedStyles<stLetterStyle> {
public:
    /// Adds the style of a string-table entry and gives its index. An entry without a font size gets
    /// `defaultScale`.
    int push(const _stringTableData& entry, float glyphSize, float defaultScale = 1);
};

class cUnderLineStyleList : public IndexedStyles<stUnderLineStyle> {
public:
    /// Gives the index.
    int push(int size, mirel2d::Color4B color) { return append({color, size}); }
};
