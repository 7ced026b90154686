// The gun in hand: when rounds leave it and come back, how it kicks and is aimed, where its owner may look.
#include "core/Json.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/Band.h"
#include "platform/movie/MovieLibrary.h"
#include "shooter/hud/UIPool.h"
#include "shooter/player/Bullet.h"
#include "shooter/player/WeaponEquip.h"
#include "tests/shooter/world/MissionFixture.h"

using namespace ZOL;
using testing::ElementsAreArray;
using testing::FloatNear;

namespace {

constexpr const char* kEmptyStreet = R"({
    "map": "dusk", "weaponType": "assault", "weapon": "pistol", "feetPos": [0, 0, 0], "playerHeight": 1.6,
    "obj": {"type": 1, "kills": 9, "lookDir": [0, 0, 0], "sX": 100, "sY": 50, "enableAlert": false}, "rules": {}})";

class Guns : public MissionTest {
protected:
    Guns() { open(Json::decode(kEmptyStreet).object()); }

    ShooterPlayer& player() const { return *mission->thisPlayer; }

    // Six rounds that leave one by one, and come back after a second.
    template<class Tune>
    WeaponEquip& give(const Tune& tune) {
        const auto data = WeaponData::makeWeaponData(*mission->defs->getWeaponDef(Text("pistol")));
        auto stats = std::make_shared<ShooterWeaponsStatsDef>(*data->statsDef);
        stats->ammo = 6;
        stats->burstCount = stats->reloadAmount = 0;
        stats->delayMult = stats->reloadMult = SFix::One;
        stats->shootInitDelay = SFix(0.1f);
        stats->shootDelay = stats->reloadInTime = stats->activeReloadTime = SFix::Zero;
        stats->reloadTime = SFix::One;
        tune(*stats);
        data->statsDef = stats;
        player().addDebugWeapon(data);
        WeaponEquip& weapon = *player().getWeapon();
        weapon.Update(SFix(5.0f), false); // drawn
        return weapon;
    }
};

struct Timeline {
    const char* name;
    void (*tune)(ShooterWeaponsStatsDef& stats);
    int rounds;                                // in it at first
    std::vector<std::pair<int, char>> presses; // at hundredths of a second: fire, reload
    std::vector<std::pair<int, int>> expected; // since then so many rounds are in it
};
void PrintTo(const Timeline& row, std::ostream* out) { *out << row.name; }

constexpr auto kActive = [](ShooterWeaponsStatsDef& stats) {
    stats.activeReloadStart = SFix(0.4f);
    stats.activeReloadTime = SFix(0.2f);
    stats.activeReloadEnd = SFix(0.8f);
    stats.activeReloadReward = SFix(0.3f);
    stats.activeReloadPenalty = SFix(0.5f);
};
constexpr auto kStaged = [](ShooterWeaponsStatsDef& stats) {
    stats.reloadInTime = stats.reloadOutTime = SFix(0.2f);
    stats.reloadTime = stats.reloadLoopVisTime = SFix(0.3f);
    stats.reloadAmount = 1;
};
constexpr auto kBursts = [](ShooterWeaponsStatsDef& stats) {
    stats.burstCount = 3;
    stats.burstDelay = SFix(0.05f);
};

const Timeline kTimelines[] = {
    {"SingleShotsAndTheNextRound",
     [](auto& stats) {
         stats.shootInitDelay = SFix(0.3f);
         stats.shootDelay = SFix(0.2f);
     },
     6,
     {{0, 'f'}, {20, 'f'}, {45, 'f'}, {51, 'f'}},
     {{0, 5}, {51, 4}}},
    {"ABurst", kBursts, 6, {{0, 'f'}}, {{0, 5}, {5, 4}, {10, 3}, {15, 2}}},
    {"ABurstWithTooFewRounds", kBursts, 2, {{0, 'f'}}, {{0, 1}, {5, 0}, {115, 6}}},
    {"AReload", [](auto&) {}, 2, {{0, 'r'}, {50, 'r'}}, {{100, 6}}},
    {"APressAtTheRightMoment", kActive, 2, {{0, 'r'}, {50, 'r'}, {55, 'r'}}, {{70, 6}}},
    {"APressTooEarly", kActive, 2, {{0, 'r'}, {40, 'r'}, {50, 'r'}}, {{150, 6}}},
    {"APressTooLate", kActive, 2, {{0, 'r'}, {80, 'r'}}, {{100, 6}}},
    {"RoundByRound", kStaged, 4, {{0, 'r'}}, {{50, 5}, {80, 6}}},
    {"RoundByRoundUntilAShotIsWanted", kStaged, 1, {{0, 'r'}, {60, 'f'}, {101, 'f'}}, {{50, 2}, {80, 3}, {101, 2}}},
};
class Timelines : public Guns, public testing::WithParamInterface<Timeline> {};

} // namespace

TEST_P(Timelines, AreKept) {
    const Timeline& row = GetParam();
    WeaponEquip& weapon = give(row.tune);
    weapon.curAmmo = row.rounds;
    std::vector<std::pair<int, int>> changes;
    int last = row.rounds;
    const auto look = [&](int time) {
        if (std::exchange(last, weapon.curAmmo) != weapon.curAmmo) changes.emplace_back(time, weapon.curAmmo);
    };
    for (int time = 0; time < 200; time++) {
        for (const auto& [when, press] : row.presses)
            if (when == time) press == 'f' ? void(weapon.Fire({})) : weapon.Reload();
        look(time);
        weapon.Update(SFix::FromRaw(100), false);
        look(time + 1);
    }
    EXPECT_THAT(changes, ElementsAreArray(row.expected));
}
INSTANTIATE_TEST_SUITE_P(Of, Timelines, testing::ValuesIn(kTimelines),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_F(Guns, ALongFrameReachesBeyondTheNextRound) {
    WeaponEquip& weapon = give([](auto& stats) { stats.shootDelay = SFix(0.2f); });
    ASSERT_TRUE(weapon.Fire({}));
    weapon.Update(SFix(0.25f), false);
    EXPECT_EQ(weapon.getState(), WeaponEquip::State::Chamber);
    weapon.Update(SFix(0.25f), false);
    EXPECT_EQ(weapon.getState(), WeaponEquip::State::Idle);
}

TEST_F(Guns, TheViewJumpsAndSettles) {
    WeaponEquip& weapon = give([](auto& stats) {
        stats.recoilType = 1;
        stats.recoil = 2;
        stats.recoilMult = 0.5f;
    });
    ASSERT_TRUE(weapon.Fire({}));
    float highest = 0;
    for (int i = 0; i < 51; i++) {
        weapon.Update(SFix::FromRaw(100), false);
        highest = std::min(highest, weapon.getCurRecoil().x);
    }
    EXPECT_THAT(highest, FloatNear(-1, 0.02f));
    EXPECT_EQ(weapon.getCurRecoil().x, 0);
}

TEST_F(Guns, TheViewDoesntRattleInABurst) {
    WeaponEquip& weapon = give([](auto& stats) {
        kBursts(stats);
        stats.recoilType = 1;
        stats.recoil = 1;
    });
    ASSERT_TRUE(weapon.Fire({}));
    float last = 0;
    for (int i = 0; i < 70; i++) {
        weapon.Update(SFix::FromRaw(100), false);
        const float now = weapon.getCurRecoil().x;
        EXPECT_LT(now - last, 0.04f) << "after " << i << " hundredths of a second";
        last = now;
    }
    EXPECT_EQ(last, 0);
}

// A thumb that rests can't take back what is less than its drag begins with.
TEST_F(Guns, AClipEndsNearWhereItBegan) {
    constexpr float kMost = 3; // degrees
    for (const auto& [id, def] : mission->defs->weaponDefs) {
        player().addDebugWeapon(WeaponData::makeWeaponData(*def));
        WeaponEquip& weapon = *player().getWeapon();
        weapon.Update(SFix(5.0f), false);
        const engine::Vector3 before = player().lookDirection;
        for (int i = 0; i < 1000 && weapon.curAmmo > 0; i++) {
            weapon.Fire({});
            play(0.05f);
        }
        EXPECT_EQ(weapon.curAmmo, 0) << id;
        EXPECT_LT(std::abs(std::remainder(player().lookDirection.x - before.x, 360.0f)), kMost) << id;
    }
}

TEST_F(Guns, AShotThroughTheHeartSlowsTheWorld) {
    open(Json::decode(R"({
        "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0], "playerHeight": 1.6,
        "obj": {"type": 1, "kills": 9, "sX": 100, "sY": 50},
        "rules": {"targets": [{"id": 1, "t": "roamer", "p": [0, 0, 6], "r": [0, 180, 0], "i": {"enableMovement": 0}}]}})")
             .object());
    give([](ShooterWeaponsStatsDef& stats) { stats.hipInaccuracy = 0; });
    Target& target = *mission->targets.front();
    target.curHealth = SFix::One;
    const auto heart = std::ranges::find_if(
        target.colliders, [](const TargetCollider& one) { return one.collider->object()->name == "heart"; });
    ASSERT_NE(heart, target.colliders.end());
    const engine::Vector3 way = heart->collider->bounds().center - player().headPos;
    player().lookDirection = engine::Quaternion::look(way).toEuler();
    frame(); // the camera follows
    player().fire();
    ASSERT_TRUE(target.IsDead());
    EXPECT_EQ(player().stats.numVitalshots, 1);
    EXPECT_TRUE(playUntil([&] { return mission->getCurTimeScale() < SFix(0.5f); }, 0.3f));
    EXPECT_TRUE(playUntil([&] { return mission->getCurTimeScale() == SFix::One; }, 1));
}

TEST_F(Guns, TheLastBulletOfABurstIsSeenToLeaveTheMuzzle) {
    open(Json::decode(R"({
        "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0], "playerHeight": 1.6,
        "obj": {"type": 1, "kills": 1, "sX": 100, "sY": 50},
        "rules": {"targets": [{"id": 1, "t": "roamer", "p": [0, 0, 9], "r": [0, 180, 0], "i": {"enableMovement": 0}}]}})")
             .object());
    const WeaponEquip& weapon = give([](ShooterWeaponsStatsDef& stats) {
        kBursts(stats);
        stats.hipInaccuracy = 0;
    });
    Target& target = *mission->targets.front();
    player().lookDirection =
        engine::Quaternion::look(engine::Vector3(target.getCenterPosition()) - player().headPos).toEuler();
    frame(); // the camera follows
    player().fire();
    target.curHealth = target.projectedHealth = SFix::One;
    ASSERT_TRUE(playUntil([&] { return mission->getCurState() == State::FinishingWinBulletCam; }, 0.3f));
    EXPECT_LT(engine::distance(weapon.getMuzzleWorldPos(), player().headPos), 0.1f);
}

TEST_F(Guns, ABulletThatIsShotDownLeavesNoStreakInTheAir) {
    const auto data = std::make_shared<BulletData>();
    data->InitFromTarget({{0, 1.6f, 2}, engine::Vector3::up}, nullptr, nullptr);
    Bullet& bullet = mission->addBullet(std::make_shared<Bullet>(*mission, data, mission->defs->bullets["shot"]));
    const auto streaks = [] {
        return std::ranges::count_if(engine::Scene::roots(), [](const engine::SceneObject* root) {
            const auto* line = root->get<engine::LineRenderer>();
            return line && line->isEnabled();
        });
    };
    play(0.1f);
    EXPECT_EQ(streaks(), 1);
    bullet.OnHit();
    play(0.5f);
    EXPECT_EQ(streaks(), 0);
}

TEST_F(Guns, WhoIsDeadIsntHealedByHisLastShot) {
    open("sh1");
    const auto target = std::ranges::find_if(mission->targets, &Target::canLifeSteal);
    ASSERT_NE(target, mission->targets.end());
    const TargetHitResult kill{.attacker = &player(), .hitTarget = *target};
    player().curHealth = SFix::One;
    player().NotifyDidKill(kill);
    EXPECT_GT(player().curHealth, SFix::One);
    player().curHealth = SFix::Zero;
    player().NotifyDidKill(kill);
    EXPECT_TRUE(player().IsDead());
}

TEST_F(Guns, ImpatienceDoesntDelayTheNextOne) {
    give([](ShooterWeaponsStatsDef& stats) { stats.holsterTime = SFix(0.3f); });
    const std::int32_t before = player().activeWeaponIndex;
    for (int i = 0; i < 5; i++) {
        player().switchWeapon();
        play(0.1f);
    }
    EXPECT_NE(player().activeWeaponIndex, before);
}

TEST_F(Guns, WhatIsAskedForDuringABurstComesAfterIt) {
    const auto giveRifle = [this] {
        return std::ref(give([](ShooterWeaponsStatsDef& stats) {
            stats.burstCount = 2;
            stats.burstDelay = stats.holsterTime = SFix(0.1f);
            stats.ability = WeaponEquip::Ability::Berserk;
            stats.abilityTime = SFix(5.0f);
        }));
    };
    WeaponEquip& rifle = giveRifle();
    player().fire();
    player().toggleAbility();
    EXPECT_FALSE(rifle.IsAbilityActive());
    EXPECT_TRUE(player().canUseAbility()) << "its button doesn't blink";
    play(0.5f);
    EXPECT_TRUE(rifle.IsAbilityActive());

    WeaponEquip& nearlyEmpty = giveRifle();
    nearlyEmpty.curAmmo = 3;
    player().fire();
    EXPECT_FALSE(player().canUseAbility()) << "it has to be loaded then";

    WeaponEquip& other = giveRifle();
    player().fire();
    player().toggleAbility();
    player().switchWeapon();
    ASSERT_TRUE(other.IsFiring());
    play(1);
    EXPECT_NE(player().getWeapon(), &other);
    EXPECT_FALSE(player().getWeapon()->IsAbilityActive());
}

// A bolt is worked with the sight lowered: that mustn't end a power that needs the sight.
TEST_F(Guns, InsightAskedForBetweenShotsComesWithTheSight) {
    WeaponEquip& rifle = give([](ShooterWeaponsStatsDef& stats) {
        stats.shootInitDelay = SFix(5 * kFrame); // so that the bolt's turn begins with the next frame
        stats.shootDelay = SFix(0.5f);
        stats.zoomDelay = 0.1f;
        stats.ability = WeaponEquip::Ability::Insight;
        stats.abilityTime = SFix(5.0f);
    });
    enum class When { Recoil, Over, Bolt };
    for (const When when : {When::Recoil, When::Over, When::Bolt}) {
        rifle.stopAbility();
        rifle.refreshAbility();
        player().goScoped(false);
        play(1);
        player().fire();
        if (when != When::Recoil) playUntil([&] { return !rifle.IsFiring(); }, 1);
        if (when == When::Bolt) play(0.2f);
        player().toggleAbility();
        play(1);
        EXPECT_TRUE(rifle.IsAbilityActive()) << int(when);
    }
}

TEST_F(Guns, WhoeverIsPutAwayKeepsItsPower) {
    WeaponEquip& pistol = give([](ShooterWeaponsStatsDef& stats) {
        stats.holsterTime = SFix(0.3f);
        stats.ability = WeaponEquip::Ability::HipAccuracy;
        stats.abilityTime = stats.abilityCooldown = SFix(5.0f);
    });
    player().switchWeapon();
    player().toggleAbility();
    play(0.5f);
    ASSERT_NE(player().getWeapon(), &pistol);
    EXPECT_EQ(pistol.abilityCooldownTimer, SFix::Zero);
}

// The power of some is a steady hand, and a hand needs no sight.
TEST_F(Guns, DontZoomWhileTheirPowerForbidsIt) {
    using Ability = WeaponEquip::Ability;
    for (const Ability ability : {Ability::HipAccuracy, Ability::Berserk}) {
        WeaponEquip& weapon = give([ability](auto& stats) {
            stats.ability = ability;
            stats.abilityTime = SFix::One;
        });
        player().toggleZoom(); // in the same frame
        ASSERT_TRUE(weapon.toggleAbility());
        const std::function<void()> wishes[] = {[&] {}, [&] { player().toggleZoom(); },
                                                [&] { player().setZoomSlider(1); }, [&] { player().setZoomDelta(5); },
                                                [&] { player().goScoped(false); }};
        for (const auto& wish : wishes) {
            wish();
            EXPECT_EQ(weapon.currentZoomLevel, 1);
        }
        play(1.5f);
        player().toggleZoom();
        EXPECT_NE(weapon.currentZoomLevel, 1);
    }
}

// It is put away in the middle of something, and drawn again.
TEST_F(Guns, ForgetWhatTheyWereAtWhenPutAway) {
    const auto putAway = [](WeaponEquip& weapon) {
        weapon.Unequip(true);
        weapon.Equip(true);
    };
    WeaponEquip& staged = give(kStaged);
    staged.curAmmo = 5;
    staged.Reload();
    while (staged.getState() != WeaponEquip::State::ReloadOut) staged.Update(SFix::FromRaw(100), false);
    putAway(staged);
    EXPECT_EQ(staged.getState(), WeaponEquip::State::Idle) << "the clip is full";

    WeaponEquip& jammed = give(kActive);
    jammed.curAmmo = 2;
    jammed.Reload();
    jammed.Update(SFix(0.1f), false);
    jammed.Reload();
    ASSERT_TRUE(jammed.reloadBad);
    putAway(jammed);
    EXPECT_FALSE(jammed.reloadBad);

    WeaponEquip& strong = give([](auto& stats) {
        stats.ability = WeaponEquip::Ability::HighVelocity;
        stats.abilityTime = SFix::One;
    });
    ASSERT_TRUE(strong.toggleAbility());
    putAway(strong);
    EXPECT_FALSE(strong.IsAbilityActive());
}

TEST_F(Guns, ZoomByTheSlider) {
    WeaponEquip& weapon = give([](auto& stats) {
        stats.minZoom = 2;
        stats.maxZoom = 6;
        stats.zoomDelay = 0.4f;
    });
    constexpr std::pair<float, float> kLevels[] = {{-1, 1}, {-0.4f, 2}, {0, 2}, {0.5f, 4}, {1, 6}};
    for (const auto& [slider, level] : kLevels) {
        weapon.SetZoomFromSlider(slider);
        EXPECT_EQ(weapon.currentZoomLevel, level) << slider;
    }
    weapon.Update(SFix(0.2f), false);
    EXPECT_THAT(weapon.getZoomTimer(), FloatNear(0.5f, 0.001f));
    EXPECT_FALSE(weapon.IsScoped());
    weapon.Update(SFix(0.2f), false);
    EXPECT_TRUE(weapon.IsScoped());
}

TEST_F(Guns, TheViewStaysInItsWindow) {
    struct Look {
        float middle, wanted, allowed;
    };
    player().addDebugWeapon(WeaponData::makeWeaponData(*mission->defs->getWeaponDef(Text("pistol"))));
    for (const auto& [middle, wanted, allowed] : {Look{0, 20, 20}, Look{0, 50, 30}, Look{0, 350, 350},
                                                  Look{0, 300, 330}, Look{350, 40, 20}, Look{170, 230, 200}}) {
        player().forceCustomViewRestriction(middle, 0, 60, 60);
        player().lookDirection = {0, wanted, 0};
        player().update(SFix::Zero);
        EXPECT_THAT(player().lookDirection.y, FloatNear(allowed, 0.01f)) << middle << ": " << wanted;
    }
}

// Who attacks from outside it pulls the view to its edge, not beyond and back.
TEST_F(Guns, AnAttackerPullsTheViewNoFartherThanTheWindow) {
    open(Json::decode(R"({
        "map": "dusk", "graph": "street.glb", "weaponType": "assault", "weapon": "pistol", "feetPos": [0, 0, 0], "playerHeight": 1.6,
        "obj": {"type": 1, "kills": 9, "sX": 60, "sY": 50},
        "rules": {"targets": [{"id": 1, "t": "roamer", "p": [6, 0, 0], "r": [0, 180, 0], "i": {"enableMovement": 0}}]}})")
             .object());
    play(0.2f);
    player().NotifyFocusAttack(mission->targets.front());
    EXPECT_TRUE(player().isPulling());
    for (int i = 0; i < 50; i++) {
        frame();
        EXPECT_LT(std::remainder(player().lookDirection.y, 360.0f), 30.5f);
    }
    EXPECT_GT(std::remainder(player().lookDirection.y, 360.0f), 20);
}

// Of those who have waited for his look, some may have fallen meanwhile.
TEST_F(Guns, NobodyLooksAtAnAttackerWhoIsDead) {
    open(Json::decode(R"({
        "map": "dusk", "graph": "street.glb", "weaponType": "assault", "weapon": "pistol", "feetPos": [0, 0, 0], "playerHeight": 1.6,
        "obj": {"type": 1, "kills": 9, "sX": 180, "sY": 50},
        "rules": {"targets": [{"id": 1, "t": "roamer", "p": [0, 0, 9], "r": [0, 180, 0], "i": {"enableMovement": 0}},
                              {"id": 2, "t": "roamer", "p": [6, 0, 0], "r": [0, 180, 0], "i": {"enableMovement": 0}}]}})")
             .object());
    play(0.2f);
    for (Target* target : mission->targets) player().NotifyFocusAttack(target);
    for (Target* target : mission->targets) target->Kill();
    play(0.2f);
    EXPECT_FALSE(player().lastFocusAttacker);
    EXPECT_FALSE(player().isPulling());
}

// ---- signs

namespace {

struct Sign : SHGameComps::UIPoolAsset {
    bool update(float) override { return onUpdate && onUpdate(); }
    std::function<bool()> onUpdate;
};

} // namespace

// One sign's end frees another, takes a new one, and updates the pool again.
TEST_F(Guns, SignsMayEndWhileTheirPoolIsUpdated) {
    movie::MovieLibrary::shared().load("UI/ShooterScreen.swf");
    const auto defs = UIAssetDef::Deserialize(Json::decode(R"([["UI/ShooterScreen.swf:Heal"]])"));
    const auto clip = std::make_shared<movie::MovieClip>();
    SHGameComps::UIPool<Sign> pool(defs, clip, clip);
    const auto first = pool.getFree(&defs[0]), second = pool.getFree(&defs[0]), third = pool.getFree(&defs[0]);
    std::shared_ptr<Sign> fourth;
    bool isInside = false;
    first->onUpdate = [&] {
        if (std::exchange(isInside, true)) return false;
        second->free();
        pool.update(0);
        fourth = pool.getFree(&defs[0]);
        return true;
    };
    pool.update(0);
    EXPECT_THAT(pool.activeAssets, testing::ElementsAre(third, fourth));
    EXPECT_EQ(fourth, second) << "used again";
    EXPECT_THAT(pool.freeAssets.begin()->second, testing::ElementsAre(first));
}
