// An object's keys stay in memory for ever (core/KeyPool.h). Players bring new ones, as each names his own houses, but
// not without end. Any thread may use it.
#pragma once

#include "core/Value.h"
#include "localserver/Accounts.h"

#include <cstdint>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

namespace localserver {

class NewKeys {
public:
    explicit NewKeys(const Accounts& accounts) : accounts_(accounts) {}

    // An account's text, as parseJson reads it; none either when the account brings too many new keys.
    std::optional<QuenCore::Value> read(const std::string& account, std::string_view json);
    // To be asked before a name that an account has chosen becomes a key.
    bool mayAdd(const std::string& account, std::string_view name);

private:
    std::int64_t left(const std::string& account);
    void count(const std::string& account, std::int64_t keys);

    const Accounts& accounts_;
    std::mutex mutex_; // of the rest
    std::int64_t day_ = 0;
    std::map<std::string, std::int64_t> today_; // by account
    std::int64_t crowds_ = 0;                   // those of a crowd together, today
};

} // namespace localserver
