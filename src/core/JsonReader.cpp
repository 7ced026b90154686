#include "core/Errors.h"
#include "core/FewBytes.h"
#include "core/Json.h"
#include "core/Nesting.h"
#include "core/NumberText.h"
#include "core/Strings.h"
#include "core/Utf.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <limits>
#include <new>

namespace QuenCore {

// Reads one text. The entries of open containers wait on a stack until their number is known; then the container gets
// them in one piece of memory.
class JsonReader {
public:
    explicit JsonReader(std::string_view text, bool asLists = false, std::int64_t* newKeys = nullptr)
        : begin_(text.data()), at_(begin_), end_(begin_ + text.size()), asLists_(asLists), newKeys_(newKeys) {
        if (text.starts_with("\xEF\xBB\xBF")) at_ += 3; // the byte-order mark of some editors
    }
    ~JsonReader() {
        while (used_ > 0) stack_[--used_].~Slot();
        ::operator delete(stack_);
    }

    Value root() {
        skipSpace();
        if (at_ == end_) return {};
        if (peek() == '{') return asLists_ ? Value(entries(1)) : Value(object(1));
        if (peek() == '[') return array(1);
        fail("expected an object or an array");
    }

private:
    using Slot = ASObject::Slot;

    char peek() const { return at_ < end_ ? *at_ : '\0'; }

    bool take(char c) {
        skipSpace();
        if (peek() != c) return false;
        at_++;
        return true;
    }

    void skipSpace() {
        while (at_ < end_ && (*at_ <= ' ' || *at_ == '/')) {
            if (*at_ == '/')
                skipComment();
            else if (*at_ == ' ' || *at_ == '\n' || *at_ == '\r' || *at_ == '\t')
                at_++;
            else
                return;
        }
    }

    void skipComment() {
        const std::string_view rest(at_, static_cast<std::size_t>(end_ - at_));
        const bool toLineEnd = rest.starts_with("//");
        if (!toLineEnd && !rest.starts_with("/*")) fail("unexpected /");
        const std::size_t close = rest.find(toLineEnd ? "\n" : "*/", 2);
        if (close == rest.npos && !toLineEnd) fail("comment without an end");
        at_ = close == rest.npos ? end_ : at_ + close + (toLineEnd ? 1 : 2);
    }

    // Reads a value onto the stack. Plain ones are made in their place there, which takes half the time of moving them.
    void push(const PooledKey* key, int depth) {
        // However short they are, each takes some 70 bytes. The longest battle's report has 3,000, a live one's 9,000.
        constexpr std::size_t kMostAsLists = 500'000, kMostWithKeys = 20'000;
        if ((asLists_ || newKeys_) && ++counted_ > (asLists_ ? kMostAsLists : kMostWithKeys)) fail("too many values");
        skipSpace();
        const char c = peek();
        if (c == '{' && asLists_) {
            ArrayRef nested = entries(depth + 1);
            new (place()) Slot{key, std::move(nested)};
        } else if (c == '{') {
            ObjectRef nested = object(depth + 1);
            new (place()) Slot{key, std::move(nested)};
        } else if (c == '[') {
            ArrayRef nested = array(depth + 1);
            new (place()) Slot{key, std::move(nested)};
        } else {
            new (place()) Slot{key, plain(c)};
        }
        used_++;
    }

    Slot* place() {
        if (used_ == capacity_) grow();
        return &stack_[used_];
    }

    void grow() {
        capacity_ = std::max<std::size_t>(64, 2 * capacity_);
        auto* stack = static_cast<Slot*>(::operator new(capacity_ * sizeof(Slot)));
        if (used_ > 0) std::memcpy(static_cast<void*>(stack), stack_, used_ * sizeof(Slot));
        ::operator delete(stack_);
        stack_ = stack;
    }

    Value plain(char first) {
        if (first == '"' || first == '\'') return text();
        if (Strings::isDigit(first) || first == '-') return number();
        if (word("true")) return true;
        if (word("false")) return false;
        if (word("null")) return {};
        fail("expected a value");
    }

    bool word(std::string_view wanted) {
        if (!std::string_view(at_, static_cast<std::size_t>(end_ - at_)).starts_with(wanted)) return false;
        at_ += wanted.size();
        return true;
    }

    ObjectRef object(int depth) {
        if (depth > Nesting::kDeepest) fail("nested too deeply");
        const std::size_t first = used_;
        at_++;
        if (!take('}')) {
            do {
                const PooledKey* name = key();
                if (!take(':')) fail("expected :");
                push(name, depth);
            } while (take(','));
            if (!take('}')) fail("expected , or }");
        }
        const auto count = static_cast<std::uint32_t>(used_ - first);
        ObjectRef object = ObjectRef::adopt(ASObject::allocate(std::max(1u, count)));
        object->fill(&stack_[first], count);
        used_ = first;
        return object;
    }

    ArrayRef array(int depth) {
        if (depth > Nesting::kDeepest) fail("nested too deeply");
        const std::size_t first = used_;
        at_++;
        if (!take(']')) {
            do push(nullptr, depth);
            while (take(','));
            if (!take(']')) fail("expected , or ]");
        }
        return arrayOf(first);
    }

    // An object's keys and values.
    ArrayRef entries(int depth) {
        if (depth > Nesting::kDeepest) fail("nested too deeply");
        const std::size_t first = used_;
        at_++;
        if (!take('}')) {
            do {
                skipSpace();
                if (peek() != '"' && peek() != '\'') fail("expected a key");
                push(nullptr, depth);
                if (!take(':')) fail("expected :");
                push(nullptr, depth);
            } while (take(','));
            if (!take('}')) fail("expected , or }");
        }
        return arrayOf(first);
    }

    // All that has come since then.
    ArrayRef arrayOf(std::size_t first) {
        const auto count = static_cast<std::uint32_t>(used_ - first);
        ArrayRef array = ArrayRef::adopt(ASArray::allocate(count));
        for (std::uint32_t i = 0; i < count; i++)
            std::memcpy(static_cast<void*>(&array->values_[i]), &stack_[first + i].value, sizeof(Value));
        array->length_ = count;
        used_ = first;
        return array;
    }

    const PooledKey* key() {
        skipSpace();
        if (peek() != '"' && peek() != '\'') fail("expected a key");
        const PooledKey* guess = last_ ? last_->follower() : nullptr;
        if (guess) {
            const std::string_view expected = guess->view();
            if (static_cast<std::size_t>(end_ - at_) > expected.size() + 1 && at_[expected.size() + 1] == *at_ &&
                FewBytes::equal(at_ + 1, expected.data(), expected.size())) {
                at_ += expected.size() + 2;
                return last_ = guess;
            }
        }
        std::string buffer;
        const std::string_view name = characters(buffer);
        if (newKeys_ && !PooledKey::find(name)) {
            constexpr std::size_t kLongest = 128;
            if (name.size() > kLongest || *newKeys_ <= 0) fail("too many new keys, or a long one");
            --*newKeys_;
        }
        const PooledKey* key = PooledKey::of(name);
        // Only texts that always stand as they are between quotes may be recognised without looking closer.
        if (last_ && key->view().find_first_of("\"'\\") == std::string_view::npos) last_->setFollower(key);
        return last_ = key;
    }

    Value text() {
        std::string buffer;
        return characters(buffer);
    }

    // What stands between the quotes: a part of the text as a rule, or made in `buffer`.
    std::string_view characters(std::string& buffer) {
        const char quote = *at_++;
        const char* const from = at_;
        for (; end_ - at_ >= 8; at_ += 8) {
            const std::uint64_t word = FewBytes::load(at_);
            const std::uint64_t special =
                FewBytes::equalTo(word, quote) | FewBytes::equalTo(word, '\\') | FewBytes::beyondAscii(word);
            if (special) {
                at_ += FewBytes::firstOf(special);
                break;
            }
        }
        while (at_ < end_ && *at_ != quote && *at_ != '\\' && static_cast<signed char>(*at_) >= 0) at_++;
        const auto count = static_cast<std::size_t>(at_ - from);
        if (peek() == quote) {
            at_++;
            return {from, count};
        }
        buffer.assign(from, count);
        while (at_ < end_ && *at_ != quote) {
            if (*at_ == '\\')
                escape(buffer);
            else
                buffer += *at_++;
        }
        if (at_ == end_) fail("text without an end");
        at_++;
        return buffer = Utf::repair(buffer);
    }

    void escape(std::string& text) {
        at_++;
        const char c = peek();
        at_++;
        switch (c) {
        case 'b': text += '\b'; return;
        case 'f': text += '\f'; return;
        case 'n': text += '\n'; return;
        case 'r': text += '\r'; return;
        case 't': text += '\t'; return;
        case '"':
        case '\'':
        case '\\':
        case '/': text += c; return;
        case 'u': break;
        default: fail("unknown escape");
        }
        char32_t unit = hexUnit();
        if (unit >= 0xD800 && unit < 0xDC00 && end_ - at_ >= 6 && at_[0] == '\\' && at_[1] == 'u') {
            const char* const second = at_;
            at_ += 2;
            const char32_t low = hexUnit();
            if (low >= 0xDC00 && low < 0xE000)
                unit = 0x10000 + ((unit - 0xD800) << 10) + (low - 0xDC00);
            else
                at_ = second;
        }
        Utf::append(text, unit >= 0xD800 && unit < 0xE000 ? 0xFFFD : unit); // half a pair is no letter
    }

    char32_t hexUnit() {
        unsigned unit = 0;
        const char* const from = at_;
        at_ += std::min<std::ptrdiff_t>(4, end_ - at_);
        if (at_ - from < 4 || std::from_chars(from, at_, unit, 16).ptr != at_) fail("expected four hexadecimal digits");
        return unit;
    }

    Value number() {
        const char* const from = at_;
        const bool negative = *at_ == '-';
        if (negative) at_++;

        std::uint64_t digits = 0; // all of the number's, without the point
        const char* const first = at_;
        const auto readDigits = [&] {
            if (!Strings::isDigit(peek())) fail("expected a digit");
            for (; at_ < end_ && Strings::isDigit(*at_); at_++)
                digits = digits * 10 + static_cast<std::uint64_t>(*at_ - '0');
        };
        readDigits();
        if (*first == '0' && at_ - first > 1) fail("number with a leading 0");
        std::ptrdiff_t count = at_ - first;
        int exponent = 0;
        if (peek() == '.') {
            const char* const point = at_++;
            readDigits();
            exponent = static_cast<int>(point + 1 - at_);
            count += at_ - point - 1;
        } else if (peek() != 'e' && peek() != 'E') {
            return whole(negative, digits, count);
        }
        if (peek() == 'e' || peek() == 'E') {
            at_++;
            const bool shrinks = peek() == '-';
            if (shrinks || peek() == '+') at_++;
            if (!Strings::isDigit(peek())) fail("expected a digit");
            int power = 0;
            for (; at_ < end_ && Strings::isDigit(*at_); at_++) power = std::min(100'000, power * 10 + (*at_ - '0'));
            exponent += shrinks ? -power : power;
        }
        // Always by way of a double. Where both parts are exact doubles, so is the rounding of their quotient.
        constexpr double kPowers[] = {1e0,  1e1,  1e2,  1e3,  1e4,  1e5,  1e6,  1e7,  1e8,  1e9,  1e10, 1e11,
                                      1e12, 1e13, 1e14, 1e15, 1e16, 1e17, 1e18, 1e19, 1e20, 1e21, 1e22};
        double real;
        if (count <= 19 && digits <= (1ull << 53) && exponent >= -22 && exponent <= 22) {
            real = static_cast<double>(digits);
            real = exponent < 0 ? real / kPowers[-exponent] : real * kPowers[exponent];
            if (negative) real = -real;
        } else {
            real = NumberText::parse<double>({from, static_cast<std::size_t>(at_ - from)});
        }
        return static_cast<float>(real);
    }

    // What 64 bits can't hold reads as 0.
    static Value whole(bool negative, std::uint64_t digits, std::ptrdiff_t count) {
        constexpr std::uint64_t kLargest = std::numeric_limits<std::int64_t>::max();
        if (count > 19 || digits > kLargest + negative) return 0;
        const auto number = static_cast<std::int64_t>(negative ? -digits : digits);
        if (number == static_cast<std::int32_t>(number)) return static_cast<std::int32_t>(number);
        return number;
    }

    [[noreturn]] void fail(const char* what) const {
        const auto line = 1 + std::count(begin_, std::min(at_, end_), '\n');
        throw FormatError("JSON line " + std::to_string(line) + ": " + what);
    }

    const char* const begin_;
    const char* at_;
    const char* const end_;
    const bool asLists_;
    std::size_t counted_ = 0;         // values from outside
    std::int64_t* const newKeys_;     // how many it may still bring; null: any number
    const PooledKey* last_ = nullptr; // the key read last

    Slot* stack_ = nullptr;
    std::size_t used_ = 0;
    std::size_t capacity_ = 0;
};

Value Json::decode(std::string_view text) { return JsonReader(text).root(); }
Value Json::decode(std::string_view text, std::int64_t& newKeys) { return JsonReader(text, false, &newKeys).root(); }
Value Json::decodeAsLists(std::string_view text) { return JsonReader(text, true).root(); }

const Value& Json::entry(const Value& list, std::string_view key) {
    static const Value none{};
    if (!list.isArray()) return none;
    const ASArray& entries = *list.array();
    for (std::int32_t i = 0; i + 1 < entries.length(); i += 2)
        if (entries.get(i).isText() && entries.get(i).text() == key) return entries.get(i + 1);
    return none;
}

} // namespace QuenCore
