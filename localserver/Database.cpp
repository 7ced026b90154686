#include "localserver/Database.h"

#include "core/Errors.h"
#include "core/Log.h"
#include "core/Strings.h"

#include <fstream>

#include <sqlite3.h>

#include <sys/stat.h>

namespace localserver {

// The check asks for the pages here and there: a disk gives them several times as fast in their order. Only before the
// database is open: whoever closes its file takes its locks away.
static void readOnce(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    for (std::vector<char> part(1 << 20); file.read(part.data(), std::ssize(part));) {
    }
}

// For queries: capitals(name). SQLite's own upper() and LIKE know the capitals of "a" to "z" alone.
static void capitals(sqlite3_context* query, int, sqlite3_value** values) {
    const auto* text = reinterpret_cast<const char*>(sqlite3_value_text(values[0]));
    const std::string found = QuenCore::Strings::toUpper(text ? text : "");
    sqlite3_result_text(query, found.data(), static_cast<int>(found.size()), SQLITE_TRANSIENT);
}

Database::Database(const std::string& path, bool isSound) : handle_(nullptr, sqlite3_close) {
    if (!isSound) readOnce(path);
    const mode_t mask = umask(0077);
    sqlite3* handle = nullptr;
    const int result = sqlite3_open(path.empty() ? ":memory:" : path.c_str(), &handle);
    umask(mask);
    handle_.reset(handle);
    if (result != SQLITE_OK) throw QuenCore::Error("can't open " + path + ": " + sqlite3_errstr(result));
    sqlite3_create_function(handle, "capitals", 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, capitals, nullptr,
                            nullptr);
    run("PRAGMA locking_mode = EXCLUSIVE"); // two servers would refuse each other's changes
    try {
        run("PRAGMA journal_mode = WAL"); // what is committed survives a crash
    } catch (const QuenCore::Error& error) {
        if (sqlite3_errcode(handle_.get()) == SQLITE_BUSY)
            throw QuenCore::Error("The game is still open, or another server is: " + path + " is in use.");
        throw QuenCore::Error("can't use " + path + ": " + error.text());
    }
    try {
        run("PRAGMA wal_checkpoint(TRUNCATE)");
    } catch (const QuenCore::Error& error) { // a full disk: all is read from where it stands until there is room
        QuenCore::Log::Warn("can't tidy " + path + ": " + error.text());
    }
    if (isSound) return;
    const std::string found = run("PRAGMA quick_check(1)")[0][0].value_or("");
    if (found != "ok") throw QuenCore::Error(path + " is damaged: " + found);
}

std::vector<Database::Row> Database::run(const char* sql, const std::vector<std::string_view>& parameters) {
    const auto check = [this](int result) {
        if (result != SQLITE_OK && result != SQLITE_ROW && result != SQLITE_DONE) {
            throw QuenCore::Error(sqlite3_errmsg(handle_.get()));
        }
        return result;
    };
    sqlite3_stmt* prepared = nullptr;
    check(sqlite3_prepare_v2(handle_.get(), sql, -1, &prepared, nullptr));
    const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> statement(prepared, sqlite3_finalize);
    for (std::size_t i = 0; i < parameters.size(); ++i) {
        check(sqlite3_bind_text(prepared, static_cast<int>(i) + 1, parameters[i].data(),
                                static_cast<int>(parameters[i].size()), SQLITE_TRANSIENT));
        if (!sqlite3_stmt_readonly(prepared)) written_ += static_cast<std::int64_t>(parameters[i].size());
    }
    std::vector<Row> rows;
    while (check(sqlite3_step(prepared)) == SQLITE_ROW) {
        Row& row = rows.emplace_back();
        for (int i = 0; i < sqlite3_column_count(prepared); ++i) {
            const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(prepared, i));
            const auto size = static_cast<std::size_t>(sqlite3_column_bytes(prepared, i));
            row.push_back(text ? std::optional(std::string(text, size)) : std::nullopt);
        }
    }
    return rows;
}

bool Database::isInTransaction() const { return !sqlite3_get_autocommit(handle_.get()); }

void Database::attempt(const char* begin, const char* end, std::initializer_list<const char*> undo,
                       const std::function<void()>& changes) {
    run(begin);
    try {
        changes();
        run(end);
    } catch (...) {
        if (isInTransaction())
            for (const char* step : undo) run(step);
        throw;
    }
}

void Database::transaction(const std::function<void()>& changes) { attempt("BEGIN", "COMMIT", {"ROLLBACK"}, changes); }

void Database::savepoint(const std::function<void()>& changes) {
    attempt("SAVEPOINT call", "RELEASE call", {"ROLLBACK TO call", "RELEASE call"}, changes);
}

} // namespace localserver
