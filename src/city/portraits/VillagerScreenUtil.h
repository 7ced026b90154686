// What all screens with villagers fill in the same way. Parts that a movie lacks are passed over.
#pragma once

#include "city/scene/City.h"
#include "city/state/CityContext.h"
#include "platform/movie/MovieClip.h"

#include <memory>
#include <string>

namespace ZOL::VillagerScreenUtil {

using Clip = std::shared_ptr<movie::MovieClip>;

// Alive or dead, or at its gate. Who isn't has left while a screen showed him, which then closes.
bool isInCity(const Villager& villager);

const char* getRarityFrame(const Villager& villager); // of backdrops: "unit_stat_rare"

// `greenHealth`: what he will have after a healing, behind what he has now.
void updateHealth(const VillagerPtr& villager, const Clip& healthClip, int greenHealth = 0);
void updateHealth(const Clip& healthClip, int health, int maxHealth);
void updateStars(const Clip& starsClip, int stars);
inline constexpr int kStats = 4; // of which a screen has clips
// By the stat's place in CityDefs::villagerStats.
void updateStats(const VillagerPtr& villager, const Clip& statClip, int index);
void updateGear(const VillagerPtr& villager, const Clip& gearButton, int slot, bool animate);

// The picture of an icon that the data name, in place of the one before. Without a name the slot stays empty.
void showIcon(const Clip& slot, std::string_view icon);

struct AssignedText {
    std::string text;
    movie::Color color;
    bool assigned = false;
};
AssignedText getAssignedText(const City& city, const VillagerPtr& villager); // where he works

const char* blockModeText(CityBlockMode blockMode); // the key of what everybody has to wait for
// Tells the player why something can't be done. False when there is nothing to tell.
bool handleActionResult(CityActionResult result, CityBlockMode blockMode = CityBlockMode::None,
                        const ASObject* customContext = nullptr);
// True, and told, after an extra shift or a raid, while the whole city stands still.
bool refuseWhileBlocked(const CityContext& context);
// True, and told, while he is out on a trip: there is nobody to be shown in the city.
bool refuseWhileOut(const City& city, const Villager& villager);

} // namespace ZOL::VillagerScreenUtil
