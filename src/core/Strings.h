// Small operations on texts. None depends on the device's language.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace QuenCore::Strings {

// Whatever Unicode calls white space.
bool isWhiteSpace(char32_t codePoint);
bool isLetter(char32_t codePoint);
bool isVisible(char32_t codePoint); // not white space, and no sign that only steers how others are drawn
inline bool isDigit(char c) { return c >= '0' && c <= '9'; }

std::string_view trim(std::string_view text);
std::string_view trimStart(std::string_view text);
std::string_view trimEnd(std::string_view text);

// Empty pieces count: "a,,b" has three, "" one. The pieces point into `text`.
std::vector<std::string_view> split(std::string_view text, char separator);

// Letter by letter, for every script.
std::string toLower(std::string_view text);
std::string toUpper(std::string_view text);
bool equalIgnoringCase(std::string_view a, std::string_view b);

std::string replaceAll(std::string_view text, std::string_view what, std::string_view with);

// For request bodies and URLs: all but A-Z a-z 0-9 and `kept` becomes "%XX".
inline constexpr std::string_view kKeptInRequests = "-_.!~*'()";
inline constexpr std::string_view kKeptInMail = "-_.~";
std::string escapeData(std::string_view text, std::string_view kept = kKeptInRequests);

} // namespace QuenCore::Strings
