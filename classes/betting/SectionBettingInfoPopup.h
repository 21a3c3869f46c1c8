#pragma once

#include "betting/BetViews.h"
#include "dispatch/Registrations.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// The betting on a game, section by section: odds, totals, the player's bets and the lotto.
class SectionBettingInfoPopup : public BaseZ4Popup, public Counted<SectionBettingInfoPopup> {
public:
    static SectionBettingInfoPopup* createPopup(int roomNum);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    RoomBase* room() const { return GameSystem()->FindRoomByRoomNum(m_roomNum); }

    void InitUI(int roomNum);
    void InitLogic();
    void InitUI_PlayerInfo();

    void PP_RES_BETTING_ALL_PLAYER_INFO(const ProtoMSG::RES_SV_BETTING_ALL_PLAYER_INFO& message);
    void PP_RES_MYBET_OK_CHECK(const ProtoMSG::RES_SV_MYBET_OK_CHECK& message);
    void PP_RES_BETTING_PLAYER_INFO(const ProtoMSG::RES_BETTING_PLAYER_INFO& message);
    void PP_RES_SV_JOIN_STEPBET_LOTTO(const ProtoMSG::RES_SV_JOIN_STEPBET_LOTTO& message);

    /// The number of the latest section that the server has opened; 0 before the first.
    int GetLastSection() const;
    /// `number` counts from 1; one that has not been opened gives the latest.
    void SelectSection(int number);
    /// Whether the moves have passed the selected section, or the game is over.
    bool sectionIsPast() const;
    void toggleTip();

    void RefreshUI(mirel2d::Ref* = nullptr);
    void UpdateUI_CurSectionInfo();
    void UpdateUI_CurMyBettingInfo();
    /// Rows count from 1. A record without a stake or a side leaves its row empty.
    void showOwnBet(int row, const S_USERBET_LIST& bet, int64_t multiplier, int64_t payout);
    void UpdateUI_LuckyMoney();
    void UpdateUI_SectionTap();
    void UpdateUI_PowerInfo();

    int m_roomNum = -1;
    int m_section = 0; ///< the selected one, from 0
    BET_POWER_INFO m_powerInfo{};
    OwnBets m_myBetList;
    Registrations m_listening{this};
};
