/*
 * Shows one page of the player's own or of professional records, with a selector, page buttons and
 * a search row. The choice, page and search text live in GiboMgr, so they survive the scene. A
 * button changes them and sends a request; the answer comes back as kListArrived, and RefreshUI
 * fills the list and redraws the controls from GiboMgr. The scene itself keeps only what is on
 * screen: the open selector, the search entry and the lift of its row.
 */
#include "records/gibo/GiboScene.h"

#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "records/gibo/GiboListItem.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Controls.h"
#include "ui/FillList.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

namespace {

constexpr char kOwnGiboList[] = "<scroll>scroll";
constexpr char kProGiboList[] = "<scroll>scroll1";
constexpr int kGiboSearchLimit = 19;

bool showsProGibo() {
    return GetGiboMgr()->m_tabType == GIBOTAB_PRO;
}

// A name that the layout lacks is passed over.
void showGiboControls(CCZ4UILayer* layer, std::initializer_list<const char*> names, bool show) {
    for (const char* name : names) {
        if (Node* control = layer->getControl(name))
            control->setVisible(show);
    }
}

} // namespace

// The controls are built and the listener is set before the request, since RefreshUI needs both.
// The old records are cleared, but the page number is kept, so the player returns to the same
// page.
void GiboScene::StartScene() {
    GetGiboMgr()->ClearGiboVector();
    m_selectOpen = false;
    InitUI();
    m_listening.notification(GiboMgr::kListArrived, &GiboScene::RefreshUI);
    requestPage(GetGiboMgr()->m_curPage);
    RefreshTabUI();
    showEmptyListSign(getBG(), "no", false);
}

void GiboScene::onEnter() {
    cSceneBase::onEnter();
    // InitUI made a new entry, so the stored search text is put back into it.
    m_search.setText(GetGiboMgr()->m_searchText);
}

void GiboScene::EndScene() {
    m_listening.clear();
    m_search.closeKeyboard();
    // A record still under way must not open once the player has left the list.
    GetGiboMgr()->CancelDownLoad();
}

void GiboScene::InitUI() {
    getRoot()->removeAllChildren();
    setBG(addScreenLayer(kGiboArt, "talking"));
    neededControl(kOwnGiboList);
    m_foot = addScreenLayer(kGiboArt, "talking_bot");
    // The new foot layer stands at its own height. A lift left from before would be subtracted
    // from it at the next keyboard change.
    m_searchRowLift = 0;
    m_search = TextEntry::over(m_foot, "<text>search",
                               {.placeHolder = tableText("IDSM_GIBO_DESC_1"),
                                .limit = kGiboSearchLimit,
                                .onEnter = [this] { search(m_search.text()); }});
}

CCZ4ScrollLayer* GiboScene::shownList() const {
    return getBG()->getControlAs<CCZ4ScrollLayer>(showsProGibo() ? kProGiboList : kOwnGiboList);
}

void GiboScene::RefreshUI(Ref*) {
    const GiboMgr& lists = *GetGiboMgr();
    const CCZ4ScrollLayer* list =
        showsProGibo() ? fillList(getBG(), kProGiboList, lists.m_vecProGibo, ProGiboListItem::simpleUI)
                       : fillList(getBG(), kOwnGiboList, lists.m_vecGibo, GiboListItem::simpleUI);
    // A missing list control counts as an empty list.
    showEmptyListSign(getBG(), "no", !list || list->getItemCount() == 0);
    RefreshTabUI();
}

void GiboScene::RefreshTabUI() {
    const GiboMgr& lists = *GetGiboMgr();
    const bool own = !showsProGibo();
    // A total of 0 pages is shown as 1 / 1. On page 1 of 3 only the right button works; with a
    // single page neither does.
    GameSystemMgr::SetFontString(m_foot, "<text>page",
                                 lists.m_totalPage != 0 ? formatText("%d / %d", lists.m_curPage, lists.m_totalPage)
                                                        : "1 / 1");
    GameSystemMgr::EnableZ4MenuItem(getBG(), "<btn>left", lists.m_curPage > 1);
    GameSystemMgr::EnableZ4MenuItem(getBG(), "<btn>right", lists.m_curPage < lists.m_totalPage);

    showGiboControls(getBG(), {kOwnGiboList, "<scene>sizes", "<btn>19", "<btn>9"}, own);
    showGiboControls(getBG(), {kProGiboList}, !own);
    showGiboControls(getBG(), {"<scene>tab1"}, own && lists.m_boardSize == kMaxBoardLines);
    showGiboControls(getBG(), {"<scene>tab2"}, own && lists.m_boardSize == kNineLines);
    refreshSelector();
    refreshSearchRow();
}

// The first entry names the list that is shown and the second the other one: with the player's own
// games shown, select1 reads as mine and select2 as pro.
void GiboScene::refreshSelector() {
    const auto nameTab = [&](const std::string& entry, bool pro) {
        if (auto* icon = getBG()->getControlAs<CCZ4Sprite>("<scene>" + entry))
            icon->setSceneWithName(pro ? "pro" : "mine", true);
        GameSystemMgr::SetFontString(getBG(), "<text>" + entry,
                                     tableText(pro ? "IDSM_GIBO_TAB_PRO" : "IDSM_GIBO_TAB_MINE"));
    };
    nameTab("select1", showsProGibo());
    nameTab("select2", !showsProGibo());
    showGiboControls(
        getBG(),
        {"<scene>back", "<scene>arrow2", "<btn>select1", "<btn>select2", "<scene>select2", "<text>select2"},
        m_selectOpen);
    showGiboControls(getBG(), {"<scene>arrow1", "<btn>select0"}, !m_selectOpen);
}

// With the selector closed, professional records show the search controls and own records the
// balloon. With it open neither is shown.
void GiboScene::refreshSearchRow() {
    const bool searchable = showsProGibo() && !m_selectOpen;
    showGiboControls(m_foot, {"<scene>search_box", "<btn>find", "<btn>reset"}, searchable);
    showGiboControls(m_foot, {"<scene>balloon", "<text>balloon"}, !searchable && !m_selectOpen);
    // Typing must not go on in an entry that is hidden.
    if (!searchable)
        m_search.closeKeyboard();
    if (m_search.label()) {
        m_search.label()->setVisible(searchable);
        m_search.controller()->setIsEnabled(searchable);
    }
}

// Another scene's keyboard also changes the height, so only the current scene reacts.
void GiboScene::CallBack_UpdateKeyboardHeight(int height) {
    if (GetSceneMgr()->getCurScene() != this)
        return;
    if (CCZ4ScrollLayer* list = shownList()) {
        list->setTouchEnable(height == 0);
        // The cast holds because both lists are filled with rows derived from GiboListItemBase.
        // The rows' buttons are switched as well as the list's own scrolling.
        for (int i = 0; i < list->getItemCount(); ++i)
            static_cast<GiboListItemBase*>(list->getItemByIndex(i))->SetTouch(height == 0);
    }
    const auto lift = static_cast<float>(height);
    // The last lift is taken off before the new one is added. Going from 300 to 250 lowers the row
    // by 50, and a height of 0 brings it back to where it stood.
    m_foot->setPositionY(m_foot->getPositionY() - m_searchRowLift + lift);
    m_searchRowLift = lift;
}

void GiboScene::requestPage(int page) {
    GiboMgr& lists = *GetGiboMgr();
    if (showsProGibo())
        lists.RequestProGiboList(page, lists.m_searchText);
    else
        lists.RequestGiboList(page, lists.m_boardSize);
}

// The current page changes only when the answer arrives, so a request without an answer leaves the
// number as it was. The limits are kept by the buttons that RefreshTabUI disables.
void GiboScene::turnPage(int by) {
    requestPage(GetGiboMgr()->m_curPage + by);
}

void GiboScene::search(std::string_view text) {
    // Kept in GiboMgr so that turning the page sends the same text again.
    GetGiboMgr()->m_searchText = text;
    m_search.setText(text);
    m_search.closeKeyboard();
    // Another text can have fewer pages, so the search starts at the first.
    requestPage(1);
}

void GiboScene::showList(GiboTab tab, int boardSize) {
    GiboMgr& lists = *GetGiboMgr();
    m_selectOpen = false;
    // Choosing the list already shown only closes the selector and sends nothing.
    if (tab == lists.m_tabType && boardSize == lists.m_boardSize)
        return RefreshTabUI();
    // This clears the stored search text and must come before search, which stores the entry's
    // text again and asks for page 1 of the newly chosen list. What the player typed thus survives
    // the switch.
    lists.SelectList(tab, boardSize);
    search(m_search.text());
    // The records were just cleared, so this removes the old rows at once.
    RefreshUI();
    showEmptyListSign(getBG(), "no", false); // not known to be empty before the answer
}

void GiboScene::openSelector(bool open) {
    m_selectOpen = open;
    RefreshTabUI();
}

// The entry select1 names the list already shown, so it only closes the selector. The entry
// select2 goes to the other list, at the full board size even if nine lines were chosen before.
void GiboScene::OnCommand(Node*, const char* command) {
    pressButton(this, command,
                {{"<btn>back", [] { GetSceneMgr()->ChangeScene(SCENE_LOBBY); }, Click::Silent},
                 {"<btn>left", [&] { turnPage(-1); }, Click::Silent},
                 {"<btn>right", [&] { turnPage(1); }, Click::Silent},
                 {"<btn>select0|<btn>btn_empty", [&] { openSelector(!m_selectOpen); }, Click::Silent},
                 {"<btn>select1", [&] { openSelector(false); }, Click::Silent},
                 {"<btn>select2", [&] { showList(showsProGibo() ? GIBOTAB_MINE : GIBOTAB_PRO, kMaxBoardLines); },
                  Click::Silent},
                 {"<btn>19", [&] { showList(GIBOTAB_MINE, kMaxBoardLines); }, Click::Silent},
                 {"<btn>9", [&] { showList(GIBOTAB_MINE, kNineLines); }, Click::Silent},
                 {"<btn>find", [&] { search(m_search.text()); }, Click::Silent},
                 {"<btn>reset", [&] { search(""); }, Click::Silent}});
}

void GiboScene::onKeyReleased(KeyCode key, Event*) {
    // Leaves like the back button, unless the key is switched off at the moment.
    if (key == KeyCode::Back && GetSceneMgr()->GetKeyBackEnable())
        GetSceneMgr()->ChangeScene(SCENE_LOBBY);
}
