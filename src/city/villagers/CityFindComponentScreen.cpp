/*
 * Fills a modal window that tells what a villager needs and leads to the scavenging list. The
 * city, villager and mode travel in the screen's parameters, and the later steps read them back
 * from there. Once the movie is loaded the button panel is built, then the mode decides which info
 * panel is visible, and only the manuals panel gets progress figures. Pressing the button replaces
 * this screen, or a scavenging list among its ancestors, with a new list.
 */
#include "city/villagers/CityFindComponentScreen.h"

#include "city/portraits/VillagerScreenUtil.h"
#include "city/state/CityContext.h"
#include "city/villagers/ScavengeDeckScreen.h"
#include "player/Inventory.h"
#include "ui/GlobalUI.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(CityFindComponentScreen);

using movie::MovieClip;

namespace {

constexpr float kBottomPadding = 20;

} // namespace

std::shared_ptr<CityFindComponentScreen> CityFindComponentScreen::factory(City& city, const VillagerPtr& villager,
                                                                          Mode mode) {
    return UIUtil::createScreen<CityFindComponentScreen>(
        "UI/Global_CardModal_FindComponent.swf:Global_CardModal_FindComponent", true,
        {.city = &city, .villager = villager, .mode = mode});
}

void CityFindComponentScreen::onMovieLoaded() {
    UIUtil::setUIText(_movie, "raid_collect/txt", LocaleManager::text("city_find_component_select"));
    const auto heading = find("raid_collect");
    const MovieClipPtr places = UIUtil::instantiateSharedSymbol("RaidCollect_shared");
    _movie->addChild(places);
    places->setPosition(0, heading->y() + heading->sourceHeight());
    _raidButton = UIUtil::createButton(places, "btn_collect", LocaleManager::text("city_find_scavenge"),
                                       [this] { _onRaidButton(); });
    // The frame ends just below the button panel: a heading at y 300 with a height of 40 puts a
    // panel of 160 at 340, and the height becomes 340 + 160 + 20 = 520.
    find("bounds")->setHeight(places->y() + places->height() + kBottomPadding);
    // Has to follow the creation of _raidButton, which updateContent switches on or off.
    updateContent(params<CityFindCreationParams>().mode);
    openWindow(LocaleManager::text("find_manuals_header"));
}

void CityFindComponentScreen::updateContent(Mode mode) {
    const auto& own = params<CityFindCreationParams>();
    const CityUnit* lookout = own.city->getUnitByType("scavenging", true);
    // Off only if such a unit is found, is a building and is temporary, all three at once.
    _raidButton->setEnabled(!lookout || !lookout->isBuilding() || !lookout->temporary);
    // Returns the panel even when it has just hidden it, so that the caller can go on to fill it.
    const auto show = [&](const char* name, Mode its) {
        const auto panel = _movie->child<MovieClip>(name);
        if (panel) panel->setVisible(mode == its);
        return panel;
    };
    show("info_dna", Mode::DNA);
    GlobalUI::setRarity(show("info_component", Mode::COMPONENT)->find<MovieClip>("icn_component/frame"),
                        own.villager->rarity);
    const auto manuals = show("info_dna_evo", Mode::DNA_EVO);
    if (mode == Mode::DNA_EVO) showManuals(manuals);
}

void CityFindComponentScreen::showManuals(const MovieClipPtr& panel) {
    const Villager& villager = *params<CityFindCreationParams>().villager;
    UIUtil::setUIVisible(panel, "rank_bar/add_btn", false);
    VillagerScreenUtil::updateStars(panel->child<MovieClip>("evo_stars"), villager.rank + 1);
    UIUtil::setUIVisible(panel, "evo_stars/star_5", false); // a card's last one
    const int required = villager.def ? villager.def->getManualsRequiredForTrainLevel(villager.rank) : 0;
    // A villager without a definition has 0 required, which hides the bar and keeps the division
    // below from meeting a zero.
    const bool isNeeded = required > 0 && villager.archetype && !villager.archetype->stat.empty();
    UIUtil::setUIVisible(panel, "rank_bar", isNeeded);
    if (!isNeeded) return;
    const std::string& manual = cityDefs().trainingManual[villager.archetype->stat.front()];
    const std::int64_t owned = villager.context->inventory().getItemCount(manual);
    // Capped at a full bar: 3 of 12 gives 0.25 and 15 of 12 gives 1, while the text still says 15.
    UIUtil::setProgressBar(panel->child<MovieClip>("rank_bar"), std::min(1.0f, float(owned) / float(required)));
    UIUtil::setUIText(panel, "rank_bar/txt",
                      LocaleManager::text("manual_bar_text", {{"owned", owned}, {"required", required}}));
    const auto slot = panel->child<MovieClip>("card_evo_icn");
    slot->removeAllChildren();
    if (const auto icon = IconHelper::getItemIcon(manual, "Reward04_shared")) slot->addChild(icon);
}

// The list of scavengers opens in place of one that is open below, never on top of it.
void CityFindComponentScreen::_onRaidButton() {
    City& city = *params<CityFindCreationParams>().city;
    // City and parent are fetched before destroyScreen, because this screen may itself be the
    // target or sit below it.
    BaseScreen* target = getFirstAncestor<ScavengeDeckScreen>();
    if (!target) target = this;
    BaseScreen* parent = target->getParent();
    target->destroyScreen();
    if (parent) parent->addChild(ScavengeDeckScreen::factory(city));
}

} // namespace ZOL
