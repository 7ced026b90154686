// A battle with the verify stream of all its frames. Run again, on whatever device or version, it tells where the first
// difference is.
#pragma once

#include "battle/sim/BattleInputs.h"
#include "core/ByteArray.h"

#include <optional>
#include <string>

namespace ZOLBattle {

class BattleState;

class BattleRecording {
public:
    struct Difference {
        std::int64_t frame;
        std::string value; // "_unitFactory._units[3]._health: 52 != 40": as recorded, and now
    };

    void addFrame(const BattleState& state); // after each frame, the one at the start included
    void setInputs(const BattleSim& sim);    // when the battle is over: they have the player's actions
    // None when all is equal.
    std::optional<Difference> rerun(const DataSetRef& dataSet) const;

    Bytes encode() const;
    void decode(ByteView file, DataSet& dataSet);
    std::size_t size() const { return static_cast<std::size_t>(_frames.Length()); }

private:
    BattleInputs _inputs;
    ByteArray _frames; // for each its number, and how its stream differs from the one before
    Bytes _last;       // the latest frame's stream
};

} // namespace ZOLBattle
