#include "datacheck/DataCheck.h"

#include "core/ASArray.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/KeyWatch.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "datacheck/Names.h"
#include "datacheck/Records.h"
#include "defs/DataError.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace fs = std::filesystem;

namespace datacheck {

DataCheck::DataCheck(std::string content, std::string resources)
    : content_(std::move(content)), resources_(std::move(resources)) {}

static std::string below(const std::string& path, std::string_view key) {
    return (path.empty() ? "" : path + '.') + std::string(key);
}

// ---- files

std::string DataCheck::textOf(const std::string& name) const {
    for (const std::string& folder : {content_, resources_}) {
        std::ifstream file(folder + '/' + name, std::ios::binary);
        if (!file) continue;
        std::ostringstream text;
        text << file.rdbuf();
        return std::move(text).str();
    }
    throw IOError("the file is missing");
}

ObjectRef DataCheck::file(const std::string& name) {
    const auto known = files_.find(name);
    if (known != files_.end()) return known->second;
    ObjectRef& root = files_[name];
    try {
        const Value decoded = Json::decode(textOf(name));
        if (decoded.isObject())
            root = decoded.as<ObjectRef>();
        else
            fault(name, "", "holds no object");
    } catch (const Error& error) {
        fault(name, "", error.what());
    }
    return root;
}

bool DataCheck::hasResource(const std::string& name) const { return fs::exists(resources_ + '/' + name); }

std::string DataCheck::packaged(const std::string& path) const {
    std::ostringstream bytes;
    bytes << std::ifstream(resources_ + "/../" + path, std::ios::binary).rdbuf();
    return std::move(bytes).str();
}

std::vector<std::string> DataCheck::filesIn(const std::string& folder) const {
    std::vector<std::string> names;
    std::error_code missing; // such a folder holds no files
    for (const fs::directory_entry& entry : fs::directory_iterator(content_ + '/' + folder, missing)) {
        if (entry.path().extension() == ".jsn") names.push_back((fs::path(folder) / entry.path().filename()).string());
    }
    std::ranges::sort(names);
    return names;
}

std::vector<std::string> DataCheck::movies() const {
    std::vector<std::string> names;
    for (const fs::directory_entry& entry : fs::directory_iterator(resources_ + "/UI"))
        if (entry.path().extension() == ".swf") names.push_back("UI/" + entry.path().filename().string());
    return names;
}

// ---- faults

void DataCheck::fault(const std::string& file, const std::string& path, const std::string& what) {
    std::string line = file + ": " + (path.empty() ? "" : path + ": ") + what;
    if (std::ranges::find(faults, line) == faults.end()) faults.push_back(std::move(line));
}

void DataCheck::watchLog(const std::string& file, const std::string& path, FunctionRef<void()> call) {
    const auto note = [&](std::string_view line) { fault(file, path, std::string(line)); };
    Log::setLogger({}, note, note);
    try {
        call();
    } catch (const std::exception& error) {
        note(error.what());
    }
    Log::setLogger({}, {}, {});
}

// ---- reading as the game does

namespace {

struct Seen {
    ObjectRef object; // also when its reader takes it out of the data
    std::string path;
    std::vector<std::string_view> keys;
};

} // namespace

void DataCheck::read(const std::string& name, FunctionRef<void(ASObject&)> reader,
                     const std::set<std::string>& alsoKnown) {
    if (!file(name)) return;
    const ObjectRef root = file(name)->copyDeep(); // readers may change it
    std::vector<Seen> seen;
    eachObject(root, [&](const ObjectRef& object, const std::string& path) {
        seen.push_back({object, path, object->keys()});
    });

    KeyWatch watch;
    const auto faultHere = [&](std::string_view what) {
        const auto at = std::ranges::find(seen, watch.lastObject, [](const Seen& s) { return s.object.get(); });
        fault(name, at == seen.end() ? watch.lastKey : below(at->path, watch.lastKey), std::string(what));
    };
    Log::setLogger({}, faultHere, faultHere);
    try {
        reader(*root);
    } catch (const ZOLCore::DataError& error) {
        fault(name, error.path, error.reason);
    } catch (const std::exception& error) {
        faultHere(error.what());
    }
    Log::setLogger({}, {}, {});

    for (const auto& [object, path, keys] : seen) {
        const auto known = watch.records.find(object.get());
        if (known == watch.records.end()) continue;
        apply(name, path, object, rulesOfRecord(known->second.name));
        if (known->second.readsItself) continue;
        for (const std::string_view key : keys) {
            const std::string full = below(path, key);
            if (!known->second.keys.contains(key) && !alsoKnown.contains(full))
                fault(name, full, "nobody reads this key");
        }
    }
}

// ---- walking through the data

namespace {

void followAll(const Value& value, const std::string& path,
               const std::function<void(const ObjectRef&, const std::string&)>& use) {
    if (value.isObject()) {
        use(value.as<ObjectRef>(), path);
        for (const auto& [key, member] : *value.object()) followAll(member, below(path, key), use);
    } else if (value.isArray()) {
        for (std::int32_t i = 0; i < value.array()->length(); ++i)
            followAll(value.array()->get(i), path + '[' + std::to_string(i) + ']', use);
    }
}

// Follows what is left of `where` down from the place.
void follow(const Place& place, std::string_view where, const std::function<void(const Place&)>& use) {
    if (where.empty()) return use(place);
    if (where.starts_with('.')) where.remove_prefix(1);
    if (where.starts_with('[')) {
        if (!place.value->isArray()) return;
        const bool firstOnly = where.starts_with("[0]");
        const ASArray& list = *place.value->array();
        for (std::int32_t i = 0; i < (firstOnly ? std::min(1, list.length()) : list.length()); ++i) {
            const std::string path = place.path + '[' + std::to_string(i) + ']';
            follow({&list.get(i), place.key, path}, where.substr(3), use);
        }
        return;
    }
    if (!place.value->isObject()) return;
    const std::string_view name = where.substr(0, where.find_first_of(".["));
    const std::string_view rest = where.substr(name.size());
    const auto member = [&](std::string_view key, const Value* value) {
        const std::string path = below(place.path, key);
        if (value || rest.empty()) follow({value, key, path}, rest, use);
    };
    if (name == "*") {
        for (const auto& [key, value] : *place.value->object()) member(key, &value);
    } else {
        for (const std::string_view key : Strings::split(name, '|')) member(key, place.value->object()->find(key));
    }
}

} // namespace

void DataCheck::each(const Value& root, std::string_view where, const std::function<void(const Place&)>& use) {
    follow({&root, {}, std::string()}, where, use);
}

void DataCheck::eachObject(const Value& root, const std::function<void(const ObjectRef&, const std::string&)>& use) {
    followAll(root, "", use);
}

// ---- rules

void DataCheck::apply(const std::string& file, const std::string& path, const Value& root,
                      const std::vector<Rule>& rules) {
    for (const Rule& rule : rules) {
        follow({&root, {}, path}, rule.where, [&](const Place& place) {
            for (const Test& test : rule.tests) {
                std::string wrong;
                try {
                    wrong = test(place, *this);
                } catch (const Error& error) { // a value of another kind
                    wrong = error.what();
                }
                if (!wrong.empty()) fault(file, place.path, wrong);
            }
        });
    }
}

void DataCheck::check(const std::string& name, const std::vector<Rule>& rules) {
    if (const ObjectRef root = file(name)) apply(name, "", root, rules);
}

bool DataCheck::has(const std::string& kind, std::string_view id) {
    const auto [known, isNew] = names_.try_emplace(kind);
    if (isNew) known->second = namesOf(kind, *this);
    return known->second.empty() || known->second.contains(id);
}

} // namespace datacheck
