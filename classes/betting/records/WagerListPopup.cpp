/*
 * Runs a list of the player's wagers with tabs for open and settled ones, a filter by kind,
 * paging, and a way to watch the game of a selected open wager. A derived popup supplies the
 * records and rows through stored, forget, request, awaited and rowFor. When an answer is
 * announced, UpdateRefreshUI appends rows for the new records; a change of tab or kind builds the
 * rows anew from what is stored. Update watches the scroll position and asks for further pages.
 */
#include "betting/records/WagerListPopup.h"

#include "betting/records/RecordViews.h"
#include "betting/records/WagerRow.h"
#include "dispatch/Notifications.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/ConnectManager.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Controls.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <algorithm>

namespace {

constexpr float kPagingTickSeconds = 0.1f;
/// How far a list is scrolled when the next page is asked for.
constexpr float kPagingProgress = 0.8f;
constexpr float kEnterGameSeconds = 1.5f;

const char* sceneOfKind(BetListKind kind) {
    return kind == kBetListNineDan ? "9" : kind == kBetListEightDan ? "8" : "pro";
}

} // namespace

void WagerListPopup::CreateWin() {
    m_listening.notification(Notification::kBetRecordsChanged, &WagerListPopup::UpdateRefreshUI);
    schedule(&WagerListPopup::Update, kPagingTickSeconds);
    m_list = getControlAs<CCZ4ScrollLayer>("<scroll>scroll");
    SetContents();

    // The old records are dropped only here, because SetContents has just chosen the first tab by
    // them, and before the request, so that page 1 arrives in empty lists.
    for (const BetListKind kind : m_kindOrder)
        forget(kind);
    request(1, kWagersPerPage, kAllBetLists);
}

void WagerListPopup::SetContents() {
    GameSystemMgr::ApplyButtonText(this, "<btn>see", "<_text>enable", "<_text>disable");
    GameSystemMgr::ShowZ4Sprite(this, "<scene>no_betting", false);
    // Until the answer tells, the records of the last visit are the best guess.
    ChangeTab(CheckOpenBetting() ? Tab::Open : Tab::Settled);
    RefreshSelectBar();
}

void WagerListPopup::onCommand(mirel2d::Ref*, const char* command) {
    const auto showTab = [this](Tab tab) {
        // The tab is set before the refresh, because addNewRows picks the records by it.
        m_tab = tab;
        RefreshUI(false);
    };
    pressButton(this, command,
                {{"<btn>close|<btn>close_center", [&] { ZeviFinishAction(); }},
                 {"<btn>tab1", [&] { showTab(Tab::Open); }},
                 {"<btn>tab2", [&] { showTab(Tab::Settled); }},
                 {"<btn>select0", [&] { OpenSelectBetting(); }},
                 {"<btn>select1", [&] { CloseSelectBetting(); }},
                 {"<btn>select2", [&] { ChangeSelectBetting(1); }},
                 {"<btn>select3", [&] { ChangeSelectBetting(2); }},
                 {"<btn>see", [&] { watchSelectedGame(); }}});
}

// The rows

bool WagerListPopup::CheckOpenBetting() const {
    return std::ranges::any_of(m_kindOrder, [this](BetListKind kind) {
        return std::ranges::count(stored(kind).results, BetResult::Open) > 0;
    });
}

void WagerListPopup::UpdateRefreshUI(mirel2d::Ref*) {
    if (awaited().any()) // The news is another list's.
        return;
    // Only the first answer chooses the tab. Later ones leave it alone, so that paging does not
    // take the player away from the tab in use.
    if (!std::exchange(m_hadAnswer, true))
        m_tab = CheckOpenBetting() ? Tab::Open : Tab::Settled;
    RefreshUI(true);
}

// An answer only adds to the stored records, so the rows that are there stay, and the player's place among them.
void WagerListPopup::RefreshUI(bool answered) {
    if (!m_list)
        return;
    // A list built anew starts again at the first record and may ask once more for a page that it
    // has already asked for.
    if (!answered) {
        m_list->removeAllItems();
        m_listedRecords = 0;
        m_pageAskedAtEnd = 0;
    }
    addNewRows();
    GameSystemMgr::ShowZ4Font(this, "<text>loading", !m_hadAnswer);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>no_betting", m_hadAnswer && m_list->getItemCount() == 0);
    ChangeTab(m_tab);
}

void WagerListPopup::addNewRows() {
    const std::vector<BetResult> results = stored(shownKind()).results;
    m_list->lockUpdateItem();
    // m_listedRecords counts the records looked at, not the rows made. With the results open, won
    // and lost, the settled tab gets two rows and the count stands at 3, so the next answer goes
    // on at index 3. The results must be in the order of the records, since rowFor finds the
    // record by the same index.
    for (; m_listedRecords < results.size(); ++m_listedRecords) {
        if ((results[m_listedRecords] == BetResult::Open) != (m_tab == Tab::Open))
            continue;
        if (WagerRow* row = rowFor(shownKind(), m_listedRecords))
            m_list->addItem(row);
    }
    m_list->unlockUpdateItem();
}

// The button of the current tab is disabled and the other enabled. Watching is offered for open
// wagers alone, so the button for it is hidden on the settled tab.
void WagerListPopup::ChangeTab(Tab tab) {
    m_tab = tab;
    const bool showsOpen = tab == Tab::Open;
    GameSystemMgr::ShowZ4MenuItem(this, "<btn>see", showsOpen);
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>tab1", !showsOpen);
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>tab2", showsOpen);
    setSpriteScene(this, "<scene>tab1_1", showsOpen ? "tab1_betting" : "tab2_betting");
    ChangeSeeBtn();
}

// Watching the game of an open wager

WagerRow* WagerListPopup::selectedRow() const {
    // Items that are not wager rows are passed over. Without a list the loop does not run and the
    // result is null.
    for (int index = 0; m_list && index < m_list->getItemCount(); ++index) {
        if (auto* row = dynamic_cast<WagerRow*>(m_list->getItemByIndex(index)); row && row->IsSelect())
            return row;
    }
    return nullptr;
}

void WagerListPopup::SelectItem(WagerRow* row) {
    // The row selected before is reverted first, so that no two rows are selected at once. If the
    // pressed row is that same row, it is reverted just once, by the call below.
    if (WagerRow* before = selectedRow(); before && before != row)
        before->RevertCheck();
    row->RevertCheck();
    ChangeSeeBtn();
}

void WagerListPopup::ChangeSeeBtn() {
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>see", selectedRow() && mayWatch());
}

void WagerListPopup::watchSelectedGame() {
    const WagerRow* row = selectedRow();
    if (!row || row->GetType() != WagerRow::Type::Open)
        return;
    // The place of the game is stored in continueGame before the connect manager is told to go on.
    const auto [channel, group, room] = row->place();
    GetPlayerMgr()->continueGame.SetData(channel, group, room);
    ConnectMgr()->ContinueGameDataLogic();
    MsgInterfaceMgr()->ShowWaittingPopup(true, kEnterGameSeconds);
}

// Paging

bool WagerListPopup::wantsOlderRows() const {
    // Open wagers can fill so much of a page that the settled ones are too few to be scrolled.
    if (m_list->getItemCount() == 0 || m_list->getIsScrollLock())
        return m_tab == Tab::Settled;
    return m_list->getScrollPos() >= kPagingProgress;
}

void WagerListPopup::Update(float) {
    if (!m_list || awaited().any())
        return;
    // Away from the end of the list the memory of the last page asked for is cleared, so that
    // scrolling down again allows another try.
    if (!wantsOlderRows()) {
        m_pageAskedAtEnd = 0;
        return;
    }
    const Stored have = stored(shownKind());
    const int nextPage = static_cast<int>(have.pageCount) + 1;
    // Only a full last page can have one after it. At 20 wagers to a page, for example, 2 pages
    // with 40 records lead to page 3, while 39 records mean that the end is reached. With no page
    // stored yet, nothing is asked for.
    const bool mayHaveMore = have.pageCount > 0 && have.results.size() >= have.pageCount * kWagersPerPage;
    if (!mayHaveMore || nextPage == m_pageAskedAtEnd)
        return;
    // Without this, a page that brings nothing new would be asked for again at every tick for as
    // long as the list stays at its end.
    m_pageAskedAtEnd = nextPage;
    request(nextPage, kWagersPerPage, shownKind());
}

// The filter

void WagerListPopup::RefreshSelectBar() {
    // The entries are numbered from 1, as in the scene. The number goes up in the last call that
    // uses it, so picture and text of an entry share one number.
    for (int entry = 1; const BetListKind kind : m_kindOrder) {
        setSpriteScene(this, formatText("<scene>select%d", entry), sceneOfKind(kind));
        GameSystemMgr::SetFontString(this, formatText("<_text>select%d", entry++),
                                     numberedText("bet_list_kind", kind));
    }
    CloseSelectBetting();
}

void WagerListPopup::showSelectBar(bool open) {
    // The picture of entry 1 is not among these pieces, so the kind in use stays in sight while
    // the bar is closed.
    for (const char* piece : {"<scene>back", "<scene>select2", "<scene>select3", "<scene>arrow2"})
        GameSystemMgr::ShowZ4Sprite(this, piece, open);
    for (const char* choice : {"<btn>select1", "<btn>select2", "<btn>select3"})
        GameSystemMgr::ShowZ4MenuItem(this, choice, open);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>arrow1", !open);
    GameSystemMgr::ShowZ4MenuItem(this, "<btn>select0", !open);
}

void WagerListPopup::ChangeSelectBetting(int entry) {
    // The chosen kind trades places with the first: in the order A, B, C, entry 2 gives C, B, A.
    // The swap has to come before RefreshSelectBar, which labels the entries in this order and
    // closes the bar. The rows are then rebuilt, so that none of the former kind remain.
    std::swap(m_kindOrder.front(), m_kindOrder[entry]);
    RefreshSelectBar();
    RefreshUI(false);
}
