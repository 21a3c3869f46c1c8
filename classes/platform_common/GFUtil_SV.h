#pragma once

#include "z4/text/TextView.h"

#include <cstdint>
#include <span>
#include <string_view>

enum eNationCodeType : int32_t { kLiveRoomNations };

/// The rules about sign-in sites that client and servers share. The user id of a partner site starts with that
/// site's prefix ("#GG_"), which is removed before an id is shown or compared.
namespace GFUtil_SV {

/// Its ids start with "$", which is no prefix and stays.
inline constexpr int kNewUserSite = 7;

/// Site 1 for an id without a known prefix. A hint of 1, 2 or 30, the sites that an id cannot tell apart, is
/// believed.
int GetSiteNoFromID(Utf16View userId, int hint = 0);
/// The same, but it does not know the new-user site.
int GetUTF8SiteNoFromID(Utf8View userId, int hint = 0);

/// The rest of the id behind its prefix; the whole id when it has none that is known.
std::u16string_view RemoveSitePrefix(Utf16View userId);
std::string_view RemoveUTF8SitePrefix(Utf8View userId);

/// Writes prefix, id and terminator. False, with the empty text written, for an unknown site or too little room.
bool AddSitePrefix(int site, Utf16View userId, std::span<char16_t> destination);
bool AddUTF8SitePrefix(int site, Utf8View userId, std::span<char> destination);

// Null, or 0, for an unknown site.
const char16_t* GetSiteName(int site);
const char16_t* GetSitePrefix(int site);
const char* GetUTF8SiteName(int site);
const char* GetUTF8SitePrefix(int site);
int GetSiteType(int site);

constexpr bool IsMobileSNO(int site) {
    return site >= 20 && site <= 23;
}
constexpr bool IsQuarvelinSNO(int site) {
    return site == 1 || site == 20;
}
constexpr bool IsMarketSNO(int site) {
    return site == 21 || site == 23;
}
constexpr bool IsAOSSNO(int site) {
    return site == 20 || site == 21;
}
constexpr bool IsIOSSNO(int site) {
    return site == 23;
}

// -1, or null, for a site that has none.
/// 0 desktop, 1 Android, 2 iOS.
int SNOtoPlatformType(int site);
const char* SNOtoOSString(int site);
int SNOtoChannelCode(int site);
const char* SNOtoChannelCodeString(int site);

/// 0 to 11, by the user's money.
int GetUserLevel(uint64_t money);

/// The nations' names as the servers write them, by nation code; none for an unknown type.
std::span<const std::u16string_view> GetLiveRoomNationVtr(eNationCodeType type);

} // namespace GFUtil_SV

/// How many rooms a user may be in at once.
constexpr int GetMaxJoinRoomBySNO(int site, bool privileged) {
    return GFUtil_SV::IsMobileSNO(site) ? 1 : privileged ? 6 : 4;
}
