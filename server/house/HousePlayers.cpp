#include "server/house/HousePlayers.h"

#include "server/accounts/Accounts.h"
#include "server/accounts/Grades.h"

#include <algorithm>

namespace server {
namespace {

// Accounts are found again by their names, so another list would give the house players other grades.
constexpr const char* kHouseNames[] = {
    "Acorn",  "Alder",  "Amber",  "Anise",  "Apple",  "Aspen",  "Aster",  "Badger", "Bamboo", "Barley", "Basil",
    "Beech",  "Berry",  "Birch",  "Bison",  "Bloom",  "Breeze", "Brook",  "Cactus", "Canyon", "Carp",   "Cedar",
    "Cherry", "Cinder", "Cliff",  "Cloud",  "Clover", "Comet",  "Coral",  "Crane",  "Creek",  "Daisy",  "Dawn",
    "Delta",  "Dew",    "Dove",   "Dune",   "Dusk",   "Eagle",  "Echo",   "Egret",  "Elder",  "Elm",    "Ember",
    "Falcon", "Fawn",   "Fennel", "Fern",   "Fig",    "Finch",  "Fir",    "Fjord",  "Flint",  "Fox",    "Frost",
    "Gale",   "Garnet", "Ginger", "Ginkgo", "Glade",  "Grove",  "Gull",   "Hare",   "Hawk",   "Hazel",  "Heath",
    "Heron",  "Holly",  "Ibis",   "Indigo", "Iris",   "Ivy",    "Jade",   "Jasper", "Jay",    "Kelp",   "Kite",
    "Koi",    "Larch",  "Lark",   "Laurel", "Lemon",  "Lily",   "Linden", "Lotus",  "Lynx",   "Magpie", "Mango",
    "Maple",  "Marten", "Meadow", "Mint",   "Mist",   "Moon",   "Moss",   "Myrtle", "Nettle", "Oak",    "Olive",
    "Onyx",   "Opal",   "Orchid", "Oriole", "Otter",  "Owl",    "Panda",  "Peach",  "Pearl",  "Pebble", "Peony",
    "Pine",   "Plum",   "Poplar", "Poppy",  "Quail",  "Quartz", "Rain",   "Raven",  "Reed",   "Ridge",  "River",
    "Robin",  "Rowan",  "Sage",   "Slate",  "Snow",   "Sorrel", "Spruce", "Stork",  "Swan",   "Swift",  "Thyme",
    "Tiger",  "Tulip",  "Walnut", "Willow", "Wolf",   "Wren",   "Yew",    "Zephyr"};

constexpr int kChampionPairs = 2;
/// Korea, China, Japan and Taiwan.
constexpr int kHouseNations = 4;
constexpr int64_t kLeastHouseGold = 5'000'000;

} // namespace

HousePlayers::HousePlayers(Server& server) : m_server(server), m_accounts(server.service<Accounts>()) {
    server.store().transaction([this] {
        for (int rank = kLowestRank; rank <= kHighestRank; rank += kRanksInGrade)
            m_clubs.push_back({{&hire(rank), &hire(rank)}, &hire(rank), {&hire(rank), &hire(rank)}});
        for (int pair = 0; pair < kChampionPairs; ++pair)
            m_champions.push_back({&hire(kHighestRank), &hire(kHighestRank)});
    });
}

const HousePlayers::Club& HousePlayers::clubOf(int rank) const {
    return m_clubs[(std::clamp(rank, kLowestRank, kHighestRank) - kLowestRank) / kRanksInGrade];
}

void HousePlayers::refill(Account& player) {
    m_accounts.give(player, {.gold = std::max<int64_t>(kLeastHouseGold - player.money().gold, 0)});
}

Account& HousePlayers::hire(int rank) {
    // A stride that shares no factor with the count of names, so that the alphabet says nothing about strength.
    constexpr size_t kStride = 37;
    static_assert(std::size(kHouseNames) % kStride != 0);
    const std::string nickname = std::string("Bot ") + kHouseNames[m_hired++ * kStride % std::size(kHouseNames)];

    Account* player = m_accounts.byId(nickname);
    if (!player) {
        const Money money{.gold = kLeastHouseGold + m_server.random(0, 100 * rank) * int64_t{10'000}};
        player = &m_accounts.newHousePlayer(inventPast(nickname, rank), money);
    }
    m_accounts.number(*player);
    player->presence = Account::Presence::Online;
    return *player;
}

Standing HousePlayers::inventPast(const std::string& nickname, int rank) {
    Standing past{.nickname = nickname, .rank = rank, .nation = m_server.random(0, kHouseNations - 1)};
    past.games = {m_server.random(20, 200), m_server.random(20, 200), 0};
    past.gamesAtRank = {past.games.wins / 2, past.games.losses / 2, 0};
    past.recentGames = kAllRecentGames;
    past.recentWins = m_server.random(0, kAllRecentGames);
    past.ratingGames = {m_server.random(5, 60), m_server.random(5, 60), 0};
    past.rating = 1200 + 10 * rank + m_server.random(-60, 60);
    return past;
}

} // namespace server
