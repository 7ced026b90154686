// What stands over the city's buildings and people, and what flies from them to the bars.
#include "city/activities/ActionActivities.h"
#include "city/activities/GenerationActivity.h"
#include "city/activities/VillagerGenActivity.h"
#include "city/activities/VillagerTasks.h"
#include "city/portraits/VillagerScreenUtil.h"
#include "city/scene/BuildingUnit.h"
#include "city/scene/CityWorkerIcons.h"
#include "city/scene/GateUnit.h"
#include "city/scene/VillagerUnit.h"
#include "city/screen/CityScreen.h"
#include "city/state/CityContext.h"
#include "core/Log.h"
#include "core/Scratch.h"
#include "net/ServerClock.h"
#include "platform/engine/drawing/Display.h"
#include "platform/movie/StageHost.h"
#include "render/camera/GameCamera.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"
#include "ui/NotificationQueueScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using Def = CityIconDef;
using QuenCore::Scratch;

void CityScreen::makeIcons() {
    _icons = std::make_unique<WorldIcons>(*_movie);
    _icons->keepBelow(find("resources"));
    _icons->fadeBehind(find("w_notification"));
    const auto make = [this](const char* type) {
        auto icon = _icons->_createIcon<WorldSpaceIcon>(type);
        _icons->keep(icon);
        return icon;
    };
    _statCompare = make(Def::kType_StatCompare);
    _statCompare->movieClip->gotoAndStop("open");
    _moveTimer = make(Def::kType_MoveTimer);
    _workerStatsIcon = make(Def::kType_Villager);
    _npcIcon = make(Def::kType_Npc);
    _buildConfirmDialog = make(Def::kType_BuildConfirm);
    const MovieClipPtr& dialog = _buildConfirmDialog->movieClip;
    dialog->gotoAndStop("confirm");
    _buildConfirmButton = UIUtil::createButton(dialog, "confirm_btn", LocaleManager::text("build_confirm_buy"),
                                               [this] { _confirmPlaceUnit(); });
    _buildConfirmButton->setCurrency(Button::Currency::CS);
    _buildCancelButton = UIUtil::createButton(dialog, "cancel_btn", [this] { _cancelPlaceUnit(); });

    _buildingInfo = _icons->_createIcon<BuildingInfoIcon>(Def::kType_BuildingInfo);
    _icons->keep(_buildingInfo);
    _buildingInfo->init(*_context);
    bindActions();
    for (const auto& icon : {_statCompare, _moveTimer, _workerStatsIcon, _npcIcon, _buildConfirmDialog})
        icon->setVisible(false);
    _buildingInfo->setVisible(false);
}

// ---- every frame

// The pinned note: what is most urgent. At the gate it tells how people come in, and after a lost fight how long the
// city stands still.
void CityScreen::showAdvice() {
    const auto* figure = dynamic_cast<const VillagerUnit*>(_selectedUnit.get());
    const bool isAtGate = dynamic_cast<const GateUnit*>(_selectedUnit.get()) ||
                          (figure && figure->villager && figure->villager->gateUnit);
    const bool isPlundered = _context->getGameEvent() == CityBlockMode::DefendEventOutcome;
    _nextAction = isPlundered ? nullptr
                  : isAtGate && _villagersAtGate > 0
                      ? cityDefs().nextActionDefs.find(_context->isCityFull() ? "house" : "welcome")
                      : _context->getNextAction();
    _nextActionButton->setVisible(_nextAction || isPlundered);
    _nextActionButton->setEnabled(_nextAction && !_nextAction->tutorial.empty()); // else it only tells
    const std::int64_t left =
        std::max<std::int64_t>(0, _context->getBlockModeEndTime() - ServerClock::getOffsetNowFrame());
    UIUtil::setUIText(_movie, "hud_button_nextaction/content/message_txt",
                      isPlundered   ? LocaleManager::text("city_plunder_left", {{"time", UIUtil::formatHMS(left)}})
                      : _nextAction ? LocaleManager::text(_nextAction->locale)
                                    : "");
}

// Whoever shows portraits gives their places back when he closes: there are few.
void CityScreen::checkPortraits() {
    const int leaked = getChildren().empty() && !_workerIcon ? _city->cityIcons->villagerIconCount() : 0;
    if (leaked > std::exchange(_leakedPortraits, leaked))
        Log::Error("Leaked villager icons: " + std::to_string(leaked));
}

void CityScreen::_mainUpdate(float dt) {
    checkPortraits();
    showAdvice();
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    if (now != _lastSlowUpdateTime && _context->getGameEvent() != CityBlockMode::ResumeSession) {
        _lastSlowUpdateTime = now;
        _context->updateResources(now, true);
        _context->update(now);
        if (destroyed()) return; // an attack has ended, and its tutorial goes on elsewhere
    }
    _updateDefendEventIcon();
    claimLevelUps();
    claimScavengers();
    for (const auto& [id, activity] : ASMap(_context->activities)) claimActivity(activity);
    claimLocks();
    _icons->sweep();
    _icons->countDown(dt);
    _supplies->update(dt);
}

// One badge is enough for all who work in the same building: a tap on it is for all of them.
void CityScreen::claimLevelUps() {
    Scratch<SGuid> buildings;
    for (const auto& [id, villager] : _context->villagers) {
        auto* unit = _city->getUnitOfType<VillagerUnit>(id);
        if (!unit || !_context->canVillagerLevelUp(*villager)) continue;
        if (villager->unit) {
            if (std::ranges::find(*buildings, villager->unit) != buildings->end()) continue;
            buildings->push_back(villager->unit);
        }
        _icons->claim(*unit, Def::kType_VillagerLevelUp, [this, villager] { levelUpVillagers(*villager); });
    }
}

void CityScreen::levelUpVillagers(const Villager& tapped) {
    const SGuid building = tapped.unit;
    for (const auto& [id, villager] : ASMap(_context->villagers)) {
        if (villager.get() != &tapped && (!building || villager->unit != building)) continue;
        if (CityUnit* unit = _context->canVillagerLevelUp(*villager) ? _city->getUnit(id) : nullptr)
            _city->preSelectUnit(*unit);
    }
}

// They wait at their building with what they have found.
void CityScreen::claimScavengers() {
    BuildingUnit* building = _city->getScavengingBuilding();
    const auto isBack = [](const auto& unit) { return unit && unit->canVisuallyCollectScavenging(); };
    if (building && std::ranges::any_of(_city->villagers, isBack))
        _icons->claim(*building, Def::kType_ReadyPrefix + building->unitDef->type, [this] { onScavengeButtonPress(); });
}

void CityScreen::claimActivity(const ActivityPtr& activity) {
    CityUnit* unit = _city->getUnit(activity->unitGUID);
    if (!unit) return;
    if (const auto* arrivals = dynamic_cast<const VillagerGenActivity*>(activity.get()); arrivals && _hasFocus)
        _villagersAtGate = int(arrivals->genVillagers.size());
    if (const auto* action = dynamic_cast<const ActionActivity*>(activity.get()))
        if (!unit->unitDef->hasSubType(CityUnitDef::kType_CityHall)) claimTimer(*unit, *action);

    const auto* production = dynamic_cast<const GenerationActivity*>(activity.get());
    const auto task = std::dynamic_pointer_cast<AssignActionActivity>(activity);
    const bool isProduced = production && production->canCompleteAction(ServerClock::getOffsetNowFrame(), false);
    if (!isProduced && !(task && task->canCollect())) return;
    // A tap on them collects, too, if it can.
    if (auto* building = dynamic_cast<BuildingUnit*>(unit))
        building->setVillagersSelectable(isProduced && !production->hasRoom());
    const auto collect = [this, held = CityUnitRef(unit), task] {
        if (task)
            _onAssignActivityCollected(task);
        else if (held)
            _onCollectGeneration(*held);
    };
    const auto claimed = _icons->claim(*unit, Def::kType_ReadyPrefix + unit->unitDef->type, collect);
    if (claimed.isNew && isProduced) _context->dispatchEvent(ActivityEvent(CityEvent::ACTIVITY_UPDATED, activity));
}

void CityScreen::claimTimer(CityUnit& unit, const ActionActivity& activity) {
    const auto icon = _icons->claim(unit, Def::kType_Timer).icon;
    if (!icon) return;
    const std::int64_t left =
        std::max<std::int64_t>(0, activity.getFinishTimeSecs() - ServerClock::getOffsetNowFrame());
    const auto show = [&icon](const char* field, const std::string& text) {
        UIUtil::setUIText(icon->movieClip, std::string("building_mini_popup_ani/building_title/") + field, text);
    };
    // The chosen building has its name above it already.
    const bool isUpgrade = dynamic_cast<const UpgradeActivity*>(&activity),
               isCleared = dynamic_cast<const ClearDebrisActivity*>(&activity), isNamed = &unit == _selectedUnit.get();
    show("building_name", isUpgrade   ? LocaleManager::text("city_next_rank", {{"level", unit.unitDef->level + 2}})
                          : !isNamed  ? LocaleManager::text(unit.unitDef->name)
                          : isCleared ? LocaleManager::text("city_clearing")
                                      : LocaleManager::text("city_work_left"));
    show("building_time", UIUtil::formatHMS(left));
}

// Over ruins and rubble.
void CityScreen::claimLocks() {
    const auto claim = [this](BuildingUnit& unit, const char* reason, void (CityScreen::*press)(BuildingUnit&)) {
        if (!unit.shouldShowLock()) return;
        const bool isLocked = unit.isLocked();
        const auto claimed = _icons->claim(unit, isLocked ? Def::kType_BuildingLocked : Def::kType_BuildingUnlocked,
                                           [this, press, held = engine::Ref<BuildingUnit>(&unit)] {
                                               if (held) (this->*press)(*held);
                                           });
        if (claimed.isNew && isLocked) UIUtil::setUIText(claimed.icon->movieClip, "text", LocaleManager::text(reason));
    };
    for (const CityUnitRef& unit : _city->tempUnits)
        if (auto* building = dynamic_cast<BuildingUnit*>(unit.get()))
            claim(*building, "building_reconstruct", &CityScreen::onReconstructButtonPress);
    for (const auto& building : _city->buildings)
        if (building && !building->temporary)
            claim(*building, "rubble_clear_button", &CityScreen::onBuildingLockedPress);
}

// ---- collecting

void CityScreen::spawnCollectionIcon(const std::string& resourceType, std::int64_t amount,
                                     const std::optional<Vector3>& worldPos, engine::Vector2 screenPos,
                                     bool fromBuilding) {
    const std::int64_t taken = _supplies->room(resourceType, amount);
    const std::string type = Def::kType_CollectionPrefix + resourceType;
    const CityIconDef* def = cityDefs().getWorldSpaceDef(type);
    if (!def || taken <= 0) return;
    std::optional<Vector3> from = worldPos;
    if (from && fromBuilding) from->y += def->worldOffset.y * GameCamera::instance()->getPanTargetScale();
    _supplies->holdBack(resourceType, taken);
    IconAnimator::instance()->spawnCollectionIcon(
        {.resourceType = resourceType,
         .resourceAmount = taken,
         .worldPos = from,
         .screenPos = screenPos,
         .onAnimComplete = whileAlive(this,
                                      [this](const IconAnimator::ResourceCollectedIcon& icon) {
                                          _supplies->holdBack(icon.resourceType, -icon.resourceAmount);
                                      }),
         .createFunc = [this, type](const std::string&) { return _icons->_createIcon<CityIcon>(type); }});
    if (resourceType == "cSoftC") playSound("kCSCoinUp");
}

void CityScreen::collectAtFinger(const std::string& resourceType, std::int64_t amount) {
    const movie::Point finger = ScreenManager::instance()->mainClip()->stage()->pointer();
    spawnCollectionIcon(resourceType, amount, {}, {finger.x, float(engine::Display::height()) - finger.y}, false);
}

void CityScreen::_onResourceCollected(CityResourceCollectedEvent& evt) {
    const SGuid& id = evt.unitGUID   ? evt.unitGUID
                      : evt.villager ? evt.villager->id
                      : evt.unit     ? evt.unit->unitGUID
                                     : SGuid();
    CityUnit* source = id ? _city->getUnit(id) : nullptr;
    auto* building = dynamic_cast<BuildingUnit*>(source);
    if (building) building->setVillagersSelectable(true);
    const engine::Vector2 middle{float(engine::Display::width() / 2), float(engine::Display::height() / 2)};
    spawnCollectionIcon(evt.resourceType, evt.resourceAmount,
                        source ? std::optional(source->worldPosition) : std::nullopt, middle, building);
    if (evt.moraleBonus != 0 && source)
        addNotification(LocaleManager::text("prod_morale_bonus", {{"bonus", evt.moraleBonus}}), Tone::Good, source);
}

// ---- short texts

movie::Point CityScreen::getUnitScreenPos(const CityUnit& unit) {
    const Vector3 point = GameCamera::instance()->worldToScreenPoint(unit.worldPosition);
    return ScreenManager::instance()->mainClip()->toStage({point.x, point.y});
}

void CityScreen::addNotification(const std::string& text, Tone tone, const CityUnit* over, movie::Point offset) {
    NotificationQueueScreen* notices = NotificationQueueScreen::getScreen();
    if (!notices) return;
    const MovieClipPtr& clip = notices->getMovieClip();
    movie::Point at{clip->mouseX(), clip->mouseY()};
    if (over) at = clip->globalToLocal(getUnitScreenPos(*over));
    constexpr float kAboveNote = 50; // which can be read meanwhile
    at.y = std::min(at.y, clip->globalToLocal(_nextActionButton->movieClip()->localToGlobal({0, -kAboveNote})).y);
    const movie::Color color =
        tone == Tone::Good ? movie::Color{0.71f, 0.9f, 0.5f, 1} : movie::Color{1, 0.42f, 0.34f, 1};
    notices->addNotification({.text = text, .pos = {at.x + offset.x, at.y + offset.y}, .color = color});
}

void CityScreen::refuse(const std::string& text, const CityUnit* over) {
    playSound("kUINegative");
    addNotification(text, Tone::Bad, over);
}

bool CityScreen::refuseWhileBlocked() {
    if (!_context->hasBlockMode()) return false;
    refuse(LocaleManager::text(VillagerScreenUtil::blockModeText(_context->getGameEvent())));
    return true;
}

} // namespace ZOL
