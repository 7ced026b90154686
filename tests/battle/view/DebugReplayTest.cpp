// A recorded battle, shown again without the simulation.
#include "battle/view/BattleDebugReplay.h"

#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "core/Pack.h"
#include "tests/battle/GameBattle.h"
#include "tests/render/World.h"

#include <gtest/gtest.h>

using namespace ZOLBattle;

namespace {

class DebugReplayTest : public ZOL::World {
protected:
    DebugReplayTest() {
        const DataSetRef game = gamebattle::data(), used = ZOL::DataDefs::data();
        used->unitDefs = game->unitDefs;
        used->battleDefs = game->battleDefs;
        used->cardDefs = game->cardDefs;
        used->itemDefs = game->itemDefs;
        const gamebattle::Mission mission(*game, "m1");
        BattleRunParams params = gamebattle::params(*game, "m1", 3);
        params._dbgReplayRecord = true;
        gamebattle::start(sim, mission.battleDef, &mission.battleData, params);
        gamebattle::play(sim, 60 * 20);
        sim._dbgReplaySeq->stopRecording(sim.getCurState(), sim._simCurFrame);
        const ByteArray& stream = sim._dbgReplaySeq->getBytes();
        packed = Util::deflateGZIP(stream.getRawBuffer().first(std::size_t(stream.Length())));
    }
    ~DebugReplayTest() override { ZOL::DataDefs::reset(); }

    BattleSim sim{gamebattle::data()};
    Bytes packed;
};

} // namespace

TEST_F(DebugReplayTest, EndsWithWhatStoodOnTheField) {
    ZOL::BattleDebugReplay replay(ZOL::BattleDebugReplay::_createSeq("r1", packed));
    replay.startPlayback();
    EXPECT_FALSE(replay.getReplayUnits().empty()); // the buildings
    for (int i = 0; i < 25 * 30; i++) {
        engine::Clock::beginFrame(1.0 / 30);
        replay.update();
    }
    const BattleState& state = sim.getCurState();
    EXPECT_EQ(replay.getReplayUnits().size(),
              state._unitFactory->getUnits().size() + state._unitFactory->getDyingUnits().size());
    for (const auto& unit : state._unitFactory->getUnits()) {
        const auto shown = replay.getReplayUnits().find(unit->_idkey);
        ASSERT_NE(shown, replay.getReplayUnits().end()) << unit->ToString();
        EXPECT_NEAR(shown->second._pos.z, float(unit->getPos().z), 0.5f) << unit->ToString();
        EXPECT_EQ(shown->second._unitClass->id.baseType, unit->_unitClass->id.baseType);
    }
    EXPECT_NEAR(replay.getBattleState()._attacker.energy, float(state._atkDeck->_energy), 0.5f);
    EXPECT_EQ(replay.getBattleState()._attacker.slotCards.size(), state._atkDeck->_curCards.size());
}

TEST_F(DebugReplayTest, DamagedRecordingsAreRefused) {
    Bytes cut(packed.begin(), packed.begin() + 40);
    EXPECT_EQ(ZOL::BattleDebugReplay::_createSeq("r1", cut), nullptr);
    EXPECT_EQ(ZOL::BattleDebugReplay::_createSeq("r1", {}), nullptr);
}
