// How a record of the battle writes itself to the verify stream and compares itself with one, in one function:
//
//     void BattleItem::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleItem* v, bool write) {
//         const VerifyRecord verify(b1, b2, v, write);
//         verify.fields(&BattleItem::_idkey, &BattleItem::_pos);
//         verify.values(&BattleItem::_targets);      // a count, then each value
//         verify.records(&BattleItem::_effects);     // a count, then each record's own WriteVerifyBytes
//         verify.record(&BattleItem::_random);
//     }
//
// When comparing there is no record: the counts that are read drive the lists. Never branch on the record.
#pragma once

#include "core/ByteArray.h"
#include "core/Namespaces.h"

#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

namespace ZOLBattle {

template<class Record>
class VerifyRecord {
public:
    VerifyRecord(ByteArray& b1, ByteArray* b2, const Record* v, bool write)
        : b1(b1), b2(b2), v(write ? v : nullptr), write(write) {}

    // Numbers, truths, enumerations, texts, fixed-point numbers and vectors, each in the form of its type.
    template<class... Pointer>
    void fields(Pointer... field) const {
        (one(field), ...);
    }
    // One value that isn't a field. Gives what was written or read. `T` decides the form.
    template<class T>
    T value(const T& given) const {
        if constexpr (std::is_enum_v<T>)
            return static_cast<T>(value(static_cast<std::int32_t>(given)));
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

    // A count and then `visit(i)` for each, which must write the element or, when comparing, nothing of it.
    template<class Visit>
    void list(std::size_t count, const Visit& visit) const {
        const std::int32_t all = value(static_cast<std::int32_t>(write ? count : 0));
        for (std::int32_t i = 0; i < all; ++i) visit(static_cast<std::size_t>(i));
    }
    template<class Pointer>
    void values(Pointer field) const {
        list(v ? (v->*field).size() : 0,
             [&](std::size_t i) { value(v ? (v->*field)[i] : std::remove_cvref_t<decltype((v->*field)[i])>{}); });
    }
    // Elements may be records or pointers of any kind to them.
    template<class Pointer>
    void records(Pointer field) const {
        list(v ? (v->*field).size() : 0, [&](std::size_t i) {
            using Element = std::remove_cvref_t<decltype((v->*field)[i])>;
            writeRecord<Element>(v ? &(v->*field)[i] : nullptr);
        });
    }
    template<class Pointer>
    void record(Pointer field) const {
        writeRecord<FieldOf<Pointer>>(v ? &(v->*field) : nullptr);
    }

private:
    // A pointer to a field of the record or of its base.
    template<class Pointer>
    using FieldOf = std::remove_cvref_t<decltype(std::declval<const Record&>().*std::declval<Pointer>())>;

    template<class Pointer>
    void one(Pointer field) const {
        value(v ? v->*field : FieldOf<Pointer>{});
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
