#pragma once

#include "dispatch/Registrations.h"
#include "facade/GameSystemMgr.h"
#include "ranking/monthly/RankingData.h"
#include "ui/FillList.h"
#include "ui/popup/BaseZ4Popup.h"

/// What both ranking popups have: the rating ranking with its reward, the choice of the month, and a list.
class RankingPopupBase : public BaseZ4Popup {
protected:
    RankingPopupBase();

    /// Draws all that the popup shows.
    virtual void InitUI() = 0;
    /// Tells the player what a rating reward has brought.
    virtual void OnRatingReward(int rewardId) = 0;

    /// These popups fill the screen, so they stand where a scene would and not in the middle.
    void PlaceAsScreen();
    void SetText(const char* label, Utf8View text);
    void ShowMonth(const RankingMonth& month);

    /// Replaces the rows of a list with one of the popup's own art file for each entry.
    template <class Row, class Entry>
    void FillList(const char* listName, const char* rowScene, const std::vector<Entry>& entries) {
        GameSystemMgr::ShowZ4Font(this, "<text>empty", entries.empty());
        // Each month is a list of its own, to be read from its start.
        static std::int64_t s_rowsShown = 0;
        fillLongList(
            this, listName, entries, [](const Entry&) { return ++s_rowsShown; },
            [this, rowScene](const Entry& entry) {
                return Row::simpleUI(getFileName().c_str(), rowScene, entry.rank, entry);
            });
    }

    RatingRanking m_rating;
    Registrations m_listening{this};

private:
    void PP_RES_RATING_GAME_RANK(const ProtoMSG::RES_SV_RATING_GAME_RANK& message);
    void PP_RES_RATING_GAME_GET_REWARD(const ProtoMSG::RES_SV_RATING_GAME_GET_REWARD& message);
};
