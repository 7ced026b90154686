/*
 * Sends collected resources as flying icons from a point on the screen to the place that shows
 * their amount. A spawn splits the amount over several icons, which first scatter around the start
 * and then sway towards the target. For a resource with a bar in the top HUD the amount can be
 * held back at the spawn, and each landing gives its share back. update2DIconMovement has to be
 * called with the time passed: it moves the icons and lands those whose time is up. All of them
 * are children of one HUD clip and are dropped once another has taken its place.
 */
#include "ui/IconAnimator.h"

#include "core/Chance.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/movie/StageHost.h"
#include "ui/IconHelper.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/ScreenManager.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace ZOL {

using movie::MovieClip;
using movie::Point;
using Display = MainHudTopWrapper::ResourceDisplayType;

IconAnimator::Effect IconAnimator::effect;
bool IconAnimator::_compensateHudText = true;

namespace {

constexpr float kTurn = 2 * std::numbers::pi_v<float>;

// From 0 to 1 with these slopes at the ends.
float _hermiteSpline01(float t, float m0, float m1) {
    // Gives 0 at t = 0 and 1 at t = 1 whatever the slopes. Slopes of 1 give t itself, slopes of 0
    // the same curve as _smoothstep. Steep slopes can lead outside 0 to 1 on the way.
    const float t2 = t * t, t3 = t2 * t;
    return (t3 - t2) * m1 + (3 * t2 - 2 * t3) + (t3 - 2 * t2 + t) * m0;
}
float _smoothstep(float t) { return t * t * (3 - 2 * t); }

Point between(const Point& a, const Point& b, float t) { return {a.x + (b.x - a.x) * t, a.y + (b.y - a.y) * t}; }

std::optional<Display> barOf(const std::string& resourceType) { return MainHudTopWrapper::typeOfName(resourceType); }

std::shared_ptr<MovieClip> hudClip() {
    const MainHudTopWrapper* hud = MainHudTopWrapper::instance();
    return hud ? hud->getMovieClip() : nullptr;
}

} // namespace

// ---- where they fly

void IconAnimator::flyToBars(const CurrencySet& earned, engine::Vector2 screenPos) {
    // Each currency flies as a spawn of its own; amounts of zero or less are passed over.
    for (const CurrencySet::Currency& currency : earned.curs)
        if (currency.val > 0)
            spawnCollectionIcon({.resourceType = std::string(CurrencySet::getCurrencyTypeName(currency.type)),
                                 .resourceAmount = currency.val,
                                 .screenPos = screenPos});
}

void IconAnimator::registerResourceDisplay(const std::string& resourceType, std::shared_ptr<MovieClip> movieClip) {
    // Registering a type again replaces its clip. For a type with a bar in the HUD this entry is
    // not consulted, since targetOf asks for the bar first.
    _resourceDisplay[resourceType] = std::move(movieClip);
}

std::shared_ptr<MovieClip> IconAnimator::targetOf(const std::string& resourceType) const {
    if (const auto bar = barOf(resourceType)) {
        const MainHudTopWrapper* hud = MainHudTopWrapper::instance();
        return hud ? hud->getResourceBarMovieClip(*bar) : nullptr;
    }
    const auto known = _resourceDisplay.find(resourceType);
    return known == _resourceDisplay.end() ? nullptr : known->second;
}

// A new top HUD knows nothing of what was held back in the one before.
void IconAnimator::dropStale() {
    // Icons dropped here do not land: their onAnimComplete is not called and no bar gets their
    // share.
    if (_hud.lock() == hudClip()) return;
    _activeIcons.clear();
    _hud = hudClip();
}

// ---- starting

std::shared_ptr<ZOLIcon> IconAnimator::_createIcon(const std::string& resourceType) {
    for (std::size_t i = 0; i < CurrencySet::kCount; i++) {
        const auto type = CurrencySet::CurrencyType(i);
        if (Strings::toLower(CurrencySet::getCurrencyTypeName(type)) != Strings::toLower(resourceType)) continue;
        const auto icon = std::make_shared<ZOLIcon>();
        icon->movieClip = IconHelper::getCurrencyIcon(type);
        return icon;
    }
    // Reached by a registered resource that is no currency, when its collection brings no
    // createFunc. The error leaves spawnCollectionIcon.
    throw ArgumentError("Only currencies supported so far");
}

float IconAnimator::pickAngle(const std::vector<float>& taken) {
    // Many icons or a wide spread may leave no free angle, so the draws are limited and the last
    // angle is taken even if it is too close to another.
    constexpr int kMostDraws = 10;
    float angle = 0;
    for (int draw = 0; draw < kMostDraws; draw++) {
        angle = Chance::shared().real(0, kTurn);
        const bool isFree = std::ranges::all_of(taken, [angle](float other) {
            const float apart = std::abs(angle - other);
            // The shorter way round the circle counts: 350 and 10 degrees are 20 apart, not 340.
            // The spread is given in degrees, the angles in radians.
            return std::min(apart, kTurn - apart) > effect.scatterSpread / 360 * kTurn;
        });
        if (isFree) break;
    }
    return angle;
}

std::vector<IconAnimator::ResourceCollectedIcon::Bend> IconAnimator::pickSway() {
    Chance& chance = Chance::shared();
    std::vector<ResourceCollectedIcon::Bend> bends;
    float side = chance.integer(0, 2) == 0 ? 1.0f : -1.0f;
    // The bends lie on alternating sides. swayAt looks for the first bend not yet passed, so the
    // entries must be in ascending order of time. It gives 0 outside them, so the first and last
    // need a distance of 0 for a path without jumps.
    for (const Effect::Sway& sway : effect.sway) {
        const float time = chance.real(sway.minTime, sway.maxTime);
        bends.push_back({time, side * chance.real(sway.minDist, sway.maxDist)});
        side = -side;
    }
    return bends;
}

void IconAnimator::spawnCollectionIcon(const Collection& collection) {
    _compensateHudText = collection.compensateHudText;
    const auto target = targetOf(collection.resourceType);
    // Without a place to fly to nothing starts and nothing is held back.
    if (!target) return;
    const auto hud = hudClip();
    if (!hud) {
        Log::Error("Missing main hud movie clip");
        return;
    }
    // Must come before the new icons join the list; otherwise the next update would find another
    // HUD and drop them along with the old ones.
    dropStale();

    engine::Vector2 from = collection.screenPos;
    // A world position goes before screenPos, provided there is a main camera.
    if (const engine::Camera* camera = collection.worldPos ? engine::Camera::main() : nullptr) {
        const engine::Vector3 point = camera->worldToScreen(*collection.worldPos);
        from = {point.x, point.y};
    }
    const Point start =
        hud->globalToLocal(ScreenManager::instance()->mainClip()->toStage({from.x, from.y})) + collection.offset;
    // Icons are children of the HUD clip, so both ends are in its coordinates. The target is read
    // once: icons in flight do not follow it if it moves.
    const Point dest = hud->globalToLocal(target->localToGlobal({0, 0}));

    // At least one: it brings what the bar holds back meanwhile.
    const std::int64_t wanted = Chance::shared().integer(effect.minNum, effect.maxNum + 1);
    const std::int64_t count = std::max<std::int64_t>(1, std::min(wanted, collection.resourceAmount));
    const std::int64_t share = collection.resourceAmount / count;
    const auto sway = pickSway();
    std::vector<float> angles;
    for (std::int64_t i = 0; i < count; i++) {
        ResourceCollectedIcon record;
        record.resourceType = collection.resourceType;
        // The last icon takes the remainder, so that the shares add up to exactly what is held
        // back: 10 over three icons gives 3, 3 and 4.
        record.resourceAmount = i == count - 1 ? collection.resourceAmount - share * i : share;
        record.icon = collection.createFunc ? collection.createFunc(collection.resourceType)
                                            : _createIcon(collection.resourceType);
        record.icon->valid = true;
        record.onAnimComplete = collection.onAnimComplete;
        record.scatterAngle = pickAngle(angles);
        angles.push_back(record.scatterAngle);
        // Each further icon gets more time by a fixed step, which spreads out the landings.
        record.scatterDuration = effect.scatterTimeFirst + float(i) * effect.scatterTimeNext;
        record.mainDuration = effect.mainTimeFirst + float(i) * effect.mainTimeNext;
        record.startPos = start;
        record.scatterPos = {start.x + effect.scatterDist * std::cos(record.scatterAngle),
                             start.y + effect.scatterDist * std::sin(record.scatterAngle)};
        record.destPos = dest;
        const engine::Vector2 way =
            engine::Vector2{dest.x - record.scatterPos.x, dest.y - record.scatterPos.y}.normalized();
        // At right angles to the flight from the scatter point to the target; swayAt gives the
        // distance along it.
        record.swayDir = {way.y, -way.x};
        record.sway = sway;
        hud->addChild(record.icon->movieClip);
        // Puts the icon at its start right away, not only at the next update.
        move(record);
        _activeIcons.push_back(std::move(record));
    }
    if (const auto bar = barOf(collection.resourceType); bar && _compensateHudText)
        MainHudTopWrapper::instance()->addDelayAmount(*bar, -collection.resourceAmount);
}

// ---- flying

float IconAnimator::swayAt(const ResourceCollectedIcon& record, float way) {
    const auto next = std::ranges::find_if(record.sway, [way](const auto& bend) { return bend.time >= way; });
    // Past this check the bend before lies below `way` and the next does not, so the division
    // below is not by zero. Between a bend of 0 at 0.2 and one of 30 at 0.6, a way of 0.4 gives
    // 15.
    if (next == record.sway.begin() || next == record.sway.end()) return 0;
    const auto& last = next[-1];
    return std::lerp(last.amount, next->amount, _smoothstep((way - last.time) / (next->time - last.time)));
}

void IconAnimator::move(ResourceCollectedIcon& record) {
    // With a scatter time of zero this is false from the start, so the division by it is not
    // reached.
    const bool isScattering = record.time < record.scatterDuration;
    const Effect::Stretch& stretch = isScattering ? effect.scatter : effect.main;
    const float share = isScattering ? record.time / record.scatterDuration
                                     : (record.time - record.scatterDuration) / record.mainDuration;
    const float way = _hermiteSpline01(share, stretch.startRate, stretch.endRate);
    Point place = isScattering ? between(record.startPos, record.scatterPos, way)
                               : between(record.scatterPos, record.destPos, way);
    if (!isScattering) {
        const float aside = swayAt(record, way);
        place = {place.x + record.swayDir.x * aside, place.y + record.swayDir.y * aside};
    }
    // The scale follows the same eased way as the place, not the plain time.
    const float scale = std::lerp(stretch.startScale, stretch.endScale, way);
    record.icon->movieClip->setPosition(place.x, place.y);
    record.icon->movieClip->setScale(scale, scale);
}

void IconAnimator::land(ResourceCollectedIcon& record) {
    MainHudTopWrapper* hud = MainHudTopWrapper::instance(); // gone when an icon's landing has led elsewhere
    if (const auto bar = barOf(record.resourceType); bar && hud && _compensateHudText)
        hud->addDelayAmount(*bar, record.resourceAmount);
    // Runs while the icon is still valid, visible and in the HUD; it is taken away only
    // afterwards.
    if (record.onAnimComplete) record.onAnimComplete(record);
    record.icon->valid = false;
    record.icon->setVisible(false);
    record.icon->movieClip->detach();
}

void IconAnimator::update2DIconMovement(float timeDelta) {
    dropStale();
    Icons landed;
    for (auto icon = _activeIcons.begin(); icon != _activeIcons.end();) {
        // Steps on before the splice, which moves this node to the other list, where the loop must
        // not follow it.
        const auto present = icon++;
        present->time += timeDelta;
        if (present->time < present->scatterDuration + present->mainDuration)
            move(*present);
        else
            landed.splice(landed.end(), _activeIcons, present);
    }
    // Landing waits until the walk is over, because a callback may start icons or clear
    // _activeIcons. The landed records are in a list of their own by then and stay untouched.
    for (ResourceCollectedIcon& record : landed) land(record); // new ones may start meanwhile
}

} // namespace ZOL
