/*
 * Remembers how a fresh copy of an effect looks and puts that back before it is used again.
 * collectParts() has to run once, right after the copy is made, since whatever it finds then
 * counts as the original state.
 */
#include "render/fx/ParticleObject.h"

#include "client/RenderTextureUtil.h"
#include "core/NumberText.h"
#include "platform/engine/Fields.h"

namespace ZOL {

using namespace engine;

void ParticleDestination::visitFields(Fields& fields) {
    fields("source", source);
    fields("target", target);
}

void SM_destroyThisTimed::visitFields(Fields& fields) { fields("destroyTime", destroyTime); }

void ParticleObject::collectParts() {
    // ParticleManager's place() depends on this to tell effects that travel from the others.
    destination = effect->get<ParticleDestination>();
    for (ParticleSystem* system : effect->getAllBelow<ParticleSystem>(Inactive::Include))
        emitters.push_back({system, system->emits, system->rate, system->lifetime, system->startSize});
    for (TrailRenderer* trail : effect->getAllBelow<TrailRenderer>(Inactive::Include)) trails.emplace_back(trail);
    // The two calls together leave the layers as they were. The first is there for the list it
    // fills, which restoreParts() needs.
    RenderTextureUtil::updateLayer(*effect, kLayerDefault, &layers);
    RenderTextureUtil::restoreLayer(*effect, layers);
}

// As content has them: its last user may have faded it out, or shown it in a screen.
void ParticleObject::restoreParts() {
    for (const Emitter& emitter : emitters) {
        // Users may have destroyed single systems of the copy.
        if (!emitter.system) continue;
        emitter.system->emits = emitter.emits;
        emitter.system->rate = emitter.rate;
        emitter.system->lifetime = emitter.lifetime;
        emitter.system->startSize = emitter.startSize;
    }
    for (const engine::Ref<TrailRenderer>& trail : trails) trail->clear();
    // Otherwise the next flight would inherit the stops and hits of the last one.
    if (destination) destination->targetList.clear(), destination->ricochetHitEffects.clear();
    RenderTextureUtil::restoreLayer(*effect, layers);
}

std::string ParticleObject::ToString() const {
    return (pool && pool->resource ? pool->resource->name : "null") + " object";
}

std::string ParticlePool::ToString() const {
    return NumberText::fillWith("{0} pool with {1} objects ({2} manual, {3} auto)",
                                resource ? resource->name : std::string("null"), int(objects.size()), activeManualCount,
                                activeAutoCount);
}

} // namespace ZOL
