#pragma once

// Other players' names on the screen.

#include "platform_common/GFUtil_SV.h"
#include "platform_common/records/UserName.h"
#include "z4render/layer/CCZ4UILayer.h"

/// An id or a nickname without its site's prefix.
inline std::string shownName(const UserName& name) {
    return std::string(GFUtil_SV::RemoveUTF8SitePrefix(name.utf8()));
}

/// Shows a text in a label, cut and given that ending when it is wider than the label.
inline void setFittedText(CCZ4UILayer* screen, Utf8View labelName, Utf8View text, Utf8View ending) {
    if (auto* label = screen->getControlAs<mirel2d::CCZ4Font>(labelName))
        label->setTextCanonical(text, label->getContentSize().width, ending);
}
