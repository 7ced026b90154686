#include "localserver/NewKeys.h"

#include "core/Date.h"
#include "core/KeyPool.h"
#include "localserver/Commands.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;

std::optional<Value> NewKeys::read(const std::string& account, std::string_view json) {
    const std::int64_t most = left(account);
    std::int64_t rest = most;
    std::optional<Value> value = parseJson(json, rest);
    if (rest != most) count(account, most - rest);
    return value;
}

bool NewKeys::mayAdd(const std::string& account, std::string_view name) {
    if (PooledKey::find(name)) return true;
    if (left(account) == 0) return false;
    count(account, 1);
    return true;
}

// Accounts that are made by the hundred share an end. Long before it each of them gets no more than an evening needs:
// on the first day of a game they may all be honest. Who is there since yesterday always has that.
std::int64_t NewKeys::left(const std::string& account) {
    constexpr std::int64_t kMost = 5000, kEvening = 100, kManyOfCrowd = 1'000'000, kMostOfCrowd = 3'000'000;
    constexpr std::int64_t kDay = 86'400;
    const bool isOfCrowd = accounts_.isOfCrowd(account), isNew = accounts_.isOfNewCrowd(account);
    const std::lock_guard lock(mutex_);
    if (const std::int64_t day = Date::currentTimeSecs() / kDay; day != day_) {
        day_ = day;
        today_.clear();
        crowds_ = 0;
    }
    const auto own = today_.find(account);
    std::int64_t most = kMost;
    if (isOfCrowd && crowds_ >= kManyOfCrowd) most = crowds_ < kMostOfCrowd || !isNew ? kEvening : 0;
    return std::max<std::int64_t>(0, most - (own == today_.end() ? 0 : own->second));
}

void NewKeys::count(const std::string& account, std::int64_t keys) {
    const bool isOfCrowd = accounts_.isOfCrowd(account);
    const std::lock_guard lock(mutex_);
    today_[account] += keys;
    if (isOfCrowd) crowds_ += keys;
}

} // namespace localserver
