// What the selected building offers: its round buttons, and why something can't be done yet.
#include "city/activities/ReliefActivity.h"
#include "city/activities/VillagerTasks.h"
#include "city/inventory/InventoryScreen.h"
#include "city/portraits/VillagerScreenUtil.h"
#include "city/scene/BuildingUnit.h"
#include "city/scene/CityFigures.h"
#include "city/screen/CityScreen.h"
#include "city/state/CityContext.h"
#include "city/villagers/ReliefEventScreen.h"
#include "city/villagers/ScavengeDeckScreen.h"
#include "city/villagers/TrainingScreen.h"
#include "city/villagers/WorkerAssignScreen.h"
#include "city/windows/BuildingInfoScreen.h"
#include "city/windows/BuildingUpgradeScreen.h"
#include "city/windows/CityWindows.h"
#include "city/windows/ProjectsScreen.h"
#include "city/windows/ResearchMenuScreen.h"
#include "core/Culture.h"
#include "store/CurrencyConfirmScreen.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

using CityWindows::coins;

void CityScreen::bindActions() {
    struct Action {
        BuildingInfoIcon::BuildingButtonType type;
        const char *clip, *status;
        void (CityScreen::*press)();
        void (CityScreen::*refused)() = nullptr; // only lessons disable the others
    };
    using B = BuildingInfoIcon;
    constexpr Action kActions[] = {
        {B::INFO, "btn_HUDCircle_Info", "active", &CityScreen::onInfoButtonPress},
        {B::OCCUPIED, "btn_HUDCircle_Occupied", "empty", &CityScreen::onPopButtonPress},
        {B::POPULATION, "btn_HUDCircle_Population", "pop_0", &CityScreen::onPopButtonPress},
        {B::RUSH, "btn_HUDCircle_Rush", "timeoff", &CityScreen::onRushButtonPress, &CityScreen::tellWhyIdle},
        {B::TIME, "btn_HUDCircle_Time", "timeoff", &CityScreen::onTimeButtonPress, &CityScreen::tellWhyIdle},
        {B::UPGRADE, "btn_HUDCircle_Upgrade", "upgrade", &CityScreen::onUpgradeButtonPress},
        {B::TRASH, "btn_HUDCircle_Trash", "active", &CityScreen::onDebrisButtonPress},
        {B::COMBAT, "btn_HUDCircle_CA", "active", &CityScreen::onLoopButtonPressed},
        {B::SHOOTER, "btn_HUDCircle_SH", "active", &CityScreen::onLoopButtonPressed},
        {B::SCAVENGE, "btn_HUDCircle_Scavenging", "upgrade", &CityScreen::onScavengeButtonPress},
        {B::QUESTS, "btn_HUDCircle_Quests", "active", &CityScreen::onQuestButtonPress},
        {B::CLEAR_RUBBLE, "btn_HUDCircle_Trash", "active", &CityScreen::onClearRubblePress},
        {B::RESEARCH, "btn_HUDCircle_Research", "upgrade", &CityScreen::onResearchPress},
        {B::RELIEF, "btn_HUDCircle_ReliefEvent", "active", &CityScreen::onReliefPress}};
    const auto call = [this](void (CityScreen::*method)()) {
        return [this, method] {
            if (method) (this->*method)();
        };
    };
    for (const Action& action : kActions)
        _buildingInfo->initButtonClip(action.type, action.clip, call(action.press), action.status,
                                      call(action.refused));
    _buildingInfo->initNameButton([this] { showBuilding(true); });
    _buildingInfo->initTrashButton([this] { onTrashButtonPress(); });
    _buildingInfo->initRushButton([this] { onTimeButtonPress(); });
}

// ---- which building

// A ruin and rubble lead straight to their own questions.
void CityScreen::_showUnitContext(CityUnit* unit) {
    _contextUnit = unit;
    auto* building = dynamic_cast<BuildingUnit*>(unit);
    if (!building) return;
    if (building->shouldShowLock()) {
        if (building->temporary)
            onReconstructButtonPress(*building);
        else
            onBuildingLockedPress(*building);
        return;
    }
    if (building->unitDef->hasSubType(CityUnitDef::kType_Debris)) {
        for (const auto& rubble : _city->buildings)
            if (rubble && rubble->unitDef->hasSubType(CityUnitDef::kType_Rubble) && rubble->isWithinGrid(*building))
                return onBuildingLockedPress(*rubble);
    }
    _buildingInfo->setTarget(building);
}

// ---- windows

// All about the building: in a school that stands, who learns there.
void CityScreen::showBuilding(bool slidesIn) {
    auto* building = dynamic_cast<BuildingUnit*>(_contextUnit.get());
    if (!building) return;
    const auto openNext = whileAlive(this, [this] { showBuilding(false); });
    if (_context->findActivityForUnit<TrainingActivity>(building->unitGUID))
        addChild(TrainingScreen::factory(*_city, *building, openNext));
    else
        addChild(BuildingInfoScreen::factory(*building, slidesIn, openNext));
}

void CityScreen::onInfoButtonPress() { addChild(InventoryScreen::factory()); }

void CityScreen::onPopButtonPress() {
    if (auto* building = dynamic_cast<BuildingUnit*>(_contextUnit.get())) openWorkerAssignScreen(*building);
}

void CityScreen::openWorkerAssignScreen(BuildingUnit& target) {
    addChild(WorkerAssignScreen::factory(
        *_city, target, whileAlive(this, [this](BuildingUnit& next) { openWorkerAssignScreen(next); })));
}

void CityScreen::onLoopButtonPressed() {
    if (!_contextUnit) return;
    const bool isCombat = _contextUnit->unitDef->hasSubType(CityUnitDef::kType_Combat);
    if (!isCombat && !_contextUnit->unitDef->hasSubType(CityUnitDef::kType_Shooter)) return;
    if (auto* hub = ScreenManager::instance()->getFirstScreen<HubScreen>())
        hub->requestTabChangeAllowInterstitial(isCombat ? HubScreen::State_Combat : HubScreen::State_Shoot);
}

void CityScreen::onQuestButtonPress() {
    addChild(ProjectsScreen::factory(whileAlive(this, [this] { _city->deselectUnit(); })));
}

void CityScreen::objectivesButtonClick() {
    if (_buildMode) _cancelPlaceUnit();
    onQuestButtonPress();
}

void CityScreen::onScavengeButtonPress() { addChild(ScavengeDeckScreen::factory(*_city)); }

void CityScreen::onReliefPress() {
    const auto relief = _context->findActivityOfType<ReliefActivity>();
    if (relief && relief->evt)
        addChild(ReliefEventScreen::factory(*_city, relief));
    else
        addNotification(LocaleManager::text("relief_worldspace_unavailable"), Tone::Bad);
}

void CityScreen::onResearchPress() {
    const int needed = cityDefs().researchEnabledVillagerCount;
    if (_context->cityData.maxVillagerCount < needed)
        _showCallToActionPopup(LocaleManager::text("research_fail_pop_hdr"),
                               LocaleManager::text("research_fail_pop_body", {{"pop", needed}}),
                               LocaleManager::text("research_fail_pop_action"), tutorialFor("population"));
    else if (_selectedUnit && _selectedUnit->unitDef->hasSubType(CityUnitDef::kType_Research))
        addChild(ResearchMenuScreen::factory(_selectedUnit->unitGUID));
}

// ---- building, clearing, tearing down

void CityScreen::onUpgradeButtonPress() {
    if (!_selectedUnit) return;
    auto* building = dynamic_cast<BuildingUnit*>(_selectedUnit.get());
    if (building && building->temporary) return onReconstructButtonPress(*building);
    const SGuid& id = _selectedUnit->unitGUID;
    const std::string reason = CityWindows::upgradeRefusal(id);
    if (reason.empty())
        addChild(BuildingUpgradeScreen::factory(id));
    else if (_context->canUpgradeCityUnit(id) == CityActionResult::PopulationLow)
        _showCallToActionPopup(LocaleManager::text("upgrade_failed_header"), reason,
                               LocaleManager::text("upgrade_failed_action"), tutorialFor("population"));
    else
        refuse(reason);
}

std::string CityScreen::tutorialFor(const char* obstacle) { return cityDefs().tutorials[obstacle]; }

void CityScreen::confirmCost(const std::string& heading, const char* body, const char* title, const CityUnitDef& def,
                             std::function<void()> onYes) {
    const std::int64_t cost = coins(def.cost);
    addChild(CurrencyConfirmScreen::factory(
        {.heading = LocaleManager::text(heading),
         .body = LocaleManager::text(body, {{"cost", std::to_string(cost)}, {"pop", def.reqVillagers}}),
         .buttons = CurrencyConfirmScreen::OkSC | CurrencyConfirmScreen::Close,
         .currencyTitle = LocaleManager::text(title),
         .currencyType = Button::Currency::CS,
         .currencyAmount = cost,
         .onYes = std::move(onYes)}));
}

void CityScreen::onReconstructButtonPress(BuildingUnit& ruin) {
    const CityUnitDef& def = *ruin.unitDef;
    if (_context->cityData.maxVillagerCount < def.reqVillagers)
        return _showCallToActionPopup(LocaleManager::text("reconstruct_failed_header"),
                                      LocaleManager::text("reconstruct_failed_population", {{"pop", def.reqVillagers}}),
                                      LocaleManager::text("reconstruct_failed_action"), tutorialFor("population"));
    confirmCost("reconstruct_heading", "reconstruct_body", "building_reconstruct", def,
                whileAlive(this, [this, held = CityUnitRef(&ruin)] {
                    if (held) _city->buildTemporaryUnit(*held);
                }));
}

void CityScreen::onBuildingLockedPress(BuildingUnit& rubble) {
    if (!rubble.unitDef->hasSubType(CityUnitDef::kType_Rubble)) return;
    const CityUnitDef& def = *rubble.unitDef;
    const SGuid id = rubble.unitGUID;
    _city->deselectUnit();
    std::string reason, tutorial;
    switch (_context->canClearRubble(id)) {
    case CityActionResult::Ok:
        return confirmCost("clear_rubble_header", "clear_rubble_body", "clear_rubble_header", def,
                           whileAlive(this, [this, id] { _context->clearRubble(id); }));
    case CityActionResult::InvalidUnit: // one stage after the other
        reason = LocaleManager::text("clear_rubble_failed_order");
        tutorial = tutorialFor("rubble_order");
        break;
    case CityActionResult::PopulationLow:
        reason = LocaleManager::text("clear_rubble_failed_population", {{"pop", def.reqVillagers}});
        tutorial = tutorialFor("population");
        break;
    default: return refuse(LocaleManager::text("upgrade_failed_busy"));
    }
    _showCallToActionPopup(LocaleManager::text("clear_rubble_failed_header"), reason,
                           LocaleManager::text("clear_rubble_failed_action"), tutorial);
}

void CityScreen::onDebrisButtonPress() {
    if (!_selectedUnit || !_selectedUnit->unitDef->hasSubType(CityUnitDef::kType_Debris)) return;
    const CityActionResult result = _context->canClearDebris(_selectedUnit->unitGUID);
    if (result == CityActionResult::Ok)
        _context->clearDebris(_selectedUnit->unitGUID);
    else if (result == CityActionResult::PopulationLow)
        _showCallToActionPopup(
            LocaleManager::text("clear_debris_failed_header"),
            LocaleManager::text("clear_debris_failed_population", {{"pop", _selectedUnit->unitDef->reqVillagers}}),
            LocaleManager::text("clear_debris_failed_action"), tutorialFor("population"));
    else if (result == CityActionResult::DuplicateAction)
        refuse(LocaleManager::text("upgrade_failed_busy"));
}

void CityScreen::onClearRubblePress() {
    if (_selectedUnit && _selectedUnit->unitDef->hasSubType(CityUnitDef::kType_Rubble))
        _context->clearRubble(_selectedUnit->unitGUID);
}

void CityScreen::onTrashButtonPress() {
    if (!_selectedUnit || refuseWhileBlocked()) return;
    if (VillagerScreenUtil::handleActionResult(_context->canDemolishCityUnit(_selectedUnit->unitGUID))) return;
    const CityUnitDef& def = *_selectedUnit->unitDef;
    const CostSet another = _context->_getUnitBuildCost(def, _context->cityDef.countUnits(def.type) - 1);
    const std::string refund = Culture::number(def.refund.cSoftC().val), cost = Culture::number(coins(another));
    std::string body = LocaleManager::text("city_demolish_confirm_body", {{"refund", refund}, {"cost", cost}});
    if (!def.resMax.empty()) body += " " + LocaleManager::text("city_demolish_confirm_store");
    UIUtil::ConfirmationPanel(this, LocaleManager::text("city_demolish_confirm_hdr"), body,
                              whileAlive(this, [this, asked = _selectedUnit] {
                                  if (!asked || asked != _city->selectedUnit() || refuseWhileBlocked()) return;
                                  VillagerScreenUtil::handleActionResult(_context->demolishCityUnit(asked->unitGUID));
                              }));
}

// ---- why not

// An extra shift, or the clock of a task, that can't be pressed.
void CityScreen::tellWhyIdle() {
    const auto* building = dynamic_cast<const BuildingUnit*>(_selectedUnit.get());
    if (!building || refuseWhileBlocked()) return;
    refuse(LocaleManager::text(building->villagers.empty() ? "city_nobody_here" : "city_error_unpowered"));
}

// Its button leads to the way out, if there is a tutorial for it and no lesson leads the player already.
void CityScreen::_showCallToActionPopup(const std::string& header, const std::string& body, const std::string& action,
                                        const std::string& tutorial) {
    const auto onAnswer = [tutorial](unsigned answer) {
        if (answer == PopupScreen::kActionOK) CityWindows::showWay(tutorial);
    };
    if (tutorial.empty() || CityWindows::isLessonActive()) {
        PopupScreen::showMessage(header, body, onAnswer, PopupScreen::kShowOKButton);
        return;
    }
    const auto popup =
        PopupScreen::showMessage(header, body, onAnswer, PopupScreen::kShowCancelButton | PopupScreen::kShowOKButton);
    if (Button* ok = popup->button(PopupScreen::kShowOKButton)) ok->setText(action);
}

} // namespace ZOL
