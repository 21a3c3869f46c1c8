/*
 * Switches between the gold, betting and rating rankings in one popup and turns the server's
 * answers into labels and list rows. A change of tab redraws from what is held and then asks the
 * server through StartProcess. A step to another month, or the turn of the month, redraws just the
 * date and the arrows before asking, so the old rows stay until the next InitUI. The answers'
 * handlers store their fields first and then call InitUI, which draws whichever tab is selected at
 * that moment.
 */
#include "ranking/monthly/RankingPopup.h"

#include "CommProtoMSG.pb.h"
#include "dispatch/Notifications.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "ranking/monthly/BetWinProtectPopup.h"
#include "ranking/monthly/RankingInfoPopups.h"
#include "ranking/monthly/RankingRows.h"
#include "state/PlayerMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Controls.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

namespace {

// The node names and text ids that differ from tab to tab. InitUI walks the whole table, to show
// the nodes of one tab and hide those of the others.
struct RankingTabArt {
    const char* button;
    const char* marker; ///< A scene of "<scene>tab2".
    const char* columns;
    const char* list;
    const char* firstCaptionId; ///< These two stand over the player's own values.
    const char* secondCaptionId;
};

/// By eRankingTab.
constexpr RankingTabArt kRankingTabs[] = {
    {"<btn>goldranking", "tab1", "<text>sub_rank_gold", "<scroll>list3", "IDSM_RANKING_POPUP_TAB_6",
     "IDSM_RANKING_POPUP_TAB_4"},
    {"<btn>betwin", "tab2", "<text>sub_rank_betting", "<scroll>list2", "IDSM_RANKING_POPUP_TAB_7",
     "IDSM_RANKING_POPUP_TAB_1"},
    {"<btn>9ranking", "tab3", "<text>sub_rank", "<scroll>list", "IDSM_RANKING_POPUP_TAB_5",
     "IDSM_RANKING_POPUP_TAB_2"},
};

// The enum's value is the index, so the order of kRankingTabs has to match eRankingTab: Gold is 0,
// BetWin 1 and Rating 2. The result refers to the table itself, not to a copy, and InitUI relies
// on that.
const RankingTabArt& artOf(eRankingTab tab) {
    return kRankingTabs[static_cast<int>(tab)];
}

Z4String nameWithPlace(RankingPlace place) {
    return place.isRanked() ? ownRankingName() + " " + place.text() : ownRankingName();
}

// The player's own line is read as a list of one record. front() needs readRankRecords to give
// back that one record.
BettingWinnerRank ownBetWinLine(std::string_view field) {
    return readRankRecords<BettingWinnerRank>(field, 1).front();
}

} // namespace

RankingPopup* RankingPopup::createPopup(eRankingTab tab) {
    return makePopup<RankingPopup>(
        {.file = "spr/rank.z4spr", .multiScene = "ranking", .dimmed = false, .open = ePopupActionType::None},
        &RankingPopup::CreateWin, tab);
}

// The handlers are registered before ChangeTab sends the first request, so its answer finds them
// in place. Those for the rating ranking are already registered by the base constructor.
void RankingPopup::CreateWin(eRankingTab tab) {
    PlaceAsScreen();
    m_listening.message(&RankingPopup::PP_RES_SV_USER_GOLD_RANK_LIST);
    m_listening.answer(&RankingPopup::PP_RES_BETTING_WINNER_INFO);
    m_listening.message(&RankingPopup::PP_RES_BETTING_WINNER_REWARD);
    m_listening.message(&RankingPopup::PP_RES_BETTING_WINNER_PROTECT);
    m_listening.message(&RankingPopup::PP_RES_SV_USER_GOLD_RANK_RECV_REWARD);
    m_listening.notification(Notification::kGoldRankChanged, &RankingPopup::MSG_SV_USER_GOLD_RANK_INFO);
    schedule(&RankingPopup::followMonth, 1);
    ChangeTab(tab);
}

void RankingPopup::onCommand(Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>close|<btn>back", [&] { closePopup(); }},
                 {"<btn>goldranking", [&] { ChangeTab(eRankingTab::Gold); }},
                 {"<btn>betwin", [&] { ChangeTab(eRankingTab::BetWin); }},
                 {"<btn>9ranking", [&] { ChangeTab(eRankingTab::Rating); }},
                 {"<btn>left", [&] { ChangeDate(-1); }},
                 {"<btn>right", [&] { ChangeDate(+1); }},
                 {"<btn>count_info", [&] { ShowHelp(); }},
                 {"<btn>reward_info|<btn>reward_info_goldrank|<btn>btn_reward", [&] { ShowRewardTable(); }},
                 {"<btn>reward_9|<btn>reward_goldrank|<btn>reward_betting", [&] { CollectReward(); }},
                 {"<btn>btn_protect", [&] {
                      GameSystem()->ShowPopup(BetWinProtectPopup::createPopup(m_myBetWinRank), kTagRankingDetail4);
                  }}});
}

// m_eTab has to change first, because both InitUI and StartProcess choose by it.
void RankingPopup::ChangeTab(eRankingTab tab) {
    m_eTab = tab;
    InitUI();
    StartProcess();
}

void RankingPopup::ChangeDate(int direction) {
    // When the month cannot be stepped that way, nothing is redrawn and no request goes out.
    if (!ShownMonth().step(direction))
        return;
    ShowMonth(ShownMonth());
    StartProcess();
}

void RankingPopup::followMonth(float) {
    const RankingMonth now = RankingMonth::current();
    // The exchange stores the new key and gives back the old one, so the rest runs once for each
    // turn of the month although the schedule calls this every second.
    if (std::exchange(m_season, now.seasonKey()) == now.seasonKey())
        return;
    // If the gold tab stands at March and the others at May when June begins, gold stays at March
    // and is just told the new current month, while the other two move on to June.
    for (RankingMonth* month : {&m_goldMonth, &m_betWinMonth, &m_rating.month}) {
        if (month->isPast())
            month->countFrom(now.year, now.month);
        else
            *month = now;
    }
    // Just the selected tab is asked for here. The others ask for their month when ChangeTab opens
    // them.
    ShowMonth(ShownMonth());
    StartProcess();
}

// Returns a reference so that the step in ChangeDate changes the month kept for the tab and not a
// copy.
RankingMonth& RankingPopup::ShownMonth() {
    return m_eTab == eRankingTab::Gold     ? m_goldMonth
           : m_eTab == eRankingTab::BetWin ? m_betWinMonth
                                           : m_rating.month;
}

void RankingPopup::StartProcess() {
    switch (m_eTab) {
    case eRankingTab::Gold:
        // The handler of the list stores no line of the player's own; OwnGoldRank takes that from
        // PlayerMgr. Both the list's handler and kGoldRankChanged end in InitUI, so the two may
        // come in either order.
        GetPacketProcessMan()->SP_REQ_SV_USER_GOLD_RANK_INFO();
        return GetPacketProcessMan()->SP_REQ_SV_USER_GOLD_RANK_LIST(m_goldMonth.year, m_goldMonth.month);
    case eRankingTab::BetWin:
        return GetPacketProcessMan()->SP_REQ_BATTING_WINNER_RANK(m_betWinMonth.year, m_betWinMonth.month);
    case eRankingTab::Rating:
        return m_rating.request();
    }
}

void RankingPopup::ShowHelp() const {
    BaseZ4Popup* help = nullptr;
    if (m_eTab == eRankingTab::Gold)
        help = GoldRankingInfoPopup::createPopup();
    else if (m_eTab == eRankingTab::BetWin)
        help = BetWinInfoPopup::createPopup();
    else
        help = RankingInfoPopup::createPopup();
    GameSystem()->ShowPopup(help, kTagRankingDetail1);
}

void RankingPopup::InitUI() {
    const RankingTabArt& shown = artOf(m_eTab);
    for (const RankingTabArt& tab : kRankingTabs) {
        // Comparing addresses works because artOf refers into this same table. The selected tab's
        // button is hidden and disabled, so the tab that is open cannot be chosen again.
        const bool selected = &tab == &shown;
        GameSystemMgr::ShowEnableZ4MenuItem(this, tab.button, !selected, !selected);
        GameSystemMgr::ShowZ4Font(this, tab.columns, selected);
        GameSystemMgr::ShowZ4Layer(this, tab.list, selected);
    }
    setSpriteScene(this, "<scene>tab2", shown.marker);
    SetText("<text>ranking1", tableText(shown.firstCaptionId));
    SetText("<text>energy1", tableText(shown.secondCaptionId));
    ShowMonth(ShownMonth());

    if (m_eTab == eRankingTab::Gold)
        InitUIGoldRank();
    else if (m_eTab == eRankingTab::BetWin)
        InitUIBetWin();
    else
        InitUIRating();
    RefreshReward();
}

void RankingPopup::InitUIRating() {
    const bool ranked = m_rating.place.isRanked();
    SetText("<text>player", m_rating.playerLine());
    SetText("<text>ranking", ranked ? m_rating.place.text() : "-");
    SetText("<text>energy", ranked ? NumToString(m_rating.rating) : "-");
    FillList<RankingListItem>(artOf(m_eTab).list, "list", m_rating.entries);
}

void RankingPopup::InitUIGoldRank() {
    const GoldRankRecord* own = OwnGoldRank();
    // Without a record for the month the rank is given as 0, and the two values below become
    // dashes.
    SetText("<text>player", nameWithPlace({own ? own->rank : 0, m_iGoldTotalCount}));
    SetText("<text>ranking", own ? MoneyToStringEx(own->money_off, false, true) : "-");
    SetText("<text>energy", own ? MoneyToStringEx(own->start_money, false, true) : "-");
    // After ChangeDate the stored list may still be that of the month before, and kGoldRankChanged
    // can cause a redraw before the new list arrives. Entries with another season key are
    // therefore left out. This is done on a copy, so m_vecGoldRank keeps the whole answer.
    std::vector<GoldRankRecord> ofMonth = m_vecGoldRank;
    std::erase_if(ofMonth,
                  [&](const GoldRankRecord& entry) { return entry.season_key != m_goldMonth.seasonKey(); });
    FillList<GoldRankListItem>(artOf(m_eTab).list, "list_goldrank", ofMonth);
}

void RankingPopup::InitUIBetWin() {
    const RankingPlace place{m_myBetWinRank.rank, m_iBetWinTotalCount};
    // Without a place in the ranking the counts say nothing, so both labels show a dash.
    const auto streak = [&](int bets) {
        return place.isRanked() ? tableText("IDSM_RANKING_POPUP_TAB_3", bets) : "-";
    };
    SetText("<text>player", nameWithPlace(place));
    SetText("<text>ranking", streak(m_myBetWinRank.win_count));
    SetText("<text>energy", streak(m_myBetWinRank.second_count));
    FillList<BetWinListItem>(artOf(m_eTab).list, "list_betting", m_vecBetWinRank);
}

// The pointer leads into the map kept by PlayerMgr. Look it up again for each use and do not keep
// it past a change of that map.
const GoldRankRecord* RankingPopup::OwnGoldRank() const {
    const auto& seasons = GetPlayerMgr()->goldRanks;
    const auto own = seasons.find(m_goldMonth.seasonKey());
    return own == seasons.end() ? nullptr : &own->second;
}

void RankingPopup::PP_RES_SV_USER_GOLD_RANK_LIST(const ProtoMSG::RES_SV_USER_GOLD_RANK_LIST& answer) {
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    // The month must be set before InitUI, because OwnGoldRank and the filter in InitUIGoldRank
    // both go by its season key.
    m_goldMonth.setSeason(answer.seasonkey());
    m_vecGoldRank = readRankRecords<GoldRankRecord>(answer.rank_list(), answer.rank_count());
    m_iGoldTotalCount = answer.total_rank_count();
    // With a total of 0 the list is left in the order received.
    if (m_iGoldTotalCount != 0)
        SortGoldRankList(m_vecGoldRank);
    InitUI();
}

void RankingPopup::PP_RES_BETTING_WINNER_INFO(const ProtoMSG::RES_BETTING_WINNER_RANK& answer) {
    m_betWinMonth.setSeason(answer.seasonkey());
    m_iBetWinTotalCount = answer.total_count();
    m_myBetWinRank = ownBetWinLine(answer.my_rank_info());
    m_vecBetWinRank = readRankRecords<BettingWinnerRank>(answer.rank_list(), answer.rank_count());
    // A year or month of 0 is ignored, and the month goes on counting from the date it had. This
    // comes before InitUI because RefreshReward asks there whether the month is past.
    if (answer.server_year() > 0 && answer.server_month() > 0)
        m_betWinMonth.countFrom(answer.server_year(), answer.server_month());
    InitUI();
}

void RankingPopup::PP_RES_BETTING_WINNER_PROTECT(const ProtoMSG::RES_BETTING_WINNER_PROTECT& answer) {
    constexpr int kProtected = 1;
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    // Any other result just closes the waiting popup and leaves the stored line alone.
    if (answer.result() == kProtected) {
        m_myBetWinRank = ownBetWinLine(answer.my_rank_info());
        InitUI();
        // The unary plus promotes a narrow integer to int, so the count is passed on as a number
        // and not as a character.
        GameSystem()->Tell(tableText("IDSM_PRETECT_RESULT", +m_myBetWinRank.protect_count), kTagLowMessageBox);
    }
}
