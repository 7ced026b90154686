// An immutable text that may be null: null and "" differ in the data. Copies are cheap and share long texts.
// Where the difference doesn't matter, use std::string.
#pragma once

#include "core/Ref.h"

#include <compare>
#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

namespace QuenCore {

class ASObject;
class ASArray;
class Box;

namespace detail {

// The characters of a long text follow it in memory.
class LongText final : public Counted {
public:
    static LongText* make(std::string_view text);
    static void destroy(LongText* text);
    std::string_view view() const { return {reinterpret_cast<const char*>(this + 1), size_}; }

private:
    explicit LongText(std::uint32_t size) : size_(size) {}
    std::uint32_t size_;
};

// What Text and Value are made of: 16 bytes with a number, a pointer or the characters of a short text, of which the
// last tells what the others are.
struct Cell {
    enum Tag : std::uint8_t { Null, Bool, Int32, Int64, UInt32, Float, Double, Long, Object, Array, Other, Short = 16 };
    static constexpr std::size_t kLongestShort = 15;

    union {
        std::int64_t integer = 0;
        bool truth;
        std::int32_t int32;
        std::uint32_t uint32;
        float single;
        double real;
        LongText* text;
        ASObject* object;
        ASArray* array;
        Box* box;
    };
    char more[7] = {};
    std::uint8_t tag = Null; // Short + n: a text of n characters, which begin at the first byte

    bool isText() const { return tag == Long || tag >= Short; }
    std::string_view view() const {
        if (tag >= Short) return {reinterpret_cast<const char*>(this), static_cast<std::size_t>(tag - Short)};
        return tag == Long ? text->view() : std::string_view();
    }
    static Cell ofText(std::string_view text);
};
static_assert(sizeof(Cell) == 16);

} // namespace detail

class Text {
public:
    Text() = default;
    Text(std::nullptr_t) {}
    // A view without data gives null.
    Text(std::string_view text) : cell_(detail::Cell::ofText(text)) {}
    Text(const char* text) : Text(text ? std::string_view(text) : std::string_view()) {}
    Text(const std::string& text) : Text(std::string_view(text)) {}

    Text(const Text& other) noexcept : cell_(other.cell_) {
        if (cell_.tag == detail::Cell::Long) cell_.text->retain();
    }
    Text(Text&& other) noexcept : cell_(std::exchange(other.cell_, {})) {}
    Text& operator=(Text other) noexcept {
        std::swap(cell_, other.cell_);
        return *this;
    }
    ~Text() {
        if (cell_.tag == detail::Cell::Long && cell_.text->release()) detail::LongText::destroy(cell_.text);
    }

    bool isNull() const { return cell_.tag == detail::Cell::Null; }
    bool empty() const { return view().empty(); } // null too
    // Without data when null. Valid as long as this text is.
    std::string_view view() const { return cell_.view(); }
    operator std::string_view() const { return view(); }
    std::string str() const { return std::string(view()); }

    friend bool operator==(const Text& a, const Text& b) { return a.isNull() == b.isNull() && a.view() == b.view(); }
    template<std::convertible_to<std::string_view> Other>
    requires(!std::same_as<Other, Text> && !std::same_as<Other, std::nullptr_t>) // "== nullptr" asks for null
        friend bool
        operator==(const Text& a, const Other& b) {
        return !a.isNull() && a.view() == std::string_view(b);
    }

private:
    friend class Value;
    detail::Cell cell_;
};

} // namespace QuenCore
