#pragma once

#include "dispatch/Registrations.h"
#include "flow/cSceneBase.h"
#include "records/shop/ShopTab.h"

#include <functional>

/// Where goods are bought with gold or diamonds. They arrive in the mail box.
class ShopScene : public cSceneBase {
public:
    /// Changes to the shop, on that tab, if the player may go there. From a replay or a problem its way back leads
    /// there again, and else to the lobby.
    static void Open(SHOPITEM_TYPE tab);
    /// For whoever gets there by another way: the next visit begins on that tab.
    static void ChooseStartTab(SHOPITEM_TYPE tab);

    /// The tab that the next visit starts on.
    void SetStartTap(SHOPITEM_TYPE tab) { m_startTab = tab; }
    void ChangeTab(SHOPITEM_TYPE tab);

    bool init() override;
    void StartScene() override;
    void EndScene() override;
    void OnCommand(mirel2d::Node* sender, const char* command) override;
    void onKeyReleased(mirel2d::KeyCode key, mirel2d::Event* event) override;
    /// That of the scene which the way back leads to.
    const char* questionBeforeLeaving() const override { return m_questionBeforeLeaving; }

private:
    static constexpr SHOPITEM_TYPE kUsualTab = SHOPITEM_ITEM;

    static ShopScene* scene();
    void showOffers(SHOPITEM_TYPE tab);
    void goBack();
    void RefreshMoneyData(mirel2d::Ref* = nullptr);
    void RefreshNewMark(mirel2d::Ref* = nullptr);

    SHOPITEM_TYPE m_startTab = kUsualTab;
    std::function<void()> m_wayBack; ///< Empty for the lobby.
    const char* m_questionBeforeLeaving = nullptr;
    CCZ4UILayerEx* m_moneyBar = nullptr;
    Registrations m_listening{this};
};
