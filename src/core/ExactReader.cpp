/*
 * Fills described types from a JSON value, recursively. The entry point hands the value to
 * ExactReader::value, which follows pointers and then branches by the shape of the JSON into list,
 * map, record or plain; the first three call back into value for their contents. A misfit inside a
 * container or record doesn't make the whole fail: only the outermost value decides the result.
 */
#include "core/ExactReader.h"

#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Log.h"
#include "core/Nesting.h"
#include "core/RecordIndex.h"

namespace QuenCore::reflect {

namespace {

// As Value::kindName spells them.
std::string nameOf(const Type& type) {
    switch (type.kind) {
    case Kind::Bool: return "Boolean";
    case Kind::Int32: return "Int32";
    case Kind::Int64: return "Int64";
    case Kind::Float: return "Single";
    case Kind::Double: return "Double";
    case Kind::Text: return "String";
    case Kind::Object: return "ASObject";
    case Kind::Array: return "ASArray";
    case Kind::List: return "List";
    case Kind::Map: return "ASMap";
    case Kind::Record: return type.record().name;
    case Kind::Enum: return std::string(type.names().name());
    // Pointers are invisible in messages: the name is that of what they point to.
    case Kind::Pointer: return nameOf(*type.element);
    default: return "other";
    }
}

class ExactReader {
public:
    explicit ExactReader(bool silent) : silent_(silent) {}

    // False when the value doesn't fit.
    bool value(const Value& json, void* to, const Type& type, std::string_view id) const {
        if (json.isNull()) return false;
        if (type.kind == Kind::Pointer) {
            const Record* record = nullptr;
            // The target has to exist before it can be filled. The id is passed on, so a record
            // behind a pointer gets it too.
            return type.make(to) && value(json, type.target(to, record), *type.element, id);
        }
        const Nesting level;
        if (json.isArray()) return list(*json.array(), to, type);
        if (json.isObject())
            return type.kind == Kind::Map ? map(*json.object(), to, type) : record(*json.object(), to, type, id);
        return plain(json, to, type) || complain("Invalid json for type mapping: got " + std::string(json.kindName()) +
                                                 " expected " + nameOf(type));
    }

private:
    static bool plain(const Value& json, void* to, const Type& type) {
        const auto assign = [to]<class T>(T given) { return *static_cast<T*>(to) = std::move(given), true; };
        // Whether the number, as the member holds it, still is the same.
        const auto exact = [&](auto convert) {
            try {
                const auto number = convert(json);
                // Compared after conversion: 7.0 fits an Int32, 2.5 doesn't, because no whole
                // number equals it.
                return static_cast<double>(number) == Convert::toDouble(json) && assign(number);
            } catch (const Error&) { // no number, or far too large
                return false;
            }
        };
        switch (type.kind) {
        case Kind::Bool:
            // Whole numbers count as truth values: 0 is false, any other is true.
            if (json.is<std::int32_t>()) return assign(json.as<std::int32_t>() != 0);
            return json.is<bool>() && assign(json.as<bool>());
        case Kind::Int32: return exact(Convert::toInt32);
        case Kind::Int64: return exact(Convert::toInt64);
        case Kind::Float:
            // A double is rounded to the nearest float without the exact test, which would refuse
            // values such as 0.1. Other numbers must survive unchanged.
            if (json.is<double>()) return assign(static_cast<float>(json.as<double>()));
            return exact(Convert::toFloat);
        case Kind::Double: return json.is<double>() && assign(json.as<double>());
        case Kind::Text: return json.isText() && (type.assign(to, json), true);
        case Kind::Any: return assign(json);
        default: return false;
        }
    }

    bool list(const ASArray& json, void* to, const Type& type) const {
        if (type.kind != Kind::List) return complain("Unsupported list type for reflection: " + nameOf(type));
        const Type& elementType = *type.element;
        for (const Value& element : json) {
            elementType.fresh([&](void* fresh) {
                // The result is ignored on purpose: the element is appended either way, so later
                // ones keep their positions.
                value(element, fresh, elementType, {}); // what doesn't fit leaves an empty element
                type.append(to, fresh);
            });
        }
        return true;
    }

    bool map(const ASObject& json, void* to, const Type& type) const {
        for (const auto& [key, entry] : json) {
            type.element->fresh([&, &key = key, &entry = entry](void* fresh) {
                // The key goes along as the id, for records with a member "id". An entry that
                // doesn't fit is still put under its key, empty.
                value(entry, fresh, *type.element, key);
                type.put(to, key, fresh);
            });
        }
        return true;
    }

    bool record(const ASObject& json, void* to, const Type& type, std::string_view id) const {
        if (type.kind != Kind::Record) {
            Log::Error("Unsupported dictionary type for reflection: " + nameOf(type));
            return false;
        }
        const std::vector<Place> places = placesOf(type.record(), to);
        const auto find = [&](std::string_view name) -> const Place* {
            for (const Place& place : places) {
                const Member& member = *place.member;
                // Names must match exactly; members with a getter and private ones are passed
                // over, so a key that names one is reported as unknown.
                if (name == member.name && !member.get && !member.attribute(Attribute::Private)) return &place;
            }
            return nullptr;
        };
        // Tests the pointer, not the length: a default view means that no id was given. This runs
        // before the entries are read, so an "id" in the JSON itself replaces the one passed in.
        if (const Place* place = id.data() ? find("id") : nullptr) {
            const Type& idType = *place->member->type;
            if (idType.kind == Kind::Text)
                place->withValue(to, [&](void* member) { idType.assign(member, id); });
            else
                complain("Failed to reflect json id: " + std::string(id) + " to type " + nameOf(idType));
        }
        for (const auto& [key, entry] : json) {
            // Null is skipped before the name is looked up: the member keeps its value and nothing
            // is logged, even for an unknown key.
            if (entry.isNull()) continue;
            if (const Place* place = find(key))
                member(entry, to, *place);
            else
                complain("Failed to reflect json value: " + std::string(key) + " on type " + nameOf(type));
        }
        return true;
    }

    void member(const Value& json, void* record, const Place& place) const {
        const Type& type = *place.member->type;
        type.fresh([&](void* fresh) {
            // Read into a fresh value and moved only on success, so a misfit leaves the old one
            // intact. A list or map therefore replaces the member's contents instead of adding to
            // them.
            if (value(json, fresh, type, {})) place.withValue(record, [&](void* member) { type.move(member, fresh); });
        });
    }

    bool complain(const std::string& message) const {
        if (!silent_) Log::Error(message);
        // False in any case, so that callers can return the complaint directly as their result.
        return false;
    }

    bool silent_;
};

} // namespace

bool readExactly(const Value& json, void* to, const Type& type, bool silent, std::string_view id) {
    return ExactReader(silent).value(json, to, type, id);
}

} // namespace QuenCore::reflect
