// One dynamic value: what parsed JSON, requests, replies and game data consist of. Every value keeps its exact kind:
// int32 5, int64 5 and float 5 are three different values. Objects, arrays and boxed records are shared, not copied.
//
//   value.as<std::int32_t>()   exactly that kind, otherwise a CastError (null is accepted for texts, objects, arrays)
//   value.object()             the object, or null for null; another kind is a CastError
//   Convert::toInt32(value)    lenient: numbers, truths and number texts convert, null gives 0 (Convert.h)
#pragma once

#include "core/JsonWriter.h"
#include "core/Text.h"

#include <concepts>
#include <memory>
#include <optional>
#include <typeinfo>

namespace QuenCore {

class EnumTable;
class Value;

namespace reflect {
struct Record;
void write(const Record& type, const void* record, JsonWriter& writer);
Value get(const Record& type, const void* record, std::string_view path);
std::string nameOf(const Record& type);
std::string nameIn(const EnumTable& names, std::int64_t value);
} // namespace reflect

class ASObject;
class ASArray;
using ObjectRef = Ref<ASObject>;
using ArrayRef = Ref<ASArray>;

// Holds a value of any other type: fixed-point numbers, vectors, enumerations, shared records, callbacks.
class Box : public Counted {
public:
    static void destroy(Box* box) { delete box; }
    virtual ~Box() = default;

    virtual const std::type_info& type() const = 0;
    virtual const void* address() const = 0;
    // Only asked of a box of the same type. What has no "==" is equal to itself only.
    virtual bool equals(const Box& other) const = 0;
    // What the content says of itself through a ToString of its own, the name of an enumeration's value, the class name
    // of a described record, otherwise "".
    virtual std::string ToString() const = 0;
    // Of a shared record: throws a pointer to it, so that a handler for one of its base classes catches it too.
    virtual void throwRecord() const {}
    virtual std::shared_ptr<const void> share() const { return nullptr; }
    // False when there is no general way to write such a type.
    virtual bool write(JsonWriter& writer) const = 0;
    // Of a described record (Reflect.h), in any case, or a text-keyed ASMap; null when there is no such member.
    virtual Value member(std::string_view name) const = 0;
    // Whether a text-keyed ASMap has it; none for anything else.
    virtual std::optional<bool> hasKey(std::string_view key) const = 0;
};

class Value {
public:
    enum class Kind : std::uint8_t { Null, Bool, Int32, Int64, UInt32, Float, Double, Text, Object, Array, Other };

    Value() = default;
    Value(std::nullptr_t) {}
    template<std::same_as<bool> Bool>
    Value(Bool truth) {
        cell_.truth = truth;
        cell_.tag = detail::Cell::Bool;
    }
    // 8- and 16-bit numbers become int32. Unsigned 64-bit numbers have no kind: convert them first.
    template<std::integral Integer>
    requires(!std::same_as<Integer, bool> && (sizeof(Integer) < 8 || std::signed_integral<Integer>))
        Value(Integer number) {
        if constexpr (sizeof(Integer) == 8) {
            cell_.integer = number;
            cell_.tag = detail::Cell::Int64;
        } else if constexpr (sizeof(Integer) == 4 && std::unsigned_integral<Integer>) {
            cell_.uint32 = number;
            cell_.tag = detail::Cell::UInt32;
        } else {
            cell_.int32 = number;
            cell_.tag = detail::Cell::Int32;
        }
    }
    Value(float number) {
        cell_.single = number;
        cell_.tag = detail::Cell::Float;
    }
    Value(double number) {
        cell_.real = number;
        cell_.tag = detail::Cell::Double;
    }
    Value(Text text) noexcept : cell_(std::exchange(text.cell_, {})) {}
    Value(std::string_view text) : cell_(detail::Cell::ofText(text)) {}
    Value(const char* text) : Value(Text(text)) {}
    Value(const std::string& text) : Value(std::string_view(text)) {}
    Value(ObjectRef object) noexcept;
    Value(ArrayRef array) noexcept;

    // For all other types: Value::box(Fix64(1)), read back by as<Fix64>(). Shared records go in as std::shared_ptr<T>
    // and come out as that or as a pointer to a base class. A null pointer is null.
    template<class T>
    static Value box(T content);
    // Whatever it is: boxed if need be.
    template<class T>
    static Value of(T&& content) {
        if constexpr (std::constructible_from<Value, T>)
            return Value(std::forward<T>(content));
        else
            return box(std::decay_t<T>(std::forward<T>(content)));
    }

    Value(const Value& other) noexcept : cell_(other.cell_) {
        if (isShared()) retain();
    }
    Value(Value&& other) noexcept : cell_(std::exchange(other.cell_, {})) {}
    Value& operator=(Value other) noexcept {
        std::swap(cell_, other.cell_);
        return *this;
    }
    ~Value() {
        if (isShared()) release();
    }

    Kind kind() const { return cell_.isText() ? Kind::Text : static_cast<Kind>(cell_.tag); }
    bool isNull() const { return cell_.tag == detail::Cell::Null; }
    bool isText() const { return cell_.isText(); }
    bool isObject() const { return cell_.tag == detail::Cell::Object; }
    bool isArray() const { return cell_.tag == detail::Cell::Array; }
    bool isNumber() const { return cell_.tag >= detail::Cell::Int32 && cell_.tag <= detail::Cell::Double; }
    template<class T>
    bool is() const;

    template<class T>
    T as() const;

    // These three give null for null and raise a CastError for any other kind. Valid as long as this value is, and in
    // its place: copy a text before you change the container that holds it.
    ASObject* object() const&;
    ASArray* array() const&;
    std::string_view text() const&;
    // From a passing value: `auto root = Json::decode(text).object();`
    ObjectRef object() &&;
    ArrayRef array() &&;
    Text text() &&;

    // Null for all kinds but Other.
    const Box* boxed() const { return cell_.tag == detail::Cell::Other ? cell_.box : nullptr; }

    // Objects and arrays are copied, all else is shared.
    Value copyDeep() const;

    // Same kind and same value; objects, arrays and shared records are equal to themselves only.
    friend bool operator==(const Value& a, const Value& b);

    // The text that logs and server arguments show: "" for null, "True", "12", "1.5". See also Json::encode.
    std::string ToString() const;
    // "Int32", "Text", ...: for error messages.
    const char* kindName() const;

private:
    friend class ASObject;
    friend class ASArray;

    bool isShared() const { return cell_.tag >= detail::Cell::Long && cell_.tag <= detail::Cell::Other; }
    void retain() const noexcept;
    void release() noexcept;
    const detail::Cell& need(detail::Cell::Tag tag) const {
        if (cell_.tag != tag) failCast(tag);
        return cell_;
    }
    [[noreturn]] void failCast(detail::Cell::Tag wanted) const;
    const void* needBox(const std::type_info& type) const;

    detail::Cell cell_;
};
static_assert(sizeof(Value) == 16);

namespace detail {

// How a map's key is written: texts as they are, ids by their text.
inline std::string_view keyText(std::string_view key) { return key; }
template<class K>
requires(!std::is_convertible_v<const K&, std::string_view>) auto keyText(const K& key) -> decltype(key.ToString()) {
    return key.ToString();
}

// Enumerations as numbers, lists as arrays, maps and records (Reflect.h) as objects, pointers as what they point to.
// False for everything else.
template<class T>
bool writeContent(const T& content, JsonWriter& writer);

// What has an exporter is written by it.
template<class T>
void write(const T& content, JsonWriter& writer) {
    if constexpr (std::is_constructible_v<Value, const T&>)
        writer.value(Value(content));
    else if (!writer.exported(typeid(T), &content) && !writeContent(content, writer))
        writer.failForm();
}

template<class T>
bool writeContent(const T& content, JsonWriter& writer) {
    if constexpr (std::is_enum_v<T>) {
        writer.value(static_cast<std::int64_t>(content));
    } else if constexpr (requires { content.runtimeRecord(); }) {
        reflect::write(content.runtimeRecord(), dynamic_cast<const void*>(&content), writer);
    } else if constexpr (requires { T::record(); }) {
        reflect::write(T::record(), &content, writer);
    } else if constexpr (requires {
                             *content;
                             static_cast<bool>(content);
                         }) {
        content ? write(*content, writer) : writer.value(Value());
    } else if constexpr (
        requires { keyText((*content.begin()).key); } || requires { keyText((*content.begin()).first); }) {
        writer.beginObject();
        for (const auto& [key, value] : content) {
            writer.key(keyText(key));
            write(value, writer);
        }
        writer.endObject();
    } else if constexpr (requires {
                             typename T::value_type;
                             content.begin() != content.end();
                         }) {
        writer.beginArray();
        for (const typename T::value_type& element : content) write(element, writer);
        writer.endArray();
    } else {
        return false;
    }
    return true;
}

// Containers say that they can be compared whatever they hold.
template<class T>
constexpr bool isComparable() {
    if constexpr (requires { typename T::first_type; })
        return isComparable<typename T::first_type>() && isComparable<typename T::second_type>();
    else if constexpr (requires { typename T::value_type; })
        return std::equality_comparable<T> && isComparable<typename T::value_type>();
    else
        return std::equality_comparable<T>;
}

template<class T>
Value memberOf(const T& content, std::string_view name) {
    if constexpr (requires { content.runtimeRecord(); })
        return reflect::get(content.runtimeRecord(), dynamic_cast<const void*>(&content), name);
    else if constexpr (requires { T::record(); })
        return reflect::get(T::record(), &content, name);
    else if constexpr (requires { std::string_view((*content.begin()).key); })
        return Value::of(content[name]);
    else if constexpr (requires {
                           *content;
                           static_cast<bool>(content);
                       })
        return content ? memberOf(*content, name) : Value();
    else
        return Value();
}

template<class T>
std::optional<bool> hasKeyIn(const T& content, std::string_view key) {
    if constexpr (requires {
                      std::string_view((*content.begin()).key);
                      content.hasOwnProperty(key);
                  })
        return content.hasOwnProperty(key);
    else if constexpr (requires {
                           *content;
                           static_cast<bool>(content);
                       })
        return content ? hasKeyIn(*content, key) : std::nullopt;
    else
        return std::nullopt;
}

template<class T>
inline constexpr bool isShared = false;
template<class T>
inline constexpr bool isShared<std::shared_ptr<T>> = true;

template<class T>
class BoxOf final : public Box {
public:
    explicit BoxOf(T content) : content_(std::move(content)) {}
    const std::type_info& type() const override { return typeid(T); }
    const void* address() const override { return &content_; }
    bool equals(const Box& other) const override {
        if constexpr (isComparable<T>())
            return content_ == *static_cast<const T*>(other.address());
        else
            return this == &other;
    }
    std::string ToString() const override {
        if constexpr (requires { std::string(content_.ToString()); })
            return std::string(content_.ToString());
        else if constexpr (requires { enumOf(content_); })
            return reflect::nameIn(enumOf(content_), static_cast<std::int64_t>(content_));
        else if constexpr (requires { content_->runtimeRecord(); })
            return reflect::nameOf(content_->runtimeRecord());
        else if constexpr (requires { T::record(); })
            return reflect::nameOf(T::record());
        else
            return "";
    }
    void throwRecord() const override {
        if constexpr (isShared<T>) throw content_.get();
    }
    std::shared_ptr<const void> share() const override {
        if constexpr (isShared<T>)
            return content_;
        else
            return nullptr;
    }
    bool write(JsonWriter& writer) const override { return writeContent(content_, writer); }
    Value member(std::string_view name) const override { return memberOf(content_, name); }
    std::optional<bool> hasKey(std::string_view key) const override { return hasKeyIn(content_, key); }

private:
    T content_;
};

// The record that a box shares, as one of its base classes; null when it is none.
template<class Base>
std::shared_ptr<Base> sharedAs(const Box& box) {
    try {
        box.throwRecord();
    } catch (Base* record) {
        return {box.share(), record};
    } catch (...) {
    }
    return nullptr;
}

} // namespace detail

template<class T>
Value Value::box(T content) {
    Value value;
    if constexpr (requires { content == nullptr; }) {
        if (content == nullptr) return value;
    }
    value.cell_.box = new detail::BoxOf<T>(std::move(content));
    value.cell_.tag = detail::Cell::Other;
    return value;
}

template<class T>
bool Value::is() const {
    using detail::Cell;
    if constexpr (std::same_as<T, bool>)
        return cell_.tag == Cell::Bool;
    else if constexpr (std::same_as<T, std::int32_t>)
        return cell_.tag == Cell::Int32;
    else if constexpr (std::same_as<T, std::int64_t>)
        return cell_.tag == Cell::Int64;
    else if constexpr (std::same_as<T, std::uint32_t>)
        return cell_.tag == Cell::UInt32;
    else if constexpr (std::same_as<T, float>)
        return cell_.tag == Cell::Float;
    else if constexpr (std::same_as<T, double>)
        return cell_.tag == Cell::Double;
    else if constexpr (std::same_as<T, Text> || std::same_as<T, std::string>)
        return isText();
    else if constexpr (std::same_as<T, ObjectRef>)
        return isObject();
    else if constexpr (std::same_as<T, ArrayRef>)
        return isArray();
    else if (cell_.tag != Cell::Other)
        return false;
    else if constexpr (detail::isShared<T>)
        return cell_.box->type() == typeid(T) || detail::sharedAs<typename T::element_type>(*cell_.box);
    else
        return cell_.box->type() == typeid(T);
}

template<class T>
T Value::as() const {
    using detail::Cell;
    if constexpr (std::same_as<T, Value>)
        return *this;
    else if constexpr (std::same_as<T, bool>)
        return need(Cell::Bool).truth;
    else if constexpr (std::same_as<T, std::int32_t>)
        return need(Cell::Int32).int32;
    else if constexpr (std::same_as<T, std::int64_t>)
        return need(Cell::Int64).integer;
    else if constexpr (std::same_as<T, std::uint32_t>)
        return need(Cell::UInt32).uint32;
    else if constexpr (std::same_as<T, float>)
        return need(Cell::Float).single;
    else if constexpr (std::same_as<T, double>)
        return need(Cell::Double).real;
    else if constexpr (std::same_as<T, Text>)
        return Value(*this).text();
    else if constexpr (std::same_as<T, std::string>)
        return std::string(text()); // null gives ""
    else if constexpr (std::same_as<T, ObjectRef>)
        return Value(*this).object();
    else if constexpr (std::same_as<T, ArrayRef>)
        return Value(*this).array();
    else {
        if constexpr (std::constructible_from<T, std::nullptr_t>) {
            if (isNull()) return T(nullptr);
        }
        if constexpr (detail::isShared<T>) {
            if (boxed() && boxed()->type() != typeid(T))
                if (T record = detail::sharedAs<typename T::element_type>(*boxed())) return record;
        }
        return *static_cast<const T*>(needBox(typeid(T)));
    }
}

} // namespace QuenCore
