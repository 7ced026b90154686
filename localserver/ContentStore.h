// The game's content under hashed names, as a content network would offer it.
#pragma once

#include "core/Bytes.h"

#include <filesystem>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

class ContentStore {
public:
    // Reads the folder once: after a change of content, start the server anew. Two paths that differ only in case are
    // an error.
    explicit ContentStore(const std::filesystem::path& folder);

    // The table's own name: what a login reply calls "toc".
    std::string tableName() const;
    // A new file at that path, or a new content for it, and a new table. Former ones can still be had.
    void publish(std::string_view path, std::string content);
    // The folder's own file takes its place again. False when it has none.
    bool unpublish(std::string_view path);
    // A file that is in no table, under that very name. Nothing: it is gone.
    void lend(const std::string& name, std::optional<std::string> content);
    std::vector<std::string> pathsIn(std::string_view folder) const; // in their order; "battlepresets/"
    // The file at a path of the table, in any case.
    std::optional<std::string> read(std::string_view path) const;
    bool has(std::string_view path) const;

    struct Answer {
        std::string body;
        bool gzipped = false;
    };
    // Only names of the table are answered: no request touches a path. "NAME.gzip" is packed when the caller takes it.
    std::optional<Answer> get(const std::string& name, bool acceptsGzip) const;
    std::filesystem::path fileOf(const std::string& name) const; // likewise, where it lies; empty for what is made

private:
    void writeTable();
    std::string nameOf(std::string_view path) const; // empty for none
    std::optional<std::string> contentOf(const std::string& name) const;

    std::map<std::string, std::filesystem::path> files_; // hashed name → file
    std::map<std::string, std::string> originals_;       // path → hashed name, of these files
    mutable std::mutex mutex_;                           // of the rest
    std::map<std::string, std::string> made_;            // hashed name → content: tables, and what was published
    std::map<std::string, std::string> names_;           // path → hashed name, both in lower case
    std::string tableName_;
    mutable std::map<std::string, std::string> packed_;
};

} // namespace localserver
