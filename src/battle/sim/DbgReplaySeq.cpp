/*
 * Turns a recorded byte stream back into frames and plays them to a handler by time. Decoding
 * fills the init frame and the list of samples. startPlayback then hands over the init frame once,
 * followed by the samples around the start time; each updatePlayback moves the clock on and hands
 * over the pair around the new time, with a ratio for blending. While hasError() holds, the
 * handler isn't called.
 */
#include "battle/sim/DbgReplaySeq.h"

#include "core/Log.h"

namespace ZOLBattle {

DbgReplaySeq::DbgReplaySeq(Text replayID, Text sessionCookie, Text userID)
    : _replayID(std::move(replayID)), _sendSessionCookie(std::move(sessionCookie)), _userID(std::move(userID)) {}

// ---- decoding

void DbgReplaySeq::decode(ByteArray ba, bool decodeStartFrame) {
    _ba = std::move(ba);
    decodeStream(decodeStartFrame);
}

// Reads the bytes already held once more, so what the first pass produced must be cleared, or its
// frames would stay in the list.
void DbgReplaySeq::debugDecode() {
    _frames.clear();
    _initFrame = std::make_unique<ReplayFrame>();
    _curTime = _lastFrameTime = 0;
    _lastFrameAccess = -1;
    decodeStream(true);
}

void DbgReplaySeq::decodeStream(bool decodeStartFrame) {
    Log::Info("Decoding Replay...");
    _ba.setPosition(0);
    std::int64_t wholeFramesEnd = 0;
    try {
        if (decodeStartFrame) {
            _version = _ba.ReadInt();
            if (_version < kMinSupportedVersion) {
                _errorString = "Invalid Version";
                Log::Error("invalid replay");
                return;
            }
            _initFrame->decode(nullptr, _ba);
        }
        while (_ba.UnreadLen() > 0) {
            // Noted before each frame is read. If the data ends inside a frame, the position
            // returns here and that frame is dropped, while the earlier ones remain playable.
            wholeFramesEnd = _ba.Position();
            auto frame = std::make_unique<ReplayFrame>();
            // Each frame is decoded with the one before it, so frames can't be skipped or read out
            // of order.
            frame->decode(_frames.empty() ? nullptr : _frames.back().get(), _ba);
            _frames.push_back(std::move(frame));
        }
    } catch (const IncompleteBufferException&) {
        _ba.setPosition(wholeFramesEnd); // cut inside a frame
    } catch (const Error& error) {
        _errorString = error.text();
        Log::Error("invalid replay: " + _errorString);
        return;
    }
    _lastFrameTime = _frames.empty() ? 0 : _frames.back()->time;
    Log::Info("****** Replay Decoded. Num Frames: " + std::to_string(_frames.size()) +
              ", size: " + std::to_string(_ba.Length()));
}

// ---- playback

void DbgReplaySeq::startPlayback(OnReplayFrameHandler playHandler, std::int64_t startTime) {
    _seqState = SeqState::Playing;
    _frameEventData.reset();
    _curTime = startTime;
    _lastFrameAccess = -1;
    if (hasError()) return;
    // The same seed each time makes the visual random numbers repeat from one playback to the
    // next.
    _playBackVisRandom = {};
    _playBackVisRandom.init(0);
    _frameEventData.seq = this;
    _frameEventData.isInitFrame = true;
    _frameEventData.initFrame = _initFrame.get();
    _frameEventData.prevFrameIdx = _frameEventData.curFrameIdx = 0;
    if (playHandler) playHandler(*this, _frameEventData);
    deliver(playHandler);
}

void DbgReplaySeq::updatePlayback(OnReplayFrameHandler playHandler, std::int64_t dT) {
    if (hasError()) return;
    _curTime += dT;
    deliver(playHandler);
}

void DbgReplaySeq::stopPlayback() {
    if (_seqState != SeqState::Playing) return;
    _frameEventData.reset();
    _seqState = SeqState::None;
}

void DbgReplaySeq::deliver(OnReplayFrameHandler playHandler) {
    // Past the end the clock stops at the last frame, which is then delivered again on each
    // update.
    _curTime = std::min(_curTime, _lastFrameTime);
    const FramesAtTime found = getFrameAtTime(_curTime);
    _frameEventData.seq = this;
    _frameEventData.isInitFrame = false;
    _frameEventData.initFrame = _initFrame.get();
    _frameEventData.prevFrame = found.a;
    _frameEventData.curFrame = found.b;
    _frameEventData.prevFrameIdx = found.f1Idx;
    _frameEventData.curFrameIdx = found.f2Idx;
    _frameEventData.tratio = found.t;
    if (playHandler) playHandler(*this, _frameEventData);
}

DbgReplaySeq::FramesAtTime DbgReplaySeq::getFrameAtTime(std::int64_t time) {
    if (_frames.empty()) return {};
    const ReplayFrame* lastFound = getFrame(_lastFrameAccess);
    // Playing forward, the search goes on from the last hit; a jump back in time starts it again
    // from frame 0.
    std::int32_t index = lastFound && time >= lastFound->time ? _lastFrameAccess : 0;
    while (getFrame(index + 1) && getFrame(index + 1)->time <= time) index++;
    _lastFrameAccess = index;

    // With frames at 0, 10 and 20, time 15 gives frames 1 and 2 and a ratio of 0.5. At the last
    // frame both ends are the same, and the check below avoids a division by zero.
    const std::int32_t next = std::min(index + 1, getFramesCount() - 1);
    FramesAtTime found{getFrame(index), getFrame(next), index, next, 0};
    if (found.b->time > found.a->time)
        found.t = static_cast<float>(time - found.a->time) / static_cast<float>(found.b->time - found.a->time);
    return found;
}

ReplayFrame* DbgReplaySeq::getFrame(std::int32_t idx) const {
    return idx < 0 || idx >= getFramesCount() ? nullptr : _frames[static_cast<std::size_t>(idx)].get();
}

} // namespace ZOLBattle
