#include "city/screen/BuildingInfoIcon.h"

#include "city/activities/ActionActivities.h"
#include "city/activities/GenerationActivity.h"
#include "city/activities/ReliefActivity.h"
#include "city/activities/ScavengeActivity.h"
#include "city/activities/VillagerTasks.h"
#include "city/scene/BuildingUnit.h"
#include "city/state/CityContext.h"
#include "city/windows/CityWindows.h"
#include "net/ServerClock.h"
#include "player/Inventory.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"
#include "ui/PriceColor.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <optional>

namespace ZOL {

using movie::MovieClip;

namespace {

constexpr const char* kPlaces[] = {"loc_circle_a", "loc_circle_b", "loc_circle_c", "loc_circle_2a", "loc_circle_2b"};

std::string countText(std::size_t villagers, int max) {
    return LocaleManager::text("villager_panel_count",
                               {{"villagers", std::to_string(villagers)}, {"max", std::to_string(max)}});
}

} // namespace

// ---- which buttons a building has

struct BuildingInfoIcon::Layout {
    enum Figure { None, Cost, Production, Capacity, Sign, People, Countdown }; // beside its name

    const char* subType;
    struct {
        BuildingButtonType type;
        int place;
    } buttons[3];
    int buttonCount;
    Figure figure;
};

const BuildingInfoIcon::Layout& BuildingInfoIcon::layoutOf(const CityUnit& unit) {
    using Def = CityUnitDef;
    static constexpr Layout kRuin{"", {{UPGRADE, 1}}, 1, Layout::None}, kNothing{"", {}, 0, Layout::None},
        kStoringHall{"", {{INFO, 0}, {QUESTS, 1}, {RESEARCH, 2}}, 3, Layout::None};
    // The first that fits.
    static constexpr Layout kLayouts[] = {
        {Def::kType_CityHall, {{QUESTS, 3}, {RESEARCH, 4}}, 2, Layout::None},
        {Def::kType_Generator, {{POPULATION, 0}, {RUSH, 1}, {UPGRADE, 2}}, 3, Layout::Production},
        {Def::kType_Debris, {{TRASH, 1}}, 1, Layout::Cost},
        {Def::kType_Inventory, {{INFO, 3}, {UPGRADE, 4}}, 2, Layout::Capacity},
        {Def::kType_Storage, {{INFO, 3}, {UPGRADE, 4}}, 2, Layout::Capacity},
        {Def::kType_Healing, {{OCCUPIED, 0}, {TIME, 1}, {UPGRADE, 2}}, 3, Layout::Sign},
        {Def::kType_Training, {{OCCUPIED, 0}, {TIME, 1}, {UPGRADE, 2}}, 3, Layout::Sign},
        {Def::kType_Recycling, {{OCCUPIED, 0}, {TIME, 1}, {UPGRADE, 2}}, 3, Layout::Sign},
        {Def::kType_Housing, {{UPGRADE, 1}}, 1, Layout::People},
        {Def::kType_Scavenging, {{SCAVENGE, 1}}, 1, Layout::Sign},
        {Def::kType_Combat, {{COMBAT, 1}}, 1, Layout::None},
        {Def::kType_Shooter, {{SHOOTER, 1}}, 1, Layout::None},
        {Def::kType_Relief, {{RELIEF, 1}}, 1, Layout::Countdown}};
    static constexpr Layout kRubble{"", {{CLEAR_RUBBLE, 1}}, 1, Layout::Cost};

    const CityUnitDef& def = *unit.unitDef;
    if (def.hasSubType(Def::kType_Rubble)) return kRubble;
    if (unit.temporary) return kRuin;
    if (def.hasSubType(Def::kType_CityHall) &&
        (def.hasSubType(Def::kType_Inventory) || def.hasSubType(Def::kType_Storage)))
        return kStoringHall;
    for (const Layout& layout : kLayouts)
        if (def.hasSubType(layout.subType)) return layout;
    return kNothing;
}

BuildingInfoIcon::Work BuildingInfoIcon::workAt(const CityUnit& unit) const {
    const SGuid& id = unit.unitGUID;
    if (_context->findActivityForUnit<UpgradeActivity>(id)) return Work::Upgrade;
    const bool isGround = _context->findActivityForUnit<BuildActivity>(id) ||
                          _context->findActivityForUnit<ClearDebrisActivity>(id) ||
                          _context->findActivityForUnit<ClearRubbleActivity>(id);
    return isGround ? Work::Ground : Work::None;
}

// ---- once

void BuildingInfoIcon::init(CityContext& context) {
    _context = &context;
    movieClip->name = "Worldspace Building Info";
    _header = UIUtil::findUIElem<MovieClip>(movieClip, "info");
    _buildingName = UIUtil::findUIElem<MovieClip>(_header, "buildingname");
    _buildingType = UIUtil::findUIElem<MovieClip>(_header, "buildingtype");
    _progressBar = UIUtil::findUIElem<MovieClip>(_header, "building_inprogress");
    _nameButton = UIUtil::createButton(_buildingName, [this] {
        if (_onNameDelegate) _onNameDelegate();
    });
    _trashButton = UIUtil::createButton(_header, "btn_trash", [this] {
        if (_onTrashDelegate) _onTrashDelegate();
    });
    if (_progressBar) _progressBar->gotoAndStop("progress_hc");
    _rushButton = UIUtil::createButton(_progressBar, "button_complete", [this] {
        if (_onRushDelegate) _onRushDelegate();
        updateProgressBar();
    });
    resetTarget();
}

void BuildingInfoIcon::initButtonClip(BuildingButtonType type, const std::string& clipName,
                                      buildingInfoButtonDelegate onPressed, const std::string& initialStatus,
                                      buildingInfoButtonDelegate onRefused) {
    const auto clip = std::make_shared<MovieClip>("UI/ComponentsCity_shared.swf:" + clipName);
    clip->name = clipName;
    movieClip->addChild(clip);
    auto& button = _buttons[type] =
        UIUtil::createCustomButton(clip, std::move(onPressed), std::move(onRefused), initialStatus);
    button->setVisible(false);
}

// ---- the building

BuildingUnit* BuildingInfoIcon::building() const { return dynamic_cast<BuildingUnit*>(targetUnit.get()); }

void BuildingInfoIcon::setTarget(CityUnit* unit) {
    if (!dynamic_cast<BuildingUnit*>(unit)) return;
    const CityUnitRef chosen = unit; // may be the present one
    resetTarget();
    setVisible(true);
    movieClip->mouseEnabled = true;
    targetUnit = chosen;
    _trashButton->setVisible(_demolishActive && chosen->unitDef->removable && !chosen->temporary);

    _shownWork = workAt(*chosen);
    _isRuin = chosen->temporary;
    static constexpr Layout kBuildersOnly{"", {}, 0, Layout::None};
    const Layout& layout = _shownWork == Work::Ground ? kBuildersOnly : layoutOf(*chosen);
    for (int i = 0; i < layout.buttonCount; i++) {
        const auto [type, place] = layout.buttons[i];
        if (type != UPGRADE || _shownWork != Work::Upgrade) setButton(type, place);
    }
    if (_header) _header->setVisible(true);
    UIUtil::setUIText(_buildingName, "buildingname_txt", LocaleManager::text(chosen->unitDef->name));
    // Where no round button leads to the next rank, the window behind the name does.
    UIUtil::setUIVisible(_buildingName, "icon_upgrade",
                         chosen->unitDef->nextLevel && layout.figure == Layout::None && !_isRuin &&
                             _shownWork == Work::None);
    showFigure(layout);
    _progressActivity = findProgressActivity();
    updateProgressBar();
    if (_progressBar && _progressBar->visible()) UIUtil::setUIVisible(_header, "buildingtype", false);
}

void BuildingInfoIcon::resetTarget() {
    WorldSpaceIcon::resetTarget();
    _activeButtons.clear();
    for (const auto& [type, button] : _buttons) button->setVisible(false);
    if (_header) _header->setVisible(false);
    if (_buildingType) _buildingType->gotoAndStop("icononly");
    for (const char* part : {"buildingtype", "btn_trash", "health", "building_inprogress"})
        UIUtil::setUIVisible(_header, part, false);
}

void BuildingInfoIcon::setButton(BuildingButtonType type, int place) {
    const auto button = _buttons.find(type);
    if (button == _buttons.end() || _hiddenButtons.contains(type)) return;
    if (const auto anchor = UIUtil::findUIElem(movieClip, kPlaces[place])) {
        button->second->movieClip()->setPosition(anchor->x(), anchor->y());
        button->second->setVisible(true);
    }
    _updateButton(type);
    _activeButtons.push_back(type);
}

// ---- what it gives or costs

void BuildingInfoIcon::showFigure(const Layout& layout) {
    const CityUnitDef& def = *targetUnit->unitDef;
    _showsCost = layout.figure == Layout::Cost; // onUpdate colours it: he may earn the rest meanwhile
    if (!_showsCost) colorAmount(true);
    switch (layout.figure) {
    case Layout::None: return;
    case Layout::Cost: showAmount(std::to_string(CityWindows::coins(def.cost))); break;
    case Layout::Production:
        if (!_context->findActivityForUnit<GenerationActivity>(targetUnit->unitGUID) || def.resGen.empty()) return;
        showAmount(std::to_string(def.resGen[def.resourceFocus] / cityDefs().resourceUnitScale));
        break;
    case Layout::Capacity: showAmount(std::to_string(def.invCapacity[CityContext::kStorageType])); break;
    case Layout::People: showAmount(std::to_string(def.populationImpact)); break;
    case Layout::Sign: UIUtil::setUIVisible(_header, "buildingtype", true); break;
    case Layout::Countdown: break; // with the progress
    }
    _setStatIcon();
}

void BuildingInfoIcon::showAmount(const std::string& amount) {
    if (!_buildingType) return;
    _buildingType->setVisible(true);
    _buildingType->gotoAndStop("iconamount");
    UIUtil::setUIText(_buildingType, "resourcenum_txt", amount);
}

void BuildingInfoIcon::colorAmount(bool canPay) {
    UIUtil::setUITextColor(_buildingType, "resourcenum_txt", amountColor(canPay));
}

void BuildingInfoIcon::_setStatIcon() {
    CityWindows::showSharedIcon(UIUtil::findUIElem<MovieClip>(_buildingType, "icn_resource"),
                                targetUnit->unitDef->workerIcon);
}

// ---- what runs in it

ActivityPtr BuildingInfoIcon::findProgressActivity() const {
    const CityUnitDef& def = *targetUnit->unitDef;
    const SGuid& id = targetUnit->unitGUID;
    if (def.hasSubType(CityUnitDef::kType_CityHall)) return _context->findActivityForUnit<ResearchActivity>(id);
    if (def.hasSubType(CityUnitDef::kType_Recycling)) return _context->findActivityForUnit<RecyclingActivity>(id);
    if (def.hasSubType(CityUnitDef::kType_Healing)) return _context->findActivityForUnit<HealVillagerActivity>(id);
    if (def.hasSubType(CityUnitDef::kType_Training)) return _context->findActivityForUnit<TrainingActivity>(id);
    if (def.hasSubType(CityUnitDef::kType_Relief)) return _context->findActivityForUnit<ReliefActivity>(id);
    return nullptr;
}

struct BuildingInfoIcon::Progress {
    std::string name, level, timeLeft;
    std::int64_t elapsed = 0, duration = 0; // s
    std::optional<CostSet> rushCost;        // none: it can't be rushed
};

void BuildingInfoIcon::showProgress(const Progress& progress) {
    _progressBar->setVisible(true);
    _progressBar->gotoAndStop(progress.rushCost ? "progress_hc" : "progress");
    UIUtil::setUIText(_progressBar, "buildingname_txt", progress.name);
    UIUtil::setUIText(_progressBar, "level_txt", progress.level);
    UIUtil::setUIText(_progressBar, "time_txt", progress.timeLeft);
    UIUtil::setProgressBar(UIUtil::findUIElem<MovieClip>(_progressBar, "progressbar"),
                           progress.duration > 0 ? float(progress.elapsed) / float(progress.duration) : 1);
    if (progress.rushCost) CityWindows::showGemPrice(*_rushButton, *progress.rushCost);
}

void BuildingInfoIcon::updateProgressBar() {
    if (!_progressBar) return;
    UIUtil::setUIVisible(_header, "building_inprogress", false);
    if (!_progressActivity || !targetUnit) return;
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    if (const auto* research = dynamic_cast<const ResearchActivity*>(_progressActivity.get())) {
        const std::int64_t elapsed = now - research->startTime, duration = research->getDurationSecs();
        showProgress({LocaleManager::text(research->researchDef->name),
                      LocaleManager::text("research_level_unlock", {{"level", research->researchDef->level}}),
                      UIUtil::formatHMS(duration - elapsed), elapsed, duration, research->getRushCost()});
    } else if (const auto* task = dynamic_cast<const AssignActionActivity*>(_progressActivity.get())) {
        const VillagerPtr villager = task->getActiveVillager();
        if (!villager || task->canCollect()) return;
        const auto* recycling = dynamic_cast<const RecyclingActivity*>(task);
        const std::int64_t duration = task->getDuration(*villager);
        showProgress({recycling ? LocaleManager::text(recycling->currentRecyclingType) : villager->name, "",
                      task->getTimeLeftAsString(), duration - task->getActualTimeLeft(), duration,
                      task->getRushCost()});
    } else if (const auto* relief = dynamic_cast<const ReliefActivity*>(_progressActivity.get())) {
        showRelief(*relief);
    }
}

// The hours of those who ask for help, or when the next ones will.
void BuildingInfoIcon::showRelief(const ReliefActivity& relief) {
    UIUtil::setUIVisible(_header, "buildingtype", false);
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    if (!relief.evt) {
        if (relief.pendingEvtStart < 1) showAmount(UIUtil::formatHMS(relief.getNextEventStart(now) - now));
        return;
    }
    const EventCycle cycle = relief.getCurrentEventCycle();
    const std::int64_t elapsed = now - cycle.time;
    if (cycle.duration > 0)
        showProgress({LocaleManager::text(relief.evt->name), "", UIUtil::formatHMS(cycle.duration - elapsed), elapsed,
                      cycle.duration});
}

// ---- every frame

void BuildingInfoIcon::onUpdate() {
    if (targetUnit && (workAt(*targetUnit) != _shownWork || targetUnit->temporary != _isRuin ||
                       findProgressActivity() != _progressActivity))
        setTarget(targetUnit);
    updateProgressBar();
    if (_showsCost && targetUnit) colorAmount(_context->canAffordCostSet(targetUnit->unitDef->cost));
    for (const BuildingButtonType type : _activeButtons) _updateButton(type);
}

void BuildingInfoIcon::_updateButton(BuildingButtonType type) {
    const auto found = _buttons.find(type);
    const BuildingUnit* unit = building();
    if (found == _buttons.end() || !unit) return;
    CustomButton& button = *found->second;
    const CityUnitDef& def = *unit->unitDef;
    const std::size_t people = unit->villagers.size();
    button.setEnabled(true);
    switch (type) {
    case INFO: {
        const Inventory& inventory = _context->inventory();
        button.setText(std::to_string(inventory.getCapacityUsed(CityContext::kStorageType)) + "/" +
                       std::to_string(inventory.getItemCapacity(CityContext::kStorageType)));
        break;
    }
    case OCCUPIED:
        button.setStatus(people > 0 ? "occupied" : "empty");
        button.setText(countText(std::min<std::size_t>(people, 1), def.maxVillagers));
        break;
    case POPULATION:
        button.setStatus("pop_" + std::to_string(std::min<std::size_t>(people, 3)));
        button.setText(countText(people, def.maxVillagers));
        break;
    case RUSH:
    case TIME: updateTimeButton(type, button); break;
    case UPGRADE:
        button.setStatus(unit->temporary || def.nextLevel ? "upgrade" : "max");
        button.setText(unit->temporary ? LocaleManager::text("building_reconstruct")
                       : def.nextLevel ? LocaleManager::text("city_next_rank", {{"level", def.level + 2}})
                                       : LocaleManager::text("building_upgrade_rank", {{"level", def.level + 1}}));
        break;
    case SCAVENGE: showReturn(button); break;
    case RESEARCH: { // it still answers, and tells why not
        const int needed = cityDefs().researchEnabledVillagerCount;
        const bool isOpen = _context->cityData.maxVillagerCount >= needed;
        const bool isAllDone = std::ranges::all_of(
            cityDefs().researchDefs, [this](const auto& entry) { return _context->hasResearch(entry.key); });
        button.setStatus(!isOpen ? "locked" : isAllDone ? "done" : "upgrade");
        if (!isOpen) button.setText(LocaleManager::text("city_people_needed", {{"pop", needed}}));
        break;
    }
    default: break;
    }
    if (_disabledButtons.contains(type)) button.setEnabled(false);
}

// When the next of those who are out will be back.
void BuildingInfoIcon::showReturn(const CustomButton& button) const {
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    std::int64_t next = 0;
    for (const auto& [id, activity] : _context->activities) {
        const bool isTrip = dynamic_cast<const ScavengeActivity*>(activity.get());
        const std::int64_t end = isTrip ? activity->getFinishTimeSecs() : 0;
        if (end > now && (next == 0 || end < next)) next = end;
    }
    const auto plate = UIUtil::findUIElem<MovieClip>(button.movieClip(), "content/back_in");
    if (!plate) return;
    plate->setVisible(next != 0);
    if (next != 0) UIUtil::setUIText(plate, "txt", UIUtil::formatHMS(next - now));
}

// Of what is made there, or of the villager who is busy there.
void BuildingInfoIcon::updateTimeButton(BuildingButtonType type, CustomButton& button) const {
    const BuildingUnit& unit = *building();
    bool isIdle = _context->getGameEvent() == CityBlockMode::RushProgress, isDone = false;
    std::string timeLeft;
    for (const ActivityPtr& activity : _context->getActivitiesForUnit(unit.unitGUID)) {
        const auto* production = type == RUSH ? dynamic_cast<const GenerationActivity*>(activity.get()) : nullptr;
        const auto* task = type == TIME ? dynamic_cast<const AssignActionActivity*>(activity.get()) : nullptr;
        if (unit.villagers.empty())
            isIdle = true;
        else if (production && production->canCompleteAction(ServerClock::getOffsetNowFrame(), true))
            isDone = true;
        else if (production && production->paused)
            isIdle = true;
        else if (production)
            timeLeft = production->getProductionTimeLeftAsString();
        else if (task && task->canCollect())
            isDone = true;
        else if (task)
            timeLeft = task->getTimeLeftAsString();
        else if (activity->getFinishTimeSecs() == 0)
            isIdle = true;
    }
    button.setEnabled(!isIdle);
    button.setStatus(isIdle ? "timeoff" : isDone ? "timedone" : "timeon");
    button.setText(isIdle ? "" : isDone ? LocaleManager::text("complete_activity_time") : timeLeft);
}

// ---- for tutorials

void BuildingInfoIcon::enableButtons() {
    _disabledButtons.clear();
    setTarget(targetUnit);
}

void BuildingInfoIcon::unHideButtons() {
    _hiddenButtons.clear();
    setTarget(targetUnit);
}

void BuildingInfoIcon::hideButtonType(BuildingButtonType type, bool hidden) {
    if (hidden) {
        _hiddenButtons.insert(type);
    } else {
        _hiddenButtons.erase(type);
        setTarget(targetUnit);
    }
}

void BuildingInfoIcon::disableButtonType(BuildingButtonType type, bool disabled) {
    if (disabled) {
        _disabledButtons.insert(type);
    } else {
        _disabledButtons.erase(type);
        _updateButton(type);
    }
}

} // namespace ZOL
