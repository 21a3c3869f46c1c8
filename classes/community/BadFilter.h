#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"
#include "z4/text/TextView.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

/// The forbidden words (assets/forbidden_words.txt). They are found anywhere in a text, also inside longer words.
/// Only what is shown is masked: what is sent, kept or reported stays as it was typed.
class BadFilter : public mirel2d::Ref, public cRefSingleton<BadFilter> {
public:
    /// The word file starts with it. Then come the number of words, and each word's length and UTF-16 units.
    static constexpr std::string_view kBanner{"zuriv forbidden words, file format 2.\0", 38};

    enum Level { kAsWritten = 1, kAcrossSpaces = 2 };

    /// Replaces the words. A missing or foreign file has none; one that is cut has those before the cut.
    void InitFilter(Utf8View file);
    /// At the second level a run of spaces counts as one.
    void SetFilterLevel(Level level) { m_level = level; }
    /// An empty word and one that is there already are passed over.
    void AddBadChatData(std::u16string word);

    /// A word that is stored in capitals is found in any case, and one with a small Latin letter never.
    bool IsBad(Utf16View text) const;
    bool IsBad(Utf8View text) const;

    /// Replaces each unit of each word, in any case. True when there was one.
    bool IsBadToReplaceUTF16(std::u16string& masked, Utf16View text, char16_t replacement) const;
    bool IsBadToReplaceUTF8(std::string& masked, Utf8View text, Utf8View replacement) const;

private:
    bool IsBadToReplaceImpl(std::u16string& text, char16_t replacement, bool listEverySpace) const;
    /// Of the first word that the units start with; 0 for none.
    std::size_t MatchLength(std::u16string_view units, bool anyCase) const;

    Level m_level = kAsWritten;
    /// By their first unit as a capital, and then in the order of the file.
    std::map<char16_t, std::vector<std::u16string>> m_words;
};
