/*
 * Keeps the letters of a text in one vector and answers questions about stretches of it. Each
 * range passes through cutTo(), so callers may give ends outside the list. Lines are not stored:
 * they are found from the `y` that the layout wrote, so the line and rectangle queries mean
 * something only after it has run.
 */
#include "text/cLetterList.h"

#include "z4/text/Z4StringConvert.h"

#include <algorithm>
#include <optional>

using mirel2d::Rect;

namespace {

// With five letters, -2 to 9 becomes 0 to 4. The size is made signed before the subtraction, so an
// empty list gives a last index of -1 and an empty span.
template <class Letter>
std::span<Letter> cutTo(std::span<Letter> letters, int first, int last) {
    first = std::max(first, 0);
    last = std::min(last, static_cast<int>(letters.size()) - 1);
    return first <= last ? letters.subspan(first, last - first + 1) : std::span<Letter>();
}

} // namespace

// `order` is the size before the letter is added. reverse() later moves whole letters, so each
// takes its reading position along.
void cLetterList::push(char32_t code, int style, bool inBaseFont, int underline) {
    m_letters.push_back(
        {.code = code, .style = style, .underline = underline, .inBaseFont = inBaseFont, .order = size()});
}

void cLetterList::pop(int index) {
    if (has(index))
        m_letters.erase(begin() + index);
}

void cLetterList::popAfterAll(int index) {
    if (has(index))
        m_letters.erase(begin() + index, end());
}

void cLetterList::reverse(int first, int last) {
    std::ranges::reverse(range(first, last));
}

std::span<stLetterInfo> cLetterList::range(int first, int last) {
    return cutTo<stLetterInfo>(m_letters, first, last);
}

std::span<const stLetterInfo> cLetterList::range(int first, int last) const {
    return cutTo<const stLetterInfo>(m_letters, first, last);
}

std::string cLetterList::text(int first, int last) const {
    std::string utf8;
    for (const stLetterInfo& letter : range(first, last))
        Z4StringConvert::AppendCharacter(utf8, letter.code);
    return utf8;
}

// The ranges hold indices into the whole list, not into the stretch asked for, so they can be
// passed back to range().
std::vector<cLetterList::Range> cLetterList::GetSplitRect(int first, int last) const {
    return runs(first, last, [](const stLetterInfo& letter) { return letter.y; });
}

// A line whose letters are all hidden adds no rectangle, so the result can be shorter than that of
// GetSplitRect().
std::vector<Rect> cLetterList::GetLetterRect(int first, int last) const {
    std::vector<Rect> rects;
    for (const Range line : GetSplitRect(first, last)) {
        std::optional<Rect> ink;
        for (const stLetterInfo& letter : range(line.first, line.last)) {
            if (!letter.hidden)
                ink = ink ? ink->united(letter.inkRect()) : letter.inkRect();
        }
        if (ink)
            rects.push_back(*ink);
    }
    return rects;
}
