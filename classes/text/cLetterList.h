#pragma once

#include "mirel2d/base/Geometry.h"
#include "z4/font/Z4FontFace.h"

#include <span>
#include <string>
#include <vector>

/// The style or underline index of a letter that is outside all tags.
inline constexpr int kNoStyle = -1;

/// One character of a styled text. Lengths are in label units unless said otherwise.
struct stLetterInfo {
    char32_t code = 0;
    int style = kNoStyle;
    int underline = kNoStyle;
    bool inBaseFont = true; ///< False: the sub font draws it.
    int order = 0;          ///< Its index in reading order, which in a right-to-left line is not that in the list.

    // Filled in by the layout.
    bool notDrawn = false; ///< A space or a line feed.
    bool hidden = false;   ///< A line was broken at it: it takes no room.
    float x = 0;
    float y = 0; ///< The baseline: 0 in the first line, negative below.
    float width = 0;
    float height = 0;
    float advance = 0;
    float scale = 0; ///< Label units for one glyph unit.
    Z4FontBox box{}; ///< In glyph units.

    /// What the glyph covers.
    mirel2d::Rect inkRect() const { return {mirel2d::Vec2{x, y} + box.lower * scale, {width, height}}; }
};

/// The letters of a text. An index outside the list is ignored; a range includes both ends and is cut to the list.
class cLetterList {
public:
    struct Range {
        int first;
        int last;
        bool operator==(const Range&) const = default;
    };

    void push(char32_t code, int style, bool inBaseFont, int underline);
    void pop(int index);
    /// Removes the letter at `index` and all after it.
    void popAfterAll(int index);
    void clear() { m_letters.clear(); }
    void reverse(int first, int last);

    int size() const { return static_cast<int>(m_letters.size()); }
    /// Null outside the list; valid until the list changes.
    stLetterInfo* get(int index) { return has(index) ? &m_letters[index] : nullptr; }
    const stLetterInfo* get(int index) const { return has(index) ? &m_letters[index] : nullptr; }
    std::span<stLetterInfo> range(int first, int last);
    std::span<const stLetterInfo> range(int first, int last) const;
    auto begin() { return m_letters.begin(); }
    auto end() { return m_letters.end(); }
    auto begin() const { return m_letters.begin(); }
    auto end() const { return m_letters.end(); }
    /// The letters of a range as UTF-8.
    std::string text(int first, int last) const;

    /// The range, split where a new line begins.
    std::vector<Range> GetSplitRect(int first, int last) const;
    /// What the letters of the range cover, one rectangle for each line that shows any of them.
    std::vector<mirel2d::Rect> GetLetterRect(int first, int last) const;

    /// The longest ranges of neighbours for which `key` gives the same value.
    template <class Key>
    std::vector<Range> runs(int first, int last, Key key) const {
        std::vector<Range> found;
        for (const stLetterInfo& letter : range(first, last)) {
            const auto index = static_cast<int>(&letter - m_letters.data());
            if (found.empty() || key(letter) != key(m_letters[found.back().first]))
                found.push_back({index, index});
            found.back().last = index;
        }
        return found;
    }

private:
    bool has(int index) const { return index >= 0 && index < size(); }

    std::vector<stLetterInfo> m_letters;
};
