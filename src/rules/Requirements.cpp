#include "rules/Requirements.h"

#include "core/Strings.h"
#include "core/Util.h"
#include "defs/ConditionScopes.h"

#include <algorithm>

namespace ZOL::Requirements {

namespace {

using ConditionCheck = bool (*)(const ConditionChecksTest&, const Value& scope);

Value memberOf(const Value& value, std::string_view key) {
    if (value.isObject()) return value.object()->get(key);
    return value.boxed() ? value.boxed()->member(key) : Value();
}

// Each key of "val" is a path below the scope.
bool checkPaths(const ConditionChecksTest& test, const Value& scope) {
    if (!test.val.isObject()) return false;
    return std::ranges::all_of(test.val.object()->keys(), [&](std::string_view path) {
        Value reached = scope;
        for (const std::string_view step : Strings::split(path, '.')) reached = memberOf(reached, step);
        return !reached.isNull() && Util::compareVals(test.cond, reached, test.val.object()->get(path));
    });
}

bool checkValue(const ConditionChecksTest& test, const Value& scope) {
    return Util::compareVals(test.cond, scope, test.val);
}

// Null for an unknown type.
ConditionCheck checkOf(const ConditionChecksTest& test) {
    if (test.type == ConditionChecks::kDefaultTest) return checkPaths;
    const bool comparesValue =
        test.type == ConditionChecks::kValueCompareTest || test.type == ConditionChecks::kFlatCompareTest;
    return comparesValue ? checkValue : nullptr;
}

bool passes(ConditionCheck check, const ConditionChecksTest& test, ScopeOf scopeOf) {
    const Value scope = scopeOf(test);
    return !scope.isNull() && check(test, scope);
}

} // namespace

bool meetsAll(const Tests& tests, ScopeOf scopeOf) {
    return std::ranges::all_of(tests, [&](const ConditionChecksTest& test) {
        const ConditionCheck check = checkOf(test);
        return !check || passes(check, test, scopeOf);
    });
}

bool meetsAny(const Tests& tests, ScopeOf scopeOf) {
    return tests.empty() || std::ranges::any_of(tests, [&](const ConditionChecksTest& test) {
               const ConditionCheck check = checkOf(test);
               return check && passes(check, test, scopeOf);
           });
}

} // namespace ZOL::Requirements
