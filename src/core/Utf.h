// Texts are kept as UTF-8. Limits, cuts and masks count UTF-16 units, as the data and the server do: letters outside
// the basic plane (emoji, say) count two. Malformed input reads as U+FFFD, one for each part that can't be decoded.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace QuenCore::Utf {

// In UTF-16 units.
std::size_t length(std::string_view text);

// The first `units` units at most; a pair is never split, so the result may be one shorter.
std::string_view cut(std::string_view text, std::size_t units);

// The code point at byte `at`, which moves behind it. `at` must be below the text's size.
char32_t next(std::string_view text, std::size_t& at);
void append(std::string& text, char32_t codePoint);

// The text with malformed parts replaced by U+FFFD.
std::string repair(std::string_view text);

std::u16string toUtf16(std::string_view text);
std::string fromUtf16(std::u16string_view units);

} // namespace QuenCore::Utf
