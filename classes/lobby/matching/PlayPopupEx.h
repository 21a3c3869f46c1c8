#pragma once

#include "lobby/matching/PlayPopupBaseEx.h"
#include "platform_common/RoomCodes.h"
#include "platform_common/records/UserRecords.h"
#include "rules/Rank.h"
#include "ui/Instances.h"

class CUi_Gage;
class RoomBase;

/// Where two players in a room agree on the terms of their game. The challenger composes an offer; the other player
/// has twenty seconds to accept it, refuse it, or send it back changed.
class PlayPopupEx : public PlayPopupBaseEx {
public:
    /// Games between players of this level and above can be bet on.
    static constexpr int kLowestBettingLevel = kNineDanRank;
    static inline PlayPopupEx* s_instance = nullptr;

    static PlayPopupEx* CreatePopup(bool isChallenger, bool roomFlag, const ROOMUSERINFO_C& opponent,
                                    const BDPLAY& terms, int roomNum);

    void onCommand(mirel2d::Ref* sender, const char* command) override;
    void onTouchEnded(mirel2d::Touch* touch, mirel2d::Event* event) override;

private:
    void InitUI();
    void InitListUI();
    void InitLogic();
    void startCountdown();
    void OnSecondTimer(float dt);

    // The form

    bool playersAreEqual() const;
    /// That of a game between equals.
    eBDPlayType rankedPlayType() const;
    void choosePlayType(eBDPlayType type);
    void chooseBoard(int lines);
    void showTerms();
    /// With `keep` the record's choice stays if the kind of game allows it.
    void UpdateColourControlByPlayType(bool keep);
    void UpdateHandicapAndDumControl(bool keep);
    void UpdateMoneyControl();
    void UpdateStoneColourUI();
    void OnSelectHandicapListItem();
    void OnSelectPlayItemItem();

    // The answers

    void OnClickAccept();
    void Handle_Handi_Check_Yes(mirel2d::Node*) { ChallengeAllowLogic(); }
    void Handle_Handi_Check_No(mirel2d::Node*) { ChallengeDenyLogic(kDenialDeclined); }
    /// Closes the popup, and gives the room to answer in: null when there has been an answer already, when the room
    /// is gone, and when the opponent has left it.
    RoomBase* closeToAnswer();
    BDPLAY addressedTerms() const;
    bool ChallengeRequestLogic();
    void ChallengeAllowLogic();
    void ChallengeDenyLogic(ChallengeDenial denial);

    InstanceMark<PlayPopupEx> m_mark{this};
    CUi_Gage* m_gauge = nullptr;
    int m_tickCount = 0;
    bool m_isChallenger = false;
    ROOMUSERINFO_C m_opponent{};
    BD_RULE m_offerTerms{}; ///< As received, seen from this player's side.
    int m_roomNum = 0;
};
