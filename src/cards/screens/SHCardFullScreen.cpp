#include "cards/screens/SHCardFullScreen.h"

#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

DESCRIBE(SHCardFullScreen::SHCreationParams, FIELD(weapon), FIELD(armor));
SCREEN_TYPE(SHCardFullScreen);

namespace {

constexpr const char* kIcons = "UI/ComponentsShooter_shared.swf";

} // namespace

SHCardFullScreen::SHCreationParams SHCardFullScreen::SHCreationParams::factory(const WeaponData& weaponData,
                                                                               std::function<void()> onDestroyed) {
    SHCreationParams params;
    params.weaponDef = weaponData.def;
    params.weaponsStatsDef = weaponData.statsDef;
    params.star = weaponData.evoLvl + 1;
    params.onDestroyed = std::move(onDestroyed);
    return params;
}

SHCardFullScreen::SHCreationParams SHCardFullScreen::SHCreationParams::factory(const ArmorData& armorData,
                                                                               std::function<void()> onDestroyed) {
    SHCreationParams params;
    params.armorDef = armorData.def;
    params.armorStatsDef = armorData.curStatsDef;
    params.star = armorData.evoLvl + 1;
    params.onDestroyed = std::move(onDestroyed);
    return params;
}

std::shared_ptr<SHCardFullScreen> SHCardFullScreen::factory(SHCreationParams shParams) {
    return UIUtil::createScreen<SHCardFullScreen>("UI/Global_Card_Fullscreen.swf:Global_Card_Fullscreen", false,
                                                  std::move(shParams));
}

void SHCardFullScreen::onMovieLoaded() {
    keepMovie(kIcons);
    const Params named = params<Params>();
    if (const auto weapon = ShooterDefs::instance()->getWeaponDef(named.weapon))
        createParams = keepScreenParams(SHCreationParams::factory(*WeaponData::makeWeaponData(*weapon)));
    else if (const auto armor = ShooterArmorDefs::instance()->getDef(named.armor))
        createParams = keepScreenParams(SHCreationParams::factory(*ArmorData::makeWeaponData(*armor)));

    BaseCardFullScreen::onMovieLoaded();
    const Params& shown = params<Params>();
    const Text icon = shown.weaponDef ? shown.weaponDef->icon : shown.armorDef ? shown.armorDef->icon : Text();
    if (!icon.empty()) setIcon(kIcons + (":" + icon.str()));
}

} // namespace ZOL
