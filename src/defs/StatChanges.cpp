#include "defs/StatChanges.h"

#include "core/Convert.h"
#include "core/Json.h"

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
    percentage_.add(changes->get("percentage"), arithmetic_.add);
    relative_.add(changes->get("relative"), arithmetic_.add);
    if (const Value& part = changes->get("absolute"); part.isObject())
        ASObject::mergeStatsAbsolute(absolute_.get(), part.object());
}

void StatChanges::applyTo(ASObject& stats) const {
    // A share of what isn't there, or a selection from it.
    const auto nothing = [](const Value& change) { return change.isObject() ? Value() : Value(0); };
    percentage_.applyTo(stats, arithmetic_.scale, nothing);
    relative_.applyTo(stats, arithmetic_.add);
    ASObject::mergeStatsAbsolute(&stats, absolute_.get());
}

void StatChanges::Sum::add(const Value& changes, Arithmetic::Combine add) {
    if (!changes.isObject()) return;
    for (const auto& [key, change] : *changes.object()) {
        if (!change.isObject() || !change.object()->hasOwnProperty("*filter*")) {
            ASObject::mergeObject(key, change, *values, add, [](const Value& isNew) { return isNew.copyDeep(); });
            continue;
        }
        const Value &rows = change.object()->get("*filter*"), &patch = change.object()->get("*filtered*");
        if (!rows.isObject() || !patch.isObject()) continue;
        const std::string selection = std::string(key) + Json::encode(rows);
        if (const Value& sum = selections->get(selection); sum.isObject())
            ASObject::mergeASObject(*patch.object(), *sum.object()->get(key).object()->get("*filtered*").object(), add);
        else
            selections->put(selection, ASObject::make({{key, change.copyDeep()}}));
    }
}

void StatChanges::Sum::applyTo(ASObject& stats, Arithmetic::Combine combine, ASObject::MergeInsert insert) const {
    ASObject::mergeASObject(*values, stats, combine, insert);
    for (const auto& [rows, change] : *selections) ASObject::mergeASObject(*change.object(), stats, combine, insert);
}

} // namespace ZOL
