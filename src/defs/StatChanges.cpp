/*
 * Collects stat changes from several sources and applies the totals to a stats object. Percentages
 * and relative amounts each go into a Sum, absolute values into one merged object. A Sum keeps
 * plain values in a tree shaped like the stats, and changes that select rows of a list apart from
 * it.
 */
#include "defs/StatChanges.h"

#include "core/Convert.h"
#include "core/Json.h"

#include <algorithm>

namespace ZOL {

const StatChanges::Arithmetic StatChanges::kFixedPoint{ASObject::combineAdditive, ASObject::combinePercentage};
const StatChanges::Arithmetic StatChanges::kSinglePrecision{
    [](const Value& present, const Value& change) {
        return Value(Convert::toFloat(present) + Convert::toFloat(change));
    },
    [](const Value& present, const Value& change) {
        // A change of 0.1 turns 200 into 220.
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
    // The order matters: 100 with two changes of 0.1 and a relative 5 becomes 120, then 125.
    // Absolute values come last and so override both.
    percentage_.applyTo(stats, arithmetic_.scale, nothing);
    relative_.applyTo(stats, arithmetic_.add);
    ASObject::mergeStatsAbsolute(&stats, absolute_.get());
}

void StatChanges::Sum::add(const Value& changes, Arithmetic::Combine add) {
    if (changes.isObject()) addAt({}, *changes.object(), *values, add);
}

void StatChanges::Sum::addAt(const Path& path, const ASObject& changes, ASObject& sum, Arithmetic::Combine add) {
    for (const auto& [key, change] : changes) {
        if (!change.isObject()) {
            ASObject::mergeObject(key, change, sum, add);
            continue;
        }
        Path inner = path;
        inner.emplace_back(key);
        if (change.object()->hasOwnProperty("*filter*")) {
            select(inner, *change.object(), add);
        } else {
            // Makes sure that the sum has an object under this name before the recursion
            // dereferences it.
            ASObject::mergeObject(key, Value(ASObject::make()), sum, add);
            addAt(inner, *change.object(), *sum.get(key).object(), add);
        }
    }
}

void StatChanges::Sum::select(const Path& path, const ASObject& selection, Arithmetic::Combine add) {
    const Value &rows = selection.get("*filter*"), &patch = selection.get("*filtered*");
    if (!rows.isObject() || !patch.isObject()) return;
    // The same filter at the same path gives the same id, so such patches add up in one selection
    // instead of being applied one after the other.
    std::string id = Json::encode(rows);
    for (const std::string& name : path) id += '/' + name;
    if (const auto known = std::ranges::find(selections, id, &Selection::id); known != selections.end())
        return ASObject::mergeASObject(*patch.object(), *known->patch, add);
    // A deep copy, because later sources are added into it and must not alter the definitions it
    // came from.
    const auto sum = patch.copyDeep().as<ObjectRef>();
    ObjectRef change = ASObject::make({{"*filter*", rows}, {"*filtered*", sum}});
    // Wraps from the innermost name outwards: the path a, b gives an object a that holds b, which
    // holds the filter.
    for (auto name = path.rbegin(); name != path.rend(); ++name) change = ASObject::make({{*name, change}});
    selections.push_back({std::move(id), std::move(change), sum});
}

void StatChanges::Sum::applyTo(ASObject& stats, Arithmetic::Combine combine, ASObject::MergeInsert insert) const {
    ASObject::mergeASObject(*values, stats, combine, insert);
    for (const Selection& one : selections) ASObject::mergeASObject(*one.change, stats, combine, insert);
}

} // namespace ZOL
