// Paths into parsed JSON, and records that modify it. Reading and writing text: JsonReader.cpp, JsonWriter.cpp.
#include "core/Json.h"

#include "core/Errors.h"
#include "core/NumberText.h"
#include "core/Strings.h"

namespace QuenCore::Json {

bool addValueToContainer(const Value& container, Value value, std::string_view key) {
    if (value.is<double>()) value = static_cast<float>(value.as<double>());
    if (container.isArray()) return container.array()->push(std::move(value)) > 0;
    if (!container.isObject() || !key.data()) return false;
    container.object()->put(key, std::move(value));
    return true;
}

ObjectRef decodeAndMerge(std::string_view text, const ASObject* mergeObj, std::string_view key) {
    ObjectRef root = decode(text).object();
    if (root && mergeObj) root->mergeWith(mergeObj->get(key).object());
    return root;
}

// --- paths

Value getSubObject(const Value& root, std::string_view path) {
    const Value* current = &root;
    for (const std::string_view segment : Strings::split(path, '/')) {
        if (current->isNull()) break;
        current = &current->object()->get(segment);
    }
    return *current;
}

Value getSubObject(const ASObject& root, std::string_view path) {
    const std::size_t slash = path.find('/');
    const Value& first = root.get(path.substr(0, slash));
    return slash == path.npos ? first : getSubObject(first, path.substr(slash + 1));
}

void putSubObject(const Value& root, std::string_view path, Value value) {
    std::vector<std::string_view> segments = Strings::split(path, '/');
    const std::string_view last = segments.back();
    segments.pop_back();
    ASObject* current = root.object();
    if (!current) throw NullReferenceError("no object to put \"" + std::string(path) + "\" into");
    for (const std::string_view segment : segments) {
        if (current->get(segment).isNull()) current->put(segment, ASObject::make());
        current = current->get(segment).object();
    }
    current->put(last, std::move(value));
}

bool clearSubObject(const Value& root, std::string_view path) {
    const std::size_t slash = path.rfind('/');
    const Value parent = slash == path.npos ? root : getSubObject(root, path.substr(0, slash));
    const std::string_view last = path.substr(slash + 1); // all of it without a slash
    if (parent.isNull() || parent.object()->get(last).isNull()) return false;
    return parent.object()->delete_(last);
}

// --- modification records

namespace {

// An index beyond the end fills the gap with nulls. No more than this, lest a slip in the data uses up the memory.
constexpr std::int32_t kWidestGap = 10'000;

bool isIndex(std::string_view segment) {
    return segment.size() >= 2 && segment.starts_with('[') && segment.ends_with(']');
}

std::int32_t indexOf(std::string_view segment) {
    return NumberText::parse<std::int32_t>(segment.substr(1, segment.size() - 2));
}

Value _addNewModObj(std::string_view next) { return isIndex(next) ? Value(ASArray::make()) : Value(ASObject::make()); }

bool canHold(const Value& container, std::string_view segment) {
    if (!isIndex(segment)) return container.isObject();
    if (!container.isArray()) return false;
    const std::int32_t index = indexOf(segment);
    return index >= 0 && index - container.array()->length() <= kWidestGap;
}

void store(const Value& container, std::string_view segment, Value value) {
    if (container.isArray())
        container.array()->put(indexOf(segment), std::move(value));
    else
        container.object()->put(segment, std::move(value));
}

// Whether the value could be put there.
bool _mergeModJsonObj(const Value& root, std::string_view path, const Value& value) {
    const std::vector<std::string_view> segments = Strings::split(path, '/');
    Value current = root;
    for (std::size_t i = 0; canHold(current, segments[i]); i++) {
        const std::string_view segment = segments[i];
        if (i + 1 == segments.size()) {
            store(current, segment, value);
            return true;
        }
        Value child;
        bool missing = false;
        if (current.isArray()) {
            missing = indexOf(segment) >= current.array()->length();
            if (!missing) child = current.array()->get(indexOf(segment));
        } else {
            child = current.object()->get(segment);
            missing = child.isNull();
        }
        if (missing) {
            child = _addNewModObj(segments[i + 1]);
            store(current, segment, child);
        }
        current = std::move(child);
    }
    return false;
}

} // namespace

void modJsonObject(const Value& root, const ASObject* mods) {
    if (!mods) return;
    for (const auto& [path, value] : *mods) _mergeModJsonObj(root, path, value);
}

} // namespace QuenCore::Json
