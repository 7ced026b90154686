#include "city/villagers/ScavengeDanger.h"

#include "city/state/CityDefs.h"
#include "city/state/Villager.h"

#include <algorithm>

namespace ZOL {

namespace {

float successChance(const ScavengeTypeDef& type, const Villager& villager) {
    float chance = type.baseSuccess;
    for (const auto& [stat, bonus] : type.successBonus) chance += bonus * float(villager.stats[stat]);
    return std::clamp(chance, 0.0f, 1.0f);
}

float shareOf(int health, int healthDelta) {
    const float loss = float(-healthDelta);
    return health > 0 ? std::clamp(loss / float(health), 0.0f, 1.0f) : loss > 0 ? 1 : 0;
}

// At the n-th place of the trip: the average over all that can happen there.
double harmAt(int place, const Villager& villager) {
    float weights = 0, harm = 0;
    for (const auto& [id, event] : cityDefs().scavengeEvents) {
        const ScavengeTypeDef* type = cityDefs().scavengeTypes.find(event.type);
        if (!type) continue;
        const float weight =
            event.baseWeight + type->baseWeight + float(place) * (event.increaseWeight + type->increaseWeight);
        if (weight <= 0) continue;
        weights += weight;
        const float least = shareOf(villager.health, event.lose.healthDeltaMin),
                    most = shareOf(villager.health, event.lose.healthDeltaMax);
        harm += (1 - successChance(*type, villager)) * weight * (least + most) / 2;
    }
    return weights > 0 ? harm / weights : 0;
}

} // namespace

double calculateLocationDanger(const Villager& villager, const ScavengeLocationDef& location) {
    const std::int64_t cycle = std::max<std::int64_t>(1, cityDefs().scavengeEventCycle);
    const auto places = int((location.time + cycle - 1) / cycle);
    double unharmed = 1;
    for (int i = 0; i < places; ++i) unharmed *= 1 - harmAt(i, villager);
    return 1 - unharmed;
}

} // namespace ZOL
