// How data inherits from other data, and how stat modifiers change a stat record.
#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Fix64.h"
#include "core/Nesting.h"
#include "core/Round.h"

namespace QuenCore {

// --- one object over another

void ASObject::mergeMap(ASObject* dest, const ASObject* source, MergeCombine combine, MergeInsert insert) {
    if (!dest || !source) return;
    const Nesting level;
    // The walk checks the change counter of source after each visit, so combine and insert may
    // read source but must not change it.
    source->each([&](const PooledKey* key, const Value& incoming) {
        const Value* present = dest->find(key);
        // A stored null counts as present and goes to combine. An object taken over without insert
        // is shared, so a later merge into dest that goes down into it changes it for source too.
        if (!present)
            dest->put(key, insert ? insert(incoming) : incoming);
        else if (present->isObject())
            mergeMap(present->object(), incoming.object(), combine, insert);
        else
            dest->put(key, combine ? combine(*present, incoming) : incoming);
    });
}

void ASObject::mergeWith(const ASObject* source, MergeCombine combine, MergeInsert insert) {
    mergeMap(this, source, combine, insert);
}

void ASObject::mergeInto(ASObject* dest, MergeCombine combine, MergeInsert insert) const {
    mergeMap(dest, this, combine, insert);
}

// --- modifiers over a record

namespace {

// This key alone decides whether an incoming object is a selection; the other one is only looked
// up afterwards.
constexpr std::string_view kFilter = "*filter*";
constexpr std::string_view kFiltered = "*filtered*";

bool matches(const ASObject& element, const ASObject& filter) {
    // An empty filter matches each object. An absent key reads as null here, so a filter cannot
    // tell it from a stored null.
    for (const auto& [key, value] : filter)
        if (element.get(key) != value) return false;
    return true;
}

// Changes those objects of an array that the filter selects.
void patchElements(const ASObject& selection, const Value& target, ASObject::MergeCombine handleCombine,
                   ASObject::MergeInsert handleInsert) {
    const ASObject* const filter = selection.get(kFilter).object();
    const ASObject* const patch = selection.get(kFiltered).object();
    if (!filter || !patch || !target.isArray()) return;
    // Elements are changed in place and the array keeps its length and order. With adding, filter
    // {id: 2} and patch {hp: 5} turn [{id: 1, hp: 1}, {id: 2, hp: 1}] into hp 1 and hp 6.
    for (const Value& element : *target.array())
        if (element.isObject() && matches(*element.object(), *filter))
            ASObject::mergeASObject(*patch, *element.object(), handleCombine, handleInsert);
}

} // namespace

void ASObject::mergeASObject(const ASObject& obj1, ASObject& obj2, MergeCombine handleCombine,
                             MergeInsert handleInsert) {
    // mergeObject comes back here for nested objects and, through patchElements, for selected
    // elements, so one of these lives for each level.
    const Nesting level;
    obj1.each([&](const PooledKey* key, const Value& incoming) {
        mergeObject(key, incoming, obj2, handleCombine, handleInsert);
    });
}

void ASObject::mergeObject(std::string_view key, const Value& objectVal, ASObject& destVal, MergeCombine handleCombine,
                           MergeInsert handleInsert) {
    if (!key.data()) throw ArgumentError("null key");
    mergeObject(PooledKey::of(key), objectVal, destVal, handleCombine, handleInsert);
}

void ASObject::mergeObject(const PooledKey* key, const Value& objectVal, ASObject& destVal, MergeCombine handleCombine,
                           MergeInsert handleInsert) {
    const Value* present = destVal.find(key);
    const ASObject* incoming = objectVal.isObject() ? objectVal.object() : nullptr;
    const bool selects = incoming && incoming->hasOwnProperty(kFilter);
    // Must come first: otherwise the filter object would be merged into the record as if it were
    // data.
    if (present && selects) {
        patchElements(*incoming, *present, handleCombine, handleInsert);
    } else if (!present || (incoming && present->isNull())) {
        // The key is absent, or an object meets a stored null. The copy keeps later changes of the
        // record from reaching the modifier.
        if (handleInsert)
            destVal.put(key, handleInsert(objectVal));
        else if (!selects)
            destVal.put(key, objectVal.copyDeep()); // a filter is no data
    } else if (incoming) {
        // The nested object is changed, not replaced, so other holders of it see the new values.
        mergeASObject(*incoming, *present->object(), handleCombine, handleInsert);
    } else {
        if (!handleCombine) throw ArgumentError("no function to combine values");
        destVal.put(key, handleCombine(*present, objectVal));
    }
}

void ASObject::mergeStatsRelative(ASObject* baseObject, const ASObject* addObject) {
    // No insert function is needed, as an absent stat counts as 0: {hp: 10} with {hp: 5, mp: 3}
    // gives hp 15 and mp 3.
    if (baseObject && addObject) mergeASObject(*addObject, *baseObject, combineAdditive);
}

void ASObject::mergeStatsPercentage(ASObject* baseObject, const ASObject* multiObject) {
    // A percentage of an absent stat is 0. Without this function the percentage itself would be
    // stored as an amount.
    const auto nothing = [](const Value&) { return Value(0); };
    if (baseObject && multiObject) mergeASObject(*multiObject, *baseObject, combinePercentage, nothing);
}

void ASObject::mergeStatsAbsolute(ASObject* baseObject, const ASObject* replaceObject) {
    if (!baseObject || !replaceObject) return;
    // Unlike the two functions above, this stores nested objects and arrays without copying them,
    // and a filter object like any other value.
    replaceObject->each([&](const PooledKey* key, const Value& value) { baseObject->put(key, value); });
}

// --- two values

namespace {

Fix64 fixed(const Value& value) { return Fix64(Convert::toFloat(value)); }

// Two arrays element by element; where only `source` has one, `beyond` tells what to take.
template<class Combine, class Beyond>
Value combineEach(const Value& dest, const Value& source, const Combine& combine, const Beyond& beyond) {
    if (!dest.isArray() || !source.isArray()) return combine(dest, source);
    const ASArray& changes = *source.array();
    // Starting from a copy leaves dest as it was and keeps its elements beyond the end of source:
    // adding [10, 20] to [1, 2, 3] gives [11, 22, 3].
    const ArrayRef result = dest.array()->copyDeep();
    result->reserve(changes.length());
    for (std::int32_t i = 0; i < changes.length(); i++) {
        // Asks dest, not result, because result grows during the loop.
        const bool both = i < dest.array()->length();
        result->put(i, both ? combine(dest.array()->get(i), changes.get(i)) : beyond(changes.get(i)));
    }
    return result;
}

Value fixedZero(const Value&) { return Value::box(Fix64::Zero); }

} // namespace

// Takes arrays whole too: [9] over [1, 2, 3] gives [9].
Value ASObject::combineAbsolute(const Value&, const Value& source) { return source; }

Value ASObject::combineAdditive(const Value& dest, const Value& source) {
    return combineEach(
        dest, source, [](const Value& a, const Value& b) { return Value(static_cast<float>(fixed(a) + fixed(b))); },
        [](const Value& added) { return added; });
}

// 80 with -0.25 gives 60. Elements that only source has become 0, since there is nothing to take a
// part of.
Value ASObject::combinePercentage(const Value& dest, const Value& source) {
    return combineEach(
        dest, source,
        [](const Value& a, const Value& b) { return Value(static_cast<float>(fixed(a) * (Fix64::One + fixed(b)))); },
        fixedZero);
}

Value ASObject::combineRoundedPercentage(const Value& dest, const Value& source) {
    return combineEach(
        dest, source,
        [](const Value& a, const Value& b) {
            // Whole percents first: 0.125 is 12.5, which becomes 12.
            const auto percent = Round::halvesToEven<std::int64_t>(Convert::toDouble(b) * 100);
            // Multiplies before dividing, as 110 / 100 alone would be 1. The division drops the
            // fraction: 15 with 0.1 is 1650 / 100, so 16.
            return Value(static_cast<double>(Convert::toInt64(a) * (percent + 100) / 100));
        },
        fixedZero);
}

} // namespace QuenCore
