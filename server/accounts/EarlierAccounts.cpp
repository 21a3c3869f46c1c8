#include "server/accounts/EarlierAccounts.h"

#include "mirel2d/base/Log.h"
#include "server/accounts/Accounts.h"
#include "server/core/Server.h"

#include <filesystem>

namespace server {
namespace {

namespace fs = std::filesystem;

/// A table, and what becomes of a row's numbers when it moves from the account ?1 to the account ?2.
struct OwnRows {
    const char* table;
    const char* changes = "account = ?2";
};

/// What tells of the player alone. Friends and notes are missing, as they name others by their numbers.
constexpr OwnRows kOwnRows[] = {{"items"},
                                {"mails", "account = ?2, id = NULL"},
                                {"problem_progress"},
                                {"courses"},
                                {"seasons"},
                                {"ai_games"},
                                {"deletions"},
                                {"wagers", "account = ?2, number = NULL"}};

/// A name that somebody else has here gets the number behind it.
constexpr const char* kAccountChanges =
    "key = ?2, id = 'player' || ?2, nickname = nickname || "
    "iif(EXISTS (SELECT 1 FROM main.accounts WHERE nickname = moving.nickname), ?2, '')";

/// The opponent is known by name only, as the number may be another player's here.
constexpr const char* kGameChanges = "number = NULL, black_id = iif(black = ?1, 'player' || ?2, black_id), "
                                     "white_id = iif(white = ?1, 'player' || ?2, white_id), "
                                     "black = iif(black = ?1, ?2, 0), white = iif(white = ?1, ?2, 0)";

class AttachedDatabase {
public:
    AttachedDatabase(Store& store, const std::string& path) : m_store(store) {
        m_store.run("ATTACH ? AS earlier", path);
    }
    ~AttachedDatabase() { m_store.define("DETACH earlier"); }
    AttachedDatabase(const AttachedDatabase&) = delete;

    /// Copies the rows of the account `was` for the account `is`.
    void copy(const OwnRows& rows, const char* which, int64_t was, int64_t is) {
        const std::string table = rows.table;
        m_store.run(("CREATE TEMP TABLE moving AS SELECT * FROM earlier." + table + " WHERE " + which).c_str(),
                    was);
        m_store.run((std::string("UPDATE moving SET ") + rows.changes).c_str(), was, is);
        m_store.define(("INSERT INTO main." + table + " SELECT * FROM moving; DROP TABLE moving").c_str());
    }

private:
    Store& m_store;
};

} // namespace

EarlierAccounts::EarlierAccounts(Server& server)
    : m_store(server.store()), m_accounts(server.service<Accounts>()),
      m_folder(fs::path(server.options().database).parent_path()) {}

void EarlierAccounts::bringOver(Account& player) {
    std::error_code noFolder;
    for (const fs::path& file : fs::directory_iterator(m_folder, noFolder)) {
        if (player.isSetUp() || !file.filename().string().starts_with("earlier-") || file.extension() != ".sqlite")
            continue;
        try {
            bringOverFrom(file, player);
        } catch (const StoreError& error) {
            mirel2d::log("practice server: %s was left as it is: %s", file.c_str(), error.what());
        }
    }
}

void EarlierAccounts::bringOverFrom(const std::string& database, Account& player) {
    AttachedDatabase earlier(m_store, database);
    const auto key = m_store.value("SELECT theirs.key FROM earlier.accounts theirs JOIN main.accounts mine "
                                   "USING (player_id) WHERE mine.key = ? AND theirs.rank > 0",
                                   player.key);
    if (!key)
        return;
    m_store.transaction([&] {
        m_store.run("DELETE FROM main.accounts WHERE key = ?", player.key); // with its starting items
        earlier.copy({"accounts", kAccountChanges}, "key = ?1", *key, player.key);
        for (const OwnRows& rows : kOwnRows)
            earlier.copy(rows, "account = ?1", *key, player.key);
        earlier.copy({"games", kGameChanges}, "?1 IN (black, white)", *key, player.key);
        m_store.run("DELETE FROM earlier.accounts WHERE key = ?", *key);
    });
    m_accounts.reload(player);
}

} // namespace server
