/*
 * Shows a balloon with two choices and sends the player to the one pressed. The same buttons serve
 * two pages, so the page stored at creation decides both the artwork and where a press leads.
 */
#include "ranking/shortcuts/NewsSelectPopup.h"

#include "facade/GameSystemMgr.h"
#include "flow/QuarvelinMgr.h"
#include "ui/ButtonTable.h"

NewsSelectPopup* NewsSelectPopup::createPopup(int page) {
    return makePopup<NewsSelectPopup>(art(page == kCommunity ? "balloon3" : "balloon2"),
                                      [page](NewsSelectPopup& popup) { popup.m_page = page; });
}

void NewsSelectPopup::onCommand(mirel2d::Ref*, const char* command) {
    // Each button passes a target for both pages, and only the one that fits the stored page is
    // used. Any other page just closes.
    const auto choose = [this](int promotion, int communityTab) {
        if (m_page == kNews)
            KWMgr()->displayPromotionView(promotion);
        else if (m_page == kCommunity)
            GameSystem()->ShowCommunityPopup(communityTab, eCommunityNoteType{});
        closePopup();
    };
    pressButton(this, command,
                {{"<btn>1", [&] { choose(QuarvelinMgr::kPromotionNews, 0); }, Click::Silent},
                 {"<btn>2", [&] { choose(QuarvelinMgr::kPromotionSchedule, 1); }, Click::Silent},
                 {kCloseCommand, [&] { closePopup(); }, Click::Silent}});
}
