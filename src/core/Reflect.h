// Records that fill themselves from JSON: every record type has one table of its members.
//
//   struct ResourceDef {
//       std::string id, name;
//       std::vector<std::shared_ptr<Action>> steps;
//       REFLECTED(ResourceDef);                                         // from Reflected.h, in the header
//   };
//   DESCRIBE(ResourceDef, FIELD(id, Key("#id")), FIELD(name),           // in the .cpp
//            FIELD(steps, Key("sequence"), DynamicType<Action>("action", true)));
//
//   Json::reflectJson(*object, def);
//   Json::getMemberValue(def, "steps.0.name");
//
// Keys match members in any case. Keys without a member are ignored, members without a key keep their value, null
// changes nothing. Records and maps are filled in place; lists are replaced by a JSON array and get one more element
// for each record of a JSON object. What doesn't fit raises a ReflectionException that says where.
//
// Members may be numbers, texts, enumerations (EnumTable.h), Fix64, vectors, ColorRGBA, dynamic values, other records,
// lists and text-keyed maps of all these, and pointers and optionals to them. For other types see
// RegisterCustomTypeReflection.
#pragma once

#include "core/ASMap.h"
#include "core/ASObject.h"
#include "core/ASVector.h"
#include "core/ColorRGBA.h"
#include "core/EnumTable.h"
#include "core/FPVec3.h"
#include "core/FunctionRef.h"
#include "core/Reflected.h"
#include "core/TypeTable.h"
#include "core/Vec2.h"
#include "core/Vec3.h"

#include <array>
#include <cstddef>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <unordered_map>
#include <unordered_set>

namespace QuenCore {

// Raised through all levels of a record: ".levels[3].hp" is the place below the record that was to be filled.
class ReflectionException : public Error {
public:
    ReflectionException(const std::string& parent, std::string path, std::string baseMessage)
        : Error("Exception reflecting " + parent + path + " -> " + baseMessage), path(std::move(path)),
          baseMessage(std::move(baseMessage)) {}
    const char* className() const noexcept override { return "ReflectionException"; }

    std::string path;
    std::string baseMessage; // the class name and message of the error that started it
};

namespace reflect {

struct Record;

enum class Kind : std::uint8_t {
    Bool,
    Int32,
    Int64,
    Float,
    Double,
    Fixed,
    Text,
    Enum, // plain values
    Any,
    Object,
    Array, // dynamic values
    List,
    Map,
    Pointer,
    Record,
    Other // filled by a conversion only
};

using Use = FunctionRef<void(void* value)>;

// What can be done with a member type: one table per type, made by the compiler.
struct Type {
    Kind kind = Kind::Other;
    const Type* element = nullptr;       // of lists, maps and pointers
    const Record& (*record)() = nullptr; // a function, as records may hold themselves
    const EnumTable& (*names)() = nullptr;
    void (*fresh)(Use) = nullptr; // makes a value for the length of the call
    void (*move)(void* to, void* from) = nullptr;
    void (*assign)(void* value, const Value& plain) = nullptr; // texts and enumerations
    void (*reserve)(void* list, std::int32_t count) = nullptr;
    void (*append)(void* list, void* element) = nullptr; // is moved, as below
    void (*put)(void* map, std::string_view key, void* element) = nullptr;
    bool (*make)(void* pointer) = nullptr; // a new thing to point to; false when there can't be one
    void* (*target)(void* pointer, const Record*& record) = nullptr; // of that thing's own class; null for none
    // Lists give no keys. What can't be changed in its place is given as a copy.
    void (*each)(void* container, FunctionRef<void(std::string_view key, void* element)>) = nullptr;
    Value (*read)(const void* value) = nullptr; // of types that the tables alone can't read
    const std::type_info* id = nullptr;
    std::size_t size = 0, alignment = 1;
};

// Says more about one member.
struct Attribute {
    enum Kind : std::uint8_t { None, Key, Keys, MultiKey, Flattened, FromArray, FromKeys, DynamicType, Private };
    Kind kind = None;
    const char* text = "";
    bool flag = false;
    // DynamicType only. makeNamed tells whether the class is known, and lets `pointer`, if given, hold one of it.
    const Record& (*base)() = nullptr;
    bool (*makeNamed)(std::string_view name, void* pointer) = nullptr;
    const Type* pointer = nullptr;
};

// Filled by this key too, in exactly this case. "#id" gets the key of the whole record where it stands in a map or
// list, "#orig" the JSON object it was read from.
constexpr Attribute Key(const char* key) { return {Attribute::Key, key}; }
// A record filled from these keys (joined by commas) of the object that holds it.
constexpr Attribute Keys(const char* keys) { return {Attribute::Keys, keys}; }
// Collects the values of all keys that start so: a map keeps the rest of the key, a list the values alone.
constexpr Attribute MultiKey(const char* prefix) { return {Attribute::MultiKey, prefix}; }
// A record filled from the keys of the object that holds it; with an affix, from those that have it.
constexpr Attribute Flattened(const char* affix = "", bool isPostfix = true) {
    return {Attribute::Flattened, affix, isPostfix};
}
// An array of records given for a map: the key of each is its value of `key`.
constexpr Attribute FromArray(const char* key) { return {Attribute::FromArray, key}; }
// An object given for a list of texts: its keys.
constexpr Attribute FromKeys() { return {Attribute::FromKeys}; }
// Seen neither in written JSON nor through a derived class.
constexpr Attribute Private() { return {Attribute::Private}; }

struct Member {
    const char* name;
    std::size_t offset;
    const Type* type;
    std::array<Attribute, 3> attributes{};
    void (*get)(const void* record, void* value) = nullptr; // properties only
    void (*set)(void* record, void* value) = nullptr;       // null when it can't be set

    const Attribute* attribute(Attribute::Kind kind) const {
        for (const Attribute& attribute : attributes)
            if (attribute.kind == kind) return &attribute;
        return nullptr;
    }
};

struct Record {
    const char* name; // without namespace
    std::span<const Member> members;
    const char* fromString = nullptr; // the member that a text given for the whole record goes to
    const Record& (*base)() = nullptr;
    void* (*toBase)(void*) = nullptr;
    void (*deserialised)(void*) = nullptr; // called when a record has been filled
    void (*readsItself)(void*, const ASObject&) = nullptr;
};

const Record& recordOf(const FPVec3*);
const Record& recordOf(const Vec2*);
const Record& recordOf(const Vec3*);
const Record& recordOf(const ColorRGBA*);

template<class T>
concept Described = requires {
    { T::record() } -> std::same_as<const Record&>;
};

template<class T>
const Record& recordOf(const T*) requires Described<T> {
    return T::record();
}

template<class T>
concept ARecord = requires(const T* record) {
    recordOf(record);
};

// Keys are texts, or ids that are made from texts and give them back.
template<class K>
concept AKey = std::same_as<K, std::string> || requires(std::string_view text, const K& key) {
    { K::fromKey(text) } -> std::same_as<K>;
    std::string_view(key.ToString());
};
template<class K>
K keyOf(std::string_view text) {
    if constexpr (std::same_as<K, std::string>)
        return std::string(text);
    else
        return K::fromKey(text);
}

template<class T>
struct MapOf;
template<AKey K, class V, class C>
struct MapOf<std::map<K, V, C>> {
    using Key = K;
    using Element = V;
};
template<AKey K, class V, class H>
struct MapOf<std::unordered_map<K, V, H>> {
    using Key = K;
    using Element = V;
};
template<AKey K, class V, class H>
struct MapOf<ASMap<K, V, H>> {
    using Key = K;
    using Element = V;
};
template<class T>
concept AMap = requires {
    typename MapOf<T>::Element;
};
template<class T>
concept AList = !AMap<T> && requires(const T& list) {
    typename T::value_type;
    list.begin();
};

template<class T>
concept APointer = requires(T pointer) {
    *pointer;
    pointer.reset();
};

template<class T>
struct TypeOf;

template<class T>
constexpr Kind kindOf() {
    if constexpr (std::same_as<T, bool>)
        return Kind::Bool;
    else if constexpr (std::same_as<T, std::int32_t>)
        return Kind::Int32;
    else if constexpr (std::same_as<T, std::int64_t>)
        return Kind::Int64;
    else if constexpr (std::same_as<T, float>)
        return Kind::Float;
    else if constexpr (std::same_as<T, double>)
        return Kind::Double;
    else if constexpr (std::same_as<T, Fix64>)
        return Kind::Fixed;
    else if constexpr (std::same_as<T, std::string> || std::same_as<T, Text>)
        return Kind::Text;
    else if constexpr (std::is_enum_v<T>)
        return Kind::Enum;
    else if constexpr (std::same_as<T, Value>)
        return Kind::Any;
    else if constexpr (std::same_as<T, ObjectRef>)
        return Kind::Object;
    else if constexpr (std::same_as<T, ArrayRef>)
        return Kind::Array;
    else if constexpr (ARecord<T>)
        return Kind::Record;
    else if constexpr (AMap<T>)
        return Kind::Map;
    else if constexpr (AList<T>)
        return Kind::List;
    else if constexpr (APointer<T>)
        return Kind::Pointer;
    else
        return Kind::Other;
}

template<class T>
constexpr Type makeType() {
    constexpr Kind kind = kindOf<T>();
    Type type{kind};
    if constexpr (ARecord<T>) type.record = []() -> const Record& { return recordOf(static_cast<const T*>(nullptr)); };
    // An abstract class is only met through pointers.
    if constexpr (std::default_initializable<T> && std::movable<T>) {
        type.fresh = [](Use use) {
            T value{};
            use(&value);
        };
        type.move = [](void* to, void* from) { *static_cast<T*>(to) = std::move(*static_cast<T*>(from)); };
    }
    type.id = &typeid(T);
    type.size = sizeof(T);
    type.alignment = alignof(T);
    if constexpr (kind == Kind::Text || kind == Kind::Enum || kind == Kind::Other || detail::isShared<T>) {
        if constexpr (std::copy_constructible<T>)
            type.read = [](const void* value) { return Value::of(*static_cast<const T*>(value)); };
    }

    if constexpr (kind == Kind::Text) {
        type.assign = [](void* value, const Value& text) { *static_cast<T*>(value) = text.as<T>(); };
    } else if constexpr (kind == Kind::Enum) {
        type.names = []() -> const EnumTable& { return enumOf(T{}); }; // undeclared? See EnumTable.h
        type.assign = [](void* value, const Value& number) {
            *static_cast<T*>(value) = static_cast<T>(number.as<std::int64_t>());
        };
    } else if constexpr (kind == Kind::List) {
        using Element = typename T::value_type;
        type.element = &TypeOf<Element>::info;
        if constexpr (requires(T & list) { list.reserve(1); })
            type.reserve = [](void* list, std::int32_t count) { static_cast<T*>(list)->reserve(count); };
        type.append = [](void* list, void* from) {
            Element& element = *static_cast<Element*>(from);
            T& to = *static_cast<T*>(list);
            if constexpr (requires { to.push_back(std::move(element)); })
                to.push_back(std::move(element));
            else if constexpr (requires { to.insert(std::move(element)); })
                to.insert(std::move(element));
            else
                to.push(std::move(element));
        };
        type.each = [](void* list, FunctionRef<void(std::string_view, void*)> visit) {
            for (auto&& element : *static_cast<T*>(list)) {
                if constexpr (std::same_as<decltype(element), Element&>) {
                    visit({}, &element);
                } else {
                    Element copy = element;
                    visit({}, &copy);
                }
            }
        };
    } else if constexpr (kind == Kind::Map) {
        using Key = typename MapOf<T>::Key;
        using Element = typename MapOf<T>::Element;
        type.element = &TypeOf<Element>::info;
        type.each = [](void* map, FunctionRef<void(std::string_view, void*)> visit) {
            for (auto&& [key, element] : *static_cast<T*>(map)) {
                if constexpr (std::same_as<Key, std::string>)
                    visit(key, &element);
                else
                    visit(key.ToString(), &element);
            }
        };
        type.put = [](void* map, std::string_view key, void* from) {
            Element& element = *static_cast<Element*>(from);
            T& to = *static_cast<T*>(map);
            if constexpr (requires { to.put(keyOf<Key>(key), std::move(element)); })
                to.put(keyOf<Key>(key), std::move(element));
            else
                to.insert_or_assign(keyOf<Key>(key), std::move(element));
        };
    } else if constexpr (kind == Kind::Pointer) {
        using Target = std::remove_cvref_t<decltype(*std::declval<T&>())>;
        type.element = &TypeOf<Target>::info;
        type.make = [](void* pointer) {
            T& to = *static_cast<T*>(pointer);
            if constexpr (!std::default_initializable<Target>)
                return false;
            else {
                if constexpr (requires { to.emplace(); })
                    to.emplace();
                else
                    to = T(new Target());
                return true;
            }
        };
        type.target = [](void* pointer, const Record*& record) -> void* {
            T& from = *static_cast<T*>(pointer);
            if (!from) return nullptr;
            if constexpr (std::derived_from<Target, Polymorphic>) {
                record = &from->runtimeRecord();
                return dynamic_cast<void*>(&*from);
            } else {
                if constexpr (ARecord<Target>) record = &recordOf(&*from);
                return const_cast<std::remove_const_t<Target>*>(&*from);
            }
        };
    }
    return type;
}
template<class T>
struct TypeOf {
    static constexpr Type info = makeType<T>();
};

template<class T, class Base = void>
constexpr Record makeRecord(const char* name, std::span<const Member> members, const char* fromString = nullptr) {
    static_assert(std::is_same_v<typename T::Self, T>, "REFLECTED(T) is missing in this class");
    Record record{name, members, fromString};
    if constexpr (!std::is_void_v<Base>) {
        record.base = &Base::record;
        record.toBase = [](void* r) -> void* { return static_cast<Base*>(static_cast<T*>(r)); };
    }
    if constexpr (requires(T & r) { r.deserialised(); })
        record.deserialised = [](void* r) { static_cast<T*>(r)->deserialised(); };
    if constexpr (requires(T & r, const ASObject& json) { r.reflectJson(json); })
        record.readsItself = [](void* r, const ASObject& json) { static_cast<T*>(r)->reflectJson(json); };
    return record;
}

template<class Base>
TypeTable<std::shared_ptr<Base>>& dynamicTypes() {
    static TypeTable<std::shared_ptr<Base>> types;
    return types;
}

// A pointer, or a list of them, to classes that data choose by name: the value of `typeKey` in a JSON object, or the
// whole value when it is a text. A name that nobody registered is passed over with a warning, or fails.
template<class Base>
constexpr Attribute DynamicType(const char* typeKey, bool ignoreMissing) {
    Attribute attribute{Attribute::DynamicType, typeKey, ignoreMissing, &Base::record};
    attribute.pointer = &TypeOf<std::shared_ptr<Base>>::info;
    attribute.makeNamed = [](std::string_view name, void* pointer) {
        const auto* type = dynamicTypes<Base>().find(name);
        if (!type) return false;
        auto* held = static_cast<std::shared_ptr<Base>*>(pointer);
        if (held && !(*held && type->isTypeOf(**held))) *held = type->make();
        return true;
    };
    return attribute;
}

void fill(const ASObject& json, void* record, const Record& type, const ASObject* substMap, bool rawType);
void assign(const Value& value, void* to, const Type& type);
std::string undescribed(const Record& type, std::size_t size, std::size_t alignment);
bool set(const Record& type, void* record, std::string_view path, const Value& value);
void setConversion(std::optional<Value::Kind> source, const Type& destination, void (*)(const Value&, void*));

template<class T>
struct ConversionOf;
template<class To, class From>
struct ConversionOf<To (*)(From)> {
    using Destination = To;
    using Source = std::remove_cvref_t<From>;
};

} // namespace reflect

namespace Json {

// Fills the record and returns it; no object changes nothing. `substMap` may name other members for some keys. With
// `rawType`, values are assigned as they are. One at a time, for all threads; what is called meanwhile may reflect too.
template<class T>
T& reflectJson(const ASObject* i_parsedJSON, T& i_outputObject, const ASObject* substMap = nullptr,
               bool rawType = false) {
    if (!i_parsedJSON) return i_outputObject;
    if constexpr (std::derived_from<T, reflect::Polymorphic>)
        reflect::fill(*i_parsedJSON, dynamic_cast<void*>(&i_outputObject), i_outputObject.runtimeRecord(), substMap,
                      rawType);
    else
        reflect::fill(*i_parsedJSON, &i_outputObject, reflect::recordOf(&i_outputObject), substMap, rawType);
    return i_outputObject;
}
template<class T>
T& reflectJson(const ASObject& i_parsedJSON, T& i_outputObject) {
    return reflectJson(&i_parsedJSON, i_outputObject);
}

// A member by its name in any case, or by a path through records, lists and maps: "levels.3.hp". Null when there is
// nothing.
template<class T>
Value getMemberValue(const T& record, std::string_view path) {
    return detail::memberOf(record, path);
}
// As reflectJson would set it; null empties it. False when the path leads nowhere.
template<class T>
bool setMemberValue(T& record, std::string_view path, const Value& value) {
    if constexpr (std::derived_from<T, reflect::Polymorphic>)
        return reflect::set(record.runtimeRecord(), dynamic_cast<void*>(&record), path, value);
    else
        return reflect::set(reflect::recordOf(&record), &record, path, value);
}

// For tests: the members after which there is room for one that DESCRIBE forgets; "" when there is none.
template<class T>
std::string undescribed() {
    return reflect::undescribed(reflect::recordOf(static_cast<const T*>(nullptr)), sizeof(T), alignof(T));
}

// How members of a type that is no described record are made from JSON of one kind, or (from Value) of every kind:
//   Vector3 toVector3(const ASObject& obj);  SFix parse(const Value& value);
//   Json::RegisterCustomTypeReflection<toVector3>();
// At start-up only.
template<auto convert>
void RegisterCustomTypeReflection() {
    using Source = typename reflect::ConversionOf<decltype(convert)>::Source;
    using Destination = typename reflect::ConversionOf<decltype(convert)>::Destination;
    static_assert(reflect::kindOf<Destination>() == reflect::Kind::Other, "records can have their own reflectJson");
    std::optional<Value::Kind> kind;
    if constexpr (std::same_as<Source, ASObject>)
        kind = Value::Kind::Object;
    else if constexpr (std::same_as<Source, ASArray>)
        kind = Value::Kind::Array;
    else if constexpr (!std::same_as<Source, Value>)
        kind = Value::Kind::Text;
    reflect::setConversion(kind, reflect::TypeOf<Destination>::info, [](const Value& value, void* destination) {
        Destination& to = *static_cast<Destination*>(destination);
        if constexpr (std::same_as<Source, ASObject>)
            to = convert(*value.object());
        else if constexpr (std::same_as<Source, ASArray>)
            to = convert(*value.array());
        else if constexpr (std::same_as<Source, Value>)
            to = convert(value);
        else
            to = convert(value.text());
    });
}

// Data may now make a T by this name where they make a Base. At start-up only.
template<class Base, class T>
void registerDynamicType(std::string name) {
    static_assert(std::is_same_v<typename T::Self, T>, "REFLECTED_VIRTUAL(T) is missing in this class");
    reflect::dynamicTypes<Base>().template add<T>(std::move(name));
}

template<class E>
E parseEnum(std::string_view text) {
    return EnumTable::parse<E>(text);
}

} // namespace Json
} // namespace QuenCore

// clang-format off
#define FIELD(member, ...)                                                                                             \
    ::QuenCore::reflect::Member{#member, offsetof(Self, member),                                                       \
                                &::QuenCore::reflect::TypeOf<decltype(Self::member)>::info, {__VA_ARGS__}}
// What is read by `getter()` and set by `setter(value)`; without a setter, it is only read.
#define PROPERTY(property, getter, ...)                                                                                \
    ::QuenCore::reflect::Member{                                                                                       \
        #property, 0, &::QuenCore::reflect::TypeOf<QUEN_VALUE(getter)>::info, {},                                      \
        [](const void* record, void* value) {                                                                          \
            *static_cast<QUEN_VALUE(getter)*>(value) = static_cast<const Self*>(record)->getter();                     \
        }                                                                                                              \
        __VA_OPT__(, [](void* record, void* value) {                                                                   \
            static_cast<Self*>(record)->__VA_ARGS__(std::move(*static_cast<QUEN_VALUE(getter)*>(value)));              \
        })}
#define QUEN_VALUE(getter) std::remove_cvref_t<decltype(std::declval<Self&>().getter())>
// clang-format on

#define QUEN_DESCRIBE(T, make, ...)                                                                                    \
    const ::QuenCore::reflect::Record& T::record() {                                                                   \
        using namespace ::QuenCore::reflect;                                                                           \
        static constexpr Member members[] = {__VA_ARGS__ __VA_OPT__(, ) Member{}};                                     \
        static constexpr std::span<const Member> all(members, std::size(members) - 1);                                 \
        static constexpr Record record = make;                                                                         \
        return record;                                                                                                 \
    }                                                                                                                  \
    static_assert(true)
#define DESCRIBE(T, ...) QUEN_DESCRIBE(T, (makeRecord<Self>(#T, all))__VA_OPT__(, ) __VA_ARGS__)
#define DESCRIBE_DERIVED(T, Base, ...) QUEN_DESCRIBE(T, (makeRecord<Self, Base>(#T, all))__VA_OPT__(, ) __VA_ARGS__)
// Where a text is given for such a record, it goes to `member` of a new one.
#define DESCRIBE_FROM_STRING(T, member, ...)                                                                           \
    QUEN_DESCRIBE(T, (makeRecord<Self>(#T, all, #member))__VA_OPT__(, ) __VA_ARGS__)
