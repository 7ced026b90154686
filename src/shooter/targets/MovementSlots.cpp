/*
 * Keeps a ring of places around a target, and pins on the target itself, for those who attack it.
 * setRotation turns the ring, update ages the claims and puts the places on the ground, and
 * getClosestSlot picks one that an attacker can then claim with occupy or pendOccupy. A claim that
 * is not renewed between updates lapses. Callers get pointers into moveSlots, so the list must
 * keep its size once the constructor is done.
 */
#include "shooter/targets/MovementSlots.h"

#include "core/Log.h"
#include "platform/engine/physics/Physics.h"
#include "platform/navigation/TriangleGraph.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/targets/BaseTarget.h"

namespace ZOL {

using engine::Vector3;
using engine::Physics::castRay;

namespace {

// What moves, what is in the player's hands, and what only shots meet.
constexpr engine::LayerMask kSolid{~(1u << ShooterManager::kDynamicLayer | 1u << ShooterManager::kViewModelLayer |
                                     1u << ShooterManager::kBulletLayer | 1u << ShooterManager::kAreaLayer |
                                     1u << ShooterManager::kMultiLayer)};

bool isOfType(const MoveSlot& slot, MoveSlotType types) { return std::int16_t(slot.slotType) & std::int16_t(types); }

// The span may lead round either way; both its ends count.
bool isBetween(float angle, float minAngle, float maxAngle) {
    const float afterMin = std::sin(angle - minAngle), afterMax = std::sin(angle - maxAngle);
    if (std::sin(maxAngle - minAngle) >= 0) return !(afterMin > 0 && afterMax < 0);
    return afterMin <= 0 && afterMax >= 0;
}

} // namespace

// --- One place

void MoveSlot::occupy(BaseTarget* target) {
    occupied = true;
    occupyPending = false;
    occupyTarget = previousOccupyTarget = target;
    occupyReleaseCount = 0;
}

void MoveSlot::pendOccupy(BaseTarget* target) {
    // Also turns the claim of one who had arrived back into one on its way, and leaves
    // previousOccupyTarget as it was.
    occupied = false;
    occupyPending = true;
    occupyTarget = target;
    occupyReleaseCount = 0;
}

void MoveSlot::update() {
    constexpr int kSteps = 2;
    // A claim sets the count to 0; the first update makes it 1 and keeps the claim, the second
    // frees the place.
    if ((!occupied && !occupyPending) || ++occupyReleaseCount < kSteps) return;
    occupied = occupyPending = attackReady = false;
    previousOccupyTarget = std::exchange(occupyTarget, nullptr);
}

// --- All around a target

MovementSlots::MovementSlots(ShooterManager& manager, BaseTarget& target, int numSlots, int numPins, float radius,
                             float searchRadius, bool enableCollisionTest, float lookAngle, float minAngle,
                             float maxAngle)
    : slotRadius(radius), slotSearchRadius(searchRadius), parentTarget(&target), shooterManager(&manager),
      enableCollisionTest(enableCollisionTest) {
    // Pins go first, so the indices below numPins are theirs.
    for (int i = 0; i < numPins; i++) {
        moveSlots.emplace_back(Vector3::zero);
        moveSlots.back().slotType = MoveSlotType::Pin;
    }
    const bool isWhole = minAngle <= -kPi && maxAngle >= kPi;
    for (int i = 0; i < numSlots; i++) {
        // In a whole ring, four places at radius 2 start at (2, 0, 0), (0, 0, 2), (-2, 0, 0) and
        // (0, 0, -2).
        const float angle = float(i) / float(numSlots) * 2 * kPi;
        if (!isWhole && !isBetween(angle + lookAngle, minAngle, maxAngle)) continue;
        moveSlots.emplace_back(Vector3{std::cos(angle) * radius, 0, std::sin(angle) * radius});
    }
    setRotation(lookAngle);
    update(false);
}

void MovementSlots::setRotation(float angle) {
    for (MoveSlot& slot : moveSlots) {
        // Starts from originOffset, so the angle replaces the last one: 0.5 given twice turns the
        // ring by 0.5, not by 1.
        const float own = std::atan2(slot.originOffset.z, slot.originOffset.x) + angle;
        slot.offset = Vector3{std::cos(own), 0, std::sin(own)} * slot.originOffset.length();
    }
    // Forced, since the places move though the target may not; it also ages the claims by a step.
    update(true);
}

void MovementSlots::update(bool force) {
    if (moveSlots.empty() || !parentTarget) return;
    // Claims age even while the target stands still, so this comes before the early return.
    for (MoveSlot& slot : moveSlots) slot.update();
    const FixedVector3 center = parentTarget->getCenterPosition();
    // Saves the ray casts while the target stays put; `blocked` then keeps its last result, even
    // if something else has moved.
    if (!force && center == lastUpdatePos) return;
    for (MoveSlot& slot : moveSlots) place(slot, Vector3(center), Vector3(parentTarget->curPos));
    lastUpdatePos = center;
}

void MovementSlots::place(MoveSlot& slot, const Vector3& center, const Vector3& feet) const {
    if (slot.slotType == MoveSlotType::Pin) {
        slot.lastPosition = feet;
        return;
    }
    constexpr float kDepth = 4;
    slot.lastPosition = center + slot.offset;
    // Looks down from the height of the target's centre; without ground within 4 the place stays
    // at that height.
    if (const auto ground = castRay({slot.lastPosition, -Vector3::up}, kDepth, kSolid))
        slot.lastPosition = ground->point;
    slot.blocked = enableCollisionTest && isBlocked(slot, center, feet);
}

bool MovementSlots::isBlocked(const MoveSlot& slot, const Vector3& center, const Vector3& feet) const {
    if (shooterManager->recastGraph && shooterManager->recastGraph->blockedAt(feet, slot.lastPosition)) return true;
    const Vector3 way = slot.lastPosition - center;
    return way.length() > 0 && engine::Physics::hitsAnything({center, way}, slotRadius, kSolid);
}

// --- Questions

MoveSlot* MovementSlots::getClosestSlot(const Vector3& myPos, MoveSlotType filterFlags, const BaseTarget* me) {
    MoveSlot* closest = nullptr;
    float least = std::numeric_limits<float>::infinity();
    for (MoveSlot& slot : moveSlots) {
        if (!isOfType(slot, filterFlags) || slot.blocked || slot.occupied) continue;
        const auto distanceOf = [&](const Vector3& place) {
            const Vector3 way = slot.lastPosition - place;
            // Height is left out, and squares are enough to compare, so no root is taken.
            return way.x * way.x + way.z * way.z;
        };
        const float distance = distanceOf(myPos);
        if (distance >= least) continue;
        const BaseTarget* other = slot.occupyPending && slot.occupyTarget != me ? slot.occupyTarget : nullptr;
        // Somebody else who is alive and on the way keeps the place unless the asker is truly
        // nearer: at 3 against 2 it can be taken, at 2 against 2 not. A dead one's claim is
        // ignored.
        if (other && !other->IsDead() && distanceOf(Vector3(other->curPos)) <= distance) continue;
        least = distance;
        closest = &slot;
    }
    return closest;
}

bool MovementSlots::validSlot(const MoveSlot& slot, GetClosestSlotFilter filter) const {
    // A place that somebody is still on the way to passes this test.
    if (slot.occupied || slot.blocked) return false;
    return !filter || filter(slot, slot.lastPosition);
}

MoveSlot* MovementSlots::getFirstSlot(MoveSlotType searchFlags, GetFirstSlotF filter) {
    for (MoveSlot& slot : moveSlots)
        if (isOfType(slot, searchFlags) && filter(slot)) return &slot;
    return nullptr;
}

MoveSlot* MovementSlots::getFirstOccupiedSlot(MoveSlotType searchFlags) {
    return getFirstSlot(searchFlags, [](const MoveSlot& slot) { return slot.occupied; });
}

bool MovementSlots::isSlotAvailable(MoveSlotType searchFlags) {
    return getFirstSlot(searchFlags, [](const MoveSlot& slot) { return !slot.occupied && !slot.blocked; });
}

bool MovementSlots::doesSlotExist(MoveSlotType searchFlags) {
    return getFirstSlot(searchFlags, [](const MoveSlot&) { return true; });
}

bool MovementSlots::has(const MoveSlot* slot) const {
    // Compares addresses without reading through the pointer, so null or a slot of another target
    // gives false.
    return std::ranges::any_of(moveSlots, [slot](const MoveSlot& one) { return &one == slot; });
}

void MovementSlots::validatePlayerSlots() const {
    if (moveSlots.empty())
        Log::Error("The player has no move slots! You might want to raise the restriction view size");
}

} // namespace ZOL
