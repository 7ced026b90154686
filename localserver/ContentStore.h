// The game's content under hashed names, as a content network would offer it.
#pragma once

#include "core/Bytes.h"

#include <filesystem>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

namespace localserver {

class ContentStore {
public:
    // Reads the folder once: after a change of content, start the server anew. Two paths that differ only in case are
    // an error.
    explicit ContentStore(const std::filesystem::path& folder);

    // The table's own name: what a login reply calls "toc".
    const std::string& tableName() const { return tableName_; }
    // The file at a path of the table, in any case.
    std::optional<std::string> read(std::string_view path) const;
    bool has(std::string_view path) const;

    struct Answer {
        std::string body;
        bool gzipped = false;
    };
    // Only names of the table are answered: no request touches a path. "NAME.gzip" is packed when the caller takes it.
    std::optional<Answer> get(const std::string& name, bool acceptsGzip) const;

private:
    std::map<std::string, std::filesystem::path> files_; // hashed name → file
    std::map<std::string, std::string> names_;           // path → hashed name, both in lower case
    std::string table_, tableName_;
    mutable std::mutex mutex_;
    mutable std::map<std::string, std::string> packed_;
};

} // namespace localserver
