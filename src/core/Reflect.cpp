/*
 * Fills records, lists, maps and single values from dynamic JSON values, led by the Type and
 * Record tables. fill() and assign() take one recursive lock and run a Filler: record() matches
 * keys to members, and value() goes by the shape of the JSON to array(), object() or anything(),
 * which call one another for what is nested and end in plain(). What a JSON array gives is built
 * apart and moved in when complete; records and maps are changed in place, so a failure can leave
 * them partly filled. Errors gain a step of their path at each level on the way out.
 */
#include "core/Reflect.h"

#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/KeyWatch.h"
#include "core/Log.h"
#include "core/Nesting.h"
#include "core/RecordIndex.h"
#include "core/Strings.h"

#include <algorithm>
#include <mutex>
#include <unordered_map>

namespace QuenCore::reflect {

// The pointer only picks the overload and is never read, so makeType can pass null.
const Record& recordOf(const FPVec3*) {
    using Self = FPVec3;
    // FIELD takes its offsets from Self. Both tables are static because Record keeps just a span
    // over the members, and callers keep references to the Record.
    static constexpr Member members[] = {FIELD(x), FIELD(y), FIELD(z)};
    static constexpr Record record{"FPVec3", members};
    return record;
}

const Record& recordOf(const Vec2*) {
    using Self = Vec2;
    static constexpr Member members[] = {FIELD(x), FIELD(y)};
    static constexpr Record record{"Vec2", members};
    return record;
}

const Record& recordOf(const Vec3*) {
    using Self = Vec3;
    static constexpr Member members[] = {FIELD(x), FIELD(y), FIELD(z)};
    static constexpr Record record{"Vec3", members};
    return record;
}

// Serves colours given as an object; an array goes through ColorRGBA::parseObj in Filler::array().
// A text fails, since this record names no fromString member.
const Record& recordOf(const ColorRGBA*) {
    using Self = ColorRGBA;
    static constexpr Member members[] = {FIELD(r), FIELD(g), FIELD(b), FIELD(a)};
    static constexpr Record record{"ColorRGBA", members};
    return record;
}

namespace {

using Conversion = void (*)(const Value&, void*);

// The ways to make one destination type: one for each kind of JSON value, and ofAll for the kinds
// that have none of their own.
struct Conversions {
    std::map<Value::Kind, Conversion> byKind;
    Conversion ofAll = nullptr;
};
// Keyed by the address of TypeOf<T>::info, of which there is one per type. Being local to the
// function, the map exists as soon as the first conversion is registered, even during static
// initialisation.
std::unordered_map<const Type*, Conversions>& conversions() {
    static std::unordered_map<const Type*, Conversions> conversions;
    return conversions;
}

// Null means that the caller goes on by type.kind. Where only a conversion from objects is
// registered and a text comes, neither byKind nor ofAll has an answer, and plain() raises the
// error.
Conversion conversion(const Value& value, const Type& type) {
    if (type.kind != Kind::Other) return nullptr;
    const auto found = conversions().find(&type);
    if (found == conversions().end()) return nullptr;
    const auto ofKind = found->second.byKind.find(value.kind());
    return ofKind == found->second.byKind.end() ? found->second.ofAll : ofKind->second;
}

// Gives the error on with one more step of the way to it.
[[noreturn]] void rethrowFrom(const char* parent, const std::string& step) {
    // Must be called from within a catch block, since the bare throw needs a current exception.
    // ReflectionException is caught ahead of its base Error, or the path gathered so far would be
    // lost.
    try {
        throw;
    } catch (const ReflectionException& error) {
        // The new step goes in front and the first message stays. A failure at hp in the fourth
        // level grows from ".hp" to "[3].hp" to ".levels[3].hp", and the parent named at the end
        // is the outermost one.
        throw ReflectionException(parent, step + error.path, error.baseMessage);
    } catch (const Error& error) {
        throw ReflectionException(parent, step, error.text());
    } catch (const std::exception& error) {
        throw ReflectionException(parent, step, std::string("Error: ") + error.what());
    }
}

template<class Use>
void within(const char* parent, std::string_view name, const Use& use) {
    try {
        use();
    } catch (...) {
        rethrowFrom(parent, '.' + std::string(name));
    }
}

// A value that is no JSON object or array, or one that is taken as it is.
void plain(const Value& value, void* to, const Type& type) {
    // T comes from the argument, so each case must hand over exactly the C++ type that its Kind
    // stands for; a wider one would write past the member.
    const auto assign = [to]<class T>(T given) { *static_cast<T*>(to) = std::move(given); };
    switch (type.kind) {
    case Kind::Bool: return assign(Convert::toBool(value));
    case Kind::Int32: return assign(Convert::toInt32(value));
    case Kind::Int64: return assign(Convert::toInt64(value));
    case Kind::Float: return assign(Convert::toFloat(value));
    case Kind::Double: return assign(Convert::toDouble(value));
    // A Fix64 is kept exactly. Everything else passes through float, so the whole number 16777217
    // arrives as 16777216.
    case Kind::Fixed: return assign(value.is<Fix64>() ? value.as<Fix64>() : Fix64(Convert::toFloat(value)));
    case Kind::Any: return assign(value);
    case Kind::Object: return assign(value.as<ObjectRef>());
    case Kind::Array: return assign(value.as<ArrayRef>());
    case Kind::Enum:
        if (value.isText()) return type.assign(to, type.names().read(value.text()));
        // Widened first, because type.assign of an enumeration reads the number back as int64_t.
        if (value.is<std::int32_t>() || value.is<std::int64_t>()) return type.assign(to, Convert::toInt64(value));
        break;
    case Kind::Text:
        if (value.isText()) return type.assign(to, value);
        break;
    default: break;
    }
    // Reached by texts and enumerations given the wrong kind of value, and by lists, maps,
    // pointers, records and unconverted types, which have no case above.
    throw ArgumentError(std::string(value.kindName()) + " doesn't fit here");
}

// Which keys of an object a record is filled from, and under which names: those of its parent where it shares the
// parent's object.
struct Selection {
    // Null when the parent has an object of its own. Otherwise it points to the Selection on the
    // stack of the enclosing fromSameObject(), which outlives this one.
    const Selection* parent;
    const Attribute& attribute; // Keys or Flattened

    // Nothing for a key that doesn't count.
    std::optional<std::string_view> nameOf(std::string_view key) const {
        // The parent translates first, and a key that it refuses is refused here too. With the
        // prefix "hp_" outside and the postfix "_max" inside, "hp_base_max" becomes "base_max" and
        // then "base".
        if (parent) {
            const auto name = parent->nameOf(key);
            if (!name) return name;
            key = *name;
        }
        const std::string_view text = attribute.text;
        if (attribute.kind == Attribute::Keys) {
            const auto keys = Strings::split(text, ',');
            // Compared in exact case. The key itself is returned, not the entry found, as the
            // split list ends with this call.
            return std::ranges::find(keys, key) == keys.end() ? std::nullopt : std::optional(key);
        }
        const bool isPostfix = attribute.flag;
        if (isPostfix ? !key.ends_with(text) : !key.starts_with(text)) return std::nullopt;
        // Cuts the affix off at its end of the key. A key that equals the affix passes as an empty
        // name.
        return key.substr(isPostfix ? 0 : text.size(), key.size() - text.size());
    }
};

// The keys that start with a prefix, gathered for one member.
struct Collection {
    std::string_view prefix;
    const Place& place;
    Value values;

    // Looks through pointers to what they hold, since that decides whether the rest of each key is
    // kept (object) or dropped (array).
    static Value empty(const Type& type) {
        if (type.kind == Kind::Pointer) return empty(*type.element);
        const bool isMap = type.kind == Kind::Map || type.kind == Kind::Object;
        return isMap ? Value(ASObject::make()) : Value(ASArray::make());
    }
    // Const, yet it adds to the container that `values` shares. With the prefix "item_", the key
    // "item_a" becomes the entry "a" of a map, while a list gets the value alone.
    bool take(std::string_view key, const Value& value) const {
        if (!key.starts_with(prefix)) return false;
        if (values.isArray())
            values.array()->push(value);
        else
            values.object()->put(key.substr(prefix.size()), value);
        return true;
    }
};

// Turns [{"id": "a", "hp": 5}] with the key "id" into {"a": {"id": "a", "hp": 5}}; the element
// stays whole. A single element without a text under that key fails the whole array.
Value keyed(const ASArray& array, std::string_view key) {
    ObjectRef result = ASObject::make();
    for (const Value& element : array) {
        const ObjectRef object = element.as<ObjectRef>();
        if (!object || !object->get(key).isText()) throw KeyNotFoundError("an element has no " + std::string(key));
        result->put(object->get(key).text(), element);
    }
    return result;
}

// Values are not looked at, so a key whose value is null counts too.
Value keysOf(const ASObject& object) {
    ArrayRef keys = ASArray::make();
    for (const auto& [key, value] : object) keys->push(key);
    return keys;
}

// The class that a DynamicType member or element asks for by name; nothing when it is to be passed over.
std::optional<std::string_view> classNamed(const Value& value, const Attribute& dynamic) {
    const Value& named = value.isObject() ? value.object()->get(dynamic.text) : value;
    // A missing name, or one that is no text, is looked up as an empty one and so takes the same
    // way as an unknown name.
    const std::string_view name = named.isText() ? named.text() : std::string_view();
    // With a null pointer, makeNamed only tells whether the name is registered and makes nothing.
    if (dynamic.makeNamed(name, nullptr)) return name;
    const std::string message = "No dynamic type registered for base type " + std::string(dynamic.base().name) +
                                " with name " + std::string(name);
    if (!dynamic.flag) throw KeyNotFoundError(message);
    Log::Warn(message);
    return std::nullopt;
}

// One run of filling. Both settings hold for nested records as well, except below a record that
// reads itself, which is given only its JSON.
class Filler {
public:
    Filler(const ASObject* substMap, bool rawType) : substMap_(substMap), rawType_(rawType) {}

    // Without a selection, from all keys.
    void record(const ASObject& json, void* record, const Record& type, const Selection* selection = nullptr) {
        const Nesting level;
        RecordIndex& index = RecordIndex::of(type, record);
        // With a selection, the same object has been reported already for the record that encloses
        // this one.
        if (!selection) KeyWatch::record(json, type.name);
        // Records that share this object come before the members of this one, so their
        // deserialised() runs while the parent is still unfilled. One key may serve both such a
        // record and a member here.
        for (const Place& place : index.flattened)
            fromSameObject(json, record, type, place, Attribute::Flattened, selection);
        for (const Place& place : index.byKeys) fromSameObject(json, record, type, place, Attribute::Keys, selection);

        std::vector<Collection> collections;
        for (const Place& place : index.multiKeys)
            collections.push_back(
                {place.member->attribute(Attribute::MultiKey)->text, place, Collection::empty(*place.member->type)});

        for (const auto& [key, value] : json) {
            if (value.isNull()) continue;
            const std::optional<std::string_view> name = selection ? selection->nameOf(key) : key;
            if (!name) continue;
            try {
                // Prefixes are tried on the key as written, not on the name that a selection makes
                // of it. The first collection that matches takes the value, and then no member is
                // looked up.
                const bool collected =
                    std::ranges::any_of(collections, [&](const Collection& c) { return c.take(key, value); });
                const Place* place = collected ? nullptr : placeOf(*name, index);
                if (collected || place) KeyWatch::key(json, key);
                if (place) member(value, record, *place);
            } catch (...) {
                // The path shows the key as the JSON spells it, which may differ from the member's
                // name.
                rethrowFrom(type.name, '.' + std::string(key));
            }
        }
        // Waits until all keys are seen, as a list is replaced as a whole. It runs without
        // matching keys too: a list then becomes empty, while a map keeps its entries.
        for (const Collection& collection : collections)
            within(type.name, collection.prefix, [&] {
                const Member& member = *collection.place.member;
                collection.place.withValue(record, [&](void* to) {
                    value(collection.values, to, *member.type, member.attribute(Attribute::DynamicType));
                });
            });

        // Not reached when a member failed, so the hook can count on a complete pass over the
        // keys.
        if (type.deserialised) type.deserialised(record);
    }

    // Chooses by the shape of the JSON first and by the type later. Only a pointer to a record
    // uses `dynamic` here; for a list of them, it is passed on to each element.
    void value(const Value& value, void* to, const Type& type, const Attribute* dynamic = nullptr) {
        if (dynamic && type.kind == Kind::Pointer && type.element->record) {
            // A name that is passed over leaves the pointer as it was.
            if (const auto name = classNamed(value, *dynamic)) named(value, *name, to, type, *dynamic);
        } else if (value.isArray()) {
            // Writes straight into `to`, without the detour over a fresh value.
            if (const Conversion convert = conversion(value, type)) return convert(value, to);
            replace(to, type, [&](void* fresh) { array(value, fresh, type, dynamic); });
        } else if (value.isObject()) {
            object(value, to, type);
        } else {
            anything(value, to, type);
        }
    }

private:
    // A substitution goes from member name to member name, so a key is first turned into the name
    // of its member. If hp has the key "health" and substMap holds {"hp": "maxHp"}, "health" fills
    // maxHp. A name without a substitute stays as it is.
    const Place* placeOf(std::string_view name, RecordIndex& index) const {
        if (!substMap_) return index.find(name);
        if (const Place* place = index.byKey(name)) name = place->member->name;
        const Value& other = substMap_->get(name);
        return index.byName(other.isText() ? other.text() : name);
    }

    // A member that is a record filled from the keys of the object that its parent is filled from.
    void fromSameObject(const ASObject& json, void* parent, const Record& parentType, const Place& place,
                        Attribute::Kind kind, const Selection* selection) {
        const Type& type = *place.member->type;
        // Lives until record() below returns; selections of records nested further down point to
        // it.
        const Selection own{selection, *place.member->attribute(kind)};
        const auto fill = [&](void* value) {
            const Target target = targetOf(value, type);
            record(json, target.at, *target.record, &own);
        };
        within(parentType.name, place.member->name, [&] {
            place.withValue(parent, [&](void* value) {
                // A flattened record is made anew each time, so its former content goes even if no
                // key matches. One with Keys is filled in place, and an empty pointer is an error
                // there instead of being given a new record.
                if (kind == Attribute::Flattened) return replace(value, type, fill);
                const Record* held = nullptr;
                if (type.kind == Kind::Pointer && !type.target(value, held))
                    throw NullReferenceError("nothing to fill");
                fill(value);
            });
        });
    }

    void member(const Value& value, void* record, const Place& place) {
        const Member& member = *place.member;
        // A property without a setter is passed over silently.
        if (member.get && !member.set) return;
        place.withValue(record, [&](void* to) {
            // Raw assignment skips the reshaping by FromArray and FromKeys, the choice of dynamic
            // types and all nested filling.
            if (rawType_) return anything(value, to, *member.type);
            const Attribute* byKey = value.isArray() ? member.attribute(Attribute::FromArray) : nullptr;
            if (byKey) return this->value(keyed(*value.array(), byKey->text), to, *member.type);
            if (value.isObject() && member.attribute(Attribute::FromKeys))
                return this->value(keysOf(*value.object()), to, *member.type);
            this->value(value, to, *member.type, member.attribute(Attribute::DynamicType));
        });
    }

    void named(const Value& value, std::string_view name, void* to, const Type& type, const Attribute& dynamic) {
        // A bare name gives a new object each time, even if the pointer already holds one of that
        // class.
        if (!value.isObject()) return replace(to, type, [&](void* fresh) { dynamic.makeNamed(name, fresh); });
        // Keeps the object held when it is of the named class already, so members without a key
        // keep their values. Otherwise a new one takes its place before the filling starts, and
        // stays there if that fails.
        dynamic.makeNamed(name, to);
        object(value, to, type);
    }

    // Neither a JSON object nor an array, or to be assigned as it is.
    void anything(const Value& value, void* to, const Type& type) {
        if (const Conversion convert = conversion(value, type)) return convert(value, to);
        if (type.kind == Kind::Pointer) {
            // Makes a new thing to point to instead of writing into the old one, which others may
            // share. A 5 for an empty optional<int32_t> goes into a fresh optional, where
            // targetOf() makes the number that plain() sets.
            replace(to, type, [&](void* fresh) { anything(value, targetOf(fresh, type).at, *type.element); });
        } else if (type.kind == Kind::Record && type.record().fromString && value.isText()) {
            const Record& record = type.record();
            // The other members get their defaults, and deserialised() is not called on this way.
            replace(to, type, [&](void* fresh) {
                // The result is used unchecked, so fromString must name a member that the index
                // knows.
                const Place& text = *RecordIndex::of(record, fresh).byName(record.fromString);
                text.withValue(fresh, [&](void* member) { plain(value, member, *text.member->type); });
            });
        } else {
            plain(value, to, type);
        }
    }

    // `to` may hold something already.
    void object(const Value& value, void* to, const Type& type) {
        if (const Conversion convert = conversion(value, type)) return convert(value, to);
        const ASObject& json = *value.object();
        switch (type.kind) {
        case Kind::Any: *static_cast<Value*>(to) = value; return;
        case Kind::Object: return entries(json, *static_cast<ObjectRef*>(to));
        case Kind::Array: return entries(json, *static_cast<ArrayRef*>(to));
        case Kind::List:
        case Kind::Map: return entries(json, to, type);
        case Kind::Record:
        case Kind::Pointer: {
            // A pointer's existing target is filled in place, so all who share it see the change.
            // The record is that of its run-time class, so members of a derived class are found
            // too.
            const Target target = targetOf(to, type);
            // A pointer to something else, such as an optional map: go on with what it holds.
            if (!target.record) return object(value, target.at, *type.element);
            if (target.record->readsItself) {
                KeyWatch::record(json, target.record->name, true);
                // Takes over entirely: neither the key matching of record() nor its call of
                // deserialised() happens here.
                return target.record->readsItself(target.at, json);
            }
            return record(json, target.at, *target.record);
        }
        default: throw ArgumentError("an object doesn't fit here");
        }
    }

    // What lies in an object or array stays shared, but for arrays right inside it.
    static Value sharedOrCopied(const Value& value) {
        return value.isArray() ? Value(ASArray::make(value.array()->values())) : value;
    }
    static void entries(const ASObject& json, ObjectRef& to) {
        if (!to) to = ASObject::make();
        for (const auto& [key, value] : json)
            if (!value.isNull()) to->put(key, sharedOrCopied(value));
    }
    // Adds to the array that is there. The keys are dropped and single values passed over: {"a":
    // {}, "b": 5} adds one element.
    static void entries(const ASObject& json, ArrayRef& to) {
        if (!to) to = ASArray::make();
        for (const auto& [key, value] : json)
            if (value.isObject() || value.isArray()) to->push(sharedOrCopied(value));
    }

    // A map gets an entry for each key, a list an element for each object.
    void entries(const ASObject& json, void* to, const Type& type) {
        const bool isMap = type.kind == Kind::Map;
        for (const auto& [key, value] : json) {
            if (isMap ? value.isNull() : !value.isObject()) continue;
            within(isMap ? "ASMap" : "List", key, [&, &key = key, &value = value] {
                // Built from defaults and put in when complete, so an entry is replaced, not
                // merged: {"a": {"hp": 5}} sets mp of an existing "a" back to its default. After a
                // failure, the entries before it stay.
                type.element->fresh([&](void* fresh) {
                    entry(key, value, fresh, *type.element);
                    isMap ? type.put(to, key, fresh) : type.append(to, fresh);
                });
            });
        }
    }

    void entry(std::string_view key, const Value& value, void* fresh, const Type& type) {
        // Comes first, so that the id and origin set below win over what the object itself says
        // for those members.
        this->value(value, fresh, type);
        const bool isRecord = type.kind == Kind::Record || (type.kind == Kind::Pointer && type.element->record);
        if (!isRecord || !value.isObject()) return;
        const Target target = targetOf(fresh, type);
        const RecordIndex& index = RecordIndex::of(*target.record, target.at);
        const auto set = [&](const Place* place, const Value& given) {
            // A null place means that the record has no such member.
            if (place) place->withValue(target.at, [&](void* to) { anything(given, to, *place->member->type); });
        };
        set(index.id, key);
        set(index.origin, value);
    }

    // The elements of a list that is new.
    void array(const Value& value, void* list, const Type& type, const Attribute* dynamic) {
        const Nesting level;
        const ASArray& json = *value.array();
        // These four are records by kind, so they must be picked out by the address of their table
        // before the tests of kind; otherwise an array with elements would be refused below.
        if (&type == &TypeOf<ColorRGBA>::info) {
            *static_cast<ColorRGBA*>(list) = ColorRGBA::parseObj(&json);
        } else if (&type == &TypeOf<FPVec3>::info) {
            *static_cast<FPVec3*>(list) = FPVec3::newFromFloatASArray(&json);
        } else if (&type == &TypeOf<Vec3>::info) {
            *static_cast<Vec3*>(list) = Vec3::newFromFloatASArray(&json);
        } else if (&type == &TypeOf<Vec2>::info) {
            *static_cast<Vec2*>(list) = {Convert::toFloat(json.get(0)), Convert::toFloat(json.get(1))};
        } else if (type.kind == Kind::Array) {
            *static_cast<ArrayRef*>(list) = ASArray::make(json.values());
        } else if (type.kind == Kind::Any) {
            *static_cast<Value*>(list) = value;
        } else if (type.kind == Kind::Pointer) {
            array(value, targetOf(list, type).at, *type.element, dynamic);
        } else if (type.kind == Kind::List) {
            if (type.reserve) type.reserve(list, json.length());
            for (std::int32_t i = 0; i < json.length(); i++) {
                try {
                    element(json.get(i), list, type, dynamic);
                } catch (...) {
                    rethrowFrom("List", '[' + std::to_string(i) + ']');
                }
            }
        } else if (json.length() > 0) {
            // Only an array with elements is refused. An empty one leaves the fresh value as made,
            // which then replaces the old: [] empties a map and sets a number to zero.
            throw InvalidOperationError("an array doesn't fit here");
        } else if (type.kind == Kind::Object) {
            *static_cast<ObjectRef*>(list) = ASObject::make(); // some servers write empty objects so
        }
    }

    void element(const Value& value, void* list, const Type& listType, const Attribute* dynamic) {
        // With `dynamic`, a null goes to classNamed() instead, which passes it over or fails as
        // for an unknown name.
        if (!dynamic && value.isNull()) throw NullReferenceError("null in a typed list");
        const auto name = dynamic ? classNamed(value, *dynamic) : std::nullopt;
        // The list ends up shorter than the array, while the index in later errors still counts
        // the JSON elements.
        if (dynamic && !name) return;
        listType.element->fresh([&](void* fresh) {
            const Type& type = *listType.element;
            dynamic ? named(value, *name, fresh, type, *dynamic) : this->value(value, fresh, type);
            listType.append(list, fresh);
        });
    }

    // What a value becomes only when it has been filled without a failure.
    template<class Fill>
    static void replace(void* value, const Type& type, const Fill& fill) {
        // If fill throws, the move is never reached and the old value stays.
        type.fresh([&](void* fresh) {
            fill(fresh);
            type.move(value, fresh);
        });
    }

    struct Target {
        void* at;
        const Record* record; // null for what is no record
    };
    // The value itself or what it points to, which is made when there is none yet.
    static Target targetOf(void* value, const Type& type) {
        if (type.kind == Kind::Record) return {value, &type.record()};
        if (type.kind != Kind::Pointer) throw InvalidOperationError("no record to fill");
        const Record* record = nullptr;
        // Gives the start of the most derived object together with its run-time record; the two
        // belong together, as member offsets count from there.
        void* at = type.target(value, record);
        if (!at) {
            if (!type.make(value)) throw InvalidOperationError("an abstract class can't be made");
            // Asked again because make() only tells whether it succeeded; address and record come
            // from here.
            at = type.target(value, record);
        }
        return {at, record};
    }

    const ASObject* substMap_;
    bool rawType_;
};

// Recursive, since conversions, deserialised() and reflectJson members run while it is held and
// may start another filling on the same thread.
std::recursive_mutex& reflectLock() {
    static std::recursive_mutex lock;
    return lock;
}

} // namespace

// A second call for the same pair replaces the first. No lock is taken, so this must be over
// before any thread starts filling.
void setConversion(std::optional<Value::Kind> source, const Type& destination, Conversion convert) {
    if (source)
        conversions()[&destination].byKind[*source] = convert;
    else
        conversions()[&destination].ofAll = convert;
}

void fill(const ASObject& json, void* record, const Record& type, const ASObject* substMap, bool rawType) {
    const std::lock_guard lock(reflectLock());
    // Doesn't ask for readsItself on the outermost record, so a reflectJson member can have its
    // own record filled in the ordinary way without calling itself forever.
    Filler(substMap, rawType).record(json, record, type);
}

void assign(const Value& value, void* to, const Type& type) {
    const std::lock_guard lock(reflectLock());
    // Goes to value() directly, so a null is not skipped as record() does, and no member
    // attributes apply.
    Filler(nullptr, false).value(value, to, type);
}

} // namespace QuenCore::reflect
