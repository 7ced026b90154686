/*
 * Carries volume, pitch and pause from groups down to what plays below them, and advances fades
 * and children with each update. A changed node calls derive, which hands it the parent's world
 * transform; a group combines that with its own values and passes the result on. Children may
 * leave or join in the middle of an update, so the loops work on held references, and the list is
 * tidied afterwards.
 */
#include "render/sound/SoundTree.h"

#include "core/Log.h"

#include <algorithm>

namespace ZOL {

// ---- nodes

void SoundNode::setLocalTransform(const SoundTransform& transform) {
    _transform = transform;
    derive();
}

void SoundNode::derive() { onTransformUpdated(_parent ? _parent->getWorldTransform() : nullptr); }

void SoundNode::rampVolume(float targetVolume, float duration) {
    // A ramp of no length would divide by zero in onUpdate.
    if (duration == 0) return setVolume(targetVolume);
    if (isRampingVolume() && _transTargetVolume == targetVolume) return;
    _transInitVolume = _transform.volume();
    _transTargetVolume = targetVolume;
    _transTimer = _transDuration = duration;
    _transFadeOut = false;
}

void SoundNode::setVolume(float targetVolume) {
    _transform._volume = _transInitVolume = _transTargetVolume = targetVolume;
    resetVolumeRamp();
    _transFadeOut = false;
    derive();
}

void SoundNode::fadeOut(float duration) {
    if (duration == 0) {
        setVolume(0);
        stop();
        return;
    }
    rampVolume(0, duration);
    // Set last, since rampVolume clears it. A plain ramp to 0 that is under way goes on, but now
    // stops the node at its end.
    _transFadeOut = true;
}

bool SoundNode::onUpdate(float dt) {
    if (!isRampingVolume()) return true;
    // The volume is set before the timer moves on, so the first update still gives the initial
    // one: from 1 to 0 in 2 s, steps of 0.5 s give 1, 0.75, 0.5, 0.25, 0.
    _transform._volume =
        _transInitVolume + (_transTargetVolume - _transInitVolume) * (1 - _transTimer / _transDuration);
    _transTimer -= dt;
    if (_transTimer < 0) {
        _transform._volume = _transTargetVolume;
        _transDuration = 0;
        if (_transFadeOut) stop();
    }
    derive();
    return true;
}

// ---- groups

SoundGroup::SoundGroup(std::string path, float volume, float pitch)
    : _name(path.substr(path.rfind('/') + 1)), _path(std::move(path)), _baseVolume(volume), _basePitch(pitch) {}

int SoundGroup::children() const {
    return int(std::ranges::count_if(_children, [](const SoundNodePtr& child) { return child != nullptr; }));
}

void SoundGroup::addChild(const SoundNodePtr& node) {
    node->setParent(this);
    _children.push_back(node);
    node->onTransformUpdated(&_worldTransform);
}

void SoundGroup::removeChild(SoundNode& node) {
    const auto found = std::ranges::find(_children, &node, &SoundNodePtr::get);
    if (found == _children.end()) return;
    node.setParent(nullptr);
    // During an update the slot is only emptied, as erasing would shift the indices of the loop in
    // onUpdate.
    if (_isUpdating)
        found->reset();
    else
        _children.erase(found);
}

void SoundGroup::removeAllChildren() {
    for (const SoundNodePtr& child : std::vector(_children))
        if (child) removeChild(*child);
}

// Goes through a copy, because a playing child may take itself out of the list when destroyed.
// Groups don't, hence the removal at the end.
void SoundGroup::destroyChildren() {
    for (const SoundNodePtr& child : std::vector(_children))
        if (child) child->destroy();
    removeAllChildren();
}

SoundGroup* SoundGroup::findGroupByName(std::string_view name) {
    if (name == _name) return this;
    for (const SoundNodePtr& child : _children) {
        auto* group = dynamic_cast<SoundGroup*>(child.get());
        if (SoundGroup* found = group ? group->findGroupByName(name) : nullptr) return found;
    }
    return nullptr;
}

bool SoundGroup::onUpdate(float dt) {
    SoundNode::onUpdate(dt);
    _isUpdating = true;
    const std::size_t count = _children.size(); // what starts meanwhile has its turn in the next frame
    for (std::size_t i = 0; i < count; i++) {
        const SoundNodePtr child = _children[i];
        if (!child || child->onUpdate(dt)) continue;
        // Taken out first, so that destroy finds no parent to report to.
        removeChild(*child);
        child->destroy();
    }
    _isUpdating = false;
    std::erase(_children, nullptr);
    return true;
}

void SoundGroup::onTransformUpdated(const SoundTransform* parent) {
    // Muting is passed on as a volume of 0, so the world transform itself is never muted. Base
    // 0.5, own 0.8 and parent 0.5 give 0.2.
    _worldTransform = {_baseVolume * _transform.volume(), _basePitch * _transform.pitch, _transform.position, false,
                       _transform.paused};
    if (parent) {
        _worldTransform._volume *= parent->volume();
        _worldTransform.pitch *= parent->pitch;
        _worldTransform.position += parent->position;
        _worldTransform.paused |= parent->paused;
    }
    for (const SoundNodePtr& child : _children)
        if (child) child->onTransformUpdated(&_worldTransform);
}

void SoundGroup::stop() { QuenCore::Log::Error("Stop not supported for SoundGroup"); }
void SoundGroup::pause(bool) { QuenCore::Log::Error("Pause not supported for SoundGroup"); }

} // namespace ZOL
