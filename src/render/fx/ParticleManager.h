// Starts the game's effects by name. Copies of their templates are kept and used again; each goes back by itself when
// its time is over, unless its owner has taken that on:
//     ParticleManager::instance()->addEffect("BattleArmy/FX/hit", nullptr, place, {}, ParticleCreateFlags::None);
// Effects that nobody has pooled before are loaded when they are first wanted, with a line in the log. A missing one is
// told once and gives null.
#pragma once

#include "client/VexoSingleton.h"
#include "render/fx/ParticleObject.h"

#include <set>
#include <string>

namespace ZOL {

class ParticleManager : public ClientCore::VexoSingleton<ParticleManager> {
public:
    using Flags = ParticleCreateFlags;
    static constexpr float LIFETIME_MANUAL = -1;

    void init();   // makes the object below which free copies wait
    void deinit(); // drops all pools, and that object

    void poolResource(const ResourcePtr& res);
    void unpoolResource(const ResourcePtr& res);
    void unpoolAll();

    // Below the parent, or in the world. An effect that travels starts there and belongs to nobody.
    ParticleObjectPtr addEffect(const std::string& effectName, engine::SceneObject* parent, const engine::Vector3& pos,
                                const engine::Quaternion& rot, const engine::Vector2& shearOffset, Flags createFlags);
    ParticleObjectPtr addEffect(const std::string& effectName, engine::SceneObject* parent, const engine::Vector3& pos,
                                const engine::Quaternion& rot, Flags createFlags) {
        return addEffect(effectName, parent, pos, rot, {}, createFlags);
    }
    // On the bone below `transform`, or on that object itself where it has no such bone.
    ParticleObjectPtr addEffectOnBone(const std::string& effectName, std::string_view boneName,
                                      engine::SceneObject* transform, const engine::Vector3& pos,
                                      const engine::Quaternion& rot, const engine::Vector2& shearOffset,
                                      Flags createFlags);
    ParticleObjectPtr addEffectOnBone(const std::string& effectName, std::string_view boneName,
                                      engine::SceneObject* transform, const engine::Vector3& pos,
                                      const engine::Quaternion& rot, Flags createFlags) {
        return addEffectOnBone(effectName, boneName, transform, pos, rot, {}, createFlags);
    }

    // Detached ones stay on their bone only as long as their owner does this in each frame.
    void updateLocalTransform(ParticleObject& object);

    // At once, or by letting it run out.
    void destroyEffect(const ParticleObjectPtr& pooledObject, bool instant);

    // These leave effects with a manual lifetime to their owners.
    void stopEffect(std::string_view name, const engine::SceneObject* t);
    void clearChildEffects(const engine::SceneObject* parent);
    void clearResourceEffects(const ResourcePtr& resource);
    void clearAllEffects();

    void update(float timeDelta); // every frame

    int getActiveCountForResource(const ResourcePtr& res) const;
    int getTotalCountForResource(const ResourcePtr& res) const; // with the free ones

    void pause() const; // all that are below the manager's own object
    void play() const;
    static void adjustEmissionRate(engine::SceneObject* effect, bool enable, float rate);

    void onDestroyed() override;

private:
    ParticlePoolPtr findPool(const Resource* resource) const;
    ParticlePoolPtr readyPool(const std::string& effectName); // null: no effect, and the log says why
    ParticlePoolPtr loadLate(const std::string& effectName);
    void _initializePool(const ParticlePoolPtr& pool);
    ParticleObjectPtr _createObjectForPool(const ParticlePoolPtr& pool);
    ParticleObjectPtr take(const ParticlePoolPtr& pool);
    void place(ParticleObject& object, engine::SceneObject* parent, const engine::Vector3& pos,
               const engine::Quaternion& rot);
    void letRunOut(const ParticleObjectPtr& object);
    void release(const ParticleObjectPtr& object);
    void keepFor(const ParticleObjectPtr& object, float lifetime);
    void _removeAutoCleanupObject(size_t index);
    template<class Test>
    void releaseWhere(const Test& test);

    engine::Ref<engine::SceneObject> rootParticles;
    std::vector<ParticlePoolPtr> resPool;
    std::vector<ParticleObjectPtr> autoCleanupList; // those that end by themselves
    std::vector<ParticleObjectPtr> localList;       // those that follow a bone from outside
    std::set<std::string> missing;                  // told once
};

} // namespace ZOL
