#include "localserver/Trips.h"

#include "core/ASArray.h"
#include "core/Convert.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;
using ZOL::ScavengeEventDef;

namespace {

std::int32_t draw(Chance& chance, std::int32_t least, std::int32_t most) { return chance.integer(least, most + 1); }

const ScavengeEventDef& drawEncounter(const ZOL::CityTables& defs, std::int32_t number, Chance& chance) {
    const auto weight = [&](const ScavengeEventDef& event) {
        const ZOL::ScavengeTypeDef* type = defs.scavengeTypes.find(event.type);
        const float base = event.baseWeight + (type ? type->baseWeight : 0);
        return base + static_cast<float>(number) * (event.increaseWeight + (type ? type->increaseWeight : 0));
    };
    float sum = 0;
    for (const auto& [id, event] : defs.scavengeEvents) sum += weight(event);
    float left = chance.real() * sum;
    const ScavengeEventDef* last = nullptr;
    for (const auto& [id, event] : defs.scavengeEvents) {
        last = &event;
        left -= weight(event);
        if (left <= 0) break;
    }
    return *last;
}

bool succeeds(const ZOL::CityTables& defs, const ScavengeEventDef& event, const ZOL::StatMap& stats, Chance& chance) {
    const ZOL::ScavengeTypeDef* type = defs.scavengeTypes.find(event.type);
    float odds = type ? type->baseSuccess : 0.5f;
    if (type)
        for (const auto& [stat, bonus] : type->successBonus) odds += bonus * static_cast<float>(stats[stat]);
    return chance.real() < odds;
}

// One of so many equal parts, the last with the rest.
std::int64_t share(std::int64_t whole, std::int32_t part, std::int32_t parts) {
    return whole * (part + 1) / parts - whole * part / parts;
}

// One of the things that lie there, each as likely as it is frequent.
std::string drawThing(const ASObject& things, Chance& chance) {
    std::int64_t sum = 0;
    for (const auto& [item, number] : things) sum += Convert::toInt64(number);
    std::int64_t left = draw(chance, 1, static_cast<std::int32_t>(sum));
    for (const auto& [item, number] : things)
        if ((left -= Convert::toInt64(number)) <= 0) return std::string(item);
    return {};
}

} // namespace

ArrayRef inventTrip(const ZOL::CityTables& defs, const ZOL::ScavengeLocationDef& location, const ZOL::StatMap& stats,
                    std::int32_t health, Chance& chance) {
    const ArrayRef events = ASArray::make();
    if (defs.scavengeEvents.empty()) return events;
    const std::int64_t cycle = std::max<std::int64_t>(1, defs.scavengeEventCycle);
    const auto count = static_cast<std::int32_t>(1 + (location.time + cycle - 1) / cycle);
    for (std::int32_t i = 0; i < count; i++) {
        const ScavengeEventDef& event = drawEncounter(defs, i, chance);
        const bool success = i == 0 || succeeds(defs, event, stats, chance);
        const ScavengeEventDef::Rewards& range = success ? event.win : event.lose;
        const std::int32_t harm = std::max(draw(chance, range.healthDeltaMin, range.healthDeltaMax), 1 - health);
        health += harm;
        const ObjectRef record = ASObject::make({{"t", event.id},
                                                 {"s", success},
                                                 {"h", harm},
                                                 {"xp", draw(chance, range.xpGainMin, range.xpGainMax)},
                                                 {"m", draw(chance, range.metaBonusMin, range.metaBonusMax)}});
        if (success) {
            ZOL::RewardSummary reward;
            for (const auto& one : location.loot.cur.curs)
                reward.baseRewardSet.cur.setCurrency(one.type, share(one.val, i, count));
            if (i == count - 1 && location.loot.items->size() > 0)
                reward.baseRewardSet.items->put(drawThing(*location.loot.items, chance), 1);
            record->put("r", reward.serialise());
            const ObjectRef resources = ASObject::make();
            for (const auto& [resource, amount] : *location.loot.resources)
                resources->put(resource, share(Convert::toInt64(amount), i, count));
            record->put("rs", resources);
        }
        events->push(record);
    }
    return events;
}

TripSum sumOfTrip(const Value& events) {
    TripSum sum;
    if (!events.isArray()) return sum;
    for (const Value& element : *events.array()) {
        const ASObject& event = *element.object();
        sum.xp += event.getLong("xp", 0);
        sum.health += event.getInteger("h", 0);
        sum.metaScore += event.getInteger("m", 0);
        if (const Value& reward = event.get("r"); reward.isObject())
            sum.rewards = ZOL::RewardSet::add(sum.rewards, ZOL::RewardSummary(reward.object()).allRewards());
    }
    return sum;
}

} // namespace localserver
