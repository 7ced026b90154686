/*
 * Brings items of a movie file into merged form: repeats those with "copies", lays styles and
 * changes from outside over one another, and reports keys that don't belong. The work is done on
 * clones and new objects, so what was read from the file stays as it is. Changes are narrowed step
 * by step with below() on the way down to a child, until own() yields what concerns the item
 * itself, and withStyles puts that on top. The running total of copies belongs to one Items object
 * and spans its calls.
 */
#include "platform/movie/format/Items.h"

#include "core/Convert.h"
#include "core/Errors.h"

#include <set>

namespace movie {

using QuenCore::ArrayRef;
using QuenCore::ASArray;
using QuenCore::ASObject;
using QuenCore::ObjectRef;
using QuenCore::Value;

namespace {

// The order decides: kindOf takes the first of these that an item has, so one with both "clip" and
// "rect" is a clip.
constexpr std::string_view kKinds[] = {"clip", "of",     "text",  "image",  "rect",  "oval",
                                       "poly", "button", "strip", "states", "scroll"};
// The first limit holds for a single "copies" rule, the second for everything that one Items
// object makes.
constexpr int kMostCopies = 1000, kMostItems = 20000;

using Keys = std::set<std::string_view>;

// The sets are built once and live as long as the program, so the reference stays valid. An
// unknown or empty kind gets the keys of "clip".
const Keys& keysOf(std::string_view kind) {
    static const Keys all = {"at",    "mid",  "scale", "rot",    "matrix", "alpha", "show", "gray",
                             "tint",  "add",  "mask",  "window", "grid",   "mouse", "hit",  "camera",
                             "spill", "data", "lay",   "style",  "copies", "on",    "keys", "name"};
    static const Keys clip = {"kids", "frames", "sounds", "actions", "layout", "profiles"};
    static const Keys text = {"say", "key", "font", "color", "edge", "align", "lines", "fit", "edit", "max"};
    static const Keys shape = {"r", "line"};
    const auto join = [](std::initializer_list<Keys> sets, const Keys& more) {
        Keys joined = more;
        for (const Keys& set : sets) joined.insert(set.begin(), set.end());
        return joined;
    };
    static const std::pair<std::string_view, Keys> kinds[] = {
        {"clip", join({all, clip}, {})},
        {"of", join({all}, {"set"})},
        {"text", join({all, text}, {})},
        {"image", all},
        {"rect", join({all, shape}, {})},
        {"oval", join({all, shape}, {})},
        {"poly", join({all, shape}, {"pts"})},
        {"button", join({all, clip, text, shape}, {"fill", "txt", "looks", "alert", "under", "over"})},
        {"strip", join({all, clip, shape}, {"back", "fill", "by", "way"})},
        {"states", join({all, clip, shape}, {"each"})},
        {"scroll", join({all, clip}, {})},
    };
    for (const auto& [name, keys] : kinds)
        if (name == kind) return keys;
    return kinds[0].second;
}

// "{0}" counts from 0, "{1}" from 1, "{01}" from 1 with two digits; "{}" is the copy's own text.
std::string fillIn(std::string_view text, int number, std::string_view own) {
    std::string filled;
    while (!text.empty()) {
        // Without a '{' the search for '}' starts at npos and fails too, so one test covers both.
        const std::size_t open = text.find('{'), close = text.find('}', open);
        if (close == std::string_view::npos) break;
        const std::string_view inside = text.substr(open + 1, close - open - 1);
        filled += text.substr(0, open);
        if (inside.empty()) {
            filled += own;
        } else if (inside.find_first_not_of("0123456789") == std::string_view::npos && inside.size() < 5) {
            // At most four digits get here, which keeps stoi in range. For the copy with number 0,
            // "{01}" gives "01"; for number 9 it gives "10" without padding.
            const std::string digits = std::to_string(number + std::stoi(std::string(inside)));
            filled.append(inside.size() > digits.size() ? inside.size() - digits.size() : 0, '0');
            filled += digits;
        } else {
            filled += text.substr(open, close - open + 1);
        }
        text.remove_prefix(close + 1);
    }
    return filled += text;
}

// Copies lists and objects all the way down, so no two copies share one. Keys are filled in as
// well as values, and a text stays a text: "{0}" becomes "0", not a number.
Value fillInAll(const Value& value, int number, std::string_view own) {
    if (value.isText()) return Value(fillIn(value.text(), number, own));
    if (value.isArray()) {
        const ArrayRef copy = ASArray::make();
        for (const Value& element : *value.array()) copy->push(fillInAll(element, number, own));
        return copy;
    }
    if (!value.isObject()) return value;
    const ObjectRef copy = ASObject::make();
    for (const auto& [key, element] : *value.object())
        copy->put(fillIn(key, number, own), fillInAll(element, number, own));
    return copy;
}

} // namespace

std::string mergeFonts(const Value& below, const Value& above) {
    // Finds the first word that starts with a digit, or the first that doesn't. Further words of
    // the same sort are dropped.
    const auto part = [](const std::string& font, bool number) {
        for (std::size_t at = 0; at < font.size();) {
            const std::size_t end = std::min(font.find(' ', at), font.size());
            if (end > at && (std::isdigit(static_cast<unsigned char>(font[at])) != 0) == number)
                return font.substr(at, end - at);
            at = end + 1;
        }
        return std::string();
    };
    const std::string lower = below.ToString(), upper = above.ToString();
    std::string font;
    // The name comes before the size: "head 42" below and "30" above give "head 30".
    for (const bool number : {false, true}) {
        const std::string chosen = part(upper, number).empty() ? part(lower, number) : part(upper, number);
        if (!font.empty() && !chosen.empty()) font += ' ';
        font += chosen;
    }
    return font;
}

// ---- changes

void Changes::add(const Value& set) {
    if (!set.isObject()) return;
    for (const auto& [path, keys] : *set.object())
        if (keys.isObject() && !path.starts_with("//")) list.emplace_back(path, ObjectRef(keys.object()));
}

Changes Changes::below(std::string_view name) const {
    Changes inner;
    // Entries with an empty path belong to the item itself, so a child without a name must not
    // match them.
    if (name.empty()) return inner;
    // For "door", the path "door" becomes "" and "door/knob" becomes "knob". The test for '/'
    // keeps "doorway" out.
    for (const auto& [path, keys] : list) {
        const std::string_view view = path;
        if (view == name)
            inner.list.emplace_back("", keys);
        else if (view.starts_with(name) && view.size() > name.size() && view[name.size()] == '/')
            inner.list.emplace_back(view.substr(name.size() + 1), keys);
    }
    return inner;
}

ObjectRef Changes::own() const {
    ObjectRef all;
    for (const auto& [path, keys] : list) {
        if (!path.empty()) continue;
        if (!all) all = ASObject::make();
        // Entries are taken in the order they were added, so a later one replaces the same key of
        // an earlier one.
        for (const auto& [key, value] : *keys) all->put(key, value);
    }
    return all;
}

// ---- items

std::string_view Items::kindOf(const ASObject& item) {
    for (const std::string_view kind : kKinds)
        if (item.find(kind)) return kind;
    return {};
}

std::string Items::nameOf(const ASObject& item) {
    const std::string_view kind = kindOf(item);
    // These kinds keep something else under their own key, so their name stands in "name". For the
    // others the key's value is the name, as in {"clip": "door"}.
    const bool named = kind == "of" || kind == "image" || kind == "rect" || kind == "oval" || kind == "poly";
    const Value& name = item.get(named ? "name" : kind);
    return name.isText() ? std::string(name.text()) : std::string();
}

void Items::checkKeys(const ASObject& item) const {
    const std::string_view kind = kindOf(item);
    const Keys& known = keysOf(kind);
    // Keys with a leading space are made by the program, like the " step" that copies() adds, and
    // are no mistake of the file.
    for (const auto& [key, value] : item)
        if (key != kind && !key.starts_with("//") && !key.starts_with(' ') && !known.contains(key))
            fault_("unknown key \"" + std::string(key) + "\"");
}

void Items::checkStyle(const ASObject& style, const Fault& fault) {
    for (const auto& [key, value] : style) {
        bool known = key.starts_with("//");
        for (const std::string_view kind : kKinds) known = known || key == kind || keysOf(kind).contains(key);
        if (!known) fault("unknown key \"" + std::string(key) + "\"");
    }
}

std::vector<ObjectRef> Items::copies(const Value& list) const {
    std::vector<ObjectRef> items;
    if (list.isNull()) return items;
    if (!list.isArray()) {
        fault_("items must be a list");
        return items;
    }
    for (const Value& entry : *list.array()) {
        if (!entry.isObject()) {
            fault_("an item that is no object");
            continue;
        }
        ObjectRef item(entry.object());
        // Inner copies are filled in first: their marks are theirs.
        int weight = 1;
        for (const char* key : {"kids", "under", "over"}) {
            if (!item->get(key).isArray()) continue;
            const ArrayRef inner = ASArray::make();
            for (const ObjectRef& kid : copies(item->get(key))) inner->push(kid);
            // The clone comes before the put, since the item may still be the object that the file
            // holds.
            item = item->shallowClone();
            item->put(key, inner);
            weight += inner->length();
        }
        const Value& copies = item->get("copies");
        if (!copies.isArray() || copies.array()->length() < 3) {
            if (!copies.isNull()) fault_("\"copies\" must be [n, dx, dy] or [n, dx, dy, columns]");
            items.push_back(item);
            continue;
        }
        const ASArray& rule = *copies.array();
        const ASArray* texts = rule.get(0).isArray() ? rule.get(0).array() : nullptr;
        // A list in first place gives one copy for each of its texts. A count of 0 or less makes
        // the item vanish.
        const int count = std::min(texts ? texts->length() : QuenCore::Convert::toInt32(rule.get(0)), kMostCopies);
        const int columns = rule.length() > 3 ? std::max(QuenCore::Convert::toInt32(rule.get(3)), 1) : 0;
        // Each copy counts with its direct inner items: 100 copies of a clip with 9 kids add 1000.
        // Nested rules multiply, so passing the limit throws instead of only reporting.
        if ((made_ += std::max(count, 0) * weight) > kMostItems) throw QuenCore::FormatError("too many copies");
        const ObjectRef one = item->shallowClone();
        // Without this, the copies would carry the rule along and be repeated again if they went
        // through copies() once more.
        one->delete_("copies");
        for (int i = 0; i < count; ++i) {
            const std::string own = texts ? texts->get(i).ToString() : "";
            const ObjectRef copy(fillInAll(one, i, own).object());
            // Without columns both steps equal i, so the copies run along (dx, dy). With 3
            // columns, copy 5 lands in column 2 of row 1. The distances go along unread, so they
            // may still be texts like "w/3", which LookReader resolves.
            const ArrayRef steps = ASArray::make({columns ? i % columns : i, columns ? i / columns : i});
            copy->put(" step", ASArray::make({steps->get(0), rule.get(1), steps->get(1), rule.get(2)}));
            items.push_back(copy);
        }
    }
    return items;
}

ObjectRef Items::withStyles(const ASObject& item, const Changes& changes) const {
    const ObjectRef merged = ASObject::make();
    const std::string_view kind = kindOf(item);
    const ObjectRef own = changes.own();
    // The weakest layer comes first: the style named after the kind, then the named styles, the
    // item's keys and last the changes.
    if (kind == "text" || kind == "button")
        if (const ObjectRef style = file_.findStyle(kind)) lay(*merged, *style);
    // A "style" among the changes replaces the item's choice of styles; the two don't add up.
    layStyles(*merged, own && own->find("style") ? own->get("style") : item.get("style"), 0);
    lay(*merged, item);
    if (own) lay(*merged, *own);
    merged->delete_("style");
    return merged;
}

void Items::layStyles(ASObject& over, const Value& names, int depth) const {
    const auto add = [&](const Value& name) {
        const ObjectRef style = name.isText() ? file_.findStyle(name.text()) : ObjectRef();
        if (!style)
            fault_("no style \"" + name.ToString() + "\"");
        else if (depth > 8)
            fault_("style \"" + name.ToString() + "\" uses itself");
        else {
            // The styles that this one builds on go first, so its own keys win over theirs.
            layStyles(over, style->get("style"), depth + 1);
            lay(over, *style);
        }
    };
    if (names.isArray())
        for (const Value& name : *names.array()) add(name);
    else if (!names.isNull())
        add(names);
}

// Later keys win, but lists of items add up, the earlier ones lowest.
void Items::lay(ASObject& over, const ASObject& keys) const {
    for (const auto& [key, value] : keys) {
        if (key.starts_with("//") || key == "style") continue;
        const Value& below = over.get(key);
        if ((key == "kids" || key == "under" || key == "over") && below.isArray() && value.isArray()) {
            // A new list, because the one below may belong to a style that other items use too.
            const ArrayRef all = ASArray::make();
            for (const Value& item : *below.array()) all->push(item);
            for (const Value& item : *value.array()) all->push(item);
            over.put(key, all);
        } else if (key == "font") {
            over.put(key, mergeFonts(below, value));
        } else {
            over.put(key, value);
        }
    }
}

} // namespace movie
