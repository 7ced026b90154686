/*
 * Carries an object from a source to a target and places it each frame by the share of the leg's
 * time that has passed. Enabling or starting only marks the flight as due, and the next frame
 * begins it. Given a list of places, it moves its own source and target objects on from leg to
 * leg; otherwise it makes one trip and switches the objects that stand for flight and hit. Both
 * endings judge by the two shares that fly puts into a Step.
 */
#include "render/fx/ParticleProjectile.h"

#include "client/Util.h"
#include "platform/engine/Clock.h"
#include "platform/engine/Fields.h"
#include "render/fx/ParticleManager.h"

namespace ZOL {

using namespace engine;

void ParticleProjectile::visitFields(Fields& fields) {
    fields("source", source);
    fields("target", target);
    fields("hideAtEnd", hideAtEnd);
    fields("showAtEnd", showAtEnd);
    fields("speed", speed);
    fields("maxLifetime", maxLifetime);
    fields("height", height);
    fields("heightScale", heightScale);
    fields("disableOnImpact", disableOnImpact);
    fields("playEffectOnRicochet", playEffectOnRicochet);
    fields("particleDestination", particleDestination);
}

void ParticleProjectile::setTransformToStart() {
    if (source) object()->setPosition(source->position());
}

void ParticleProjectile::onStarted() {
    if (!particleDestination) particleDestination = object()->getAbove<ParticleDestination>();
    if (!particleDestination) particleDestination = object()->getBelow<ParticleDestination>();
    initDirty = true;
}

void ParticleProjectile::onDisabled() {
    targetPositions.clear();
    currentTargetIdx = 0;
    time = 0;
    _state = State::SINGLE_TARGET;
}

void ParticleProjectile::startFlight() {
    time = 0;
    currentTargetIdx = 0;
    targetPositions.clear();
    // A copy, so that the flight keeps its places if the destination's list changes meanwhile.
    if (particleDestination) targetPositions = particleDestination->targetList;
    _state = targetPositions.empty() ? State::SINGLE_TARGET : State::MULTI_TARGET;
    if (_state == State::MULTI_TARGET && target) target->setPosition(targetPositions.front());
}

void ParticleProjectile::onFrame() {
    if (std::exchange(initDirty, false)) startFlight();
    if (!source || !target) return;
    // After the last leg the list is empty, so the index is past its end and the object rests
    // until a flight starts again.
    if (_state == State::MULTI_TARGET && currentTargetIdx >= targetPositions.size()) return;
    Step step;
    if (fly(step)) _state == State::SINGLE_TARGET ? finishSingle(step) : finishLeg(step);
}

bool ParticleProjectile::fly(Step& step) {
    const Vector3 from = source->position(), way = target->position() - from;
    const float distance = way.length();
    if (distance == 0 || speed <= 0 || maxLifetime <= 0) return false;

    // The lifetime shortens the duration, not the way: 30 units at speed 10 would take 3 seconds,
    // but with a maxLifetime of 2 they are flown at 15 units a second.
    const float duration = std::min(maxLifetime, distance / speed);
    // Read before the time moves on. With ends at rest, the frame after the arrival begins at 1,
    // so arrives() holds just once.
    step.from = clamp01(time / duration);
    time += Clock::frameTime();
    step.to = clamp01(time / duration);

    const float rise = heightScale.count() > 0 ? heightScale.at(distance) : 1;
    const auto placeAt = [&](float share) {
        Vector3 place = from + way * share;
        place.y += rise * height.at(share);
        return place;
    };
    step.place = placeAt(step.to);
    // Without progress both places coincide and give no direction.
    if (step.from < step.to) object()->setRotation(Quaternion::look((step.place - placeAt(step.from)).normalized()));
    object()->setPosition(step.place);
    return true;
}

void ParticleProjectile::showEnds(bool hasHit) {
    if (hideAtEnd) hideAtEnd->setActive(!hasHit);
    if (showAtEnd) showAtEnd->setActive(hasHit);
}

void ParticleProjectile::finishSingle(const Step& step) {
    if (step.starts()) showEnds(false);
    if (step.to >= 1 && disableOnImpact) object()->setActive(false);
    if (step.arrives()) showEnds(true);
}

void ParticleProjectile::finishLeg(const Step& step) {
    if (!step.arrives()) return;
    const size_t reached = currentTargetIdx++;
    if (playEffectOnRicochet && particleDestination && reached < particleDestination->ricochetHitEffects.size()) {
        if (const auto& hit = particleDestination->ricochetHitEffects[reached])
            ParticleManager::instance()->addEffect(std::string(hit->effectName.view()), nullptr, step.place,
                                                   Quaternion::euler(VexoUtil::ToVector3(hit->rotation)),
                                                   ParticleCreateFlags::None);
    }
    if (currentTargetIdx < targetPositions.size()) {
        time = 0;
        // With places A, B and C the first leg ends at A; now the source moves to A and the target
        // to B.
        source->setPosition(targetPositions[reached]);
        target->setPosition(targetPositions[currentTargetIdx]);
        return;
    }
    targetPositions.clear();
    if (disableOnImpact) object()->setActive(false);
}

} // namespace ZOL
