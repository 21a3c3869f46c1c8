#pragma once

#include "platform_common/records/ChallengeRecords.h"
#include "ui/popup/BaseZ4Popup.h"

#include <cstdint>
#include <map>
#include <memory>

class PlayPopupListUIEx;

enum class PlayPopupListUIExType : std::int32_t { None = -1, Colour, DumHandicap, PlayTime, BetMoney };

/// The base of the popups in which a player sets the terms of a game: four drop-down lists over a challenge record.
///
/// The derived popup fills the record, calls `CreateListUI`, and gives each list its items, its byte of the record
/// and its callback. Choices move between the lists and the record only in `UpdateData`.
class PlayPopupBaseEx : public BaseZ4Popup {
public:
    PlayPopupBaseEx();
    ~PlayPopupBaseEx() override;

    /// Fills the captions.
    void InitCommonUI();
    void CreateListUI();
    void CreateColourList();
    /// Komi (dum) or handicap stones (handy).
    void CreateDumHandicapList();
    void CreatePlayTimeList();
    void CreateBetMoneyList();
    /// Null before it is made.
    PlayPopupListUIEx* getList(PlayPopupListUIExType type) const;

    /// Copies the choices to the record or from it. A friendly game with a handicap then loses its stake.
    void UpdateData(bool toRecord);
    /// Opens or closes the list that has this button, and closes the others. False when no list has it.
    bool CheckListClick(const char* command);
    bool closeOpenPart() override;
    void CloseAllListUI(PlayPopupListUIExType except = PlayPopupListUIExType::None);

    /// Shows the play money of the player's premium.
    void UpdateMyPlayMoneyInfo();
    void UpdateBottomCheckBox();
    /// Points of change at which these popups have nothing to show.
    void UpdateBettingTextUI() {}
    void UpdateBottomTextUI() {}
    void UpdateBoardLineCheckBox() {}

    /// Keeps the clock and the board for the next challenge on this kind of channel.
    void SaveLastPlayInfo();

protected:
    /// From this entry of the list on, black gets stones.
    static constexpr int kFirstHandicapWithStones = 2;

    BDPLAY m_playInfo{};

private:
    void createList(PlayPopupListUIExType type, const std::string& subject, const std::string& arrow);
    void updateStakeList();
    void updateGameKindButtons();

    std::map<PlayPopupListUIExType, std::unique_ptr<PlayPopupListUIEx>> m_lists;
};
