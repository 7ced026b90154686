// The places around a target at which others attack it, so that they spread instead of standing in each other. Whoever
// wants one takes it, and says so again in every step: after two steps without that it is free.
#pragma once

#include "core/FixedVector3.h"
#include "core/FunctionRef.h"
#include "platform/engine/Maths.h"

#include <vector>

namespace ZOL {

class BaseTarget;
class ShooterManager;

// As bits, for questions about several.
enum class MoveSlotType : std::int16_t {
    Melee = 1, // in a ring around the target
    Pin = 2,   // on it, for who holds it down
    All = 3,
};

class MoveSlot {
public:
    explicit MoveSlot(const engine::Vector3& offset) : originOffset(offset), offset(offset) {}

    void occupy(BaseTarget* target);     // it is there
    void pendOccupy(BaseTarget* target); // it is on its way. The last one to say so has the place.

    MoveSlotType slotType = MoveSlotType::Melee;
    bool occupied = false, occupyPending = false;
    BaseTarget* occupyTarget = nullptr; // who is there or on its way
    BaseTarget* previousOccupyTarget = nullptr;
    bool attackReady = false, attackPending = false; // by attacker and victim
    bool blocked = false;                            // nobody can get there
    engine::Vector3 lastPosition;                    // in the world, on the ground

private:
    friend class MovementSlots;

    void update(); // the claim grows older

    engine::Vector3 originOffset, offset; // from the target, before and after the ring is turned
    std::int32_t occupyReleaseCount = 0;  // steps since somebody claimed it
};

class MovementSlots {
public:
    using GetFirstSlotF = QuenCore::FunctionRef<bool(const MoveSlot& slot)>;
    using GetClosestSlotFilter = QuenCore::FunctionRef<bool(const MoveSlot& slot, const engine::Vector3& position)>;

    static constexpr float kPi = engine::kPi;

    MovementSlots() = default; // without any place
    // Angles in radians: 0 is to the right, and they grow to the left. Only places between the last two are made.
    MovementSlots(ShooterManager& manager, BaseTarget& target, int numSlots, int numPins, float radius,
                  float searchRadius, bool enableCollisionTest, float lookAngle = 0, float minAngle = -kPi,
                  float maxAngle = kPi);

    void setRotation(float angle);
    void update(bool force); // once in each step

    // That is free and can be reached; null when there is none. A place that somebody else is on his way to is free for
    // those who are nearer to it.
    MoveSlot* getClosestSlot(const engine::Vector3& myPos, MoveSlotType filterFlags, const BaseTarget* me = nullptr);
    bool validSlot(const MoveSlot& slot, GetClosestSlotFilter filter) const;
    MoveSlot* getFirstSlot(MoveSlotType searchFlags, GetFirstSlotF filter);
    MoveSlot* getFirstOccupiedSlot(MoveSlotType searchFlags);
    bool isSlotOccupied(MoveSlotType searchFlags) { return getFirstOccupiedSlot(searchFlags); }
    bool isAnySlotOccupied() { return isSlotOccupied(MoveSlotType::All); }
    bool isSlotAvailable(MoveSlotType searchFlags); // also while somebody is on its way
    bool doesSlotExist(MoveSlotType searchFlags);

    bool has(const MoveSlot* slot) const;
    int getNumSlots() const { return int(moveSlots.size()); }
    MoveSlot* getMoveSlot(int index) { return &moveSlots.at(size_t(index)); } // those on the target come first
    void validatePlayerSlots() const;

    float slotRadius = 0, slotSearchRadius = 0;

private:
    void place(MoveSlot& slot, const engine::Vector3& center, const engine::Vector3& feet) const;
    bool isBlocked(const MoveSlot& slot, const engine::Vector3& center, const engine::Vector3& feet) const;

    std::vector<MoveSlot> moveSlots; // never grows, as others refer to them
    BaseTarget* parentTarget = nullptr;
    ShooterManager* shooterManager = nullptr;
    bool enableCollisionTest = false;
    FixedVector3 lastUpdatePos; // of the target
};

} // namespace ZOL
