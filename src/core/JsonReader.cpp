#include "core/Errors.h"
#include "core/Json.h"
#include "core/Utf.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>

namespace QuenCore::Json {

namespace {

constexpr int kDeepest = 1000;

class Reader {
public:
    explicit Reader(std::string_view text) : text_(text) {}

    Value root() {
        skipSpace();
        if (at_ == text_.size()) return {};
        if (text_[at_] != '{' && text_[at_] != '[') fail("expected an object or an array");
        return value(0);
    }

private:
    char peek() const { return at_ < text_.size() ? text_[at_] : '\0'; }

    bool take(char c) {
        skipSpace();
        if (peek() != c) return false;
        at_++;
        return true;
    }

    void skipSpace() {
        for (;; at_++) {
            const char c = peek();
            if (c == '/')
                skipComment();
            else if (c != ' ' && c != '\n' && c != '\r' && c != '\t')
                return;
        }
    }

    // Stops at its last character.
    void skipComment() {
        const std::string_view mark = text_.substr(at_, 2);
        if (mark != "//" && mark != "/*") fail("unexpected /");
        const std::string_view close = mark == "//" ? "\n" : "*/";
        const std::size_t end = text_.find(close, at_ + 2);
        if (end == text_.npos && mark == "/*") fail("comment without an end");
        at_ = end == text_.npos ? text_.size() - 1 : end + close.size() - 1;
    }

    Value value(int depth) {
        skipSpace();
        if (depth > kDeepest) fail("nested too deeply");
        const char c = peek();
        if (c == '{') return object(depth);
        if (c == '[') return array(depth);
        if (c == '"' || c == '\'') return string();
        if (c == '-' || (c >= '0' && c <= '9')) return number();
        if (word("true")) return true;
        if (word("false")) return false;
        if (word("null")) return {};
        fail("expected a value");
    }

    bool word(std::string_view wanted) {
        if (text_.substr(at_, wanted.size()) != wanted) return false;
        at_ += wanted.size();
        return true;
    }

    Value object(int depth) {
        ObjectRef object = ASObject::make();
        at_++;
        if (take('}')) return object;
        do {
            skipSpace();
            if (peek() != '"' && peek() != '\'') fail("expected a key");
            const std::string key = string();
            if (!take(':')) fail("expected :");
            object->put(key, value(depth + 1));
        } while (take(','));
        if (!take('}')) fail("expected , or }");
        return object;
    }

    Value array(int depth) {
        ArrayRef array = ASArray::make();
        at_++;
        if (take(']')) return array;
        do array->push(value(depth + 1));
        while (take(','));
        if (!take(']')) fail("expected , or ]");
        return array;
    }

    std::string string() {
        const char quote = text_[at_++];
        std::string text;
        for (; peek() != quote; at_++) {
            if (at_ >= text_.size()) fail("text without an end");
            if (peek() == '\\')
                escape(text);
            else
                text += peek();
        }
        at_++;
        return Utf::repair(text);
    }

    // Stops at its last character.
    void escape(std::string& text) {
        at_++;
        switch (peek()) {
        case 'b': text += '\b'; return;
        case 'f': text += '\f'; return;
        case 'n': text += '\n'; return;
        case 'r': text += '\r'; return;
        case 't': text += '\t'; return;
        case '"':
        case '\'':
        case '\\':
        case '/': text += peek(); return;
        case 'u': break;
        default: fail("unknown escape");
        }
        char32_t unit = hex();
        if (unit >= 0xD800 && unit < 0xDC00 && text_.substr(at_ + 1, 2) == "\\u") {
            const std::size_t behind = at_;
            at_ += 2;
            const char32_t low = hex();
            if (low >= 0xDC00 && low < 0xE000)
                unit = 0x10000 + ((unit - 0xD800) << 10) + (low - 0xDC00);
            else
                at_ = behind;
        }
        Utf::append(text, unit >= 0xD800 && unit < 0xE000 ? 0xFFFD : unit);
    }

    char32_t hex() {
        const std::string_view digits = text_.substr(at_ + 1, 4);
        unsigned unit = 0;
        const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), unit, 16);
        if (error != std::errc() || end != digits.data() + 4) fail("expected four hexadecimal digits");
        at_ += 4;
        return unit;
    }

    Value number() {
        const std::size_t from = at_;
        const auto digits = [&] {
            if (peek() < '0' || peek() > '9') fail("expected a digit");
            while (peek() >= '0' && peek() <= '9') at_++;
        };
        if (peek() == '-') at_++;
        if (peek() == '0')
            at_++;
        else
            digits();
        bool whole = true;
        if (peek() == '.') {
            at_++;
            whole = false;
            digits();
        }
        if (peek() == 'e' || peek() == 'E') {
            at_++;
            whole = false;
            if (peek() == '+' || peek() == '-') at_++;
            digits();
        }
        const std::string_view text = text_.substr(from, at_ - from);
        if (!whole) return static_cast<float>(std::strtod(std::string(text).c_str(), nullptr));
        std::int64_t integer = 0;
        if (std::from_chars(text.data(), text.data() + text.size(), integer).ec != std::errc()) return 0;
        if (integer == static_cast<std::int32_t>(integer)) return static_cast<std::int32_t>(integer);
        return integer;
    }

    [[noreturn]] void fail(const char* what) const {
        const std::string_view before = text_.substr(0, at_);
        const auto line = 1 + std::count(before.begin(), before.end(), '\n');
        throw FormatError("JSON line " + std::to_string(line) + ": " + what);
    }

    std::string_view text_;
    std::size_t at_ = 0;
};

} // namespace

Value decode(std::string_view text) { return Reader(text).root(); }

} // namespace QuenCore::Json
