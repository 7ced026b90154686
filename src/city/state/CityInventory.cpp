// Where the city meets the player's items.
#include "city/state/CityContext.h"
#include "city/state/CityLinks.h"
#include "core/Convert.h"
#include "core/Json.h"
#include "net/ServerClock.h"
#include "player/Inventory.h"

#include <algorithm>

namespace ZOL {

void CityContext::recalcInvCapacity() {
    for (const auto& [storage, amount] : buildingTotals().items) inventory().capacity.put(storage, amount);
}

bool CityContext::isInventoryFull() const {
    return inventory().getCapacityUsed(kStorageType) > inventory().getItemCapacity(kStorageType);
}

void CityContext::consumeInventoryResources() {
    const ObjectRef consumed = ASObject::make();
    ResourceMap gained;
    for (const auto& [name, item] : inventory().items) {
        if (item.count <= 0 || std::string_view(item.itemDef->type) != InventoryDefs::kType_csResource) continue;
        std::int64_t count = item.count; // what the city can't take any more stays in the store room
        for (const auto& [resource, amount] : item.itemDef->resources) {
            const std::int64_t room = cityData.maxResources[resource] - cityData.resources[resource] - gained[resource];
            if (amount > 0) count = std::min(count, std::max<std::int64_t>(0, room / amount));
        }
        if (count == 0) continue;
        consumed->put(name, count);
        for (const auto& [resource, amount] : item.itemDef->resources)
            gained.put(resource, gained[resource] + count * amount);
    }
    if (consumed->size() == 0) return;
    for (const std::string_view name : consumed->keys()) inventory().removeItem(name, consumed->getLong(name, 0));

    const std::int64_t now = ServerClock::getOffsetNowFrame();
    const ObjectRef response = ASObject::make();
    addCityResources(gained, 1, now, true, false, response.get());
    send({"city/consumeInventoryRes", "Consume inventory success: ", "Consume inventory fail: ", true},
         {{"items", Json::encode(consumed)}, {"res", response}, {"time", now}});
    for (const auto& [resource, amount] : gained)
        dispatchEvent(
            CityResourceCollectedEvent(CityEvent::UNIT_RESOURCE_COLLECTED, nullptr, nullptr, {}, resource, amount, 0));
}

void CityContext::awardCityResources(const ASObject& resources, const std::string& source) {
    ResourceMap awarded;
    for (const auto& [resource, amount] : resources) awarded.put(std::string(resource), Convert::toInt64(amount));
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    const ObjectRef response = ASObject::make();
    addCityResources(awarded, 1, now, true, false, response.get());
    send({"city/awardRes", "Award res success: ", "Award res fail: ", true},
         {{"res", response}, {"source", source}, {"time", now}});
}

bool CityContext::canRecycleRecipe(const RecyclingDef& recyclingRecipe) const {
    return CityLinks::isUnlocked(recyclingRecipe.unlockQuest, recyclingRecipe.lockQuest);
}

} // namespace ZOL
