// Whether a player meets what the game data ask of him. Client and server compare alike; what a scope holds is for each
// to say from its own records.
#pragma once

#include "core/FunctionRef.h"
#include "core/Value.h"
#include "defs/ConditionChecksTest.h"

#include <string_view>
#include <vector>

namespace ZOL::Requirements {

using Tests = std::vector<ConditionChecksTest>;
// Null for an unknown scope, and for one that holds nothing: its tests fail.
using ScopeOf = FunctionRef<Value(const ConditionChecksTest& test)>;

// All of them. Tests of an unknown type are passed over.
bool meetsAll(const Tests& tests, ScopeOf scopeOf);
// One of them, or there is none.
bool meetsAny(const Tests& tests, ScopeOf scopeOf);

} // namespace ZOL::Requirements
