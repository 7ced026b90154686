#include "localserver/Form.h"

#include "core/HexDigit.h"
#include "core/Strings.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;

namespace {

std::optional<std::string> unescape(std::string_view text) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '%') {
            plain += text[i] == '+' ? ' ' : text[i];
            continue;
        }
        const int high = i + 2 < text.size() ? hexDigit(text[i + 1]) : -1;
        const int low = high >= 0 ? hexDigit(text[i + 2]) : -1;
        if (low < 0) return std::nullopt;
        plain += static_cast<char>(high * 16 + low);
        i += 2;
    }
    return plain;
}

} // namespace

std::optional<Form> parseForm(std::string_view body) {
    // A list of them takes sixteen times as much memory as the text.
    if (std::ranges::count(body, '&') > 2 * kMostFields) return std::nullopt;
    Form form;
    for (std::string_view field : Strings::split(body, '&')) {
        if (field.empty()) continue;
        const std::size_t equals = field.find('=');
        const auto name = unescape(field.substr(0, equals));
        const auto value = unescape(equals == std::string_view::npos ? "" : field.substr(equals + 1));
        if (!name || !value || std::ssize(form) == kMostFields) return std::nullopt;
        form[*name] = *value;
    }
    return form;
}

bool equalInConstantTime(std::string_view a, std::string_view b) {
    unsigned difference = a.size() != b.size();
    for (std::size_t i = 0; i < std::min(a.size(), b.size()); ++i)
        difference |= static_cast<unsigned char>(a[i] ^ b[i]);
    return difference == 0;
}

} // namespace localserver
