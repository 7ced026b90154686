#include "shooter/mission/WinCamera.h"

#include "client/Shell.h"
#include "core/Log.h"
#include "platform/engine/Clock.h"
#include "platform/engine/drawing/Camera.h"
#include "render/GameAudioManager.h"
#include "render/SUtil.h"
#include "render/camera/GameCamera.h"
#include "shooter/mission/BulletData.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/paths/QrvoSimulator.h"
#include "shooter/player/Bullet.h"
#include "shooter/player/BulletTrail.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/player/WeaponEquip.h"
#include "shooter/targets/Target.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/InputHandler.h"

#include <algorithm>

namespace ZOL {

using engine::Quaternion;
using engine::Vector3;

namespace {

constexpr const char* kModel = "Shooter/KillCam/Camera";
constexpr float kSlowest = 1;       // m/s: it always arrives
constexpr float kApartSpeed = 1.5f; // times that of the flight, when the bullet leaves the camera behind
constexpr float kFocusShare = 0.1f; // of the way to those who fall, in each frame
constexpr const char* kImpactSound = "kSHFinalImpact";

} // namespace

WinCamera::WinCamera(ShooterManager& manager)
    : manager(manager), _killCamObj(std::make_shared<ShooterModel>(manager.kitpartRenderers)) {
    if (!_killCamObj->create(kModel, std::nullopt, nullptr, -1)) {
        _killCamObj = nullptr;
        Shell::onFatalError({.message = "Error creating kill camera!"});
        return;
    }
    if (auto* camera = _killCamObj->getComponent<engine::Camera>()) camera->setEnabled(false);
}

WinCamera::~WinCamera() = default;

void WinCamera::destroy() {
    for (const auto& bullet : _finalBullets)
        if (bullet) bullet->Destroy();
    _finalBullets.clear();
    _finalBulletFollow = nullptr;
    if (_killCamObj) _killCamObj->destroy();
    _killCamObj = nullptr;
}

// ---- the beginning

// The first ray that has hit somebody, and where.
const WinCamera::Path* WinCamera::findFollowed(std::size_t& killIndex) const {
    for (std::size_t i = 0; i < manager._deferredBullets.size(); i++) {
        const Path& path = manager._bulletHitData[i];
        for (killIndex = 1; killIndex < path.size(); killIndex++)
            if (path[killIndex].hitResult) return &path;
    }
    return nullptr;
}

bool WinCamera::_enterWinStateWithBulletCam() {
    std::size_t killIndex = 0;
    const Path* const followed = findFollowed(killIndex);
    const auto isDefined = [&](const ShooterManager::DeferredBullet& ray) {
        const BulletDef* def = manager.defs->bullets[ray.weapon->statsDef()->bulletID.view()].get();
        return def && def->speed > 0;
    };
    if (!_killCamObj || !followed || !std::ranges::all_of(manager._deferredBullets, isDefined)) return false;

    _activeKillCam = manager.defs->defaultKillCam;
    manager.addEvent(ShootEventType::MissionWon);
    manager.endTime = manager.totalTime;
    manager._curState = ShooterManager::State::FinishingWinBulletCam;
    manager.missionWon = true;
    InputHandler::instance()->locked = true;
    manager._onBeginFinish(true);
    TutorialManager::instance()->destroyActiveTutorial(true);

    replay();
    _finalBulletFollow = _finalBullets[static_cast<std::size_t>(followed - manager._bulletHitData.data())];
    chooseCamera((*followed)[killIndex]);
    if (_activeKillCam.outroAction == KillCamParams::OutroAction::TrackRagdolls) findFocusModels();
    manager._viewCamera->setEnabled(false);
    measure(*followed, killIndex);
    showPlayer(followed->front().ray.origin, Quaternion::look(followed->front().ray.direction));
    manager.forceTimeScale(SFix::One);
    engine::Clock::setTimeScale(0);
    return true;
}

void WinCamera::replay() {
    for (std::size_t i = 0; i < manager._deferredBullets.size(); i++) {
        const ShooterManager::DeferredBullet& ray = manager._deferredBullets[i];
        const auto def = manager.defs->bullets[ray.weapon->statsDef()->bulletID.view()];
        const auto bullet = std::make_shared<Bullet>(manager, ray.bullet, def);
        bullet->MakeScripted(manager._bulletHitData[i]);
        const auto trail = manager._getFreeTrail();
        const TrailDef& trailDef = ray.bullet->IsCritical() ? def->critTrailDef : def->trailDef;
        const bool isDrawn = trail->InitScriptedTrail(trailDef, manager._bulletHitData[i]);
        if (isDrawn) bullet->trail = trail;
        (isDrawn ? manager._activeTrails : manager._freeTrails).push_back(trail);
        _finalBullets.push_back(bullet);
    }
}

void WinCamera::chooseCamera(const BulletHitData& kill) {
    const auto* target = dynamic_cast<const Target*>(kill.hitResult->hitTarget);
    if (!target || !target->targetDef->killCams || target->targetDef->killCams->length() == 0) return;
    const ASArray& names = *target->targetDef->killCams;
    const std::string name = names.get(manager.random.iRange(0, names.length() - 1)).ToString();
    if (const KillCamParams* camera = manager.defs->killCamDict.find(name))
        _activeKillCam = *camera;
    else
        Log::Error("Can't find kill cam " + name + " using default");
}

void WinCamera::findFocusModels() {
    for (const Target* target : manager.targets)
        if (!target->IsDead() && target->WillBeDead() && target->isEnemy() && target->getPrimaryModel())
            _killFocusModels.push_back(target->models.front());
}

void WinCamera::measure(const Path& path, std::size_t killIndex) {
    _finalBulletTotalDistance = 0;
    for (std::size_t i = 1; i <= killIndex; i++)
        _finalBulletTotalDistance += engine::distance(path[i - 1].ray.origin, path[i].ray.origin);
    _killCamFinalFocusPos = path[killIndex].ray.origin;
    // Who stands near leaves less room than the flight is made for.
    _activeKillCam.introDist = std::min(_activeKillCam.introDist, _finalBulletTotalDistance);
    _activeKillCam.preImpactDist =
        std::min(_activeKillCam.preImpactDist, _finalBulletTotalDistance - _activeKillCam.introDist);
}

// The player stands in the world now, his weapon's muzzle where the shot began.
void WinCamera::showPlayer(const Vector3& start, const Quaternion& heading) const {
    const ShooterPlayer& player = *manager.thisPlayer;
    const WeaponEquip& weapon = *player.weapons[static_cast<std::size_t>(player.activeWeaponIndex)];
    for (const auto& model : weapon.getModels()) {
        model->setPosition(Vector3::zero);
        model->setRotation({});
    }
    const Vector3 muzzle = weapon.getMuzzleOffset();
    const Quaternion rotation = heading * weapon.getMuzzleRotOffset().inverse();
    const auto show = [&](ShooterModel& model) {
        model.setVisible(true);
        model.setRenderLayer(engine::kLayerDefault);
        model.setRotation(rotation);
        model.setPosition(start - rotation * muzzle);
    };
    for (const auto& model : player.getModels()) show(*model);
    for (const auto& model : weapon.getModels()) show(*model);
}

// ---- the flight

void WinCamera::play(const Text& clip, bool instantly) {
    if (instantly)
        _killCamObj->playAnim(clip.view(), {}, true);
    else
        _killCamObj->playAnimCrossFade(clip.view(), {});
}

float WinCamera::_finalBulletUpdate(float dt) {
    switch (_bulletCamPhase) {
    case BulletCamPhase::None:
        engine::Clock::setTimeScale(0);
        _bulletCamPhase = BulletCamPhase::Intro;
        play(_activeKillCam.introAnim, true);
        _killCamTimer = 0;
        return dt;
    case BulletCamPhase::Intro: return intro(dt);
    case BulletCamPhase::Middle: return middle(dt);
    case BulletCamPhase::PreImpact:
        return _activeKillCam.preImpactAction == KillCamParams::PreImpactAction::Seperate ? preImpactApart(dt)
                                                                                          : preImpact(dt);
    case BulletCamPhase::Outro: _finalBulletCurDist = manager.defs->maxBulletRay; return 0;
    }
    return 0;
}

float WinCamera::intro(float dt) {
    const KillCamParams& cam = _activeKillCam;
    const float length =
        std::max(_killCamObj->getPrimaryAnimDuration() - std::max(cam.introMiddleLerpTime, 0.0f) / 2, 0.0f);
    const float before = _killCamTimer;
    _killCamTimer += dt;
    if (_killCamTimer <= length) {
        _finalBulletCurDist = cam.introDist * _killCamTimer / length;
        return 0;
    }
    _finalBulletCurDist = cam.introDist;
    play(cam.middleAnim, false);
    _bulletCamPhase = BulletCamPhase::Middle;
    _killCamTimer = cam.introMiddleLerpTime;
    _killCamSpeed = _killCamLastSpeed = length > 0 ? cam.introDist / length : cam.middleSpeed;
    if (cam.introMiddleLerpTime <= 0) _killCamSpeed = cam.middleSpeed;
    return dt - (length - before);
}

float WinCamera::middle(float dt) {
    const KillCamParams& cam = _activeKillCam;
    float speed;
    if (_killCamTimer > 0) {
        _killCamTimer -= dt;
        speed =
            _killCamLastSpeed * (1 - _killCamTimer / cam.introMiddleLerpTime) * (cam.middleSpeed - _killCamLastSpeed);
    } else {
        speed = _killCamSpeed + cam.middleAccel * dt;
    }
    _killCamSpeed = speed = std::max(std::min(speed, cam.middleMaxSpeed), kSlowest);

    const float before = _finalBulletCurDist;
    _finalBulletCurDist += speed * dt;
    const float blending = std::max(cam.middlePreImpactLerpTime, 0.0f) * speed / 2;
    const float mark = std::max(_finalBulletTotalDistance - cam.preImpactDist - blending, before);
    if (_finalBulletCurDist < mark) return 0;
    _finalBulletCurDist = mark;
    play(cam.preImpactAnim, false);
    _bulletCamPhase = BulletCamPhase::PreImpact;
    _killCamTimer = 0;
    _killCamLastSpeed = mark;
    return dt - (mark - before) / speed;
}

float WinCamera::preImpactApart(float dt) {
    _finalBulletCurDist += _killCamSpeed * dt * kApartSpeed;
    if (_finalBulletCurDist >= _finalBulletTotalDistance) endFlight();
    return 0;
}

float WinCamera::preImpact(float dt) {
    const KillCamParams& cam = _activeKillCam;
    const float length = _killCamObj->getPrimaryAnimDuration();
    const float before = _killCamTimer, start = _killCamLastSpeed;
    _killCamTimer += dt;
    if (length <= 0 || _killCamTimer > length) {
        _finalBulletCurDist = _finalBulletTotalDistance;
        endFlight();
        return length <= 0 ? 0 : dt - (length - before);
    }
    _finalBulletCurDist = start + cam.preImpactDist * _killCamTimer / length;
    if (cam.middlePreImpactLerpTime > 0)
        _finalBulletCurDist += (_finalBulletTotalDistance - cam.preImpactDist - start) *
                               SUtil::expLerp(_killCamTimer / cam.middlePreImpactLerpTime);
    if (_finalBulletCurDist >= _finalBulletTotalDistance) endFlight();
    return 0;
}

void WinCamera::endFlight() {
    _bulletCamPhase = BulletCamPhase::Outro;
    engine::Clock::setTimeScale(1);
    manager._endTimer = SFix(_activeKillCam.outroTime);
    GameAudioManager::instance()->playSoundEvent(kImpactSound);
}

// ---- each frame

void WinCamera::_winCamUpdate(SFix fixDeltaTime) {
    for (float dt = static_cast<float>(fixDeltaTime); dt > 0;) dt = _finalBulletUpdate(dt);
    moveBullets();
    placeCamera(fixDeltaTime);
    if (_bulletCamPhase == BulletCamPhase::Outro) outro(fixDeltaTime);
    manager._updateTrails(fixDeltaTime);
}

// All of them are as far as the one that is followed.
void WinCamera::moveBullets() {
    const SFix time(_finalBulletCurDist / _finalBulletFollow->bulletDef->speed);
    const Quaternion spin = Quaternion::euler(0, 0, _finalBulletCurDist * _activeKillCam.spinSpeed / engine::kRadians);
    for (auto& bullet : _finalBullets) {
        if (!bullet) continue;
        bullet->SetBonusRotation(spin);
        bullet->timeAlive = time;
        if (!manager._updateBullet(*bullet, SFix::Zero)) continue;
        bullet->Destroy();
        bullet = nullptr;
    }
}

bool WinCamera::_canUpdateCamBulletTracking() const {
    if (_bulletCamPhase == BulletCamPhase::Outro) return false;
    return _bulletCamPhase != BulletCamPhase::PreImpact ||
           _activeKillCam.preImpactAction != KillCamParams::PreImpactAction::Seperate;
}

void WinCamera::placeCamera(SFix dt) {
    _killCamObj->update(dt);
    if (_canUpdateCamBulletTracking()) {
        const engine::Ray& ray = _finalBulletFollow->bulletData->ray;
        _killBulletPos = ray.origin;
        _killBulletRot = Quaternion::look(ray.direction);
    }
    if (_killCamDoneModeSwitch) return; // it looks by itself
    GameCamera* const camera = GameCamera::instance();
    const engine::SceneObject& beside = *_killCamObj->getTransform();
    camera->setRotation(_killBulletRot * beside.localRotation());
    camera->setPosition(_killBulletPos + _killBulletRot * beside.localPosition());
    if (const auto* lens = _killCamObj->getComponent<engine::Camera>()) camera->setFieldOfView(lens->fieldOfView);
}

void WinCamera::outro(SFix dt) {
    if (_activeKillCam.outroAction == KillCamParams::OutroAction::TrackRagdolls) {
        const bool isHit = !_killCamDoneModeSwitch; // in this frame
        if (isHit) {
            GameCamera* const camera = GameCamera::instance();
            camera->setCameraMode(GameCamera::CameraMode::LookAt);
            camera->setFocusPosition(_killCamFinalFocusPos);
            _viewDistance = _killCamObj->getTransform()->localPosition().length();
            _killCamDoneModeSwitch = true;
        }
        watchFallen();
        leaveWall(isHit ? pushed() : fallen());
        standClear();
    }
    std::ranges::move(manager.notifyPendingEvents, std::back_inserter(manager.uiEvents));
    manager.notifyPendingEvents.clear();

    manager.rvoSimulator->Update(dt);
    manager._updateFlyers(dt);
    manager._updateTargets(dt);
    manager._updateTargetsVis(SFix::One);
    manager._updateBullets(dt);
    manager._endTimer -= manager.realDeltaTime;
    if (manager._endTimer <= SFix::Zero) manager.finish();
}

// How far it can stand from there when it looks that way. Behind a wall or in a car it would see nothing.
float WinCamera::clearDistance(const Vector3& place, const Quaternion& view) const {
    constexpr float kStep = 0.15f, kRoom = 0.3f; // m
    const Vector3 back = -(view * Vector3::forward);
    const float wanted = _killCamObj->getTransform()->localPosition().length();
    bool isFree = false; // what it looks at lies on the ground
    for (float away = kStep; away < wanted; away += kStep) {
        engine::Ref<engine::Collider> touched[1];
        const bool isBlocked = engine::Physics::touchSphere(place + back * away, kRoom, touched,
                                                            engine::LayerMask::of(engine::kLayerDefault)) > 0;
        if (isBlocked && isFree) return away - kStep;
        isFree |= !isBlocked;
    }
    return wanted;
}

// What stands beside those who fall would fill the picture: then they are seen from another side, at best from where
// the shot came, as nothing stood in its way. That is a cut: one when they are hit and one as they fall must do.
void WinCamera::leaveWall(const Vector3& next) {
    GameCamera* const camera = GameCamera::instance();
    const float wanted = _killCamObj->getTransform()->localPosition().length();
    Quaternion best = camera->getCurRotation();
    if (_cutsLeft == 0) return;
    // A side that hides them now would be left again in the next frame, however free it is where they will lie.
    const auto worthOf = [&, focus = camera->getFocusPosition(), here = fallen()](const Quaternion& view) {
        const float now = std::min(clearDistance(focus, view), clearDistance(here, view)); // it is on its way there
        return now > wanted / 2 ? wanted + std::min(now, clearDistance(next, view)) : now;
    };
    const float down = best.toEuler().x, heading = _killBulletRot.toEuler().y;
    float most = worthOf(best);
    if (most > wanted + wanted / 2) return;
    _cutsLeft--;
    for (const float aside : {0, 45, -45, 90, -90, 135, -135}) {
        const Quaternion view = Quaternion::euler(down, heading + aside, 0);
        const float worth = worthOf(view);
        if (worth <= most) continue;
        most = worth;
        best = view;
    }
    camera->setRotation(best);
}

void WinCamera::standClear() {
    const GameCamera& camera = *GameCamera::instance();
    const float clear = clearDistance(camera.getFocusPosition(), camera.getCurRotation());
    _viewDistance = std::min(clear, engine::lerp(_viewDistance, clear, engine::Clock::shareNow(kFocusShare)));
    GameCamera::instance()->setViewDistance(_viewDistance);
}

// The middle of those who fall.
Vector3 WinCamera::fallen() const {
    if (_killFocusModels.empty()) return _killCamFinalFocusPos;
    Vector3 middle;
    for (const auto& model : _killFocusModels) {
        const engine::SceneObject* const root = model->getRootBone();
        middle += root ? root->position() : model->Sphere().center;
    }
    return middle / static_cast<float>(_killFocusModels.size());
}

// Where they may come to lie: the shot pushes them on, until something stands there.
Vector3 WinCamera::pushed() const {
    constexpr float kPush = 1.5f; // m
    const Vector3 place = fallen(), onward = _killBulletRot * Vector3::forward;
    return place + onward * std::min(kPush, clearDistance(place, Quaternion::look(-onward)));
}

void WinCamera::watchFallen() const {
    GameCamera* const camera = GameCamera::instance();
    camera->setFocusPosition(engine::lerp(camera->getFocusPosition(), fallen(), engine::Clock::shareNow(kFocusShare)));
}

} // namespace ZOL
