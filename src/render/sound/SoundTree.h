// The tree in which all that sounds hangs: groups inside, playing sounds as its leaves. Volume, pitch, pause and mute
// of a group hold for everything below it; each node can also fade its own volume.
#pragma once

#include "platform/engine/Maths.h"
#include "platform/engine/sound/AudioMixer.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

class SoundGroup;

struct SoundTransform {
    float _volume = 1; // stays while it is muted
    float pitch = 1;
    engine::Vector3 position;
    bool muted = false, paused = false;

    float volume() const { return muted ? 0 : _volume; }
};

class SoundNode : public std::enable_shared_from_this<SoundNode> {
public:
    virtual ~SoundNode() = default;

    SoundGroup* parent() const { return _parent; }
    void setParent(SoundGroup* parent) { _parent = parent; }
    const SoundTransform& localTransform() const { return _transform; }
    void setLocalTransform(const SoundTransform& transform);

    // Fades to the volume in so many seconds, beginning with the next update. One to the same volume goes on.
    void rampVolume(float targetVolume, float duration);
    void setVolume(float targetVolume); // at once
    void fadeOut(float duration);       // and stops
    void resetVolumeRamp() { _transTimer = _transDuration = 0; }
    bool isRampingVolume() const { return _transDuration > 0; }

    virtual const SoundTransform* getWorldTransform() const = 0; // null for a leaf
    virtual void destroy() = 0;
    virtual bool onUpdate(float dt); // false: the group lets it go
    virtual void onTransformUpdated(const SoundTransform* parent) = 0;
    virtual void onChildDestroyed(SoundNode&) {}
    virtual void stop() = 0;
    virtual void pause(bool enable) = 0;

protected:
    void derive(); // anew from what the parent has

    SoundTransform _transform;

private:
    SoundGroup* _parent = nullptr;
    float _transInitVolume = 0, _transTargetVolume = 0, _transTimer = 0, _transDuration = 0;
    bool _transFadeOut = false;
};
using SoundNodePtr = std::shared_ptr<SoundNode>;

// What callers get: to be stopped, paused or faded, or forgotten. Once it has ended, all that does nothing.
class SoundPlaybackNode : public SoundNode {
public:
    const SoundTransform* getWorldTransform() const override { return nullptr; }
};
using SoundPlaybackNodePtr = std::shared_ptr<SoundPlaybackNode>;

class SoundGroup : public SoundNode {
public:
    SoundGroup(std::string path, float volume, float pitch); // factors

    const std::string& name() const { return _name; } // the path's last part
    const std::string& path() const { return _path; }
    int children() const;

    // Where what plays directly in this group goes; none: to the speakers.
    engine::Ref<engine::AudioMixerGroup> mixerGroup;

    void addChild(const SoundNodePtr& node);
    void removeChild(SoundNode& node);
    void removeAllChildren(); // they live on
    void destroyChildren();
    SoundGroup* findGroupByName(std::string_view name); // itself, or one below

    const SoundTransform* getWorldTransform() const override { return &_worldTransform; }
    void destroy() override { destroyChildren(); }
    bool onUpdate(float dt) override;
    void onTransformUpdated(const SoundTransform* parent) override;
    void onChildDestroyed(SoundNode& child) override { removeChild(child); }
    void stop() override;
    void pause(bool enable) override;

private:
    std::string _name, _path;
    float _baseVolume, _basePitch;
    SoundTransform _worldTransform;
    std::vector<SoundNodePtr> _children; // null: gone while they are being updated
    bool _isUpdating = false;
};

} // namespace ZOL
