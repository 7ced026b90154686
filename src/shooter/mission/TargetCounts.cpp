#include "shooter/mission/TargetCounts.h"

#include "shooter/targets/Target.h"

#include <algorithm>

namespace ZOL {

void TargetCounts::begin(bool hasWaves) {
    _hasWaves = hasWaves;
    for (int i = 0; i < static_cast<int>(TargetCategories::Count); i++) {
        _mission[1 << i] = {};
        if (hasWaves) _wave[1 << i] = {};
    }
}

TargetCounter& TargetCounts::enemies() { return (_hasWaves ? _wave : _mission)[bitOf(TargetCategories::Enemy)]; }
TargetCounter& TargetCounts::friends() { return (_hasWaves ? _wave : _mission)[bitOf(TargetCategories::Friendly)]; }
TargetCounter& TargetCounts::enemiesOfMission() { return _mission[bitOf(TargetCategories::Enemy)]; }

const TargetCounter* TargetCounts::find(std::int32_t category, bool ofWave) const {
    const auto& all = ofWave ? _wave : _mission;
    const auto found = all.find(category);
    return found == all.end() ? nullptr : &found->second;
}

void TargetCounts::change(std::int32_t categories, bool isInWave,
                          QuenCore::FunctionRef<void(TargetCounter& counter)> change) {
    const auto changeAll = [&](auto& counters) {
        for (auto& [category, counter] : counters)
            if (categories & category) change(counter);
    };
    changeAll(_mission);
    if (isInWave) changeAll(_wave);
}

void TargetCounts::announceEnemies(std::int32_t amount) {
    change(bitOf(TargetCategories::Enemy), true, [&](TargetCounter& counter) {
        counter.numPendingAlive += amount;
        counter.numAlive += amount;
    });
}

void TargetCounts::dropAnnounced(std::int32_t amount) {
    change(bitOf(TargetCategories::Enemy), true, [&](TargetCounter& counter) {
        const std::int32_t dropped = std::min(amount, counter.numPendingAlive);
        counter.numPendingAlive -= dropped;
        counter.numAlive -= dropped;
    });
}

void TargetCounts::beginWave() {
    for (auto& [category, counter] : _wave) counter = {};
}

void TargetCounts::recountWave(std::span<Target* const> takePart) {
    for (auto& [category, counter] : _wave) {
        counter.numAlive = counter.numPendingAlive;
        counter.numDead = counter.numPendingDead = counter.numEscaped = counter.numRetreated = 0;
        for (const Target* target : takePart) {
            if (!(target->getCatFlags() & category)) continue;
            if (target->escaped) {
                counter.numEscaped++;
                if (target->retreatEscaped) counter.numRetreated++;
            } else {
                (target->IsDead() ? counter.numDead : counter.numAlive)++;
            }
        }
    }
}

} // namespace ZOL
