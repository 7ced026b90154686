// What players wear in a hunt, by tools/progress, with all parts as good as they can be. First a weapon just as strong
// as the hunt recommends, and the armor of who plays ten minutes a day; then what he has a month later without having
// won it. In the last three, that is of who plays for half hours.
#pragma once

#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "tests/shooter/world/PlayedMission.h"

namespace ZOL {

struct HuntGear {
    struct Worn {
        std::int32_t rarity, evolution, xp, health;
    };
    const char* id;
    const char* weapon;
    Worn first, later;

    void begin(PlayedMission& played, const Worn& worn) const {
        WeaponData& data = *UserManager::shUser()->weapons[weapon];
        data.rarity = worn.rarity;
        data.evoLvl = worn.evolution;
        data.xp = worn.xp;
        for (auto [component, owned] : data.comp) owned.lvl = worn.rarity;
        data.rebuildDefs();
        played.open(id);
        ShooterPlayer& player = *played.mission->thisPlayer;
        player.curHealth = player.maxHealth = player.projectedHealth = SFix(float(worn.health));
    }
};

inline constexpr HuntGear kHuntGear[] = {
    {"sh1", "rifle", {0, 0, 0, 1060}, {0, 0, 0, 1060}},
    {"sh2", "rifle", {0, 0, 40, 1060}, {0, 2, 1050, 1170}},
    {"sh3", "rifle", {0, 0, 110, 1060}, {0, 2, 1180, 1310}},
    {"sh4", "hunter", {0, 0, 0, 1060}, {1, 0, 0, 1540}},
    {"sh5", "rifle", {0, 0, 600, 1070}, {1, 2, 1150, 1300}},
    {"sh6", "hunter", {0, 0, 600, 1070}, {1, 0, 1550, 1500}},
    {"sh7", "rifle", {1, 1, 900, 1200}, {1, 2, 1420, 1490}},
    {"sh8", "hunter", {1, 1, 600, 1270}, {1, 2, 1200, 1480}},
    {"sh9", "rifle", {1, 1, 2160, 1350}, {1, 2, 3760, 1760}},
    {"sh10", "rifle", {2, 1, 600, 1350}, {1, 2, 3900, 1850}},
    {"soldiers", "rifle", {2, 1, 200, 1270}, {1, 2, 7170, 1830}},
    {"siege", "hunter", {2, 1, 200, 1370}, {3, 1, 8600, 3150}},
    {"captives", "rifle", {3, 2, 0, 1880}, {3, 2, 11400, 3900}},
    {"garrison", "rifle", {4, 2, 1200, 2600}, {4, 2, 27900, 3900}},
};

} // namespace ZOL
