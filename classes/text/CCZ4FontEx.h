#pragma once

#include <functional>
#include <string>

namespace mirel2d {
class Node;
}

/// The label that draws styled text. Not built yet, but for what the launch sets for all labels.
class CCZ4FontEx {
public:
    struct stHyperLinkInfo {
        std::string link;
    };
    using TooltipFunc = std::function<void(CCZ4FontEx* label, mirel2d::Node* touched, const stHyperLinkInfo& info)>;

    static void SetToolTipUnderLine(bool underline) { s_bToolTipUnderLine = underline; }

    /// Called when a link of any label is touched.
    static inline TooltipFunc m_pTooltipFunc;
    static inline bool s_bToolTipUnderLine = false;
};
