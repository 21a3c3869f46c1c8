/*
 * Keeps accounts as table rows and as objects in memory. Rows are read at start, lookups by key,
 * id, code or nickname search the objects, and changes of money or standing are written to both
 * inside a store transaction. Each such change registers how to undo the object's part on a
 * rollback, and leaves the news to the player and `changed` until after the commit. Gold and
 * diamonds go through `add`, the standing through `update`, and neither writes the other's
 * columns. User numbers are handed out in memory alone.
 */
#include "server/accounts/Accounts.h"

#include "platform_common/money/MoneyGrade.h"
#include "server/core/Server.h"
#include "server/core/Wire.h"

#include <strings.h>

#include <algorithm>

namespace server {
namespace {

constexpr int kGuestRank = 20;
/// Far beyond what can be won, and far enough below the limit of the type for every sum and product of a screen.
constexpr int64_t kMostMoney = 9'000'000'000'000;

// `kind` holds the number of the enumerator, so reordering `Account::Kind` would turn stored
// accounts into another kind. Guests and house players leave `player_id` null, which UNIQUE allows
// any number of times.
constexpr const char* kAccountTable = R"(
    CREATE TABLE IF NOT EXISTS accounts (
        key INTEGER PRIMARY KEY AUTOINCREMENT, kind INTEGER NOT NULL, player_id TEXT UNIQUE, id TEXT UNIQUE,
        gold INTEGER NOT NULL CHECK (gold >= 0), diamonds INTEGER NOT NULL CHECK (diamonds >= 0),
        nickname TEXT UNIQUE COLLATE NOCASE, rank INTEGER, nation INTEGER,
        wins INTEGER, losses INTEGER, draws INTEGER, rank_wins INTEGER, rank_losses INTEGER, rank_draws INTEGER,
        recent_wins INTEGER, recent_games INTEGER,
        rating_wins INTEGER, rating_losses INTEGER, rating_draws INTEGER, rating INTEGER,
        premium_code INTEGER, premium_end INTEGER, premium_notice INTEGER))";

// Eighteen names whose order must match `withStandingColumns`. A new column needs its place in
// both, in the table, and one more placeholder in `store`; two swapped names of the same type
// would mix up the values without an error.
const std::string kStandingColumns =
    "nickname, rank, nation, wins, losses, draws, rank_wins, rank_losses, rank_draws, recent_wins, recent_games, "
    "rating_wins, rating_losses, rating_draws, rating, premium_code, premium_end, premium_notice";

/// Calls `use` with the members in the order of `kStandingColumns`.
void withStandingColumns(auto& it, const auto& use) {
    use(it.nickname, it.rank, it.nation, it.games.wins, it.games.losses, it.games.draws, it.gamesAtRank.wins,
        it.gamesAtRank.losses, it.gamesAtRank.draws, it.recentWins, it.recentGames, it.ratingGames.wins,
        it.ratingGames.losses, it.ratingGames.draws, it.rating, it.premiumCode, it.premiumEnd, it.premiumNotice);
}

// Derived from the key, so it needs no column: key 7 gives "CN7", and `load` and `create` arrive
// at the same code.
std::string userCodeOf(int64_t key) {
    return "CN" + std::to_string(key);
}

} // namespace

Accounts::Accounts(Server& server) : m_store(server.store()) {
    m_store.define(kAccountTable);
    // Guests go at sign-out, so those found here are left from an earlier run. They must go before
    // `load`, or they would come back as accounts; `removing` is not told of them.
    m_store.run("DELETE FROM accounts WHERE kind = ?", Account::Kind::Guest);
    load();
}

void Accounts::load() {
    // The order by key is what `byKey` relies on for its binary search.
    Store::Statement row(m_store, "SELECT key, kind, id, gold, diamonds, " + kStandingColumns +
                                      " FROM accounts ORDER BY key");
    while (row.step()) {
        Account& account = m_accounts.emplace_back();
        row.read(account.key, account.kind, account.id, account.m_money.gold, account.m_money.diamonds);
        withStandingColumns(account, [&](auto&... members) { row.read(members...); });
        account.code = userCodeOf(account.key);
        m_existing.push_back(&account);
    }
}

void Accounts::store(const Account& account) {
    // Nineteen placeholders: the id and the eighteen standing columns. Money and `player_id` are
    // left out, so storing a standing cannot overwrite them.
    withStandingColumns(account, [&](const auto&... members) {
        m_store.run("UPDATE accounts SET (id, " + kStandingColumns +
                        ") = (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?) WHERE key = ?",
                    account.id, members..., account.key);
    });
}

Account* Accounts::find(const auto& matches) const {
    const auto found = std::ranges::find_if(m_existing, [&](const Account* account) { return matches(*account); });
    return found != m_existing.end() ? *found : nullptr;
}

Account* Accounts::byKey(int64_t key) const {
    // Works because `m_existing` stays sorted: `load` reads by key, AUTOINCREMENT makes later keys
    // larger, so `create` may append, and an undone removal goes back to its old place.
    const auto found = std::ranges::lower_bound(m_existing, key, {}, &Account::key);
    return found != m_existing.end() && (*found)->key == key ? *found : nullptr;
}

Account* Accounts::byId(std::string_view id) const {
    return find([&](const Account& account) { return account.id == id; });
}

Account* Accounts::byCode(std::string_view code) const {
    return find([&](const Account& account) { return account.code == code; });
}

Account* Accounts::byNickname(std::string_view nickname) const {
    // `strcasecmp` needs a terminated string, which a view does not promise.
    const std::string wanted(nickname);
    return find([&](const Account& account) { return strcasecmp(account.nickname.c_str(), wanted.c_str()) == 0; });
}

Account& Accounts::member(const std::string& token) {
    if (const auto key = m_store.value("SELECT key FROM accounts WHERE player_id = ?", token))
        return *byKey(*key);
    // The rank stays 0 here, so the new member does not count as set up until one is chosen.
    return create(Account::Kind::Member, kStartingMoney, [&](Account& account) {
        // The token is all that a sign-in proves, so others must not be able to tell it from the user id.
        m_store.run("UPDATE accounts SET player_id = ? WHERE key = ?", token, account.key);
        account.id = "player" + std::to_string(account.key);
        account.nickname = "$" + std::to_string(account.key);
    });
}

Account& Accounts::newGuest() {
    return create(Account::Kind::Guest, kStartingMoney, [](Account& account) {
        account.id = "guest" + std::to_string(account.key);
        account.nickname = "Guest " + std::to_string(account.key); // no member's nickname has a space
        account.rank = kGuestRank;
    });
}

Account& Accounts::newHousePlayer(const Standing& standing, Money money) {
    return create(Account::Kind::House, money, [&](Account& account) {
        // Assigns just the `Standing` part; the key, kind, code and money that `create` has
        // already filled in stay as they are.
        static_cast<Standing&>(account) = standing;
        account.id = standing.nickname;
    });
}

// The row is inserted first because the key comes from it, and `name` builds the id and nickname
// from that key. `store` then fills in the remaining columns, and `created` is told last, when
// lookups already find the account.
Account& Accounts::create(Account::Kind kind, Money money, const std::function<void(Account&)>& name) {
    // A deque does not move its elements when it grows at the end, so pointers to other accounts
    // stay valid. After a rollback the object remains here but is no longer listed.
    Account& account = m_accounts.emplace_back();
    m_store.transaction([&] {
        account.key = m_store.insert("INSERT INTO accounts (kind, gold, diamonds) VALUES (?, ?, ?)", kind,
                                     money.gold, money.diamonds);
        account.kind = kind;
        account.code = userCodeOf(account.key);
        account.m_money = money;
        name(account);
        store(account);
        m_existing.push_back(&account);
        m_store.onRollback([this, &account] { std::erase(m_existing, &account); });
        created(account);
    });
    return account;
}

void Accounts::remove(Account& account) {
    m_store.transaction([&] {
        // Told while the row and the list entry are still there, so subscribers can look the
        // account up.
        removing(account);
        m_store.run("DELETE FROM accounts WHERE key = ?", account.key);
        std::erase(m_existing, &account);
        m_store.onRollback([this, &account] {
            // Back in its place by key; appending it would break the search in `byKey`.
            m_existing.insert(std::ranges::upper_bound(m_existing, account.key, {}, &Account::key), &account);
        });
    });
}

bool Accounts::canPay(const Account& account, Money price) const {
    // A negative price is refused because `take` would turn it into a gift. With 100 gold and 30
    // set aside, a price of 70 passes and 71 does not; diamonds are never set aside.
    const Money& has = account.money();
    return price.gold >= 0 && price.diamonds >= 0 && price.gold <= has.gold - account.m_goldSetAside &&
           price.diamonds <= has.diamonds;
}

bool Accounts::take(Account& account, Money price) {
    if (!canPay(account, price))
        return false;
    add(account, {-price.gold, -price.diamonds});
    return true;
}

void Accounts::give(Account& account, Money amount) {
    const Money& has = account.money();
    // What would exceed the limit is dropped: with 10 gold left below `kMostMoney`, a gift of 50
    // adds 10, and `moneyMoved` hears of 10. A negative amount becomes 0, so this cannot take
    // anything.
    add(account, {std::clamp<int64_t>(amount.gold, 0, kMostMoney - has.gold),
                  std::clamp<int64_t>(amount.diamonds, 0, kMostMoney - has.diamonds)});
}

void Accounts::add(Account& account, Money amount) {
    if (amount == Money{})
        return;
    m_store.transaction([&] {
        // Registered before the purse is touched, so that a failure in the statement or in a
        // subscriber of `moneyMoved` also restores the old amounts.
        m_store.onRollback([&account, before = account.m_money] { account.m_money = before; });
        account.m_money.gold += amount.gold;
        account.m_money.diamonds += amount.diamonds;
        m_store.run("UPDATE accounts SET gold = ?, diamonds = ? WHERE key = ?", account.m_money.gold,
                    account.m_money.diamonds, account.key);
        moneyMoved(account, amount);
        m_store.afterCommit([this, &account] {
            sendMoney(account);
            changed(account);
        });
    });
}

void Accounts::update(Account& account, const std::function<void(Standing&)>& edit) {
    m_store.transaction([&] {
        // `edit` sees the account as a `Standing`, so it cannot reach money or session, and a
        // rollback puts back just this part.
        Standing& standing = account;
        m_store.onRollback([&standing, before = standing] { standing = before; });
        edit(standing);
        store(account);
        m_store.afterCommit([this, &account] {
            // `send` would drop the message anyway; asking first saves building the profile.
            if (account.isReachable()) {
                MSG_SV_CHANGE_MY_INFO news;
                news.set_my_info(recordBytes(profile(account)));
                account.send(news);
            }
            changed(account);
        });
    });
}

USERINFO_C Accounts::profile(const Account& account) const {
    constexpr uint8_t kPlaysForMoney = 1;

    USERINFO_C profile{};
    profile.userNum = account.userNum;
    profile.rank = static_cast<uint8_t>(account.rank);
    profile.id.set(Utf8View(account.id));
    profile.nickname.set(Utf8View(account.nickname));
    profile.userCode.set(Utf8View(account.code));
    // Only a store's site may buy premium, and every way of signing in leads to the one account.
    profile.siteNo = account.isGuest() ? SITENO_GUEST : SITENO_LOGIN_KIND_2;
    profile.rankFlag = kPlaysForMoney;
    profile.nicknameScript = static_cast<uint8_t>(account.nation); // one byte serves as both
    profile.money = account.money().gold;
    profile.moneyGrade = moneyGradeOf(account.money().gold);
    profile.premiumCode = static_cast<uint16_t>(account.premiumCode);
    profile.premiumEndTime = account.premiumEnd;
    profile.premiumNoticeTime = account.premiumNotice;

    // These three count since the last change of rank, while `gameCounts` below holds all games.
    profile.wins = account.gamesAtRank.wins;
    profile.losses = account.gamesAtRank.losses;
    profile.draws = account.gamesAtRank.draws;
    profile.gameCounts[0] = account.games.wins;
    profile.gameCounts[1] = account.games.losses;
    profile.gameCounts[2] = account.games.draws;
    profile.recentWins = static_cast<int32_t>(account.recentWins);
    profile.recentGames = static_cast<int32_t>(account.recentGames);
    // Capped to fit one byte: 300 wins travel as 255, where a plain cast would give 44.
    profile.recordCounts[0] = static_cast<uint8_t>(std::min<int>(account.games.wins, UINT8_MAX));
    profile.recordCounts[1] = static_cast<uint8_t>(std::min<int>(account.games.losses, UINT8_MAX));
    profile.rating.wins = account.ratingGames.wins;
    profile.rating.losses = account.ratingGames.losses;
    profile.rating.energy = account.rating;
    // Comes last, so subscribers find the fields filled in and may replace them.
    describing(account, profile);
    return profile;
}

void Accounts::sendMoney(const Account& account) const {
    PROTO_RES_MONEY_DATA news;
    // Sends the totals and not the difference, so a repeated message does no harm.
    news.set_user_cn(wireText(account.code));
    news.set_money(account.money().gold);
    news.set_diamond(account.money().diamonds);
    account.send(news);
}

// The numbers go round, so that none means another account a moment after its last one has gone.
bool Accounts::number(Account& account) {
    // Tries each number at most once, and not at all when the account has one.
    for (int tried = 0; account.userNum == 0 && tried < UINT16_MAX; ++tried) {
        // Runs from 1 to 65535 and then starts again at 1, since 65535 % 65535 + 1 is 1. It never
        // gives 0, which stands for no number.
        m_lastUserNum = m_lastUserNum % UINT16_MAX + 1;
        Account*& owner = m_numbered[m_lastUserNum];
        if (owner && owner->presence != Account::Presence::Away)
            continue;
        // The previous owner is away and loses the number, so two accounts never share it; that
        // owner gets a new one on the next call.
        if (owner)
            owner->userNum = 0;
        owner = &account;
        account.userNum = m_lastUserNum;
    }
    return account.userNum != 0;
}

} // namespace server
