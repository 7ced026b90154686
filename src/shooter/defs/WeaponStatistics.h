// What has been done with a weapon: in a mission, or ever.
#pragma once

#include "core/ASObject.h"
#include "core/ByteArray.h"

#include <cstdint>

namespace ZOL {

struct WeaponStatistics {
    WeaponStatistics() = default;
    explicit WeaponStatistics(const QuenCore::Value& record); // of the server; what is none counts nothing
    WeaponStatistics(std::int32_t shotsFired, std::int32_t shotsHit, std::int32_t kills, std::int32_t vitalKills,
                     std::int32_t skillKills, std::int32_t criticals, std::int32_t abilityUses)
        : shotsFired(shotsFired), shotsHit(shotsHit), kills(kills), vitalKills(vitalKills), skillKills(skillKills),
          criticals(criticals), abilityUses(abilityUses) {}

    void mergeIntoThis(const WeaponStatistics& otherStats); // adds them
    QuenCore::ObjectRef toObject() const;                   // the server's record

    // In a mission's recording: names and counts.
    void encodeToByteArray(QuenCore::ByteArray& ba) const;
    void decode(QuenCore::ByteArray& ba); // an Error for anything else

    std::int32_t shotsFired = 0, shotsHit = 0;
    std::int32_t kills = 0, vitalKills = 0, skillKills = 0;
    std::int32_t criticals = 0, abilityUses = 0;
};

} // namespace ZOL
