// From the hip to the eye and back, sights and scopes.
#include "core/Log.h"
#include "render/GameAudioManager.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/player/WeaponEquip.h"

#include <cmath>

namespace ZOL {

using namespace engine;

namespace {

// Anim group and def data come as Vec3; the maths here needs Vector3.
Vector3 vector(const Vec3& v) { return {v.x, v.y, v.z}; }
Vector3 between(const Vec3& hip, const Vec3& scope, float share) { return lerp(vector(hip), vector(scope), share); }

} // namespace

// ---- what the player asks for

// The closer it is already, the faster it changes. Between none and the least there is a catch.
void WeaponEquip::DeltaZoom(float rawDelta) {
    // With minZoom 2, a rawDelta of 0.5 changes level 4 by 1.0, but level 2 by only 0.5.
    const float change = currentZoomLevel / def().minZoom * rawDelta;
    const auto isCaught = [&] {
        // Movement adds up over several calls, whatever its sign, and the sum starts again at zero
        // once it reaches the threshold.
        _zoomCatch += std::abs(rawDelta);
        if (_zoomCatch < shooterManager.defs->zoomCatch) return false;
        _zoomCatch = 0;
        return true;
    };
    if (currentZoomLevel == 1) {
        // The order of the test matters: zooming out at level 1 must not feed the catch.
        if (change > 0 && isCaught()) wish(def().minZoom);
        return;
    }
    wish(std::min(currentZoomLevel + change, def().maxZoom));
    // A level between 1 and minZoom is not kept: it rests at minZoom until enough movement has
    // been caught, then drops to 1.
    if (change < 0 && currentZoomLevel < def().minZoom) currentZoomLevel = isCaught() ? 1 : def().minZoom;
}

void WeaponEquip::SetZoomFromSlider(float sliderVal) {
    const float most = def().maxZoom, least = def().minZoom;
    // With zoom from 2 to 6, -0.6 gives 1, -0.3 gives 2 and 0.25 gives 3, so the stretch from -0.5
    // to 0 holds the least zoom.
    wish(sliderVal < -0.5f ? 1 : least + (most - least) * std::max(sliderVal, 0.0f));
}

void WeaponEquip::SetZoomByPercentage(float percentageZoom) {
    // Unlike the slider, 0 here means no zoom at all. With zoom from 2 to 6, 0.5 gives 4.
    wish(percentageZoom <= 0   ? 1
         : percentageZoom >= 1 ? def().maxZoom
                               : def().minZoom + (def().maxZoom - def().minZoom) * percentageZoom);
}

// Zooming in again starts at minZoom; the level used before is not remembered.
void WeaponEquip::toggleZoom() { wish(currentZoomLevel != 1 ? 1 : def().minZoom); }

void WeaponEquip::goScoped(bool instant) {
    if (IsScoped()) return;
    wish(def().minZoom);
    if (instant) zoomTimer = {};
}

void WeaponEquip::goUnscoped(bool instant) {
    if (!IsScoped()) return;
    // Only the wanted level falls here. Unless instant, zoomTimer keeps its value and _updateZoom
    // runs it down.
    currentZoomLevel = 1;
    if (instant) zoomTimer = {};
}

// ---- the way there. Gives the time that is left once it has ended.

SFix WeaponEquip::_updateZoom(SFix dt, ZoomState target) {
    SFix left;
    bool isMoving = true;
    // Only Hip and RealZoom can be steered to. With another target the timer stays put and the
    // whole dt is handed back.
    if (target != ZoomState::Hip && target != ZoomState::RealZoom) {
        Log::Info("Invalid zoom update " + std::to_string(std::int32_t(target)));
        left = dt;
        isMoving = false;
    } else if (target == ZoomState::RealZoom && currentZoomLevel > 1) {
        const SFix whole(def().zoomDelay);
        _curZoomState = ZoomState::Zooming;
        zoomTimer += dt;
        if (zoomTimer >= whole) {
            // With a delay of 0.25, a timer at 0.2 and a dt of 0.1, the timer stops at 0.25 and
            // 0.05 is left. Once there, each further call returns its full dt.
            left = zoomTimer - whole;
            zoomTimer = whole;
            _curZoomState = ZoomState::Scoped;
            isMoving = false;
        }
    } else {
        // This way down also serves RealZoom when the wanted level is 1, so resetting the level is
        // enough to lower the weapon.
        _curZoomState = ZoomState::Zooming;
        zoomTimer -= dt;
        if (zoomTimer <= SFix::Zero) {
            // The timer has gone below zero by the unused time: 0.05 less 0.1 leaves 0.05 to
            // return, and the timer goes back to zero.
            left = -std::exchange(zoomTimer, SFix::Zero);
            // Lowered for a moment only, it goes back up by itself.
            if (target == ZoomState::RealZoom || currentZoomLevel == 1) _curZoomState = ZoomState::Hip;
            isMoving = false;
        }
    }
    // These steps read the zoom state, so they come after it has been settled for this update.
    if (!IsScoped() && isActive(Ability::Insight)) stopAbility();
    if (!def().zoomVisible) hideWhileScoped();
    scrubZoomAnim(isMoving);
    return left;
}

// Through a scope one doesn't see the weapon.
void WeaponEquip::hideWhileScoped() {
    if (models.empty()) return;
    const bool isShown = models.front()->getModel()->isActive();
    // Goes on only when scoped with the weapon still shown, or unscoped with it still hidden. The
    // first model speaks for all of them.
    if (IsScoped() != isShown) return;
    eachModel([isShown](ShooterModel& model) {
        model.setVisible(!isShown);
        if (!isShown) model.reset();
    });
}

// The clip that lifts the weapon to the eye goes as far as the zoom does.
void WeaponEquip::scrubZoomAnim(bool isMoving) {
    if (!isMoving) {
        // The lock tells whether a clip was being scrubbed, so the animations are stopped once and
        // later calls at rest leave other clips alone.
        if (!std::exchange(zoomAnimLock, false)) return;
        eachModel([](ShooterModel& model) { model.stopAnims(); });
        return;
    }
    // Started once per movement; turning back halfway keeps the same clip, as the share simply
    // falls again.
    if (!zoomAnimLock) {
        if (GameAudioManager* audio = GameAudioManager::instance())
            audio->playSoundEvent(zoomTimer == SFix::Zero ? "kSHScopeZoomIn" : "kSHScopeZoomOut");
        playNow("ironIn", false);
        zoomAnimLock = true;
    }
    const float share = getZoomTimer();
    eachModel([&](ShooterModel& model) {
        if (!model.hasPrimaryAnim()) return;
        // A zoomAnimTime of 0 means the full clip. Halfway, a clip of 0.8 stands at 0.4, or at 0.3
        // if zoomAnimTime is 0.6.
        model.setPrimaryAnimTime(share * (def().zoomAnimTime == 0 ? model.getPrimaryAnimLength() : def().zoomAnimTime));
        // The time is set by hand on each update, so the clip must not run on by itself.
        model.setPrimaryAnimSpeed(0);
    });
}

// ---- what the view makes of it

float WeaponEquip::getZoomTimer() const {
    // Share of the way from 0 at the hip to 1 at the eye. Without a delay there is nothing to
    // divide by, so it jumps with the state.
    return def().zoomDelay > 0 ? float(zoomTimer) / def().zoomDelay : IsScoped() ? 1.0f : 0.0f;
}

// What lies over the view comes at the very end of the way.
float WeaponEquip::getScopeAlpha() const {
    const float time = float(zoomTimer), whole = def().zoomDelay, fade = def().zoomFadeUI;
    if (whole <= 0) return IsScoped() ? 1 : 0;
    if (time >= whole) return 1;
    // With a delay of 0.3 and a fade of 0.1, 0.25 gives 0.5. The test for zero keeps the overlay
    // away at the hip even when the fade is longer than the delay.
    return time == 0 || fade <= 0 ? 0 : clamp01((time - (whole - fade)) / fade);
}

float WeaponEquip::getZoomLevel() const {
    // On the way down currentZoomLevel may already be 1; held at minZoom, the view can still fade
    // out instead of jumping.
    const float wanted = std::max(currentZoomLevel, def().minZoom);
    float level = 1;
    if (IsScoped())
        level = def().ability == Ability::Insight ? wanted * abilityInsightMult : wanted;
    else if (zoomTimer > SFix::Zero)
        level = 1 + getScopeAlpha() * (wanted - 1);
    // Without knock the factor is 1. A worldKnock of 0.9 at a knock of 0.5 gives 0.95.
    return ((def().worldKnock - 1) * _getKnockMult() + 1) * level;
}

float WeaponEquip::getWeaponFov() const {
    // A customFov of 0 means that the common weaponFov holds.
    return def().customFov != 0 ? def().customFov : shooterManager.defs->weaponFov;
}

Vector3 WeaponEquip::getCamOffset() const {
    return handAnimGroup ? between(handAnimGroup->hipPos, handAnimGroup->scopePos, getZoomTimer()) : Vector3();
}

Quaternion WeaponEquip::getCamRotOffset() const {
    return handAnimGroup ? Quaternion::euler(between(handAnimGroup->hipRot, handAnimGroup->scopeRot, getZoomTimer()))
                         : Quaternion();
}

Vector3 WeaponEquip::getOffset() const {
    if (!weaponAnimGroup) return {};
    // The sight correction is turned with the weapon and applies in full at the hip too, not by
    // share.
    return between(weaponAnimGroup->hipPos, weaponAnimGroup->scopePos, getZoomTimer()) + getRotOffset() * _scopeOffset;
}

Quaternion WeaponEquip::getRotOffset() const {
    return weaponAnimGroup
               ? Quaternion::euler(between(weaponAnimGroup->hipRot, weaponAnimGroup->scopeRot, getZoomTimer()))
               : Quaternion();
}

Vector3 WeaponEquip::getScopeTrailOffset() const { return IsScoped() ? vector(def().scopeTrailOffset) : Vector3(); }

// ---- the hand isn't still

void WeaponEquip::initSway() {
    _swayX = shooterManager.chance.real() * 360;
    _swayY = shooterManager.chance.real() * 360;
    // Both times are divisors below. On a zero the speeds, multipliers and size keep the values
    // they had; only the starting angles are new.
    if (def().swayTimeX == 0 || def().swayTimeY == 0) {
        Log::Error("Weapon " + def().id.str() + " has invalid values for sway time. Using default sway values");
        return;
    }
    // Degrees per unit of time: a sway time of 4 gives 90.
    _swaySpeedX = 360 / def().swayTimeX;
    _swaySpeedY = 360 / def().swayTimeY;
    _swayMultX = def().swayMultX;
    _swayMultY = def().swayMultY;
    _swaySize = std::max(def().swaySize, 0.0f);
}

void WeaponEquip::_updateSway(SFix dt) {
    // The angles are wrapped at 360 so that they don't grow and lose float precision.
    _swayX = std::fmod(_swayX + float(dt) * _swaySpeedX, 360.0f);
    _swayY = std::fmod(_swayY + float(dt) * _swaySpeedY, 360.0f);
    // The angles cross over: _swayY drives x and _swayX drives y, so a change to swayTimeX shows
    // in y.
    _swayVector.x = std::sin(_swayY * kRadians) * _swayMultY;
    _swayVector.y = std::cos(_swayX * kRadians) * _swayMultX;
}

Vector3 WeaponEquip::getCurSway() const {
    // None at the hip, growing with the share on the way, full when scoped.
    return _swayVector * (_swaySize * (IsScoped() ? 1 : zoomTimer > SFix::Zero ? getZoomTimer() : 0));
}

// ---- sights

// Whatever the weapon, the line over its sight ends at the same place.
void WeaponEquip::initSight() {
    // Without an anim group no scope is added either. Past this point models must not be empty.
    if (!weaponAnimGroup) return;
    const std::string& resource = models.front()->resourceName;
    if (const SceneObject* sight = models.front()->findTransform(shooterManager.defs->scopeLocator.view())) {
        // A scopeOffset y of 0.10 and a locator at 0.07 leave 0.03 to shift. Depth is dropped, so
        // z isn't corrected.
        _scopeOffset = vector(weaponAnimGroup->scopeOffset) - sight->localPosition();
        _scopeOffset.z = 0;
    } else {
        Log::Error(resource + " is missing a scope locator!");
    }
    // Comes last because a mounted scope replaces the offset just worked out; if it can't be
    // mounted, that offset stays.
    if (!def().scope.empty()) addScope();
}

void WeaponEquip::addScope() {
    const std::string name = def().scope.str(), &resource = models.front()->resourceName;
    const std::shared_ptr<const ScopeDef> scope = shooterManager.defs->scopeDefs[name];
    if (!scope) return Log::Error("Scope " + name + " doesn't exist!");
    SceneObject* rail = models.front()->findTransform(shooterManager.defs->attachLocator.view());
    if (!rail) return Log::Error(resource + " is missing an attachment locator, can't add scope!");

    const auto model = std::make_shared<ShooterModel>(shooterManager.kitpartRenderers);
    if (!model->create(scope->asset.str(), std::nullopt, rail, ShooterManager::kViewModelLayer))
        return Log::Error("Failed to create scope " + name + ", fix this straight away");
    // Kept only once creation has succeeded, so a failure leaves scopeModel as it was.
    scopeModel = model;
    model->getModel()->setLocalPose({}, {});
    _scopeOffset = vector(weaponAnimGroup->scopeOffset) - rail->localPosition();
    _scopeOffset.z = 0;
    // Added after z was cleared, so the scope's own z offset does count.
    _scopeOffset += vector(scope->offset);
    if (scope->viewTransform.empty()) return;
    if (const SceneObject* eye = model->findTransform(scope->viewTransform.view()))
        _scopeOffset -= {eye->localPosition().x, eye->localPosition().y, 0};
    else
        Log::Error("Scope " + name + " is missing the transform " + scope->viewTransform.str());
}

} // namespace ZOL
