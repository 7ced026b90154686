// The names of an enumeration at run time.
//
//   enum class Ability { None, ZoomFocus, FireDamage = 4 };
//   const EnumTable& enumOf(Ability);                                    // in the header
//   DESCRIBE_ENUM(Ability, NAME(None), NAME(ZoomFocus), NAME(FireDamage)); // in the .cpp
//
//   enumOf(ability).nameOf(ability);
//   EnumTable::parse<Ability>("fire_damage");
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

namespace QuenCore {

class EnumTable {
public:
    struct Entry {
        const char* name;
        std::int64_t value;
    };
    constexpr EnumTable(const char* name, std::span<const Entry> entries) : name_(name), entries_(entries) {}

    std::string_view name() const { return name_; }
    std::span<const Entry> entries() const { return entries_; } // as declared

    // The number as text when no name has the value.
    template<class E>
    std::string nameOf(E value) const {
        return textOf(static_cast<std::int64_t>(value));
    }
    // The next one declared; the first behind the last and for a value without a name.
    template<class E>
    E next(E value) const {
        return static_cast<E>(following(static_cast<std::int64_t>(value)));
    }

    // The value of exactly this name.
    std::optional<std::int64_t> find(std::string_view name) const;
    // A name in any case, a number, or several of them joined by commas, whose bits are combined.
    std::optional<std::int64_t> findAny(std::string_view text, bool ignoreCase = true) const;
    // How records are read: as findAny, and "fire_damage" for FireDamage. Anything else is an ArgumentError.
    std::int64_t read(std::string_view text) const;

    template<class E>
    static E parse(std::string_view text) {
        return static_cast<E>(enumOf(E{}).read(text));
    }
    template<class E>
    static E parseOr(std::string_view text, E defaultValue, bool ignoreCase = true) {
        const std::optional<std::int64_t> value = enumOf(E{}).findAny(text, ignoreCase);
        return value ? static_cast<E>(*value) : defaultValue;
    }

private:
    std::string textOf(std::int64_t value) const;
    std::int64_t following(std::int64_t value) const;

    const char* name_;
    std::span<const Entry> entries_;
};

} // namespace QuenCore

#define NAME(value)                                                                                                    \
    { #value, static_cast < std::int64_t>(Self::value) }
#define DESCRIBE_ENUM(E, ...)                                                                                          \
    const ::QuenCore::EnumTable& enumOf(E) {                                                                           \
        using Self = E;                                                                                                \
        static constexpr ::QuenCore::EnumTable::Entry entries[] = {__VA_ARGS__};                                       \
        static constexpr ::QuenCore::EnumTable table(#E, entries);                                                     \
        return table;                                                                                                  \
    }                                                                                                                  \
    static_assert(true)
