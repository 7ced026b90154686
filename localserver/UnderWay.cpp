#include "localserver/UnderWay.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;

namespace {

constexpr const char *kKeys[] = {"battle", "hunt"}, *kBegan = "began", *kPlayedUntil = "until"; // ms; s

} // namespace

UnderWay::UnderWay(const Call& call)
    : server_(call.server), account_(call.account()), record_(server_.accounts.section(account_, kSection)) {}

void UnderWay::save() const { server_.accounts.store(account_, kSection, record_); }

void UnderWay::begin(Kind kind, const ObjectRef& what) {
    what->put(kBegan, Date::currentTimeMillis());
    record_->put(kKeys[kind], what);
    save();
}

ObjectRef UnderWay::take(Kind kind) {
    const Value what = record_->get(kKeys[kind]);
    if (!what.isObject()) return ASObject::make();
    record_->delete_(kKeys[kind]);
    save();
    return what.as<ObjectRef>();
}

std::int64_t UnderWay::beginningOf(const ASObject& what) { return what.getLong(kBegan, 0); }

bool UnderWay::hasTimeFor(const ASObject& what, std::int64_t played) {
    constexpr std::int64_t kDay = 86'400;
    if (played < 0 || played > kDay) return false;
    const std::int64_t now = Date::currentTimeSecs(), latest = now + kOnItsWay,
                       until = record_->getLong(kPlayedUntil, 0);
    // What lies further ahead is from a clock that was wrong.
    const std::int64_t end = std::max(std::min(beginningOf(what) / 1000, now), until > latest ? 0 : until) + played;
    const bool mayBeFaster = server_.isHurried || server_.isForDevelopers; // their battles have a button for that
    if (end > latest && !mayBeFaster) return false;
    record_->put(kPlayedUntil, end);
    save();
    return true;
}

} // namespace localserver
