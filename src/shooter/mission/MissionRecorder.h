// Records a mission for the server. What happens gathers in an open frame, which the mission closes now and then.
#pragma once

#include "shooter/defs/ShootReplay.h"

#include <unordered_map>

namespace ZOL {

struct TargetHitResult;

class MissionRecorder {
public:
    // For what happened since the last one.
    ShootFrame& _getFrame() { return _currentFrame; }

    void ReplayAddAttackResult(const TargetHitResult& hitResult);
    void ReplayNotifyKiller(std::int32_t killingID); // of a hit in the open frame; another one is left alone
    const ByteArray& recording() const { return _sequence.buffer(); } // up to the last closed frame

protected:
    void _initReplay(std::string userID, std::string campaignID);
    void recordCreation(const std::string& targetType);
    bool hasRecordedFrame() const { return !_sequence.frames.empty(); }
    void closeFrame(SFix time); // writes it, too: at the end little is left to do

private:
    std::size_t numberOf(const std::string& collider);

    ShootSeq _sequence;
    ShootFrame _currentFrame;
    std::unordered_map<std::int32_t, std::size_t> _hitToReplayHit; // by the hit's id; places in the open frame
};

} // namespace ZOL
