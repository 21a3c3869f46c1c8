#pragma once

#include "lobby/ResultPopupInfo.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

#include <string>
#include <vector>

/// Says how a game ended and offers another. It closes by itself after a while.
class ResultPopup : public BaseZ4Popup, public Counted<ResultPopup> {
public:
    /// In a sentence, the gap behind a number.
    static constexpr const char* kSpace = " ";

    static ResultPopup* createPopup(const RESULT_POPUP_INFO& info);
    /// The scenes of the art that spell the result, from left to right; none without a winner.
    static std::vector<std::string> MakeStringVector(const RESULT_POPUP_INFO& info);

    const RESULT_POPUP_INFO& GetInfo() const { return m_info; }
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void SetUI(const RESULT_POPUP_INFO& info);
    void showLines();
    void showTile(const std::string& name, int caption, const Z4String& text, bool shown);
    void showSentence();
    void askForRematch();

    RESULT_POPUP_INFO m_info;
};
