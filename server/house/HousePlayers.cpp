#include "server/house/HousePlayers.h"

#include "server/accounts/Accounts.h"
#include "server/accounts/Grades.h"

#include <algorithm>

namespace server {
namespace {

// In the order in which they are hired. Accounts are found again by their names, so new ones come last: otherwise
// the house players would get other grades.
constexpr const char* kHouseNames[] = {
    "Acorn",  "Dusk",   "Jay",    "Plum",   "Bamboo", "Fawn",   "Lily",   "Ridge",  "Breeze", "Fox",    "Meadow",
    "Spruce", "Cliff",  "Gull",   "Olive",  "Willow", "Dawn",   "Indigo", "Peach",  "Anise",  "Egret",  "Koi",
    "Quail",  "Beech",  "Fig",    "Lynx",   "Rowan",  "Canyon", "Garnet", "Moon",   "Swift",  "Comet",  "Hazel",
    "Orchid", "Yew",    "Dove",   "Jade",   "Peony",  "Aster",  "Ember",  "Laurel", "Raven",  "Bison",  "Fjord",
    "Maple",  "Snow",   "Cherry", "Glade",  "Nettle", "Tulip",  "Creek",  "Holly",  "Owl",    "Alder",  "Eagle",
    "Kelp",   "Poplar", "Barley", "Fennel", "Linden", "River",  "Brook",  "Frost",  "Mint",   "Stork",  "Cloud",
    "Hare",   "Onyx",   "Wolf",   "Delta",  "Iris",   "Pearl",  "Apple",  "Elder",  "Larch",  "Quartz", "Berry",
    "Finch",  "Magpie", "Sage",   "Carp",   "Ginger", "Moss",   "Thyme",  "Coral",  "Heath",  "Oriole", "Zephyr",
    "Dune",   "Jasper", "Pine",   "Badger", "Falcon", "Lemon",  "Reed",   "Bloom",  "Flint",  "Marten", "Sorrel",
    "Cinder", "Grove",  "Oak",    "Walnut", "Daisy",  "Ibis",   "Panda",  "Amber",  "Echo",   "Kite",   "Poppy",
    "Basil",  "Fern",   "Lotus",  "Robin",  "Cactus", "Gale",   "Mist",   "Swan",   "Clover", "Hawk",   "Opal",
    "Wren",   "Dew",    "Ivy",    "Pebble", "Aspen",  "Elm",    "Lark",   "Rain",   "Birch",  "Fir",    "Mango",
    "Slate",  "Cedar",  "Ginkgo", "Myrtle", "Tiger",  "Crane",  "Heron",  "Otter"};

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
    if (m_hired == std::size(kHouseNames))
        throw std::length_error("no name is left for another house player");
    const std::string nickname = std::string("Bot ") + kHouseNames[m_hired++];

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
