// Reading and changing described records by the names of their members, and writing them as JSON.
#include "core/ASArray.h"
#include "core/NumberText.h"
#include "core/RecordIndex.h"
#include "core/Strings.h"

#include <algorithm>

namespace QuenCore::reflect {

namespace {

using Path = std::span<const std::string_view>;

Value read(const void* value, const Type& type);

// Makes one flat object: members of base classes stand beside the record's own, and private ones
// are left out.
Value readRecord(const void* record, const Record& type) {
    ObjectRef object = ASObject::make();
    for (const Place& place : placesOf(type, record)) {
        if (place.member->attribute(Attribute::Private)) continue;
        place.withValue(record,
                        [&](const void* value) { object->put(place.member->name, read(value, *place.member->type)); });
    }
    return object;
}

// A dynamic copy. Shared records stay shared.
Value read(const void* value, const Type& type) {
    // A type that brings its own way of reading goes before the general rules by kind.
    if (type.read) return type.read(value);
    // The cast is for each() and target(), which take a pointer that isn't const; nothing is
    // changed through it here.
    void* container = const_cast<void*>(value);
    switch (type.kind) {
    case Kind::Bool: return *static_cast<const bool*>(value);
    case Kind::Int32: return *static_cast<const std::int32_t*>(value);
    case Kind::Int64: return *static_cast<const std::int64_t*>(value);
    case Kind::Float: return *static_cast<const float*>(value);
    case Kind::Double: return *static_cast<const double*>(value);
    case Kind::Fixed: return Value::box(*static_cast<const Fix64*>(value));
    case Kind::Any: return *static_cast<const Value*>(value);
    case Kind::Object: return *static_cast<const ObjectRef*>(value);
    case Kind::Array: return *static_cast<const ArrayRef*>(value);
    case Kind::List: {
        ArrayRef list = ASArray::make();
        type.each(container, [&](std::string_view, void* element) { list->push(read(element, *type.element)); });
        return list;
    }
    case Kind::Map: {
        ObjectRef map = ASObject::make();
        type.each(container, [&](std::string_view key, void* element) { map->put(key, read(element, *type.element)); });
        return map;
    }
    case Kind::Record: return readRecord(value, type.record());
    case Kind::Pointer: {
        const Record* record = nullptr;
        // When target() names a record type, that one describes what is pointed to; otherwise the
        // declared element type does. A null pointer gives a null value.
        const void* target = type.target(container, record);
        return !target ? Value() : record ? readRecord(target, *record) : read(target, *type.element);
    }
    default: return {};
    }
}

// Finds what a path leads to: through records, maps and lists, up to what the tables don't know from inside.
class Follower {
public:
    // Gets the value, its type and what is left of the path.
    using Use = FunctionRef<void(void* value, const Type& type, Path rest)>;
    // With `changes`, properties met on the way are written back through their setters; without it
    // they are only read.
    Follower(Use use, bool changes) : use_(use), changes_(changes) {}

    // False when the path leads nowhere.
    bool record(void* record, const Record& type, Path path) const {
        for (const Place& place : placesOf(type, record)) {
            const Member& member = *place.member;
            // The first match wins, and a record's own members come before those of its bases, so
            // an own member hides one of the same name in a base. A private one is passed over and
            // hides nothing.
            if (!Strings::equalIgnoringCase(member.name, path[0]) || member.attribute(Attribute::Private)) continue;
            bool found = false;
            const auto follow = [&](const void* value) {
                found = this->value(const_cast<void*>(value), *member.type, path.subspan(1));
            };
            // A property has no storage to point at: withValue hands over a temporary, valid only
            // during the call. The overload for a record that isn't const then passes it to the
            // setter, which is how a change deep inside a property reaches the record.
            changes_ ? place.withValue(record, follow) : place.withValue(static_cast<const void*>(record), follow);
            return found;
        }
        return false;
    }

private:
    // Records, lists and maps use up one part of the path each, pointers none. For "items.2.name"
    // the record takes "items", the list takes "2", a pointer to the element is just passed
    // through, and the element's record takes "name". The path is then empty and the value goes to
    // use_.
    bool value(void* value, const Type& type, Path path) const {
        if (path.empty()) return use_(value, type, path), true;
        switch (type.kind) {
        case Kind::Record: return record(value, type.record(), path);
        case Kind::Pointer: {
            const Record* held = nullptr;
            void* target = type.target(value, held);
            if (!target) return false;
            return held ? record(target, *held, path) : this->value(target, *type.element, path);
        }
        case Kind::List:
        case Kind::Map: {
            bool found = false;
            int index = 0;
            type.each(value, [&](std::string_view key, void* element) {
                // Map keys must match exactly, unlike member names. List places are compared as
                // text, so "2" finds the third element and "02" finds none.
                const bool isIt = type.kind == Kind::Map ? key == path[0] : std::to_string(index++) == path[0];
                if (isIt) found = this->value(element, *type.element, path.subspan(1));
            });
            return found;
        }
        // The tables end here, so the value is handed over with the unused rest of the path, and
        // the receiver decides what to do with it.
        default: return use_(value, type, path), true;
        }
    }

    Use use_;
    bool changes_;
};

// What dynamic data and boxed records have under a name.
Value memberOf(const Value& from, std::string_view name) {
    if (from.isObject()) return from.object()->get(name);
    if (from.boxed()) return from.boxed()->member(name);
    // In an array of length 3, "2" gives the last element, while "3", "-1" and "x" give null.
    const auto index = from.isArray() ? NumberText::tryParse<std::int32_t>(name) : std::nullopt;
    return index && *index >= 0 && *index < from.array()->length() ? from.array()->get(*index) : Value();
}

} // namespace

// Null when the path leads nowhere, which looks the same as a member that is null.
Value get(const Record& type, const void* record, std::string_view path) {
    Value result;
    const auto take = [&](void* value, const Type& type, Path rest) {
        // Read inside the callback, since the value of a property is gone afterwards. If
        // "data.a.b" meets a dynamic value at "data", the rest is "a" and "b", and memberOf takes
        // these two steps.
        result = read(value, type);
        for (const std::string_view name : rest) result = memberOf(result, name);
    };
    Follower(take, false).record(const_cast<void*>(record), type, Strings::split(path, '.'));
    return result;
}

bool set(const Record& type, void* record, std::string_view path, const Value& value) {
    bool isSet = false;
    const auto put = [&](void* member, const Type& type, Path rest) {
        if (!rest.empty()) return; // dynamic data are changed as such
        // Null puts the member back to a fresh value of its type, so it works for types that can't
        // hold null.
        value.isNull() ? type.fresh([&](void* nothing) { type.move(member, nothing); }) : assign(value, member, type);
        isSet = true;
    };
    Follower(put, true).record(record, type, Strings::split(path, '.'));
    // The answer of the Follower won't do here: it is true as well when put turned the change down
    // because part of the path was left.
    return isSet;
}

// Names the members that are followed by more room than padding explains, joined by commas; empty
// when there are none. Only the type's own table is looked at, not those of its bases.
std::string undescribed(const Record& type, std::size_t size, std::size_t alignment) {
    std::vector<const Member*> members;
    // Members with a getter are properties and have no offset to compare.
    for (const Member& member : type.members)
        if (!member.get) members.push_back(&member);
    std::ranges::sort(members, {}, &Member::offset);

    std::string found;
    for (std::size_t i = 0; i < members.size(); i++) {
        const bool isLast = i + 1 == members.size();
        const std::size_t end = members[i]->offset + members[i]->type->size;
        const std::size_t next = isLast ? size : members[i + 1]->offset;
        // Less is padding.
        const std::size_t room = isLast ? alignment : members[i + 1]->type->alignment;
        // Say a member ends at 4 and the next has alignment 8. If that one starts at 8, this is
        // less than 4 + 8 and counts as padding; if it starts at 16, the first member is named.
        // After the last member, the size and alignment of the whole record take their place.
        if (next >= end + room) found += (found.empty() ? "" : ", ") + std::string(members[i]->name);
    }
    return found;
}

std::string nameOf(const Record& type) { return type.name; }
std::string nameIn(const EnumTable& names, std::int64_t value) { return names.nameOf(value); }

namespace {

void write(const void* value, const Type& type, JsonWriter& writer) {
    // Asked before anything is written: when the writer answers true, nothing more is written for
    // this value.
    if (writer.exported(*type.id, value)) return;
    void* container = const_cast<void*>(value);
    switch (type.kind) {
    case Kind::List:
        writer.beginArray();
        type.each(container, [&](std::string_view, void* element) { write(element, *type.element, writer); });
        return writer.endArray();
    case Kind::Map:
        writer.beginObject();
        type.each(container, [&](std::string_view key, void* element) {
            writer.key(key);
            write(element, *type.element, writer);
        });
        return writer.endObject();
    // This goes to the function for whole records at the end, which comes back here for the value
    // of each member.
    case Kind::Record: return reflect::write(type.record(), value, writer);
    case Kind::Pointer: {
        const Record* record = nullptr;
        const void* target = type.target(container, record);
        return !target  ? writer.value(Value())
               : record ? reflect::write(*record, target, writer)
                        : write(target, *type.element, writer);
    }
    // Plain and dynamic values have no parts to walk through here, so they are written by way of
    // their dynamic copy.
    default: writer.value(read(value, type));
    }
}

} // namespace

// The members of the bases go into the same JSON object, after the record's own. Private ones are
// skipped here because placesOf still lists those of the record itself.
void write(const Record& type, const void* record, JsonWriter& writer) {
    writer.beginObject();
    for (const Place& place : placesOf(type, record)) {
        const Member& member = *place.member;
        if (member.attribute(Attribute::Private)) continue;
        writer.key(member.name);
        place.withValue(record, [&](const void* value) { write(value, *member.type, writer); });
    }
    writer.endObject();
}

} // namespace QuenCore::reflect
