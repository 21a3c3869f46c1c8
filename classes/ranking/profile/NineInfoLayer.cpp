/*
 * Fills the nine-line part of a profile once, from the user it is given, and opens the ranking
 * popups from its two buttons. It has no refresh of its own: the profile builds a new one instead.
 */
#include "ranking/profile/NineInfoLayer.h"

#include "facade/GameSystemMgr.h"
#include "ranking/monthly/RankingInfoPopups.h"
#include "ranking/monthly/RankingPopup.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"

NineInfoLayer* NineInfoLayer::simpleUI(const USERINFO_C& user) {
    return makeRow<NineInfoLayer>({kFile, "profile_9"}, &NineInfoLayer::InitUI, user);
}

void NineInfoLayer::InitUI(const USERINFO_C& user) {
    const RatingGameInfo rating = user.rating;
    GameSystemMgr::SetFontString(this, "<text>energy", NumToString(rating.energy));
    // Rank 0 stands for no rank and shows a dash; any other value goes into the rank text.
    GameSystemMgr::SetFontString(
        this, "<text>ranking", rating.rank ? tableText("IDSM_NORMAL_RANK_FORMAT", NumToString(rating.rank)) : "-");
    GameSystemMgr::SetFontString(this, "<text>record",
                                 tableText("IDS_ZURIV_BETDLGBET_9", rating.wins, rating.losses));
}

void NineInfoLayer::onCommand(mirel2d::Ref*, const char* command) {
    // Neither action captures this row, so the popups they open do not depend on it.
    pressButton(
        this, command,
        {{"<btn>count", [] { GameSystem()->ShowPopup(RankingInfoPopup::createPopup(), kTagRankingDetail1); }},
         {"<btn>ranking",
          [] { GameSystem()->ShowPopup(RankingPopup::createPopup(eRankingTab::Rating), kTagRanking); }}});
}
