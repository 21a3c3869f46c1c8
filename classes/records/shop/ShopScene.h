#pragma once

#include "dispatch/Registrations.h"
#include "flow/cSceneBase.h"
#include "records/shop/ShopTab.h"

/// Where goods are bought with gold or diamonds. They arrive in the mail box.
class ShopScene : public cSceneBase {
public:
    /// Changes to the shop, on that tab.
    static void Open(SHOPITEM_TYPE tab);
    /// For whoever gets there by another way: the next visit begins on that tab.
    static void ChooseStartTab(SHOPITEM_TYPE tab);

    /// The tab that the next visit starts on.
    void SetStartTap(SHOPITEM_TYPE tab) { m_startTab = tab; }
    void ChangeTab(SHOPITEM_TYPE tab);

    bool init() override;
    void StartScene() override;
    void EndScene() override { m_listening.clear(); }
    void OnCommand(mirel2d::Node* sender, const char* command) override;
    void onKeyReleased(mirel2d::KeyCode key, mirel2d::Event* event) override;

private:
    static constexpr SHOPITEM_TYPE kUsualTab = SHOPITEM_ITEM;

    void showOffers(SHOPITEM_TYPE tab);
    void RefreshMoneyData(mirel2d::Ref* = nullptr);
    void RefreshNewMark(mirel2d::Ref* = nullptr);

    SHOPITEM_TYPE m_startTab = kUsualTab;
    CCZ4UILayerEx* m_moneyBar = nullptr;
    Registrations m_listening{this};
};
