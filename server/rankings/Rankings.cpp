#include "server/rankings/Rankings.h"

#include "platform_common/records/GoldRankRecord.h"
#include "server/accounts/Accounts.h"
#include "server/core/Server.h"
#include "server/shop/Catalogue.h"
#include "server/shop/Items.h"

#include <algorithm>

namespace server {

namespace {

constexpr size_t kListedPlaces = 100;
constexpr int kMonthsToCollect = 2;

/// 0, in which nobody has played, for what is no month.
int seasonOf(const auto& request) {
    const bool isMonth =
        request.year() > 0 && request.year() <= 9999 && request.month() > 0 && request.month() <= 12;
    return isMonth ? request.year() * 100 + request.month() : 0;
}

/// The head of a ranking on the wire. Clients show the id of an entry, so that field holds the nickname.
template <class Entry>
std::vector<Entry> listed(const auto& places, const auto& fill) {
    std::vector<Entry> entries(std::min(places.size(), kListedPlaces));
    for (size_t i = 0; i < entries.size(); ++i) {
        entries[i].user_id.set(Utf8View(places[i].record.account->nickname));
        entries[i].rank = places[i].rank;
        fill(entries[i], places[i].record);
    }
    return entries;
}

void fillBettingEntry(BettingWinnerRank& entry, const SeasonRecord& record) {
    entry.win_count = record.longestStreak;
    entry.second_count = record.streak;
    entry.money = record.betWinnings;
    entry.protect_count = record.protections;
}

} // namespace

Rankings::Rankings(Server& server)
    : m_store(server.store()), m_accounts(server.service<Accounts>()), m_items(server.service<Items>()),
      m_seasons(server.service<Seasons>()), m_goldLadder(readSharedTable<GoldRankRewardData>(server)),
      m_bettingLadder(readSharedTable<BettingWinnerRewardData>(server)),
      m_ratingLadder(readSharedTable<NINE_MONTH_REWARD_DATA>(server)),
      m_options(readSharedTable<OptionData>(server)) {
    server.on(this, &Rankings::sendOwnGold);
    server.on(this, &Rankings::listGold);
    server.on(this, &Rankings::payGold);
    server.on(this, &Rankings::listBetting);
    server.on(this, &Rankings::payBetting);
    server.on(this, &Rankings::protectStreak);
    server.on(this, &Rankings::listRating);
    server.on(this, &Rankings::payRating);
    m_accounts.describing.subscribe([this](const Account& player, USERINFO_C& profile) {
        if (const int rating = m_seasons.recordOf(player, Seasons::current()).rating; rating != 0)
            profile.rating.rank = 1 + m_seasons.countRatedAbove(rating, Seasons::current());
    });
}

Rankings::Table Rankings::tableOf(Kind kind, int season, const Account& player) const {
    // Nothing for a record that has no place in this ranking.
    const auto merit = [kind](const Place& place) -> std::optional<std::pair<int64_t, int64_t>> {
        const SeasonRecord& record = place.record;
        if (kind == Kind::Gold && record.hasGold)
            return {{record.goldGain, record.startGold}};
        if (kind == Kind::Betting && record.longestStreak > 0)
            return {{record.longestStreak, record.betWinnings}};
        if (kind == Kind::Rating && record.rating != 0)
            return {{record.rating, 0}};
        return std::nullopt;
    };
    Table table{kind, season};
    for (const SeasonRecord& record : m_seasons.recordsOf(season)) {
        if (merit({record}))
            table.places.push_back({record});
    }
    std::ranges::stable_sort(table.places, std::greater(), merit);
    for (int i = 0; i < table.total(); ++i) {
        Place& place = table.places[i];
        place.rank = i > 0 && merit(place) == merit(table.places[i - 1]) ? table.places[i - 1].rank : i + 1;
        if (place.record.account == &player)
            table.own = place;
    }
    return table;
}

// Rewards

int Rankings::rewardIdOf(const Table& table) const {
    const auto* step = findRewardStep(m_ratingLadder, table.own.rank, table.total());
    return step ? step->rewardId : 0;
}

RankPayout Rankings::payoutOf(const Table& table) const {
    const auto& [record, rank] = table.own;
    return table.kind == Kind::Gold
               ? goldRankPayout(m_goldLadder, rank, table.total(), record.goldGain)
               : bettingWinnerPayout(m_bettingLadder, rank, table.total(), record.longestStreak);
}

bool Rankings::isCollectable(const Table& table) const {
    const bool isDue = table.season < Seasons::current() && table.season >= Seasons::seasonAgo(kMonthsToCollect);
    const bool wasPaid = table.own.record.collected & 1 << static_cast<int>(table.kind);
    return isDue && !wasPaid &&
           (table.kind == Kind::Rating ? rewardIdOf(table) != 0 : payoutOf(table).paysAnything());
}

bool Rankings::collect(Account& player, const Table& table) {
    return isCollectable(table) && m_store.transaction([&] {
        m_seasons.edit(player, table.season,
                       [&](SeasonRecord& record) { record.collected |= 1 << static_cast<int>(table.kind); });
        if (table.kind == Kind::Rating)
            return m_items.giveReward(player, rewardIdOf(table));
        const RankPayout payout = payoutOf(table);
        m_accounts.give(player, {payout.gold, payout.diamonds});
        return true;
    });
}

// Gold

void Rankings::sendOwnGold(Account& player, const REQ_SV_USER_GOLD_RANK_INFO&) {
    MSG_SV_USER_GOLD_RANK_INFO answer;
    answer.set_user_cn(wireText(player.code));
    for (int ago = 0; ago <= kMonthsToCollect; ++ago) {
        const Table table = tableOf(Kind::Gold, Seasons::seasonAgo(ago), player);
        if (table.own.rank == 0)
            continue;
        auto* record = answer.add_record();
        record->set_season_key(table.season);
        record->set_money_off(table.own.record.goldGain);
        record->set_start_money(table.own.record.startGold);
        record->set_rank(table.own.rank);
        auto* reward = answer.add_reward();
        reward->set_season_key(table.season);
        reward->set_is_reward(isCollectable(table));
    }
    player.send(answer);
}

void Rankings::listGold(Account& player, const REQ_SV_USER_GOLD_RANK_LIST& request) {
    const Table table = tableOf(Kind::Gold, request.season_key(), player);
    const auto entries =
        listed<GoldRankRecord>(table.places, [&](GoldRankRecord& entry, const SeasonRecord& record) {
            entry.season_key = table.season;
            entry.money_off = record.goldGain;
            entry.start_money = record.startGold;
        });
    RES_SV_USER_GOLD_RANK_LIST answer;
    answer.set_seasonkey(table.season);
    answer.set_rank_count(static_cast<int>(entries.size()));
    answer.set_rank_list(recordBytes(entries));
    answer.set_total_rank_count(table.total());
    player.send(answer);
}

void Rankings::payGold(Account& player, const REQ_SV_USER_GOLD_RANK_RECV_REWARD& request) {
    const Table table = tableOf(Kind::Gold, request.season_key(), player);
    const RankPayout paid = collect(player, table) ? payoutOf(table) : RankPayout{};
    RES_SV_USER_GOLD_RANK_RECV_REWARD answer;
    answer.set_season_key(table.season);
    answer.set_is_success(paid.paysAnything());
    answer.set_reward_money(paid.gold);
    answer.set_reward_dia(paid.diamonds);
    player.send(answer);
}

// Betting

BettingWinnerRank Rankings::ownBettingEntry(const Table& table) const {
    BettingWinnerRank entry{};
    fillBettingEntry(entry, table.own.record);
    entry.rank = table.own.rank;
    entry.is_reward = isCollectable(table);
    return entry;
}

void Rankings::listBetting(Account& player, const REQ_BETTING_WINNER_RANK& request) {
    const Table table = tableOf(Kind::Betting, seasonOf(request), player);
    const auto entries = listed<BettingWinnerRank>(table.places, fillBettingEntry);
    RES_BETTING_WINNER_RANK answer;
    answer.set_seasonkey(table.season);
    answer.set_server_year(Seasons::current() / 100);
    answer.set_server_month(Seasons::current() % 100);
    answer.set_total_count(table.total());
    answer.set_rank_count(static_cast<int>(entries.size()));
    answer.set_rank_list(recordBytes(entries));
    answer.set_my_rank_info(recordBytes(ownBettingEntry(table)));
    player.send(answer);
}

void Rankings::payBetting(Account& player, const REQ_BETTING_WINNER_REWARD& request) {
    const Table table = tableOf(Kind::Betting, seasonOf(request), player);
    const RankPayout paid = collect(player, table) ? payoutOf(table) : RankPayout{};
    RES_BETTING_WINNER_REWARD answer;
    answer.set_user_cn(wireText(player.code));
    answer.set_money(paid.gold);
    answer.set_diamond(paid.diamonds);
    player.send(answer);
}

void Rankings::protectStreak(Account& player, const REQ_BETTING_WINNER_PROTECT&) {
    const int season = Seasons::current();
    const SeasonRecord before = m_seasons.recordOf(player, season);
    const int32_t* limit = protectionLimit(m_options);
    const bool mayProtect = before.streak < before.longestStreak && (!limit || before.protections < *limit);
    const bool done = mayProtect && m_store.transaction([&] {
        m_seasons.edit(player, season, [](SeasonRecord& record) {
            record.streak = record.longestStreak;
            ++record.protections;
        });
        return m_items.use(player, kStreakProtectionItemCode);
    });
    RES_BETTING_WINNER_PROTECT answer;
    answer.set_user_cn(wireText(player.code));
    answer.set_result(done);
    answer.set_my_rank_info(recordBytes(ownBettingEntry(tableOf(Kind::Betting, season, player))));
    player.send(answer);
}

// Rating

void Rankings::listRating(Account& player, const REQ_SV_RATING_GAME_RANK& request) {
    const Table table = tableOf(Kind::Rating, seasonOf(request), player);
    const auto entries = listed<UserRatingGameInfo>(table.places, [](auto& entry, const SeasonRecord& record) {
        entry.win_count = record.ratingGames.wins;
        entry.lose_count = record.ratingGames.losses;
        entry.rating = record.rating;
    });
    RES_SV_RATING_GAME_RANK answer;
    answer.set_user_cn(wireText(player.code));
    answer.set_year(request.year());
    answer.set_month(request.month());
    answer.set_line_info(request.line_info());
    answer.set_rank(table.own.rank);
    answer.set_rating(table.own.record.rating);
    answer.set_win_count(table.own.record.ratingGames.wins);
    answer.set_lose_count(table.own.record.ratingGames.losses);
    answer.set_draw_count(table.own.record.ratingGames.draws);
    answer.set_is_reward(isCollectable(table));
    answer.set_total_count(table.total());
    answer.set_rank_user_count(static_cast<int>(entries.size()));
    answer.set_rank_user_info_list(recordBytes(entries));
    player.send(answer);
}

void Rankings::payRating(Account& player, const REQ_SV_RATING_GAME_GET_REWARD& request) {
    const Table table = tableOf(Kind::Rating, seasonOf(request), player);
    RES_SV_RATING_GAME_GET_REWARD answer;
    answer.set_year(request.year());
    answer.set_month(request.month());
    answer.set_line_info(request.line_info());
    answer.set_is_success(collect(player, table));
    answer.set_reward_id(answer.is_success() ? rewardIdOf(table) : 0);
    player.send(answer);
}

} // namespace server
