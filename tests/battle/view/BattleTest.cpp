// The driver of a battle on the screen: how the time between pictures becomes frames, and who hears of the end.
#include "battle/view/Battle.h"

#include "battle/client/BattleResources.h"
#include "battle/sim/BattleRandom.h"
#include "battle/view/BattleLoader.h"
#include "battle/view/VisUnit2D.h"
#include "platform/engine/Clock.h"
#include "platform/engine/drawing/SceneLighting.h"
#include "tests/battle/GameBattle.h"
#include "tests/render/World.h"

#include <gtest/gtest.h>

using namespace ZOLBattle;

namespace {

class BattleTest : public ZOL::World {
protected:
    BattleTest() {
        const DataSetRef game = gamebattle::data(), used = ZOL::DataDefs::data();
        used->unitDefs = game->unitDefs;
        used->battleDefs = game->battleDefs;
        used->cardDefs = game->cardDefs;
        used->itemDefs = game->itemDefs;
        mission.emplace(*game, "m1");
        params = gamebattle::params(*game, "m1", 3);
    }
    ~BattleTest() override { ZOL::DataDefs::reset(); }

    bool start(ZOL::Battle& battle) {
        battle.setBattleDef(mission->battleDef, &mission->battleData);
        const bool runs = battle.startBattle(params, nullptr, nullptr, [this](BattleSim* sim) { ends.push_back(sim); });
        battle.getBattleSim().skipPreBattle();
        battle.getBattleSim().setPreWaveComplete();
        return runs;
    }
    std::int64_t framesAfter(ZOL::Battle& battle, double seconds) {
        engine::Clock::beginFrame(seconds);
        const std::int64_t before = battle.getBattleSim()._simCurFrame;
        battle.update();
        return battle.getBattleSim()._simCurFrame - before;
    }

    std::optional<gamebattle::Mission> mission;
    BattleRunParams params;
    std::vector<BattleSim*> ends;
};

} // namespace

TEST_F(BattleTest, RunsWholeFramesAndKeepsTheRest) {
    ZOL::Battle battle;
    engine::Clock::beginFrame(0); // the first one counts no time
    EXPECT_EQ(framesAfter(battle, 0.1), 0);
    ASSERT_TRUE(start(battle));
    EXPECT_EQ(framesAfter(battle, 0.010), 0);
    EXPECT_EQ(framesAfter(battle, 0.010), 1);
    EXPECT_EQ(framesAfter(battle, 2.5 / 60), 2);
    battle.setTimeScale(4);
    EXPECT_EQ(framesAfter(battle, 1.01 / 60), 4);
    battle.setPaused(true);
    EXPECT_EQ(framesAfter(battle, 0.1), 0);
    EXPECT_FLOAT_EQ(ZOL::Battle::convBattleTimeSecs(60), 1);
}

TEST_F(BattleTest, TellsTheEndOnce) {
    ZOL::Battle battle;
    ASSERT_TRUE(start(battle));
    EXPECT_FALSE(battle.startBattle(params, nullptr, nullptr, {})); // one is running
    battle.getBattleSim().debugForceComplete(BattleSim::MissionType::Destroy);
    framesAfter(battle, 0.1);
    framesAfter(battle, 0.1);
    EXPECT_EQ(ends, (std::vector<BattleSim*>{&battle.getBattleSim()}));
    battle.resetBattle();
    EXPECT_EQ(ends.size(), 1u);

    ASSERT_TRUE(start(battle));
    battle.resetBattle();
    EXPECT_EQ(ends.back(), nullptr);

    // Whoever begins the next battle when one ends hears of that one too.
    bool hasBegun = false;
    battle.setBattleDef(mission->battleDef, &mission->battleData);
    battle.startBattle(params, nullptr, nullptr, [&](BattleSim*) { hasBegun = start(battle); });
    battle.resetBattle();
    EXPECT_TRUE(hasBegun);
    const std::size_t before = ends.size();
    battle.resetBattle();
    EXPECT_EQ(ends.size(), before + 1);
}

TEST_F(BattleTest, TakesTheRiversFogAlong) {
    {
        ZOL::BattleResources resources;
        ASSERT_TRUE(resources._setupBattleMapEnv("bridge"));
        EXPECT_TRUE(engine::sceneLighting().fog.on);
    }
    EXPECT_FALSE(engine::sceneLighting().fog.on);
}

// A file that is here already comes at once. Whoever meets a damaged map leaves, and drops the loader.
TEST_F(BattleTest, ALoaderMayBeDroppedWhenItFailsAtOnce) {
    const std::string url = ZOL::LoadProxy::instance()->entry("BattlePresets/torn.jsn").url;
    ClientCore::FileCache::addCachedFile(url, QuenCore::bytesOf("{"));
    auto loader = std::make_shared<ZOL::BattleLoader>(ZOL::DataDefs::data());
    bool hasFailed = false;
    loader->loadBattlePreset("torn", {}, {}, [&](ZOL::BattleLoader& ended) {
        hasFailed = ended.failed();
        loader = nullptr;
    });
    EXPECT_TRUE(hasFailed);
}

// The war rig rams with the clip of its first, charged blow, which comes only once.
TEST_F(BattleTest, ShowsEachBlowOfAUnit) {
    engine::Files::setFolders(ZOL_DATA, folder + "/own");
    globals->createSingleton<ZOL::GameAudioManager>();
    DataSet& data = *ZOL::DataDefs::data();
    BattleRandom random;
    random.init(1);
    ZOL::VisUnit2D rig;
    rig.create(data.unitDefs->getUnitDef(UnitClassIdentifier("warrig"), data), 0, 0, random);
    ASSERT_TRUE(rig.hasModel());
    EXPECT_EQ(rig.model()->getAnimator()->find("attack")->wrapMode(), engine::Wrap::Loop);
}
