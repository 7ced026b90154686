// Numbers of weapons and armor, worked out by hand from the data and from small tables.
#include "tests/LogLines.h"
#include "tests/shooter/defs/ShooterData.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace ZOL;
using testing::ElementsAre;

namespace {

// Levels count from 0, since they pick a row of the component's table: {"barrel", 1} means the
// second row. The id goes in twice, as the key and inside the record.
GearComponents levels(std::initializer_list<std::pair<const char*, int>> components) {
    GearComponents owned;
    for (const auto& [id, level] : components) owned.put(id, {id, level});
    return owned;
}

ObjectRef parse(const char* json) { return Json::decode(json).object(); }

// A weapon "gun" with these rows.
class Rules : public testing::Test {
protected:
    // The parsed object is a temporary that lives until the end of this statement, so it outlasts
    // the call that reads it.
    void read(const char* json) { defs.initWeapons(*parse(json)); }
    // Dereferences what it finds without a look, so a test must have called read() with a weapon
    // "gun" before.
    const ShooterWeaponsDef& gun() { return *defs.getWeaponDef("gun"); }

    WeaponDefs defs;
    LogLines log;
};

// An open piece of JSON: it ends after a comma inside the outer object, and each test appends its
// own tables and the closing brace. The master row ties "gun" to its rows by id and names the
// components "a" and "b".
constexpr const char* kMaster = R"({"weaponsmaster": {"gun": {"weaponsBaseStatsID": "gun", "weaponsVisualsID": "gun",
    "rarityID": "gun", "levelsID": "gun", "components": ["a", "b"]}}, "weaponsvisuals": {"gun": {}}, )";

} // namespace

TEST(Weapons, HaveTheNumbersOfTheData) {
    const auto defs = shooterdata::shooter();
    const ShooterWeaponsDef& rifle = *defs->getWeaponDef("rifle");
    const auto fresh = defs->buildWeaponDef(rifle, {});
    EXPECT_EQ(fresh->damage, SFix(24.0f));
    EXPECT_EQ(fresh->power.atk, 100);
    EXPECT_EQ(fresh->ability, ShooterWeaponsStatsDef::Ability::Berserk);
    EXPECT_THAT(fresh->weaponModels, ElementsAre("Shooter/Weapons/rifle"));
    EXPECT_EQ(fresh->ui3dViewTarget.y, 0.03f);

    // Rarity 1: 15 %, third level: 10 %, first barrel: 6 %, all of 24; the magazine 2 % and one round.
    const GearComponents parts = levels({{"barrel", 1}, {"magazine", 1}});
    // The numbers are level, rarity and evolution, each counted from 0; the short form above takes
    // the first row of all three.
    const auto better = defs->buildWeaponDef(rifle, 2, 1, 0, &parts, {});
    // Shares are added before they are applied: 15 + 10 + 6 = 31 % gives 31.44. Multiplied one
    // after another they would give about 32.2.
    EXPECT_NEAR(float(better->damage), 24 * 1.31f, 0.001f);
    EXPECT_EQ(better->power.atk, 133); // 2 % more of the magazine
    EXPECT_EQ(better->ammo, 25);
    // The second evolution of the shotgun, with a clip that stays as it was.
    const auto shotgun = defs->buildWeaponDef(*defs->getWeaponDef("shotgun"), 0, 0, 1, nullptr, {});
    EXPECT_EQ(shotgun->damage, SFix(210.0f));
    EXPECT_EQ(shotgun->ammo, 6);

    EXPECT_EQ(defs->getWeaponDefByPartID("wpartsmg")->id, "smg");
    EXPECT_EQ(defs->costOf("rifle", 1)->items->getLong("wpartrifle", 0), 30);
}

TEST(Armor, AddsHealthAndHelpsWeapons) {
    const auto armor = shooterdata::armor();
    const ShooterArmorDef& jacket = *armor->getDef("jacket");
    EXPECT_EQ(armor->buildArmorDef(jacket)->hp, SFix(100.0f));
    const GearComponents parts = levels({{"padding", 2}, {"pouch", 3}});
    const auto better = armor->buildArmorDefs(jacket, 1, 1, 0, &parts); // 5 + 15 + 16 %
    EXPECT_NEAR(float(better->hp), 136, 0.001f);
    EXPECT_EQ(better->power.atk, 14); // of 10
    // Created after the builds above, so the exact comparison below sees the one failing build and
    // nothing before it.
    LogLines log;
    // An evolution without a row gives null and a logged error, not a definition with defaults.
    EXPECT_FALSE(armor->buildArmorDefs(jacket, 0, 0, 9, nullptr));
    EXPECT_THAT(log.errors, testing::ElementsAre("null base stats for jacket, evo lvl: 9"));

    // Plain pointers into the armor's data, which must stay alive until the weapon has been built
    // from them.
    std::vector<const ASObject*> worn;
    armor->addWeaponStats(parts, worn);
    // Two parts are worn, but one of them has something to say about weapons.
    ASSERT_EQ(worn.size(), 1u);
    const auto defs = shooterdata::shooter();
    const auto rifle = defs->buildWeaponDef(*defs->getWeaponDef("rifle"), worn);
    // The armor takes 9 % off the rifle's reload time: 2.1 becomes 1.911.
    EXPECT_NEAR(float(rifle->reloadTime), 2.1f * 0.91f, 0.0002f);
}

TEST_F(Rules, LayersAddUpAndTheLastAbsoluteWins) {
    read((std::string(kMaster) + R"(
        "weapons": {"gun": [{"maxLevel": 3, "damage": 10, "ammo": 10, "power": {"atk": 100}, "bulletID": "x"}]},
        "rarity": {"gun": [{"stats": {"percentage": {"damage": 0.1, "range": 0.5, "ammo": 0.25}, "absolute": {"bulletID": "y"}}}, {}]},
        "levels": {"gun": [{"xp": 100, "stats": {"percentage": {"damage": 0.2, "power": {"atk": 0.1}}}}, {"xp": 250}, {"xp": 450}]},
        "components": {"a": [{"stats": {"relative": {"power": {"atk": 5}, "force": 2}, "absolute": {"bulletID": "z"}}}]}})")
             .c_str());
    // The short form means level, rarity and evolution 0 with the components at their first rows,
    // which is why "a" takes part although no levels are passed.
    const auto stats = defs.buildWeaponDef(gun(), {});
    // The raw value counts ten-thousandths: 10 * (1 + 0.1 + 0.2) = 13 is kept as 130000.
    EXPECT_EQ(stats->damage.GetRawValue(), 130000);
    EXPECT_EQ(stats->ammo, 12); // of 12.5, halves to even
    // The share is taken of the base alone and the relative 5 comes on top: 100 + 10 + 5. A share
    // of 105 would be 115.5 and not match.
    EXPECT_EQ(stats->power.atk, 115);
    EXPECT_EQ(stats->range, 0); // a share of nothing
    // A relative value needs no base; it is added to 0.
    EXPECT_EQ(stats->force, 2);
    // The base says "x", the rarity "y" and the component "z": components are laid on last.
    EXPECT_EQ(stats->bulletID, "z");
    EXPECT_EQ(stats->ironFovMult, 1);

    EXPECT_FALSE(defs.buildWeaponDef(gun(), 0, 1, 0, nullptr, {})); // a rarity without stats
    // "a" has a single row, so level 1 is already one past its end.
    const GearComponents beyond = levels({{"a", 1}});
    EXPECT_FALSE(defs.buildWeaponDef(gun(), 0, 0, 0, &beyond, {}));
    EXPECT_FALSE(defs.buildWeaponDef(gun(), 0, 0, 1, nullptr, {}));
    // Every layer that can't be found makes the whole build fail with null and names itself in the
    // log. Further lines are allowed here.
    EXPECT_THAT(log.takeErrors(), testing::IsSupersetOf({"null rarity weapon def gun or stats with rarity 1",
                                                         "invalid component level for: a lvl: 1",
                                                         "could not find base stats for gun, evo lvl: 1"}));
}

TEST_F(Rules, LevelsFollowFromExperience) {
    read((std::string(kMaster) + R"("weapons": {"gun": [{"maxLevel": 3}, {"maxLevel": -1}, {}]},
        "levels": {"gun": [{"xp": 100}, {"xp": 250}, {"xp": 450}, {"xp": 700}, {"xp": 900}]}})")
             .c_str());
    struct Case {
        int evolution, xp, level, clamped;
    };
    // A level is the number of thresholds reached: 449 has passed 100 and 250, so it is 2, and 450
    // makes it 3. The clamped level stays below maxLevel, so 3 becomes 2 in the first evolution.
    // With maxLevel -1 there is no cap, and without a maxLevel the clamped level is -1.
    for (const Case& c :
         {Case{0, 0, 0, 0}, {0, 100, 1, 1}, {0, 449, 2, 2}, {0, 450, 3, 2}, {1, 899, 4, 4}, {2, 5, 0, -1}}) {
        EXPECT_EQ(defs.weapons.findLevel(gun().rows(), c.evolution, c.xp), c.level) << c.xp;
        EXPECT_EQ(defs.weapons.findClampedLevel(gun().rows(), c.evolution, c.xp), c.clamped) << c.xp;
    }
    GearProgress progress{.xp = 9000};
    // Evolving throws away experience beyond the cap: with maxLevel 3 the last level is 2, which
    // begins at the second threshold, 250.
    defs.weapons.evolve(gun().rows(), progress);
    EXPECT_EQ(progress.xp, 250); // where the last of three levels began
    EXPECT_EQ(progress.evoLvl, 1);
}

TEST_F(Rules, PromotionsWaitForAllComponents) {
    read((std::string(kMaster) +
          R"("weapons": {"gun": [{"maxLevel": 3}]}, "levels": {"gun": [{"xp": 10}, {"xp": 20}, {"xp": 30}]},
        "rarity": {"gun": [{}, {}]},
        "components": {"a": [{}, {"unlockLevel": 2, "unlockRarity": 1, "cost": {"items": {"nut": 2}}}, {"unlockRarity": 2}],
                       "b": [{}, {}, {}]}})")
             .c_str());
    const GearRows rows = gun().rows();
    // Makes a predicate that gives the same answer whatever cost it is asked about.
    const auto has = [](bool answer) { return [answer](const ASObject&) { return answer; }; };
    GearProgress progress = GearProgress::read(*ASObject::make(), gun().components);
    EXPECT_FALSE(defs.weapons.nextComponent(rows, progress, "a")); // not at its first level
    // 10 reaches the first threshold and so level 1, which meets unlockLevel 2: the data count
    // levels and rarities from 1, the progress from 0. In the same way unlockRarity 1 is met at
    // rarity 0.
    progress.xp = 10;
    EXPECT_TRUE(defs.weapons.nextComponent(rows, progress, "a"));
    EXPECT_TRUE(defs.weapons.hasComponentReady(rows, progress, has(true)));
    // What is unlocked but can't be paid for isn't ready.
    EXPECT_FALSE(defs.weapons.hasComponentReady(rows, progress, has(false)));
    progress.comp = levels({{"a", 1}, {"b", 0}});
    EXPECT_FALSE(defs.weapons.nextComponent(rows, progress, "a")); // for the next rarity
    // "a" has gone as far as this rarity lets it, but "b" is still at 0 and holds the promotion
    // up.
    EXPECT_FALSE(defs.weapons.canPromote(rows, progress));
    progress.comp = levels({{"a", 1}, {"b", 1}});
    // "b" has a further row without any demand, and that doesn't stand in the way.
    EXPECT_TRUE(defs.weapons.canPromote(rows, progress));
    // The table has two rarities, 0 and 1, so even components at their last rows can't lead on.
    progress.rarity = 1; // there is no further one
    progress.comp = levels({{"a", 2}, {"b", 2}});
    EXPECT_FALSE(defs.weapons.canPromote(rows, progress));
}

TEST(Armor, LastThresholdCountsForNothing) {
    ShooterArmorDefs defs;
    LogLines log;
    defs.initArmor(*parse(
        R"({"armorMaster": {"cap": {"baseStatsID": "cap", "levelPathID": "w"}}, "armorBaseStats": {"cap": [{"maxLevel": 3}]},
        "armorLevels": {"w": [{"nextLevelXP": 100}, {"nextLevelXP": 250}, {"nextLevelXP": 450}]}})"));
    EXPECT_EQ(defs.findLevel(defs.getDef("cap")->rows(), 0, 249), 1);
    // Armor differs from weapons here: 249 has passed 100 and is level 1, but 250 jumps to 3,
    // because nothing is left to reach but the last threshold, 450, which isn't waited for. The
    // cap of three levels then makes it 2.
    EXPECT_EQ(defs.findLevel(defs.getDef("cap")->rows(), 0, 250), 3);
    EXPECT_EQ(defs.findClampedLevel(defs.getDef("cap")->rows(), 0, 250), 2);
}

TEST(XPFusion, HasAPrice) {
    XPFusionDefs fusion;
    fusion.gunLevelFactor = 10;
    fusion.nbItemsFactor = 5;
    fusion.xpFactor = 0.5f;
    // 3 * 10 = 30, times the sum of 2 * 5 = 10 and 50 * 0.5 = 25, is 30 * 35 = 1050.
    EXPECT_EQ(fusion.calculateCost(3, 2, 50), 1050);
}
