// The experience and currencies of a reward as icons for result screens.
#pragma once

#include "defs/RewardSet.h"
#include "platform/movie/MovieClip.h"

namespace ZOL::GlobalUI {

struct UIRewardIcon {
    enum class typeEnum {
        Undefined = 0,
        Card = 1,
        Weapon = 2,
        Armour = 3,
        Item_CardDNA = 4,
        Item_WeaponPart = 5,
        Item_ArmourPart = 6,
        Villager = 7,
        Currency = 8,
        XP = 9,
    };

    ObjectRef getLocaleContext() const; // for texts about the reward: "lvl", "amt", "rarity"

    std::shared_ptr<movie::MovieClip> icon;
    std::shared_ptr<movie::MovieClip> evoIcon = nullptr; // a badge beside it
    typeEnum type = typeEnum::Undefined;
    std::int64_t amount = 0;
    int level = -1;
    int rarity = 0;
    CurrencySet::Currency currency = {};
};

// At most one for experience, which comes first.
std::vector<UIRewardIcon> buildIconStatList(const RewardSet* rewardDefs, bool includeXP, bool includeCurrency);

// Whether it is shown among the rewards, not as one of the balances at the top.
bool ShowCurrencyAsCard(CurrencySet::CurrencyType type);

} // namespace ZOL::GlobalUI
