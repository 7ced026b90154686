#include "defs/StatChanges.h"

#include "core/Convert.h"

namespace ZOL {

const StatChanges::Arithmetic StatChanges::kFixedPoint{ASObject::combineAdditive, ASObject::combinePercentage};
const StatChanges::Arithmetic StatChanges::kSinglePrecision{
    [](const Value& present, const Value& change) {
        return Value(Convert::toFloat(present) + Convert::toFloat(change));
    },
    [](const Value& present, const Value& change) {
        return Value(Convert::toFloat(present) * (Convert::toFloat(change) + 1));
    }};

void StatChanges::add(const ASObject* changes) {
    if (!changes) return;
    const auto sum = [&](const char* kind, ASObject& into) {
        const Value& part = changes->get(kind);
        if (part.isObject()) ASObject::mergeASObject(*part.object(), into, arithmetic_.add);
    };
    sum("percentage", *percentage_);
    sum("relative", *relative_);
    if (const Value& part = changes->get("absolute"); part.isObject())
        ASObject::mergeStatsAbsolute(absolute_.get(), part.object());
}

void StatChanges::applyTo(ASObject& stats) const {
    const auto nothing = [](const Value&) { return Value(0); }; // a share of what isn't there
    ASObject::mergeASObject(*percentage_, stats, arithmetic_.scale, nothing);
    ASObject::mergeASObject(*relative_, stats, arithmetic_.add);
    ASObject::mergeStatsAbsolute(&stats, absolute_.get());
}

} // namespace ZOL
