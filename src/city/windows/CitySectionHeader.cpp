#include "city/windows/CitySectionHeader.h"

#include "city/scene/City.h"
#include "city/windows/BuildingUpgradeScreen.h"
#include "city/windows/CityWindows.h"
#include "platform/movie/TextField.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using movie::MovieClip;

CitySectionHeader::PredicateUnitList CitySectionHeader::groupOf(const CityUnit& unit) {
    return [group = unit.unitDef->uiGroup](const CityUnit& other) {
        return !group.empty() && other.unitDef && other.unitDef->uiGroup == group;
    };
}

std::unique_ptr<CitySectionHeader> CitySectionHeader::factory(const MovieClipPtr& parent, CityUnit& unit,
                                                              PredicateUnitList predicateUnitList,
                                                              BaseScreen& parentScreen,
                                                              std::function<void()> openNext) {
    const auto clip = UIUtil::findUIElem<MovieClip>(parent, "section_header");
    if (!clip) return nullptr;
    return std::make_unique<CitySectionHeader>(clip, unit, std::move(predicateUnitList), parentScreen,
                                               std::move(openNext));
}

CitySectionHeader::CitySectionHeader(const MovieClipPtr& sectionHeader, CityUnit& unit,
                                     PredicateUnitList predicateUnitList, BaseScreen& parentScreen,
                                     std::function<void()> openNext)
    : _sectionHeader(sectionHeader), _unit(&unit), _predicateUnitList(std::move(predicateUnitList)),
      _openNext(std::move(openNext)), _parentScreen(parentScreen),
      _title(UIUtil::createButton(
          sectionHeader, "title_bar", LocaleManager::text("icon_upgrade"), [this] { _onUpgradeButton(); },
          [this] { _onUpgradeButtonDisabled(); })),
      _prevNavigationButton(
          UIUtil::createButton(sectionHeader, "button_arrow_prev", [this] { _navigateCityUnits(-1); })),
      _nextNavigationButton(
          UIUtil::createButton(sectionHeader, "button_arrow_next", [this] { _navigateCityUnits(1); })) {
    const CityUnitDef& def = *unit.unitDef;
    UIUtil::setUIText(sectionHeader, "title_bar/section_title_text", LocaleManager::text(def.name));
    if (const auto ground = UIUtil::findUIElem<MovieClip>(sectionHeader, "title_bar/bg")) {
        const StatDef* stat = def.primaryStats.empty() ? nullptr : cityDefs().getStatDef(def.primaryStats.front());
        ground->gotoAndStop(stat ? stat->name : "NO_STAT");
    }
    const bool canNavigate = _getCanNavigateCityUnits();
    _prevNavigationButton->setVisible(canNavigate);
    _nextNavigationButton->setVisible(canNavigate);
    UIUtil::setUIVisible(sectionHeader, "title_bar/icon_upgrade", def.nextLevel);
    UIUtil::setUIVisible(sectionHeader, "popup_upgrade_unavailable", false);
    update();
}

void CitySectionHeader::update() {
    if (!_unit || !_unit->unitDef) return;
    _updateLevel();
    _updateUpgradeButton();
    _updateNextPrevious();
}

void CitySectionHeader::_updateLevel() {
    const CityUnitDef& def = *_unit->unitDef;
    const bool hasRanks = def.prevLevel || def.nextLevel;
    for (const char* rank : {"level_icon_text", "title_bar/level_icon_text"}) {
        UIUtil::setUIVisible(_sectionHeader, rank, hasRanks);
        UIUtil::setUIText(_sectionHeader, rank,
                          LocaleManager::text("building_upgrade_rank", {{"level", std::to_string(def.level + 1)}}));
    }
}

void CitySectionHeader::_updateUpgradeButton() {
    const CityUnitDef& def = *_unit->unitDef;
    const CityContext& city = CityWindows::city();
    _title->setEnabled(def.nextLevel && city.canUpgradeCityUnit(_unit->unitGUID) == CityActionResult::Ok);
    UIUtil::setPopupValue(_sectionHeader, !def.nextLevel ? "building_upgrade_locked_maxlev"
                                          : city.canAffordCostSet(def.nextLevel->cost)
                                              ? ""
                                              : "building_upgrade_locked_cost");
}

void CitySectionHeader::_updateNextPrevious() {
    const bool canNavigate = _getCanNavigateCityUnits();
    _prevNavigationButton->setEnabled(canNavigate);
    _nextNavigationButton->setEnabled(canNavigate);
}

std::vector<CityUnit*> CitySectionHeader::listedUnits() const {
    std::vector<CityUnit*> listed;
    if (!_unit || !_predicateUnitList) return listed;
    for (const CityUnitRef& unit : _unit->city->units)
        if (unit && _predicateUnitList(*unit)) listed.push_back(unit.get());
    return listed;
}

bool CitySectionHeader::_getCanNavigateCityUnits() const {
    return std::ranges::any_of(listedUnits(), [this](const CityUnit* unit) { return unit != _unit.get(); });
}

void CitySectionHeader::_navigateCityUnits(int delta) {
    const std::vector<CityUnit*> listed = listedUnits();
    if (listed.empty()) return;
    const int count = int(listed.size());
    const auto own = std::ranges::find(listed, _unit.get());
    const int place = own == listed.end() ? -1 : int(own - listed.begin()); // the building itself may not be listed
    const int next = (place + delta + count) % count;
    CityUnit* target = next < 0 ? nullptr : listed[std::size_t(next)];
    if (!target || target == _unit.get()) return;
    const std::function<void()> openNext = _openNext;
    _parentScreen.destroyScreen(); // this object may be gone then
    target->city->selectUnit(target);
    if (openNext) openNext();
}

void CitySectionHeader::_onUpgradeButtonDisabled() const {
    if (_unit)
        PopupScreen::showMessage(LocaleManager::text("city_error_hdr"), CityWindows::upgradeRefusal(_unit->unitGUID),
                                 {}, PopupScreen::kShowOKButton);
}

void CitySectionHeader::_onUpgradeButton() {
    if (!_unit || !_unit->unitDef) return;
    CityContext& city = CityWindows::city();
    if (_unit->unitDef->hasSubType(CityUnitDef::kType_Debris))
        city.clearDebris(_unit->unitGUID);
    else if (city.canUpgradeCityUnit(_unit->unitGUID) == CityActionResult::Ok)
        _parentScreen.addChild(BuildingUpgradeScreen::factory(_unit->unitGUID));
}

} // namespace ZOL
