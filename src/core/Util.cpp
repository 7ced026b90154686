#include "core/Util.h"

#include "core/Collate.h"
#include "core/Date.h"
#include "core/Errors.h"
#include "core/NumberText.h"
#include "core/Sort.h"
#include "core/Utf.h"

#include <algorithm>
#include <charconv>
#include <map>

namespace QuenCore::Util {

std::string makeNoCacheString() {
    const CalendarTime now = CalendarTime::local(Date(true));
    return "nc=" + std::to_string(now.minute * 60'000 + now.second * 1000 + now.millisecond);
}

std::string makeNoCacheUrl(std::string_view url) {
    const char* separator = url.find('?') == url.npos ? "?" : "&";
    return std::string(url) + separator + makeNoCacheString();
}

std::string ByteArrayToString(ByteView data) { return Utf::repair(textOf(data)); }

Bytes StringToByteArray(std::string_view text) {
    const ByteView bytes = bytesOf(text);
    return {bytes.begin(), bytes.end()};
}

ArrayRef convertToArray(const Value& value) {
    if (value.isNull()) return ASArray::make();
    if (value.isArray()) return value.as<ArrayRef>();
    if (value.is<std::vector<Value>>()) return ASArray::make(value.as<std::vector<Value>>());
    return ASArray::make({value});
}

Value ConvertToAS(const Value& value) {
    if (value.is<std::map<std::string, Value>>()) {
        ObjectRef object = ASObject::make();
        for (const auto& [key, element] : value.as<std::map<std::string, Value>>())
            object->put(key, ConvertToAS(element));
        return object;
    }
    if (value.is<std::vector<Value>>()) {
        ArrayRef array = ASArray::make();
        for (const Value& element : value.as<std::vector<Value>>()) array->push(ConvertToAS(element));
        return array;
    }
    return value;
}

Value cloneJsonObject(const Value& source) {
    if (source.isObject()) return source.object()->copyDeep();
    if (source.isArray()) return source.array()->copyDeep();
    return source;
}

Value combineClone(const Value&, const Value& source) { return cloneJsonObject(source); }
Value insertClone(const Value& source) { return cloneJsonObject(source); }

ObjectRef mergeDictionary(const ObjectRef& targ, const ObjectRef& b) {
    if (!targ || !b) throw NullReferenceError("no object to merge");
    if (targ == b) return targ;
    for (const auto& [key, value] : *b) targ->put(key, value);
    return targ;
}

std::optional<std::array<std::uint64_t, 2>> uuidToLong2(std::string_view uuid) {
    std::string digits(uuid);
    std::erase(digits, '-');
    if (digits.size() != 32) return std::nullopt;
    std::array<std::uint64_t, 2> halves;
    const char* const middle = digits.data() + 16;
    const char* const end = digits.data() + 32;
    if (std::from_chars(middle, end, halves[0], 16).ptr != end) return std::nullopt;
    if (std::from_chars(digits.data(), middle, halves[1], 16).ptr != middle) return std::nullopt;
    return halves;
}

namespace {

bool contains(const Value& text, const Value& part) {
    if (text.isNull() || part.isNull()) return false;
    return text.ToString().find(part.ToString()) != std::string::npos;
}

// None when it isn't a map.
std::optional<bool> hasKey(const Value& map, const std::string& key) {
    const Value object = ConvertToAS(map);
    if (object.isObject()) return object.object()->hasOwnProperty(key);
    return object.boxed() ? object.boxed()->hasKey(key) : std::nullopt;
}

template<class Test>
bool hasOrder(const Value& a, const Value& b, Test test) {
    if (a.isNull() || b.isNull()) return false;
    const std::string textA = a.ToString(), textB = b.ToString();
    const auto numberA = NumberText::tryParse<double>(textA), numberB = NumberText::tryParse<double>(textB);
    return test(numberA && numberB ? compareValues(*numberA, *numberB) : collate(textA, textB));
}

} // namespace

bool compareVals(std::string_view condition, const Value& val1, const Value& val2) {
    const auto is = [condition](auto... words) { return ((condition == words) || ...); };
    if (is("eq", "==", "'==")) return val1 == val2;
    if (is("ne", "!=")) return !(val1 == val2);
    if (is("in")) return contains(val1, val2);
    if (is("ni")) return !contains(val1, val2);
    if (is("ge", ">=")) return hasOrder(val1, val2, [](int order) { return order >= 0; });
    if (is("le", "<=")) return hasOrder(val1, val2, [](int order) { return order <= 0; });
    if (is("gt", ">")) return hasOrder(val1, val2, [](int order) { return order > 0; });
    if (is("lt", "<")) return hasOrder(val1, val2, [](int order) { return order < 0; });
    if (is("containsKey", "notContainsKey") && !val2.isNull()) {
        const std::optional<bool> has = hasKey(val1, val2.ToString());
        return has && *has == is("containsKey");
    }
    return false;
}

} // namespace QuenCore::Util
