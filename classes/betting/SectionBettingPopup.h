#pragma once

#include "betting/BetViews.h"
#include "dispatch/Registrations.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// Builds one bet on the running section of a game, which players know as a round: a side, a stake made of chips,
/// and up to two items. It takes none until the server has answered whether the player may bet.
class SectionBettingPopup : public BaseZ4Popup, public Counted<SectionBettingPopup> {
public:
    static SectionBettingPopup* createPopup(int roomNum);
    void onCommand(mirel2d::Ref* sender, const char* command) override;
    /// An item's button, whose tag is the item's code: chooses it, puts it back, or offers to buy one.
    virtual void UseItemCallBack(mirel2d::Node* button, const char* command);

    /// What may be staked in a section of that kind of match; with `deductOwn`, what is left of it.
    int64_t GetSectionBetLimitByType(int premiumCode, int premiumFlag, int matchKind, bool deductOwn) const;
    /// From 1; 0 until the server has allowed a bet.
    int GetSection() const { return m_section + 1; }

private:
    RoomBase* room() const { return GameSystem()->FindRoomByRoomNum(m_roomNum); }

    void InitUI(int roomNum);
    void InitUI_Font();
    void InitUI_ItemScroll();
    void InitUI_PlayerInfo();
    void InitLogic();

    void PP_RES_MYBET_OK_CHECK(const ProtoMSG::RES_SV_MYBET_OK_CHECK& message);
    void PP_RES_BETTING_PLAYER_INFO(const ProtoMSG::RES_BETTING_PLAYER_INFO& message);
    void PP_RES_BETTING_ERROR_INFO(const ProtoMSG::RES_SV_BETTING_ERROR_INFO& message);
    /// A `stone` other than STONE_EMPTY fixes the side.
    void SetBettingPlayInfo(int section, int stone);
    void Handle_BettingOver();

    /// The chosen side is the one whose button is disabled.
    eStone GetSelectStone() const;
    void ClickWinStoneLogic(eStone stone);
    void ProcessMoneyChipClick(int64_t amount);
    void ProcessHalfChipClick();
    void ProcessAllInChipClick();
    /// For the chips that set the whole stake, from the player's money and what the limit leaves.
    void replaceStake(int64_t (*stakeOf)(int64_t money, int64_t limit));
    int64_t ownLimit(bool deductOwn) const;
    /// False where it would cost more than it could save. One that is held already may be larger than the stake.
    bool takesShield(int itemCode) const;
    void ShowBettingLimitPopup();
    void ResetUseItemFlag() { m_plusItem = m_protectItem = 0; }
    int itemFlags() const;
    void startOver();
    void Handle_PlayBetting();
    void Handle_SendBettingPlayPacket();

    void UpdateTapUIState();
    void UpdateBettingMulti();
    void UpdateMoneyInfo();
    void showChips(bool sideIsChosen);
    void showProspects(const RoomBase& room, eStone side);
    void UpdateItemScroll(mirel2d::Ref*);
    void RefreshUI();

    int m_roomNum = -1;
    int m_section = -1; ///< from 0, once the server has allowed a bet
    int64_t m_betMoney = 0;
    int64_t m_keptBetMoney = 0; ///< staked in this section before, as the server says
    int m_plusItem = 0;
    int m_protectItem = 0;
    OwnBets m_myBetList;
    Registrations m_listening{this};
};
