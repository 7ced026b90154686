// Records what is visible of a battle twice a second, and plays it back without the simulation.
#pragma once

#include "battle/sim/BattleRandom.h"
#include "battle/sim/ReplayFrame.h"
#include "core/ByteArray.h"
#include "core/FunctionRef.h"
#include "core/Text.h"

#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace ZOLBattle {

class BattleState;
class DbgReplaySeq;

// What recording fills and playback delivers.
struct ReplayFrameEvent {
    DbgReplaySeq* seq = nullptr;
    ReplayFrame* initFrame = nullptr;
    ReplayFrame* prevFrame = nullptr;
    ReplayFrame* curFrame = nullptr;
    std::int32_t prevFrameIdx = -1, curFrameIdx = -1;
    float tratio = 0; // between the two frames
    bool isInitFrame = false, isFinalFrame = false;

    void reset() { *this = {}; }
};

class DbgReplaySeq {
public:
    static constexpr std::int64_t kSampleFreq = 30; // battle frames between samples
    static constexpr std::int32_t kVersion = 4;
    static constexpr std::int32_t kMinSupportedVersion = 4;
    enum class SeqState : std::int32_t { None = 0, Recording = 1, Playing = 2 };
    using ReplayFrameEvent = ZOLBattle::ReplayFrameEvent;
    using OnReplayFrameHandler = FunctionRef<void(DbgReplaySeq& seq, const ReplayFrameEvent& e)>;

    DbgReplaySeq(Text replayID, Text sessionCookie, Text userID);

    void startRecording(BattleState& bstate);
    void updateRecord(BattleState& bstate); // after each battle frame
    void stopRecording(BattleState& bstate, std::int64_t endTime);

    // A stream that is cut inside a frame keeps the frames before. See hasError().
    void decode(ByteArray ba, bool decodeStartFrame);
    void debugDecode(); // its own stream

    void startPlayback(OnReplayFrameHandler playHandler, std::int64_t startTime);
    void updatePlayback(OnReplayFrameHandler playHandler, std::int64_t dT);
    void stopPlayback();

    struct FramesAtTime {
        ReplayFrame* a = nullptr;
        ReplayFrame* b = nullptr;
        std::int32_t f1Idx = -1, f2Idx = -1;
        float t = 0;
    };
    FramesAtTime getFrameAtTime(std::int64_t time);
    ReplayFrame* getFrame(std::int32_t idx) const; // null outside the list
    std::int32_t getFramesCount() const { return static_cast<std::int32_t>(_frames.size()); }
    ReplayFrame& getInitFrame() const { return *_initFrame; }
    const ByteArray& getBytes() const { return _ba; }
    bool isPlaying() const { return _seqState == SeqState::Playing; }
    bool hasError() const { return !_errorString.empty(); }
    float seqLength() const { return _frames.empty() ? 0 : static_cast<float>(_frames.back()->time); }
    bool hasFinished() const { return seqLength() <= static_cast<float>(_curTime); }

    Text _replayID, _sendSessionCookie, _userID;
    std::int32_t _version = kVersion;
    std::int64_t _startTimeMS = 0;
    std::int64_t _curTime = 0;       // in battle frames
    BattleRandom _playBackVisRandom; // so that the viewer's own choices repeat
    std::string _errorString;

private:
    void _recordFrame(BattleState& bstate, bool forceKeyFrame, bool finalFrame);
    void decodeStream(bool decodeStartFrame);
    void deliver(OnReplayFrameHandler playHandler);

    ReplayFrameEvent _frameEventData;
    SeqState _seqState = SeqState::None;
    std::vector<std::unique_ptr<ReplayFrame>> _frames;
    std::unique_ptr<ReplayFrame> _initFrame = std::make_unique<ReplayFrame>();
    std::int64_t _lastFrameTime = 0;
    std::int32_t _lastFrameAccess = -1; // where the last search ended
    ByteArray _ba;
    std::mutex _encodeFrameLock; // for a reader of the stream on another thread
};

} // namespace ZOLBattle
