#include "server/profiles/Names.h"

#include "platform_common/AccountCodes.h"

#include <algorithm>

namespace server {
namespace {

struct Range {
    char16_t first, last;

    constexpr bool holds(char16_t unit) const { return unit >= first && unit <= last; }
};

constexpr Range kCapitals{u'A', u'Z'};
constexpr Range kAccentedLatin{0xC0, 0x17F};
constexpr Range kFullWidth{0xFF01, 0xFF5E};

/// Combining marks and letters without a shape of their own are not among them.
constexpr Range kLetters[] = {
    {u'0', u'9'},     kCapitals,
    {u'a', u'z'},     {0xC0, 0xD6}, // Latin with accents, around the two signs of arithmetic
    {0xD8, 0xF6},                   //
    {0xF8, 0x17F},                  //
    {0x386, 0x386},                 // Greek
    {0x388, 0x3CE},                 //
    {0x400, 0x45F},                 // Cyrillic
    {0x3005, 0x3005},               // the repeated Chinese character
    {0x3041, 0x3096},               // Hiragana
    {0x30A1, 0x30FA},               // Katakana
    {0x30FC, 0x30FC},               //
    {0x3131, 0x3163},               // Korean letters
    {0x3400, 0x4DBF},               // Chinese characters
    {0x4E00, 0x9FFF},               //
    {0xAC00, 0xD7A3},               // Korean syllables
    {0xFF10, 0xFF19},               // full-width digits and Latin letters
    {0xFF21, 0xFF3A},               //
    {0xFF41, 0xFF5A},               //
};

/// The letters of `kAccentedLatin` without their accents.
constexpr std::u16string_view kLatinBases = u"aaaaaaaceeeeiiiidnooooo.ouuuuypsaaaaaaaceeeeiiiidnooooo.ouuuuypy"
                                            u"aaaaaaccccccccddddeeeeeeeeeegggggggghhhhiiiiiiiiiijjjjkkkllllllllll"
                                            u"nnnnnnnnnoooooooorrrrrrssssssssttttttuuuuuuuuuuuuwwyyyzzzzzzs";
static_assert(kLatinBases.size() == kAccentedLatin.last - kAccentedLatin.first + 1);

/// Letters, and below each the one that it is taken for.
constexpr std::pair<std::u16string_view, std::u16string_view> kTwins[] = {
    {u"10", u"io"},
    {u"ΑΒΕΖΗΙΚΜΝΟΡΤΥΧαικνορτυχ", //
     u"abezhikmnoptyxaikvoptux"},
    {u"АВЕЅІЇЈКМНОРСТУХаеёѕіїјкорсух", //
     u"abesiijkmhopctyxaeesiijkopcyx"},
    {u"ㅇㅡーへべぺニハエカタトロㅁオ", //
     u"o一一ヘベペ二八工力夕卜口口才"},
};

/// A plain stroke in most fonts, though their other cases are not alike.
constexpr std::u16string_view kStrokes = u"Il1ΙІㅣ";

constexpr char16_t narrowed(char16_t unit) {
    return kFullWidth.holds(unit) ? static_cast<char16_t>(unit - kFullWidth.first + u'!') : unit;
}

constexpr char16_t lookOf(char16_t unit) {
    if (kAccentedLatin.holds(unit))
        unit = kLatinBases[unit - kAccentedLatin.first];
    if (kCapitals.holds(unit))
        unit = static_cast<char16_t>(unit - u'A' + u'a');
    for (const auto& [letters, looks] : kTwins) {
        if (const size_t place = letters.find(unit); place != letters.npos)
            return looks[place];
    }
    // The other capitals of two alphabets stand as far from their small letters as the Latin ones.
    constexpr Range kGreekCapitals{0x391, 0x3A9}, kCyrillicCapitals{0x410, 0x42F};
    return kGreekCapitals.holds(unit) || kCyrillicCapitals.holds(unit) ? static_cast<char16_t>(unit + 0x20) : unit;
}

constexpr bool areTwins(char16_t one, char16_t other) {
    return lookOf(narrowed(one)) == lookOf(narrowed(other)) ||
           (kStrokes.find(narrowed(one)) != kStrokes.npos && kStrokes.find(narrowed(other)) != kStrokes.npos);
}

/// How the names begin that would give their players authority, or make them seem to be the computer.
constexpr std::u16string_view kReservedBeginnings[] = {
    u"Bot",    u"Admin", u"GM",     u"Guest",  u"Moderat", u"Operator", u"Practice", u"Service", u"Support",
    u"System", u"Zuriv", u"운영자", u"관리자", u"管理员",  u"管理員",   u"管理者",   u"運営"};

} // namespace

bool Names::isWellFormed(std::u16string_view name) {
    const auto isLetter = [](char16_t unit) {
        return std::ranges::any_of(kLetters, [unit](const Range& range) { return range.holds(unit); });
    };
    return name.size() >= kShortestNickname && name.size() <= kLongestNickname &&
           std::ranges::all_of(name, isLetter);
}

bool Names::areAlike(std::u16string_view one, std::u16string_view other) {
    return std::ranges::equal(one, other, areTwins);
}

bool Names::isReserved(std::u16string_view name) {
    return std::ranges::any_of(kReservedBeginnings, [name](std::u16string_view beginning) {
        return areAlike(name.substr(0, beginning.size()), beginning);
    });
}

} // namespace server
