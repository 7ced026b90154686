// An object's keys stay in memory until the server starts anew (Main.cpp). Players bring new ones, as each names his
// own houses, but none brings them by the thousand. Any thread may use it.
#pragma once

#include "core/Value.h"

#include <cstdint>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

namespace localserver {

class NewKeys {
public:
    // An account's text, as parseJson reads it; none either when the account brings too many new keys.
    std::optional<QuenCore::Value> read(const std::string& account, std::string_view json);
    // To be asked before a name that an account has chosen becomes a key.
    bool mayAdd(const std::string& account, std::string_view name);

private:
    std::int64_t left(const std::string& account);
    void count(const std::string& account, std::int64_t keys);

    std::mutex mutex_; // of the rest
    std::int64_t day_ = 0;
    std::map<std::string, std::int64_t> today_; // by account
};

} // namespace localserver
