#include "battle/view/VisUnit2D.h"

#include "battle/sim/BattleRandom.h"
#include "battle/sim/BattleUnit.h"
#include "client/Util.h"
#include "core/Log.h"
#include "defs/BattleTiming.h"
#include "platform/engine/Clock.h"

namespace ZOL {

using namespace engine;

const std::string* UnitClassExt::genVisRandomModel(const UnitClass& c, ZOLBattle::BattleRandom& visRandom) {
    return c.models.empty() ? nullptr : &c.models[std::size_t(visRandom.nextInt(int(c.models.size())))];
}

const std::string* UnitClassExt::firstVisModel(const UnitClass& c) {
    return c.models.empty() ? nullptr : &c.models.front();
}

std::unique_ptr<Model> loadVisModel(const std::string& name) {
    auto model = std::make_unique<Model>();
    if (!model->create(name)) return nullptr;
    model->setVisible(true);
    return model;
}

// ---- coming and going

void VisUnit2D::create(const std::shared_ptr<const UnitClass>& c, std::uint32_t unitFlags, std::int64_t curFrame,
                       ZOLBattle::BattleRandom& visRandom) {
    using Unit = ZOLBattle::BattleUnit;
    const std::string* name = UnitClassExt::genVisRandomModel(*c, visRandom);
    if (!name) return;
    load(*name);
    if (!_model) return;
    _class = c;
    if (!c->persistentSound.empty()) {
        _persistentSound =
            GameAudioManager::instance()->playSoundEvent(c->persistentSound.str(), _model->getTransform(), 1);
    }
    if (Unit::isOrigAttacker(unitFlags)) _team = Team::Attacker;
    if (Unit::isOrigOpponent(unitFlags)) _team = Team::Opponent;
    if (_team != Team::None) wearTeamMaterial(*name);
    findTurret(*c);
    const bool hasShield = !c->shieldMeshNode.empty() && !c->shieldBone.empty();
    if (hasShield) {
        _shieldAttach = VisAttach::CreateNew(_model->getRenderer(), _model->getTransform(), _model->getModel(),
                                             c->shieldMeshNode, c->shieldBone);
    }
    setWrapModes(c->animSets);
    if (hasShield) setWrapModes(c->animSetsNoShield);
    _curAnimSets = &c->animSets;
    _lastUpdateFrame = lastActiveFrame = curFrame;
}

void VisUnit2D::load(const std::string& name) {
    _model = loadVisModel(name);
    if (_model) _model->setRenderQueue(kRenderQueue_Units);
}

void VisUnit2D::destroy() {
    if (_persistentSound) _persistentSound->stop();
    _persistentSound = nullptr;
    _shieldAttach = nullptr;
    if (_model) _model->destroy();
    _model = nullptr;
    _nonFadeShader = nullptr;
    if (ResourceManager* resources = ResourceManager::instance()) resources->unloadResource(_teamMaterial);
    _teamMaterial = nullptr;
}

std::string VisUnit2D::ToString() const { return _model ? _model->ToString() : "null model"; }

// ---- the side's colour

std::string VisUnit2D::getTeamMaterialName(std::string_view modelName, std::string_view materialName,
                                           std::string_view suffix, std::string_view stripSuffix) {
    constexpr std::string_view kInstance = " (Instance)";
    if (materialName.ends_with(kInstance)) materialName.remove_suffix(kInstance.size());
    if (materialName.ends_with(suffix)) return {};
    if (materialName.ends_with(stripSuffix)) materialName.remove_suffix(stripSuffix.size());
    std::string path(modelName.substr(0, modelName.rfind('/')));
    return path.append("/Materials/").append(materialName).append(suffix);
}

void VisUnit2D::wearTeamMaterial(std::string_view modelName) {
    GPUSkinRenderer* skin = _model->getRenderer();
    auto* drawn = skin ? skin->object()->get<MeshRenderer>() : nullptr;
    if (!drawn || !drawn->material()) return;
    const bool isRed = _team == Team::Opponent;
    const std::string name =
        getTeamMaterialName(modelName, drawn->material()->name, isRed ? "_Red" : "_Blue", isRed ? "_Blue" : "_Red");
    if (name.empty()) return;
    ResourceManager& resources = *ResourceManager::instance();
    _teamMaterial = resources.loadResource(name, ResourceLoadFlags::AllowMissing);
    if (const MaterialPtr material = _teamMaterial ? _teamMaterial->peek<Material>() : nullptr) {
        drawn->setMaterial(material);
        _model->setRenderQueue(kRenderQueue_Units);
    } else {
        resources.unloadResource(_teamMaterial);
        _teamMaterial = nullptr;
    }
}

Material* VisUnit2D::material() const {
    const GPUSkinRenderer* skin = _model ? _model->getRenderer() : nullptr;
    return skin ? skin->mat() : nullptr;
}

void VisUnit2D::setColorTint(const Color& c) {
    if (_model) _model->setColorTint(c, false, false);
}

// ---- place

void VisUnit2D::findTurret(const UnitClass& c) {
    if (c.turretBone.empty()) return;
    _turretBone = ClientCore::Util::findChildByName(_model->getModel(), c.turretBone);
    if (!_turretBone)
        Log::Warn("Failed to find turret bone " + c.turretBone.str() + " for model " + _model->ToString());
    _turretRot = Quaternion::euler(VexoUtil::ToVector3(c.turretRot));
}

void VisUnit2D::setInitTransform(const Vector3& pos, const Quaternion& rot, const Vector3& scale, int shearMapSize) {
    if (!_model) return;
    _model->setScale(scale);
    _model->setRotation(rot);
    updateTransform(nullptr, pos, rot, shearMapSize, nullptr, false, true);
}

void VisUnit2D::updateTransform(const ZOLBattle::BattleState* bstate, const Vector3& pos, const Quaternion& rot,
                                int shearMapSize, const UnitClass* uc, bool attacking, bool instant) {
    constexpr float kTurnRate = 0.2f;
    if (!_model) return;
    _model->setLocalPosition(pos);
    if (GPUSkinRenderer* skin = _model->getRenderer())
        skin->projShearFactor = shearMapSize < 1 ? 0 : 1 - clamp01(pos.z / float(shearMapSize));

    _targetRot = rot;
    const float rate = !uc ? kTurnRate : attacking ? uc->visAttackFacingSlerpRate : uc->visFacingSlerpRate;
    _curRot = instant ? rot : slerp(_curRot, rot, Clock::shareNow(rate));
    if (_turretBone) {
        const Quaternion& body = _model->getTransform()->localRotation();
        _turretBone->setLocalRotation(_turretRot.inverse() * _curRot * _turretRot * body.inverse());
    } else {
        _model->setRotation(_curRot);
    }
    _updateShieldAttach(bstate);
}

void VisUnit2D::_updateShieldAttach(const ZOLBattle::BattleState* bstate) {
    if (_shieldAttach) _shieldAttach->update(bstate);
}

// ---- time

void VisUnit2D::updateDelta(float dt, bool finished) {
    if (finished) _finishedTime += dt;
    if (_model) _model->update(has(kFlag_PendingDeploy) ? 0 : dt);
}

void VisUnit2D::updateFrame(std::int64_t frame) {
    const auto passed = float(frame - _lastUpdateFrame) * BattleTiming::kFrameSeconds;
    if (_model) _model->update(has(kFlag_PendingDeploy) ? 0 : std::max(0.0f, passed));
    _lastUpdateFrame = frame;
}

} // namespace ZOL
