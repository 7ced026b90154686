// One survivor of the city, or one who waits at its gate. The city's operations (CityContext) change him.
#pragma once

#include "city/defs/CityUnitDef.h"
#include "city/defs/VillagerDef.h"
#include "defs/InventoryDefs.h"
#include "net/SGuid.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class CityContext;
class GenerationActivity;

class Villager : public std::enable_shared_from_this<Villager> {
public:
    using ItemRef = std::shared_ptr<const ItemDef>;
    static constexpr const char* kAssignedSounds[] = {"kCSAssignedNegativeMale", "kCSAssignedNegativeFemale",
                                                      "kCSAssignedPositiveMale", "kCSAssignedPositiveFemale"};
    static constexpr const char* kItemType_Tool = "v_tools";
    enum Gender : std::int32_t { kGender_Male, kGender_Female, kGender_Size, kGender_Default = kGender_Male };

    // What is unknown to the data reads as null. Callers evaluate the stats and set the health next.
    void setFromJSONObject(CityContext& owner, const ASObject& obj);
    void setName(std::string newName);
    // After each change of level, rank, equipment or building. Leaves the health as it is.
    void evaluateStats();

    bool isDead() const { return deathTime > 0; }
    bool canHeal() const { return health < maxHealth; }
    float getHealthPercent() const { return maxHealth ? float(health) / float(maxHealth) : 0; }
    const std::string& ToString() const { return name; }

    bool canTrain() const;
    CostSet getTrainingCost() const;
    CostSet getReviveCost() const;
    const std::string* getComponent(std::int32_t index) const; // null when there is none
    std::int32_t getTotalBuildingStats(const CityUnitDef* building) const;

    // ---- in a building (VillagerWork.cpp)
    bool isCorrectlyAssigned(const CityUnitDef* building) const; // it suits his strengths
    void playAssignedSound(const CityUnitDef* building) const;
    ItemRef getSlotItem(std::int32_t slotIdx) const;
    ItemRef getItemOfType(std::string_view itemType) const;
    bool canEquipGear(std::int32_t slotIdx) const; // there is something else for the slot

    // ---- life (VillagerWork.cpp). Times are server seconds. A villager dies when his health reaches 0, unless an
    // activity holds him.
    void setHealth(std::int32_t newHealth, std::int64_t curTimeSecs);
    void addHealth(std::int32_t healthDelta, std::int64_t = 0);

    // ---- experience; `genActivity` is the production of his building, or null
    std::int64_t getExperienceLimit() const; // that his rank allows
    std::int64_t getExperience(const GenerationActivity* genActivity, std::int64_t curTime) const;
    std::int64_t updateExperience(const GenerationActivity* genActivity, std::int64_t curTime); // banks it
    void addExperience(const GenerationActivity* genActivity, std::int64_t curTime, std::int64_t xpGain);
    void addBaseExperience(std::int64_t xpGain);
    bool canLevelUp(const GenerationActivity* genActivity, std::int64_t curTime) const;
    bool levelUpVillager(const GenerationActivity* genActivity, std::int64_t curTime);

    SGuid id;
    std::string name, firstName;
    std::int32_t health = 0, maxHealth = 0;
    std::int64_t deathTime = 0;                 // 0 while alive
    std::string occupation, iconPose, attitude; // these five only with a biography
    std::int32_t age = 0;
    std::vector<std::string> bioList;
    const VillagerDef* def = nullptr;             // null: no growth, no training, no revival
    const VillagerArchetype* archetype = nullptr; // likewise
    std::int64_t _xpAmount = 0;                   // banked at _xpTime
    std::int64_t _xpTime = 0;
    std::vector<ItemRef> slots; // null where nothing is worn
    std::int32_t rarity = 0, rank = 0, level = 0;
    SGuid unit;                            // the building he is assigned to, or none
    const CityUnitDef* unitType = nullptr; // and its kind
    SGuid gateUnit;                        // while he waits at the gate
    SGuid activity;                        // that holds him
    std::int64_t assignTime = 0;
    StatMap baseStats, stats, equipStats; // from the server; effective; of what he wears
    std::int32_t gender = kGender_Default, race = 0;
    std::vector<std::string> components, gateComponents; // his looks, and those at the gate where they differ
    CityContext* context = nullptr;
};
using VillagerPtr = std::shared_ptr<Villager>;

} // namespace ZOL
