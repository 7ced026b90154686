// What happens by itself: scripted triggers, and units that spawn others.
#include "battle/sim/UIState.h"
#include "battle/units/BattleWaveDef.h"
#include "battle/units/DeployZone.h"
#include "battle/units/SpawnQueueGroup.h"
#include "battle/units/TriggerSource.h"
#include "battle/units/TriggerTarget.h"
#include "core/Json.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "defs/SpawnerParams.h"
#include "tests/battle/Field.h"

#include <gtest/gtest.h>

using namespace ZOLBattle;

namespace {

// Builds triggers and spawners from JSON and checks what they do to a battle state. ScriptField
// registers the trigger types and stores the unit classes first, because parsing and spawning look
// them up. A test then either sends events to listening triggers or executes a target directly.
// Spawner extends this by stepping a queue group update by update and writing down when units
// come. The deploy zone test stands apart and works on the area grids of a bare field.
struct ScriptField : Field {
    ScriptField() {
        state._syncPVP = true; // variants stay as they are
        TriggerSource::registerTriggers(defs);
        TriggerTarget::registerTriggers(defs);
        for (const char* type : {"soldier", "tank"}) known(type);
    }
    void known(const char* type) { state._dataSet->unitClassCache.store(UnitClassIdentifier(type), soldier(type)); }
    std::shared_ptr<Trigger> trigger(const char* json) {
        auto trigger = std::make_shared<Trigger>(1);
        trigger->setFromJSONObject(defs, *Json::decode(json).object());
        return trigger;
    }
    // Wraps the target in a forced source so that a whole trigger can be parsed, then executes
    // that target itself. No event or listener is involved.
    void run(const char* target) {
        const auto all = trigger(("{\"src\": {\"t\": \"dbgforce\"}, \"tgt\": " + std::string(target) + "}").c_str());
        static_cast<const TriggerTarget&>(*all->tgts.front()).execTrigger(state);
    }

    BattleDefs defs;
};

} // namespace

TEST(Triggers, FireOnceOnTheirEvent) {
    ScriptField field;
    BattleState& state = field.state;
    const char* onDeath =
        R"({"src": {"t": "unitkilled", "unitname": "bob"}, "tgt": {"t": "deployclear", "atk": true, "areaID": 1}})";
    // Two equal triggers wait for the same death: one event must serve both, and both must then
    // leave the list.
    state._triggerListeners[TriggerSource::kType_UnitKilled] = {field.trigger(onDeath), field.trigger(onDeath)};
    state._deployAtkAreas(3, 3) = 2;
    TrigSrcUnitKilled::sendEvent(state, "ann");
    TrigSrcUnitKilled::sendEvent(state, {});
    state._processTriggerEvents();
    EXPECT_EQ(state._deployAtkAreas(3, 3), 2);
    TrigSrcUnitKilled::sendEvent(state, "bob");
    state._processTriggerEvents();
    EXPECT_EQ(state._deployAtkAreas(3, 3), 0);
    EXPECT_TRUE(state._triggerListeners[TriggerSource::kType_UnitKilled].empty());

    ByteArray bytes;
    TriggerSource::WriteVerifyBytes(bytes, nullptr, nullptr, true);
    TrigSrcPatrol patrol;
    patrol._unitName = "bob";
    TriggerSource::WriteVerifyBytes(bytes, nullptr, patrol.clone().get(), true);
    EXPECT_EQ(bytes.Length(), 4 + 4 + 4 + 4);
}

TEST(Triggers, AnnounceUnitsThatWillCome) {
    ScriptField field;
    const auto spawn = field.trigger(R"({"src": {"t": "battletime", "time": 10},
        "tgt": {"t": "spawnunit", "unittype": "tank", "atk": 1, "patrolID": 0, "nodeID": 1, "escort": true}})");
    // Sixty frames make a second, and one is taken off: 10 * 60 - 1 = 599.
    EXPECT_EQ(static_cast<TrigSrcBattleFrame&>(*spawn->src)._frame, 599);
    EXPECT_TRUE(static_cast<TrigTgtSpawnUnit&>(*spawn->tgts[0])._isFlare);
    std::int32_t nextID = 7;
    EXPECT_TRUE(spawn->genAutoTriggers(field.defs, nextID).empty());
    // Without a lead time there was no notice. Two seconds are 2 * 60 - 1 = 119 frames, so it is
    // due at 599 - 119 = 480, and nextID moves on by one for it.
    field.defs.deployPatrolNotifyTime = Fix64(2);
    const auto notices = spawn->genAutoTriggers(field.defs, nextID);
    ASSERT_EQ(notices.size(), 1u);
    EXPECT_EQ(nextID, 8);
    EXPECT_EQ(static_cast<TrigSrcBattleFrame&>(*notices[0]->src)._frame, 599 - 119);

    const auto wave = std::make_shared<BattleWaveDef>();
    wave->addPatrolDef(0).addNode(FPVec3(4.5f, 0, 6.5f));
    wave->_patrols[0]->addNode(FPVec3(8.5f, 0, 6.5f))._nodeID = 1;
    field.state._curWaveDef = wave;
    // Executed by hand before any frame has run, so the clock ends at 119. It hangs at node 1 of
    // patrol 0, whose x is 8.5.
    static_cast<const TriggerTarget&>(*notices[0]->tgts[0]).execTrigger(field.state);
    ASSERT_EQ(field.state._uiState->_uiElems.size(), 1u);
    const UIElem& clock = *field.state._uiState->_uiElems[0];
    EXPECT_EQ(clock._uiSymbol, "HUDItem_ClockRed");
    EXPECT_EQ(clock._offset.x, Fix64(8.5f));
    EXPECT_EQ(clock._endFrame, 119);
    wave->_patrols[0]->_nodes[1]._nodeID = 40; // an id that is no index
    TrigTgtShowDeployUI(10, 0, 40, 0).execTrigger(field.state);
    EXPECT_EQ(field.state._uiState->_uiElems[1]->_offset.x, Fix64(8.5f));
}

TEST(Triggers, SpawnAndRemoveUnits) {
    ScriptField field;
    BattleState& state = field.state;
    for (int i = 0; i < 2; ++i) { // of two waves
        auto zone = std::make_unique<DeployZone>();
        zone->_areaHint = 2;
        // The centres are at x 3 and x 7 under the same hint. The unit comes at 7, so the zone
        // added last counts.
        zone->_boundsCenter = {Fix64(3 + 4 * i), Fix64(8)};
        state._areaHintZones.push_back(std::move(zone));
    }
    field.run(R"({"t": "spawnunit", "unittype": "tank", "atk": 1, "unitname": "bob", "areaID": 2})");
    BattleUnit* bob = state._unitFactory->getUnitByName("bob");
    ASSERT_TRUE(bob);
    EXPECT_TRUE(bob->checkFlags(BattleUnit::Flag_Opponent));
    EXPECT_EQ(static_cast<int>(bob->_pos.x), 7);
    field.run(R"({"t": "setnontarget", "unitname": "bob", "nonTarget": true})");
    EXPECT_TRUE(bob->checkFlags(BattleUnit::Flag_NonTargetable));
    BattleUnit& ann = field.add(soldier(), Field::kAttacker, 2, 2, "ann");
    field.run(R"({"t": "patrolend", "patrolID": [3], "nonTarget": 0})"); // concerns everybody
    EXPECT_FALSE(bob->checkFlags(BattleUnit::Flag_NonTargetable));

    const auto wave = std::make_shared<BattleWaveDef>();
    wave->addPatrolDef(1);
    state._curWaveDef = wave;
    // Conditions and patrols are paired by place: ann's death leads to patrol 1, bob being alive
    // to patrol 9. While ann lives, "!bob" picks 9, which the wave lacks, and nothing changes.
    // Once she is dead her condition comes first and picks 1, so nonTarget takes effect.
    const char* change = R"({"t": "switchpatrol", "unitname": "bob", "killedCond": ["ann", "!bob", "nobody"],
                             "patrolID": [1, 9], "nonTarget": 1})";
    field.run(change); // the second condition holds, but there is no such patrol
    EXPECT_FALSE(bob->checkFlags(BattleUnit::Flag_NonTargetable));
    ann._flags |= BattleUnit::Flag_Dead;
    field.run(change);
    EXPECT_TRUE(bob->checkFlags(BattleUnit::Flag_NonTargetable));

    field.run(R"({"t": "despawnunit", "unitname": "bob", "cause": "escortrescued"})");
    EXPECT_TRUE(bob->checkFlags(BattleUnit::Flag_PendingDeath));
    EXPECT_EQ(bob->_deathCause, BattleUnit::DeathCause::EscortRescued);
}

// ---- spawners

namespace {

// Time passes here only through updateSpawn. No battle frames run, so units neither walk nor fight
// between updates.
struct Spawner : ScriptField {
    explicit Spawner(const char* json) {
        params.parseObj(*Json::decode(json).object());
        group.init(params);
        group.setupSpawnGroup();
    }
    // The updates, from 1, in which units came, with their first letters.
    std::string run(int updates) {
        std::string text;
        for (int i = 1; i <= updates; ++i) {
            const std::size_t before = factory.getUnits().size();
            group.updateSpawn(state, parent);
            for (std::size_t k = before; k < factory.getUnits().size(); ++k)
                text += std::to_string(i) + factory.getUnits()[k]->_unitClass->id.baseType.str()[0] + " ";
        }
        return text;
    }

    static std::shared_ptr<UnitClass> hut() {
        const auto uc = building(1, 1);
        uc->prefFlags = UnitClass::kCatFlag_Ground;
        return uc;
    }

    SpawnerParams params;
    SpawnQueueGroup group;
    BattleUnit& parent = add(hut(), kAttacker, 10, 10);
};

} // namespace

TEST(SpawnQueues, SpawnInTime) {
    Spawner steady(R"({"spawnType": ["tank"], "spawnCnt": [1], "spawnRate": [1]})");
    EXPECT_EQ(steady.run(130), "1t 61t 121t ");
    Spawner capped(R"({"spawnType": ["tank"], "spawnCnt": [2], "spawnRate": [1], "spawnCap": 2})");
    EXPECT_EQ(capped.run(200), "1t 1t ");
    // One reported death brings the full batch of two again: the cap decides whether a batch may
    // start, not how large it is.
    capped.group.onChildDeath(capped.parent);
    EXPECT_EQ(capped.run(1), "1t 1t ");
    Spawner charged(
        R"({"spawnType": ["tank"], "spawnCnt": [3], "spawnRate": [0], "spawnAmmoCap": 3, "spawnAmmoCharge": 2})");
    // All three are used up in update 1. Charging takes two seconds, or 120 updates, and returns
    // them together at 121.
    EXPECT_EQ(charged.run(121), "1t 1t 1t 121t 121t 121t ");
    Spawner fixed(R"({"spawnType": ["tank", "soldier", "x"], "spawnCnt": [2, 1, 0], "spawnRate": [1, 3, 1],
                      "spawnFixed": true, "spawnDelay": 1})");
    // Fixed entries take turns, and each wait is the rate of the unit that came last. The delay
    // puts the first tank at 61, its rate of 1 puts the soldier at 121, and his rate of 3 (180
    // updates) puts the second tank at 301. The entry with count 0 is passed over.
    EXPECT_EQ(fixed.run(600), "61t 121s 301t ");
    EXPECT_EQ(fixed.group._queues[0]._state, SpawnQueue::State::None);
    EXPECT_EQ(streamOf(*fixed.group.clone()).toArray(), streamOf(fixed.group).toArray());
    EXPECT_TRUE(Spawner(R"({"spawnType": [], "spawnCnt": [], "spawnFixed": true})").run(5).empty());
}

TEST(SpawnQueues, WaitForAnEnemy) {
    Spawner trap(R"({"spawnType": ["tank"], "spawnCnt": [1], "spawnRate": [1], "spawnTrigRange": [4],
                     "spawnTrigUI": "Alarm", "spawnTrigUITime": 1})");
    BattleUnit& enemy = trap.add(soldier(), Field::kOpponent, 16, 10);
    EXPECT_EQ(trap.run(40), "");
    enemy.setPos(trap.state, FPVec3(13.0f, 0.0f, 10.0f));
    // Update 22 here is the group's 62nd, since its rhythm carries on from the forty updates
    // before.
    EXPECT_EQ(trap.run(40), "22t "); // looks every half second
    EXPECT_EQ(trap.state._uiState->_uiElems.size(), 1u);
}

TEST(DeployZone, CoversItsHint) {
    Field field;
    BattleState& state = field.state;
    state._areaHintExtX = state._areaHintExtY = 1;
    // The hints have a margin of one cell on each side: map cell (x, y) is hint cell (x + 1, y +
    // 1).
    state._areaHints.reset(22, 32);
    for (int x = 0; x < 4; ++x) {
        for (int y = 0; y < 2; ++y) state._areaHints(x + 1, y + 1) = 1 << 4;
    }
    state._pathZones(7, 7) = 2;
    // These are map cells (7, 7) and (8, 7). Path zones are indexed without the margin, so only
    // the first is in zone 2.
    state._areaHints(8, 8) = state._areaHints(9, 8) = 1 << 4;
    DeployZone zone, inZone2, none;
    zone.init(state, 4, 0);
    EXPECT_EQ(zone.max_x, 8); // the cell of path zone 0 beside the other one
    state._areaHints(9, 8) = 0;
    // A second init starts the bounds afresh. Columns 0 to 3 and rows 0 to 1 have their centre at
    // (2, 1), with corners about 2.24 away, inside the radius.
    zone.init(state, 4, 0);
    EXPECT_EQ(zone._boundsCenter, (FPVec2{Fix64(2), Fix64(1)}));
    EXPECT_EQ(zone._boundsRadius, Fix64(2.5f));
    inZone2.init(state, 4, 2);
    EXPECT_EQ(inZone2._boundsCenter, (FPVec2{Fix64(7.5f), Fix64(7.5f)}));
    none.init(state, 5, 0);
    EXPECT_FALSE(none._areaDefined);
    for (int i = 0; i < 100; ++i) {
        const FPVec2 pos = zone.genRandomPosInArea(state._random);
        ASSERT_TRUE(pos.x >= Fix64::Zero && pos.x < Fix64(4) && pos.y >= Fix64::Zero && pos.y < Fix64(2));
    }
}
