#include "core/Convert.h"
#include "core/Culture.h"
#include "core/Errors.h"
#include "core/NumberText.h"
#include "core/Strings.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <vector>

namespace QuenCore::NumberText {

namespace {

// A plain decimal number that can be cut and shifted.
class Decimal {
public:
    explicit Decimal(std::string_view text) : negative(text.starts_with('-')) {
        if (negative) text.remove_prefix(1);
        const std::size_t point = std::min(text.find('.'), text.size());
        digits_ = text.substr(0, point);
        point_ = digits_.size();
        if (point < text.size()) digits_ += text.substr(point + 1);
    }

    bool negative;
    bool isZero() const { return digits_.find_first_not_of('0') == digits_.npos; }
    void timesHundred() {
        point_ += 2;
        if (digits_.size() < point_) digits_.resize(point_, '0');
    }

    // Halves away from zero.
    void round(std::size_t decimals) {
        const std::size_t end = point_ + decimals;
        if (end >= digits_.size()) return;
        const bool up = digits_[end] >= '5';
        digits_.resize(end);
        if (!up) return;
        std::size_t at = end;
        while (at > 0 && digits_[at - 1] == '9') digits_[--at] = '0';
        if (at > 0) {
            digits_[at - 1]++;
        } else {
            digits_.insert(0, 1, '1');
            point_++;
        }
    }

    // With at least so many digits on either side of the point.
    std::string text(std::size_t whole, std::size_t decimals) const {
        std::string before = digits_.substr(0, point_), after = digits_.substr(point_);
        before.erase(0, std::min(before.find_first_not_of('0'), before.size()));
        after.erase(after.find_last_not_of('0') + 1);
        if (before.size() < whole) before.insert(0, whole - before.size(), '0');
        if (after.size() < decimals) after.resize(decimals, '0');
        return after.empty() ? before : before + '.' + after;
    }

private:
    std::string digits_;
    std::size_t point_; // so many digits stand before it
};

// One of the parts of a pattern between ";": text around a group of "0" (always a digit), "#" (a digit if need be),
// ".".
struct Section {
    explicit Section(std::string_view form) {
        const std::size_t from = std::min(form.find_first_of("0#."), form.size());
        const std::size_t to = std::max(from, form.find_last_of("0#.") + 1);
        const std::string_view group = form.substr(from, to - from);
        before = form.substr(0, from);
        after = form.substr(to);
        percent = form.find('%') != form.npos;
        hasDigits = !group.empty();
        const std::size_t point = std::min(group.find('.'), group.size());
        const std::size_t firstZero = std::min(group.find('0'), point);
        whole = point - firstZero;
        if (point < group.size()) {
            const std::string_view fraction = group.substr(point + 1);
            most = fraction.size();
            least = fraction.find_last_of('0') + 1;
        }
    }

    std::string_view before, after;
    bool percent, hasDigits;
    std::size_t whole, least = 0, most = 0; // digits before the point; behind it
};

std::string hexadecimal(std::int64_t number, std::size_t kindDigits, std::size_t least) {
    char buffer[16];
    const char* const end = std::to_chars(buffer, std::end(buffer), static_cast<std::uint64_t>(number), 16).ptr;
    std::string text(static_cast<const char*>(buffer), end);
    if (text.size() > kindDigits) text.erase(0, text.size() - kindDigits); // of a negative 32-bit number
    std::transform(text.begin(), text.end(), text.begin(), [](char c) { return c >= 'a' ? char(c - 'a' + 'A') : c; });
    if (text.size() < least) text.insert(0, least - text.size(), '0');
    return text;
}

} // namespace

std::string pattern(std::string_view decimal, std::string_view form) {
    const std::vector<std::string_view> forms = Strings::split(form, ';');
    Decimal number(decimal);
    const bool ownForm = number.negative && forms.size() > 1 && !forms[1].empty();
    Section section(forms[ownForm ? 1 : 0]);
    if (section.percent) number.timesHundred();
    number.round(section.most);
    if (number.isZero()) section = Section(forms[forms.size() > 2 ? 2 : 0]);

    std::string text = number.negative && !ownForm && !number.isZero() ? "-" : "";
    text += section.before;
    if (section.hasDigits) text += number.text(section.whole, section.least);
    return text += section.after;
}

std::string format(const Value& value, std::string_view form) {
    std::string decimal;
    switch (value.kind()) {
    case Value::Kind::Int32:
    case Value::Kind::Int64:
    case Value::Kind::UInt32: decimal = value.ToString(); break;
    case Value::Kind::Float:
    case Value::Kind::Double:
        if (!std::isfinite(Convert::toDouble(value))) return value.ToString();
        decimal = value.is<float>() ? plain(value.as<float>()) : plain(value.as<double>());
        break;
    default: return value.ToString();
    }
    if (form.empty()) return value.ToString();

    const std::string_view digits = form.substr(1);
    const bool hasCount = !digits.empty() && digits.size() <= 2 && digits.find_first_not_of("0123456789") == form.npos;
    const auto count = [&](int otherwise) { return hasCount ? parse<std::int32_t>(digits) : otherwise; };
    if (hasCount || digits.empty()) {
        switch (form[0]) {
        case 'D':
        case 'd': return pattern(decimal, std::string(static_cast<std::size_t>(count(1)), '0'));
        case 'F':
        case 'f': return pattern(decimal, "0." + std::string(static_cast<std::size_t>(count(2)), '0'));
        case 'N':
        case 'n': return Culture::number(Convert::toDouble(value), count(2));
        case 'P':
        case 'p': return Culture::percent(Convert::toDouble(value), count(2));
        case 'X':
            return hexadecimal(Convert::toInt64(value), value.is<std::int64_t>() ? 16 : 8,
                               static_cast<std::size_t>(count(1)));
        default: break;
        }
    }
    return pattern(decimal, form);
}

std::string fill(std::string_view form, std::span<const Value> arguments) {
    const auto fail = [form](const char* what) {
        throw FormatError(std::string(what) + " in \"" + std::string(form) + '"');
    };
    std::string text;
    for (std::size_t at = 0; at < form.size(); at++) {
        const char c = form[at];
        if (c != '{' && c != '}') {
            text += c;
        } else if (at + 1 < form.size() && form[at + 1] == c) {
            text += c;
            at++;
        } else {
            const std::size_t end = form.find('}', at);
            if (c == '}' || end == form.npos) fail("unpaired brace");
            const std::string_view place = form.substr(at + 1, end - at - 1);
            const std::size_t colon = std::min(place.find(':'), place.size());
            const auto index = tryParse<std::uint32_t>(place.substr(0, colon));
            if (!index || *index >= arguments.size()) fail("no such argument");
            text += format(arguments[*index], place.substr(std::min(colon + 1, place.size())));
            at = end;
        }
    }
    return text;
}

} // namespace QuenCore::NumberText
