/*
 * Plays a battle, records the state of its frames and checks that a rerun finds the place where
 * the two part. record() changes one value during play, which the inputs know nothing of, so the
 * rerun comes to another state in that frame. The second test cuts or spoils the encoded form
 * instead and expects an Error or a reported difference.
 */
#include "battle/sim/BattleRecording.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/CardDeck.h"
#include "core/Pack.h"
#include "tests/battle/GameBattle.h"

#include <gtest/gtest.h>

#include <functional>

using namespace ZOLBattle;

namespace {

// The change has to fall within the frames played, or fault never runs.
constexpr std::int64_t kFrames = 120, kChangedFrame = 90;

// A battle in which something is changed behind the simulation's back, as a fault would.
BattleRecording record(const DataSetRef& data, const std::function<void(BattleState&)>& fault) {
    const gamebattle::Mission mission(*data, "m2");
    BattleSim sim(data);
    gamebattle::start(sim, mission.battleDef, &mission.battleData, gamebattle::params(*data, "m2", 5));
    BattleRecording recording;
    recording.addFrame(sim.getCurState());
    gamebattle::play(sim, kFrames, [&](BattleState& state) {
        // The fault comes before addFrame, so that it shows in the record of this frame and not
        // first in the next.
        if (state._curFrame == kChangedFrame) fault(state);
        recording.addFrame(state);
    });
    recording.setInputs(sim);
    return recording;
}

} // namespace

TEST(BattleRecordingTest, NamesTheFirstFrameAndValueThatDiffer) {
    const DataSetRef data = gamebattle::data();
    struct Case {
        const char* value; // with what was recorded and what the rerun has
        std::function<void(BattleState&)> fault;
    };
    // An empty text expects no difference at all. The others are only beginnings, and some stop
    // early to leave open a value that depends on the battle.
    const Case cases[] = {
        {"", [](BattleState&) {}},
        {"_unitFactory._units[0]._health: 7 != ",
         [](BattleState& state) { state._unitFactory->getUnits()[0]->_health = Fix64(7); }},
        {"_random._callCount: ", [](BattleState& state) { state._random._callCount++; }},
        {"_atkDeck._curCards[2].instanceID: 99 != ",
         [](BattleState& state) { state._atkDeck->_curCards[2].instanceID = 99; }},
        {"_escortUnits: 1 != 0", [](BattleState& state) { state._escortUnits.emplace_back("truck"); }},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.value);
        const BattleRecording recording = record(data, c.fault);
        BattleRecording read;
        read.decode(recording.encode(), *data);
        // The recording has to give the same answer after a trip through its encoded form.
        for (const BattleRecording* from : {&recording, &std::as_const(read)}) {
            const auto difference = from->rerun(data);
            ASSERT_EQ(difference.has_value(), *c.value != '\0');
            if (!difference) continue;
            EXPECT_EQ(difference->frame, kChangedFrame);
            EXPECT_TRUE(difference->value.starts_with(c.value)) << difference->value;
        }
    }
}

TEST(BattleRecordingTest, BrokenFilesRaiseErrors) {
    const DataSetRef data = gamebattle::data();
    // The data is cut unpacked and then packed again, so the GZIP layer finds nothing wrong and
    // decode itself has to notice.
    const Bytes unpacked = Util::inflateGZIP(record(data, [](BattleState&) {}).encode());
    BattleRecording recording;
    for (const std::size_t size : {std::size_t{0}, std::size_t{3}, std::size_t{900}, unpacked.size() - 1})
        EXPECT_THROW(recording.decode(Util::deflateGZIP(ByteView(unpacked).first(size)), *data), Error) << size;

    Bytes broken = unpacked;
    for (std::size_t i = unpacked.size() / 2; i < unpacked.size(); i += 97) broken[i] = 0xff;
    // Decoding has to succeed here, even on an object whose earlier attempts failed. Only the
    // rerun may stumble over the damage.
    recording.decode(Util::deflateGZIP(broken), *data);
    try {
        EXPECT_TRUE(recording.rerun(data).has_value());
    } catch (const Error&) {
        SUCCEED();
    }
}
