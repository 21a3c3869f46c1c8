#pragma once

#include "platform_common/AISettings.h"
#include "ui/popup/BaseZ4Popup.h"
#include "ui/popup/PopupListUI.h"

#include <array>
#include <cstdint>

/// Sets up a game against the AI and asks the server for it. That takes the AI item; without it the shop is
/// offered.
class AIPlaySettingPopup : public BaseZ4Popup {
public:
    /// The terms of the game that was asked for last, or is being played.
    static inline AISettings setting_data_;
    static void SetSettingData(const AISettings& settings) { setting_data_ = settings; }

    static Z4String PowerName(int power);
    /// The power that is offered to a player of that rank.
    static int PowerForRank(int rank);

    static AIPlaySettingPopup* CreatePopup();

    void onCommand(mirel2d::Ref* sender, const char* command) override;
    bool closeOpenPart() override;

private:
    void InitUI();
    void initList(PopupListUI& list, const std::string& name, const std::string& number, std::uint8_t& choice);
    void Update(float dt);
    void ProcessSelectPowerLogic(int power);
    void OnSelectMyColorListItem();
    void OnSelectHandicapListItem();
    void OnClickYes();
    std::array<PopupListUI*, 3> lists() { return {&m_colourList, &m_handicapList, &m_komiList}; }

    AISettings m_terms;
    PopupListUI m_colourList;
    PopupListUI m_handicapList;
    PopupListUI m_komiList;
};
