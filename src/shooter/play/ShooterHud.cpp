// What stands on the screen all the time: ammunition, the weapon's power, zoom, sights, health. Each is drawn again
// only when it has changed.
#include "shooter/play/ShooterHud.h"

#include "core/Culture.h"
#include "core/Log.h"
#include "ui/UIUtil.h"

#include <charconv>
#include <cmath>

namespace ZOL {

using Ability = WeaponEquip::Ability;
using movie::MovieClip;
using UIUtil::findUIElem;

// ---- the parts of the movie

ShooterHud::ShooterHud(MovieClipPtr movie)
    : _movie(std::move(movie)), _bottom(findUIElem<MovieClip>(_movie, "c_bot")),
      _top(findUIElem<MovieClip>(_movie, "c_top")), _middle(findUIElem<MovieClip>(_movie, "c_mid")) {
    for (const char* unused :
         {"hordeThreatLevel", "c_top/alertMeter", "c_bot/tagBackground", "c_bot/tagFill", "c_bot/tagTxt"})
        UIUtil::setUIVisible(_movie, unused, false);

    _ammoText = findUIElem<movie::TextField>(_bottom, "buttons/ammo/ammoTxt");
    _zoomText = findUIElem<movie::TextField>(_bottom, "sliderContainer/zoomSlider/slider/content/zoomTxt");
    _reloadProgress = findUIElem<MovieClip>(_bottom, "buttons/reloadBtn/content/progress");
    _abilityBtnContent = findUIElem<MovieClip>(_bottom, "buttons/abilityBtn/content");
    _abilityBtnProgress = findUIElem<MovieClip>(_abilityBtnContent, "cooldown");
    UIUtil::setCooldownBar(_reloadProgress, 0);
    UIUtil::initRadialProgressBar(_abilityBtnProgress, 0);

    _objectiveText = findUIElem<movie::TextField>(_top, "objectiveTxt");
    _progressText = findUIElem<movie::TextField>(_top, "objectiveProgressTxt");
    _health = ShooterHealth::factory(_top, "health");
    _reticuleHip = findUIElem<MovieClip>(_middle, "reticuleHip");
    _reticuleScope = findUIElem<MovieClip>(_middle, "reticuleScope");
    _reticuleFill = findUIElem<MovieClip>(_middle, "reticuleFill");
    // _updateAccuracyUI takes the parts out in this same order, so a change here needs one there.
    constexpr const char* kSides[] = {"left", "right", "top", "bottom"};
    for (std::size_t i = 0; i < _hipParts.size(); i++)
        _hipParts[i] = findUIElem<MovieClip>(_reticuleHip, std::string("hip_normal_") + kSides[i]);
    createSigns();
}

// What belongs to a place in the world lies below the scope and the buttons; news lie over everything. Neither takes
// touches.
void ShooterHud::createSigns() {
    const auto layer = [this](const char* name, int place) {
        auto clip = std::make_shared<MovieClip>();
        clip->name = name;
        clip->mouseEnabled = false;
        _movie->addChildAt(clip, place);
        return clip;
    };
    targetComponents = layer("targetComponents", 0);
    // Counted after the other layer has been added: with three parts in the movie, that one takes
    // place 0 and this one place 4, above them all.
    componentsRoot = layer("componentsRoot", _movie->childCount());

    using namespace SHGameComps;
    const ShooterDefs& defs = *_defs;
    // The effect keeps a reference to the list of sparks, not a copy, so the definitions must
    // outlive it.
    _evoEffect =
        std::make_unique<EvoEffect>(_bottom, _createUIPool<EvoHeal>(defs.evoHeal, "evoHeal", 0, false), defs.evoHeal);
    _targetHealthBarPool = _createUIPool<TargetHealthBar>(defs.targetHealthBars, "targetHealthBars", 1, true);
    _actionIconPool = _createUIPool<UIActionIcon>(defs.actionIcons, "actionIcons", 0, true);
    _fixPropIconPool = _createUIPool<FixPropIcon>(defs.fixPropIcons, "fixPropIcons", 0, true);
    _alertIconPool = _createUIPool<AlertIcon>(defs.alertIcons, "alertIcons", 1, true);
    // These two pools have no member of their own: the alert system gets them, and _allUIPools
    // holds them as well.
    const auto displays = _createUIPool<AlertSystemDisplay>(defs.alertSystemDisplays, "alertSystemDisplays", 0, false);
    const auto icons = _createUIPool<AlertSystemIcon>(defs.alertSystemIcons, "alertSystemIcons", 0, false);
    _toastDisplayPool = _createUIPool<ToastDisplay>(defs.toastDisplays, "toastDisplays", 1, false);
    _enemyIndicatorPool = _createUIPool<EnemyIndicator>(defs.enemyIndicators, "enemyIndicator", 16, true);
    _friendlyIndicatorPool = _createUIPool<FriendlyIndicator>(defs.friendlyIndicators, "friendlyIndicator", 8, true);
    _hitIndicatorPool = _createUIPool<HitIndicator>(defs.hitIndicators, "hitIndicators", 4, true);

    // It is the prototype that is moved here, not a clip that is already on the screen.
    if (const auto stopwatch = protoMCs->find("AlertIconStopwatch"); stopwatch != protoMCs->end()) {
        const movie::Point place = placeOf("survivorStopwatchPos");
        stopwatch->second->setPosition(place.x, place.y);
    }
    _alertSystem =
        std::make_unique<AlertSystem>(defs.alertSystemDisplays, defs.alertSystemIcons, displays, icons,
                                      findUIElem(_top, "alert_system_anchor"), findUIElem(_top, "alert_system_left"));
    // Needs componentsRoot, and comes after the pools, so that the feed is the last child added
    // there.
    createKillFeed();
}

// The place is relative to the anchor's own parent, not to the stage. Without the anchor it is a
// default point.
movie::Point ShooterHud::placeOf(const char* name) const {
    const auto anchor = _movie->find<movie::DisplayObject>(name);
    return anchor ? movie::Point{anchor->x(), anchor->y()} : movie::Point{};
}

void ShooterHud::createKillFeed() {
    const auto feed = std::make_shared<MovieClip>();
    feed->name = "killFeedComponents";
    componentsRoot->addChild(feed);
    _killFeed = std::make_unique<SHGameComps::KillFeedHandler>(_defs, _movie, feed, protoMCs);
    const movie::Point top = placeOf("c_top"), medal = placeOf("c_top/killFeedMedalAnchor"),
                       hit = placeOf("c_top/killFeedHitTextAnchor");
    // The anchors lie inside c_top, while the feed lies outside it, so c_top's place is added:
    // with c_top at (100, 20) and an anchor at (30, 50) the result is (130, 70).
    _killFeed->medalAnchor = {top.x + medal.x, top.y + medal.y};
    _killFeed->hitTextAnchor = {top.x + hit.x, top.y + hit.y};
}

template<class T>
ShooterHud::Pool<T> ShooterHud::_createUIPool(const ShooterDefs::Assets& defs, const char* newParentName, int copies,
                                              bool overTargets) {
    // The pool gets a parent clip of its own within one of the two layers, so both must exist
    // before the first pool is made. Pools made earlier lie below later ones of the same layer.
    const auto parent = std::make_shared<MovieClip>();
    parent->name = newParentName;
    (overTargets ? targetComponents : componentsRoot)->addChild(parent);
    auto pool = std::make_shared<SHGameComps::UIPool<T>>(defs, _movie, parent, protoMCs);
    pool->addFreeAssets(copies);
    // By this list _setAllComponentsActive reaches the pool, whoever else holds it.
    _allUIPools.push_back(pool);
    return pool;
}

void ShooterHud::_setupUI() {
    _setupUIAlertSystem();
    _initObjectiveUI();
    for (const char* unused :
         {"activeBad", "activeBar", "activeGood", "activePerfect", "activeSlide", "abilityTxt", "abilityBack"})
        UIUtil::setUIVisible(_bottom, unused, false);
    for (const char* unused : {"rangeBack", "rangeTxt", "debugTxt"}) UIUtil::setUIVisible(_middle, unused, false);
}

// ---- each frame

void ShooterHud::_updateUI(float dt) {
    const WeaponEquip* const weapon = player().getWeapon();
    // True in the one frame in which the weapon has become another, or none. It makes the methods
    // below draw even where both weapons have the same value: 30 rounds of 60 and 30 of 30 need
    // different texts.
    const bool changed = std::exchange(_lastWeapon, weapon) != weapon;
    // Without a weapon its displays stay as they were last drawn, while health and the rest go on.
    if (weapon) {
        if (changed) _updateScope(*weapon);
        updateAmmo(*weapon, changed);
        updateAbility(*weapon, changed);
        updateZoom(*weapon, changed);
        _updateAccuracyUI(*weapon);
    }
    _updateAlertMeters();
    _updateObjectiveUI(changed);
    updateHealth(changed);
    _evoEffect->update(dt);
    _updateUILocatorHit();
    updateLocators();
}

void ShooterHud::updateAmmo(const WeaponEquip& weapon, bool changed) {
    const auto& stats = *weapon.statsDef();
    // The exchange stands before `changed`, since || would otherwise skip it and the old value
    // would stay stored. The same order is kept in the other checks of this kind.
    if ((std::exchange(_lastAmmo, weapon.curAmmo) != weapon.curAmmo || changed) && _ammoText)
        _ammoText->setText(" " + std::to_string(weapon.curAmmo) + "/" + std::to_string(stats.ammo));
    if (std::exchange(_lastReloadTimer, weapon.reloadTimer) != weapon.reloadTimer || changed) {
        // Keeps a weapon without a reload time from dividing by zero. With 1.5 of 2 seconds on the
        // timer the bar gets 0.75.
        const bool hasTime = stats.reloadTime > SFix::Zero;
        UIUtil::setCooldownBar(_reloadProgress, hasTime ? float(weapon.reloadTimer / stats.reloadTime) : 0);
        if (_reloadProgress) _reloadProgress->setVisible(weapon.reloadTimer > SFix::Zero);
    }
}

// Its button is ready, or runs, or recovers, or can't be used: the ring tells how long that lasts.
void ShooterHud::updateAbility(const WeaponEquip& weapon, bool changed) {
    if (!_abilityBtnContent) return;
    const auto& stats = *weapon.statsDef();
    const auto show = [this](const char* label) { _abilityBtnContent->gotoAndPlay(label); };
    const auto fill = [this](SFix part, SFix whole) {
        UIUtil::setProgressBar(_abilityBtnProgress, whole > SFix::Zero ? float(part / whole) : 0);
    };
    const bool runs = weapon.IsAbilityActive(), canUse = player().canUseAbility();
    const SFix cooldown = weapon.abilityCooldownTimer, time = weapon.abilityTimer;
    const bool recovers = cooldown > SFix::Zero;
    // Ready means all of this at once: the weapon has an ability, it neither runs nor recovers,
    // and the player may use it.
    const bool canToggle = stats.ability != Ability::None && !runs && canUse && !recovers;

    if (std::exchange(_couldToggleAbility, canToggle) != canToggle || changed) {
        if (canToggle) {
            show("ready");
            UIUtil::setProgressBar(_abilityBtnProgress, 0);
        }
    }
    if (std::exchange(_couldUseAbility, canUse) != canUse || changed)
        if (!runs && !canUse && !recovers) show("disabled");
    // The old value is kept, as it is needed below to tell the first frame of the cooldown from
    // the later ones.
    const SFix lastCooldown = std::exchange(_lastAbilityCooldownTimer, cooldown);
    if (lastCooldown != cooldown || changed) {
        if (recovers) {
            // The label is played only when the cooldown begins or the weapon changes. Played on
            // each frame, the animation would never get beyond its start.
            if (lastCooldown <= SFix::Zero || changed) show("cooldown");
            // The ring fills as the timer runs down: with 2 of 8 seconds left it is at 0.75.
            fill(stats.abilityCooldown - cooldown, stats.abilityCooldown);
        } else {
            if (!canUse) show("disabled");
            UIUtil::setProgressBar(_abilityBtnProgress, 1);
        }
    }
    if (std::exchange(_lastAbilityTimer, time) != time || changed)
        if (runs) fill(time, stats.abilityTime);
    const bool ran = std::exchange(_wasAbilityActive, runs);
    // From here on only a start, an end or another weapon counts.
    if (ran == runs && !changed) return;
    // Comes after the other labels, so that a running ability wins over whatever was chosen above
    // in the same frame.
    if (runs) show("active");
    if (stats.ability == Ability::Insight) showInsight(ran, runs);
}

// The sight tells of it, too.
void ShooterHud::showInsight(bool ran, bool runs) const {
    if (!_reticuleScope) return;
    // When neither flag is set, the weapon has just been changed, and the sight rests at the start
    // of its fade without playing it. `ran` may still tell of the weapon held before.
    if (runs)
        _reticuleScope->gotoAndPlay("fade_in");
    else if (ran)
        _reticuleScope->gotoAndPlay("fade_out");
    else
        _reticuleScope->gotoAndStop("fade_in");
}

void ShooterHud::updateZoom(const WeaponEquip& weapon, bool changed) {
    // Rounded to what the text can show, so that smaller changes don't draw it again: 1.26 becomes
    // 1.3 and is shown as "1.3x".
    const float zoom = std::nearbyint(weapon.currentZoomLevel * 10) / 10;
    if ((std::exchange(_lastZoomLevel, zoom) != zoom || changed) && _zoomText) {
        // One place is held back from the conversion for the 'x'. The text has no terminating
        // zero; its length comes from the view.
        char text[16];
        const auto end = std::to_chars(text, text + sizeof text - 1, zoom, std::chars_format::fixed, 1).ptr;
        *end = 'x';
        const std::string_view shown(text, end + 1);
        // Drops the zero before the point: "0.5x" is shown as ".5x".
        _zoomText->setText(shown.starts_with("0.") ? shown.substr(1) : shown);
    }
    const float alpha = weapon.getScopeAlpha();
    // Compared apart from the zoom, since the alpha may change while the rounded zoom stays the
    // same. The return leaves out only the sights, so the text has to be dealt with before it.
    if (std::exchange(_lastScopeAlpha, alpha) == alpha && !changed) return;
    const auto show = [](const MovieClipPtr& clip, float alpha) {
        if (!clip) return;
        clip->setVisible(alpha > 0);
        clip->alpha = alpha;
    };
    // A weapon with zoomVisible shows no scope, yet its hip sight still fades. Otherwise the two
    // are blended: an alpha of 0.25 gives the hip sight 0.75 and the scope 0.25.
    const float scope = weapon.statsDef()->zoomVisible ? 0 : alpha;
    show(_reticuleHip, 1 - alpha);
    show(_reticuleScope, scope);
    show(_reticuleFill, scope);
}

void ShooterHud::updateHealth(bool changed) {
    const SFix health = player().curHealth;
    if (std::exchange(_lastHealth, health) == health && !changed) return;
    // The factory makes the object even when the clip isn't there, so it needs no check here. A
    // greatest health of zero gives an empty bar instead of a division by zero.
    _health->setPercentage(player().maxHealth > SFix::Zero ? float(health / player().maxHealth) : 0);
    // Rounded up, so that a player with 0.2 left sees 1 and not 0.
    _health->setText(Culture::number(std::int64_t(std::ceil(float(health)))));
}

// ---- sights

void ShooterHud::_updateScope(const WeaponEquip& weapon) {
    const Text& scope = weapon.statsDef()->uiScope;
    if (scope.isNull())
        for (const std::string& part : _defs->uiScopeComponents) UIUtil::setUIVisible(_reticuleScope, part, true);
    else if (!_defs->uiScopeLookup.hasOwnProperty(scope.view()))
        Log::Error("Failed to match uiScope " + scope.str() + " can't update scope UI");
}

// How far shots may stray.
void ShooterHud::_updateAccuracyUI(const WeaponEquip& weapon) {
    const float spread = weapon.getCurInaccuracy() * _defs->inaccuracyUnitsPerDegree;
    // No look at `changed` is needed: the parts are the same for all weapons, and their places
    // depend on this value alone.
    if (std::exchange(_lastSpread, spread) == spread) return;
    const auto& [left, right, top, bottom] = _hipParts;
    // Each part moves along one axis only: 2 degrees at 10 units per degree put left at -20 and
    // right at 20.
    if (left) left->setX(-spread);
    if (right) right->setX(spread);
    if (top) top->setY(-spread);
    if (bottom) bottom->setY(spread);
}

// ---- all of it

void ShooterHud::_showUI(bool visible) {
    for (const MovieClipPtr& part : {_top, _middle, _bottom, targetComponents, componentsRoot})
        if (part) part->setVisible(visible);
}

void ShooterHud::_setAllComponentsActive(bool visible) {
    for (const auto& pool : _allUIPools) pool->setActive(visible);
    // The feed's pool wasn't made by _createUIPool and so isn't in the list above.
    _killFeed->assetsPool.setActive(visible);
}

// At the end only what has been earned is still seen.
void ShooterHud::_showKillcamUI(bool visible) {
    // The order counts: first everything is hidden, then the layer that holds the feed is shown
    // again. In the same way all pools are switched off before the feed's own is switched back on.
    _showUI(!visible);
    if (!visible) return;
    componentsRoot->setVisible(true);
    _setAllComponentsActive(false);
    _killFeed->assetsPool.setActive(true);
    _killFeed->clearQueues();
}

} // namespace ZOL
