// New buildings that are placed, and buildings and people that are moved.
#include "city/activities/VillagerGenActivity.h"
#include "city/portraits/VillagerScreenUtil.h"
#include "city/scene/BuildingUnit.h"
#include "city/screen/CityScreen.h"
#include "city/state/CityContext.h"
#include "city/windows/BuildPanel.h"
#include "city/windows/CityWindows.h"
#include "core/Round.h"
#include "defs/TutorialInterests.h"
#include "platform/engine/drawing/Display.h"
#include "render/camera/GameCamera.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using movie::MovieClip;
using DragState = VillagerUnit::DragState;

namespace {

constexpr const char* kCompared = "worker_selected_popup_info";

} // namespace

// ---- choosing

void CityScreen::_onBuildClicked() {
    if (refuseWhileBlocked()) return;
    if (_buildMode)
        _cancelPlaceUnit();
    else
        _city->deselectUnit();
    addChild(BuildPanel::factory([this](const CityUnitDef& def) { return _city->hasRoomFor(def); },
                                 whileAlive(this, [this](const CityUnitDef& def) { _onBuildingSelected(def); }), {}));
    UiEvents::onInterest(TutorialInterests::kBuildPanelLaunched, nullptr);
    playSound("kCSBuildIconSelect");
}

void CityScreen::_onBuildingSelected(const CityUnitDef& def) {
    if (_buildMode) return;
    beginBuildUnit(def.type);
    UiEvents::onInterest(TutorialInterests::kBuildingDragged, nullptr);
}

// In the middle of what the player sees.
void CityScreen::beginBuildUnit(const std::string& type) {
    const CityUnitDef* def = cityDefs().getUnitDef(type, 0);
    if (!def) return;
    const Vector3 middle = GameCamera::instance()->screenToWorld(float(engine::Display::width()) / 2,
                                                                 float(engine::Display::height()) / 2, 0);
    const CityGrid& grid = _city->grid;
    const auto cell = [](float centre, int size, int least, int most) {
        return std::clamp(Round::towardZero<int>(centre - float(size) / 2), least, most);
    };
    std::vector<SGuid> guids;
    CityUnit* unit = _city->buildUnit(guids, *def, cell(middle.x, def->gridWidth, grid.xMin, grid.xMax),
                                      cell(middle.z, def->gridLength, grid.zMin, grid.zMax), false);
    if (unit) {
        _buildMode = true;
        _buildGuids = std::move(guids);
        _showBuildOptions(*unit, true);
    } else if (cityDefs().buildersEnabled && _context->getFreeBuilders() <= 0) {
        PopupScreen::showMessage(LocaleManager::text("Construction"), LocaleManager::text("Not enough builders"), {},
                                 PopupScreen::kShowOKButton);
    }
}

// ---- placing

void CityScreen::_showBuildOptions(CityUnit& unit, bool sticky) {
    _buildConfirmDialog->targetUnit = &unit;
    _buildConfirmDialog->setVisible(true);
    _buildConfirmDialog->movieClip->mouseEnabled = true;
    _buildConfirmDialog->movieClip->gotoAndStop(sticky ? "confirm" : "init");
    CityWindows::showPrice(*_buildConfirmButton, _context->getUnitBuildCost(*unit.unitDef));
    _updateBuildConfirm(unit);
}

void CityScreen::_updateBuildConfirm(const CityUnit& unit) {
    const bool isFree = _city->gridPositionEmpty(unit);
    _buildConfirmButton->setEnabled(isFree);
    _buildConfirmButton->setText(LocaleManager::text(isFree ? "build_confirm_buy" : "build_confirm_blocked"));
}

void CityScreen::_confirmPlaceUnit() {
    if (!_buildMode || !_selectedUnit || !_city->canPlaceUnitAtPos(*_selectedUnit)) return;
    if (_city->canAffordUnit(*_selectedUnit)) playSound("kCSSoftBuyDeploy");
    // Without the price the building stays in the player's hand.
    _city->placeUnit(*_selectedUnit, _buildGuids)->done(whileAlive(this, [this] { _finishPlaceUnit(); }));
}

void CityScreen::_finishPlaceUnit() {
    _city->cancelMoveUnit(true); // if it hasn't ended yet
    _buildMode = false;
    _buildGuids.clear();
}

void CityScreen::_cancelPlaceUnit() {
    if (!_selectedUnit) UiEvents::onInterest(TutorialInterests::kBuildingCancel, nullptr); // else its move's end tells
    _city->cancelMoveUnit(true);
    _buildMode = false;
    _buildGuids.clear();
}

// ---- selection

void CityScreen::onUnitSelected(CityUnit* unit) {
    if (const auto timer = _icons->_findWorldIcon(unit, CityIconDef::kType_Timer))
        timer->movieClip->gotoAndPlay("open");
    _showUnitContext(unit);
    if (_city->selectedUnit() != unit) return; // a ruin lets go of itself
    if (unit && isWaitingForRoom(*unit)) refuse(LocaleManager::text("city_stores_full"));
    if (unit && _buildingInfo->targetUnit == unit) unit->tryFocusCamera(); // so that there is room around it
    _selectUnit(unit);
}

void CityScreen::onUnitDeselected(CityUnit* unit) {
    if (const auto timer = _icons->_findWorldIcon(unit, CityIconDef::kType_Timer))
        timer->movieClip->gotoAndPlay("close");
    _deselectUnit();
}

void CityScreen::_deselectUnit() {
    _hideVillagerSelect();
    hideCard(_npcIcon);
    hideCard(_buildingInfo);
    _selectedUnit = _contextUnit = nullptr;
}

// ---- moving

void CityScreen::onMoveUnitBegin(CityUnit* unit, bool manual, bool sticky) {
    const CityUnitRef moved = unit;
    destroyChildren();
    if (!moved) return;
    if (moved->isVillager()) {
        _statCompare->targetUnit = moved;
        _statCompare->setVisible(true);
        _statCompare->movieClip->gotoAndStop("open");
        UIUtil::setUIVisible(_statCompare->movieClip, kCompared, false);
        return;
    }
    _selectUnit(moved);
    if (manual) _showBuildOptions(*moved, sticky);
}

void CityScreen::onMoveUnitEnd(CityUnit* unit, bool valid) {
    _deselectUnit();
    if (unit && unit->preview) { // taken away, by whatever has ended its move
        _buildMode = false;
        _buildGuids.clear();
        UiEvents::onInterest(TutorialInterests::kBuildingCancel, ASObject::make({{"target", unit->unitDef->type}}));
    } else if (const auto* building = dynamic_cast<const BuildingUnit*>(unit); building && !_buildMode) {
        if (valid) _context->moveCityUnit(building->unitGUID, building->x, building->z);
        playSound("kBuildingMoveEnd");
    }
    hideCard(_buildConfirmDialog);
    _isComparing = false; // without its sound: the drop has one
    hideCard(_statCompare);
}

void CityScreen::onMoveUnitPosition(CityUnit* unit, bool) {
    if (!unit) return;
    if (_buildMode || unit->preview) _updateBuildConfirm(*unit);
    auto* figure = dynamic_cast<VillagerUnit*>(unit);
    if (!figure || !figure->villager || figure->getVisualState() != VillagerUnit::VisualState::Normal) return;
    BuildingUnit* under = _city->buildingUnder(*figure);
    DragState state = compareAt(under && !under->temporary ? under : nullptr, figure->villager);
    if (figure->temporary && _city->isInBoundsForHire(*figure)) { // he waits at the gate
        const auto arrivals = _context->findActivityOfType<VillagerGenActivity>();
        const bool isWelcome =
            arrivals && arrivals->canHireVillager(_city.get(), figure->villager->id) == AttempHireResults::OK;
        state = isWelcome ? DragState::Success : DragState::Failure;
    }
    figure->setDragOutline(state);
}

// ---- what a villager would change in a building

DragState CityScreen::compareAt(BuildingUnit* building, const VillagerPtr& villager) {
    const auto none = [this](DragState state) {
        _hideStatCompare();
        return state;
    };
    if (building && building->unitGUID == villager->unit) return none(DragState::Normal); // where he works already
    const MovieClipPtr info = UIUtil::findUIElem<MovieClip>(_statCompare->movieClip, kCompared);
    if (!building) {
        if (!villager->unit) return none(DragState::Normal);
        const bool mayLeave = _context->canUnassignVillager(villager.get(), true);
        _showStatCompare("message");
        UIUtil::setUIText(info, "message", LocaleManager::text(mayLeave ? "worker_drag_leave" : "worker_drag_stay"));
        return mayLeave ? DragState::Normal : DragState::Failure;
    }
    const CityUnitDef& def = *building->unitDef;
    if ((def.maxVillagers > 0 || def.onlyAssignWhenActive()) && _context->unitIsConstructing(building->unitGUID)) {
        _showStatCompare("message");
        UIUtil::setUIText(info, "message", LocaleManager::text("worker_drag_constructing"));
        return DragState::Failure;
    }
    const auto showHealth = [&] {
        _showStatCompare("healing");
        VillagerScreenUtil::updateHealth(villager, UIUtil::findUIElem<MovieClip>(info, "hearts"));
    };
    const bool isFull = int(building->villagers.size()) >= def.maxVillagers,
               isBusy = _context->villagerIsBusy(villager.get(), true);
    if (def.hasSubType(CityUnitDef::kType_Scavenging)) {
        if (isBusy) return none(DragState::Failure);
        showHealth();
        return DragState::Success;
    }
    if (def.maxVillagers == 0) return none(DragState::Normal);
    if (isBusy) {
        _showStatCompare("message");
        UIUtil::setUIText(info, "message", LocaleManager::text("worker_drag_stay"));
        return DragState::Failure;
    }
    if (def.bindVillagers && isFull) return none(DragState::Failure);
    if (def.onlyAssignWhenActive()) {
        if (def.hasSubType(CityUnitDef::kType_Healing)) {
            showHealth();
        } else {
            _showStatCompare("training");
            GlobalUI::updateStars(UIUtil::findUIElem<MovieClip>(info, "rank"), villager->rank + 1, villager->rank + 2,
                                  5, true);
        }
        return !isFull && building->powered() ? DragState::Success : DragState::Failure;
    }
    if (def.primaryStats.empty() && def.secondaryStats.empty()) return DragState::Normal;
    compareStats(*building, *villager);
    return DragState::Success;
}

void CityScreen::compareStats(const BuildingUnit& building, const Villager& villager) {
    const MovieClipPtr info = UIUtil::findUIElem<MovieClip>(_statCompare->movieClip, kCompared);
    const VillagerPtr replaced = _city->getBuildingVillagerReplacement(building);
    if (replaced && !_context->canUnassignVillager(replaced.get(), true)) {
        _showStatCompare("message");
        UIUtil::setUIText(info, "message", LocaleManager::text("worker_drag_busy"));
        return;
    }
    _showStatCompare("compare");
    UIUtil::setUIText(info, "message", "");
    if (building.unitDef->primaryStats.empty()) return;
    const std::string& stat = building.unitDef->primaryStats.front();
    const std::int32_t own = villager.stats[stat], change = replaced ? own - replaced->stats[stat] : own;
    const auto delta = UIUtil::findUIElem<MovieClip>(info, "worker_stat_0/stat_delta");
    if (delta) delta->gotoAndStop(!replaced ? "default" : change > 0 ? "up" : "down");
    UIUtil::setUIText(delta, "stat_value_add", std::to_string(std::abs(change)));
    const StatDef* def = cityDefs().getStatDef(stat);
    CityWindows::showSharedIcon(UIUtil::findUIElem<MovieClip>(info, "worker_stat_0/icon_anchor"), def ? def->icon : "");
}

void CityScreen::_showStatCompare(const char* label) {
    const MovieClipPtr& clip = _statCompare->movieClip;
    const auto info = UIUtil::findUIElem<MovieClip>(clip, kCompared);
    if (!info) return;
    info->setVisible(true);
    if (info->currentLabel().text() != label) info->gotoAndStop(label);
    if (std::exchange(_isComparing, true)) return;
    clip->gotoAndPlay("open");
    playSound("kWorkerValidAssign");
}

void CityScreen::_hideStatCompare() {
    if (!std::exchange(_isComparing, false)) return;
    _statCompare->movieClip->gotoAndPlay("close");
    playSound("kWorkerInvalidAssign");
}

} // namespace ZOL
