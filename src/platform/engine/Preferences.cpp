#include "platform/engine/Preferences.h"

#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "platform/engine/Files.h"

#include <cstdio>
#include <map>
#include <optional>
#include <variant>

#include <sys/stat.h>
#include <unistd.h>

// No message from here shows a value: one of them is the account's secret.
namespace engine::Preferences {

namespace {

using Value = std::variant<int, float, std::string>;

using Values = std::map<std::string, Value, std::less<>>;

struct Store {
    Values values;
    std::string folder; // where they are from
    bool changed = false;
};

// In the file a float is a list of one: a plain 2 is an int.
std::optional<Value> valueOf(const QuenCore::Value& json) {
    if (json.isText()) return std::string(json.text());
    if (json.is<std::int32_t>()) return json.as<std::int32_t>();
    if (!json.isArray() || json.array()->length() != 1 || !json.array()->get(0).isNumber()) return std::nullopt;
    const QuenCore::Value& number = json.array()->get(0);
    return number.is<float>() ? number.as<float>() : float(number.as<std::int32_t>());
}

// The account hangs on them, so there are two with the same content.
std::string fileIn(const std::string& folder) { return folder + "/preferences.json"; }
std::string copyIn(const std::string& folder) { return folder + "/preferences.copy.json"; }

Values valuesIn(const std::string& file) {
    const auto root = QuenCore::Json::decode(Files::readText(file)).object();
    if (!root) throw QuenCore::FormatError("no object");
    Values values;
    for (const auto& [key, json] : *root)
        if (auto value = valueOf(json)) values.emplace(key, std::move(*value));
    return values;
}

void load(Store& store) {
    const std::string first = fileIn(store.folder), copy = copyIn(store.folder);
    if (!Files::exists(first) && !Files::exists(copy)) return;
    for (const std::string& file : {first, copy}) {
        try {
            store.values = valuesIn(file);
            return;
        } catch (const QuenCore::Error& error) {
            QuenCore::Log::Error("the preferences can't be read: " + error.text());
        }
    }
    QuenCore::Log::Error("the preferences start anew");
    std::rename(first.c_str(), (first + ".unreadable").c_str()); // whoever can read it finds the account there
}

// The game may have been started as root once: the next start reads them too.
void write(const std::string& file, const std::string& content) {
    Files::write(file, QuenCore::bytesOf(content));
    struct stat folder;
    if (geteuid() == 0 && stat(Files::persistentFolder().c_str(), &folder) == 0 &&
        chown(file.c_str(), folder.st_uid, folder.st_gid) != 0)
        QuenCore::Log::Warn("the preferences belong to root now");
}

// Read when first needed, and again when the program's folder is another one.
Store& store() {
    static auto& instance = *new Store;
    if (instance.folder != Files::persistentFolder()) {
        instance = {.folder = Files::persistentFolder()};
        load(instance);
    }
    return instance;
}

template<class T>
T get(std::string_view key, T otherwise) {
    const auto found = store().values.find(key);
    const T* value = found == store().values.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : otherwise;
}

// Some values are written again and again as they are: that changes nothing.
void put(std::string_view key, Value value) {
    const auto [place, isNew] = store().values.try_emplace(std::string(key), value);
    if (!isNew && place->second == value) return;
    place->second = std::move(value);
    store().changed = true;
}

} // namespace

bool has(std::string_view key) { return store().values.contains(key); }
int getInt(std::string_view key, int otherwise) { return get(key, otherwise); }
float getFloat(std::string_view key, float otherwise) { return get(key, otherwise); }
std::string getText(std::string_view key, std::string otherwise) { return get(key, std::move(otherwise)); }

void set(std::string_view key, int value) { put(key, value); }
void set(std::string_view key, float value) { put(key, value); }
void set(std::string_view key, std::string value) { put(key, std::move(value)); }

void remove(std::string_view key) {
    const auto found = store().values.find(key);
    if (found == store().values.end()) return;
    store().values.erase(found);
    store().changed = true;
}

void removeAll() {
    store().changed |= !store().values.empty();
    store().values.clear();
}

void save() {
    if (!store().changed) return;
    const auto root = QuenCore::ASObject::make();
    for (const auto& [key, value] : store().values) {
        if (const auto* real = std::get_if<float>(&value)) {
            root->put(key, QuenCore::ASArray::make({*real}));
        } else if (const auto* number = std::get_if<int>(&value)) {
            root->put(key, *number);
        } else {
            root->put(key, std::get<std::string>(value));
        }
    }
    store().changed = false;         // a full disk is tried again with the next change, not in each frame
    const mode_t mask = umask(0077); // for its user only
    try {
        const std::string content = QuenCore::Json::encode(root);
        for (const std::string& file : {fileIn(store().folder), copyIn(store().folder)}) write(file, content);
    } catch (const QuenCore::Error& error) {
        QuenCore::Log::Error("the preferences can't be written: " + error.text());
    }
    umask(mask);
}

} // namespace engine::Preferences
