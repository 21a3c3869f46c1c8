#pragma once

// Other players' names on the screen.

#include "platform_common/GFUtil_SV.h"
#include "platform_common/records/UserName.h"
#include "text/AsWritten.h"
#include "z4/text/Z4StringConvert.h"
#include "z4render/layer/CCZ4UILayer.h"

/// An id or a nickname without its site's prefix, to be compared, typed or sent.
inline std::string plainName(Utf8View name) {
    return onOneLine(GFUtil_SV::RemoveUTF8SitePrefix(name));
}
inline std::string plainName(Utf16View name) {
    return plainName(Utf8View(Z4StringConvert::Utf16ToUtf8(name)));
}
inline std::string plainName(const UserName& name) {
    return plainName(Utf8View(name.utf8()));
}
/// The same as a label is to show it.
std::string shownName(const auto& name) {
    return asWritten(plainName(name));
}

/// Shows a text in a label, cut and given that ending when it is wider than the label.
inline void setFittedText(CCZ4UILayer* screen, Utf8View labelName, Utf8View text, Utf8View ending) {
    if (auto* label = screen->getControlAs<mirel2d::CCZ4Font>(labelName))
        label->setTextCanonical(text, label->getContentSize().width, ending);
}
