// Components that tell taps, drags and pinches, all side by side for the same fingers. Game code derives from them to
// say where a gesture may begin.
#pragma once

#include "platform/engine/Component.h"
#include "platform/gestures/Gestures.h"

#include "core/Listeners.h"

#include <memory>
#include <span>

namespace gestures {

class Recognizer : public engine::Component {
public:
    // How far a finger may move before that counts, in centimetres.
    float moveTolerance = 0.25f;
    float moveToleranceInPixels() const { return Gestures::centimetersToPixels(moveTolerance); }

    void visitFields(engine::Fields& fields) override;
    void onEnabled() override;
    void onDisabled() override;

    // ---- for Gestures
    virtual void fingerDown(const Finger& finger) = 0;
    virtual void fingerMoved(const Finger& finger) = 0;
    virtual void fingerUp(const Finger& finger, bool taken) = 0; // taken: by the system
    virtual void step(float seconds) = 0;
    static std::span<Recognizer* const> all();

protected:
    // Whether a gesture may begin with these fingers.
    virtual bool canBegin(Gesture&, std::span<const Finger>) { return true; }
    bool isBeyondTolerance(const Finger& finger) const;
    bool isMoving(const Finger& finger) const; // the same since it last lay still
};

class TapRecognizer : public Recognizer {
public:
    QuenCore::Listeners<TapGesture&> onGesture;

    float maxDuration = 0;   // seconds; 0 = a finger may rest as long as it likes
    bool isExclusive = true; // one at a time: the newest finger's
    int maxGestures = 1;     // at once, if not exclusive

    // The records for gestures that run at once.
    int poolSize() const { return static_cast<int>(pool_.size()); }
    void growPool(int size);

    void visitFields(engine::Fields& fields) override;
    void fingerDown(const Finger& finger) override;
    void fingerMoved(const Finger& finger) override;
    void fingerUp(const Finger& finger, bool taken) override;
    void step(float seconds) override;

private:
    struct Record {
        TapGesture gesture;
        bool runs = false;
    };
    Record* find(int finger);
    void finish(Record& record, Gesture::State state);

    std::vector<std::unique_ptr<Record>> pool_;
};

// One gesture for one finger or more; they may join and leave.
class DragRecognizer : public Recognizer {
public:
    QuenCore::Listeners<DragGesture&> onGesture; // once a frame while it runs, also when nothing moves

    int maxGestures = 1;
    int poolSize() const { return 1; }
    void growPool(int) {} // all fingers share one gesture

    void fingerDown(const Finger& finger) override;
    void fingerMoved(const Finger& finger) override;
    void fingerUp(const Finger& finger, bool taken) override;
    void step(float seconds) override;

private:
    void tell(Gesture::State state, Gesture::Phase phase);

    DragGesture gesture_;
    bool runs_ = false, told_ = false; // told: in this frame
    std::vector<int> refused_;
};

class PinchRecognizer : public Recognizer {
public:
    QuenCore::Listeners<PinchGesture&> onGesture; // once a frame while it runs

    void fingerDown(const Finger&) override {}
    void fingerMoved(const Finger& finger) override;
    void fingerUp(const Finger& finger, bool taken) override;
    void step(float seconds) override;

private:
    void tell(Gesture::State state, Gesture::Phase phase);

    PinchGesture gesture_;
    bool runs_ = false, told_ = false, refused_ = false;
};

} // namespace gestures
