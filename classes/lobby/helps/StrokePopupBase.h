#pragma once

#include "ui/popup/BaseZ4Popup.h"

/// What the two questions before a hint share. A hint, or stroke, is the move that the AI would play.
class StrokePopupBase : public BaseZ4Popup {
public:
    /// Asks for a hint in the active room. False without one.
    static bool RequestStroke(bool forAIPlay, bool useMoney);

protected:
    /// Fills "<text>info1", "<text>info2" and so on.
    void setLines(std::initializer_list<Z4String> lines);

    bool m_forAIPlay = false;
};
