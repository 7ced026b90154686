// JSON text to dynamic values and back.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"

#include <string>
#include <string_view>

namespace QuenCore::Json {

// The root is an object or an array; text without any gives null, malformed text a FormatError. Comments and single
// quotes are accepted. Whole numbers become int32 or, when larger, int64; all others float. Text after the root is not
// read.
Value decode(std::string_view text);

// The compact text of a value: keys in their order, letters outside ASCII escaped, floats widened to double with 15
// digits (0.1 gives 0.100000001490116), fixed-point numbers raw.
std::string encode(const Value& value);

} // namespace QuenCore::Json
