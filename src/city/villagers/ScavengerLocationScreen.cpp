#include "city/villagers/ScavengerLocationScreen.h"

#include "city/portraits/VillagerScreenUtil.h"
#include "city/state/CityContext.h"
#include "city/villagers/ScavengeDanger.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(ScavengerLocationScreen);

std::shared_ptr<ScavengerLocationScreen> ScavengerLocationScreen::factory(City& city, const VillagerPtr& villager) {
    return UIUtil::createScreen<ScavengerLocationScreen>("UI/CS_ScavengeLocation.swf:CS_ScavengeLocation", true,
                                                         {.city = &city, .villager = villager});
}

void ScavengerLocationScreen::onMovieLoaded() {
    _city = params<ScavengerLocationScreenCreateParams>().city;
    _villager = params<ScavengerLocationScreenCreateParams>().villager;
    _hiddenHud.emplace();
    listen(true);
    UIUtil::setUIText(_movie, "content/header/card_name_text", _villager->name);
    UIUtil::setUIText(_movie, "content/location/subheader/headername_text",
                      LocaleManager::text("scavenge_location_choose"));
    UIUtil::setUIVisible(_movie, "content/header/resource_icon", false);
    _gear = std::make_unique<VillagerGear>(*this, *_city, _villager,
                                           std::vector{find("content/gear0"), find("content/gear1")}, [this] {
                                               showStats();
                                               _scrollArea->refreshAllItems();
                                           });
    showStats();
    showAssignment();
    _populateLocations();
    _model =
        VillagerScreenUtil::loadVillagerModel(*_city, *_villager, find("content/card_anchor"), "scavengerLocation");
}

void ScavengerLocationScreen::listen(bool isOn) {
    const auto died = &ScavengerLocationScreen::_onVillagerDead;
    isOn ? context().addEventListener(CityEvent::VILLAGER_DEAD, this, died)
         : context().removeEventListener(CityEvent::VILLAGER_DEAD, this, died);
}

void ScavengerLocationScreen::_onVillagerDead(VillagerEvent& evt) {
    if (evt.villager == _villager) destroyScreen();
}

void ScavengerLocationScreen::onUpdate(float dt) {
    if (!VillagerScreenUtil::isInCity(*_villager)) return destroyScreen();
    if (_model) _model->update(dt);
    _scrollArea->onUpdate(dt);
    showAssignment();
}

void ScavengerLocationScreen::onDestroy() {
    listen(false);
    _model = nullptr;
    _hiddenHud.reset();
}

void ScavengerLocationScreen::onNavFocusAdded() { MainHudTopWrapper::show(*this, HubLoop::City, {.pveEnergy = true}); }

// ---- the villager

void ScavengerLocationScreen::showStats() {
    for (int i = 0; i < VillagerScreenUtil::kStats; ++i)
        VillagerScreenUtil::updateStats(_villager, find("content/stats/stat_" + std::to_string(i)), i);
}

void ScavengerLocationScreen::showAssignment() {
    VillagerScreenUtil::updateHealth(_villager, find("content/health"));
    const auto [text, color, assigned] = VillagerScreenUtil::getAssignedText(*_city, _villager);
    UIUtil::setUIVisible(_movie, "building_icon", assigned);
    UIUtil::setUIText(_movie, "content/header/card_assign_text", text);
    UIUtil::setUITextColor(_movie, "content/header/card_assign_text", color);
}

// ---- places

void ScavengerLocationScreen::_populateLocations() {
    const ScrollListLayout layout{.itemPadding = 15, .sidePadding = 50, .beginPadding = 15, .endPadding = 15};
    _scrollArea = std::make_unique<ScrollAreaMultiPool>(find("content/location/scrollarea"),
                                                        ScrollArea::Direction::HORIZONTAL, layout);
    _scrollArea->registerItemType<const ScavengeLocationDef*>(
        ScrollItemTypes::Location, "UI/CS_ScavengeLocation.swf:Scavenge_Location",
        [this](const MovieClipPtr& clip, const ScavengeLocationDef* location, int) {
            _renderLocationItem(clip, *location);
        });
    std::vector<const ScavengeLocationDef*> locations;
    for (const auto& [id, location] : cityDefs().scavengeLocations)
        if (context().canScavengeLocation(location)) locations.push_back(&location);
    std::ranges::stable_sort(locations, {}, &ScavengeLocationDef::sort);
    for (const ScavengeLocationDef* location : locations) _scrollArea->addItemEnd(ScrollItemTypes::Location, location);
}

void ScavengerLocationScreen::_renderLocationItem(const MovieClipPtr& clip, const ScavengeLocationDef& location) {
    const int danger = std::clamp(int(calculateLocationDanger(*_villager, location) * 100),
                                  cityDefs().scavengeMinDisplayedChance, cityDefs().scavengeMaxDisplayedChance);
    const auto time = ASObject::make({{"hour", location.time / 3600}, {"min", location.time / 60 % 60}});
    UIUtil::setUIText(clip, "location_txt", LocaleManager::text(location.name));
    UIUtil::setUIText(clip, "time/timenum_txt", LocaleManager::text("scavenge_time", time.get()));
    UIUtil::setUIText(clip, "chance/chancenum_txt", std::to_string(danger) + "%");
    UIUtil::keepButton(UIUtil::createButton(clip, "select_btn", LocaleManager::text("scavenge_start"),
                                            [this, &location] { _locationButtonClicked(location); }));
    const bool hasPicture = !location.iconSWF.empty() && !location.iconSymbol.empty();
    GlobalUI::putIcon(clip->child<movie::MovieClip>("icn_civilian"),
                      hasPicture ? location.iconSWF + ":" + location.iconSymbol : "",
                      {.fit = GlobalUI::Fit::AsIs, .offset = 0});
}

void ScavengerLocationScreen::_locationButtonClicked(const ScavengeLocationDef& location) {
    const ObjectRef reason = ASObject::make();
    const CityActionResult result = context().canBeginScavenging(_villager->id, true, reason.get());
    if (result == CityActionResult::Ok) context().beginScavenging(_villager->id, location);
    destroyScreen();
    VillagerScreenUtil::handleActionResult(result, context().getGameEvent(), reason.get());
}

} // namespace ZOL
