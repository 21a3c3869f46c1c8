#pragma once

#include "dispatch/Registrations.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// Builds one bet on the running section of a game: a side, a stake made of chips, and items.
class SectionBettingPopup : public BaseZ4Popup, public Counted<SectionBettingPopup> {
public:
    static SectionBettingPopup* createPopup(int roomNum);
    void onCommand(mirel2d::Ref* sender, const char* command) override;
    void UseItemCallBack(int itemCode);

private:
    void InitUI(int roomNum);
    void SetBettingPlayInfo(int section, int stone);
    void RefreshUI(mirel2d::Ref* = nullptr);
    void RefreshItems(mirel2d::Ref* = nullptr);
    void RecvGameResult(mirel2d::Ref*) { closePopup(); }
    void ClickWinStoneLogic(int stone);
    int64_t sectionLimit() const;
    int64_t limitLeft() const;
    int itemFlags() const;
    /// Tells the limit instead when the stake is over it.
    void setStake(int64_t stake, int sound);
    void Handle_PlayBetting();
    void Handle_SendBettingPlayPacket(mirel2d::Node*);
    bool PP_RES_MYBET_OK_CHECK(char* frame, int length);
    bool PP_RES_BETTING_PLAYER_INFO(char* frame, int length);
    bool PP_RES_BETTING_ERROR_INFO(char* frame, int length);

    int m_roomNum = -1;
    int m_section = -1; ///< from 0, once the server has allowed a bet
    int m_side = 0;
    bool m_sideIsFixed = true;
    int64_t m_betMoney = 0;
    int64_t m_keptBetMoney = 0; ///< staked in this section before
    int m_plusItem = 0;
    int m_protectItem = 0;
    Registrations m_listening{this};
};
