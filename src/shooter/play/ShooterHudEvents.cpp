// What comes and goes on the screen: the objective, alerts, signs over targets and towards them, what a shot has
// earned.
#include "shooter/play/ShooterHud.h"

#include "core/Log.h"
#include "core/Scratch.h"
#include "render/GameAudioManager.h"
#include "render/camera/GameCamera.h"
#include "shooter/targets/ActionIconGroup.h"
#include "shooter/targets/Target.h"
#include "ui/BarRows.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

#include <cmath>

namespace ZOL {

using namespace SHGameComps;
using Icon = AlertSystem::Icon;

// ---- the objective, and how far it is done

std::string ShooterHud::objectiveText() const {
    if (!_mission || !_mission->curObjective) return {};
    const ShooterObjective& objective = *_mission->curObjective;
    const auto names =
        objective.def->getObjectiveContext([](const std::string& key) { return LocaleManager::text(key); });
    return LocaleManager::text(objective.getObjectiveDescAtIndex(objective.curDisplayIndex), names.get());
}

void ShooterHud::_initObjectiveUI() {
    if (_objectiveText) _objectiveText->setText(objectiveText());
    for (const ShooterID id : _mission->curObjective->def->fixTargetIDs)
        if (!_mission->getTargetByID(id)) Log::Error("Failed to find fix prop " + id.ToString());
}

void ShooterHud::addFixIcons() {
    for (const ShooterID id : _mission->curObjective->def->fixTargetIDs) {
        Target* const target = _mission->getTargetByID(id);
        if (!target || target->IsDead() || target->disabled) continue;
        const auto& shown = _fixPropIconPool->activeAssets;
        if (std::ranges::any_of(shown, [&](const auto& icon) { return icon->target == target; })) continue;
        if (const auto icon = _fixPropIconPool->getFree(ShooterDefs::getUIAsset(_defs->fixPropIcons, 0))) {
            icon->reset(target);
            icon->inverseProgress = true;
        }
    }
}

void ShooterHud::_updateObjectiveUI(bool forceDirty) {
    if (!_progressText) return;
    if (_mission->waves().isPausing()) {
        if (!std::exchange(_waveSwitchPending, true))
            showProgress(LocaleManager::text(_defs->defaultWaveSwitchLocale.view()));
        return;
    }
    forceDirty |= std::exchange(_waveSwitchPending, false);
    ShooterObjective* const objective = _mission->curObjective;
    const bool hasGoneOn = objective->objectiveDisplayChanged(*_mission);
    if (std::exchange(_lastObjective, objective) != objective || hasGoneOn) {
        _initObjectiveUI();
        forceDirty = true;
    }
    addFixIcons();
    for (const ObjectiveDisplayType display : objective->objectiveDisplay) {
        const auto place = static_cast<std::size_t>(display);
        if (place >= _lastCounts.size()) continue;
        const std::int32_t count = progressOf(display).count;
        forceDirty |= std::exchange(_lastCounts[place], count) != count;
    }
    if (forceDirty) showProgress(progressLine());
}

// Some objectives have nothing to count.
void ShooterHud::showProgress(const std::string& line) {
    _progressText->setText(line);
    if (const auto plate = UIUtil::findUIElem(_top, "objectiveProgressPlate")) plate->setVisible(!line.empty());
}

ShooterHud::Progress ShooterHud::progressOf(ObjectiveDisplayType display) const {
    const ShooterObjective& objective = *_mission->curObjective;
    const ShooterObjectiveDef& def = *objective.def;
    const TargetCounter &enemies = _mission->counts.enemies(), &friends = _mission->counts.friends();
    switch (display) {
    case ObjectiveDisplayType::KillXofX: return {enemies.numDead, def.kills};
    case ObjectiveDisplayType::EnemiesRemaining: return {enemies.numAlive};
    case ObjectiveDisplayType::TimeRemaining:
        return {std::int32_t(std::ceil(float(def.missionTime - objective.curTime)))};
    case ObjectiveDisplayType::RescueXofX: return {friends.numEscaped, def.rescues};
    case ObjectiveDisplayType::EnemyEscapesRemaining: return {def.escapes - enemies.numEscaped};
    case ObjectiveDisplayType::FixesRemaining: return {def.numFixes - fixesDone()};
    case ObjectiveDisplayType::FixXofX: return {fixesDone(), def.numFixes};
    default: return {};
    }
}

std::int32_t ShooterHud::fixesDone() const {
    std::int32_t done = 0;
    for (const ShooterID id : _mission->curObjective->def->fixTargetIDs) {
        const Target* const target = _mission->getTargetByID(id);
        done += target && target->IsDead();
    }
    return done;
}

std::string ShooterHud::progressLine() const {
    const ShooterObjective& objective = *_mission->curObjective;
    auto label = objective.progressLocales.begin();
    std::string line;
    for (const ObjectiveDisplayType display : objective.objectiveDisplay) {
        if (display == ObjectiveDisplayType::Empty) continue;
        if (!line.empty()) line += " · "; // with a space alone, kills and seconds read as one number
        if (label != objective.progressLocales.end()) line += *label++;
        if (static_cast<std::size_t>(display) >= _lastCounts.size()) {
            Log::Error("ObjectiveDisplayType " + std::to_string(int(display)) + " not implemented!");
            continue;
        }
        const auto [count, of] = progressOf(display);
        line += std::to_string(count);
        if (of) line += "/" + std::to_string(*of);
    }
    return line;
}

// ---- alerts that concern the whole mission

void ShooterHud::_setupUIAlertSystem() {
    if (std::exchange(_hasSetupUI, true)) return;
    _waitingToShowHordeWarning = _mission->curMission->hordeEnabled;
    if (!_mission->curObjective->def->enableAlert) return _addAlertSystemAlertHordeWarning();
    _alertSystem->addAlert({.icon = Icon::PreGameAlert, .duration = -1, .complete = true});
    _preGameAlertNeedsUpdate = true;
}

void ShooterHud::_addAlertSystemAlertHordeWarning() {
    if (!std::exchange(_waitingToShowHordeWarning, false)) return;
    _hordeAlertNeedsUpdate = true;
    constexpr const char* kThreats[] = {nullptr, "sh_horde_low", "sh_horde_medium", "sh_horde_high",
                                        "sh_horde_extreme"};
    const char* const threat = kThreats[std::size_t(_mission->curMission->hordeThreatLevel)];
    const SFix horde = _mission->alertMeters.GetCurHordeVal();
    _alertSystem->addAlert({.icon = Icon::HordeWarning,
                            .sticky = true,
                            .messageOrNull = threat ? std::optional(LocaleManager::text(threat)) : std::nullopt,
                            .duration = 5,
                            .complete = horde >= SFix::One,
                            .progress = float(horde)});
}

void ShooterHud::_updateAlertMeters() {
    if (_preGameAlertNeedsUpdate)
        _alertSystem->setAlertProgress(Icon::PreGameAlert, float(_mission->alertMeters.GetCurAlertVal()));
    if (_hordeAlertNeedsUpdate)
        _alertSystem->setAlertProgress(Icon::HordeWarning, float(_mission->alertMeters.GetCurHordeVal()));
}

// ---- events

void ShooterHud::_updateEvents() {
    if (_mission->isLastBulletFlying()) return; // nobody shall read what it has earned before it hits
    auto& events = _mission->uiEvents;
    for (std::size_t i = 0; i < events.size(); i++) {
        const ShootEventRef event = events[i]; // more may come meanwhile
        onEvent(*event);
    }
    events.clear();
}

void ShooterHud::onEvent(const ShootEvent& event) {
    const bool alertedFromTheStart = _mission->curObjective->def->isInstantlyAlerted();
    switch (event.eventType) {
    case ShootEventType::TargetDeath: return onTargetDeath(static_cast<const SEventTargetDeath&>(event));
    case ShootEventType::Alert: return onAlert();
    case ShootEventType::VisiblyAlerted: {
        Target& target = *static_cast<const SEventVisiblyAlerted&>(event).target;
        if (!alertedFromTheStart && comes(target, AlertIconSpawn::OnVisiblyAlerted))
            _spawnAlertIcon(target, target.alertIconInfo.get());
        return;
    }
    case ShootEventType::TargetSpawned: {
        Target& target = *static_cast<const SEventTargetSpawned&>(event).target;
        if (!comes(target, AlertIconSpawn::OnTargetSpawn)) return;
        _spawnAlertIcon(target, target.alertIconInfo.get());
        return _addToastAlert(target);
    }
    case ShootEventType::SpawnAlertIcon: {
        const auto& sign = static_cast<const SEventSpawnAlertIcon&>(event);
        _spawnAlertIcon(*sign.target, sign.info.get());
        if (sign.info && sign.info->showToast) _addToastAlert(*sign.target, sign.info->toastDuration);
        return;
    }
    case ShootEventType::HordeActive: return onHordeActive();
    case ShootEventType::GlobalRetreat:
        GameAudioManager::instance()->playSoundEvent(_defs->sfxGlobalRetreat.str());
        return _displayToast(LocaleManager::text("s_global_retreat_active"), 4);
    case ShootEventType::KillFeedAwardMedal:
        return _killFeed->addMedal(static_cast<const SEventKillFeedAwardMedal&>(event).medalDef, _mission->curMission);
    case ShootEventType::SpawnToastAlert: {
        const auto& toast = static_cast<const SEventSpawnToastAlert&>(event);
        return _addToastAlert(*toast.target, toast.duration);
    }
    default: return;
    }
}

void ShooterHud::onTargetDeath(const SEventTargetDeath& death) {
    if (const auto collider = _defs->colliders[death.hitResult.colliderName()])
        if (collider->enableHitText && !collider->hitTextLocale.isNull()) _killFeed->addHitText(collider);
    if (!(death.target->getCatFlags() & bitOf(TargetCategories::Zombie))) return;
    _health->beat();
    if (player().curHealth < player().maxHealth) _evoEffect->pulse();
}

void ShooterHud::onAlert() {
    _setupUIAlertSystem();
    if (!_mission->curObjective->def->isInstantlyAlerted())
        for (Target* const target : _mission->getTargets()) {
            const bool isNow = comes(*target, AlertIconSpawn::OnGlobalAlert);
            if (isNow) _spawnAlertIcon(*target, target->alertIconInfo.get());
            if (isNow || comes(*target, AlertIconSpawn::OnVisiblyAlerted)) _addToastAlert(*target);
        }
    _preGameAlertNeedsUpdate = false;
    _alertSystem->setAlertComplete(Icon::PreGameAlert);
    _alertSystem->setAlertMessage(Icon::PreGameAlert, LocaleManager::text("sh_enemies_approaching"),
                                  _defs->pregameAlertToastDuration);
    _addAlertSystemAlertHordeWarning();
}

void ShooterHud::onHordeActive() {
    GameAudioManager::instance()->playSoundEvent(_defs->sfxHordeActive.str());
    _alertSystem->setAlertComplete(Icon::HordeWarning);
    _alertSystem->removeStickyAlert(Icon::HordeWarning, true);
    _hordeAlertNeedsUpdate = false;
    _alertSystem->addAlert({.icon = Icon::HordeAlerted,
                            .messageOrNull = LocaleManager::text("s_horde_alerted"),
                            .duration = 5,
                            .complete = true});
}

// ---- signs of a single target

bool ShooterHud::comes(const Target& target, AlertIconSpawn when) {
    return !target.IsDead() && target.canShowAlertIcon && target.alertIconInfo &&
           target.alertIconInfo->spawnType == when;
}

void ShooterHud::_spawnAlertIcon(Target& target, const AlertIconInfo* info) {
    if (!info || target.IsDead() || target.disabled) return;
    if (info->type == AlertIconType::SurvivorStopwatch && !info->onTimerProgress)
        return Log::Error("Requires timer progress callback");
    const auto icon = _alertIconPool->getFree(ShooterDefs::getUIAsset(_defs->alertIcons, std::int32_t(info->type)));
    if (!icon) return;
    if (info->type == AlertIconType::SurvivorStopwatch)
        icon->resetSurvivorStopwatch(info->type, info->duration, &target, info->onTimerProgress);
    else if (info->type == AlertIconType::AbilityFill)
        icon->resetAbilityFill(
            info->type, info->duration, &target,
            info->onTimerProgress ? info->onTimerProgress : [&target] { return target.getAbilityTimer(); });
    else
        icon->resetDefault(info->type, info->duration, &target);
    icon->setName(_numAlertIconsSpawned[std::size_t(info->type)]++);
}

void ShooterHud::_addToastAlert(Target& curTarget) {
    if (const auto& info = curTarget.alertIconInfo; info && info->showToast)
        _addToastAlert(curTarget, info->toastDuration);
}

void ShooterHud::_addToastAlert(Target& curTarget, float duration) {
    _alertSystem->addAlertCollapseMultiple(
        {.icon = Icon::EnemyAlerted,
         .messageOrNull = LocaleManager::text("s_single_enemy_alerted", {{"type", curTarget.localeName()}}),
         .duration = duration},
        Icon::MultipleEnemiesAlerted, LocaleManager::text("s_multi_enemy_alerted"), _defs->multiAlertToastDuration);
}

void ShooterHud::_displayToast(const std::string& message, float duration) {
    _alertSystem->addAlert({.icon = Icon::Generic, .messageOrNull = message, .duration = duration, .complete = true});
}

// Below the banner and the medals, which may be there already, and over what is seldom aimed at.
void ShooterHud::answer(const char* key) {
    constexpr float kBelowBanner = 220, kTime = 1.5f;
    const auto& shown = _toastDisplayPool->activeAssets;
    const auto toast =
        shown.empty() ? _toastDisplayPool->getFree(ShooterDefs::getUIAsset(_defs->toastDisplays, 0)) : shown.front();
    if (!toast) return;
    const movie::Point top = placeOf("c_top"), banner = placeOf("c_top/alert_system_anchor");
    toast->clip->setPosition(top.x + banner.x, top.y + banner.y + kBelowBanner);
    toast->reset(LocaleManager::text(key), kTime);
}

// ---- where they are

void ShooterHud::_updateUILocatorHit() {
    using Quadrant = HitIndicator::Quadrant;
    for (const BaseTarget* const attacker : player().recentAttackers) {
        const engine::Vector3 place = engine::Vector3(attacker->curPos) + engine::Vector3::up;
        const engine::Vector3 seen = GameCamera::instance()->worldToViewportPoint(place);
        const float side = seen.z < 0 ? -1 : 1; // what is behind is seen mirrored
        const bool isRight = (seen.x - 0.5f) * side >= 0, isAbove = (seen.y - 0.5f) * side >= 0;
        const Quadrant quadrant = isRight   ? isAbove ? Quadrant::TopRight : Quadrant::BottomRight
                                  : isAbove ? Quadrant::TopLeft
                                            : Quadrant::BottomLeft;
        const auto& shown = _hitIndicatorPool->activeAssets;
        const auto same = std::ranges::find(shown, quadrant, [](const auto& mark) { return mark->quadrant(); });
        std::shared_ptr<HitIndicator> mark;
        if (same != shown.end()) {
            mark = *same;
            mark->refresh();
        } else if ((mark = _hitIndicatorPool->getFree(ShooterDefs::getUIAsset(_defs->hitIndicators, 0)))) {
            mark->reset(quadrant);
        }
        const movie::Point middle = crosshair();
        if (mark) mark->clip->setPosition(middle.x, middle.y);
    }
    player().recentAttackers.clear();
}

void ShooterHud::updateLocators() {
    constexpr auto kEnemies = bitOf(TargetCategories::Enemy) | bitOf(TargetCategories::Zombie);
    if (_mission->curMission->objDef->showEnemyLocator)
        _updateUILocatorIndicators(kEnemies, _enemyIndicatorPool, _defs->enemyIndicators);
    _updateUILocatorIndicators(bitOf(TargetCategories::Friendly), _friendlyIndicatorPool, _defs->friendlyIndicators);
}

template<class T>
void ShooterHud::_updateUILocatorIndicators(std::int32_t categories, const Pool<T>& pool,
                                            const ShooterDefs::Assets& defs) {
    for (const auto& arrow : pool->activeAssets) arrow->setStillAlive(false);
    Scratch<BaseTarget*> targets;
    _mission->getBaseTargetsByCategory(categories, *targets);
    for (BaseTarget* const target : *targets) {
        if (target == _mission->thisPlayer) continue;
        const auto own =
            std::ranges::find(pool->activeAssets, target, [](const auto& arrow) { return arrow->baseTarget(); });
        const bool hasOwn = own != pool->activeAssets.end();
        if (target->IsDead() && !(hasOwn && (*own)->clip->alpha > 0)) continue;
        if (hasOwn)
            (*own)->setStillAlive(true);
        else if (const auto arrow = pool->getFree(ShooterDefs::getUIAsset(defs, 0)))
            arrow->reset(target, crosshair());
    }
    Scratch<LocatorIndicators*> earlier;
    for (const auto& arrow : pool->activeAssets) {
        arrow->giveWayTo(*earlier);
        earlier->push_back(arrow.get());
    }
}

void ShooterHud::_updateProjectedIcons(float dt) {
    const auto takeIcon = [this](const ActionIconDef& def) {
        return _actionIconPool->getFree(ShooterDefs::getUIAsset(_defs->actionIcons, def.graphic));
    };
    for (Target* const target : _mission->getTargetsFull()) {
        if (!target->healthBarBound && !target->IsDead() && !target->disabled) addHealthBar(*target);
        if (target->actionGroup) target->actionGroup->update(dt, takeIcon);
    }
    _targetHealthBarPool->update(dt, [](TargetHealthBar& bar) { bar.target->healthBarBound = false; });
    _alertIconPool->update(dt);
    placeHealthBars(dt);
}

// Below the objective while any of its owner is seen there: he may stand close, with his head above the screen.
float ShooterHud::highestFor(const TargetHealthBar& bar) const {
    const auto objective = UIUtil::findUIElem(_top, "objectiveProgressPlate");
    const auto feet = seenAt(bar.target->interpPos, *_movie);
    if (!objective || !feet) return bar.place.y - bar.shownLift;
    return std::min(_top->y() + objective->bottom() + bar.height(), feet->y);
}

void ShooterHud::placeHealthBars(float dt) {
    constexpr float kGlide = 12;
    Scratch<TargetHealthBar*> bars;
    for (const auto& bar : _targetHealthBarPool->activeAssets)
        if (bar->isShown()) bars->push_back(bar.get());
    setBarLifts(*bars, 1);
    for (TargetHealthBar* const bar : *bars) {
        bar->shownLift += (bar->lift - bar->shownLift) * std::min(1.0f, kGlide * dt);
        bar->clip->setY(std::max(bar->place.y - bar->shownLift, highestFor(*bar)));
    }
    for (const auto& icon : _alertIconPool->activeAssets)
        for (const TargetHealthBar* const bar : *bars) icon->giveWayTo(*bar);
}

void ShooterHud::addHealthBar(Target& target) {
    target.healthBarBound = true;
    const std::int32_t graphic = target.targetDef->healthBarGraphic;
    if (const auto bar = _targetHealthBarPool->getFree(ShooterDefs::getUIAsset(_defs->targetHealthBars, graphic)))
        bar->reset(&target);
    else
        Log::Error("Failed to create health bar " + std::to_string(graphic) + " for Target " + target.getTypeID());
}

void ShooterHud::updateSigns(float dt) {
    _updateProjectedIcons(dt);
    _updateGameComponents(dt);
    _updateEvents();
    _alertSystem->update(dt);
}

void ShooterHud::_updateGameComponents(float dt) {
    _hitIndicatorPool->update(dt);
    _enemyIndicatorPool->update(dt);
    _friendlyIndicatorPool->update(dt);
    _toastDisplayPool->update(dt);
    _fixPropIconPool->update(dt);
    _actionIconPool->update(dt);
    _alertSystem->updateGameComponents(dt);
    _evoEffect->updateGameComponents(dt);
    _killFeed->update(dt);
}

} // namespace ZOL
