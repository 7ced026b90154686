// Motions and sounds by pools: what a kind calls "walk" is one of several clips, drawn anew each time.
#include "shooter/targets/Target.h"

#include <algorithm>

namespace ZOL {

using namespace engine;

std::shared_ptr<const ShooterAnimSoundDef> Target::_getAnimDef(const Text& defaultAnimSet, bool useOverride) const {
    static const auto empty = [] {
        const auto set = std::make_shared<ShooterAnimSoundDef>();
        set->id = "empty";
        return set;
    }();
    const Text& name =
        useOverride && !targetDef->primaryAnimOverride.empty() ? targetDef->primaryAnimOverride : defaultAnimSet;
    const auto* found = shooterManager.defs->targetAnimDefs.find(name);
    return found ? *found : empty;
}

const std::vector<std::string>* Target::animPool(std::string_view pool) const {
    return animDefs.empty() ? nullptr : animDefs.front()->anims.find(pool);
}

// ---- playing

void Target::playAnim(std::string_view anim) {
    for (const ShooterModelPtr& model : models) model->playAnimCrossFade(anim, {});
}

void Target::playAnimFromPool(std::string_view pool, bool force, float targetMagnitude) {
    ShooterModel* body = getPrimaryModel();
    if (pool.empty() || !body) return;
    if (!force && body->getCurPoolName() == pool) {
        if (targetMagnitude != kNoMagnitude) body->updateAnimMagnitude(targetMagnitude);
        return;
    }
    const auto* anims = animPool(pool);
    if (!anims || anims->empty()) return;
    const auto forced = _forcedPoolAnim.find(pool);
    const std::string& anim = forced != _forcedPoolAnim.end() ? forced->second : *shooterManager.random.pick(*anims);
    for (const ShooterModelPtr& model : models)
        model->playAnimCrossFade(anim, ShooterModel::kFadeTime, pool, targetMagnitude);
}

const std::string* Target::playAnimFromCustomPool(const std::vector<std::string>& pool, std::string_view poolName) {
    if (models.empty()) return nullptr;
    const std::string* anim = shooterManager.random.pick(pool);
    if (anim)
        for (const ShooterModelPtr& model : models) model->playAnimCrossFade(*anim, poolName);
    return anim;
}

void Target::addAnimFromPool(std::string_view pool) {
    const auto* anims = animPool(pool);
    if (models.empty() || !anims) return;
    if (const std::string* anim = shooterManager.random.pick(*anims))
        for (const ShooterModelPtr& model : models) model->addAnim(*anim);
}

// The first one, without chance.
void Target::playDeathAnim(std::string_view pool) {
    const auto* anims = animPool(pool);
    if (!anims || anims->empty()) return;
    for (const ShooterModelPtr& model : models) model->playAnimCrossFade(anims->front(), pool);
}

void Target::stopAnims() {
    for (const ShooterModelPtr& model : models) model->stopAnims();
}

// ---- asking

bool Target::hasAnimPool(std::string_view pool) const {
    const auto* anims = pool.empty() || models.empty() ? nullptr : animPool(pool);
    return anims && !anims->empty();
}

float Target::getAnimPoolDuration(std::string_view pool) const {
    const auto* anims = animPool(pool);
    float longest = 0;
    if (anims)
        for (const std::string& anim : *anims) longest = std::max(longest, getAnimDuration(anim));
    return longest;
}

float Target::getAnimDuration(std::string_view anim) const {
    const ShooterModel* body = getPrimaryModel();
    return body ? body->getAnimDuration(anim) : 0;
}

float Target::getAnimDuration() const {
    const ShooterModel* body = getPrimaryModel();
    return body ? body->getPrimaryAnimDuration() : 0;
}

std::string Target::getAnimName() const {
    const ShooterModel* body = getPrimaryModel();
    return body ? body->getPrimaryAnimName() : std::string();
}

std::string Target::getCurPoolName() const {
    const ShooterModel* body = getPrimaryModel();
    return body ? body->getCurPoolName() : std::string();
}

// ---- motions that lead somewhere

// The way as the clips have it: ahead is +z.
static Vector3 inAnimSpace(const Vector3& nodeDelta) {
    return Quaternion::look({nodeDelta.x, 0, nodeDelta.z}).inverse() * nodeDelta;
}

bool Target::playRootMoveAnim(std::string_view pool, Axes axes, const Vector3& nodeDelta,
                              const std::vector<std::string>& customPool) {
    const auto* candidates = customPool.empty() ? animPool(pool) : &customPool;
    ShooterModel* body = getPrimaryModel();
    if (!candidates || !body) return false;
    const Vector3 wanted = inAnimSpace(nodeDelta);
    const std::string* best = nullptr;
    float least = std::numeric_limits<float>::max();
    for (const std::string& anim : *candidates) {
        const auto def = body->getAnimDefForAnim(anim);
        if (!def) continue;
        const Vector3 off = def->totalMove - wanted;
        const float error = std::abs(off.x) * axes.x + std::abs(off.y) * axes.y + std::abs(off.z) * axes.z;
        if (error < least) best = &anim, least = error;
    }
    return best && body->playAnimRootControl(*best, axes.x, axes.y, axes.z, wanted);
}

bool Target::playRootMoveAnimDirect(std::string_view animToPlay, Axes axes, const Vector3& nodeDelta) {
    ShooterModel* body = getPrimaryModel();
    return body && body->playAnimRootControl(animToPlay, axes.x, axes.y, axes.z, inAnimSpace(nodeDelta));
}

// ---- sounds

SoundPlaybackNodePtr Target::playSoundFromPool(std::string_view poolName) {
    const auto* sounds = animDefs.empty() ? nullptr : animDefs.front()->sounds.find(poolName);
    return sounds ? playSoundFromCustomPool(*sounds) : nullptr;
}

SoundPlaybackNodePtr Target::playSoundFromCustomPool(const std::vector<std::string>& pool) {
    const std::string* sound = shooterManager.random.pick(pool);
    return sound ? playSound(*sound) : nullptr;
}

SoundPlaybackNodePtr Target::playSound(const std::string& evName) {
    GameAudioManager* audio = GameAudioManager::instance();
    const ShooterModel* body = getPrimaryModel();
    if (!audio || !body) return nullptr;
    SceneObject* source = body->getWorldBone() ? body->getWorldBone() : body->getTransform();
    const std::string gender = primaryModelDef()->isFemale ? "_f" : "_m";
    const std::string faction = "_" + enumOf(targetDef->factionType).nameOf(targetDef->factionType);
    for (const std::string& variant : {faction + gender, gender, std::string()})
        if (auto playing = audio->playSoundEvent(evName + variant, source, 1, true)) return playing;
    return nullptr;
}

} // namespace ZOL
