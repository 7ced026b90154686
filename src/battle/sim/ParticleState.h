// The visual effects of a battle. The simulation decides when and where they appear, the view draws what is here.
#pragma once

#include "core/FPVec3.h"
#include "core/Namespaces.h"
#include "defs/UnitEffectDef.h"

#include <cstdint>
#include <limits>
#include <memory>
#include <span>
#include <vector>

namespace ZOLBattle {

class ParticleElem {
public:
    static constexpr std::size_t kMaxMultiTargets = 3;
    static constexpr std::int64_t kMaxFrame = std::numeric_limits<std::int64_t>::max(); // until it is removed
    // Which fields hold, and what the view does with the effect.
    static constexpr std::int32_t kFlag_HasDir = 1;
    static constexpr std::int32_t kFlag_HasStartSize = 2;
    static constexpr std::int32_t kFlag_HasStartLifeTime = 4;
    static constexpr std::int32_t kFlag_HasDestination = 8;
    static constexpr std::int32_t kFlag_UseUnit = 16;     // follows its unit,
    static constexpr std::int32_t kFlag_UseUnitBone = 32; // or one of its bones
    static constexpr std::int32_t kFlag_ManualLifetime = 64;
    static constexpr std::int32_t kFlag_DelayDestroy = 128; // lets its particles die out
    static constexpr std::int32_t kFlag_HasMultiTargets = 256;
    static constexpr std::int32_t kFlag_ResetEffects = 512;
    static constexpr std::int32_t kFlag_DestroyOnKill = 1024; // ends with its unit

    void kill() { _endFrame = 0; } // gone at the next update

    std::int32_t _id = 0;
    std::int32_t _flags = 0;
    EffectRef _def;
    bool _enabled = false; // whether it emits
    bool _dirty = false;   // set with every change, cleared by the view
    FPVec3 _pos;
    FPVec3 _dir;
    FPVec3 _dest;
    Fix64 _startSize, _startLifeTime;
    std::vector<std::int32_t> _multiTargetIDs;
    std::int32_t _unitID = 0; // 0: none
    std::int64_t _addFrame = 0;
    std::int64_t _endFrame = 0; // the first one without it
};

class ParticleState {
public:
    // These give the element's id, which stays unique for the whole battle. The definition's offset is added to the
    // position, and its lifetime tells the end.
    std::int32_t addElem(const EffectRef& def, std::int32_t unitID, const FPVec3& pos, std::int64_t curFrame,
                         std::int32_t flags);
    std::int32_t addElem(const EffectRef& def, std::int32_t unitID, const FPVec3& pos, const FPVec3& dir,
                         std::int64_t curFrame, std::int32_t flags);
    std::int32_t addElem(const EffectRef& def, std::int32_t unitID, const FPVec3& pos, const FPVec3& dir,
                         std::int64_t curFrame, std::span<const std::int32_t> targets, std::int32_t flags);
    std::int32_t addElem(const EffectRef& def, std::int32_t unitID, const FPVec3& pos, const FPVec3& dir,
                         const FPVec3& dest, std::int64_t curFrame, std::int32_t flags);
    // Start size, particle lifetime and targets that aren't given may be those of an earlier element.
    std::int32_t _addElem(const EffectRef& def, std::int32_t unitID, const FPVec3& pos, const FPVec3& dir,
                          const FPVec3& dest, std::int64_t startFrame, std::int64_t endFrame, std::int32_t flags,
                          std::span<const std::int32_t> targets);

    ParticleElem* getElem(std::int32_t id); // null when it is gone
    void removeElem(std::int32_t id);
    void update(std::int64_t curFrame);
    void clear();
    std::unique_ptr<ParticleState> clone() const;

    std::int32_t _nextID = 1;
    std::vector<std::unique_ptr<ParticleElem>> _elems; // in the order of their ids

private:
    using Place = std::vector<std::unique_ptr<ParticleElem>>::iterator;
    Place placeOf(std::int32_t id);

    std::vector<std::unique_ptr<ParticleElem>> _freeElems;
};

} // namespace ZOLBattle
