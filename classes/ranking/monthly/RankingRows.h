#pragma once

// The rows of the rankings. The first three places wear a badge from the row's own art file.

#include "platform_common/records/GoldRankRecord.h"
#include "platform_common/records/RankingRecords.h"
#include "ui/layer/CCZ4UILayerEx.h"

class RankingListItem : public CCZ4UILayerEx {
public:
    static RankingListItem* simpleUI(const char* file, const char* scene, int rank,
                                     const UserRatingGameInfo& entry);
};

/// The single-tab ranking's differs only in its art.
using RankingListItemIOS = RankingListItem;

class GoldRankListItem : public CCZ4UILayerEx {
public:
    static GoldRankListItem* simpleUI(const char* file, const char* scene, int rank, const GoldRankRecord& entry);
};

class BetWinListItem : public CCZ4UILayerEx {
public:
    static BetWinListItem* simpleUI(const char* file, const char* scene, int rank, const BettingWinnerRank& entry);
};
