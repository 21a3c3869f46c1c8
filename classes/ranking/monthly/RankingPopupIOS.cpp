/*
 * Drives a ranking popup without tabs. CreateWin draws it once from the initial m_rating and then
 * sends the request; the handlers in the base class store the answer and call InitUI here.
 * ChangeDate redraws just the date and the arrows, and the rest follows with the answer.
 */
#include "ranking/monthly/RankingPopupIOS.h"

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "ranking/monthly/RankingInfoPopups.h"
#include "ranking/monthly/RankingRows.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"

#include <cmath>

RankingPopupIOS* RankingPopupIOS::createPopup() {
    return makePopup<RankingPopupIOS>(
        {.file = "spr/rank_ios.z4spr", .multiScene = "ranking", .dimmed = false, .open = ePopupActionType::None},
        &RankingPopupIOS::CreateWin);
}

void RankingPopupIOS::CreateWin() {
    PlaceAsScreen();
    InitUI();
    m_rating.request();
}

void RankingPopupIOS::onCommand(mirel2d::Ref*, const char* command) {
    const auto showTable = [] {
        GameSystem()->ShowPopup(RankingRewardInfoPopupIOS::createPopup(), kTagRankingDetail2);
    };
    // The reward button asks for the reward when the month is past and opens the table otherwise,
    // so it shares showTable with the info button.
    pressButton(this, command,
                {{"<btn>close|<btn>back", [&] { closePopup(); }},
                 {"<btn>left", [&] { ChangeDate(-1); }},
                 {"<btn>right", [&] { ChangeDate(+1); }},
                 {"<btn>count_info",
                  [] { GameSystem()->ShowPopup(RankingInfoPopupIOS::createPopup(), kTagRankingDetail1); }},
                 {"<btn>reward_info", showTable},
                 {"<btn>reward", [&] { m_rating.month.isPast() ? m_rating.requestReward() : showTable(); }}});
}

void RankingPopupIOS::ChangeDate(int direction) {
    if (!m_rating.month.step(direction))
        return;
    ShowMonth(m_rating.month);
    m_rating.request();
}

void RankingPopupIOS::InitUI() {
    const RankingPlace place = m_rating.place;
    SetText("<text>player", m_rating.playerLine());
    // lrint rounds to the nearest whole number in the default rounding mode: 12.6 becomes 13,
    // where a plain cast would cut it to 12.
    SetText("<text>ranking", place.isRanked() ? place.text(static_cast<int>(std::lrint(place.percent()))) : "-");
    SetText("<text>energy", place.isRanked() ? NumToString(m_rating.rating) : "-");
    ShowMonth(m_rating.month);
    RefreshReward();
    FillList<RankingListItemIOS>("<scroll>list", "list", m_rating.entries);
}

void RankingPopupIOS::RefreshReward() {
    const int64_t diamonds = m_rating.rewardAmount(kItemDiamond);
    const bool past = m_rating.month.isPast();
    // A past month keeps the button in view, but it can be pressed only while a reward is waiting.
    // A month that is not past hides it and shows the info button below instead.
    GameSystemMgr::ShowEnableZ4MenuItem(this, "<btn>reward", past, past && m_rating.hasReward);
    GameSystemMgr::ShowZ4Font(this, "<_text>reward", m_rating.hasReward);
    GameSystemMgr::ShowZ4Font(this, "<_text>reward1", !m_rating.hasReward);
    SetText("<_text>dia_num", NumToString(diamonds));

    GameSystemMgr::ShowEnableZ4MenuItem(this, "<btn>reward_info", !past, !past);
    // The balloon tells what the present place would bring, so it is hidden for a past month and
    // when that is 0 diamonds.
    GameSystemMgr::ShowZ4Sprite(this, "<scene>reward_info_balloon", !past && diamonds != 0);
    SetText("<_text>reward_info_balloon", tableText("IDSM_RANKINGPOPUP_REWARD_DESC", diamonds));
}

void RankingPopupIOS::OnRatingReward(int rewardId) {
    // The amount is looked up by the id in the server's answer, so the notice names the reward
    // that was granted.
    const Z4String diamonds = tableText("amount_diamonds", m_rating.rewardAmount(kItemDiamond, rewardId));
    MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_RANK_REWARD_INFO_TEXT", diamonds), 3);
    m_rating.logReward(kItemDiamond);
}
