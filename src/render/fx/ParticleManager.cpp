/*
 * Keeps a pool of copies for each effect resource, and lends them out by name. A start goes from
 * readyPool(), which loads or measures the pool if need be, through take() to place(), and
 * release() brings the copy back below rootParticles. An active copy either counts as automatic
 * and stands in autoCleanupList, where update() runs its time down, or counts as manual and waits
 * for its owner. The pool's two counters must change together with the copy's lifetime and that
 * list. Callbacks run in the middle of a release and may call back into the manager.
 */
#include "render/fx/ParticleManager.h"

#include "client/Util.h"
#include "core/Log.h"
#include "platform/engine/Scene.h"
#include "render/Missing.h"
#include "render/fx/ParticleProjectile.h"

#include <algorithm>

namespace ZOL {

using namespace engine;

namespace {

constexpr float kRunOutTime = 2; // s, beyond the longest of its systems

// A null effect is allowed, as the manager's own object doesn't exist before init().
template<class Call>
void forEachSystem(const SceneObject* effect, const Call& call) {
    if (!effect) return;
    for (ParticleSystem* system : effect->getAllBelow<ParticleSystem>(Inactive::Include)) call(*system);
}

// Where a point of an upright figure is drawn that leans back.
Vector3 sheared(const Vector3& p, const Vector2& shear) {
    // With a shear of (0.5, 0.1) the point (1, 2, 3) goes to (1, 1.8, 4): it loses a tenth of its
    // height and moves back by half of it. Without a positive x the point stays as it is, whatever
    // y says.
    return shear.x > 0 ? Vector3{p.x, p.y - p.y * shear.y, p.z + p.y * shear.x} : p;
}

// Null has no parent. The callers count on that, since localModelTransform is null for effects
// that simply hang below their parent.
bool _isParentOf(const SceneObject* parent, const SceneObject* t) { return t && t->isWithin(parent); }

} // namespace

// ---- pools

void ParticleManager::init() {
    // May be called again at any time: an object that is still known, or one of that name in the
    // scene, is taken before a new one is made.
    if (!rootParticles) rootParticles = Scene::find("particles");
    if (!rootParticles) rootParticles = SceneObject::create("particles");
}

void ParticleManager::deinit() {
    if (!rootParticles) return;
    // The pools go first, because the effects that this ends are still put below rootParticles on
    // their way out.
    unpoolAll();
    rootParticles->destroyNow();
    rootParticles = nullptr;
}

void ParticleManager::onDestroyed() {
    // Pool and copies hold each other by shared pointers, so neither would ever be freed if the
    // list kept its entries.
    for (const ParticlePoolPtr& pool : resPool) pool->objects.clear(); // they refer to the pool
    VexoSingleton::onDestroyed();
}

// Null finds nothing, since poolResource() lets no null resource in. readyPool() relies on this
// for names that aren't loaded.
ParticlePoolPtr ParticleManager::findPool(const Resource* resource) const {
    const auto found = std::ranges::find(resPool, resource, [](const auto& pool) { return pool->resource.get(); });
    return found != resPool.end() ? *found : nullptr;
}

void ParticleManager::poolResource(const ResourcePtr& res) {
    if (!res || findPool(res.get())) return;
    init();
    const auto pool = std::make_shared<ParticlePool>();
    pool->resource = res;
    resPool.push_back(pool);
    // Looks up manager and pool only when it is called, as either may be gone by then.
    res->unloadCallback = [](Resource& resource) {
        ParticleManager* manager = instance();
        if (const ParticlePoolPtr pool = manager ? manager->findPool(&resource) : nullptr)
            manager->unpoolResource(pool->resource);
    };
    // A resource that is still loading gets its pool now, and readyPool() fills it when the effect
    // is first wanted after loading.
    if (res->checkIfLoaded()) _initializePool(pool);
}

void ParticleManager::_initializePool(const ParticlePoolPtr& pool) {
    const std::string& name = pool->resource->name;
    if (!pool->resource->peek<Template>()) {
        // Stays set for as long as the pool lives, so later requests get null without another
        // attempt or warning.
        pool->failed = true;
        Log::WarnFormat("Particle manager resource {0} loaded unsuccessfully!", name);
        return;
    }
    pool->initialized = true;
    // This copy serves to measure the effect and then becomes the first free one.
    const ParticleObjectPtr first = _createObjectForPool(pool);
    first->effect->setActive(false);
    if (first->emitters.empty())
        Log::WarnFormat("Particle manager is pooling resource {0} but it doesn't have any particle systems!", name);
    // Starts from the pool's default of 1 second, so systems of 0.5 and 3 give 3, and an effect
    // without systems keeps 1.
    for (const auto& emitter : first->emitters) pool->lifetime = std::max(pool->lifetime, emitter.system->duration);
    for (const auto* timed : first->effect->getAllBelow<SM_destroyThisTimed>(Inactive::Include)) {
        if (timed->destroyTime < pool->lifetime)
            Log::InfoFormat("Lowering particle {0} lifetime from {1} to {2} due to SM_destroyThisTimed component", name,
                            pool->lifetime, timed->destroyTime);
        // Overrides the particles' time in both directions, though only a cut is logged. With
        // several such components the last one found decides.
        pool->lifetime = timed->destroyTime;
    }
    pool->needsRecursiveActivate = first->effect->getBelow<ParticleProjectile>(Inactive::Include);
    pool->objects.push_back(first);
}

ParticleObjectPtr ParticleManager::_createObjectForPool(const ParticlePoolPtr& pool) {
    init();
    const auto object = std::make_shared<ParticleObject>();
    object->pool = pool;
    object->effect = Scene::instantiate(pool->resource->peek<Template>()->root(), rootParticles);
    object->collectParts();
    return object;
}

void ParticleManager::unpoolResource(const ResourcePtr& res) {
    // Holds the pool until the end of the method. `res` may be a reference to this pool's own
    // member, which would otherwise vanish when the pool is erased.
    const ParticlePoolPtr pool = findPool(res.get());
    if (!pool) return;
    Log::Info("Clearing particle effect " + res->name + " with active count " + std::to_string(pool->activeAutoCount) +
              " and " + std::to_string(pool->activeManualCount));
    // Must come before the free copies are destroyed: the active automatic ones return to
    // pool->objects and go with the rest. Manual ones stay with their owners, and release()
    // destroys them later.
    clearResourceEffects(res);
    for (const ParticleObjectPtr& object : pool->objects)
        if (object->effect) object->effect->destroy();
    pool->objects.clear();
    // Must be gone before the resource is unloaded, so that an unload callback finds no pool and
    // doesn't start all this again.
    std::erase(resPool, pool);
    if (!pool->lastChanceLoaded) return;
    Log::Info("Unloading last chance particle effect " + res->name);
    ResourceManager::instance()->unloadResource(res);
}

void ParticleManager::unpoolAll() {
    missing.clear(); // they may have been downloaded by now
    // Goes through a copy of the list, because each call erases from resPool.
    for (const ParticlePoolPtr& pool : std::vector(resPool)) unpoolResource(pool->resource);
}

// ---- starting

ParticlePoolPtr ParticleManager::loadLate(const std::string& effectName) {
    if (missing.contains(effectName)) return nullptr;
    Log::InfoFormat("Last chance loading of effect {0} - should be preloaded!", effectName);
    const ResourcePtr resource = ResourceManager::instance()->loadResource(effectName);
    if (!resource) {
        Log::ErrorFormat("Failed to load effect {0}", effectName);
        missing.insert(effectName);
        return nullptr;
    }
    poolResource(resource);
    const ParticlePoolPtr pool = findPool(resource.get());
    // Tells unpoolResource() that it has to unload the resource as well.
    pool->lastChanceLoaded = true;
    return pool;
}

ParticlePoolPtr ParticleManager::readyPool(const std::string& effectName) {
    ParticlePoolPtr pool = findPool(ResourceManager::instance()->getResource(effectName).get());
    if (!pool) pool = loadLate(effectName);
    // Settles all cases but one: no pool or a failed one gives null, an initialized one is
    // returned. Only a pool that hasn't been filled yet goes on.
    if (!pool || pool->failed || pool->initialized) return pool && !pool->failed ? pool : nullptr;
    if (!pool->resource->checkIfLoaded()) {
        // Null for this time only; the same call can succeed once loading is done.
        Log::Info("Particle " + effectName + " has not finished async loading yet");
        return nullptr;
    }
    _initializePool(pool);
    return pool->failed ? nullptr : pool;
}

ParticleObjectPtr ParticleManager::take(const ParticlePoolPtr& pool) {
    ParticleObjectPtr object;
    while (!object && !pool->objects.empty()) {
        object = pool->objects.back();
        pool->objects.pop_back();
        // Dead copies are dropped here for good, and the loop tries the next one.
        if (!object->effect) object = nullptr; // it went with the scene
    }
    if (!object) return _createObjectForPool(pool);
    // Only for used copies; a new one is still as its template has it.
    object->restoreParts();
    return object;
}

// A new effect of its own, not below anything.
ParticleObjectPtr ParticleManager::addEffect(const std::string& effectName, SceneObject* parent, const Vector3& pos,
                                             const Quaternion& rot, const Vector2& shearOffset, Flags createFlags) {
    const ParticlePoolPtr pool = readyPool(effectName);
    if (!pool) return nullptr;
    const ParticleObjectPtr object = take(pool);
    object->isFree = false;
    object->localModelTransform = object->localBoneTransform = nullptr;
    object->createFlags = createFlags;
    object->shearOffset = shearOffset;
    object->effect->setActive(true);
    // Switching on the root doesn't reach parts that were switched off one by one during the last
    // use.
    if (pool->needsRecursiveActivate) Util::setActiveRecursive(object->effect);
    place(*object, parent, sheared(pos, shearOffset), rot);
    for (const auto& emitter : object->emitters) {
        emitter.system->setTime(0);
        emitter.system->stop();
        emitter.system->play();
    }
    if (has(createFlags, Flags::ManualLifetime)) {
        // Such a copy isn't put into autoCleanupList, so update() never ends it and the owner has
        // to call destroyEffect().
        object->lifetime = LIFETIME_MANUAL;
        pool->activeManualCount++;
    } else {
        keepFor(object, pool->lifetime);
    }
    return object;
}

void ParticleManager::keepFor(const ParticleObjectPtr& object, float lifetime) {
    object->lifetime = lifetime;
    autoCleanupList.push_back(object);
    object->pool->activeAutoCount++;
}

void ParticleManager::place(ParticleObject& object, SceneObject* parent, const Vector3& pos, const Quaternion& rot) {
    SceneObject* effect = object.effect;
    SceneObject* source = object.destination ? object.destination->source.get() : nullptr;
    // An effect that travels keeps its root at the origin without a parent, and only its source
    // gets the pose. Moving the root would carry along everything else below it.
    effect->setParent(source ? nullptr : parent, Keep::LocalPose);
    effect->setLocalScale(Vector3::one);
    effect->setLocalPose(source ? Vector3::zero : pos, source ? Quaternion() : rot);
    if (source) source->setPose(pos, rot);
}

ParticleObjectPtr ParticleManager::addEffectOnBone(const std::string& effectName, std::string_view boneName,
                                                   SceneObject* transform, const Vector3& pos, const Quaternion& rot,
                                                   const Vector2& shearOffset, Flags createFlags) {
    if (!transform) return nullptr;
    const bool isSkinned = has(createFlags, Flags::LocalSkinTransform), isDetached = has(createFlags, Flags::Detached);
    // For a skinned figure the search begins one level higher, so that it also covers the objects
    // beside `transform`.
    SceneObject* top = isSkinned && transform->parent() ? transform->parent() : transform;
    SceneObject* bone = boneName.empty() ? top : Util::findChildByName(top, boneName);
    if (!bone) {
        tellMissing("bone", boneName, top->name);
        bone = top;
    }
    // The plain case follows its bone just by hanging below it. The others have no parent and are
    // placed by updateLocalTransform().
    if (!isSkinned && !isDetached) return addEffect(effectName, bone, pos, rot, shearOffset, createFlags);

    // Started without pose or shear, because both are relative to the bone and are worked out
    // below.
    const ParticleObjectPtr object = addEffect(effectName, nullptr, {}, {}, {}, createFlags);
    if (!object) return nullptr;
    object->localModelTransform = transform;
    object->localBoneTransform = bone;
    object->localOffset = pos;
    object->localRot = rot;
    object->shearOffset = shearOffset;
    updateLocalTransform(*object);
    if (isDetached) return object;
    // Only skinned effects that aren't detached get here, and update() moves them from now on.
    object->inLocalList = true;
    localList.push_back(object);
    return object;
}

void ParticleManager::updateLocalTransform(ParticleObject& object) {
    const SceneObject *model = object.localModelTransform, *bone = object.localBoneTransform;
    if (!model || !bone) return; // it stays where they were
    Vector3 position = bone->toWorld().point(object.localOffset);
    Quaternion rotation = bone->rotation() * object.localRot;
    if (has(object.createFlags, Flags::LocalSkinTransform)) {
        // The bone's pose counts as relative to the model here. A bone at (0, 1, 0) with no
        // offset, under an unturned and unscaled model at (5, 0, 0), gives (5, 1, 0).
        position = model->toWorld().point(position);
        rotation = model->rotation() * rotation;
    }
    place(object, nullptr, sheared(position, object.shearOffset), rotation);
}

// ---- ending

void ParticleManager::destroyEffect(const ParticleObjectPtr& pooledObject, bool instant) {
    const ParticleObjectPtr object = pooledObject; // its callback may clear the caller's
    if (!object || object->isFree) return;         // owners may keep what has ended long ago
    instant ? release(object) : letRunOut(object);
}

void ParticleManager::letRunOut(const ParticleObjectPtr& object) {
    if (object->lifetime != LIFETIME_MANUAL) return; // it ends by itself
    float longest = 0;
    if (object->effect) {
        for (const auto& emitter : object->emitters) {
            if (!emitter.system) continue;
            // No new particles from here on, while those already in the air may finish.
            emitter.system->emits = false;
            longest = std::max(longest, emitter.system->duration);
        }
    }
    object->pool->activeManualCount--;
    // Moves the copy from manual to automatic, hence the counter above. If its longest system
    // takes 3 seconds, it is released after 5.
    keepFor(object, longest + kRunOutTime);
}

void ParticleManager::release(const ParticleObjectPtr& object) {
    // Taken out before it is called, so it can't be told twice.
    if (const auto callback = std::exchange(object->destroyCallback, nullptr)) callback(*object);
    ParticlePool& pool = *object->pool;
    if (object->lifetime == LIFETIME_MANUAL) {
        pool.activeManualCount--;
    } else if (object->lifetime > 0) {
        // Reached when an automatic effect is ended before its time. _removeAutoCleanupObject()
        // has done both steps already and comes with a lifetime of 0.
        pool.activeAutoCount--;
        std::erase(autoCleanupList, object);
    }
    if (std::exchange(object->inLocalList, false)) std::erase(localList, object);
    object->localModelTransform = object->localBoneTransform = nullptr;
    object->createFlags = Flags::None;
    object->isFree = true;
    if (!object->effect) {
        Log::Warn("Particle object " + pool.resource->name + " has had its effect destroyed");
        return;
    }
    // Also true when the resource has been given a new pool since: a copy goes back only to the
    // pool it came from.
    if (findPool(pool.resource.get()) != object->pool) return object->effect->destroy(); // its pool went before
    object->effect->setActive(false);
    object->effect->setParent(rootParticles, Keep::LocalPose);
    pool.objects.push_back(object);
}

void ParticleManager::_removeAutoCleanupObject(size_t index) {
    // Its own pointer, as the list's entry is erased next.
    const ParticleObjectPtr object = autoCleanupList[index];
    autoCleanupList.erase(autoCleanupList.begin() + std::ptrdiff_t(index));
    object->pool->activeAutoCount--;
    // Neither manual nor above 0, so release() leaves counters and list alone. It also clears what
    // update() counted below zero, which could otherwise equal LIFETIME_MANUAL.
    object->lifetime = 0;
    destroyEffect(object, true);
}

// Callbacks may end others meanwhile.
template<class Test>
void ParticleManager::releaseWhere(const Test& test) {
    // After a removal the next entry has slid to the same index, so i only moves on when nothing
    // was removed. The size is read anew each time.
    for (size_t i = 0; i < autoCleanupList.size();) test(*autoCleanupList[i]) ? _removeAutoCleanupObject(i) : void(i++);
}

void ParticleManager::stopEffect(std::string_view name, const SceneObject* t) {
    releaseWhere([&](const ParticleObject& object) {
        // The model is asked too, because effects placed from outside aren't below it in the
        // scene. Those that lost their object are swept out along the way.
        return object.pool->resource->name == name &&
               (!object.effect || _isParentOf(t, object.effect) || _isParentOf(t, object.localModelTransform));
    });
}

void ParticleManager::clearChildEffects(const SceneObject* parent) {
    releaseWhere([&](const ParticleObject& object) {
        return !object.effect || _isParentOf(parent, object.effect) || _isParentOf(parent, object.localModelTransform);
    });
}

void ParticleManager::clearResourceEffects(const ResourcePtr& resource) {
    releaseWhere([&](const ParticleObject& object) { return object.pool->resource == resource; });
}

void ParticleManager::clearAllEffects() {
    while (!autoCleanupList.empty()) _removeAutoCleanupObject(autoCleanupList.size() - 1);
}

// ---- each frame

void ParticleManager::update(float timeDelta) {
    releaseWhere([timeDelta](ParticleObject& object) {
        // Its time doesn't run, so it stays until one of the clearing methods or its owner ends
        // it.
        if (has(object.createFlags, Flags::PlayForever)) return false;
        object.lifetime -= timeDelta;
        return object.lifetime <= 0 || !object.effect;
    });
    // Comes after the releases, so that nothing which has just ended is moved once more.
    for (const ParticleObjectPtr& object : localList)
        if (object->effect) updateLocalTransform(*object);
}

int ParticleManager::getActiveCountForResource(const ResourcePtr& res) const {
    const ParticlePoolPtr pool = findPool(res.get());
    return pool ? pool->activeManualCount + pool->activeAutoCount : 0;
}

int ParticleManager::getTotalCountForResource(const ResourcePtr& res) const {
    const ParticlePoolPtr pool = findPool(res.get());
    return pool ? getActiveCountForResource(res) + int(pool->objects.size()) : 0;
}

void ParticleManager::pause() const {
    forEachSystem(rootParticles, [](ParticleSystem& system) { system.pause(); });
}

void ParticleManager::play() const {
    forEachSystem(rootParticles, [](ParticleSystem& system) { system.play(); });
}

void ParticleManager::adjustEmissionRate(SceneObject* effect, bool enable, float rate) {
    // For a pooled copy both values last until its next use, when restoreParts() sets them back.
    forEachSystem(effect, [=](ParticleSystem& system) { system.emits = enable, system.rate = rate; });
}

} // namespace ZOL
