// The weapon as the player sees and hears it: its models and his hands, their clips, flashes at the muzzle.
#include "core/Log.h"
#include "render/GameAudioManager.h"
#include "render/SUtil.h"
#include "render/fx/ParticleManager.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/player/WeaponEquip.h"

#include <cmath>

namespace ZOL {

using namespace engine;

// ---- coming and going

void WeaponEquip::createModels() {
    const ShooterDefs& defs = *shooterManager.defs;
    handAnimGroup = defs.getWeaponAnimGroup(def().handAnimId.view());
    weaponAnimGroup = defs.getWeaponAnimGroup(def().weaponAnimId.view());
    if (handAnimGroup) handAnims = &handAnimGroup->anims;
    if (weaponAnimGroup) weaponAnims = &weaponAnimGroup->anims;
    const auto collect = [&defs](const Pool& ids, AnimSoundsInfo& sounds) {
        for (const std::string& id : ids)
            if (const auto* group = defs.weaponAnimSounds.find(id)) sounds.groups.push_back(group);
    };
    collect(def().weaponAnimSoundIDs, _weaponSoundsInfo);
    collect(def().handAnimSoundIDs, _handSoundsInfo);

    _loadResourceArray(def().impactEffects, true);
    _loadResourceArray(def().decals, false);
    _loadResourceArray(def().ricochetDecals, false);
    _loadResourceArray(def().muzzleFlashScope, true);
    _loadResourceArray(def().muzzleFlashHip, true);
    _loadResourceArray(def().muzzleFlashBulletCam, true);

    const ArrayRef& textures = weaponData->def->diffuseOverride;
    for (const std::string& name : def().weaponModels) {
        const auto model = std::make_shared<ShooterModel>(shooterManager.kitpartRenderers);
        if (!model->create(name, std::nullopt, nullptr, ShooterManager::kViewModelLayer))
            ShooterManager::fail("Bad weapon resource: " + name);
        if (textures)
            if (const Value texture = textures->get(std::int32_t(models.size())); !texture.isNull())
                model->setDiffuseOverride(texture.ToString());
        model->enableManualDraw(false);
        model->setVisible(false);
        models.push_back(model);
    }
    if (models.empty()) return;
    initSight();
    initMuzzle();
}

void WeaponEquip::Destroy() {
    if (std::exchange(_destroyed, true)) return;
    if (ResourceManager* resources = ResourceManager::instance())
        for (const ResourcePtr& effect : _effects) resources->unloadResource(effect);
    if (scopeModel) scopeModel->destroy();
    for (const ShooterModelPtr& model : models) model->destroy();
    models.clear();
}

void WeaponEquip::_loadResourceArray(const Pool& names, bool poolParticles) {
    ResourceManager* resources = ResourceManager::instance();
    if (!resources) return;
    for (const std::string& name : names) {
        const ResourcePtr effect = resources->loadResource(name);
        if (!effect) continue;
        _effects.push_back(effect);
        if (ParticleManager* particles = ParticleManager::instance(); particles && poolParticles)
            particles->poolResource(effect);
    }
}

// ---- clips

// One of the pool; weapon and hands take the same one.
void WeaponEquip::_playAnim(std::string_view pool, bool instant, SFix targetDuration, bool poolValidate) {
    if (zoomAnimLock) return;
    const Pool* weapon = weaponAnims ? weaponAnims->find(pool) : nullptr;
    const Pool* hands = handAnims ? handAnims->find(pool) : nullptr;
    const std::size_t count = std::max(weapon ? weapon->size() : 0, hands ? hands->size() : 0);
    if (count == 0) return;
    const auto drawn = std::min(std::size_t(shooterManager.chance.real() * float(count)), count - 1);

    const auto play = [&](const Pool* names, const Models& on, AnimSoundsInfo& sounds) {
        if (!names || names->empty()) return;
        const std::string& name = (*names)[std::min(drawn, names->size() - 1)];
        for (const ShooterModelPtr& model : on) {
            if (targetDuration != kOwnLength) model->setAnimDuration(name, float(targetDuration));
            if (!instant)
                model->playAnimCrossFade(name, pool);
            else if (!poolValidate || model->getCurPoolName() != pool)
                model->playAnim(name, pool, true);
        }
        sounds.updateAnim(pool, name, targetDuration);
    };
    play(weapon, models, _weaponSoundsInfo);
    play(hands, handModels, _handSoundsInfo);
}

void WeaponEquip::AnimSoundsInfo::updateAnim(std::string_view pool, std::string_view anim, SFix duration) {
    if (pool == animPool && anim == animName) return;
    animPool = pool;
    animName = anim;
    animDuration = duration;
    animTimer = {};
}

// The moments are those of a clip of another length.
void WeaponEquip::AnimSoundsInfo::update(SFix dt) {
    if (groups.empty() || animPool.empty() || animDuration <= SFix::Zero) return;
    const auto inClip = [this] { return std::fmod(float(animTimer), float(animDuration)); };
    const float before = inClip();
    animTimer += dt;
    const float now = inClip();
    for (const auto* group : groups) {
        for (const ShooterWeaponAnimSound& sound : *group) {
            if (sound.targetAnimPool != animPool || sound.targetAnimDuration == SFix::Zero) continue;
            if (!sound.targetAnimName.isNull() && sound.targetAnimName != animName) continue;
            const float at = float(sound.time * (animDuration / sound.targetAnimDuration));
            if (before < at && at <= now && GameAudioManager::instance())
                GameAudioManager::instance()->playSoundEvent(sound.sound.str());
        }
    }
}

// ---- each drawn frame. Who holds the hands moves them on.

void WeaponEquip::visUpdate(SFix dt, const Vector3& position, const Quaternion& rotation) {
    for (const ShooterModelPtr& model : models) {
        model->getModel()->setPose(position, rotation);
        model->update(zoomAnimLock ? SFix::Zero : dt);
    }
    for (const ShooterModelPtr& model : handModels) model->getModel()->setPose(position, rotation);
    if (_muzzleLightTimer <= SFix::Zero) return;
    _muzzleLightTimer -= dt;
    if (_muzzleLightTimer <= SFix::Zero && _muzzleLight) _muzzleLight->setEnabled(false);
}

// ---- the muzzle

void WeaponEquip::initMuzzle() {
    const ShooterModel& model = *models.front();
    _muzzleJoint = model.findTransform(shooterManager.defs->muzzleLocator.view());
    if (!_muzzleJoint) Log::Error(model.resourceName + " is missing a muzzle locator!");
    if (const SceneObject* lamp = model.findTransform(shooterManager.defs->muzzleLight.view()))
        _muzzleLight = lamp->get<Light>();
    if (!_muzzleLight) return Log::Error(model.resourceName + " is missing a muzzle light!");
    _muzzleLight->setEnabled(false);
    _muzzleLight->mask = LayerMask::of(ShooterManager::kViewModelLayer);
}

void WeaponEquip::_addMuzzleFlashes(const Pool& effects) const {
    ParticleManager* particles = ParticleManager::instance();
    if (!_muzzleJoint || !particles) return;
    for (const std::string& name : effects)
        if (const auto flash = particles->addEffectOnBone(name, {}, _muzzleJoint, {}, {}, ParticleCreateFlags::None))
            SUtil::setLayerRecursive(flash->effect, _muzzleJoint->layer, false);
}

void WeaponEquip::_playMuzzleLight() {
    if (!_muzzleLight || def().muzzleLightTime <= 0) return;
    _muzzleLight->setEnabled(true);
    _muzzleLightTimer = SFix(def().muzzleLightTime);
}

Vector3 WeaponEquip::getMuzzleWorldPos() const { return _muzzleJoint ? _muzzleJoint->position() : Vector3(); }
Quaternion WeaponEquip::getMuzzleRotOffset() const { return _muzzleJoint ? _muzzleJoint->rotation() : Quaternion(); }

} // namespace ZOL
