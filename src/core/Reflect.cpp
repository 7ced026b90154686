#include "core/Reflect.h"

#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Log.h"
#include "core/Nesting.h"
#include "core/Strings.h"

#include <algorithm>
#include <mutex>

namespace QuenCore::reflect {

const Record& recordOf(const FPVec3*) {
    using Self = FPVec3;
    static constexpr Member members[] = {FIELD(x), FIELD(y), FIELD(z)};
    static constexpr Record record{"FPVec3", members};
    return record;
}

const Record& recordOf(const ColorRGBA*) {
    using Self = ColorRGBA;
    static constexpr Member members[] = {FIELD(r), FIELD(g), FIELD(b), FIELD(a)};
    static constexpr Record record{"ColorRGBA", members};
    return record;
}

namespace {

using Conversion = void (*)(const Value&, void*);

// By the kind of the source, none for every kind.
std::map<std::pair<std::optional<Value::Kind>, const Type*>, Conversion>& conversions() {
    static std::map<std::pair<std::optional<Value::Kind>, const Type*>, Conversion> conversions;
    return conversions;
}

Conversion conversion(const Value& value, const Type& type) {
    for (const std::optional<Value::Kind> kind : {std::optional(value.kind()), std::optional<Value::Kind>()})
        if (const auto found = conversions().find({kind, &type}); found != conversions().end()) return found->second;
    return nullptr;
}

// Gives the error on with one more step of the way to it.
[[noreturn]] void rethrowFrom(const char* parent, const std::string& step) {
    try {
        throw;
    } catch (const ReflectionException& error) {
        throw ReflectionException(parent, step + error.path, error.baseMessage);
    } catch (const Error& error) {
        throw ReflectionException(parent, step, error.text());
    } catch (const std::exception& error) {
        throw ReflectionException(parent, step, std::string("Error: ") + error.what());
    }
}

// Calls visit(member, record) for the members of a record and of its bases, without those private there. `record` is
// the part of the whole record that has the member.
template<class Visit>
void eachMember(const Record& type, void* record, const Visit& visit, bool isOwn = true) {
    for (const Member& member : type.members)
        if (isOwn || !member.attribute(Attribute::Private)) visit(member, record);
    if (type.base) eachMember(type.base(), record ? type.toBase(record) : nullptr, visit, false);
}

const Member* findIn(const Record& type, void*& record, std::string_view name, bool isOwn = true) {
    for (const Member& member : type.members)
        if ((isOwn || !member.attribute(Attribute::Private)) && Strings::equalIgnoringCase(member.name, name))
            return &member;
    if (!type.base) return nullptr;
    void* base = record ? type.toBase(record) : nullptr;
    const Member* member = findIn(type.base(), base, name, false);
    if (member) record = base;
    return member;
}

// Calls use(value) with the place of a member's value. What a property gets there is set afterwards.
void withValue(void* record, const Member& member, Fill use) {
    if (!member.get) return use(static_cast<char*>(record) + member.offset);
    member.type->local([&](void* value) {
        member.get(record, value);
        use(value);
        member.set(record, value);
    });
}

void convertPlain(const Value& value, void* to, const Type& type) {
    const auto assign = [to]<class T>(T number) { *static_cast<T*>(to) = number; };
    switch (type.kind) {
    case Kind::Bool: return assign(Convert::toBool(value));
    case Kind::Int32: return assign(Convert::toInt32(value));
    case Kind::Int64: return assign(Convert::toInt64(value));
    case Kind::Float: return assign(Convert::toFloat(value));
    case Kind::Double: return assign(Convert::toDouble(value));
    case Kind::Fixed: return assign(Fix64(Convert::toFloat(value)));
    case Kind::Any: return assign(value);
    case Kind::Enum:
        if (value.isText() && type.names) return type.assign(to, type.names().read(value.text()));
        if (value.is<std::int32_t>() || value.is<std::int64_t>()) return type.assign(to, Convert::toInt64(value));
        break;
    case Kind::Text:
        if (value.isText()) return type.assign(to, value);
        break;
    default: break;
    }
    throw ArgumentError(std::string(value.kindName()) + " doesn't fit here");
}

struct Affix {
    std::string_view text;
    bool isPostfix = true;
    // The key without the affix; null when it has none.
    std::optional<std::string_view> cut(std::string_view key) const {
        if (isPostfix ? !key.ends_with(text) : !key.starts_with(text)) return std::nullopt;
        return key.substr(isPostfix ? 0 : text.size(), key.size() - text.size());
    }
};

bool contains(std::string_view keys, std::string_view key) {
    const auto list = Strings::split(keys, ',');
    return std::ranges::find(list, key) != list.end();
}

class Filler {
public:
    Filler(const ASObject* substMap, bool rawType) : substMap_(substMap), rawType_(rawType) {}

    // `only`: the keys that count, joined by commas; null for all.
    void record(const ASObject& json, void* record, const Record& type, Affix affix = {}, const char* only = nullptr) {
        const Nesting level;
        eachMember(type, record, [&](const Member& member, void* owner) {
            if (const Attribute* flattened = member.attribute(Attribute::Flattened))
                within(type.name, member.name, [&] {
                    withValue(owner, member, [&](void* value) {
                        member.type->replace(value, [&](void* fresh) {
                            inRecord(fresh, *member.type, [&](void* to, const Record& toType) {
                                this->record(json, to, toType, {flattened->text, flattened->flag});
                            });
                        });
                    });
                });
        });
        eachMember(type, record, [&](const Member& member, void* owner) {
            if (const Attribute* keys = member.attribute(Attribute::Keys))
                within(type.name, member.name, [&] {
                    withValue(owner, member, [&](void* value) {
                        if (member.type->kind == Kind::Pointer) {
                            const Record* held = nullptr;
                            if (!member.type->target(value, held)) throw NullReferenceError("nothing to fill");
                        }
                        inRecord(value, *member.type, [&](void* to, const Record& toType) {
                            this->record(json, to, toType, {}, keys->text);
                        });
                    });
                });
        });

        std::vector<Collection> collections;
        eachMember(type, record, [&](const Member& member, void* owner) {
            if (const Attribute* prefix = member.attribute(Attribute::MultiKey)) {
                const bool isMap = member.type->kind == Kind::Map || member.type->kind == Kind::Object;
                collections.push_back(
                    {prefix->text, member, owner, isMap ? Value(ASObject::make()) : Value(ASArray::make())});
            }
        });

        for (const auto& [key, value] : json) {
            if (value.isNull() || (only && !contains(only, key))) continue;
            const std::optional<std::string_view> name = affix.cut(key);
            if (!name) continue;
            within(type.name, key, [&] {
                if (!collect(collections, key, value)) member(memberName(type, *name), value, record, type);
            });
        }
        for (const Collection& collection : collections)
            within(type.name, collection.prefix, [&] {
                withValue(collection.owner, collection.member,
                          [&](void* to) { assign(collection.values, to, collection.member); });
            });

        if (type.deserialised) type.deserialised(record);
    }

private:
    struct Collection {
        std::string_view prefix;
        const Member& member;
        void* owner;
        Value values;
    };

    template<class Use>
    static void within(const char* parent, std::string_view name, const Use& use) {
        try {
            use();
        } catch (...) {
            rethrowFrom(parent, '.' + std::string(name));
        }
    }

    static bool collect(const std::vector<Collection>& collections, std::string_view key, const Value& value) {
        for (const Collection& collection : collections) {
            if (!key.starts_with(collection.prefix)) continue;
            if (collection.values.isArray())
                collection.values.array()->push(value);
            else
                collection.values.object()->put(key.substr(collection.prefix.size()), value);
            return true;
        }
        return false;
    }

    std::string_view memberName(const Record& type, std::string_view name) const {
        eachMember(type, nullptr, [&](const Member& member, void*) {
            for (const Attribute& attribute : member.attributes)
                if (attribute.kind == Attribute::Key && attribute.text[0] != '#' && name == attribute.text)
                    name = member.name;
        });
        const Value* other = substMap_ ? substMap_->find(name) : nullptr;
        return other && other->isText() ? std::string_view(other->text()) : name;
    }

    void member(std::string_view name, const Value& value, void* record, const Record& type) {
        void* owner = record;
        const Member* member = findIn(type, owner, name);
        if (!member || (member->get && !member->set)) return;
        withValue(owner, *member, [&](void* to) {
            if (rawType_) return plain(value, to, *member->type);
            const Attribute* byKey = member->attribute(Attribute::FromArray);
            if (byKey && value.isArray()) return assign(keyed(*value.array(), byKey->text), to, *member);
            if (member->attribute(Attribute::FromKeys) && value.isObject())
                return assign(keysOf(*value.object()), to, *member);
            assign(value, to, *member);
        });
    }

    static Value keyed(const ASArray& array, std::string_view key) {
        ObjectRef result = ASObject::make();
        for (const Value& element : array) {
            const ObjectRef object = element.as<ObjectRef>();
            if (!object || !object->get(key).isText()) throw KeyNotFoundError("an element has no " + std::string(key));
            result->put(object->get(key).text(), element);
        }
        return result;
    }
    static Value keysOf(const ASObject& object) {
        ArrayRef keys = ASArray::make();
        for (const auto& [key, value] : object) keys->push(key);
        return keys;
    }

    void assign(const Value& value, void* to, const Member& member) {
        const Type& type = *member.type;
        const Attribute* dynamic = member.attribute(Attribute::DynamicType);
        if (value.isArray() && type.kind != Kind::Any) {
            if (const Conversion convert = conversion(value, type)) return convert(value, to);
            type.replace(to, [&](void* fresh) { array(value, fresh, type, dynamic); });
        } else if (dynamic && type.kind == Kind::Pointer) {
            if (!isKnown(value, *dynamic)) return;
            type.replace(to, [&](void* fresh) { named(value, fresh, type, *dynamic); });
        } else if (value.isObject()) {
            object(value, to, type);
        } else {
            plain(value, to, type);
        }
    }

    void plain(const Value& value, void* to, const Type& type) {
        if (const Conversion convert = conversion(value, type)) return convert(value, to);
        const Record* record = type.kind == Kind::Record ? &type.record() : nullptr;
        if (type.kind == Kind::Pointer) {
            type.replace(to, [&](void* fresh) {
                make(fresh, type);
                const Record* held = nullptr;
                void* target = type.target(fresh, held);
                plain(value, target, *type.element);
            });
        } else if (record && record->fromString && value.isText()) {
            type.replace(to, [&](void* fresh) {
                const Member* member = findIn(*record, fresh, record->fromString);
                withValue(fresh, *member, [&](void* text) { convertPlain(value, text, *member->type); });
            });
        } else {
            convertPlain(value, to, type);
        }
    }

    // An object for a member that may hold something already.
    void object(const Value& value, void* to, const Type& type) {
        if (const Conversion convert = conversion(value, type)) return convert(value, to);
        const ASObject& json = *value.object();
        switch (type.kind) {
        case Kind::Any: *static_cast<Value*>(to) = value; return;
        case Kind::Object: return entries(json, *static_cast<ObjectRef*>(to));
        case Kind::List:
        case Kind::Map:
            for (const auto& [key, value] : json)
                within(type.kind == Kind::Map ? "ASMap" : "List", key, [&, &key = key, &value = value] {
                    const auto fill = [&](void* fresh) { entry(key, value, fresh, *type.element); };
                    if (type.kind == Kind::Map && !value.isNull())
                        type.put(to, key, fill);
                    else if (value.isObject())
                        type.append(to, fill);
                });
            return;
        case Kind::Record:
        case Kind::Pointer:
            if (type.kind == Kind::Pointer && !type.element->record) {
                const Record* record = nullptr;
                if (!type.target(to, record)) make(to, type);
                return object(value, type.target(to, record), *type.element);
            }
            return inRecord(to, type, [&](void* record, const Record& recordType) { fill(json, record, recordType); });
        default: throw ArgumentError("an object doesn't fit here");
        }
    }

    static void entries(const ASObject& json, ObjectRef& to) {
        if (!to) to = ASObject::make();
        for (const auto& [key, value] : json) {
            if (value.isArray())
                to->put(key, ASArray::make(value.array()->values()));
            else if (!value.isNull())
                to->put(key, value);
        }
    }

    // The value of a map, or the element that a list gets for one key of an object.
    void entry(std::string_view key, const Value& value, void* fresh, const Type& type) {
        if (value.isArray()) return array(value, fresh, type, nullptr);
        if (!value.isObject()) return plain(value, fresh, type);
        element(value, fresh, type, nullptr);
        const Record* record = type.kind == Kind::Record ? &type.record() : nullptr;
        void* at = type.kind == Kind::Pointer ? type.target(fresh, record) : fresh;
        if (!record) return;
        eachMember(*record, at, [&](const Member& member, void* owner) {
            for (const Attribute& attribute : member.attributes) {
                if (attribute.kind != Attribute::Key || attribute.text[0] != '#') continue;
                const bool isId = std::string_view(attribute.text) == "#id";
                withValue(owner, member,
                          [&](void* to) { convertPlainOrObject(isId ? Value(key) : value, to, *member.type); });
            }
        });
    }
    static void convertPlainOrObject(const Value& value, void* to, const Type& type) {
        if (type.kind == Kind::Object)
            *static_cast<ObjectRef*>(to) = value.as<ObjectRef>();
        else
            convertPlain(value, to, type);
    }

    // The elements of a list that is new.
    void array(const Value& value, void* list, const Type& type, const Attribute* dynamic) {
        const Nesting level;
        const ASArray& json = *value.array();
        if (&type == &TypeOf<ColorRGBA>::info) {
            *static_cast<ColorRGBA*>(list) = ColorRGBA::parseObj(&json);
        } else if (&type == &TypeOf<FPVec3>::info) {
            *static_cast<FPVec3*>(list) = FPVec3::newFromFloatASArray(&json);
        } else if (type.kind == Kind::Array) {
            *static_cast<ArrayRef*>(list) = ASArray::make(json.values());
        } else if (type.kind == Kind::Any) {
            *static_cast<Value*>(list) = value;
        } else if (type.kind == Kind::Pointer) {
            make(list, type);
            const Record* record = nullptr;
            array(value, type.target(list, record), *type.element, dynamic);
        } else if (type.kind != Kind::List) {
            if (json.length() > 0) throw InvalidOperationError("an array doesn't fit here");
        } else {
            for (std::int32_t i = 0; i < json.length(); i++) {
                try {
                    const Value& at = json.get(i);
                    if (!dynamic || isKnown(at, *dynamic))
                        type.append(list, [&](void* fresh) { element(at, fresh, *type.element, dynamic); });
                } catch (...) {
                    rethrowFrom("List", '[' + std::to_string(i) + ']');
                }
            }
        }
    }

    void element(const Value& value, void* fresh, const Type& type, const Attribute* dynamic) {
        if (dynamic) return named(value, fresh, type, *dynamic);
        if (value.isArray()) return array(value, fresh, type, nullptr);
        if (!value.isObject()) {
            if (value.isNull()) throw NullReferenceError("null in a typed list");
            if (type.kind != Kind::Pointer) return convertPlain(value, fresh, type);
            return plain(value, fresh, type);
        }
        if (type.kind == Kind::Record || (type.kind == Kind::Pointer && type.element->record))
            inRecord(fresh, type, [&](void* to, const Record& record) { fill(*value.object(), to, record); });
        else
            object(value, fresh, type);
    }

    void fill(const ASObject& json, void* to, const Record& type) {
        if (type.readsItself)
            type.readsItself(to, json);
        else
            record(json, to, type);
    }

    // Calls use(record, its type) with the record, or the one pointed to, which is made when there is none yet.
    template<class Use>
    static void inRecord(void* value, const Type& type, const Use& use) {
        if (type.kind == Kind::Record) return use(value, type.record());
        if (type.kind != Kind::Pointer || !type.element->record) throw InvalidOperationError("no record to fill");
        const Record* record = nullptr;
        void* target = type.target(value, record);
        if (!target) {
            make(value, type);
            target = type.target(value, record);
        }
        use(target, *record);
    }
    static void make(void* pointer, const Type& type) {
        if (!type.make(pointer)) throw InvalidOperationError("an abstract class can't be made");
    }

    static std::string_view nameIn(const Value& value, const Attribute& dynamic) {
        const Value& name = value.isObject() ? value.object()->get(dynamic.text) : value;
        return name.isText() ? std::string_view(name.text()) : std::string_view();
    }
    static bool isKnown(const Value& value, const Attribute& dynamic) {
        const std::string_view name = nameIn(value, dynamic);
        if (dynamic.makeNamed(name, nullptr)) return true;
        const std::string message = "No dynamic type registered for base type " + std::string(dynamic.base().name) +
                                    " with name " + std::string(name);
        if (!dynamic.flag) throw KeyNotFoundError(message);
        Log::Warn(message);
        return false;
    }
    void named(const Value& value, void* pointer, const Type& type, const Attribute& dynamic) {
        dynamic.makeNamed(nameIn(value, dynamic), pointer);
        if (value.isObject())
            inRecord(pointer, type, [&](void* to, const Record& record) { this->record(*value.object(), to, record); });
    }

    const ASObject* substMap_;
    bool rawType_;
};

std::recursive_mutex& reflectLock() {
    static std::recursive_mutex lock;
    return lock;
}

} // namespace

void setConversion(std::optional<Value::Kind> source, const Type& destination, Conversion convert) {
    conversions()[{source, &destination}] = convert;
}

void fill(const ASObject& json, void* record, const Record& type, const ASObject* substMap, bool rawType) {
    const std::lock_guard lock(reflectLock());
    Filler(substMap, rawType).record(json, record, type);
}

void write(const Record& type, const void* record, JsonWriter& writer) {
    writer.beginObject();
    eachMember(type, const_cast<void*>(record), [&](const Member& member, void* owner) {
        if (member.attribute(Attribute::Private) || !member.type->write) return;
        writer.key(member.name);
        if (!member.get) return member.type->write(static_cast<char*>(owner) + member.offset, writer);
        member.type->local([&](void* value) {
            member.get(owner, value);
            member.type->write(value, writer);
        });
    });
    writer.endObject();
}

Value read(const Type& type, const void* value) { return type.read ? type.read(value) : Value(); }

Value read(const Record& type, const void* record, std::string_view name) {
    void* owner = const_cast<void*>(record);
    const Member* member = findIn(type, owner, name);
    if (!member) return {};
    if (!member->get) return read(*member->type, static_cast<char*>(owner) + member->offset);
    Value result;
    member->type->local([&](void* value) {
        member->get(owner, value);
        result = read(*member->type, value);
    });
    return result;
}

} // namespace QuenCore::reflect
