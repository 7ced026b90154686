// Small operations on dynamic data. Digests are in Digest.h; packing and Base64 in Pack.h.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Bytes.h"
#include "core/Convert.h"
#include "core/Strings.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace QuenCore::Util {

inline constexpr std::int64_t kDaySec = 86'400;
inline constexpr std::int64_t kDayMS = 86'400'000;

// "nc=" and the milliseconds into the current hour: makes a URL that no cache on the way has seen.
std::string makeNoCacheString();
std::string makeNoCacheUrl(std::string_view url);

// UTF-8; malformed parts of the bytes become U+FFFD.
std::string ByteArrayToString(ByteView data);
Bytes StringToByteArray(std::string_view text);

// An array itself, a list's elements, nothing for null, else the one value.
ArrayRef convertToArray(const Value& value);
// Boxed std::map<std::string, Value> and std::vector<Value> as objects and arrays, at any depth; others as they are.
Value ConvertToAS(const Value& value);

// A deep copy of an object or array, other values themselves. The other two have the form of merge callbacks.
Value cloneJsonObject(const Value& source);
Value combineClone(const Value& dest, const Value& source);
Value insertClone(const Value& source);

// Puts all entries of `b` into `targ`, sharing what they hold.
ObjectRef mergeDictionary(const ObjectRef& targ, const ObjectRef& b);

// A GUID's last and first 16 digits as numbers; none when it is malformed.
std::optional<std::array<std::uint64_t, 2>> uuidToLong2(std::string_view uuid);

// "1, 2,3" as numbers, truths or texts. Empty for an empty text, else a piece that doesn't convert raises its error.
template<class T>
std::vector<T> ToArray(std::string_view text, char separator) {
    std::vector<T> pieces;
    if (text.empty()) return pieces;
    for (std::string_view piece : Strings::split(text, separator)) {
        pieces.push_back(Convert::element<T>(Value(Strings::trim(piece))));
    }
    return pieces;
}

// Whether `condition` holds, as requirement tests and filters write it:
//   "eq" "==" "'=="   same kind and same value          "ne" "!="   the negation
//   "in"              the text of val1 contains val2's  "ni"        the negation
//   "ge" ">=" "le" "<=" "gt" ">" "lt" "<"               as numbers if both read as such, else in collation order
//   "containsKey" "notContainsKey"                      of the object val1
// Any other word is false. Null equals null alone, contains nothing and has no order.
bool compareVals(std::string_view condition, const Value& val1, const Value& val2);

} // namespace QuenCore::Util
