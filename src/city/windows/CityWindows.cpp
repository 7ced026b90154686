#include "city/windows/CityWindows.h"

#include "core/Culture.h"
#include "platform/movie/TextField.h"
#include "player/UserManager.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/PriceColor.h"
#include "ui/UIUtil.h"

namespace ZOL::CityWindows {

CityContext& city() { return *UserManager::user->cityContext; }

// `offset`: 0 for slots with their origin in the middle, 1 for the others.
void showPicture(const MovieClipPtr& slot, const std::string& symbol, float offset) {
    if (slot && !slot->child(symbol)) slot->removeAllChildren();
    GlobalUI::putIcon(slot, symbol, {.offset = offset});
}

void showCityIcon(const MovieClipPtr& slot, std::string_view icon) {
    showPicture(slot, icon.empty() ? "" : "UI/ComponentsCity_shared.swf:" + std::string(icon), 0);
}

void showSharedIcon(const MovieClipPtr& slot, std::string_view icon) {
    showPicture(slot, icon.empty() ? "" : "UI/KestroComponents_shared.swf:" + std::string(icon) + "_shared");
}

void showMainStat(const MovieClipPtr& icon, const std::shared_ptr<movie::DisplayObject>& name,
                  const CityUnitDef& unit) {
    const std::string* stat = unit.primaryStats.empty() ? nullptr : &unit.primaryStats.front();
    const StatDef* def = stat ? cityDefs().getStatDef(*stat) : nullptr;
    if (icon) icon->setVisible(def);
    if (name) name->setVisible(stat);
    if (def) showSharedIcon(icon, def->icon);
    if (const auto text = std::dynamic_pointer_cast<movie::TextField>(name); text && stat)
        text->setText(LocaleManager::text("title_stat_" + *stat));
}

std::string upgradeRefusal(const SGuid& building) {
    switch (city().canUpgradeCityUnit(building)) {
    case CityActionResult::Ok: return "";
    case CityActionResult::PopulationLow: {
        const CityUnitDef& next = *city().cityDef.getUnit(building)->unitType->nextLevel;
        return LocaleManager::text("upgrade_failed_population", {{"pop", next.reqVillagers}});
    }
    case CityActionResult::UnitBusy: return LocaleManager::text("upgrade_failed_busy");
    case CityActionResult::NoFreeBuilders: return LocaleManager::text("upgrade_failed_builders");
    case CityActionResult::NeedResearch: return LocaleManager::text("building_upgrade_locked_research");
    default: return LocaleManager::text("building_upgrade_locked_maxlev");
    }
}

bool showWay(const std::string& tutorial) {
    return !tutorial.empty() && !isLessonActive() && TutorialManager::instance()->startTutorial(tutorial, true);
}

// Its own jump points say when it has been learnt. Arrows have none: they can be asked for again.
bool isLessonActive() {
    const TutorialManager& tutorials = *TutorialManager::instance();
    if (!tutorials.isTutorialActive()) return false;
    const Value& running = tutorials.definitions()->get(tutorials.activeTutorialID());
    return running.isObject() && running.object()->hasOwnProperty("jumpPoint");
}

std::string priceText(const CostSet& cost) {
    return CostSet::isEmpty(cost) ? LocaleManager::text("city_price_free") : Culture::number(coins(cost));
}

void showPrice(Button& button, const CostSet& cost) {
    button.setTextAmount(priceText(cost));
    colorPrice(button, city().canAffordCostSet(cost));
}

void showGemPrice(Button& button, const CostSet& cost) {
    button.setPrice(gems(cost));
    colorPrice(button, city().canAffordCostSet(cost));
}

std::int64_t whole(std::int64_t resourceAmount) { return resourceAmount / std::max(1, cityDefs().resourceUnitScale); }

} // namespace ZOL::CityWindows
