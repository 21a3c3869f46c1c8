#pragma once

#include "dispatch/Registrations.h"
#include "platform_common/records/SectionBetRecords.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"
#include <array>
#include <vector>

class RoomBase;

/// The betting on a game, section by section: odds, totals, the player's bets and the lotto.
class SectionBettingInfoPopup : public BaseZ4Popup, public Counted<SectionBettingInfoPopup> {
public:
    static SectionBettingInfoPopup* createPopup(int roomNum);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI(int roomNum);
    /// `number` counts from 1.
    void SelectSection(int number);
    void RefreshUI(mirel2d::Ref* = nullptr);
    void UpdateUI_CurMyBettingInfo(const RoomBase& room, bool cancelled);
    void RecvGameResult(mirel2d::Ref*) { closePopup(); }
    bool PP_RES_BETTING_ALL_PLAYER_INFO(char* frame, int length);
    bool PP_RES_MYBET_OK_CHECK(char* frame, int length);
    bool PP_RES_BETTING_PLAYER_INFO(char* frame, int length);
    bool PP_RES_SV_JOIN_STEPBET_LOTTO(char* frame, int length);

    int m_roomNum = -1;
    int m_section = 0;
    std::array<std::vector<S_USERBET_LIST>, 4> m_myBetList;
    Registrations m_listening{this};
};
