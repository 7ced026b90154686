// What took part in what pays a reward, and gains by it.
#pragma once

#include "core/ASObject.h"
#include "core/Namespaces.h"

#include <memory>
#include <vector>

namespace ZOLCore {
class CardDef;
}

namespace ZOL {

class ArmorData;
class PVPEventInfo;
class WeaponData;

class RewardContext {
public:
    std::vector<std::shared_ptr<const ZOLCore::CardDef>> cards; // each gets the card XP
    std::vector<std::shared_ptr<WeaponData>> weaponsData;       // the weapon XP
    std::vector<std::shared_ptr<ArmorData>> armorsData;         // the armor XP
    std::shared_ptr<PVPEventInfo> caPVPEvent, caPVPMilestone;   // are credited with the victory points,
    ObjectRef serverRes;                                        // which come with this answer of the server
};

} // namespace ZOL
