// JSON text to dynamic values and back.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"

#include <string>
#include <string_view>

namespace QuenCore::Json {

// The root is an object or an array; text without any gives null, malformed text a FormatError. Comments and single
// quotes are accepted. Whole numbers become int32 or, when larger, int64 (0 beyond that); all others float. Text after
// the root is not read.
Value decode(std::string_view text);
inline Value parseJSON(std::string_view text) { return decode(text); }
// An object's keys stay in memory for ever. Here they may be so many that nobody has had yet: a FormatError for more.
Value decode(std::string_view text, std::int64_t& newKeys);
// The same for strangers' texts: an object's keys stay in memory for ever, so here it is an array of its keys and
// values, in turn. `entry` finds one of them; null when there is none.
Value decodeAsLists(std::string_view text);
const Value& entry(const Value& list, std::string_view key);

// The compact text of a value: keys in their order, letters outside ASCII escaped, floats widened to double with 15
// digits (0.1 gives 0.100000001490116), fixed-point numbers raw. For types of your own see JsonWriter.h.
std::string encode(const Value& value);

// The object of the text, with what `mergeObj` holds under `key` laid over it.
ObjectRef decodeAndMerge(std::string_view text, const ASObject* mergeObj, std::string_view key);

// Appends to an array, or stores under the key of an object; whether it could. Doubles become floats.
bool addValueToContainer(const Value& container, Value value, std::string_view key = {});

// Values by path: "common/values" is what the object under "common" has under "values". Anything else than objects on
// the way is a CastError.
Value getSubObject(const Value& root, std::string_view path); // null when a step is missing
Value getSubObject(const ASObject& root, std::string_view path);
void putSubObject(const Value& root, std::string_view path, Value value); // makes missing objects
bool clearSubObject(const Value& root, std::string_view path);            // false when there was nothing but null

// Puts each value of `mods` where its key, a path, says: {"waves/[0]/gX": 10}. Missing objects and arrays are made.
// What doesn't fit the tree is skipped.
void modJsonObject(const Value& root, const ASObject* mods);

} // namespace QuenCore::Json
