/*
 * Compares a building's present level with the next one and starts the upgrade on a tap.
 * onMovieLoaded() remembers the level it found, fills up to two rows from gains() and moves the
 * button up if a row is missing. onUpdate() compares that remembered level with the current one
 * and closes the window when they differ. A successful upgrade request calls back to the opener
 * and then closes it too.
 */
#include "city/windows/BuildingUpgradeScreen.h"

#include "city/windows/CityWindows.h"
#include "core/Reflect.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(BuildingUpgradeScreen);
// Only the unit is described for reflection; the callback is left out.
DESCRIBE(BuildingUpgradeScreen::BuildingUpgradeCreateParams, FIELD(unit));

using CityWindows::city;

std::shared_ptr<BuildingUpgradeScreen> BuildingUpgradeScreen::factory(const SGuid& unit,
                                                                      CallbackDelegate methodCallback) {
    return UIUtil::createScreen<BuildingUpgradeScreen>("UI/CS_ModalBuildingUpgrade.swf:UpgradeModal", true,
                                                       {.unit = unit, .methodCallback = std::move(methodCallback)});
}

const CityUnitDef* BuildingUpgradeScreen::currentLevel() const {
    // The unit is looked up by its GUID on each call and no pointer to it is kept, so a removed
    // building gives null here.
    const CityUnitPtr unit = city().cityDef.getUnit(params<BuildingUpgradeCreateParams>().unit);
    return unit ? unit->unitType : nullptr;
}

void BuildingUpgradeScreen::onMovieLoaded() {
    _shownLevel = currentLevel();
    const CityUnitDef* next = _shownLevel ? _shownLevel->nextLevel : nullptr;
    // Without a next level _upgradeButton stays null, which onUpdate() takes as the sign to
    // destroy the screen.
    if (!next) return;

    // Levels count from zero but are shown from one: a next level of 2 reads as 3.
    const auto level = ASObject::make({{"level", next->level + 1}});
    CityWindows::showCityIcon(find("building_anchor"), next->icon);
    UIUtil::setUIText(_movie, "building_name_text", LocaleManager::text("building_upgrade_rank", level.get()));
    UIUtil::setUIText(_movie, "time_text", UIUtil::formatHMS(next->buildTime));
    _upgradeButton =
        UIUtil::createButton(_movie, "upgrade_btn", LocaleManager::text("building_upgrade_upgrade", level.get()),
                             [this] { _onUpgradeClick(); });
    _upgradeButton->setCurrency(Button::Currency::CS);
    CityWindows::showPrice(*_upgradeButton, next->cost);

    // gains() may return no row, one or two. The pointers passed on point into this vector, so it
    // has to outlive both calls.
    const std::vector<StatData> rows = gains(*_shownLevel, *next);
    _updateStat("stat_a", rows.empty() ? nullptr : &rows[0]);
    _updateStat("stat_b", rows.size() < 2 ? nullptr : &rows[1]);
    _movie->gotoAndStop(rows.empty() ? "hide_stats" : "show_stats");
    // With one row the button takes the place of stat_b, with none that of stat_a.
    if (rows.size() < 2) closeGap(rows.empty() ? "stat_a" : "stat_b");

    openWindow(LocaleManager::text("building_upgrade_modal_header", {{"name", LocaleManager::text(next->name)}}));
}

// Its price and gains are those of one level: when the building is gone or has grown, they are out of date.
void BuildingUpgradeScreen::onUpdate(float) {
    if (!_upgradeButton || currentLevel() != _shownLevel) destroyScreen();
}

std::vector<BuildingUpgradeScreen::StatData> BuildingUpgradeScreen::gains(const CityUnitDef& from,
                                                                          const CityUnitDef& to) {
    // An id that is not listed counts as 0, so a resource first produced at the next level shows
    // its whole amount as gain.
    const auto amount = [](const auto& amounts, std::string_view id) {
        const std::int64_t* found = amounts.find(id);
        return found ? *found : 0;
    };
    const ResourceDef* resource = cityDefs().resourceDefs.find(from.resourceFocus);
    // The member pointer chooses between production and storage. Each level is read by its own
    // resourceFocus, while the icon is that of the present level, or empty if the resource is
    // unknown.
    const auto produced = [&](const char* title, ASMap<std::string, std::int64_t> CityUnitDef::*amounts) {
        return StatData{title, resource ? resource->icon : "",
                        CityWindows::whole(amount(from.*amounts, from.resourceFocus)),
                        CityWindows::whole(amount(to.*amounts, to.resourceFocus))};
    };
    // The first subtype with a known gain decides, so the order of subTypes matters for a building
    // that has several.
    for (const std::string& kind : from.subTypes) {
        if (kind == CityUnitDef::kType_Generator)
            return {produced("building_upgrade_title_production", &CityUnitDef::resGen),
                    produced("building_upgrade_title_storage", &CityUnitDef::resMax)};
        // The modifier is a percentage of the usual duration, turned round so that faster is
        // higher: going from 90 to 75 shows 10 now and 25 next, a gain of 15.
        if (kind == CityUnitDef::kType_Healing || kind == CityUnitDef::kType_Training ||
            kind == CityUnitDef::kType_Recycling)
            return {{"building_upgrade_title_speed", "clock", 100 - from.trainDurModifier, 100 - to.trainDurModifier,
                     true}};
        if (kind == CityUnitDef::kType_Housing)
            return {{"building_upgrade_title_capacity", "people", from.populationImpact, to.populationImpact}};
        if (kind == CityUnitDef::kType_Storage)
            return {{"building_upgrade_title_capacity", "storage", amount(from.invCapacity, CityContext::kStorageType),
                     amount(to.invCapacity, CityContext::kStorageType)}};
    }
    return {};
}

void BuildingUpgradeScreen::_updateStat(const char* row, const StatData* gain) const {
    // A null gain hides the row, and its texts are left alone.
    UIUtil::setUIVisible(_movie, row, gain);
    if (!gain) return;
    // Percentages use text keys of their own, such as "building_upgrade_value_diff_percent".
    const std::string unit = gain->isPercent ? "_percent" : "";
    const auto values = ASObject::make({{"diff", gain->next - gain->now}, {"new", gain->next}, {"prev", gain->now}});
    const auto clip = find(row);
    UIUtil::setUIText(clip, "title_text", LocaleManager::text(gain->title));
    CityWindows::showSharedIcon(UIUtil::findUIElem<movie::MovieClip>(clip, "icon_anchor"), gain->icon);
    UIUtil::setUIText(clip, "current_text", LocaleManager::text("building_upgrade_value_current" + unit, values.get()));
    UIUtil::setUIText(clip, "upgrade_text", LocaleManager::text("building_upgrade_value_diff" + unit, values.get()));
}

// The button moves up to where the first missing row would stand.
void BuildingUpgradeScreen::closeGap(const char* missingRow) const {
    const auto row = find(missingRow), button = find("upgrade_btn"), bounds = find("bounds");
    if (!row || !button || !bounds) return;
    // The gap has to be measured before the button moves. With the button at 300 and the row at
    // 220 it is 80: the button goes to 220 and the bounds become 80 lower.
    const float gap = button->y() - row->y();
    button->setY(row->y());
    bounds->setHeight(bounds->height() - gap);
}

void BuildingUpgradeScreen::_onUpgradeClick() {
    const auto& own = params<BuildingUpgradeCreateParams>();
    // The answer comes later, and whileAlive() keeps it from touching a screen that is gone by
    // then. The callback runs before destroyScreen(), while the window still stands.
    city().upgradeCityUnit(own.unit)->done(whileAlive(this, [this] {
        if (const auto& started = params<BuildingUpgradeCreateParams>().methodCallback) started();
        destroyScreen();
    }));
}

} // namespace ZOL
