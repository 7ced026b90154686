// Steps aside while he faces his victim: one way out and back on each side, each as long as there is room.
#pragma once

#include "shooter/soldiers/TargetShooter.h"

namespace ZOL {

class TargetStrafer : public TargetShooter {
public:
    static constexpr const char* kTypeName = "TargetStrafer";

    using TargetShooter::TargetShooter;
    void init(std::uint16_t givenID, const ObjectRef& rules, const FixedVector3& pos, const engine::Vector3& rot,
              ShooterID forcedId) override;
    void updateWalkState() override;

protected:
    void resetStrafe(); // left or right first
    bool canStrafe(const BaseTarget& facingTarget) const;
    void resumeStrafe(const BaseTarget& facingTarget); // the way that he was on, or the next
    MoveResult updateStrafing(SFix dt);

private:
    using Sequence = std::array<engine::Vector3, 4>; // as he sees it
    static const Sequence kSequenceStartLeft, kSequenceStartRight;

    bool movingRight() const { return (*_activeSequence)[_sequenceIdx].x > 0; }
    engine::Vector3 _getMoveDirection() const;
    engine::Quaternion facing(const BaseTarget& target) const;
    std::optional<float> roomTowards(const engine::Vector3& way) const; // none: no end
    void resumeStrafe();

    const Sequence* _activeSequence = &kSequenceStartLeft;
    std::size_t _sequenceIdx = 0;
    float _distanceTravelled = 0, _travelDistance = 0;
    float _queryMoveDistance = 0; // how far ahead he looks
    FixedVector3 _prevPos;
    std::optional<engine::Quaternion> _initRotation; // he turns there first
};

} // namespace ZOL
