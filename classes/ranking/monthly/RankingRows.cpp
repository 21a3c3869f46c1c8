/*
 * Builds the rows of the ranking lists. Each simpleUI formats the values of its own kind of entry
 * into cells, and makeRankingRow does what the rows share: the place, the player's name and the
 * cells' labels. FillList in the popups calls simpleUI with the popup's own art file, so the
 * labels named here have to match the row scenes of that file.
 */
#include "ranking/monthly/RankingRows.h"

#include "facade/GameSystemMgr.h"
#include "records/shop/GoodsIcon.h"
#include "text/MoneyText.h"
#include "ui/Making.h"
#include "ui/ShownName.h"

namespace {

constexpr int kBadgeCount = 3;

// Holds its text by value, because the text is formatted on the spot for the row.
struct RankingCell {
    const char* label;
    Z4String text;
};

// The rank and the name come as separate arguments because the entries are of different types, and
// each simpleUI unpacks its own.
template <class Row>
Row* makeRankingRow(const char* file, const char* scene, int rank, const UserName& id,
                    std::initializer_list<RankingCell> cells) {
    return makeRow<Row>({file, scene}, [&](Row& row) {
        // Ranks 1 to 3 get a badge, so rank 2 asks for the icon "rank2". Rank 4 and beyond, and
        // anything below 1, are written as a number.
        const bool hasBadge = rank >= 1 && rank <= kBadgeCount;
        if (hasBadge)
            showGoodsIcon(&row, "<layer>ranking", file, formatText("rank%d", rank));
        else
            GameSystemMgr::SetImgNumber(&row, "<imgNum>ranking", rank);
        // The number is not set for a row with a badge, so its node must be hidden there.
        GameSystemMgr::ShowNode(&row, "<imgNum>ranking", !hasBadge);

        setFittedText(&row, "<text>id", shownName(id), "...");
        for (const RankingCell& cell : cells)
            GameSystemMgr::SetFontString(&row, cell.label, cell.text);
    });
}

} // namespace

RankingListItem* RankingListItem::simpleUI(const char* file, const char* scene, int rank,
                                           const UserRatingGameInfo& entry) {
    return makeRankingRow<RankingListItem>(file, scene, rank, entry.user_id,
                                           {{"<text>win", NumToString(entry.win_count)},
                                            {"<text>fail", NumToString(entry.lose_count)},
                                            {"<text>energy", NumToString(entry.rating)}});
}

GoldRankListItem* GoldRankListItem::simpleUI(const char* file, const char* scene, int rank,
                                             const GoldRankRecord& entry) {
    return makeRankingRow<GoldRankListItem>(file, scene, rank, entry.user_id,
                                            {{"<text>before", MoneyToStringEx(entry.start_money, false, true)},
                                             {"<text>plus", MoneyToStringEx(entry.money_off, false, true)}});
}

BetWinListItem* BetWinListItem::simpleUI(const char* file, const char* scene, int rank,
                                         const BettingWinnerRank& entry) {
    return makeRankingRow<BetWinListItem>(
        file, scene, rank, entry.user_id,
        {{"<text>money", MoneyToStringEx(entry.money, false, false)}, {"<text>win", NumToString(entry.win_count)}});
}
