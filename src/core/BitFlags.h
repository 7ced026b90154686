// A set of bits of fixed size, in words of 32. Reading past the end gives false, everything else outside is a
// RangeError. Bits past the asked count, up to the end of the last word, exist too: setAll and the counts include them.
#pragma once

#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Errors.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <string>
#include <vector>

namespace QuenCore {

class BitFlags {
public:
    BitFlags() = default;
    explicit BitFlags(std::int32_t numBits) {
        const std::int32_t words = (static_cast<std::int64_t>(numBits) + 31) >> 5;
        if (words < 0) throw ArgumentError("a set of " + std::to_string(numBits) + " bits");
        flags_.resize(static_cast<std::size_t>(words));
    }
    explicit BitFlags(const ASArray& list) { fromList(&list); }

    // The words as numbers; no list changes nothing.
    void fromList(const ASArray* list) {
        if (!list) return;
        std::vector<std::uint32_t> words;
        for (const Value& word : *list) words.push_back(Convert::toUInt32(word));
        flags_ = std::move(words);
    }
    ArrayRef toASArray() const {
        ArrayRef list = ASArray::make();
        for (const std::uint32_t word : flags_) list->push(word);
        return list;
    }

    BitFlags clone() const { return *this; }
    // As many words as this set has; the other one needs them all.
    void clone(const BitFlags& src) {
        const std::size_t count = std::min(flags_.size(), src.flags_.size());
        std::copy_n(src.flags_.begin(), count, flags_.begin());
        if (count < flags_.size()) throw RangeError("the copied set has " + std::to_string(count) + " words only");
    }

    void clearAll() { std::ranges::fill(flags_, 0u); }
    void setAll() { std::ranges::fill(flags_, ~0u); }

    bool getBit(std::int32_t bit) const {
        if (bit < 0) failBit(bit);
        const std::size_t word = static_cast<std::uint32_t>(bit) >> 5;
        return word < flags_.size() && (flags_[word] >> (bit & 31) & 1) != 0;
    }
    void setBit(std::int32_t bit) { wordOf(bit) |= 1u << (bit & 31); }
    void clearBit(std::int32_t bit) { wordOf(bit) &= ~(1u << (bit & 31)); }
    // Tests the upper end only.
    bool valid(std::int32_t bit) const { return bit < static_cast<std::int64_t>(flags_.size()) * 32; }

    std::int32_t countSetBits() const {
        std::int32_t count = 0;
        for (const std::uint32_t word : flags_) count += std::popcount(word);
        return count;
    }
    bool hasAnySetBits() const {
        return std::ranges::any_of(flags_, [](std::uint32_t word) { return word != 0; });
    }

    friend bool operator==(const BitFlags&, const BitFlags&) = default;

private:
    [[noreturn]] void failBit(std::int32_t bit) const {
        throw RangeError("bit " + std::to_string(bit) + " of " + std::to_string(flags_.size() * 32));
    }
    std::uint32_t& wordOf(std::int32_t bit) {
        const std::size_t word = static_cast<std::uint32_t>(bit) >> 5;
        if (bit < 0 || word >= flags_.size()) failBit(bit);
        return flags_[word];
    }

    std::vector<std::uint32_t> flags_;
};

} // namespace QuenCore
