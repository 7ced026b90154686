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

constexpr std::string_view kGzip = ".gzip", kText = ".jsn";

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
    originals_ = names_;
    writeTable();
}

void ContentStore::writeTable() {
    ObjectRef table = ASObject::make();
    for (const auto& [path, name] : names_) {
        table->put(path, name);
        if (path.ends_with(kText)) table->put(path + std::string(kGzip), name + std::string(kGzip));
    }
    std::string text = Json::encode(table);
    tableName_ = Util::MD5Hash(text) + ".jsn";
    made_[tableName_] = std::move(text);
}

void ContentStore::publish(std::string_view path, std::string content) {
    const std::lock_guard lock(mutex_);
    const std::string name = Util::MD5Hash(content) + ".jsn";
    names_[Strings::toLower(path)] = name;
    made_[name] = std::move(content);
    writeTable();
}

bool ContentStore::unpublish(std::string_view path) {
    const std::lock_guard lock(mutex_);
    const auto original = originals_.find(Strings::toLower(path));
    if (original == originals_.end()) return false;
    names_[original->first] = original->second;
    writeTable();
    return true;
}

void ContentStore::lend(const std::string& name, std::optional<std::string> content) {
    const std::lock_guard lock(mutex_);
    if (content)
        made_[name] = std::move(*content);
    else
        made_.erase(name);
}

std::string ContentStore::tableName() const {
    const std::lock_guard lock(mutex_);
    return tableName_;
}

std::vector<std::string> ContentStore::pathsIn(std::string_view folder) const {
    const std::lock_guard lock(mutex_);
    std::vector<std::string> paths;
    for (auto file = names_.lower_bound(std::string(folder)); file != names_.end(); ++file) {
        if (!file->first.starts_with(folder)) break;
        paths.push_back(file->first);
    }
    return paths;
}

// Files are read side by side.
std::optional<std::string> ContentStore::contentOf(const std::string& name) const {
    {
        const std::lock_guard lock(mutex_);
        if (const auto made = made_.find(name); made != made_.end()) return made->second;
    }
    const std::filesystem::path file = fileOf(name);
    return file.empty() ? std::nullopt : std::optional(readFile(file));
}

std::string ContentStore::nameOf(std::string_view path) const {
    const std::lock_guard lock(mutex_);
    const auto name = names_.find(Strings::toLower(path));
    return name == names_.end() ? std::string() : name->second;
}

std::optional<std::string> ContentStore::read(std::string_view path) const { return contentOf(nameOf(path)); }

bool ContentStore::has(std::string_view path) const { return !nameOf(path).empty(); }

std::optional<ContentStore::Answer> ContentStore::get(const std::string& name, bool acceptsGzip) const {
    const bool packed = name.ends_with(kGzip);
    const std::string plain = packed ? name.substr(0, name.size() - kGzip.size()) : name;
    if (packed && !plain.ends_with(kText)) return std::nullopt; // in no table; and music would fill the memory
    if (packed && acceptsGzip) {
        const std::lock_guard lock(mutex_);
        if (const auto kept = packed_.find(plain); kept != packed_.end()) return Answer{kept->second, true};
    }
    std::optional<std::string> content = contentOf(plain);
    if (!content) return std::nullopt;
    if (!packed || !acceptsGzip) return Answer{std::move(*content), false};
    std::string made(textOf(Util::deflateGZIP(bytesOf(*content))));
    const std::lock_guard lock(mutex_);
    return Answer{packed_[plain] = std::move(made), true};
}

std::filesystem::path ContentStore::fileOf(const std::string& name) const {
    const auto file = files_.find(name);
    return file == files_.end() ? std::filesystem::path() : file->second;
}

} // namespace localserver
