#include "community/BadFilter.h"

#include "net/ByteStreamReader.h"
#include "z4/file/Z4FileUtils.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>

static_assert(BadFilter::kBanner.back() == '\0');

namespace {

char16_t asCapital(char16_t unit) {
    return unit >= u'a' && unit <= u'z' ? unit - u'a' + u'A' : unit;
}

bool isRepeatedSpace(std::u16string_view text, std::size_t place) {
    return place > 0 && text[place] == u' ' && text[place - 1] == u' ';
}

} // namespace

void BadFilter::InitFilter(Utf8View file) {
    m_words.clear();
    const auto data = Z4FileUtils::GetFileData(file);
    if (!data || !data->starts_with(kBanner))
        return;
    ByteStreamReader reader;
    reader.SetStream(std::string_view(*data).substr(kBanner.size()));
    int32_t count = 0;
    reader.ReadByteStream(&count, sizeof count);
    for (int32_t length; count > 0 && reader.ReadByteStream(&length, sizeof length); --count) {
        if (length <= 0)
            continue;
        if (length > std::ssize(*data) / 2)
            return;
        std::u16string word(length, u'\0');
        if (!reader.ReadByteStream(word.data(), length * 2))
            return;
        AddBadChatData(std::u16string(Utf16View(word)));
    }
}

void BadFilter::AddBadChatData(std::u16string word) {
    if (word.empty())
        return;
    std::vector<std::u16string>& alike = m_words[asCapital(word[0])];
    if (std::ranges::find(alike, word) == alike.end())
        alike.push_back(std::move(word));
}

std::size_t BadFilter::MatchLength(std::u16string_view units, bool anyCase) const {
    const auto alike = m_words.find(asCapital(units[0]));
    if (alike == m_words.end())
        return 0;
    const auto same = [&](char16_t stored, char16_t unit) {
        return (anyCase ? asCapital(stored) : stored) == asCapital(unit);
    };
    for (const std::u16string& word : alike->second) {
        if (std::ranges::equal(word, units.substr(0, word.size()), same))
            return word.size();
    }
    return 0;
}

bool BadFilter::IsBad(Utf16View text) const {
    std::u16string units;
    for (std::size_t place = 0; place < text.size(); ++place) {
        if (m_level == kAsWritten || !isRepeatedSpace(text, place))
            units += text[place];
    }
    for (std::u16string_view rest = units; !rest.empty(); rest.remove_prefix(1)) {
        if (MatchLength(rest, false) > 0)
            return true;
    }
    return false;
}

bool BadFilter::IsBad(Utf8View text) const {
    return IsBad(Z4StringConvert::Utf8ToUtf16(text));
}

bool BadFilter::IsBadToReplaceImpl(std::u16string& text, char16_t replacement, bool listEverySpace) const {
    // What is masked leaves the candidates, so a word that was split by another is found as well.
    std::u16string candidates;
    std::vector<std::size_t> places;
    for (std::size_t place = 0; place < text.size(); ++place) {
        if (listEverySpace || !isRepeatedSpace(text, place)) {
            candidates += text[place];
            places.push_back(place);
        }
    }
    const std::size_t listed = places.size();
    for (std::size_t first = 0; first < candidates.size();) {
        const std::size_t length = MatchLength(std::u16string_view(candidates).substr(first), true);
        for (std::size_t i = first; i < first + length; ++i)
            text[places[i]] = replacement;
        candidates.erase(first, length);
        places.erase(places.begin() + first, places.begin() + first + length);
        first = length > 0 ? 0 : first + 1;
    }
    return places.size() < listed;
}

bool BadFilter::IsBadToReplaceUTF16(std::u16string& masked, Utf16View text, char16_t replacement) const {
    masked = std::u16string(text);
    const bool found = IsBadToReplaceImpl(masked, replacement, true);
    return (m_level == kAcrossSpaces && IsBadToReplaceImpl(masked, replacement, false)) || found;
}

bool BadFilter::IsBadToReplaceUTF8(std::string& masked, Utf8View text, Utf8View replacement) const {
    std::u16string units;
    const bool found = IsBadToReplaceUTF16(units, Z4StringConvert::Utf8ToUtf16(text),
                                           Z4StringConvert::Utf8ToUtf16(replacement)[0]);
    masked = Z4StringConvert::Utf16ToUtf8(units);
    return found;
}
