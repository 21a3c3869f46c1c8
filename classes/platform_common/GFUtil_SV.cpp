/*
 * Maps site numbers to names, prefixes, types and platform codes, and converts user IDs between
 * their bare and prefixed forms. Most lookups go through siteValue into the table kSites, while
 * the platform and channel functions test the number directly. Finding a site from an ID runs the
 * other way, by comparing the ID with the prefixes in the table. The UTF-8 and UTF-16 variants
 * share templates and differ in the column they pass.
 */
#include "platform_common/GFUtil_SV.h"

#include "platform_common/money/MoneyGrade.h"

#include <algorithm>

namespace GFUtil_SV {
namespace {

struct KWSITEINFO {
    int number;
    int type;
    const char* name;
    const char16_t* wideName;
    const char* prefix = "";
    const char16_t* widePrefix = u"";
};

// Also the answer for an ID that shows no other origin.
constexpr int kOwnSite = 1;

/// A text as UTF-8 and as UTF-16.
#define BOTH(text) text, u"" text

// Rows that give no prefix keep the empty default, not null. Sites 1, 2 and 30 are separate rows
// that share type 1.
constexpr KWSITEINFO kSites[] = {
    {1, 1, BOTH("Web")},
    {2, 1, BOTH("Portal")},
    {3, 3, BOTH("SN"), BOTH("#SN_")},
    {4, 4, BOTH("KN"), BOTH("#KN_")},
    {6, 6, BOTH("CY"), BOTH("#CY_")},
    {kNewUserSite, 1, BOTH("New user")},
    {8, 8, BOTH("QQ"), BOTH("#QQ_")},
    {20, 20, BOTH("Mobile")},
    {21, 21, BOTH("GG"), BOTH("#GG_")},
    {23, 23, BOTH("AP"), BOTH("#AP_")},
    {30, 1, BOTH("Service")},
};

#undef BOTH

/// One column of the site's row; null or 0 for an unknown site.
template <class Value>
Value siteValue(int site, Value KWSITEINFO::*column) {
    // A known site without a prefix yields an empty string and an unknown one yields null; joinId
    // relies on that difference.
    const KWSITEINFO* found = std::ranges::find(kSites, site, &KWSITEINFO::number);
    return found == std::end(kSites) ? Value{} : found->*column;
}

template <class Char>
int siteByPrefix(TextView<Char> userId, int hint, const Char* KWSITEINFO::*prefix) {
    // These sites have no prefix, so the ID cannot reveal them and the hint decides. Other hints
    // have no effect.
    if (hint == kOwnSite || hint == 2 || hint == 30)
        return hint;
    for (const KWSITEINFO& site : kSites) {
        // Empty prefixes must be skipped: every ID starts with an empty text, so the first row
        // would match at once.
        if (*(site.*prefix) && userId.starts_with(site.*prefix))
            return site.number;
    }
    // A leading '$' counts only in UTF-16; the same ID in UTF-8 gives site 1.
    return userId.starts_with('$') && std::is_same_v<Char, char16_t> ? kNewUserSite : kOwnSite;
}

template <class Char>
bool joinId(TextView<Char> prefix, TextView<Char> userId, std::span<Char> destination) {
    // Clearing first leaves an empty text on failure and supplies the terminating zero on success.
    // The ID must therefore not lie in the destination.
    std::ranges::fill(destination, Char{});
    // The >= keeps one element for the terminator: a prefix of 4 and an ID of 5 need a destination
    // of at least 10.
    if (!prefix.isGiven() || prefix.size() + userId.size() >= destination.size())
        return false;
    std::ranges::copy(userId, std::ranges::copy(prefix, destination.begin()).out);
    return true;
}

} // namespace

int GetSiteNoFromID(Utf16View userId, int hint) {
    return siteByPrefix(userId, hint, &KWSITEINFO::widePrefix);
}

int GetUTF8SiteNoFromID(Utf8View userId, int hint) {
    return siteByPrefix(userId, hint, &KWSITEINFO::prefix);
}

std::u16string_view RemoveSitePrefix(Utf16View userId) {
    // "#SN_abc" belongs to site 3 and becomes "abc". An ID with a leading '$' keeps it, as that
    // site's row has no prefix.
    return userId.substr(Utf16View(GetSitePrefix(GetSiteNoFromID(userId))).size());
}

std::string_view RemoveUTF8SitePrefix(Utf8View userId) {
    return userId.substr(Utf8View(GetUTF8SitePrefix(GetUTF8SiteNoFromID(userId))).size());
}

bool AddSitePrefix(int site, Utf16View userId, std::span<char16_t> destination) {
    return joinId<char16_t>(GetSitePrefix(site), userId, destination);
}

bool AddUTF8SitePrefix(int site, Utf8View userId, std::span<char> destination) {
    return joinId<char>(GetUTF8SitePrefix(site), userId, destination);
}

const char16_t* GetSiteName(int site) {
    return siteValue(site, &KWSITEINFO::wideName);
}

const char16_t* GetSitePrefix(int site) {
    return siteValue(site, &KWSITEINFO::widePrefix);
}

const char* GetUTF8SiteName(int site) {
    return siteValue(site, &KWSITEINFO::name);
}

const char* GetUTF8SitePrefix(int site) {
    return siteValue(site, &KWSITEINFO::prefix);
}

int GetSiteType(int site) {
    return siteValue(site, &KWSITEINFO::type);
}

int SNOtoPlatformType(int site) {
    // Mobile sites are settled first, as 2 for iOS and 1 otherwise; the range below only sorts the
    // remaining numbers.
    if (IsMobileSNO(site))
        return IsIOSSNO(site) ? 2 : 1;
    return site >= 1 && site <= 8 && site != 5 ? 0 : -1;
}

const char* SNOtoOSString(int site) {
    return IsAOSSNO(site) ? "android" : IsIOSSNO(site) ? "ios" : nullptr;
}

int SNOtoChannelCode(int site) {
    // Site 23 gets -1 here, but has a string in the next function.
    return site == 20 ? 15 : site == 21 ? 5 : -1;
}

const char* SNOtoChannelCodeString(int site) {
    return site == 20 ? "kwPCKey" : site == 21 ? "vpnwicUat" : site == 23 ? "xcupWgwbkaYdz" : nullptr;
}

int GetUserLevel(uint64_t money) {
    constexpr uint64_t kTopLevelFrom = 10'000'000'000;
    // The cap comes before the cast, because an amount beyond the signed range would turn
    // negative. Everything from 10,000,000,000 up gets the same grade.
    return moneyGradeOf(static_cast<int64_t>(std::min(money, kTopLevelFrom)));
}

std::span<const std::u16string_view> GetLiveRoomNationVtr(eNationCodeType type) {
    // Static, because the returned span only points at the array, which has to outlive the call.
    static constexpr std::u16string_view kNations[] = {
        u"한국",   u"중국",   u"일본",   u"대만",     u"러시아",         u"체코",       u"폴란드", u"프랑스",
        u"스웨덴", u"덴마크", u"캐나다", u"벨라루스", u"오스트레일리아", u"우크라이나", u"헝가리", u"미국",
        u"영국",   u"스위스", u"독일",   u"네덜란드", u"아르헨티나",     u"벨기에"};
    if (type != kLiveRoomNations)
        return {};
    return kNations;
}

} // namespace GFUtil_SV
