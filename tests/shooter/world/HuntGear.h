// What a player wears when he first comes to a hunt: a weapon just as strong as it recommends, with all its parts as
// good as they can be, and the armor of who plays ten minutes a day (tools/progress).
#pragma once

#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "tests/shooter/world/PlayedMission.h"

namespace ZOL {

struct HuntGear {
    const char* id;
    const char* weapon;
    std::int32_t rarity, evolution, xp, health;

    void begin(PlayedMission& played) const {
        WeaponData& data = *UserManager::shUser()->weapons[weapon];
        data.rarity = rarity;
        data.evoLvl = evolution;
        data.xp = xp;
        for (auto [component, owned] : data.comp) owned.lvl = rarity;
        data.rebuildDefs();
        played.open(id);
        ShooterPlayer& player = *played.mission->thisPlayer;
        player.curHealth = player.maxHealth = player.projectedHealth = SFix(float(health));
    }
};

inline constexpr HuntGear kHuntGear[] = {
    {"sh1", "rifle", 0, 0, 0, 1060},      {"sh2", "rifle", 0, 0, 40, 1060},        {"sh3", "rifle", 0, 0, 110, 1060},
    {"sh4", "hunter", 0, 0, 0, 1060},     {"sh5", "rifle", 0, 0, 600, 1070},       {"sh6", "hunter", 0, 0, 600, 1070},
    {"sh7", "rifle", 1, 1, 900, 1200},    {"sh8", "hunter", 1, 1, 600, 1270},      {"sh9", "rifle", 1, 1, 2160, 1350},
    {"sh10", "rifle", 2, 1, 600, 1350},   {"soldiers", "rifle", 2, 1, 200, 1270},  {"siege", "hunter", 2, 1, 200, 1370},
    {"captives", "rifle", 3, 2, 0, 1880}, {"garrison", "rifle", 4, 2, 1200, 2600},
};

} // namespace ZOL
