#pragma once

// The mark-up that any label's text may carry:
//
//     <style=255,0,0>red</style>
//     <styleIndex=0>in the first colour that was registered with the label</styleIndex>
//     <tooltip=https://example.org>a link</tooltip>
//     <tooltip=https://example.org,0,255,0>a green link</tooltip>
//     <underline>white, 1 high</underline>
//     <underline=255,0,0,128,3>red, half clear, 3 high</underline>
//
// Tags nest and are matched case for case. Nothing is an error: what is no tag is text, a tag with the wrong
// arguments has no effect, but its closing tag ends the style around it, and an open tag lasts to the end.

#include "text/cLetterList.h"
#include "text/cStyleList.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

inline constexpr std::string_view STYLE_BEGIN_START = "<style=";
inline constexpr std::string_view STYLE_BEGIN_LAST = ">";
inline constexpr std::string_view STYLE_END = "</style>";
inline constexpr std::string_view TOOLTIP_BEGIN_START = "<tooltip=";
inline constexpr std::string_view TOOLTIP_BEGIN_LAST = ">";
inline constexpr std::string_view TOOLTIP_END = "</tooltip>";
inline constexpr std::string_view UNDERLINE_BEGIN_START = "<underline";
inline constexpr std::string_view UNDERLINE_BEGIN_LAST = ">";
inline constexpr std::string_view UNDERLINE_END = "</underline>";

struct MarkUpOptions {
    /// What the styles take their scale from.
    float fontSize = 0;
    float glyphSize = 0;
    /// Tooltip and underline tags are ordinary text.
    bool stylesOnly = false;
    /// Tooltip tags vanish without effect.
    bool ignoreTooltips = false;
    bool underlineTooltips = false;
    /// Whether the label's own font has a character.
    std::function<bool(char32_t)> inBaseFont;
};

/// A text with its tags taken out.
struct MarkUp {
    struct Link {
        cLetterList::Range letters;
        std::string address;
    };

    static MarkUp parse(std::string_view utf8, const MarkUpOptions& options);
    /// The bytes taken by the tags that stand before the text's first letter.
    static size_t leadingTagsLength(std::string_view utf8);

    cLetterList letters;
    cStyleList styles;
    cUnderLineStyleList underlines;
    std::vector<Link> links;
};
