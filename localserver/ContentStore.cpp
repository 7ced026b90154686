#include "localserver/ContentStore.h"

#include "core/ASObject.h"
#include "core/Digest.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Pack.h"
#include "core/Strings.h"

#include <fstream>
#include <sstream>

namespace localserver {

using namespace QuenCore;

namespace {

constexpr std::string_view kGzip = ".gzip";

std::string readFile(const std::filesystem::path& path) {
    std::ostringstream content;
    std::ifstream file(path, std::ios::binary);
    if (!file) throw Error("can't read " + path.string());
    content << file.rdbuf();
    return content.str();
}

} // namespace

ContentStore::ContentStore(const std::filesystem::path& folder) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        const std::string path = Strings::toLower(entry.path().lexically_relative(folder).generic_string());
        const std::string name =
            Util::MD5Hash(readFile(entry.path())) + Strings::toLower(entry.path().extension().string());
        if (!names_.emplace(path, name).second) throw Error("two files are called " + path);
        files_.emplace(name, entry.path());
    }
    ObjectRef table = ASObject::make();
    for (const auto& [path, name] : names_) {
        table->put(path, name);
        if (path.ends_with(".jsn")) table->put(path + std::string(kGzip), name + std::string(kGzip));
    }
    table_ = Json::encode(table);
    tableName_ = Util::MD5Hash(table_) + ".jsn";
}

std::optional<std::string> ContentStore::read(std::string_view path) const {
    const auto name = names_.find(Strings::toLower(path));
    return name == names_.end() ? std::nullopt : std::optional(readFile(files_.at(name->second)));
}

bool ContentStore::has(std::string_view path) const { return names_.contains(Strings::toLower(path)); }

std::optional<ContentStore::Answer> ContentStore::get(const std::string& name, bool acceptsGzip) const {
    const bool packed = name.ends_with(kGzip);
    const std::string plain = packed ? name.substr(0, name.size() - kGzip.size()) : name;
    const auto file = files_.find(plain);
    if (plain != tableName_ && file == files_.end()) return std::nullopt;
    const auto content = [&] { return plain == tableName_ ? table_ : readFile(file->second); };
    if (!packed || !acceptsGzip) return Answer{content(), false};

    const std::lock_guard lock(mutex_);
    std::string& kept = packed_[plain];
    if (kept.empty()) kept = textOf(Util::deflateGZIP(bytesOf(content())));
    return Answer{kept, true};
}

} // namespace localserver
