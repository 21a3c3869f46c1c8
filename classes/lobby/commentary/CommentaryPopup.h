#pragma once

#include "ui/popup/BaseZ4Popup.h"

class CCZ4ScrollLayer;

/// What the commentator of a live match has said, one move at a time.
class CommentaryPopup : public BaseZ4Popup {
public:
    static CommentaryPopup* createPopup();

    /// Goes to the latest move.
    void InitPopup();
    CCZ4ScrollLayer* GetChatList() const;
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void CreateWin();
    void UpdateUI();
    void OnClickPrev();
    void OnClickNext();

    int m_moveNum = 0;
};
