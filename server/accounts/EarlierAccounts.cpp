#include "server/accounts/EarlierAccounts.h"

#include "mirel2d/base/Log.h"
#include "server/accounts/Accounts.h"
#include "server/core/Server.h"

#include <filesystem>
#include <set>

namespace server {
namespace {

namespace fs = std::filesystem;

/// A table, and what becomes of a row's numbers when it moves from the account ?1 to the account ?2.
struct OwnRows {
    const char* table;
    const char* changes = "account = ?2";
};

/// What is one player's. The senders of the notes are marked as unknown until `kNoteSenders` finds them.
constexpr OwnRows kOwnRows[] = {
    {"items"},
    {"mails", "account = ?2, id = NULL"},
    {"problem_progress"},
    {"courses"},
    {"seasons"},
    {"ai_games"},
    {"deletions"},
    {"refusing_notes"},
    {"notes", "account = ?2, id = NULL, sender_id = iif(sender_id = '', '', '?' || sender_id)"},
    {"wagers", "account = ?2, number = NULL"}};

/// A name that somebody else has here gets the number behind it.
constexpr const char* kAccountChanges =
    "key = ?2, id = 'player' || ?2, nickname = nickname || "
    "iif(EXISTS (SELECT 1 FROM main.accounts WHERE nickname = moving.nickname), ?2, '')";

/// The opponent is known by name only, as the number may be another player's here.
constexpr const char* kGameChanges = "number = NULL, black_id = iif(black = ?1, 'player' || ?2, black_id), "
                                     "white_id = iif(white = ?1, 'player' || ?2, white_id), "
                                     "black = iif(black = ?1, ?2, 0), white = iif(white = ?1, ?2, 0)";

/// Everybody of that database who is here, whichever way they came. A house player's name is its id.
constexpr const char* kPeople = R"(
    CREATE TEMP TABLE people AS
    SELECT theirs.key AS old_key, theirs.id AS old_id, theirs.rank = 0 AS has_moved, mine.key, mine.id, mine.nickname
    FROM earlier.accounts AS theirs JOIN main.accounts AS mine
    ON mine.player_id = theirs.player_id
        OR theirs.player_id IS NULL AND mine.kind = theirs.kind AND mine.id = theirs.id
    WHERE mine.rank > 0)";

/// The friends and blocked players of the account ?1, and those who have it on their lists.
constexpr const char* kBuddies = R"(
    INSERT OR IGNORE INTO main.buddies (account, listed, type)
    SELECT owner.key, other.key, type FROM earlier.buddies
    JOIN people AS owner ON owner.old_key = account JOIN people AS other ON other.old_key = listed
    WHERE owner.has_moved AND ?1 IN (owner.key, other.key) ORDER BY buddies.rowid)";

constexpr const char* kNoteSenders = R"(
    UPDATE main.notes SET sender_id = sender.id, sender_nickname = sender.nickname
    FROM people AS owner, people AS sender
    WHERE owner.has_moved AND account = owner.key AND sender_id = '?' || sender.old_id)";

class AttachedDatabase {
public:
    AttachedDatabase(Store& store, const std::string& path) : m_store(store) {
        m_store.run("ATTACH ? AS earlier", path);
    }
    ~AttachedDatabase() { m_store.define("DETACH earlier"); }
    AttachedDatabase(const AttachedDatabase&) = delete;

    /// Puts what the player had there in the place of that account. A row without a rank stays, for the ties to
    /// those who are still to come.
    void moveAccount(int64_t key) {
        // Whoever has moved and is new again has deleted the account.
        m_store.run("DELETE FROM earlier.accounts WHERE rank = 0 AND player_id = "
                    "(SELECT player_id FROM main.accounts WHERE key = ?)",
                    key);
        const auto was = m_store.value("SELECT theirs.key FROM earlier.accounts theirs JOIN main.accounts mine "
                                       "USING (player_id) WHERE mine.key = ?",
                                       key);
        if (!was)
            return;
        m_store.run("DELETE FROM main.accounts WHERE key = ?", key); // with its starting items
        copy({"accounts", kAccountChanges}, "key = ?1", *was, key);
        for (const OwnRows& rows : kOwnRows) {
            copy(rows, "account = ?1", *was, key);
            m_store.run(std::string("DELETE FROM earlier.") + rows.table + " WHERE account = ?", *was);
        }
        copy({"games", kGameChanges}, "?1 IN (black, white)", *was, key);
        m_store.run("UPDATE earlier.accounts SET rank = 0 WHERE key = ?", *was);
    }

    /// Between that account and all who are here.
    void renewTies(int64_t key) {
        m_store.define(kPeople);
        m_store.run(kBuddies, key);
        m_store.run(kNoteSenders);
        m_store.define("DROP TABLE people");
    }

private:
    /// Copies the rows of the account `was` for the account `is`.
    void copy(const OwnRows& rows, const char* which, int64_t was, int64_t is) {
        const std::string table = rows.table;
        const auto columns =
            m_store.value<std::string>("SELECT group_concat(name) FROM pragma_table_info(?)", table);
        m_store.run("CREATE TEMP TABLE moving AS SELECT " + *columns + " FROM earlier." + table + " WHERE " + which,
                    was);
        m_store.run(std::string("UPDATE moving SET ") + rows.changes, was, is);
        m_store.define(("INSERT INTO main." + table + " SELECT * FROM moving; DROP TABLE moving").c_str());
    }

    Store& m_store;
};

} // namespace

EarlierAccounts::EarlierAccounts(Server& server)
    : m_store(server.store()), m_accounts(server.service<Accounts>()),
      m_folder(fs::path(server.options().database).parent_path()) {}

void EarlierAccounts::bringOver(Account& player) {
    std::error_code noFolder;
    const std::set<fs::path> files(fs::directory_iterator(m_folder, noFolder), fs::directory_iterator());
    for (const fs::path& file : files) {
        if (!file.filename().string().starts_with("earlier-") || file.extension() != ".sqlite")
            continue;
        try {
            bringOverFrom(file, player);
        } catch (const StoreError& error) {
            mirel2d::log("practice server: %s was left as it is: %s", file.c_str(), error.what());
        }
    }
    if (player.isSetUp())
        m_store.transaction([&] { broughtOver(player); });
}

void EarlierAccounts::bringOverFrom(const std::string& database, Account& player) {
    AttachedDatabase earlier(m_store, database);
    m_store.transaction([&] {
        m_store.complete("earlier", m_store);
        if (!player.isSetUp())
            earlier.moveAccount(player.key);
        earlier.renewTies(player.key);
    });
    m_accounts.reload(player);
}

} // namespace server
