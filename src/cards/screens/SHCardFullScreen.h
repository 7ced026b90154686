// The weapon or the armor that the player has just got:
//     addChild(SHCardFullScreen::factory(SHCardFullScreen::SHCreationParams::factory(weapon)));
// Data and scripts open it by its name, with {"weapon": "rifle"}.
#pragma once

#include "cards/screens/BaseCardFullScreen.h"
#include "core/Reflected.h"

namespace ZOL {

class SHCardFullScreen : public BaseCardFullScreen {
    SCREEN(SHCardFullScreen);

public:
    struct SHCreationParams : BaseCreationParams {
        std::string weapon, armor; // by its definition, when there is no other

        static SHCreationParams factory(const WeaponData& weaponData, std::function<void()> onDestroyed = {});
        static SHCreationParams factory(const ArmorData& armorData, std::function<void()> onDestroyed = {});

        REFLECTED(SHCreationParams);
    };
    using Params = SHCreationParams;

    static std::shared_ptr<SHCardFullScreen> factory(SHCreationParams shParams);

    void onMovieLoaded() override;
};

} // namespace ZOL
