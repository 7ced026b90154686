// Lenient conversions between the kinds of dynamic values, as every reader of data and replies does them:
//
//               to an integer                                      to a real       to a truth
//   null        0                                                  0               false
//   truth       1 or 0                                             1 or 0          itself
//   integer     itself, or an OverflowError                        the nearest     whether it isn't 0
//   real        the nearest, halves to even, or an OverflowError   the nearest     whether it isn't 0
//   text        parsed as an integer ("2.5" is a FormatError)      parsed          "true", "false" in any case
//   other       CastError                                          CastError       CastError
#pragma once

#include "core/Value.h"

namespace QuenCore::Convert {

std::int32_t toInt32(const Value& value);
std::int64_t toInt64(const Value& value);
std::uint32_t toUInt32(const Value& value);
float toFloat(const Value& value);
double toDouble(const Value& value);
bool toBool(const Value& value);

// Null stays null, truths and numbers get their text; objects, arrays and boxes are a CastError.
Text toText(const Value& value);

// How arrays convert their elements: as above, but null to a number is a CastError.
// T: std::int32_t, std::int64_t, std::uint32_t, float, double, bool, Text, std::string.
template<class T>
T element(const Value& value);

} // namespace QuenCore::Convert
