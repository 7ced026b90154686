/*
 * Lists the members of a record type with its bases, and looks them up by key or name. The first
 * call of RecordIndex::of for a type builds its index: the constructor takes the list from
 * placesOf, and note sorts members with special attributes into their own lists and rejects
 * attributes that don't fit. After that, find answers from the keys it has already met and
 * searches the members only for a new one.
 */
#include "core/RecordIndex.h"

#include "core/Errors.h"
#include "core/Strings.h"

#include <algorithm>
#include <unordered_map>

namespace QuenCore::reflect {

namespace {

bool fits(const Attribute& attribute, const Type& type) {
    const bool isPointer = type.kind == Kind::Pointer;
    switch (attribute.kind) {
    case Attribute::Keys:
    case Attribute::Flattened: return type.kind == Kind::Record || (isPointer && fits(attribute, *type.element));
    case Attribute::DynamicType: // of shared_ptr<Base>, or of lists of them
        // For a list of shared_ptr<Base> the list itself doesn't match, so its element type is
        // tried, which is the very type the attribute points to.
        return &type == attribute.pointer || ((isPointer || type.kind == Kind::List) && fits(attribute, *type.element));
    default: return true;
    }
}

} // namespace

std::vector<Place> placesOf(const Record& type, const void* record) {
    std::vector<Place> places;
    const Record* part = &type;
    void* at = const_cast<void*>(record);
    while (true) {
        // Where the current part begins, measured on a real record. If a base begins 16 bytes in,
        // its member at offset 8 lies at 24.
        const std::ptrdiff_t offset = static_cast<char*>(at) - static_cast<const char*>(record);
        for (const Member& member : part->members)
            if (part == &type || !member.attribute(Attribute::Private)) places.push_back({&member, offset});
        if (!part->base) return places;
        at = part->toBase(at);
        part = &part->base();
    }
}

RecordIndex& RecordIndex::of(const Record& type, const void* record) {
    static std::unordered_map<const Record*, RecordIndex> all;
    const auto found = all.find(&type);
    // The finished index is moved into the map, not copied: `id` and `origin` point into places_,
    // whose elements stay where they are in a move. References to entries of the map also outlast
    // later additions.
    return found != all.end() ? found->second : all.emplace(&type, RecordIndex(type, record)).first->second;
}

RecordIndex::RecordIndex(const Record& type, const void* record) : name_(type.name), places_(placesOf(type, record)) {
    for (const Place& place : places_) {
        // A class may have a member of the same name as its base; its own comes first.
        if (place.part == 0 && byName(place.member->name) != &place)
            throw InvalidOperationError(std::string(name_) + " has two members " + place.member->name);
        for (const Attribute& attribute : place.member->attributes) note(place, attribute);
    }
}

void RecordIndex::note(const Place& place, const Attribute& attribute) {
    const std::string_view key = attribute.text;
    if (!fits(attribute, *place.member->type))
        throw InvalidOperationError(std::string("an attribute doesn't fit ") + name_ + '.' + place.member->name);
    switch (attribute.kind) {
    case Attribute::Flattened: flattened.push_back(place); break;
    case Attribute::Keys: byKeys.push_back(place); break;
    case Attribute::MultiKey: multiKeys.push_back(place); break;
    case Attribute::Key:
        // The first member marked so is taken. A second one falls through to byKey, which gives
        // null for keys with '#', and so it throws.
        if (key == "#id" && !id)
            id = &place;
        else if (key == "#orig" && !origin)
            origin = &place;
        else if (byKey(key) != &place)
            throw InvalidOperationError(std::string(name_) + " has two members for " + attribute.text);
        break;
    default: break;
    }
}

const Place* RecordIndex::find(std::string_view key) {
    const auto isIt = [&](std::uint32_t at) {
        // Compares addresses, not characters, which is why keys must stay valid. The same text at
        // another address gets an entry of its own.
        return known_[at].key.data() == key.data() && known_[at].key.size() == key.size();
    };
    const auto hash = [](std::string_view key) { return reinterpret_cast<std::size_t>(key.data()) + key.size(); };

    const auto count = static_cast<std::uint32_t>(known_.size());
    // Once a record's first key has been looked up, the following ones are found without hashing
    // as long as they come in the order in which they were first met.
    std::uint32_t at = next_ < count && isIt(next_) ? next_ : index_.find([&] { return hash(key); }, count, isIt);
    if (at == PlaceIndex::kNone) {
        at = count;
        const Place* place = byKey(key);
        // A key without a member is remembered too, with null, so the search isn't repeated. The
        // entry must be there before add, whose callback reads all of known_ up to this one.
        known_.push_back({key, place ? place : byName(key)});
        index_.add([&] { return hash(key); }, at, count + 1,
                   [&](const auto& add) {
                       for (std::uint32_t i = 0; i <= count; i++) add(hash(known_[i].key), i);
                   });
    }
    next_ = at + 1;
    return known_[at].place;
}

const Place* RecordIndex::byKey(std::string_view key) const {
    const auto isIt = [&](const Attribute& attribute) {
        return attribute.kind == Attribute::Key && key == attribute.text;
    };
    const auto found = std::ranges::find_if(
        places_, [&](const Place& place) { return std::ranges::any_of(place.member->attributes, isIt); });
    return found == places_.end() || key.starts_with('#') ? nullptr : &*found;
}

const Place* RecordIndex::byName(std::string_view name) const {
    const auto found = std::ranges::find_if(
        places_, [&](const Place& place) { return Strings::equalIgnoringCase(place.member->name, name); });
    return found == places_.end() ? nullptr : &*found;
}

} // namespace QuenCore::reflect
