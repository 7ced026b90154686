// Somebody with a gun. He fights from attack points: marked places, and behind cover. One point is for one soldier; it
// is a lease, which he renews in every step, on the way there and on it.
#pragma once

#include "shooter/level/AttackPoint.h"
#include "shooter/targets/StateTarget.h"

namespace ZOL {

class TargetShooter : public ActiveTarget {
public:
    static constexpr const char* kTypeName = "TargetShooter";
    enum class LostAttackPointReason : std::int32_t { Unknown, IsOccupied };
    using FindAttackPointF = std::function<bool(const AttackPoint&)>; // empty: any will do

    using ActiveTarget::ActiveTarget;
    void init(std::uint16_t givenID, const ObjectRef& rules, const FixedVector3& pos, const engine::Vector3& rot,
              ShooterID forcedId) override;
    void logicUpdate(SFix dt) override;

    // ---- where he goes, or stands; where he was last sent; where he was before
    AttackPoint *activeAttackPoint = nullptr, *lastActiveAttackPoint = nullptr, *prevAttackPoint = nullptr;
    bool atAttackPoint() const { return _atAttackPoint; }

protected:
    // False when there is none for him. The kinds then do something else.
    virtual bool trySeekAttackPoint(const BaseTarget* target, const FindAttackPointF& filter, bool allowOccupiedPoint);
    AttackPoint* tryFindAttackPoint(const BaseTarget* target, const FindAttackPointF& filter, bool allowOccupiedPoint);
    virtual void seekAttackPoint(AttackPoint& ap);
    void setAttackPoint(AttackPoint& ap);
    void setAtAttackPoint(bool isThere); // counts a visit whenever he wasn't there before
    void _occupyAttackPoint();
    bool verifyCurAttackPoint(); // whether it is still his
    virtual void onLostAttackPoint(LostAttackPointReason reason);
    // In each step at a point; false when he has lost it. `firmly`: nobody pushes him away from it.
    bool holdAttackPoint(bool firmly = true);
    // In each step on the way there; none when he has lost it.
    std::optional<MoveResult> goToAttackPoint();

    bool canVisitNewAP() const { return targetDef->maxAPVisits < 1 || _attackPointsVisited < targetDef->maxAPVisits; }
    bool canFleeFromAP() const {
        return targetDef->escapeAfterNumPoints >= 1 && _attackPointsVisited >= targetDef->escapeAfterNumPoints;
    }
    FindAttackPointF defaultAPFilter() const; // who retreats stays on his way
    bool defaultAllowOccupiedAP() const { return !isRetreating(); }
    bool isAPOnPathToTarget(const AttackPoint& point, const engine::Vector3& targetPos) const;
    bool isAPOnPathToTarget(const AttackPoint& point) const {
        return _curTarget && isAPOnPathToTarget(point, engine::Vector3(_curTarget->curPos));
    }
    bool isInRange(const BaseTarget& target, SFix dist) const;

    // Once; whether it hits.
    bool fire() { return _curTarget && fire(*_curTarget); }
    bool fire(BaseTarget& target);
    void fireAll(std::int32_t shots);
    // Turns to the victim, and shoots once he looks at him. True when the attack is over.
    bool turnAndFire(SFix dt);
    // The attack that he announces by a sign: his ability.
    void initAbility(const TargetAttackDef* attack, STimer& abilityTimer);

    std::int32_t _attackPointsVisited = 0;
    SFix _APCountdown; // how long he still stays

private:
    AttackPoint* findAttackPoint(const BaseTarget* curTarget, const FindAttackPointF& filter, bool allowOccupiedPoint);
    bool _isValidAttackPoint(const AttackPoint& point, const FindAttackPointF& filter);
    bool isTakenNearby(const AttackPoint& point) const;
    bool isBetter(const AttackPoint& a, const AttackPoint& b) const;
    void dropAttackPoint();
    bool trySpawnAttackBullet(const TargetAttackDef& attack, bool shouldHit, BaseTarget& target);
    engine::Vector3 aimAt(const engine::Vector3& startPos, BaseTarget& target, bool shouldHit);

    bool _enableAttackPoints = false, _enableCoverPoints = false;
    bool _atAttackPoint = false;
    std::int32_t _atAttackPointReleaseCount = 0; // steps since he has held it
    bool _hasAbilityIcon = false;
};

// The frame of the kinds with a gun: who finds a point goes there, in the state `kSeek`.
template<class Base, class Kind, Kind kSeek = Kind::SeekAttackPoint>
class SoldierTarget : public StateTarget<Base, Kind> {
    using Frame = StateTarget<Base, Kind>;

public:
    using Frame::Frame;

protected:
    bool trySeekAttackPoint(const BaseTarget* target, const TargetShooter::FindAttackPointF& filter,
                            bool allowOccupiedPoint) override {
        if (!Frame::trySeekAttackPoint(target, filter, allowOccupiedPoint)) return false;
        this->_setState(kSeek);
        return true;
    }
    // Likewise, true when he has come there. Without a way he is alert again.
    bool arriveAtAttackPoint() {
        using MoveResult = ActiveTarget::MoveResult;
        const auto moved = this->goToAttackPoint();
        if (moved == MoveResult::Invalid || moved == MoveResult::OutOfRange) this->_setState(Kind::Alert);
        return moved == MoveResult::Complete;
    }
};

} // namespace ZOL
