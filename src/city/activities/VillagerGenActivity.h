// People who come to the gate. The client counts when somebody is due, the server says who it is; the player hires him
// or sends him away.
#pragma once

#include "city/activities/PersistentActivity.h"
#include "city/state/CityEvent.h"

namespace ZOL {

class City;

class VillagerGenActivity : public PersistentActivity {
public:
    static constexpr const char* kKind = "villager_gen";
    // Set when the tutorial that takes over the gate begins and ends.
    static constexpr const char *kCookie_TutStart = "cts", *kCookie_TutEnd = "cte";

    void setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                           const ASObject& obj) override;
    void doResolve(std::int64_t curTimeSecs) override;
    std::int64_t getFinishTimeSecs() const override;

    std::vector<VillagerPtr> parseVillagers(const ASArray* villagerObjArray);
    VillagerPtr parseVillager(const ObjectRef& villagerObj);

    AttempHireResults canHireVillager(City* city, const SGuid& villagerID) const;
    // `city`: the scene in which he walks in, or null.
    bool hireVillager(City* city, const VillagerPtr& villager, bool hire);
    void killGateVillagers();

    static bool hasEndVillagerGenTutCookie();
    bool beginVillagerGenTut(); // false when it has been before
    bool endVillagerGenTut();

    std::vector<VillagerPtr> genVillagers; // who wait, in the order in which they came
    std::int32_t pendingVillagers = 0;     // due, but not named by the server yet
    bool hasNewVillager = false;           // while "a_updated" tells of new ones

private:
    bool isFull() const;
    void welcome(const ASObject& reply); // those that the reply brings
};

// How the gate works while a resource that buildings run on is short.
enum class GatePower { Powered, UnpoweredOpen, UnpoweredClosed };
GatePower calculateGatePower(const CityContext& context);

} // namespace ZOL
