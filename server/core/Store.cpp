#include "server/core/Store.h"

#include "server/core/Attempt.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>

namespace server {

namespace {

/// People's letters lie in it, and the ids that open their accounts. SQLite gives new side files the same rights.
void keepForOwner(const std::string& path) {
    constexpr mode_t kOwnerOnly = S_IRUSR | S_IWUSR;
    if (const int file = ::open(path.c_str(), O_CREAT | O_EXCL | O_CLOEXEC, kOwnerOnly); file >= 0)
        ::close(file);
    for (const char* part : {"", "-wal", "-shm"})
        ::chmod((path + part).c_str(), kOwnerOnly);
}

/// What a CREATE TABLE says of each column, and then of the whole table.
std::vector<std::string> partsOf(const std::string& table) {
    std::vector<std::string> parts(1);
    const size_t start = table.find('(') + 1;
    int depth = 0;
    bool isQuoted = false;
    for (const char letter : table.substr(start, table.rfind(')') - start)) {
        isQuoted ^= letter == '\'';
        if (!isQuoted)
            depth += (letter == '(') - (letter == ')');
        if (letter == ',' && depth == 0 && !isQuoted)
            parts.emplace_back();
        else
            parts.back() += letter;
    }
    return parts;
}

} // namespace

Store::Store(const std::string& path) {
    if (!path.empty())
        keepForOwner(path);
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
    // Nothing is written, not even by closing, before the file is known to be sound.
    sqlite3_db_config(m_database, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
    if (value<std::string>("PRAGMA quick_check(1)") != "ok")
        throw StoreError("it is damaged");
    sqlite3_db_config(m_database, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 0, nullptr);
    // With a write-ahead log a commit does not make the loop wait for the disk.
    define("PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA foreign_keys = ON");
}

void Store::define(const char* sql) {
    if (std::strstr(sql, "CREATE TABLE IF NOT EXISTS")) {
        Store model("");
        sqlite3_exec(model.m_database, sql, nullptr, nullptr, nullptr);
        complete("main", model);
    }
    if (sqlite3_exec(m_database, sql, nullptr, nullptr, nullptr) != SQLITE_OK)
        throw StoreError(sqlite3_errmsg(m_database));
}

void Store::complete(const std::string& database, Store& model) {
    const auto columns = model.rows<std::string, std::string, std::string, size_t, std::string, bool, bool>(R"(
        SELECT tables.name, sql, columns.name, cid, columns.type, "notnull" AND dflt_value IS NULL,
            EXISTS (SELECT 1 FROM pragma_index_list(tables.name) AS indexes, pragma_index_info(indexes.name) AS part
                    WHERE origin != 'c' AND part.name = columns.name)
        FROM main.sqlite_schema AS tables, pragma_table_info(tables.name) AS columns
        WHERE tables.type = 'table' AND tables.name NOT LIKE 'sqlite_%')");
    for (const auto& [table, definition, column, position, type, needsValue, isUnique] : columns) {
        const auto known = rows<std::string>("SELECT name FROM pragma_table_info(?, ?)", table, database);
        if (known.empty() || std::ranges::find(known, std::tuple(column)) != known.end())
            continue;
        std::string missing = partsOf(definition)[position];
        if (needsValue) // in the rows that there are
            missing += type == "TEXT" ? " DEFAULT ''" : " DEFAULT 0";
        if (isUnique) // perhaps by a rule for the whole table, at which SQLite does not look
            missing += " UNIQUE";
        try {
            define(("ALTER TABLE " + database + "." + table + " ADD COLUMN " + missing).c_str());
        } catch (const StoreError& error) {
            throw StoreError("the table " + table + " is from an earlier build and cannot get the column " +
                             column + " (" + error.what() + ")");
        }
    }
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
    define("SAVEPOINT work");
    ++m_depth;
    try {
        if (!work()) {
            rollBack(commitActions, rollbackActions);
            return false;
        }
        define("RELEASE work");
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
    sqlite3_exec(m_database, "ROLLBACK TO work; RELEASE work", nullptr, nullptr, nullptr);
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

void Store::Statement::bindReal(double value) {
    require(sqlite3_bind_double(m_statement, ++m_bound, value) == SQLITE_OK);
}

void Store::Statement::bindText(std::string_view value) {
    const char* text = value.empty() ? "" : value.data(); // a null pointer would bind NULL
    require(sqlite3_bind_text64(m_statement, ++m_bound, text, value.size(), SQLITE_TRANSIENT, SQLITE_UTF8) ==
            SQLITE_OK);
}

int64_t Store::Statement::nextInteger() {
    return sqlite3_column_int64(m_statement, m_column++);
}

double Store::Statement::nextReal() {
    return sqlite3_column_double(m_statement, m_column++);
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
