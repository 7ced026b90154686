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

std::int64_t NewKeys::left(const std::string& account) {
    constexpr std::int64_t kMost = 1000, kDay = 86'400; // hardly anybody needs a hundred
    const std::lock_guard lock(mutex_);
    if (const std::int64_t day = Date::currentTimeSecs() / kDay; day != day_) {
        day_ = day;
        today_.clear();
    }
    const auto own = today_.find(account);
    return std::max<std::int64_t>(0, kMost - (own == today_.end() ? 0 : own->second));
}

void NewKeys::count(const std::string& account, std::int64_t keys) {
    const std::lock_guard lock(mutex_);
    today_[account] += keys;
}

} // namespace localserver
