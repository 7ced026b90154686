// What is seen of the battle's effects: one VisParticle for each element of the simulation's particle state, and the
// set that keeps them in step with it.
#pragma once

#include "battle/sim/ParticleState.h"
#include "render/fx/ParticleManager.h"
#include "render/model/Model.h"

#include <functional>
#include <map>
#include <memory>

namespace ZOLBattle {
class BattleState;
}

namespace ZOL {

class VisParticle {
public:
    VisParticle() = default;
    VisParticle(const VisParticle&) = delete;
    VisParticle& operator=(const VisParticle&) = delete;

    // For an element, on its unit's model if it has one.
    void create(const ZOLBattle::BattleState& bstate, const ZOLBattle::ParticleElem& e, Model* owner);
    // From a definition alone. Its sound is played each time, also when there is nothing to see. Whether there is.
    bool _createParticles(const UnitEffectDef& def, Model* owner, int elemFlags);
    void destroy(bool instant); // or by letting its particles die out

    void update(ZOLBattle::ParticleElem& e); // emits if the element does, and follows it
    void follow(ZOLBattle::ParticleElem& e);
    void update(const engine::Vector3& pos, const engine::Quaternion& rot); // follows a projectile

    void _enableEmitter(bool enable);
    void setLayer(int layer);
    const ParticleObjectPtr& _getParticleObj() const { return _particleObj; }

    unsigned _lastUpdateID = 0; // of the set's last update that saw the element

private:
    void aimAtTargets(const ZOLBattle::BattleState& bstate, const ZOLBattle::ParticleElem& e);
    void place(const ZOLBattle::ParticleElem& e);
    engine::Vector3 sheared(const engine::Vector3& pos) const;
    bool hasTargetList() const { return _particleObj->destination && !_particleObj->destination->targetList.empty(); }

    engine::Ref<GPUSkinRenderer> _parentSkin; // whose bone it sits on
    engine::Ref<engine::SceneObject> _ownerModelTransform, _particleTransform;
    std::vector<engine::Ref<engine::ParticleSystem>> _particleSystems;
    ParticleObjectPtr _particleObj;
    enum class Emitting { Unknown, Off, On } _emitting = Emitting::Unknown;
};

class VisParticleSet {
public:
    using LookupUnitModelDelegate = std::function<Model*(int unitID)>;

    explicit VisParticleSet(LookupUnitModelDelegate lookup) : _lookupUnitModel(std::move(lookup)) {}
    ~VisParticleSet() { destroy(); }

    void updateEffects(ZOLBattle::ParticleState& pstate, const ZOLBattle::BattleState& bstate);
    void destroy();

private:
    LookupUnitModelDelegate _lookupUnitModel;
    std::map<int, std::unique_ptr<VisParticle>> _visParticles; // by element
    unsigned _nextEffectUpdateID = 0;
};

} // namespace ZOL
