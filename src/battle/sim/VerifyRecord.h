// How a record of the battle writes itself to the verify stream and compares itself with one, in one function:
//
//     void BattleItem::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleItem* v, bool write) {
//         const VerifyRecord verify(b1, b2, v, write);
//         verify.fields<&BattleItem::_idkey, &BattleItem::_pos>();
//         verify.values<&BattleItem::_targets>();      // a count, then each value
//         verify.records<&BattleItem::_effects>();     // a count, then each record's own WriteVerifyBytes
//         verify.record<&BattleItem::_random>();
//     }
//
// When comparing there is no record: the counts that are read drive the lists. Never branch on the record. The error
// for a difference names the field: "_unitFactory._units[3]._health: 52 != 40".
#pragma once

#include "core/ByteArray.h"
#include "core/Namespaces.h"

#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

namespace ZOLBattle {

template<auto Field>
constexpr std::string_view nameInSignature() {
    std::string_view name = __PRETTY_FUNCTION__;
    name = name.substr(name.find("Field = "));
    name = name.substr(0, name.find_first_of(";]"));
    return name.substr(name.rfind(':') + 1);
}

// "_health" for &BattleUnit::_health.
template<auto Field>
inline constexpr std::string_view kMemberName = nameInSignature<Field>();

// The error again, with the place in front of what it says.
[[noreturn]] void failWithin(std::string_view place, const CompareBufferException& error);

template<class Record>
class VerifyRecord {
public:
    VerifyRecord(ByteArray& b1, ByteArray* b2, const Record* v, bool write)
        : b1(b1), b2(b2), v(write ? v : nullptr), write(write) {}

    // Numbers, truths, enumerations, texts, fixed-point numbers and vectors, each in the form of its type.
    template<auto... Field>
    void fields() const {
        (value(v ? v->*Field : FieldOf<Field>{}, kMemberName<Field>), ...);
    }
    // One value that isn't a field. Gives what was written or read. `T` decides the form.
    template<class T>
    T value(const T& given, std::string_view name = {}) const {
        if (write) return pass(b1, nullptr, given, true);
        const std::int64_t first = b1.Position(), second = b2->Position();
        try {
            return pass(b1, b2, given, false);
        } catch (const CompareBufferException&) {
            failWithin(name, CompareBufferException(": " + textAt<T>(b1, first) + " != " + textAt<T>(*b2, second)));
        }
    }

    // A count and then `visit(i)` for each, which must write the element or, when comparing, nothing of it.
    template<class Visit>
    void list(std::size_t count, const Visit& visit, std::string_view name = {}) const {
        const std::int32_t all = value(static_cast<std::int32_t>(write ? count : 0), name);
        for (std::int32_t i = 0; i < all; ++i) {
            try {
                visit(static_cast<std::size_t>(i));
            } catch (const CompareBufferException& error) {
                failWithin(std::string(name) + "[" + std::to_string(i) + "]", error);
            }
        }
    }
    template<auto Field>
    void values() const {
        const auto visit = [&](std::size_t i) {
            value(v ? (v->*Field)[i] : std::remove_cvref_t<decltype((v->*Field)[i])>{});
        };
        list(v ? (v->*Field).size() : 0, visit, kMemberName<Field>);
    }
    // Elements may be records or pointers of any kind to them.
    template<auto Field>
    void records() const {
        const auto visit = [&](std::size_t i) {
            using Element = std::remove_cvref_t<decltype((v->*Field)[i])>;
            writeRecord<Element>(v ? &(v->*Field)[i] : nullptr);
        };
        list(v ? (v->*Field).size() : 0, visit, kMemberName<Field>);
    }
    template<auto Field>
    void record() const {
        try {
            writeRecord<FieldOf<Field>>(v ? &(v->*Field) : nullptr);
        } catch (const CompareBufferException& error) {
            failWithin(kMemberName<Field>, error);
        }
    }

private:
    // Of a field of the record or of its base.
    template<auto Field>
    using FieldOf = std::remove_cvref_t<decltype(std::declval<const Record&>().*Field)>;

    template<class T>
    static T pass(ByteArray& b1, ByteArray* b2, const T& given, bool write) {
        if constexpr (std::is_enum_v<T>)
            return static_cast<T>(pass(b1, b2, static_cast<std::int32_t>(given), write));
        else if constexpr (std::is_same_v<T, bool>)
            return b1.WriteVerifyBool(b2, given, write);
        else if constexpr (std::is_same_v<T, std::uint8_t>)
            return b1.WriteVerifyByte(b2, given, write);
        else if constexpr (std::is_same_v<T, std::int32_t>)
            return b1.WriteVerifyInt(b2, given, write);
        else if constexpr (std::is_same_v<T, std::uint32_t>)
            return b1.WriteVerifyUInt(b2, given, write);
        else if constexpr (std::is_same_v<T, std::int64_t>)
            return b1.WriteVerifyLong(b2, given, write);
        else if constexpr (std::is_same_v<T, Fix64>)
            return b1.WriteVerifyFix64(b2, given, write);
        else if constexpr (std::is_same_v<T, FPVec2>)
            return b1.WriteVerifyFPVec2(b2, given, write);
        else if constexpr (std::is_same_v<T, FPVec3>)
            return b1.WriteVerifyFPVec3(b2, given, write);
        else
            return T(b1.WriteVerifyString(b2, std::string_view(given), write));
    }
    // What is read at the position: compared with itself it can't differ.
    template<class T>
    static std::string textAt(ByteArray& bytes, std::int64_t position) {
        bytes.setPosition(position);
        ByteArray same = bytes;
        const T found = pass<T>(bytes, &same, {}, false);
        if constexpr (std::is_enum_v<T>)
            return std::to_string(static_cast<std::int32_t>(found));
        else if constexpr (std::is_arithmetic_v<T>)
            return std::to_string(found);
        else if constexpr (std::is_same_v<T, FPVec2>)
            return found.x.ToString() + ", " + found.y.ToString();
        else if constexpr (requires { found.ToString(); })
            return found.ToString();
        else
            return "\"" + std::string(std::string_view(found)) + "\"";
    }
    template<class Element>
    void writeRecord(const Element* element) const {
        if constexpr (requires { **element; })
            std::remove_cvref_t<decltype(**element)>::WriteVerifyBytes(b1, b2, element ? &**element : nullptr, write);
        else
            Element::WriteVerifyBytes(b1, b2, element, write);
    }

public:
    ByteArray& b1;
    ByteArray* b2;
    const Record* v; // null when comparing
    bool write;
};

} // namespace ZOLBattle
