/*
 * Fills the reveal from its creation params and keeps it alive until the player moves on.
 * onMovieLoaded picks the weapon or the armor, writes its texts, numbers and stars, then hangs a
 * rendered weapon or a flat icon on the card anchor. A rendered weapon stays in _renderWeapon,
 * which onUpdate drives and onDestroy releases. contentClip is set while loading and the other
 * methods read it, so setIcon and onBackPressed must come after that.
 */
#include "cards/screens/BaseCardFullScreen.h"

#include "cards/screens/CardStatScreen.h"
#include "core/Culture.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

using movie::MovieClip;

namespace {

constexpr const char* kSWFAsset = "UI/Global_Card_Fullscreen.swf";
constexpr int kMaxStars = 5;

} // namespace

void BaseCardFullScreen::onMovieLoaded() {
    keepMovie(kSWFAsset);
    if (const auto clip = find("clip")) clip->add("click", movie::Listener(life(), [this] { onBackPressed(); }));
    contentClip = find("content");
    // The frame is chosen before the children are looked up, since what a clip contains can depend
    // on its frame.
    contentClip->gotoAndStop("sh");

    const BaseCreationParams& shown = params<BaseCreationParams>();
    std::string name;
    const char* headerText = nullptr;
    std::int64_t power = 0;
    std::vector<InfoStatData> stats;
    // Generic, because the definitions of weapons and armor are separate types that share these
    // field names. Without numbers the name and the description still appear, with a power of 0
    // and no stats.
    const auto take = [&](const auto& def, const auto& statsDef, const char* obtained) {
        name = LocaleManager::text(def->name.str());
        headerText = obtained;
        UIUtil::setUIText(contentClip, "description_text", LocaleManager::text(def->infoLocaleID.str()));
        if (!statsDef) return;
        power = statsDef->power.atk;
        stats = CardStatScreen::GetInfoStateList(*statsDef);
    };
    if (shown.weaponDef)
        take(shown.weaponDef, shown.weaponsStatsDef, "sh_weapon_obtained_header");
    else if (shown.armorDef)
        take(shown.armorDef, shown.armorStatsDef, "sh_armor_obtained_header");
    InfoPanelStat::fillCard(contentClip, stats);

    if (headerText)
        UIUtil::setUIText(contentClip, "header_sh/txt", LocaleManager::text(headerText, {{"power", power}}));
    const auto info = contentClip->child<MovieClip>("card_maininfo_sh");
    UIUtil::setUIText(info, "card_name_text", name);
    UIUtil::setUIText(info, "card_power/card_power_text", Culture::number(power));
    // The same count goes in as the previous and the present one, so no star counts as newly
    // gained.
    GlobalUI::updateStars(UIUtil::findUIElem<MovieClip>(info, "rank"), shown.star, shown.star, kMaxStars, false);
    UIUtil::setUIText(contentClip, "tapcontinue_btn/content/tap_text", LocaleManager::text("s_cardfs_tap_to_continue"));

    const auto cardAnchor = contentClip->child<MovieClip>("card_anchor");
    if (cardAnchor && shown.weaponDef)
        attachItemWeaponIcon(cardAnchor, *shown.weaponDef);
    else if (cardAnchor && shown.armorDef)
        attachItemArmorIcon(cardAnchor, shown.armorDef->icon.str());
    UiEvents::playSound("kUINewUnitAvailable");
}

void BaseCardFullScreen::attachItemWeaponIcon(const MovieClipPtr& cardAnchor, const ShooterWeaponsDef& weaponDef) {
    const auto defs = ShooterDefs::instance();
    // The numbers are built from what the user wears; when none can be built, the anchor stays
    // without a weapon.
    if (const auto stats = defs->buildWeaponDef(weaponDef, UserManager::shUser()->wornStats()))
        _renderWeapon =
            RenderWeaponToMovieClip::factory(cardAnchor, RenderWeaponToMovieClip::lookOf(weaponDef, *stats));
}

void BaseCardFullScreen::attachItemArmorIcon(const MovieClipPtr& cardAnchor, const std::string& cardAssetName) {
    constexpr float kShare = 0.8f;
    if (cardAssetName.empty()) return;
    const auto icon = GlobalUI::putIcon(cardAnchor, "UI/ComponentsShooter_shared.swf:" + cardAssetName, {.offset = 0});
    // Relative to the scale that putIcon has chosen: 0.5 becomes 0.4.
    if (icon) icon->setScale(icon->scaleX() * kShare, icon->scaleY() * kShare);
}

void BaseCardFullScreen::setIcon(const std::string& iconPath) {
    constexpr float kSize = 1000;
    GlobalUI::putIcon(contentClip->child<MovieClip>("anchor"), iconPath, {.offset = 0, .box = {kSize, kSize}});
}

void BaseCardFullScreen::onBackPressed() {
    if (UIUtil::asksToContinue(contentClip)) destroyScreen();
}

void BaseCardFullScreen::onUpdate(float dt) {
    if (_renderWeapon) _renderWeapon->update(dt);
}

void BaseCardFullScreen::onDestroy() {
    // The weapon goes before the callback runs, so the owner hears of the end when nothing is
    // rendered here any more.
    _renderWeapon = nullptr;
    if (const auto& onDestroyed = params<BaseCreationParams>().onDestroyed) onDestroyed();
}

} // namespace ZOL
