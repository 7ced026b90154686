#include "core/Utf.h"

#include <array>

namespace QuenCore::Utf {
namespace {

constexpr char32_t kReplacement = 0xFFFD;

constexpr std::size_t unitsOf(char32_t codePoint) { return codePoint > 0xFFFF ? 2 : 1; }
constexpr bool isHighSurrogate(char32_t c) { return c >= 0xD800 && c < 0xDC00; }
constexpr bool isLowSurrogate(char32_t c) { return c >= 0xDC00 && c < 0xE000; }

} // namespace

char32_t next(std::string_view text, std::size_t& at) {
    const auto lead = static_cast<unsigned char>(text[at++]);
    if (lead < 0x80) return lead;
    if (lead < 0xC2 || lead > 0xF4) return kReplacement;

    const int more = lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
    char32_t codePoint = lead & (0x3F >> more);
    for (int i = 0; i < more; i++) {
        if (at >= text.size()) return kReplacement;
        const auto byte = static_cast<unsigned char>(text[at]);
        // The second byte rules out longer forms than needed, surrogates and what lies beyond Unicode.
        unsigned char low = 0x80, high = 0xBF;
        if (i == 0) {
            if (lead == 0xE0) low = 0xA0;
            if (lead == 0xED) high = 0x9F;
            if (lead == 0xF0) low = 0x90;
            if (lead == 0xF4) high = 0x8F;
        }
        if (byte < low || byte > high) return kReplacement;
        codePoint = codePoint << 6 | (byte & 0x3F);
        at++;
    }
    return codePoint;
}

void append(std::string& text, char32_t c) {
    if (c > 0x10FFFF || isHighSurrogate(c) || isLowSurrogate(c)) c = kReplacement;
    if (c < 0x80) {
        text += char(c);
    } else if (c < 0x800) {
        text += {char(0xC0 | c >> 6), char(0x80 | (c & 0x3F))};
    } else if (c < 0x10000) {
        text += {char(0xE0 | c >> 12), char(0x80 | (c >> 6 & 0x3F)), char(0x80 | (c & 0x3F))};
    } else {
        text += {char(0xF0 | c >> 18), char(0x80 | (c >> 12 & 0x3F)), char(0x80 | (c >> 6 & 0x3F)),
                 char(0x80 | (c & 0x3F))};
    }
}

std::size_t length(std::string_view text) {
    std::size_t units = 0;
    for (std::size_t at = 0; at < text.size();) units += unitsOf(next(text, at));
    return units;
}

std::string_view cut(std::string_view text, std::size_t units) {
    std::size_t at = 0;
    while (at < text.size()) {
        std::size_t behind = at;
        const std::size_t size = unitsOf(next(text, behind));
        if (size > units) break;
        units -= size;
        at = behind;
    }
    return text.substr(0, at);
}

std::string repair(std::string_view text) {
    std::string repaired;
    repaired.reserve(text.size());
    for (std::size_t at = 0; at < text.size();) append(repaired, next(text, at));
    return repaired;
}

std::u16string toUtf16(std::string_view text) {
    std::u16string units;
    units.reserve(text.size());
    for (std::size_t at = 0; at < text.size();) {
        const char32_t c = next(text, at);
        if (c > 0xFFFF) {
            units += {char16_t(0xD7C0 + (c >> 10)), char16_t(0xDC00 | (c & 0x3FF))};
        } else {
            units += char16_t(c);
        }
    }
    return units;
}

std::string fromUtf16(std::u16string_view units) {
    std::string text;
    text.reserve(units.size());
    for (std::size_t i = 0; i < units.size(); i++) {
        char32_t c = units[i];
        if (isHighSurrogate(c) && i + 1 < units.size() && isLowSurrogate(units[i + 1])) {
            c = 0x10000 + ((c & 0x3FF) << 10 | (units[++i] & 0x3FF));
        }
        append(text, c); // a lone surrogate becomes U+FFFD
    }
    return text;
}

} // namespace QuenCore::Utf
