/*
 * Keeps the running effects in a list sorted by id and recycles the ended ones. The public addElem
 * forms work out position and end frame and pass them to _addElem, which takes an element from the
 * free list or makes one. update, removeElem and clear move elements back to that list. Lookups
 * are binary searches, so the list must stay in the order of the ids.
 */
#include "battle/sim/ParticleState.h"

#include "defs/BattleTiming.h"

#include <algorithm>

namespace ZOLBattle {

static std::int64_t endOf(const UnitEffectDef& def, std::int64_t curFrame, std::int32_t flags) {
    // No lifetime is added here, so the end frame cannot overflow.
    if (flags & ParticleElem::kFlag_ManualLifetime) return ParticleElem::kMaxFrame;
    // An effect of 30 frames added at frame 100 ends at 130: the update for 129 keeps it, the one
    // for 130 removes it.
    return curFrame + BattleTiming::timeToFrames(def.lifetime);
}

static FPVec3 withOffset(FPVec3 pos, const UnitEffectDef& def) {
    pos.Add(def.offset);
    return pos;
}

std::int32_t ParticleState::addElem(const EffectRef& def, std::int32_t unitID, const FPVec3& pos, std::int64_t curFrame,
                                    std::int32_t flags) {
    // The offset is left to the overload called here. Adding it in this one too would count it
    // twice.
    return addElem(def, unitID, pos, FPVec3::Zero, FPVec3::Zero, curFrame, flags);
}

std::int32_t ParticleState::addElem(const EffectRef& def, std::int32_t unitID, const FPVec3& pos, const FPVec3& dir,
                                    std::int64_t curFrame, std::int32_t flags) {
    return addElem(def, unitID, pos, dir, FPVec3::Zero, curFrame, flags);
}

std::int32_t ParticleState::addElem(const EffectRef& def, std::int32_t unitID, const FPVec3& pos, const FPVec3& dir,
                                    std::int64_t curFrame, std::span<const std::int32_t> targets, std::int32_t flags) {
    return _addElem(def, unitID, withOffset(pos, *def), dir, FPVec3::Zero, curFrame, endOf(*def, curFrame, flags),
                    flags, targets);
}

std::int32_t ParticleState::addElem(const EffectRef& def, std::int32_t unitID, const FPVec3& pos, const FPVec3& dir,
                                    const FPVec3& dest, std::int64_t curFrame, std::int32_t flags) {
    return _addElem(def, unitID, withOffset(pos, *def), dir, dest, curFrame, endOf(*def, curFrame, flags), flags, {});
}

std::int32_t ParticleState::_addElem(const EffectRef& def, std::int32_t unitID, const FPVec3& pos, const FPVec3& dir,
                                     const FPVec3& dest, std::int64_t startFrame, std::int64_t endFrame,
                                     std::int32_t flags, std::span<const std::int32_t> targets) {
    std::unique_ptr<ParticleElem> elem;
    if (_freeElems.empty()) {
        elem = std::make_unique<ParticleElem>();
    } else {
        elem = std::move(_freeElems.back());
        _freeElems.pop_back();
    }
    // Ids only grow and new elements go to the back, which keeps the list sorted without a search.
    // A recycled element gets a new id as well, so its old id no longer finds it.
    elem->_id = _nextID++;
    elem->_flags = flags;
    if (def->flags & UnitEffectDef::kFlag_DestroyTracerAfterKill) elem->_flags |= ParticleElem::kFlag_DestroyOnKill;
    elem->_def = def;
    elem->_enabled = elem->_dirty = true;
    elem->_pos = pos;
    elem->_dir = dir;
    elem->_dest = dest;
    elem->_unitID = unitID;
    if (!targets.empty()) elem->_multiTargetIDs.assign(targets.begin(), targets.end());
    elem->_addFrame = startFrame;
    elem->_endFrame = endFrame;
    return _elems.emplace_back(std::move(elem))->_id;
}

ParticleState::Place ParticleState::placeOf(std::int32_t id) {
    // This gives the first id that is not below the wanted one, hence the check that follows. With
    // ids 3, 5 and 9, a search for 6 lands on 9 and counts as not found.
    const auto place = std::ranges::lower_bound(_elems, id, {}, [](const auto& elem) { return elem->_id; });
    return place != _elems.end() && (*place)->_id == id ? place : _elems.end();
}

ParticleElem* ParticleState::getElem(std::int32_t id) {
    const Place place = placeOf(id);
    // Hold on to the id and not to this pointer: once removed, the same object may serve another
    // effect.
    return place == _elems.end() ? nullptr : place->get();
}

void ParticleState::removeElem(std::int32_t id) {
    const Place place = placeOf(id);
    if (place == _elems.end()) return;
    _freeElems.push_back(std::move(*place));
    _elems.erase(place);
}

void ParticleState::update(std::int64_t curFrame) {
    // Packs the survivors to the front in their old order. If the second of three ends, its slot
    // is left null, the third is swapped into it, and the resize cuts off the null that is now
    // last.
    std::size_t kept = 0;
    for (auto& elem : _elems) {
        if (curFrame >= elem->_endFrame)
            _freeElems.push_back(std::move(elem));
        else
            std::swap(_elems[kept++], elem);
    }
    _elems.resize(kept);
}

void ParticleState::clear() {
    // _nextID is not reset, so ids from before the clear cannot match later elements.
    std::ranges::move(_elems, std::back_inserter(_freeElems));
    _elems.clear();
}

std::unique_ptr<ParticleState> ParticleState::clone() const {
    auto copy = std::make_unique<ParticleState>();
    // With the same next id, the copy numbers its new effects just as the original would.
    copy->_nextID = _nextID;
    for (const auto& elem : _elems) copy->_elems.push_back(std::make_unique<ParticleElem>(*elem));
    return copy;
}

} // namespace ZOLBattle
