// Plays the clips of one model: a main one, others that blend into it or lie on top, and those that follow by
// themselves. It moves weights and times, starts what happens in the clips, and has the pose worked out once a frame:
//     player.playAnim("run");            // fades over from what played before
//     player.queuedAnim = "idle";        // when that has ended
//     player.update(dt);
// A clip that the model lacks changes nothing, is answered with false, and told once.
#pragma once

#include "render/model/AnimInstance.h"

#include <utility>

namespace ZOL {

class ModelAnimInstance {
public:
    enum class SamplingMode {
        None,             // the owner calls sampleAnimation
        SampleFromUpdate, // at the end of each update
        SampleFromRender  // when a GPUSkinRenderer is about to be drawn
    };

    ModelAnimInstance(engine::ClipAnimator* anim, const std::vector<ModelAnimDefPtr>& defs, IAnimEventHandler* handler);
    ModelAnimInstance(engine::ClipAnimator* anim, const ModelAnimDefPtr& def, IAnimEventHandler* handler)
        : ModelAnimInstance(anim, std::vector{def}, handler) {}

    SamplingMode sampleMode = SamplingMode::SampleFromUpdate;
    engine::Ref<engine::SceneObject> transform; // where its sounds come from

    // ---- what plays
    bool playAnim(std::string_view animName) { return playAnim(animName, 0, false, 1, false); }
    // The clip becomes the main one. It starts at `time` if it wasn't showing any more, if it plays but once, or if
    // that is forced; otherwise it goes on where it was. `instantblend`: a cut instead of a fade.
    bool playAnim(std::string_view animName, float time, bool forceSetTime, float speed, bool instantblend);
    bool addOverlayAnim(std::string_view animName, float time, float speed);         // on top of the others, once
    bool blendSecondaryAnim(std::string_view animName, float strength, float speed); // beside the main one
    void stopAllAnimations();
    void finishFades();

    std::string queuedAnim;                  // follows once
    bool crossFadeQueued = false;            // it begins a little earlier then, with a fade
    std::vector<std::string> queuedAnimList; // follow each other for ever

    // ---- each frame
    void update(float delta);
    void updateTime(float delta);
    void sampleAnimation(bool primaryOnly);

    // ---- one clip by name: -1 for its index, speed and time, 0 for its length, when the model lacks it
    int getAnimIndex(std::string_view animName) const;
    std::shared_ptr<const AnimDef> getAnimDef(std::string_view animName) const;
    void setAnimSpeed(std::string_view animName, float speed);
    float getAnimSpeed(std::string_view animName) const;
    float getAnimLength(std::string_view animName) const;
    float getAnimTime(std::string_view animName) const;

    // ---- the main clip; without one: "", 0, 1, null, null, 1
    bool hasPrimaryAnim() const { return primary(); }
    bool isOnlyPrimaryPlaying() const;
    std::string primaryAnimName() const { return primary() ? primary()->animState->name : std::string(); }
    float primaryAnimTime() const { return primary() ? primary()->time : 0; }
    float primaryAnimLength() const { return primary() ? primary()->length() : 1; }
    std::shared_ptr<const AnimDef> primaryAnimDef() const { return primary() ? primary()->animDef : nullptr; }
    engine::ClipState* primaryAnimState() const { return primary() ? primary()->animState : nullptr; }
    float primaryAnimSpeed() const { return primary() ? primary()->speed : 1; }
    void setPrimaryAnimSpeed(float speed);
    void setPrimaryAnimTime(float time);

    // ---- events
    void addEventSuffix(const std::string& suffix);
    void addDynamicSoundEvent(std::string_view animName, const std::string& soundName, float animTime);
    void clearDynamicEvents();

    engine::ClipAnimator* animator() const { return _animator; }
    std::string ToString() const;

private:
    void warnOfMissingClips(const ModelAnimDef& def) const;

    // Null when unknown, and for all once the animator is gone: the clips were its own.
    const AnimInstance* find(std::string_view animName) const;
    AnimInstance* find(std::string_view animName) {
        return const_cast<AnimInstance*>(std::as_const(*this).find(animName));
    }
    AnimInstance* findToPlay(std::string_view animName); // the log tells of a missing one
    const AnimInstance* primary() const;
    AnimInstance* primary() { return const_cast<AnimInstance*>(std::as_const(*this).primary()); }
    void startQueued(float delta);
    void _triggerGroupStopEvents();

    engine::Ref<engine::ClipAnimator> _animator;
    std::vector<AnimInstance> _anims; // one for each of its states, in their order
    int _primaryAnimIndex = -1;
    IAnimEventHandler* _eventHandler;
    ModelAnimDefPtr _fxGroupStopEvents; // whose effects end with a clip
};

} // namespace ZOL
