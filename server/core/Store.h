#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace server {

struct StoreError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// What lasts: one SQLite file, in which each service makes its own tables. Statements are literals and values
/// stand in for their question marks: whole numbers, enumerations and UTF-8 texts. Failures throw.
///
///     store.define("CREATE TABLE IF NOT EXISTS mails (id INTEGER PRIMARY KEY, account INTEGER, title TEXT)");
///     store.run("INSERT INTO mails (account, title) VALUES (?, ?)", player.key, title);
///     for (const auto& [id, title] : store.rows<int64_t, std::string>("SELECT id, title FROM mails"))
class Store {
public:
    /// Makes the file when there is none; without a path nothing lasts. A damaged file is left as it is.
    explicit Store(const std::string& path);
    ~Store();
    Store(const Store&) = delete;
    Store& operator=(const Store&) = delete;

    /// Throws when another file has taken the place of this one, or somebody else has written to it: what is known
    /// of the old one must not get into the new one.
    void requireSameFile();

    /// Any number of statements without values. A table that exists already gets the columns that it lacks.
    void define(const char* sql);

    /// Gives the number of rows changed.
    int run(std::string_view sql, const auto&... values) {
        Statement(*this, sql, values...).step();
        return changedRows();
    }
    /// Gives the new row's id.
    int64_t insert(std::string_view sql, const auto&... values) {
        run(sql, values...);
        return lastRowId();
    }

    /// NULL reads as 0 or as the empty text.
    template <class... Columns>
    std::vector<std::tuple<Columns...>> rows(std::string_view sql, const auto&... values) {
        std::vector<std::tuple<Columns...>> found;
        for (Statement statement(*this, sql, values...); statement.step();)
            found.push_back({statement.next<Columns>()...});
        return found;
    }
    /// The first row, if any.
    template <class... Columns>
    std::optional<std::tuple<Columns...>> row(std::string_view sql, const auto&... values) {
        Statement statement(*this, sql, values...);
        if (!statement.step())
            return std::nullopt;
        return std::tuple<Columns...>{statement.next<Columns>()...};
    }
    /// The first column of the first row, if any.
    template <class Column = int64_t>
    std::optional<Column> value(std::string_view sql, const auto&... values) {
        Statement statement(*this, sql, values...);
        return statement.step() ? std::optional(statement.next<Column>()) : std::nullopt;
    }

    /// All of the work or none of it: it is undone when it throws or gives false. Transactions nest.
    template <class Work>
    bool transaction(Work work) {
        if constexpr (std::is_void_v<std::invoke_result_t<Work>>)
            return transact([&] { return work(), true; });
        else
            return transact(work);
    }
    /// For telling of a change: runs once the outermost transaction has lasted, or at once outside any.
    void afterCommit(std::function<void()> action);
    /// For a copy in memory: runs when the work that is going on is undone.
    void onRollback(std::function<void()> action);

    /// A statement at work, for rows that are too wide for a tuple.
    class Statement {
    public:
        Statement(Store& store, std::string_view sql, const auto&... values) : Statement(store.prepare(sql)) {
            (bind(values), ...);
        }
        ~Statement();
        Statement(const Statement&) = delete;

        /// Moves on to the next row; false when there is none.
        bool step();

        /// The row's next column.
        template <class Column>
        Column next() {
            if constexpr (std::is_integral_v<Column> || std::is_enum_v<Column>)
                return static_cast<Column>(nextInteger());
            else
                return nextText();
        }
        template <class... Columns>
        void read(Columns&... columns) {
            ((columns = next<Columns>()), ...);
        }

    private:
        explicit Statement(sqlite3_stmt* statement) : m_statement(statement) {}

        template <class Value>
        void bind(const Value& value) {
            if constexpr (std::is_integral_v<Value> || std::is_enum_v<Value>)
                bindInteger(static_cast<int64_t>(value));
            else
                bindText(value);
        }
        void bindInteger(int64_t value);
        void bindText(std::string_view value);
        int64_t nextInteger();
        std::string nextText();
        void require(bool succeeded) const;

        sqlite3_stmt* m_statement;
        int m_bound = 0;
        int m_column = 0;
    };

private:
    using Actions = std::vector<std::function<void()>>;

    void open(const std::string& path);
    /// Makes the tables in an empty database too, to see their columns.
    void addMissingColumns(const char* sql);
    void execute(const char* sql);
    sqlite3_stmt* prepare(std::string_view sql);
    int changedRows() const;
    int64_t lastRowId() const;
    bool transact(const std::function<bool()>& work);
    void rollBack(size_t keptCommitActions, size_t keptRollbackActions);

    sqlite3* m_database = nullptr;
    std::optional<int64_t> m_version; ///< Changes when others write to the file.
    int m_depth = 0;
    Actions m_afterCommit;
    Actions m_onRollback;
};

} // namespace server
