/*
 * Shows a popup for a rise from one level to a higher one: header, promotion text and two panels
 * that set old health and damage beside the new. factory passes both levels as creation params,
 * and onMovieLoaded fills the loaded movie from them. Clicks and the back button both end in
 * onClickScreen, which closes the screen once the delay counted down by onUpdate has run out.
 */
#include "cards/screens/TowerUpgradeScreen.h"

#include "defs/UnitClassIdentifier.h"
#include "platform/movie/TextField.h"
#include "ui/CardStatRows.h"
#include "ui/GlobalUI.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

DESCRIBE(TowerUpgradeScreen::CreationParams, FIELD(from), FIELD(to));
SCREEN_TYPE(TowerUpgradeScreen);

using movie::MovieClip;

std::shared_ptr<TowerUpgradeScreen> TowerUpgradeScreen::factory(std::int32_t from, std::int32_t to) {
    return UIUtil::createScreen<TowerUpgradeScreen>("UI/Global_Tower_Upgrade.swf:Global_TowerUpgrade", true,
                                                    {.from = from, .to = to});
}

void TowerUpgradeScreen::onMovieLoaded() {
    // The portraits and the stat icons set further down are taken from these two movies.
    constexpr const char* kMovies[] = {IconHelper::kCardImagesAsset, "UI/ComponentsCombat_shared.swf"};
    keepMovies(kMovies);
    UIUtil::setUIText(_movie, "content/header/txt", LocaleManager::text("c_tower_upgrade_header"));
    UIUtil::setUIText(_movie, "content/tapcontinue_btn/content/tap_text", LocaleManager::text("tap_to_continue"));
    setPromotionText();
    populateVehicleLevelUp("content/vehicle1", "hall", "command_vehicle_header", "Tower_King");
    populateVehicleLevelUp("content/vehicle2", "deftower", "support_turrets_header", "Tower_Arena");
    if (const auto clip = find("clip")) clip->add("click", movie::Listener(life(), [this] { onClickScreen(); }));
    UiEvents::playSound("kUITowerUpgrade");
}

void TowerUpgradeScreen::setPromotionText() {
    _promotion = UIFlexLayout::factoryNTextUnderText(find<movie::TextField>("promotion_txt/promotion_txt"),
                                                     UIFlexLayout::Alignment::Middle, 2, 0,
                                                     UIFlexLayout::ItemAlignmentVertical::Bottom);
    // The last argument picks the text: 0 is the smaller lead, 1 the larger, coloured part with
    // the level.
    _promotion.changeSize(0.83f, 0);
    _promotion.changeSize(1.17f, 1);
    _promotion.changeColor({1, 0.776f, 0.0745f, 1}, 1);
    _promotion.changeText(LocaleManager::text("c_tower_upgrade_promotion_text1"), 0);
    // Levels count from 0, so a `to` of 4 is shown as 5. The leading space keeps this text apart
    // from the first.
    _promotion.changeText(
        " " + LocaleManager::text("c_tower_upgrade_promotion_text2", {{"val", params<CreationParams>().to + 1}}), 1);
}

void TowerUpgradeScreen::populateVehicleLevelUp(const char* side, const char* unit, const char* header,
                                                const char* portrait) {
    const MovieClipPtr panel = find(side);
    UIUtil::setUIText(panel, "header_txt", LocaleManager::text(header));
    UIUtil::setUIText(panel, "stats/header_text", LocaleManager::text("card_info_stats"));
    if (const auto anchor = panel->find<MovieClip>("portrait/portrait")) {
        // What the anchor holds has to go first, or the new portrait would be added on top of it.
        anchor->removeAllChildren();
        anchor->addChild(std::make_shared<MovieClip>(std::string(IconHelper::kCardImagesAsset) + ":" + portrait));
    }
    // The same unit at two levels, so that each stat can be asked for before and after.
    const ZOLCore::UnitClassIdentifier before(Text(unit), 0, params<CreationParams>().from),
        after(Text(unit), 0, params<CreationParams>().to);
    const auto show = [&](const char* row, const CardStatManager::CardStat& from, const CardStatManager::CardStat& to) {
        // Name and icon come from the old stat; of the new one only the value is used.
        GlobalUI::setStatClip(panel->find<MovieClip>(std::string("stats/") + row), from.name, from.value, to.value,
                              "UI/ComponentsCombat_shared.swf:" + from.icon, false);
    };
    show("stat0", CardStatManager::health(before), CardStatManager::health(after));
    show("stat1", CardStatManager::dps(before), CardStatManager::dps(after));
}

void TowerUpgradeScreen::onClickScreen() {
    // The delay starts at 2 s, so a tap after 1.5 s does nothing. It isn't remembered either: the
    // player has to tap again.
    if (_screenDelay <= 0) destroyScreen();
}

void TowerUpgradeScreen::onDestroy() { onClose(); }

} // namespace ZOL
