#include "core/Secrets.h"

#include <algorithm>
#include <array>

namespace QuenCore {
namespace {

constexpr std::array kSecretKeys{"session", "extrainfo", "receipt"};
constexpr std::array kSecretEndings{"secret", "token", "password", "loginhash", "sessionid"};

bool isSecretKey(std::string_view word) {
    std::string lower(word);
    std::transform(lower.begin(), lower.end(), lower.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; });
    return std::find(kSecretKeys.begin(), kSecretKeys.end(), lower) != kSecretKeys.end() ||
           std::any_of(kSecretEndings.begin(), kSecretEndings.end(),
                       [&](const char* end) { return lower.ends_with(end); });
}

bool isWordLetter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
}

// Walks the text, copying it, and leaves the values of secret keys out.
class Masker {
public:
    explicit Masker(std::string_view text) : text(text) { result.reserve(text.size()); }

    std::string run() {
        while (at < text.size()) {
            if (isEscape()) {
                copyTo(at + 3);
            } else if (isWordLetter(text[at])) {
                size_t end = at;
                while (end < text.size() && isWordLetter(text[end])) end++;
                bool secret = isSecretKey(text.substr(at, end - at));
                copyTo(end);
                if (secret) maskValue();
            } else {
                copyTo(at + 1);
            }
        }
        return std::move(result);
    }

private:
    void copyTo(size_t end) {
        end = std::min(end, text.size());
        result += text.substr(at, end - at);
        at = end;
    }

    // "%22" and the like: the text may be a request body.
    bool isEscape() const { return text[at] == '%' && at + 2 < text.size(); }

    size_t skipSpaces(size_t i) const {
        while (i < text.size() && (text[i] == ' ' || text[i] == '\t' || text[i] == '\n' || text[i] == '\r')) i++;
        return i;
    }

    // Past a quote mark that closes or opens a text; JSON inside JSON has backslashes before it.
    size_t skipQuote(size_t i) const {
        size_t quote = i;
        while (quote < text.size() && text[quote] == '\\') quote++;
        return quote < text.size() && (text[quote] == '"' || text[quote] == '\'') ? quote + 1 : i;
    }

    void maskValue() {
        if (text.substr(at).starts_with("%22") || text.substr(at).starts_with("%5C")) {
            replaceTo(endOfField(at)); // JSON in a request body
            return;
        }
        size_t separator = skipSpaces(skipQuote(at));
        if (separator >= text.size() || (text[separator] != ':' && text[separator] != '=')) return;
        copyTo(skipSpaces(separator + 1));
        if (text.substr(at).starts_with("null")) return;
        replaceTo(endOfValue(at, text[separator]));
    }

    void replaceTo(size_t end) {
        if (end > at) result += "***";
        at = end;
    }

    size_t endOfField(size_t i) const { return std::min(text.find_first_of("& \t\r\n\"", i), text.size()); }

    size_t endOfValue(size_t i, char separator) const {
        if (size_t inside = skipQuote(i); inside > i) return endOfText(i, inside);
        if (i < text.size() && (text[i] == '{' || text[i] == '[')) return endOfBrackets(i);
        if (separator == '=') return endOfField(i);
        return std::min(text.find_first_of(",}]\"' \t\r\n", i), text.size());
    }

    // An opening mark with 0, 1, 3 ... backslashes tells how often the text was escaped. A mark inside the text, or a
    // backslash at its end, changes the count before the next mark by a power of two that this level can tell.
    size_t endOfText(size_t begin, size_t inside) const {
        const size_t opening = inside - 1 - begin;
        size_t backslashes = 0;
        for (size_t i = inside; i < text.size(); i++) {
            if (text[i] == '\\') {
                backslashes++;
            } else {
                if (text[i] == text[inside - 1] && backslashes % (2 * opening + 2) == opening) return i + 1;
                backslashes = 0;
            }
        }
        return text.size();
    }

    size_t endOfBrackets(size_t i) const {
        size_t depth = 0;
        while (i < text.size()) {
            if (size_t inside = skipQuote(i); inside > i) {
                i = endOfText(i, inside);
                continue;
            }
            if (text[i] == '{' || text[i] == '[') depth++;
            if ((text[i] == '}' || text[i] == ']') && --depth == 0) return i + 1;
            i++;
        }
        return text.size();
    }

    std::string_view text;
    size_t at = 0;
    std::string result;
};

} // namespace

std::string maskSecrets(std::string_view text) { return Masker(text).run(); }

} // namespace QuenCore
