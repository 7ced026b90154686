// The large cards of the shooter's gear, for its upgrades and for what the store sells.
#pragma once

#include "cards/model/GearData.h"
#include "platform/movie/MovieClip.h"

#include <memory>
#include <string>

namespace ZOL::LargeCards {

using Clip = std::shared_ptr<movie::MovieClip>;

struct Look {
    std::int32_t rarity = 0, stars = 1;
    std::int32_t level = 0;
    std::string power;
};
Look lookOf(const GearData& piece);

Clip makeWeapon(const ShooterWeaponsDef& weapon, const Look& look);
Clip makeArmor(const ShooterArmorDef& armor, const Look& look);

} // namespace ZOL::LargeCards
