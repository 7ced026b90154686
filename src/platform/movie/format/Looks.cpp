/*
 * Works out how an item looks, at rest and on each frame of its holder's timeline. read() turns
 * the keys of an item into one complete Moment, with sizes like "w/2" taken from the holder's box.
 * readPlaces() does the same for each usable entry of "keys", with that entry's changes laid over
 * the item, and notes which parts the entry sets. readAll() then goes through the frames and
 * blends each part between the nearest places that set it. The caller passes in the resting Moment
 * from which all frames start.
 */
#include "platform/movie/format/Looks.h"

#include "platform/movie/format/Items.h"

#include "core/ASArray.h"
#include "core/Convert.h"

#include <charconv>

namespace movie {

using QuenCore::ASArray;
using QuenCore::ASObject;
using QuenCore::ObjectRef;
using QuenCore::Value;

namespace {

// The keys that may change over the frames, with the part of a Moment that each one sets. Keys
// that share a part, like "say" and "key", also share its places: setting one takes over both
// fields.
constexpr std::pair<std::string_view, Part> kParts[] = {
    {"at", Part::At},       {"scale", Part::Scale}, {"rot", Part::Rotation}, {"matrix", Part::Matrix},
    {"alpha", Part::Alpha}, {"show", Part::Show},   {"gray", Part::Gray},    {"tint", Part::Tint},
    {"add", Part::Add},     {"rect", Part::Fill},   {"oval", Part::Fill},    {"poly", Part::Fill},
    {"line", Part::Line},   {"r", Part::Radius},    {"pts", Part::Points},   {"window", Part::Window},
    {"say", Part::Say},     {"key", Part::Say},     {"font", Part::Font},    {"color", Part::Color},
    {"edge", Part::Edge},   {"align", Part::Align}, {"image", Part::Picture}};

Fill blend(const Fill& from, const Fill& to, float share) {
    // Where two fills have no sensible middle, the earlier one stays until the frame of the next
    // place.
    if (from.none || to.none) return from;
    if (!from.gradient && !to.gradient) return Fill(engine::lerp(from.color, to.color, share));
    // Stops are blended pair by pair, so both gradients need the same number of them. Whether the
    // gradient is radial comes from the earlier one.
    if (!from.gradient || !to.gradient || from.gradient->stops.size() != to.gradient->stops.size()) return from;
    Gradient gradient = *from.gradient;
    for (std::size_t i = 0; i < gradient.stops.size(); ++i)
        gradient.stops[i] = engine::lerp(gradient.stops[i], to.gradient->stops[i], share);
    gradient.angle = std::lerp(gradient.angle, to.gradient->angle, share);
    return Fill(std::move(gradient));
}

Rect blend(const Rect& from, const Rect& to, float share) {
    return {std::lerp(from.x, to.x, share), std::lerp(from.y, to.y, share), std::lerp(from.width, to.width, share),
            std::lerp(from.height, to.height, share)};
}

// One part of `result` on its way from one moment to the next: numbers and colours blend, the rest steps.
void blend(Moment& result, Part part, const Moment& from, const Moment& to, float share) {
    // Only the fields of the given part are written, so parts with different places can be blended
    // into the same result one after another.
    const auto number = [&](float Moment::*field) { result.*field = std::lerp(from.*field, to.*field, share); };
    const auto shade = [&](Color Moment::*field) { result.*field = engine::lerp(from.*field, to.*field, share); };
    switch (part) {
    case Part::At:
        for (float Moment::*field : {&Moment::x, &Moment::y, &Moment::width, &Moment::height}) number(field);
        break;
    case Part::Scale:
        number(&Moment::scaleX);
        number(&Moment::scaleY);
        break;
    case Part::Rotation: number(&Moment::rotation); break;
    case Part::Matrix:
        result.matrix = from.matrix;
        // Both matrices must exist for a blend; otherwise the earlier state holds, even if that is
        // no matrix at all.
        if (from.matrix && to.matrix)
            for (float Matrix::*f : {&Matrix::a, &Matrix::b, &Matrix::c, &Matrix::d, &Matrix::tx, &Matrix::ty})
                (*result.matrix).*f = std::lerp((*from.matrix).*f, (*to.matrix).*f, share);
        break;
    case Part::Alpha: number(&Moment::alpha); break;
    case Part::Show: result.show = from.show; break;
    case Part::Gray: number(&Moment::gray); break;
    case Part::Tint: shade(&Moment::tint); break;
    case Part::Add: shade(&Moment::add); break;
    case Part::Fill: result.fill = blend(from.fill, to.fill, share); break;
    case Part::Line:
        result.line = blend(from.line, to.line, share);
        number(&Moment::lineWidth);
        break;
    case Part::Radius: number(&Moment::radius); break;
    case Part::Points:
        result.points = from.points;
        // Points are paired by index. With differing counts the loop doesn't run and the earlier
        // shape stays.
        for (std::size_t i = 0; i < from.points.size() && from.points.size() == to.points.size(); ++i)
            result.points[i] = from.points[i] + (to.points[i] - from.points[i]) * share;
        break;
    case Part::Window:
        result.window = from.window;
        if (from.window && to.window) result.window = blend(*from.window, *to.window, share);
        break;
    case Part::Say:
        result.say = from.say;
        result.key = from.key;
        break;
    case Part::Font:
        result.font = from.font;
        number(&Moment::size);
        break;
    case Part::Color: shade(&Moment::color); break;
    case Part::Edge:
        result.edge = from.edge;
        result.edgeWidth = from.edgeWidth;
        // Colour and width move only between two visible edges. If either width is 0, the earlier
        // edge holds, so the colour of an edge that isn't there never mixes in.
        if (from.edgeWidth > 0 && to.edgeWidth > 0) {
            shade(&Moment::edge);
            number(&Moment::edgeWidth);
        }
        break;
    case Part::Align:
        result.align = from.align;
        result.verticalAlign = from.verticalAlign;
        break;
    case Part::Picture: result.picture = from.picture; break;
    case Part::Count: break;
    }
}

// A new place alone, [x, y], leaves the size as it is.
Value mergePlaces(const Value& own, const Value& changed) {
    if (!own.isArray() || own.array()->length() != 4 || !changed.isArray() || changed.array()->length() != 2)
        return changed;
    const ASArray &from = *own.array(), &to = *changed.array();
    // [10, 20, 100, 50] changed by [30, 40] gives [30, 40, 100, 50].
    return ASArray::make({to.get(0), to.get(1), from.get(2), from.get(3)});
}

// Tells whether an item without a usable "at" fills its holder. A clip does so only if its "hit"
// is the boolean true.
bool takesHoldersBox(std::string_view kind, const ASObject& item) {
    if (kind == "clip") return item.get("hit").is<bool>() && item.get("hit").as<bool>();
    return kind != "of" && kind != "poly";
}

} // namespace

// Reads a plain number, or "w" or "h" alone or followed by one operator and a number, without
// spaces. In a holder 200 wide, "w-20" gives 180 and "w/4" gives 50. Null quietly gives the
// fallback; anything else that can't be read gives it too, but is reported.
float LookReader::number(const Value& value, float otherwise) const {
    if (value.isNull()) return otherwise;
    if (value.isNumber()) return QuenCore::Convert::toFloat(value);
    const std::string_view text = value.isText() ? value.text() : std::string_view();
    const char unit = text.empty() ? ' ' : text.front();
    if (unit == 'w' || unit == 'h') {
        const float size = unit == 'w' ? holder_.width : holder_.height;
        if (text.size() == 1) return size;
        float operand = 0;
        // A text of one character has returned already, so skipping two stays within the text. The
        // number must reach to the end, so "w/2x" is refused.
        const auto [end, error] = std::from_chars(text.data() + 2, text.data() + text.size(), operand);
        if (text.size() > 2 && error == std::errc() && end == text.data() + text.size()) {
            switch (text[1]) {
            case '+': return size + operand;
            case '-': return size - operand;
            case '*': return size * operand;
            case '/': return operand != 0 ? size / operand : 0;
            default: break;
            }
        }
    }
    fault_("\"" + value.ToString() + "\" is no number");
    return otherwise;
}

std::optional<Rect> LookReader::rect(const Value& value) const {
    if (!value.isArray() || value.array()->length() != 4) {
        if (!value.isNull()) fault_("a rectangle must be [x, y, w, h]");
        return std::nullopt;
    }
    const ASArray& r = *value.array();
    return Rect{number(r.get(0)), number(r.get(1)), number(r.get(2)), number(r.get(3))};
}

Color LookReader::color(const Value& value, const Color& otherwise) const {
    Color color = otherwise;
    if (value.isNull()) return color;
    if (value.isText()) {
        // The text is tried as a colour first and as a name from the file second. A named colour
        // must itself be readable as a colour, as names don't lead on to other names.
        if (parseColor(value.text(), color)) return color;
        const Value* named = file_.findColor(value.text());
        if (named && named->isText() && parseColor(named->text(), color)) return color;
    }
    fault_("no colour \"" + value.ToString() + "\"");
    return color;
}

Fill LookReader::fill(const Value& value) const {
    if (value.isNull()) return {};
    if (!value.isArray()) return Fill(color(value, {}));
    Gradient gradient;
    // The entries are told apart by type, so the angle and "radial" may stand anywhere among the
    // colours: ["#000000", 90, "#ffffff"] has two stops and an angle of 90. A single stop becomes
    // a plain colour.
    for (const Value& part : *value.array()) {
        if (part.isNumber())
            gradient.angle = QuenCore::Convert::toFloat(part);
        else if (part.isText() && part.text() == "radial")
            gradient.radial = true;
        else
            gradient.stops.push_back(color(part, {}));
    }
    if (gradient.stops.empty()) return {};
    if (gradient.stops.size() == 1) return Fill(gradient.stops[0]);
    return Fill(std::move(gradient));
}

Moment LookReader::read(const ASObject& item, std::string_view kind) const {
    Moment moment;
    if (const Value& at = item.get("at"); at.isArray() && (at.array()->length() == 4 || at.array()->length() == 2)) {
        const ASArray& place = *at.array();
        moment.x = number(place.get(0));
        moment.y = number(place.get(1));
        if (place.length() == 4) {
            moment.width = number(place.get(2));
            moment.height = number(place.get(3));
        }
    } else {
        if (!at.isNull()) fault_("\"at\" must be [x, y, w, h] or [x, y]");
        // This applies only without a usable "at". A valid [x, y] leaves the size at the defaults
        // of Moment.
        if (takesHoldersBox(kind, item)) {
            moment.width = holder_.width;
            moment.height = holder_.height;
        }
    }
    // Left by Items::copies as [column, dx, row, dy]. With [2, "w/4", 1, 30] in a holder 200 wide,
    // the copy moves by 100 and 30. The step is added to whatever "at" says, so a place that
    // changes "at" keeps the copy's offset too.
    if (const Value& step = item.get(" step"); step.isArray()) {
        moment.x += number(step.array()->get(0)) * number(step.array()->get(1));
        moment.y += number(step.array()->get(2)) * number(step.array()->get(3));
    }
    const Value& scale = item.get("scale");
    const bool uneven = scale.isArray() && scale.array()->length() == 2;
    moment.scaleX = uneven ? number(scale.array()->get(0), 1) : number(scale, 1);
    // Taking over scaleX instead of reading the value again means that a bad one is reported once.
    moment.scaleY = uneven ? number(scale.array()->get(1), 1) : moment.scaleX;
    moment.rotation = number(item.get("rot"));
    if (const Value& matrix = item.get("matrix"); matrix.isArray() && matrix.array()->length() == 6) {
        const ASArray& m = *matrix.array();
        moment.matrix = Matrix{number(m.get(0)), number(m.get(1)), number(m.get(2)),
                               number(m.get(3)), number(m.get(4)), number(m.get(5))};
    } else if (!matrix.isNull()) {
        fault_("\"matrix\" must be [a, b, c, d, tx, ty]");
    }
    moment.alpha = number(item.get("alpha"), 1);
    moment.gray = number(item.get("gray"));
    // Only the boolean false hides an item; a missing or other value shows it.
    moment.show = !item.get("show").is<bool>() || item.get("show").as<bool>();
    moment.tint = color(item.get("tint"), Color::white);
    moment.add = color(item.get("add"), Color::clear);
    if (item.get("add").isText() && item.get("add").text().size() < 9) moment.add.a = 0; // "#rrggbb" adds no alpha
    moment.window = rect(item.get("window"));

    if (kind == "rect" || kind == "oval" || kind == "poly") {
        moment.fill = fill(item.get(kind));
        moment.radius = number(item.get("r"));
        if (const Value& line = item.get("line"); line.isArray() && line.array()->length() == 2) {
            moment.line = fill(line.array()->get(0));
            moment.lineWidth = number(line.array()->get(1));
        } else if (!line.isNull()) {
            fault_("\"line\" must be [colour, width]");
        }
        if (const Value& points = item.get("pts"); points.isArray())
            for (std::int32_t i = 0; i + 1 < points.array()->length(); i += 2)
                moment.points.push_back({number(points.array()->get(i)), number(points.array()->get(i + 1))});
    } else if (kind == "image") {
        moment.picture = item.get("image").ToString();
    } else if (kind == "text") {
        readText(moment, item);
    }
    return moment;
}

void LookReader::readText(Moment& moment, const ASObject& item) const {
    moment.say = item.get("say").ToString();
    moment.key = item.get("key").ToString();
    std::string_view font = item.get("font").isText() ? item.get("font").text() : std::string_view();
    while (!font.empty()) {
        const std::string_view word = font.substr(0, font.find(' '));
        // The last word has no space behind it, so the cut is limited to what is left.
        font.remove_prefix(std::min(word.size() + 1, font.size()));
        float size = 0;
        // The end of the number isn't checked, so a word that merely starts with one, like "42px",
        // counts as the size 42. If there are several sizes or names, the last one wins.
        if (std::from_chars(word.data(), word.data() + word.size(), size).ec == std::errc())
            moment.size = size;
        else if (!word.empty())
            moment.font = word;
    }
    if (item.get("font").isNumber()) moment.size = number(item.get("font"));
    moment.color = color(item.get("color"), Color::white);
    if (const Value& edge = item.get("edge"); edge.isArray() && edge.array()->length() == 2) {
        moment.edge = color(edge.array()->get(0), {});
        moment.edgeWidth = number(edge.array()->get(1));
    } else if (!edge.isNull()) {
        fault_("\"edge\" must be [colour, width]");
    }
    const std::string align = item.get("align").ToString();
    // The words are looked for anywhere in the text, so "center middle" and "middle center" mean
    // the same. Without a match the text sits at the top left.
    const auto has = [&](std::string_view word) { return align.find(word) != std::string::npos; };
    moment.align = has("center") ? Align::CENTER : has("right") ? Align::RIGHT : Align::LEFT;
    moment.verticalAlign = has("middle")   ? VerticalAlign::VCENTER
                           : has("bottom") ? VerticalAlign::BOTTOM
                                           : VerticalAlign::TOP;
}

std::vector<LookReader::Place> LookReader::readPlaces(const ASObject& item, std::string_view kind) const {
    std::vector<Place> places;
    const Value& keys = item.get("keys");
    if (!keys.isObject() || !holder_.frames) return places;
    for (const auto& [where, changes] : *keys.object()) {
        if (where.starts_with("//") || !changes.isObject()) continue;
        // A frame of 0 means that the timeline has no such place, and the entry is dropped.
        Place place{holder_.frames->place(where), {}, {}};
        if (!place.frame) {
            // The written-out buttons name labels that some of them lack.
            if (where != "disabled" && where != "pressed") fault_("\"keys\": no place \"" + std::string(where) + "\"");
            continue;
        }
        // Each place starts from the item as it is at rest, not from the place before it. The
        // Moment read from it is complete, and "sets" records which parts of it count.
        const ObjectRef changed = item.shallowClone();
        for (const auto& [key, value] : *changes.object()) {
            // "font" and "at" may be given in part, so they are completed from the item: "30" over
            // "head 42" is read as "head 30".
            changed->put(key, key == "font" ? Value(mergeFonts(item.get("font"), value))
                              : key == "at" ? mergePlaces(item.get("at"), value)
                                            : value);
            bool known = key.starts_with("//");
            for (const auto& [name, part] : kParts) {
                if (name != key) continue;
                known = true;
                place.sets[static_cast<std::size_t>(part)] = true;
            }
            if (!known) fault_("\"" + std::string(key) + "\" can't change over the frames");
        }
        place.moment = read(*changed, kind);
        places.push_back(std::move(place));
    }
    // readAll walks through the places in this order and depends on it to find the nearest one on
    // either side of a frame.
    std::stable_sort(places.begin(), places.end(), [](const Place& a, const Place& b) { return a.frame < b.frame; });
    return places;
}

std::vector<Moment> LookReader::readAll(const ASObject& item, std::string_view kind, const Moment& own) const {
    const std::vector<Place> places = readPlaces(item, kind);
    // A single Moment stands for an item that doesn't change, however many frames the holder has.
    // Otherwise there is one for each frame, with frame 1 at index 0.
    if (places.empty()) return {own};
    std::vector<Moment> moments(static_cast<std::size_t>(holder_.frames->count()), own);
    for (int frame = 1; frame <= holder_.frames->count(); ++frame) {
        // Every section starts from the item's own values; the last place of a section holds to its end.
        const Section& section = holder_.frames->sectionAt(frame);
        // The parts are handled one by one because each has its own neighbours: a place that sets
        // only "alpha" doesn't interrupt a movement of "at" that runs past it.
        for (std::size_t part = 0; part < static_cast<std::size_t>(Part::Count); ++part) {
            const Moment *before = &own, *after = nullptr;
            int from = section.first, to = 0;
            for (const Place& place : places) {
                // Places of other sections are passed over, so nothing blends across the border
                // between two sections.
                if (!place.sets[part] || place.frame < section.first || place.frame > section.last) continue;
                if (place.frame <= frame) {
                    before = &place.moment;
                    from = place.frame;
                } else if (!after) {
                    after = &place.moment;
                    to = place.frame;
                }
            }
            // No place of this section sets the part, so the copy of the resting value already
            // stands.
            if (before == &own && !after) continue;
            // Between places on frames 5 and 10, frame 7 gets a share of 2/5. In a section that
            // starts at 1, frame 3 lies halfway from the resting value to the place on 5. "to" is
            // greater than "frame" and "from" is not, so the divisor is at least 1.
            const float share = after ? static_cast<float>(frame - from) / static_cast<float>(to - from) : 0;
            blend(moments[static_cast<std::size_t>(frame - 1)], static_cast<Part>(part), *before,
                  after ? *after : *before, share);
        }
    }
    return moments;
}

} // namespace movie
