/*
 * Adds up the changes of several tests by kind and applies the totals to an object. Callers add
 * first, may ask whether anything came together, and then apply.
 */
#include "defs/TestActions.h"

#include <algorithm>

namespace ZOL {

namespace {

struct Kind {
    const char* name;
    Value (*collect)(const Value&, const Value&);
    Value (*apply)(const Value&, const Value&);
};
// The place in this table is also the index into sums_, and the order of application. Fractions
// are added while collecting but scale when applied: 0.1 and 0.2 turn 100 into 130.
constexpr Kind kKinds[] = {{"percentage", ASObject::combineAdditive, ASObject::combinePercentage},
                           {"relative", ASObject::combineAdditive, ASObject::combineAdditive},
                           {"absolute", ASObject::combineAbsolute, ASObject::combineAbsolute}};

} // namespace

void TestActions::add(FunctionRef<const ASObject*(const char* kind)> partOf) {
    // Also what selects rows of a list: here it is still an instruction.
    const auto copy = [](const Value& change) { return change.copyDeep(); };
    for (std::size_t i = 0; i < sums_.size(); ++i)
        if (const ASObject* part = partOf(kKinds[i].name))
            ASObject::mergeASObject(*part, *sums_[i], kKinds[i].collect, copy);
}

bool TestActions::isEmpty() const {
    return std::ranges::all_of(sums_, [](const ObjectRef& sum) { return sum->size() == 0; });
}

void TestActions::applyTo(ASObject& data) const {
    for (std::size_t i = 0; i < sums_.size(); ++i) ASObject::mergeASObject(*sums_[i], data, kKinds[i].apply);
}

} // namespace ZOL
