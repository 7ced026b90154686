// Buttons, gauges, state clips and lists, written out as plain clips.
#include "platform/movie/format/Items.h"

#include <set>

namespace movie {

using QuenCore::ArrayRef;
using QuenCore::ASArray;
using QuenCore::ASObject;
using QuenCore::ObjectRef;
using QuenCore::Value;

namespace {

using Entries = std::initializer_list<std::pair<std::string_view, Value>>;

Value object(Entries entries) { return ASObject::make(entries); }
Value list(std::initializer_list<Value> values) { return ASArray::make(values); }
Value wholeBox() { return list({0, 0, "w", "h"}); }

// Anything but a list adds nothing, so the result of take() can be passed on unchecked even when
// the key was absent.
void append(ASArray& to, const Value& items) {
    if (!items.isArray()) return;
    for (const Value& item : *items.array()) to.push(item);
}

// Moves the keys of these names from one object to the other.
void move(ASObject& from, ASObject& to, std::initializer_list<std::string_view> names) {
    // A moved key replaces one of the same name in `to`. Defaults put there beforehand therefore
    // hold only where `from` has no such key.
    for (const std::string_view name : names) {
        const Value* value = from.find(name);
        if (!value) continue;
        // `value` points into `from`, so it has to be handed over before the key is deleted.
        to.put(name, *value);
        from.delete_(name);
    }
}

// The clip that stays when a short-hand's own keys have been taken out of it.
void finish(ASObject& clip, std::string_view kind, const ArrayRef& kids) {
    // The value of the short-hand's key is the clip's name: "button": "ok" becomes "clip": "ok". A
    // value that is no text gives an empty name. This runs last, as it sets "kids" anew and the
    // writers must have taken the old ones before.
    const Value name = clip.get(kind);
    clip.delete_(kind);
    clip.put("clip", name.isText() ? name : Value(""));
    clip.put("kids", kids);
}

// Returns a copy, not a reference, because the entry is gone after the deletion. An absent key
// gives null.
Value take(ASObject& from, std::string_view key) {
    const Value value = from.get(key);
    from.delete_(key);
    return value;
}

// Sorts the item's keys into a text, a face and a content clip. What is not taken out stays on the
// outer clip, for instance its place and its own "keys".
void writeButton(ASObject& item) {
    const ObjectRef text = ASObject::make({{"text", "txt"}, {"align", "center middle"}});
    // The text starts with its defaults, and the item's keys go over them: an "align" of the
    // button replaces "center middle".
    move(item, *text, {"say", "key", "font", "color", "edge", "align", "lines", "fit", "edit", "max"});
    text->put("keys", object({{"disabled", object({{"color", "#87959B"}, {"edge", nullptr}})}}));
    const ObjectRef face = ASObject::make();
    move(item, *face, {"r", "line"});

    const ArrayRef inner = ASArray::make();
    // The face exists only with a fill. "r" and "line" have left the item by now in either case,
    // so without a fill they have no effect.
    if (const Value fill = take(item, "fill"); !fill.isNull()) {
        face->put("rect", fill);
        face->put("keys", object({{"disabled", object({{"rect", "#3B4850"}})}}));
        inner->push(face);
    }
    append(*inner, take(item, "kids"));
    // Only an explicit false leaves the text out; an absent "txt" or a value of another kind keeps
    // it.
    if (const Value own = take(item, "txt"); !own.is<bool>() || own.as<bool>()) inner->push(text);

    const Value looks = take(item, "looks");
    // A clip of its own, so that the pressed look moves and tints face, kids and text together
    // while the collider keeps its place.
    const ObjectRef content = ASObject::make({{"clip", "content"}, {"mid", true}, {"at", wholeBox()}});
    content->put("frames", looks.isArray() ? looks : list({"active", "disabled"}));
    content->put("keys", object({{"pressed", object({{"at", list({0, 7, "w", "h"})}, {"tint", "#e6e6e6"}})}}));
    content->put("kids", inner);

    // The order of the list is the order of the layers: "under", content, "over", and the collider
    // at the end.
    const ArrayRef kids = ASArray::make();
    append(*kids, take(item, "under"));
    kids->push(content);
    append(*kids, take(item, "over"));
    kids->push(object({{"clip", "collider"}, {"hit", true}}));

    // The frames are gathered in a new list. The item is a shallow clone, so pushing the alert
    // section into its own list would also change the list in the file's tree.
    const ArrayRef frames = ASArray::make();
    if (item.get("frames").isArray())
        append(*frames, item.get("frames"));
    else
        append(*frames, list({"init", "pressed 3", "released 3"}));
    // A number n adds one more section at the end: 12 gives "alert 12*". Any other value is
    // dropped.
    if (const Value alert = take(item, "alert"); alert.isNumber()) frames->push("alert " + alert.ToString() + "*");
    item.put("frames", frames);
    finish(item, "button", kids);
}

// ---- gauges

struct Gauge {
    Value fill, radius, back;
    // Frame numbers as text, because they serve as names in "keys".
    std::string start, end; // places of the section that it fills over
};

// Without a radius the key "r" is left out altogether rather than written as null.
Value rectangle(const Value& fill, const Value& radius) {
    return radius.isNull() ? object({{"rect", fill}}) : object({{"rect", fill}, {"r", radius}});
}

// The half of a disc on one side, and the half-plane that uncovers it: it turns clockwise about the middle, starting on
// the other side.
void addHalf(ASArray& kids, const Gauge& gauge, bool right, const std::string& masked, const std::string& mask,
             const Value& keys) {
    // The window cuts the full oval down to one half: for w = 100 the right one shows x from 50 to
    // 100.
    const Value window = right ? list({"w/2", 0, "w/2", "h"}) : list({0, 0, "w/2", "h"});
    kids.push(object({{"clip", masked},
                      {"at", wholeBox()},
                      {"mask", mask},
                      {"window", window},
                      {"kids", list({object({{"oval", gauge.fill}})})}}));
    // Twice as high as the disc, so that its corners never come into view.
    const Value half = right ? list({"w*-1", "h*-1", "w*1.5", "h*3"}) : list({"w/2", "h*-1", "w*1.5", "h*3"});
    kids.push(object({{"clip", mask},
                      {"mid", true},
                      {"at", wholeBox()},
                      {"spill", true},
                      {"kids", list({object({{"rect", "#fff"}, {"at", half}})})},
                      {"keys", keys}}));
}

Value turned(float degrees) { return object({{"rot", degrees}}); }

void addBar(ASArray& kids, const Gauge& gauge, const std::string& mask, std::string_view way) {
    kids.push(object(
        {{"clip", "fill"}, {"at", wholeBox()}, {"mask", mask}, {"kids", list({rectangle(gauge.fill, gauge.radius)})}}));
    // The empty box lies on the edge from which the bar grows, with no extent in that direction.
    // For "left" and w = 200 it goes from x 200, width 0, to x 0, width 200, so the right edge
    // stays where it is. A word not listed here fills to the right.
    const Value empty = way == "left"   ? list({"w", 0, 0, "h"})
                        : way == "down" ? list({0, 0, "w", 0})
                        : way == "up"   ? list({0, "h", "w", 0})
                                        : list({0, 0, 0, "h"});
    // Only the first and the last frame get a key; the frames between them are blended.
    const Value keys = object({{gauge.start, object({{"at", empty}})}, {gauge.end, object({{"at", wholeBox()}})}});
    kids.push(
        object({{"clip", mask}, {"at", wholeBox()}, {"kids", list({object({{"rect", "#fff"}})})}, {"keys", keys}}));
}

void addRound(ASArray& kids, const Gauge& gauge, const Section& section) {
    // The right half fills in the first half of the frames, the left one in the second.
    const int length = section.last - section.first, middle = length / 2;
    // Counts from the start of the section and gives the frame's number as a key.
    const auto place = [&](int further) { return std::to_string(section.first + further); };
    // With an odd length the half turn falls between two frames. For frames 1 to 100 the length is
    // 99 and the middle 49, so frame 50 gets 360 * 49 / 99, about 178.2 degrees, and frame 51 the
    // full 180. With an even length the middle gets 180 at once. A section of one frame would
    // divide by zero and takes 180 instead.
    const float before = length > 0 ? 360.0f * static_cast<float>(middle) / static_cast<float>(length) : 180;
    addHalf(kids, gauge, true, "masked_r", "mask_r",
            object({{place(0), turned(0)},
                    {place(middle), turned(std::min(before, 180.0f))},
                    {place(std::min(middle + 1, length)), turned(180)}}));
    // The left half waits at 0 until the middle and makes its whole turn in the rest of the
    // section.
    addHalf(kids, gauge, false, "masked_l", "mask_l",
            object({{place(0), turned(0)}, {place(middle), turned(0)}, {place(length), turned(180)}}));
}

// Each half is a gauge of its own, from full to empty.
void addHalves(ASArray& kids, const Gauge& gauge) {
    // Both halves may use the names "_masked" and "_mask", since each pair sits in a clip of its
    // own. The mask begins at 180 degrees, with the half uncovered, and ends at 0, with it hidden.
    for (const bool right : {false, true}) {
        const ArrayRef inner = ASArray::make();
        addHalf(*inner, gauge, right, "_masked", "_mask", object({{"init", turned(180)}, {"init.", turned(0)}}));
        kids.push(object({{"clip", right ? "right_half" : "left_half"},
                          {"at", wholeBox()},
                          {"frames", list({"init 50="})},
                          {"kids", inner}}));
    }
}

void writeStrip(ASObject& item, const Fault& fault) {
    const Value way = take(item, "way"), by = take(item, "by");
    const std::string kind = way.isText() ? std::string(way.text()) : "right";
    // The two clips of "halves" bring their own timelines, so the outer clip gets no default
    // frames.
    if (item.get("frames").isNull() && kind != "halves") item.put("frames", list({"init 100="}));
    const Frames frames = readFrames(item.get("frames"), fault);
    // Relies on readFrames giving at least one section, also when there are no frames to read. The
    // gauge fills over the longest section; among equals the first wins, because the comparison is
    // strict.
    const Section* longest = &frames.sections.front();
    for (const Section& section : frames.sections)
        if (section.last - section.first > longest->last - longest->first) longest = &section;

    Gauge gauge{take(item, "fill"), take(item, "r"), take(item, "back"), std::to_string(longest->first),
                std::to_string(longest->last)};
    const bool round = kind == "round" || kind == "halves";
    const ArrayRef kids = ASArray::make();
    // The back is first in the list so that the filling part comes over it. It takes the shape of
    // the gauge: an oval for the round kinds, else a rectangle with the same radius.
    if (!gauge.back.isNull()) kids->push(round ? object({{"oval", gauge.back}}) : rectangle(gauge.back, gauge.radius));
    if (kind == "round")
        addRound(*kids, gauge, *longest);
    else if (kind == "halves")
        addHalves(*kids, gauge);
    else
        addBar(*kids, gauge, by.isText() ? std::string(by.text()) : "clipmask", kind);
    append(*kids, take(item, "kids"));
    finish(item, "strip", kids);
}

// ---- the others

void writeStates(ASObject& item, const Items& items) {
    // "each" may be a list, which only names the frames, or an object that gives every label its
    // look. "r" and "line" apply to the boxes made from plain looks, not to items listed under a
    // label.
    const Value each = take(item, "each"), radius = take(item, "r"), line = take(item, "line");
    const ArrayRef frames = ASArray::make(), kids = ASArray::make();
    append(*kids, take(item, "kids"));
    if (each.isArray()) append(*frames, each);
    if (each.isObject()) {
        for (const auto& [label, look] : *each.object()) {
            if (label.starts_with("//")) continue;
            // The label becomes a frame whatever its look is. With null or an empty list the state
            // exists but adds nothing to the kids.
            frames->push(Value(label));
            // A list of colours is a gradient, a list of objects are items.
            const bool isList = look.isArray() && (look.array()->length() == 0 || look.array()->get(0).isObject());
            if (isList) {
                for (const ObjectRef& inner : items.copies(look)) {
                    // "on" is put into a clone, which leaves the object that copies() gave as it
                    // is. An item that has its own "on" keeps it and may so show in other states
                    // than the one it is listed under.
                    const ObjectRef marked = inner->shallowClone();
                    if (!marked->find("on")) marked->put("on", Value(label));
                    kids->push(marked);
                }
            } else if (!look.isNull()) {
                // A plain look is used as the fill of a box that shows in this state alone.
                const ObjectRef box = ASObject::make({{"rect", look}, {"on", Value(label)}});
                if (!radius.isNull()) box->put("r", radius);
                if (!line.isNull()) box->put("line", line);
                kids->push(box);
            }
        }
    }
    item.put("frames", frames);
    finish(item, "states", kids);
}

void writeScroll(ASObject& item) {
    // Kids that are no list are replaced by an empty one, so "contents" has a list in every case.
    const Value inner = take(item, "kids");
    const ArrayRef kids = ASArray::make();
    kids->push(object({{"clip", "clip"}, {"at", wholeBox()}, {"hit", true}}));
    kids->push(object({{"clip", "contents"}, {"spill", true}, {"kids", inner.isArray() ? inner : list({})}}));
    finish(item, "scroll", kids);
}

} // namespace

// An item of another kind comes back as the same object, not as a copy, so the caller must not
// change the result freely.
ObjectRef Items::writtenOut(const ObjectRef& item) const {
    const std::string_view kind = kindOf(*item);
    if (kind != "button" && kind != "strip" && kind != "states" && kind != "scroll") return item;
    // The writers delete keys from what they are given. Working on a clone keeps the file's item
    // whole, which is read again for every variant of a symbol.
    const ObjectRef clip = item->shallowClone();
    if (kind == "button")
        writeButton(*clip);
    else if (kind == "strip")
        writeStrip(*clip, fault_);
    else if (kind == "states")
        writeStates(*clip, *this);
    else
        writeScroll(*clip);
    return clip;
}

} // namespace movie
