// The people of the city: who was tapped, who was put somewhere, and what happens to them.
#include "city/activities/VillagerGenActivity.h"
#include "city/activities/VillagerTasks.h"
#include "city/portraits/VillagerScreenUtil.h"
#include "city/scene/BuildingUnit.h"
#include "city/scene/CityFigures.h"
#include "city/scene/CityWorkerIcons.h"
#include "city/screen/CityScreen.h"
#include "city/state/CityContext.h"
#include "city/villagers/ScavengerLocationScreen.h"
#include "city/villagers/VillagerCardFullscreen.h"
#include "city/villagers/VillagerPanel.h"
#include "city/villagers/VillagerReviveScreen.h"
#include "city/villagers/WorkerInfoScreen.h"
#include "city/windows/CityNPCInfoScreen.h"
#include "city/windows/CityWindows.h"
#include "ui/LocaleManager.h"
#include "ui/NotificationQueueScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

using movie::MovieClip;

namespace {

ObjectRef nameOf(const Villager& villager) { return ASObject::make({{"name", villager.name}}); }

MovieClipPtr part(const WorldSpaceIcon& card, const char* path) {
    return UIUtil::findUIElem<MovieClip>(card.movieClip, path);
}

constexpr int kNpcFrame = 4; // among those of the rarities

std::function<bool()> isCollected(const ActivityPtr& task) {
    return [task = std::dynamic_pointer_cast<AssignActionActivity>(task)] { return !task || !task->canCollect(); };
}

} // namespace

// ---- selected

void CityScreen::_selectUnit(CityUnit* unit) {
    _selectedUnit = unit;
    if (auto* npc = dynamic_cast<NpcUnit*>(unit)) return _showNpcSelect(*npc);
    auto* figure = dynamic_cast<VillagerUnit*>(unit);
    if (!figure || !figure->villager) return;
    const VillagerPtr villager = figure->villager;
    if (villager->isDead()) {
        _city->deselectUnit();
        addChild(VillagerReviveScreen::factory(*_city, villager));
        return;
    }
    _city->selectUnit(figure); // once more: the camera goes there
    if (!_context->villagerLevelUp(*villager)) _showVillagerSelect(*figure);
}

void CityScreen::showCard(WorldSpaceIcon& card, CityUnit& unit) {
    card.targetUnit = &unit;
    card.valid = true;
    card.setVisible(true);
    card.movieClip->mouseEnabled = true;
}

void CityScreen::hideCard(const std::shared_ptr<WorldSpaceIcon>& card) {
    card->setVisible(false);
    card->movieClip->mouseEnabled = false;
    card->resetTarget();
}

void CityScreen::_showVillagerSelect(VillagerUnit& unit) {
    const VillagerPtr villager = unit.villager;
    const WorldSpaceIcon& card = *_workerStatsIcon;
    const auto write = [&card](const char* path, const std::string& words) {
        UIUtil::setUIText(card.movieClip, path, words);
    };
    write("workername_txt/civilianname_txt", villager->firstName);
    write("levelnum_txt", LocaleManager::text("villager_info_lvl_number", {{"level", villager->level + 1}}));
    write("lvl_txt", LocaleManager::text("villager_info_lvl"));
    VillagerScreenUtil::updateHealth(villager, part(card, "health"));
    VillagerScreenUtil::updateStars(part(card, "stars"), villager->rank + 1);
    const std::string* stat =
        villager->archetype && !villager->archetype->stat.empty() ? &villager->archetype->stat.front() : nullptr;
    const StatDef* statDef = stat ? cityDefs().getStatDef(*stat) : nullptr;
    write("stat/statnum_txt", stat ? std::to_string(villager->stats[*stat]) : "");
    CityWindows::showSharedIcon(part(card, "stat/icn_stat"), statDef ? statDef->icon : "");
    CityWindows::showSharedIcon(part(card, "icn_type"), villager->activity   ? cityDefs().scavengingIcon
                                                        : villager->unitType ? villager->unitType->workerIcon
                                                                             : "");
    using Dot = CallToActionDotUtil::State;
    CallToActionDotUtil::GetRedDotAndSetState(card.movieClip, villager->gateUnit ? Dot::ON : Dot::OFF,
                                              "CityScreenVillager" + villager->name, "cta");
    if (const auto frame = part(card, "frame")) frame->gotoAndStop(cityDefs().getRarityFrame(villager->rarity));

    if (_workerIcon && _workerIcon->unit != &unit)
        _city->cityIcons->removeVillagerIcon(std::exchange(_workerIcon, nullptr));
    if (!_workerIcon) _workerIcon = _city->cityIcons->addVillagerToIcons(&unit);
    _city->cityIcons->flushPendingVillagers();
    CityWorkerIconsHelper::replaceMovieClipWithBitmapFromIcon(part(card, "icn_worker").get(), _workerIcon);

    auto info =
        UIUtil::createButton(card.movieClip, "info_btn", LocaleManager::text("INFO"), [this] { _workerInfoClicked(); });
    info->soundEnabled = "kUICardInfo";
    UIUtil::keepButton(std::move(info));
    showCard(*_workerStatsIcon, unit);
}

void CityScreen::_hideVillagerSelect() {
    hideCard(_workerStatsIcon);
    if (_workerIcon) _city->cityIcons->removeVillagerIcon(std::exchange(_workerIcon, nullptr));
}

void CityScreen::_showNpcSelect(NpcUnit& unit) {
    if (!unit.npcDef) return;
    const WorldSpaceIcon& card = *_npcIcon;
    UIUtil::setUIText(card.movieClip, "workername_txt/civilianname_txt", LocaleManager::text(unit.npcDef->name));
    for (const char* none : {"levelnum_txt", "lvl_txt", "health", "stars", "stat", "icn_type"})
        UIUtil::setUIVisible(card.movieClip, none, false);
    if (const auto frame = part(card, "frame")) frame->gotoAndStop(cityDefs().getRarityFrame(kNpcFrame));
    CityWindows::showSharedIcon(part(card, "icn_worker"), unit.npcDef->icon);
    UIUtil::keepButton(
        UIUtil::createButton(card.movieClip, "info_btn", LocaleManager::text("INFO"), [this] { _npcInfoClicked(); }));
    showCard(*_npcIcon, unit);
}

void CityScreen::_workerInfoClicked() {
    const auto* figure = dynamic_cast<const VillagerUnit*>(_selectedUnit.get());
    if (!figure || !figure->villager) return;
    const VillagerPtr villager = figure->villager;
    _hideVillagerSelect();
    addChild(WorkerInfoScreen::factory(*_city, villager, whileAlive(this, [this] { _city->deselectUnit(); })));
}

void CityScreen::_npcInfoClicked() {
    auto* npc = dynamic_cast<NpcUnit*>(_selectedUnit.get());
    if (!npc) return;
    _city->deselectUnit(); // so that a tap chooses him again
    addChild(CityNPCInfoScreen::factory(*npc));
}

// ---- all of them

void CityScreen::villagerClick() {
    destroyChildren();
    _city->deselectUnit();
    addChild(VillagerPanel::factory(*_city, whileAlive(this, [this](const VillagerPtr& villager) {
        if (villager) _city->show(villager->id);
    })));
}

// ---- put into a building where he is asked what to do

void CityScreen::onVillagerDragAssign(CityUnit* unit, const VillagerPtr& villager, bool) {
    if (!unit || !villager || !unit->unitDef->onlyAssignWhenActive()) return;
    if (unit->unitDef->hasSubType(CityUnitDef::kType_Scavenging))
        addChild(ScavengerLocationScreen::factory(*_city, villager));
    else if (const ScreenPtr window = askForTask(
                 unit->unitGUID, villager, [&](const std::string& reason) { refuse(reason, unit); }, [] {}))
        addChild(window);
}

// ---- what happens to them

void CityScreen::onVillagerLevelUp(VillagerEvent& evt) {
    const CityUnit* unit = _city->getUnit(evt.villager->id);
    if (!unit || !isNavFocus()) return;
    const Vec2& beside = cityDefs().villagerLevelUpNotificationOffset;
    addNotification(LocaleManager::text("villager_level_up", {{"lev", evt.villager->level + 1}}), Tone::Good, unit,
                    {beside.x, beside.y});
    if (const auto* notices = NotificationQueueScreen::getScreen()) {
        constexpr float kAboveMiddle = 0.7f;
        const movie::Point middle = notices->getDefaultPos();
        _levelNotice = std::make_unique<VillagerNotification>(notices->getMovieClip(), evt.villager);
        _levelNotice->movieClip()->setPosition(middle.x, middle.y * kAboveMiddle);
    }
}

void CityScreen::onVillagerDead(VillagerEvent& evt) {
    _news->_queueNotification(cityDefs().villagerDeathAlert, nameOf(*evt.villager), [villager = evt.villager] {
        return !villager->isDead() || !VillagerScreenUtil::isInCity(*villager);
    });
}

// "2/3": he has his place, and there is room for another one.
void CityScreen::_onVillagerAssigned(VillagerAssignEvent& evt) {
    const CityUnit* building = evt.unit ? _city->getUnit(evt.unit->unitGUID) : nullptr;
    if (!building || building->unitDef->maxVillagers <= 0 || !isNavFocus()) return;
    const auto workers = std::ranges::count_if(_context->villagers, [&](const auto& entry) {
        return entry.value->unit == building->unitGUID && !entry.value->isDead();
    });
    addNotification(
        LocaleManager::text("villager_panel_count", {{"villagers", workers}, {"max", building->unitDef->maxVillagers}}),
        Tone::Good, building);
}

void CityScreen::_onVillagerRewarded(VillagerEvent& evt) {
    ScreenManager& screens = *ScreenManager::instance();
    if (auto* open = screens.getFirstScreen<VillagerCardFullscreen>())
        open->queueVillager(evt.villager);
    else
        screens.addScreenAtNav(VillagerCardFullscreen::factory(*_city, evt.villager));
}

void CityScreen::_onActivityUpdated(ActivityEvent& evt) {
    const auto* arrivals = dynamic_cast<const VillagerGenActivity*>(evt.activity.get());
    if (!arrivals || !arrivals->hasNewVillager) return;
    _news->_queueNotification(cityDefs().survivorArrivalAlert, nullptr, [this] {
        const auto gate = _context->findActivityOfType<VillagerGenActivity>();
        return !gate || gate->genVillagers.empty();
    });
    playSound("kCityWorkerArrived");
}

void CityScreen::_onHireFail(CityHireEvent& evt) {
    playSound("kCSPopulationLimit");
    const auto tell = [this](const std::string& key, const char* obstacle) {
        _showCallToActionPopup(LocaleManager::text(key + "_hdr"), LocaleManager::text(key + "_body"),
                               LocaleManager::text(key + "_action"), tutorialFor(obstacle));
    };
    switch (evt.result) {
    case AttempHireResults::REACHED_POPULATION_MAX: return tell("hire_fail_pop", "housing");
    case AttempHireResults::UNPOWERED: return tell("hire_fail_gate", "power");
    default: addNotification(LocaleManager::text("hire_fail_notif"), Tone::Bad);
    }
}

void CityScreen::_onScavengeReadyToCollect(VillagerActivityEvent& evt) {
    _news->_queueNotification(cityDefs().scavengeCollectReadyAlert, nameOf(*evt.villager),
                              [this, trip = evt.activity] { return !_context->activities.find(trip->id); });
}

void CityScreen::_onHealingCompleted(VillagerActivityEvent& evt) {
    _news->_queueNotification(cityDefs().healingCompletedAlert, nameOf(*evt.villager), isCollected(evt.activity));
}

void CityScreen::_onTrainingCompleted(VillagerActivityEvent& evt) {
    _news->_queueNotification(cityDefs().trainingCompletedAlert, nameOf(*evt.villager), isCollected(evt.activity));
}

} // namespace ZOL
