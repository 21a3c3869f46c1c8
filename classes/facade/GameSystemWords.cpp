/*
 * Judges a new nickname on the client and tells whether the player's chat ban is still running. A
 * nickname passes through length, bad words, permitted letters and the table of denied names, and
 * the first failure decides the answer. The letters permitted depend on the script stored with the
 * player.
 */
#include "LeadingNumber.h"
#include "WString.h"
#include "community/BadFilter.h"
#include "facade/GameSystemMgr.h"
#include "platform_common/AccountCodes.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>

namespace {

enum NicknameScript { kHangulScript, kChineseScript };

// A script number other than the two named ones lets through every unit that IsEnglish does not
// claim.
bool isNicknameLetter(char16_t unit, int script) {
    if (IsEnglish(unit))
        return unit >= u' ' && unit != 0x7F && !GameSystemMgr::IsFilterExceptionWord(unit);
    return script == kHangulScript ? IsHangulSyllables(unit) : script != kChineseScript || IsJungMun(unit);
}

} // namespace

GameSystemMgr::NickNameCheck GameSystemMgr::LocalCheckNewNickName(Utf8View nickname) const {
    // Composed before it is measured, since length and letters are both judged by UTF-16 unit.
    const std::u16string units = Z4StringConvert::Utf8ToUtf16(Z4StringConvert::Composed(nickname));
    if (units.size() < kShortestNickname || units.size() > kLongestNickname)
        return kNickWrongLength;
    if (BadFilter::sharedClass()->IsBad(units))
        return kNickBadWord;
    const int script = GetPlayerMgr()->GetUserInfo().nicknameScript;
    const bool wellSpelled =
        std::ranges::all_of(units, [&](char16_t unit) { return isNicknameLetter(unit, script); });
    return wellSpelled && !CheckNickDenyByWord(nickname) ? kNickOk : kNickNotAllowed;
}

// Spaces are dropped and a to z raised before comparing, so "a Bc" is looked up as "ABC". Only a
// whole match counts, and table entries need to be in capitals without spaces.
bool GameSystemMgr::CheckNickDenyByWord(Utf8View text) {
    std::string capitals;
    for (const char byte : text) {
        if (byte != ' ')
            capitals += byte >= 'a' && byte <= 'z' ? static_cast<char>(byte - 'a' + 'A') : byte;
    }
    const int count = leadingInt(tableText("IDND_COUNT"));
    for (int i = 0; i < count; ++i) {
        if (numberedText("IDND_", i) == capitals)
            return true;
    }
    return false;
}

bool GameSystemMgr::IsFilterExceptionWord(char16_t unit) {
    return std::u16string_view(uR"( !"#$%&'()*+,-./:;<=>?@[\]^_`{|}~)").find(unit) != std::u16string_view::npos;
}

bool GameSystemMgr::CheckBanChat() const {
    const USERINFO_C& player = GetPlayerMgr()->GetUserInfo();
    if (player.chatBanSeconds == 0)
        return false;
    const PCTime end = PCTime(player.chatBanStart) + PCTimeSpan(player.chatBanSeconds);
    // The ban is over at the end time itself: a ban of 60 seconds holds through second 59.
    return GetClientTime()->GetLocalTime() < end;
}
