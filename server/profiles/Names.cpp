#include "server/profiles/Names.h"

#include "platform_common/AccountCodes.h"

#include <unicode/normalizer2.h>
#include <unicode/uscript.h>
#include <unicode/uspoof.h>

#include <algorithm>
#include <array>
#include <span>
#include <vector>

namespace server {
namespace {

using icu::Normalizer2;
using icu::UnicodeString;

/// Letters, and below each one that it is taken for, where the library has none. The first three are Korean.
constexpr std::u16string_view kMoreTwins = u"\u110B\u1175\u1106オκτχк1";
constexpr std::u16string_view kTheirLooks = u"ol口才ktxki";
static_assert(kMoreTwins.size() == kTheirLooks.size());

/// The first words of names that would give their players authority, or make them seem to be the computer.
constexpr std::u16string_view kReservedWords[] = {
    u"Bot",    u"Admin", u"GM",     u"Guest",  u"Mod",    u"Operator", u"Practice", u"Service", u"Support",
    u"System", u"Zuriv", u"운영자", u"관리자", u"管理员", u"管理員",   u"管理者",   u"運営"};

/// Insults that are part of harmless words, which keeps them out of assets/forbidden_words.txt.
constexpr std::u16string_view kInsults[] = {u"씨발", u"병신"};

UnicodeString textOf(std::u16string_view text) {
    return {text.data(), static_cast<int32_t>(text.size())};
}

UnicodeString normalized(const Normalizer2* (*form)(UErrorCode&), std::u16string_view text) {
    UErrorCode status = U_ZERO_ERROR;
    return form(status)->normalize(textOf(text), status);
}

bool isMark(char16_t unit) {
    return (U_GET_GC_MASK(unit) & (U_GC_MN_MASK | U_GC_MC_MASK)) != 0;
}

/// Accents, the vowels that Hebrew and Arabic can do without, the stretch in an Arabic word, and apostrophes that
/// are letters. The signs that make one Japanese letter of another are not among them.
bool isOverlooked(char16_t unit) {
    constexpr char16_t kStretch = 0x640, kVoiced = 0x3099, kHalfVoiced = 0x309A;
    if (!isMark(unit))
        return unit == kStretch || ublock_getCode(unit) == UBLOCK_SPACING_MODIFIER_LETTERS;
    UErrorCode status = U_ZERO_ERROR;
    const UScriptCode script = uscript_getScript(unit, &status);
    return (script == USCRIPT_INHERITED || script == USCRIPT_HEBREW) && unit != kVoiced && unit != kHalfVoiced;
}

/// A letter with all that it can be taken for.
struct Letter {
    char16_t unit;
    std::array<UnicodeString, 4> looks;

    explicit Letter(char16_t letter) : unit(letter) {
        const auto small = static_cast<char16_t>(u_tolower(unit));
        const size_t twin = kMoreTwins.find(small);
        looks = {lookOf(unit), lookOf(small), small, twin != kMoreTwins.npos ? kTheirLooks[twin] : small};
    }

    static UnicodeString lookOf(char16_t unit) {
        UErrorCode status = U_ZERO_ERROR;
        static const USpoofChecker* const checker = uspoof_open(&status);
        UnicodeString look;
        uspoof_getSkeletonUnicodeString(checker, 0, unit, look, &status);
        return look.foldCase();
    }

    bool isTwinOf(const Letter& other) const {
        return std::ranges::find_first_of(looks, other.looks) != looks.end();
    }
};

/// What is seen of a name.
std::vector<Letter> lettersOf(std::u16string_view name) {
    std::vector<Letter> letters;
    const UnicodeString parts = normalized(Normalizer2::getNFKDInstance, name);
    for (int32_t i = 0; i < parts.length(); ++i) {
        if (parts[i] != u' ' && !isOverlooked(parts[i]))
            letters.emplace_back(parts[i]);
    }
    return letters;
}

/// Whether the letters behind that word begin another. A capital does, unless all are capitals; and so does
/// whatever has no small form, such as a digit.
bool isWordEnd(std::span<const Letter> name, size_t end) {
    const auto isSmall = [](const Letter& letter) { return u_islower(letter.unit); };
    if (end == name.size())
        return true;
    return u_isupper(name[end].unit) ? std::ranges::any_of(name, isSmall) : !isSmall(name[end]);
}

bool beginsWith(std::span<const Letter> name, std::span<const Letter> word) {
    return name.size() >= word.size() && std::ranges::equal(name.first(word.size()), word, &Letter::isTwinOf) &&
           isWordEnd(name, word.size());
}

/// Its Korean syllables alone: what else is in the name may be there to hide them.
std::u16string koreanPart(std::u16string_view name) {
    std::u16string syllables = Names::composed(name);
    std::erase_if(syllables, [](char16_t unit) { return ublock_getCode(unit) != UBLOCK_HANGUL_SYLLABLES; });
    return syllables;
}

} // namespace

std::u16string Names::composed(std::u16string_view name) {
    const UnicodeString text = normalized(Normalizer2::getNFCInstance, name);
    return {text.getBuffer(), static_cast<size_t>(text.length())};
}

bool Names::isWellFormed(std::u16string_view name) {
    const auto isAllowed = [](char16_t unit) {
        return (isMark(unit) || u_isalnum(unit)) && !u_hasBinaryProperty(unit, UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
    };
    return name.size() >= kShortestNickname && name.size() <= kLongestNickname && !isMark(name.front()) &&
           std::ranges::all_of(name, isAllowed) && !lettersOf(name).empty();
}

bool Names::areAlike(std::u16string_view one, std::u16string_view other) {
    return std::ranges::equal(lettersOf(one), lettersOf(other), &Letter::isTwinOf);
}

bool Names::isReserved(std::u16string_view name) {
    const std::vector<Letter> letters = lettersOf(name);
    return std::ranges::any_of(kReservedWords,
                               [&](std::u16string_view word) { return beginsWith(letters, lettersOf(word)); }) ||
           std::ranges::find(kInsults, koreanPart(name)) != std::end(kInsults);
}

} // namespace server
