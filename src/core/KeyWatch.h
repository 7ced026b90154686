// Finds keys that nobody reads. While a tool has a watch, whatever fills records from JSON objects tells it which keys
// it knows.
#pragma once

#include "core/ASObject.h"

#include <set>
#include <string>
#include <string_view>
#include <unordered_map>

namespace QuenCore {

class KeyWatch {
public:
    struct Record {
        const char* name = "";    // of a described class
        bool readsItself = false; // then nothing is known of its keys
        std::set<std::string, std::less<>> keys;
    };

    KeyWatch() { current = this; }
    ~KeyWatch() { current = nullptr; }
    KeyWatch(const KeyWatch&) = delete;
    KeyWatch& operator=(const KeyWatch&) = delete;

    static void record(const ASObject& json, const char* name, bool readsItself = false) {
        if (!current) [[likely]]
            return;
        Record& record = current->records[&json];
        record.name = name;
        record.readsItself = readsItself;
    }
    static void key(const ASObject& json, std::string_view key) {
        if (!current) [[likely]]
            return;
        current->records[&json].keys.emplace(key);
        current->lastObject = &json;
        current->lastKey = key;
    }

    std::unordered_map<const ASObject*, Record> records;
    // What was read last: where it went wrong, if it did.
    const ASObject* lastObject = nullptr;
    std::string lastKey;

private:
    inline static KeyWatch* current = nullptr;
};

} // namespace QuenCore
