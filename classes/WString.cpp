/*
 * Copies, joins, compares and converts UTF-16 texts in buffers of known width. The variants that
 * take UTF-8 convert first and then run the UTF-16 function. Bounded copies go through
 * WholeCharacters, so a cut falls between characters. WStringCat builds the joined text apart and
 * lets WStringCopy cut and terminate it.
 */
#include "WString.h"

#include "MFlexibilityBuffer.h"
#include "platform_common/GFUtil_SV.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>
#include <string>

using Z4StringConvert::WholeCharacters;

int WStringLength(Utf16View text) {
    return static_cast<int>(text.size());
}

int WStringCopy(std::span<char16_t> destination, Utf16View source) {
    // An empty destination must leave here, as size() - 1 below would wrap to a huge width.
    if (destination.empty() || source.empty())
        return 0;
    const std::u16string_view kept = WholeCharacters(source, destination.size() - 1);
    // move, unlike copy, allows the source to overlap the destination.
    std::char_traits<char16_t>::move(destination.data(), kept.data(), kept.size());
    destination[kept.size()] = u'\0';
    return static_cast<int>(kept.size());
}

int WStringCopyFromChar(std::span<char16_t> destination, Utf8View source) {
    return WStringCopy(destination, Z4StringConvert::Utf8ToUtf16(source));
}

char16_t* WStringNCopy(std::span<char16_t> destination, Utf16View source, std::uint32_t n) {
    const std::size_t width = std::min<std::size_t>(n, destination.size());
    std::u16string content(WholeCharacters(source, width));
    // Pads with zeros: three units with n = 8 become three units and five zeros. A full width gets
    // no terminator.
    content.resize(width);
    std::ranges::copy(content, destination.begin());
    return destination.data();
}

char16_t* WStringNCopyFromChar(std::span<char16_t> destination, Utf8View source, std::uint32_t n) {
    return WStringNCopy(destination, Z4StringConvert::Utf8ToUtf16(source), n);
}

char16_t* WStringCat(std::span<char16_t> destination, Utf16View source) {
    if (!source.empty())
        WStringCopy(destination, std::u16string(Utf16View(destination.data(), destination.size())).append(source));
    return destination.data();
}

int WStringCompare(Utf16View a, Utf16View b) {
    return std::clamp(a.compare(b), -1, 1);
}

int WStringCompareToCount(Utf16View a, Utf16View b, int n) {
    // The length of the common front; it stops at the end of the shorter text.
    const std::size_t same = std::ranges::mismatch(a, b).in1 - a.begin();
    if (n <= 0 || same >= static_cast<std::size_t>(n))
        return 0;
    // A text that has ended counts as unit 0: "ab" against "abc" with n = 3 gives 0 - 99 = -99,
    // with n = 2 it gives 0.
    const auto unitOf = [same](Utf16View text) -> int { return same < text.size() ? text[same] : 0; };
    return unitOf(a) - unitOf(b);
}

void WStringToUTF8(MFlexibilityBuffer& out, Utf16View text) {
    out.assign(Z4StringConvert::Utf16ToUtf8(text));
}

void UTF8ToWString(MFlexibilityBuffer& out, Utf8View text) {
    out.assign(Z4StringConvert::Utf8ToUtf16(text));
}

void WStringRemoveSitePrefix(MFlexibilityBuffer& out, Utf16View userId) {
    constexpr std::size_t kLongestShownId = 63;
    const std::string shown = Z4StringConvert::Utf16ToUtf8(GFUtil_SV::RemoveSitePrefix(userId));
    // Cut after the conversion because the limit counts bytes: 63 bytes hold 21 Hangul syllables
    // of three bytes each.
    out.assign(WholeCharacters(shown, kLongestShownId));
}
