#include "datacheck/Tests.h"

#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Errors.h"
#include "core/NumberText.h"

#include <algorithm>
#include <limits>

namespace datacheck {

namespace {

constexpr double kInfinite = std::numeric_limits<double>::infinity();

std::string unknown(const std::string& kind, std::string_view id) {
    return "there is no " + kind + " \"" + std::string(id) + '"';
}

std::string wrongName(const Value& value, const std::string& kind, DataCheck& data) {
    if (!value.isText()) return "should be the name of a " + kind;
    const std::string_view id = value.text();
    return id.empty() || data.has(kind, id) ? "" : unknown(kind, id);
}

std::string wrongModel(const Value& value, const DataCheck& data) {
    if (!value.isText()) return "should be the name of a model";
    const std::string name(value.text());
    return name.empty() || data.hasResource(name + ".glb") ? "" : unknown("model", name);
}

template<class Fits>
Test number(const char* wanted, double bound, const Fits& fits) {
    return [=](const Place& place, DataCheck&) -> std::string {
        try {
            const double number = Convert::toDouble(*place.value);
            return fits(number) ? ""
                                : NumberText::general(number) + " should be " + wanted + NumberText::general(bound);
        } catch (const Error&) {
            return "should be a number";
        }
    };
}

bool contains(const std::vector<std::string_view>& words, std::string_view word) {
    return std::ranges::find(words, word) != words.end();
}

} // namespace

Test needed() {
    const auto isThere = [](const Place& place, DataCheck&) {
        const Value* value = place.value;
        const bool isEmpty = !value || value->isNull() || (value->isText() && value->text().empty());
        return std::string(isEmpty ? "is missing" : "");
    };
    return {isThere, true};
}

Test in(std::string kind) {
    return
        [kind = std::move(kind)](const Place& place, DataCheck& data) { return wrongName(*place.value, kind, data); };
}

Test keyIn(std::string kind) {
    const auto isKnown = [kind = std::move(kind)](const Place& place, DataCheck& data) {
        return data.has(kind, place.key) ? "" : unknown(kind, place.key);
    };
    return {isKnown, true};
}

Test unitOfLevel() {
    return [](const Place& place, DataCheck& data) -> std::string {
        if (!place.value->isText()) return "should be a unit";
        const std::string_view unit = place.value->text(), type = unit.substr(0, unit.find('_'));
        return data.has("unit", type) ? "" : unknown("unit", type);
    };
}

Test atLeast(double least) {
    return number("at least ", least, [=](double number) { return number >= least; });
}
Test above(double bound) {
    return number("above ", bound, [=](double number) { return number > bound; });
}
Test between(double least, double most) {
    const Test low = atLeast(least);
    const Test high = number("at most ", most, [=](double number) { return number <= most; });
    return [=](const Place& place, DataCheck& data) {
        const std::string wrong = low(place, data);
        return wrong.empty() ? high(place, data) : wrong;
    };
}

Test rising(std::string key) {
    return [key = std::move(key)](const Place& place, DataCheck&) -> std::string {
        if (!place.value->isArray()) return "";
        double last = -kInfinite;
        for (std::int32_t i = 0; i < place.value->array()->length(); ++i) {
            const ASObject* row = place.value->array()->get(i).object();
            const double number = row ? row->getDouble(key, 0) : 0;
            if (number < last) return "\"" + key + "\" falls in row " + std::to_string(i);
            last = number;
        }
        return "";
    };
}

Test oneOf(std::vector<std::string_view> words) {
    return [words = std::move(words)](const Place& place, DataCheck&) -> std::string {
        const bool fits = place.value->isText() && contains(words, place.value->text());
        return fits ? "" : '"' + place.value->ToString() + "\" isn't possible here";
    };
}

Test keyOneOf(std::vector<std::string_view> words) {
    const auto isRead = [words = std::move(words)](const Place& place, DataCheck&) {
        return contains(words, place.key) ? std::string() : "nobody reads this key";
    };
    return {isRead, true};
}

Test model() {
    return [](const Place& place, DataCheck& data) { return wrongModel(*place.value, data); };
}

Test effect() {
    return [](const Place& place, DataCheck& data) -> std::string {
        if (!place.value->isObject()) return wrongModel(*place.value, data);
        const ASObject& parts = *place.value->object();
        const std::string wrong = parts.get("name").isNull() ? "" : wrongModel(parts.get("name"), data);
        return !wrong.empty() || parts.get("sound").isNull() ? wrong : wrongName(parts.get("sound"), "sound", data);
    };
}

Test symbol(std::string movie) {
    return [movie = std::move(movie)](const Place& place, DataCheck& data) -> std::string {
        if (!place.value->isText()) return "should be the name of a symbol";
        const std::string text(place.value->text());
        const std::size_t colon = text.find(':');
        const ObjectRef symbols = data.file(colon == text.npos ? movie : text.substr(0, colon));
        const std::string name = text.substr(colon == text.npos ? 0 : colon + 1);
        return name.empty() || !symbols || symbols->hasOwnProperty(name) ? "" : unknown("symbol", text);
    };
}

} // namespace datacheck
