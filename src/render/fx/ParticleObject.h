// One copy of an effect, as ParticleManager hands it out and takes it back.
#pragma once

#include "content/ResourceManager.h"
#include "defs/UnitEffectDef.h"
#include "platform/engine/drawing/Band.h"
#include "platform/engine/drawing/ParticleSystem.h"

#include <functional>
#include <memory>
#include <vector>

namespace ZOL {

enum class ParticleCreateFlags : unsigned {
    None = 0,
    LocalSkinTransform = 1, // on the bone of a figure that its renderer's object places: see GPUSkinRenderer
    Detached = 2,           // stays where it began
    ManualLifetime = 4,     // until the owner destroys it
    PlayForever = 8         // until somebody stops it
};
constexpr ParticleCreateFlags operator|(ParticleCreateFlags a, ParticleCreateFlags b) {
    return ParticleCreateFlags(unsigned(a) | unsigned(b));
}
constexpr bool has(ParticleCreateFlags flags, ParticleCreateFlags flag) { return unsigned(flags) & unsigned(flag); }

// On the root of effects that travel: between which places. Content names the ends, callers put them where they belong.
class ParticleDestination : public engine::Component {
public:
    engine::Ref<engine::SceneObject> source, target;
    std::vector<engine::Vector3> targetList;            // one after the other, in place of the target
    std::vector<ZOLCore::EffectRef> ricochetHitEffects; // at each of them

    void visitFields(engine::Fields& fields) override;
};

// How long an effect lasts, where its particles alone don't tell.
class SM_destroyThisTimed : public engine::Component {
public:
    float destroyTime = 5; // seconds

    void visitFields(engine::Fields& fields) override;
};

struct ParticlePool;

class ParticleObject {
public:
    std::shared_ptr<ParticlePool> pool;
    engine::Ref<engine::SceneObject> effect;
    float lifetime = 0; // seconds left, or LIFETIME_MANUAL
    ParticleCreateFlags createFlags = ParticleCreateFlags::None;
    engine::Ref<ParticleDestination> destination; // of effects that travel
    // Told once, when the effect has ended.
    std::function<void(ParticleObject&)> destroyCallback;

    // ---- of effects on bones
    engine::Ref<engine::SceneObject> localModelTransform, localBoneTransform;
    engine::Vector3 localOffset;
    engine::Quaternion localRot;
    // The model leans back by so much of its height, and loses so much of it.
    engine::Vector2 shearOffset;

    std::string ToString() const;

private:
    friend class ParticleManager;

    // What users may change until they give it back, and how it was.
    struct Emitter {
        engine::Ref<engine::ParticleSystem> system;
        bool emits;
        float rate;
        engine::ParticleSystem::Range lifetime, startSize;
    };

    void collectParts();
    void restoreParts();

    std::vector<Emitter> emitters;
    std::vector<engine::Ref<engine::TrailRenderer>> trails;
    std::vector<int> layers;
    bool isFree = true, inLocalList = false;
};
using ParticleObjectPtr = std::shared_ptr<ParticleObject>;

// All copies of one effect.
struct ParticlePool {
    ResourcePtr resource;
    std::vector<ParticleObjectPtr> objects; // the free ones
    float lifetime = 1;                     // seconds
    int activeManualCount = 0, activeAutoCount = 0;
    bool initialized = false, failed = false;
    bool needsRecursiveActivate = false; // parts of it are switched off when it has hit
    bool lastChanceLoaded = false;       // nobody else has loaded it

    std::string ToString() const;
};
using ParticlePoolPtr = std::shared_ptr<ParticlePool>;

} // namespace ZOL
