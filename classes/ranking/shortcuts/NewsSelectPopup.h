#pragma once

#include "ui/popup/BalloonPopup.h"

/// The chooser of the bottom bar's news button, and that of its friends button.
class NewsSelectPopup : public BalloonPopup {
public:
    enum Page : int { kNews = 0, kCommunity = 1 };

    static NewsSelectPopup* createPopup(int page);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    int m_page = kNews;
};
