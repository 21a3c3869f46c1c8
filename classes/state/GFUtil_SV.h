#pragma once

#include <string_view>

#include "z4/text/TextView.h"

/// The rules about sign-in sites that client and servers share. So far only the prefixes of user ids.
namespace GFUtil_SV {

/// The rest of the id behind a partner site's prefix ("#GG_"); the whole id when it has none that is known.
inline std::u16string_view RemoveSitePrefix(Utf16View userId) {
    for (const std::u16string_view prefix : {u"#SN_", u"#KN_", u"#CY_", u"#QQ_", u"#GG_", u"#AP_"}) {
        if (userId.starts_with(prefix))
            return userId.substr(prefix.size());
    }
    return userId;
}

} // namespace GFUtil_SV
