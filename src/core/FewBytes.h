// Work on a few bytes at a time, without a call and without a loop over single ones. For the inner loops of reading and
// writing texts.
#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>

namespace QuenCore::FewBytes {

inline constexpr std::uint64_t kOnes = 0x0101010101010101;
inline constexpr std::uint64_t kTops = 0x8080808080808080;

template<class Word = std::uint64_t>
Word load(const char* from) {
    Word word;
    std::memcpy(&word, from, sizeof word);
    return word;
}

// Up to 16 bytes: two words that may overlap.
inline void copy(char* to, const char* from, std::size_t count) {
    const auto words = [=]<class Word>(Word) {
        const Word first = load<Word>(from), last = load<Word>(from + count - sizeof(Word));
        std::memcpy(to, &first, sizeof first);
        std::memcpy(to + count - sizeof last, &last, sizeof last);
    };
    if (count >= 8)
        words(std::uint64_t{});
    else if (count >= 4)
        words(std::uint32_t{});
    else if (count >= 2)
        words(std::uint16_t{});
    else if (count == 1)
        *to = *from;
}

inline bool equal(const char* a, const char* b, std::size_t count) {
    const auto words = [=]<class Word>(Word) {
        return load<Word>(a) == load<Word>(b) &&
               load<Word>(a + count - sizeof(Word)) == load<Word>(b + count - sizeof(Word));
    };
    if (count > 16) return std::memcmp(a, b, count) == 0;
    if (count >= 8) return words(std::uint64_t{});
    if (count >= 4) return words(std::uint32_t{});
    if (count >= 2) return words(std::uint16_t{});
    return count == 0 || *a == *b;
}

// The eight decimal digits of a number below 100,000,000, zeros in front too. Halves the number three times, working on
// all parts at once.
inline void digits(std::uint32_t number, char* to) {
    std::uint64_t parts = number / 10000 | std::uint64_t{number % 10000} << 32;
    std::uint64_t high = (parts * 10486 >> 20) & 0x0000007F0000007F; // a hundredth
    parts = high | (parts - high * 100) << 16;
    high = (parts * 103 >> 10) & 0x000F000F000F000F; // a tenth
    parts = high | (parts - high * 10) << 8;
    parts |= kOnes * '0';
    std::memcpy(to, &parts, sizeof parts);
}

// Searches eight bytes at once: the lowest set bit of the result is in the first byte looked for. (Above it there may
// be others by mistake.)
inline std::uint64_t below(std::uint64_t word, unsigned char limit) { return (word - kOnes * limit) & ~word & kTops; }
inline std::uint64_t equalTo(std::uint64_t word, char c) {
    return below(word ^ kOnes * static_cast<unsigned char>(c), 1);
}
inline std::uint64_t beyondAscii(std::uint64_t word) { return word & kTops; }
inline std::size_t firstOf(std::uint64_t found) { return static_cast<std::size_t>(std::countr_zero(found)) / 8; }

} // namespace QuenCore::FewBytes
