// A weapon or a piece of armor that the player has just got, over the whole screen: its looks, its name, all that it
// can do. A tap anywhere closes it.
#pragma once

#include "cards/screens/RenderWeaponToMovieClip.h"
#include "player/GearData.h"
#include "ui/BaseScreen.h"

#include <functional>

namespace ZOL {

class BaseCardFullScreen : public BaseScreen {
public:
    struct BaseCreationParams : ScreenCreationParams {
        std::int32_t star = 0;
        // One of the two, with its numbers.
        std::shared_ptr<const ShooterWeaponsDef> weaponDef;
        std::shared_ptr<const ShooterWeaponsStatsDef> weaponsStatsDef;
        std::shared_ptr<const ShooterArmorDef> armorDef;
        std::shared_ptr<const ShooterArmorStatsDef> armorStatsDef;
        std::function<void()> onDestroyed;
    };

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;
    void onBackPressed() override;
    bool isModalScreen() const override { return true; }

protected:
    void setIcon(const std::string& iconPath); // a large picture behind everything

private:
    void attachItemWeaponIcon(const MovieClipPtr& cardAnchor, const ShooterWeaponsDef& weaponDef);
    static void attachItemArmorIcon(const MovieClipPtr& cardAnchor, const std::string& cardAssetName);

    MovieClipPtr contentClip;
    std::unique_ptr<RenderWeaponToMovieClip> _renderWeapon;
};

} // namespace ZOL
