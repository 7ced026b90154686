// The only source of chance inside a battle. It counts its draws, so that two runs can prove that they drew alike.
// Never draw twice in one expression: their order would be open.
#pragma once

#include "core/FPVec3.h"
#include "core/MersenneTwister.h"
#include "core/Namespaces.h"

#include <cstdint>
#include <optional>

namespace ZOLBattle {

class BattleRandom {
public:
    // Restarts the sequence; the count goes on.
    void init(std::int64_t seed);

    std::int32_t nextInt(std::int32_t maxExclude); // from 0; draws, then fails when maxExclude is 0
    float nextFloat();                             // below 1; for what is only shown
    Fix64 nextFPFloat() {
        _callCount++;
        return generator().nextFPFloat();
    }
    FPVec3 nextFPVec3(); // draws x, y, z
    void consumeRandom(std::int32_t count);

    BattleRandom deepClone() const { return *this; }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleRandom* v, bool write);

    std::optional<MersenneTwister> _random; // none before init
    std::int64_t _seed = 0;
    std::int64_t _callCount = 0;

private:
    MersenneTwister& generator() {
        if (!_random) failUnseeded();
        return *_random;
    }
    [[noreturn]] static void failUnseeded();
};

} // namespace ZOLBattle
