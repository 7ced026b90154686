#include "core/Strings.h"

#include "core/Utf.h"

#include <algorithm>
#include <array>
#include <unicode/uchar.h>

namespace QuenCore::Strings {
namespace {

constexpr bool isAscii(char c) { return static_cast<unsigned char>(c) < 0x80; }
constexpr char asciiLower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; }
constexpr char asciiUpper(char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; }

template<class Ascii, class Unicode>
std::string mapLetters(std::string_view text, Ascii ascii, Unicode unicode) {
    std::string mapped;
    mapped.reserve(text.size());
    for (std::size_t at = 0; at < text.size();) {
        if (isAscii(text[at])) {
            mapped += ascii(text[at++]);
        } else {
            Utf::append(mapped, char32_t(unicode(UChar32(Utf::next(text, at)))));
        }
    }
    return mapped;
}

// Start of the code point that ends before `end`.
std::size_t previous(std::string_view text, std::size_t end) {
    std::size_t begin = end - 1;
    while (begin > 0 && end - begin < 4 && (text[begin] & 0xC0) == 0x80) begin--;
    return begin;
}

} // namespace

bool isWhiteSpace(char32_t c) { return u_isUWhiteSpace(UChar32(c)); }
bool isLetter(char32_t c) { return u_isalpha(UChar32(c)); }
bool isVisible(char32_t c) {
    // Braille without dots, the place of something that isn't text, and a note without a head: fonts leave them empty.
    // Private letters mean nothing: fonts have other pictures there.
    constexpr std::u32string_view kEmpty = U"\u2800\uFFFC\U0001D159";
    return u_isgraph(UChar32(c)) && u_charType(UChar32(c)) != U_PRIVATE_USE_CHAR &&
           !u_hasBinaryProperty(UChar32(c), UCHAR_DEFAULT_IGNORABLE_CODE_POINT) && kEmpty.find(c) == kEmpty.npos;
}

std::string_view trimStart(std::string_view text) {
    std::size_t begin = 0;
    while (begin < text.size()) {
        std::size_t behind = begin;
        if (!isWhiteSpace(Utf::next(text, behind))) break;
        begin = behind;
    }
    return text.substr(begin);
}

std::string_view trimEnd(std::string_view text) {
    while (!text.empty()) {
        const std::size_t last = previous(text, text.size());
        std::size_t at = last;
        if (!isWhiteSpace(Utf::next(text, at)) || at != text.size()) break;
        text = text.substr(0, last);
    }
    return text;
}

std::string_view trim(std::string_view text) { return trimEnd(trimStart(text)); }

std::vector<std::string_view> split(std::string_view text, char separator) {
    std::vector<std::string_view> pieces;
    std::size_t begin = 0;
    for (std::size_t end; (end = text.find(separator, begin)) != text.npos; begin = end + 1) {
        pieces.push_back(text.substr(begin, end - begin));
    }
    pieces.push_back(text.substr(begin));
    return pieces;
}

std::string toLower(std::string_view text) { return mapLetters(text, asciiLower, u_tolower); }
std::string toUpper(std::string_view text) { return mapLetters(text, asciiUpper, u_toupper); }

bool equalIgnoringCase(std::string_view a, std::string_view b) {
    if (std::all_of(a.begin(), a.end(), isAscii) && std::all_of(b.begin(), b.end(), isAscii)) {
        return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                          [](char x, char y) { return asciiLower(x) == asciiLower(y); });
    }
    return toUpper(a) == toUpper(b);
}

std::string replaceAll(std::string_view text, std::string_view what, std::string_view with) {
    if (what.empty()) return std::string(text);
    std::string replaced;
    std::size_t begin = 0;
    for (std::size_t found; (found = text.find(what, begin)) != text.npos; begin = found + what.size()) {
        replaced += text.substr(begin, found - begin);
        replaced += with;
    }
    return replaced += text.substr(begin);
}

std::string escapeData(std::string_view text, std::string_view kept) {
    std::array<bool, 256> isKept{};
    for (int c = 0; c < 256; c++)
        isKept[std::size_t(c)] = (c >= '0' && c <= '9') || asciiLower(char(c)) != asciiUpper(char(c));
    for (const char c : kept) isKept[static_cast<unsigned char>(c)] = true;

    // Requests have megabytes: their memory is taken once.
    std::size_t size = 0;
    for (const char c : text) size += isKept[static_cast<unsigned char>(c)] ? 1 : 3;
    std::string escaped(size, '%');
    char* next = escaped.data();
    for (const char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        if (isKept[byte]) {
            *next++ = c;
        } else {
            next[1] = "0123456789ABCDEF"[byte >> 4];
            next[2] = "0123456789ABCDEF"[byte & 15];
            next += 3;
        }
    }
    return escaped;
}

} // namespace QuenCore::Strings
