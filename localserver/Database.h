// SQLite as the server needs it: statements with bound parameters, and changes that can be taken back.
#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace localserver {

class Database {
public:
    // An empty path keeps everything in memory. The file can be read by its user only. It's read once to see whether it
    // is damaged, which takes long when it is large: `isSound` spares that.
    explicit Database(const std::string& path, bool isSound = false);

    // Values go in as parameters, never as part of the statement. Rows come back as texts; null is none.
    using Row = std::vector<std::optional<std::string>>;
    std::vector<Row> run(const char* sql, const std::vector<std::string_view>& parameters = {});

    // Runs the changes. When they throw, none of them stays.
    void transaction(const std::function<void()>& changes);
    // The same for a part of a transaction.
    void savepoint(const std::function<void()>& changes);
    bool isInTransaction() const;                     // a full disk ends it by itself, and undoes all of it
    std::int64_t written() const { return written_; } // bytes of parameters of all changes so far

private:
    void attempt(const char* begin, const char* end, std::initializer_list<const char*> undo,
                 const std::function<void()>& changes);

    std::unique_ptr<sqlite3, int (*)(sqlite3*)> handle_;
    std::int64_t written_ = 0;
};

} // namespace localserver
