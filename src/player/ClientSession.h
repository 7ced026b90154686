// What screens remember until the next login: chosen filters, tracks, modes.
#pragma once

#include <map>
#include <string>
#include <string_view>

namespace ZOL {

// Numbers and texts live in separate maps, so one key may hold both, and setting or forgetting the
// number leaves the text alone.
class ClientSession {
public:
    bool hasInt(std::string_view key) const { return _mapIntData.contains(key); }
    bool hasString(std::string_view key) const { return _mapStringData.contains(key); }
    int getInt(std::string_view key, int defaultValue) const { return get(_mapIntData, key, defaultValue); }
    std::string getString(std::string_view key, const std::string& defaultValue) const {
        return get(_mapStringData, key, defaultValue);
    }
    // Forgetting a key that isn't there does nothing.
    void forgetInt(std::string_view key) { _mapIntData.erase(std::string(key)); }
    void setInt(std::string_view key, int value) { _mapIntData.insert_or_assign(std::string(key), value); }
    void setString(std::string_view key, std::string value) {
        _mapStringData.insert_or_assign(std::string(key), std::move(value));
    }

private:
    // The transparent comparison lets lookups take a string_view without building a string.
    template<class T>
    using Values = std::map<std::string, T, std::less<>>;
    // Returns a copy, so the result stays valid when the entry is changed or erased later.
    template<class T>
    static T get(const Values<T>& values, std::string_view key, const T& otherwise) {
        const auto found = values.find(key);
        return found == values.end() ? otherwise : found->second;
    }

    Values<int> _mapIntData;
    Values<std::string> _mapStringData;
};

} // namespace ZOL
