// Finds the members of a record type, those of its base classes included, by the keys of JSON objects. One index per
// type, made when the first record of it is filled; only used under the lock of Json::reflectJson.
#pragma once

#include "core/PlaceIndex.h"
#include "core/Reflect.h"

#include <string_view>
#include <vector>

namespace QuenCore::reflect {

// A member, and where in the record the part begins that has it: members of a base class lie in that part.
struct Place {
    const Member* member;
    std::ptrdiff_t part;

    // Calls use(value) with the member's value. What is done to that of a property is set afterwards.
    template<class Use>
    void withValue(void* record, const Use& use) const {
        void* at = static_cast<char*>(record) + part;
        if (!member->get) return use(static_cast<char*>(at) + member->offset);
        member->type->fresh([&](void* value) {
            member->get(at, value);
            use(value);
            if (member->set) member->set(at, value);
        });
    }
    // Likewise, but it isn't changed.
    template<class Use>
    void withValue(const void* record, const Use& use) const {
        const void* at = static_cast<const char*>(record) + part;
        if (!member->get) return use(static_cast<const char*>(at) + member->offset);
        member->type->fresh([&](void* value) {
            member->get(at, value);
            use(static_cast<const void*>(value));
        });
    }
};

// The record's own members first, then those of its base classes. Private ones of these are left out.
std::vector<Place> placesOf(const Record& type, const void* record);

class RecordIndex {
public:
    // `record` is any record of the type.
    static RecordIndex& of(const Record& type, const void* record);

    // The member that a key fills, by its Key attribute in exactly this case or by its name in any case. Null when
    // there is none. The key must stay valid for ever, as those of objects do.
    const Place* find(std::string_view key);
    const Place* byKey(std::string_view key) const;
    const Place* byName(std::string_view name) const;

    // Members that aren't filled by one key of their own.
    std::vector<Place> flattened, byKeys, multiKeys;
    const Place* id = nullptr;     // gets the record's own key
    const Place* origin = nullptr; // gets the JSON object

private:
    RecordIndex(const Record& type, const void* record);
    void note(const Place& place, const Attribute& attribute);

    struct Known {
        std::string_view key;
        const Place* place;
    };
    const char* name_;
    std::vector<Place> places_;
    std::vector<Known> known_; // the keys met so far
    PlaceIndex index_;         // of these, by address
    std::uint32_t next_ = 0;   // what followed the last one: records of one kind repeat their keys
};

} // namespace QuenCore::reflect
