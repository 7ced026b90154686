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
    // Also what selects rows of a list: here it is still an instruction.
    const auto copy = [](const Value& change) { return change.copyDeep(); };
    const auto sum = [&](const char* kind, ASObject& into) {
        const Value& part = changes->get(kind);
        if (part.isObject()) ASObject::mergeASObject(*part.object(), into, arithmetic_.add, copy);
    };
    sum("percentage", *percentage_);
    sum("relative", *relative_);
    if (const Value& part = changes->get("absolute"); part.isObject())
        ASObject::mergeStatsAbsolute(absolute_.get(), part.object());
}

void StatChanges::applyTo(ASObject& stats) const {
    // A share of what isn't there, or a selection from it.
    const auto nothing = [](const Value& change) { return change.isObject() ? Value() : Value(0); };
    ASObject::mergeASObject(*percentage_, stats, arithmetic_.scale, nothing);
    ASObject::mergeASObject(*relative_, stats, arithmetic_.add);
    ASObject::mergeStatsAbsolute(&stats, absolute_.get());
}

} // namespace ZOL
