/*
 * Runs the shop screen. Open or ChooseStartTab stores a tab, StartScene uses it up, and from then
 * on the buttons call ChangeTab, which redraws the tab marks and fills the offer list again. The
 * balance and the mail mark follow notifications between StartScene and EndScene. On leaving,
 * goBack runs the way back that Open took from the scene before, or goes to the lobby if there is
 * none.
 */
#include "records/shop/ShopScene.h"

#include "dispatch/Notifications.h"
#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "ranking/mail/ReceivePopup.h"
#include "records/shop/MoneyBar.h"
#include "records/shop/ShopInfoPopup.h"
#include "records/shop/ShopItem.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "ui/ButtonTable.h"
#include "ui/FillList.h"
#include "ui/Making.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

namespace {

constexpr char kOfferList[] = "<scroll>scroll";

struct ShopTabArt {
    SHOPITEM_TYPE tab;
    const char* button; ///< hidden while the tab is shown
    const char* label;  ///< takes its place
    const char* scene;
};

constexpr ShopTabArt kShopTabs[] = {{SHOPITEM_PREMIUM, "<btn>star_d", "<text>star", "tab1"},
                                    {SHOPITEM_CASH, "<btn>cry_d", "<text>cry", "tab2"},
                                    {SHOPITEM_BOARD, "<btn>board_d", "<text>board", "tab3"},
                                    {SHOPITEM_ITEM, "<btn>item_d", "<text>item", "tab4"}};

// For the premium tab the result is empty; showOffers takes those rows from premiumOffers instead.
MobileItemSpec::Offers offersOf(SHOPITEM_TYPE tab) {
    const MobileItemSpec& catalogue = Spec()->itemSpec();
    MobileItemSpec::Offers offers;
    if (tab == SHOPITEM_CASH) {
        catalogue.GetShopItemByCategory("CASH", offers);
    } else if (tab == SHOPITEM_BOARD) {
        catalogue.GetShopItemByCategory("BOARD", offers);
    } else if (tab == SHOPITEM_ITEM) {
        // The item tab gathers two categories in one list.
        catalogue.GetShopItemByCategory("ITEM", offers);
        catalogue.AddShopItemByCategory("ITEM_AOSONLY", offers);
    }
    return offers;
}

} // namespace

ShopScene* ShopScene::scene() {
    // Null if there is no such scene or it is of another type, so callers have to check.
    return dynamic_cast<ShopScene*>(GetSceneMgr()->GetSceneBase(SCENE_SHOP));
}

void ShopScene::ChooseStartTab(SHOPITEM_TYPE tab) {
    if (ShopScene* shop = scene())
        shop->SetStartTap(tab);
}

void ShopScene::Open(SHOPITEM_TYPE tab) {
    // With the shop already open only the tab changes, and the way back of this visit stays as it
    // was.
    if (auto* open = GetSceneMgr()->getCurSceneAs<ShopScene>())
        return open->ChangeTab(tab);
    ChooseStartTab(tab);
    const cSceneBase* left = GetSceneMgr()->getCurScene();
    // Taken before the move, while the scene still has its state: a replay, for instance, closes
    // its board when it ends, and its record could not be read afterwards.
    std::function<void()> wayBack = left ? left->WayBack() : nullptr;
    // The question belongs to the way back; without one there is nothing to ask about.
    const char* question = wayBack ? left->questionBeforeLeaving() : nullptr;
    GetSceneMgr()->ZeviGameMoveStore();
    // The move can be refused, and the scene that is current afterwards tells. The way back is
    // stored only on success, so a refused visit leaves none behind.
    if (auto* shop = GetSceneMgr()->getCurSceneAs<ShopScene>()) {
        shop->m_wayBack = std::move(wayBack);
        shop->m_questionBeforeLeaving = question;
    } else {
        // Without this the chosen tab would wait for a later visit that never asked for it.
        ChooseStartTab(kUsualTab); // the player was not let in
    }
}

bool ShopScene::init() {
    if (!cSceneBase::init())
        return false;
    setBG(addScreenLayer(kShopArt, "bg"));
    m_moneyBar = addScreenLayer(kShopArt, "bg_bot");
    return true;
}

void ShopScene::StartScene() {
    neededControl(kOfferList);
    m_listening.notification(Notification::kMoneyChanged, &ShopScene::RefreshMoneyData);
    m_listening.notification(Notification::kMarksChanged, &ShopScene::RefreshNewMark);
    // The exchange makes a chosen tab count once: after Open(SHOPITEM_CASH) this visit starts on
    // the diamonds, and the next one without a choice on the items.
    ChangeTab(std::exchange(m_startTab, kUsualTab));
    RefreshMoneyData();
    RefreshNewMark();
}

void ShopScene::EndScene() {
    m_listening.clear();
    // The function can hold a whole record or attempt. Dropping it frees that, and a later visit
    // by another route then leads to the lobby.
    m_wayBack = nullptr;
    m_questionBeforeLeaving = nullptr;
}

void ShopScene::goBack() {
    // A copy is called, because leaving the shop runs EndScene, which empties m_wayBack and would
    // destroy the function while it is still running.
    if (const auto wayBack = m_wayBack)
        wayBack();
    else
        GetSceneMgr()->ZeviGameMoveLobby();
}

void ShopScene::ChangeTab(SHOPITEM_TYPE tab) {
    // One sprite serves all tabs and is switched to the scene of the current one; without the
    // sprite the buttons and labels still change.
    auto* marker = getBG()->getControlAs<CCZ4Sprite>("<scene>tab1");
    for (const ShopTabArt& art : kShopTabs) {
        GameSystemMgr::ShowZ4MenuItem(getBG(), art.button, art.tab != tab);
        GameSystemMgr::ShowZ4Font(getBG(), art.label, art.tab == tab);
        if (marker && art.tab == tab)
            marker->setSceneWithName(art.scene, true);
    }
    // The offers are filled in even if the tab is the one already shown.
    showOffers(tab);
}

void ShopScene::showOffers(SHOPITEM_TYPE tab) {
    const bool premium = tab == SHOPITEM_PREMIUM;
    CCZ4ScrollLayer* list =
        premium ? fillList(getBG(), kOfferList, Spec()->premiumOffers(),
                           [](const auto& entry) { return ShopPremiumItem::simpleUI(entry.second); })
                : fillList(getBG(), kOfferList, offersOf(tab),
                           [&](const ShopMobileInfo* offer) { return ShopItem::simpleUI(*offer, tab); });
    // The premium list does not react to touch as a scroll layer. The flag is set on each fill,
    // since all tabs share the one list.
    if (list)
        list->setTouchEnable(!premium);
}

void ShopScene::RefreshMoneyData(Ref*) {
    showMoneyInBar(m_moneyBar);
}

void ShopScene::RefreshNewMark(Ref*) {
    GameSystemMgr::ShowZ4Sprite(getBG(), "<scene>new", GetPlayerMgr()->HasMailList());
}

void ShopScene::OnCommand(Node*, const char* command) {
    // The charge buttons of the money bar lead to the tab that sells what they stand beside:
    // diamonds, or gold among the boards.
    pressButton(this, command,
                {{"<btn>back", [&] { goBack(); }},
                 {"<btn>cry_d|<btn>cry_charge", [&] { ChangeTab(SHOPITEM_CASH); }},
                 {"<btn>board_d|<btn>gold_charge", [&] { ChangeTab(SHOPITEM_BOARD); }},
                 {"<btn>item_d", [&] { ChangeTab(SHOPITEM_ITEM); }},
                 {"<btn>star_d", [&] { ChangeTab(SHOPITEM_PREMIUM); }},
                 {"<btn>info|<btn>info2", [] { GameSystem()->ShowPopup(ShopInfoPopup::createPopup(), kTagShop); }},
                 {"<btn>receive", [] { GameSystem()->ShowPopup(ReceivePopup::createPopup(), kTagMailBox); }}});
}

void ShopScene::onKeyReleased(KeyCode key, Event*) {
    if (isOwnBackKey(key))
        goBack();
}
