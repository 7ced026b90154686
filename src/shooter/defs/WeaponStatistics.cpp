/*
 * Adds up, stores and replays the counts of a weapon by walking one table, kCounts, that ties a
 * member to its two names. The server's record is keyed by the short name, a recording by the long
 * one.
 */
#include "shooter/defs/WeaponStatistics.h"

#include <algorithm>

namespace ZOL {

using namespace QuenCore;

namespace {

struct Count {
    const char* recorded; // its name in recordings
    const char* key;      // in the server's record
    std::int32_t WeaponStatistics::*value;
};
// A new count needs a row here, or it is neither merged, stored nor recorded. Changing a name
// makes data written under the old one unreadable for that count.
constexpr Count kCounts[] = {
    {"shotsFired", "shots", &WeaponStatistics::shotsFired},
    {"shotsHit", "hits", &WeaponStatistics::shotsHit},
    {"kills", "kills", &WeaponStatistics::kills},
    {"vitalKills", "v_kills", &WeaponStatistics::vitalKills},
    {"skillKills", "s_kills", &WeaponStatistics::skillKills},
    {"criticals", "crits", &WeaponStatistics::criticals},
    {"ability", "abil", &WeaponStatistics::abilityUses},
};

} // namespace

WeaponStatistics::WeaponStatistics(const Value& record) {
    if (!record.isObject()) return;
    for (const Count& count : kCounts) this->*count.value = record.object()->getInteger(count.key, 0);
}

void WeaponStatistics::mergeIntoThis(const WeaponStatistics& otherStats) {
    for (const Count& count : kCounts) this->*count.value += otherStats.*count.value;
}

ObjectRef WeaponStatistics::toObject() const {
    ObjectRef record = ASObject::make();
    for (const Count& count : kCounts) record->put(count.key, this->*count.value);
    return record;
}

void WeaponStatistics::encodeToByteArray(ByteArray& ba) const {
    ba.WriteUShort(std::size(kCounts));
    for (const Count& count : kCounts) {
        ba.WriteString(count.recorded);
        ba.WriteInt(this->*count.value);
    }
}

void WeaponStatistics::decode(ByteArray& ba) {
    // Entries are matched by name, so their order is free. A count that the recording lacks keeps
    // the value it had.
    for (std::uint16_t entries = ba.ReadUShort(); entries > 0; entries--) {
        const std::string name = ba.ReadString();
        // Read before the name is looked up: an unknown entry must still be consumed, or the next
        // name would be read from the wrong place.
        const std::int32_t value = ba.ReadInt();
        const auto* count = std::ranges::find_if(kCounts, [&](const Count& known) { return name == known.recorded; });
        if (count != std::end(kCounts)) this->*count->value = value;
    }
}

} // namespace ZOL
