/*
 * Gathers the hits and actions of a mission in an open frame and encodes them into the sequence
 * when the frame is closed. Target types and collider names are written as numbers, their places
 * in the sequence's lists. The first use of a name appends it to its list and adds a registering
 * action to the open frame, so a name goes out once and its number stands for it from then on.
 */
#include "shooter/mission/MissionRecorder.h"

#include "shooter/targets/BaseTarget.h"

#include <algorithm>

namespace ZOL {

void MissionRecorder::_initReplay(std::string userID, std::string campaignID) {
    _sequence.userID = std::move(userID);
    _sequence.campaignID = std::move(campaignID);
}

void MissionRecorder::recordCreation(const std::string& targetType) {
    std::vector<std::string>& types = _sequence.targetTypeList;
    const auto known = std::ranges::find(types, targetType);
    // Taken before the push, which may invalidate the iterators. For a new type it is the old
    // size, just the place that push_back gives it: with two known types the third gets 2.
    const auto index = static_cast<std::int32_t>(known - types.begin());
    if (known == types.end()) {
        types.push_back(targetType);
        _currentFrame.actions.emplace_back(ShootAction_RegisterTargetType{targetType});
    }
    _currentFrame.actions.emplace_back(ShootAction_CreateTarget{index});
}

std::size_t MissionRecorder::numberOf(const std::string& collider) {
    std::vector<std::string>& names = _sequence.colliderNameList;
    const auto known = std::ranges::find(names, collider);
    const auto number = static_cast<std::size_t>(known - names.begin());
    if (known == names.end()) {
        names.push_back(collider);
        _currentFrame.actions.emplace_back(ShootAction_RegisterColliderName{collider});
    }
    return number;
}

void MissionRecorder::ReplayAddAttackResult(const TargetHitResult& hitResult) {
    const std::size_t collider = numberOf(std::string(hitResult.colliderName()));
    // The size before the push is the place that the new hit takes.
    _hitToReplayHit[hitResult.uniqueID] = _currentFrame.hits.size();
    _currentFrame.hits.push_back({
        .attackerID = hitResult.attacker ? hitResult.attacker->id : std::uint16_t(0),
        .defenderID = hitResult.hitTarget ? hitResult.hitTarget->id : std::uint16_t(0),
        .damageTaken = hitResult.damageTaken,
        .attackIndex = hitResult.attackFlags,
        .colliderIndex = static_cast<std::int32_t>(collider),
    });
}

void MissionRecorder::ReplayNotifyKiller(std::int32_t killingID) {
    const auto hit = _hitToReplayHit.find(killingID);
    if (hit != _hitToReplayHit.end()) _currentFrame.hits[hit->second].killingHit = true;
}

void MissionRecorder::closeFrame(SFix time) {
    _currentFrame.time = time;
    _sequence.frames.push_back(std::exchange(_currentFrame, {}));
    // These places belong to the frame just closed. Left in, a late killer would mark some other
    // hit of the next frame.
    _hitToReplayHit.clear();
    _sequence.encode();
    std::swap(_currentFrame, _sequence.frames.back()); // written and empty; its memory serves again
}

} // namespace ZOL
