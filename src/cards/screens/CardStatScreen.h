// All that a card, a weapon or a piece of armor can do. Null when there is nothing to tell about.
#pragma once

#include "defs/CardDef.h"
#include "player/GearData.h"
#include "ui/InfoPanelStat.h"
#include "ui/TemplateModalScreen.h"

namespace ZOL {

class CardStatScreen : public TemplateModalScreen {
    SCREEN(CardStatScreen);

public:
    using ScreenRef = std::shared_ptr<CardStatScreen>;
    static ScreenRef factoryCombat(const ZOLCore::CardDefRef& card);
    static ScreenRef factoryWeapon(const ShooterWeaponsDef* def, const ShooterWeaponsStatsDef* stats);
    static ScreenRef factoryArmor(const ShooterArmorDef* def, const ShooterArmorStatsDef* stats);

    static std::vector<InfoStatData> GetInfoStateList(const ShooterWeaponsStatsDef& stats);
    static std::vector<InfoStatData> GetInfoStateList(const ShooterArmorStatsDef& stats);

    struct Params : ScreenCreationParams {
        std::string infoString;
        std::vector<InfoStatData> statData;
        ZOLCore::CardDefRef caCardDef; // null for the shooter's gear
    };

    void onMovieLoaded() override;

private:
    static ScreenRef create(Params params);
};

} // namespace ZOL
