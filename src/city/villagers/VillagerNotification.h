// Tells for a few seconds that a villager has reached a level, and whether a school could teach him more.
#pragma once

#include "city/state/Villager.h"
#include "city/villagers/BaseNotification.h"

namespace ZOL {

class VillagerNotification : public BaseNotification {
public:
    VillagerNotification(const std::shared_ptr<movie::MovieClip>& parent, const VillagerPtr& villager,
                         float lifetime = 0);
};

} // namespace ZOL
