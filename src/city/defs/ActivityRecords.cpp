/*
 * Ties the members of the activity, research, recycling, scavenging, defence and relief records to
 * the keys of their data, so that reflection can fill them. Two small helpers turn a record into
 * text or choose a text from it. A member without a FIELD here is unknown to reflection and keeps
 * its default.
 */
#include "city/defs/ActivityRecords.h"

#include "core/Reflect.h"

namespace ZOL {

// The id is stored under "#id"; the other fields go by their member names, so renaming such a
// member also changes the key that is looked for.
DESCRIBE(ActivityDef, FIELD(id, Key("#id")), FIELD(requireVillagers), FIELD(requirePower));
DESCRIBE(ResearchDef, FIELD(id, Key("#id")), FIELD(type), FIELD(level), FIELD(name), FIELD(desc), FIELD(stats),
         FIELD(statValues), FIELD(sort), FIELD(typeIcon), FIELD(buildingIcon), FIELD(reqVillagers), FIELD(reqResearch),
         FIELD(time), FIELD(cost));
DESCRIBE(RecyclingDef, FIELD(id, Key("#id")), FIELD(name), FIELD(desc), FIELD(cost), FIELD(duration), FIELD(rewards),
         FIELD(icon), FIELD(unlockQuest), FIELD(lockQuest));
DESCRIBE(ScavengeTypeDef, FIELD(id, Key("#id")), FIELD(baseWeight), FIELD(increaseWeight), FIELD(baseSuccess),
         FIELD(successBonus));
DESCRIBE(ScavengeLocationDef, FIELD(id, Key("#id")), FIELD(name), FIELD(time), FIELD(sort), FIELD(unlockQuest),
         FIELD(lockQuest), FIELD(iconSWF), FIELD(iconSymbol), FIELD(locationModels), FIELD(loot));
// Described once and used twice in ScavengeEventDef, for win and for lose; VisConfig likewise
// serves success and fail.
DESCRIBE(ScavengeEventDef::Rewards, FIELD(healthDeltaMin), FIELD(healthDeltaMax), FIELD(xpGainMin), FIELD(xpGainMax),
         FIELD(metaBonusMin), FIELD(metaBonusMax));
DESCRIBE(ScavengeEventDef::VisConfig, FIELD(unitType), FIELD(sequence), FIELD(camOffset), FIELD(camRot), FIELD(camFOV));
DESCRIBE(ScavengeEventDef, FIELD(id, Key("#id")), FIELD(type), FIELD(icon), FIELD(villagerAnim), FIELD(encounterTime),
         FIELD(logAnimTime), FIELD(resultsTime), FIELD(baseWeight), FIELD(increaseWeight), FIELD(initLocale),
         FIELD(successLocale), FIELD(failLocale), FIELD(win), FIELD(lose), FIELD(success), FIELD(fail));
DESCRIBE(DefendEventOutcomeDef, FIELD(blockDuration), FIELD(killGateUnits), FIELD(villagerPerPop),
         FIELD(villagerMinNum), FIELD(villagerMaxNum), FIELD(villagerMinDamage), FIELD(villagerMaxDamage),
         FIELD(resourceDrain), FIELD(reward), FIELD(postgameMessage), FIELD(returnTutorial),
         FIELD(summaryHeaderMessage), FIELD(summaryBodyMessage), FIELD(sequences));
DESCRIBE(DefendEventDef, FIELD(id, Key("#id")), FIELD(cityIcon), FIELD(tutorial), FIELD(startNotification),
         FIELD(endNotification), FIELD(countdownTime), FIELD(hardCutoff), FIELD(conditions), FIELD(outcomes));
DESCRIBE(ReliefSlot, FIELD(item), FIELD(resource), FIELD(reqCount), FIELD(progress), FIELD(currency));
DESCRIBE(ReliefEventDef, FIELD(id, Key("#id")), FIELD(name), FIELD(desc), FIELD(sequences), FIELD(slots),
         FIELD(rewardID));

// Gives for example "3/10 of wood". The item goes before the resource if both are set, and "null"
// stands in when neither is.
std::string ReliefSlot::ToString() const {
    return std::to_string(progress) + '/' + std::to_string(reqCount) + " of " +
           (!item.empty()       ? item
            : !resource.empty() ? resource
                                : "null");
}

// Falls back to one shared key when the event has no text for this outcome. That key is static
// because a reference is returned, which must outlive the call; otherwise the reference points
// into this record and lasts no longer than it.
const std::string& ScavengeEventDef::getLocale(bool isSuccess) const {
    static const std::string kOtherwise = "scavenge_encounter_count";
    const std::string& locale = isSuccess ? successLocale : failLocale;
    return locale.empty() ? kOtherwise : locale;
}

} // namespace ZOL
