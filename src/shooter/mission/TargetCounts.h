// How many targets there are of each category: in the whole mission, and in the wave that runs.
#pragma once

#include "core/FunctionRef.h"
#include "shooter/targets/TargetCounter.h"

#include <map>
#include <span>

namespace ZOL {

class Target;

class TargetCounts {
public:
    void begin(bool hasWaves);

    TargetCounter& enemies(); // of the wave that runs, if there are waves
    TargetCounter& friends();
    TargetCounter& enemiesOfMission();
    // By the category's bit; null for anything else.
    const TargetCounter* find(std::int32_t category, bool ofWave) const;

    // For somebody of these categories, who may take part in the wave.
    void change(std::int32_t categories, bool isInWave, QuenCore::FunctionRef<void(TargetCounter& counter)> change);
    void announceEnemies(std::int32_t amount); // they count before they come
    void dropAnnounced(std::int32_t amount);   // or don't

    void beginWave();                                    // whoever was announced in the last one isn't awaited
    void recountWave(std::span<Target* const> takePart); // groups have come or gone. Who is announced still comes

private:
    bool _hasWaves = false;
    std::map<std::int32_t, TargetCounter> _mission, _wave;
};

} // namespace ZOL
