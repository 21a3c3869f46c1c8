#include "server/core/Store.h"

#include "server/core/Attempt.h"

#include <sqlite3.h>

namespace server {

namespace {

/// Each column, with what ALTER TABLE has to be told to add it to a table that has rows: these get 0 or the empty
/// text where NULL is not allowed. SQLite refuses a column that has to be unique.
constexpr const char* kColumns = R"(
    SELECT tables.name, columns.name,
        format('%s %s DEFAULT %s', columns.name, columns.type,
               coalesce(dflt_value, iif("notnull", iif(columns.type = 'TEXT', '''''', '0'), 'NULL'))) ||
        iif("notnull", ' NOT NULL', '') ||
        iif(pk OR columns.name IN (
                      SELECT part.name FROM pragma_index_list(tables.name) AS indexes,
                      pragma_index_info(indexes.name) AS part WHERE origin = 'u'), ' UNIQUE', '') ||
        ifnull((SELECT format(' REFERENCES %s ON DELETE %s', "table", on_delete)
                FROM pragma_foreign_key_list(tables.name) WHERE "from" = columns.name), '')
    FROM sqlite_schema AS tables, pragma_table_xinfo(tables.name) AS columns WHERE tables.type = 'table')";

} // namespace

Store::Store(const std::string& path) {
    try {
        open(path.empty() ? ":memory:" : path);
    } catch (const StoreError& error) {
        sqlite3_close(m_database);
        throw StoreError("cannot use the database " + path + " (" + error.what() + "); it was left as it is");
    }
}

Store::~Store() {
    sqlite3_close(m_database);
}

void Store::open(const std::string& path) {
    if (sqlite3_open(path.c_str(), &m_database) != SQLITE_OK)
        throw StoreError(sqlite3_errmsg(m_database));
    sqlite3_busy_timeout(m_database, 1000); // a commit waits for other programs that read the file
    // Nothing is written, not even by closing, before the file is known to be sound.
    sqlite3_db_config(m_database, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
    if (value<std::string>("PRAGMA quick_check(1)") != "ok")
        throw StoreError("it is damaged");
    sqlite3_db_config(m_database, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 0, nullptr);
    // What players have been told of outlives a power cut. There is no write-ahead log, as it would be played into
    // a backup that is put back.
    execute("PRAGMA journal_mode = TRUNCATE; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON");
    m_version = value("PRAGMA data_version");
}

void Store::requireSameFile() {
    int hasMoved = 0;
    sqlite3_file_control(m_database, nullptr, SQLITE_FCNTL_HAS_MOVED, &hasMoved);
    auto version = m_version;
    attempt([&] { version = value("PRAGMA data_version"); }); // fails while the file is being copied
    if (hasMoved || version != m_version)
        throw StoreError(std::string("the database ") + sqlite3_db_filename(m_database, nullptr) +
                         " was replaced; start the game again to use the new one");
}

void Store::define(const char* sql) {
    addMissingColumns(sql);
    execute(sql);
}

void Store::addMissingColumns(const char* sql) {
    Store empty("");
    sqlite3_exec(empty.m_database, sql, nullptr, nullptr, nullptr);
    for (const auto& [table, column, definition] : empty.rows<std::string, std::string, std::string>(kColumns)) {
        // The maximum is NULL, and so no answer, for a table that is still to be made.
        if (!*value<bool>("SELECT NOT max(name = ?) FROM pragma_table_xinfo(?)", column, table))
            continue;
        try {
            execute(("ALTER TABLE " + table + " ADD COLUMN " + definition).c_str());
        } catch (const StoreError& error) {
            throw StoreError("the table " + table + " is from an earlier build and cannot get the column " +
                             column + " (" + error.what() + ")");
        }
    }
}

void Store::execute(const char* sql) {
    if (sqlite3_exec(m_database, sql, nullptr, nullptr, nullptr) != SQLITE_OK)
        throw StoreError(sqlite3_errmsg(m_database));
}

sqlite3_stmt* Store::prepare(std::string_view sql) {
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v2(m_database, sql.data(), static_cast<int>(sql.size()), &statement, nullptr) != SQLITE_OK)
        throw StoreError(sqlite3_errmsg(m_database));
    return statement;
}

int Store::changedRows() const {
    return sqlite3_changes(m_database);
}

int64_t Store::lastRowId() const {
    return sqlite3_last_insert_rowid(m_database);
}

bool Store::transact(const std::function<bool()>& work) {
    const size_t commitActions = m_afterCommit.size();
    const size_t rollbackActions = m_onRollback.size();
    execute("SAVEPOINT work");
    ++m_depth;
    try {
        if (!work()) {
            rollBack(commitActions, rollbackActions);
            return false;
        }
        execute("RELEASE work");
    } catch (...) {
        rollBack(commitActions, rollbackActions);
        throw;
    }
    if (--m_depth == 0) {
        m_onRollback.clear();
        for (const auto& action : std::exchange(m_afterCommit, {}))
            attempt(action); // the work has lasted, whatever becomes of the news
    }
    return true;
}

void Store::rollBack(size_t keptCommitActions, size_t keptRollbackActions) {
    // This fails when SQLite has given the transaction up by itself, as on a full disk, which comes to the same.
    // What another program's reading has kept from being committed cannot be released either.
    const char* undo = m_depth == 1 ? "ROLLBACK" : "ROLLBACK TO work; RELEASE work";
    sqlite3_exec(m_database, undo, nullptr, nullptr, nullptr);
    --m_depth;
    m_afterCommit.resize(keptCommitActions);
    for (; m_onRollback.size() > keptRollbackActions; m_onRollback.pop_back())
        m_onRollback.back()();
}

void Store::afterCommit(std::function<void()> action) {
    if (m_depth > 0)
        m_afterCommit.push_back(std::move(action));
    else
        action();
}

void Store::onRollback(std::function<void()> action) {
    if (m_depth > 0)
        m_onRollback.push_back(std::move(action));
}

Store::Statement::~Statement() {
    sqlite3_finalize(m_statement);
}

bool Store::Statement::step() {
    m_column = 0;
    const int result = sqlite3_step(m_statement);
    require(result == SQLITE_ROW || result == SQLITE_DONE);
    return result == SQLITE_ROW;
}

void Store::Statement::bindInteger(int64_t value) {
    require(sqlite3_bind_int64(m_statement, ++m_bound, value) == SQLITE_OK);
}

void Store::Statement::bindText(std::string_view value) {
    const char* text = value.empty() ? "" : value.data(); // a null pointer would bind NULL
    require(sqlite3_bind_text64(m_statement, ++m_bound, text, value.size(), SQLITE_TRANSIENT, SQLITE_UTF8) ==
            SQLITE_OK);
}

int64_t Store::Statement::nextInteger() {
    return sqlite3_column_int64(m_statement, m_column++);
}

std::string Store::Statement::nextText() {
    const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(m_statement, m_column));
    const size_t bytes = sqlite3_column_bytes(m_statement, m_column++);
    return text ? std::string(text, bytes) : std::string();
}

void Store::Statement::require(bool succeeded) const {
    if (!succeeded)
        throw StoreError(sqlite3_errmsg(sqlite3_db_handle(m_statement)));
}

} // namespace server
