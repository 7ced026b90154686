// What a building's next level costs, beside what the player has.
#pragma once

#include "core/Reflected.h"
#include "defs/CostSet.h"
#include "net/SGuid.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"

#include <optional>

namespace ZOL {

class CityCurrencyPopupScreen : public BaseScreen {
    SCREEN(CityCurrencyPopupScreen);

public:
    static constexpr int kMaxResourceLines = 5;

    struct CityCurrencyPopupCreateParams : ScreenCreationParams {
        SGuid cityUnit;
        bool showUpgrade = true;
        bool useCurrentUnitLevelCost = false;
        std::optional<ZOLCore::CurrencySet> currencySet; // a price in place of the building's: its coins alone

        REFLECTED(CityCurrencyPopupCreateParams);
    };
    using Params = CityCurrencyPopupCreateParams;

    static std::shared_ptr<CityCurrencyPopupScreen> factory(CityCurrencyPopupCreateParams params);

    void onMovieLoaded() override;
    void onBackPressed() override { destroyScreen(); }

private:
    ZOLCore::CurrencySet price() const;
    void _prepareResourceUI();

    std::unique_ptr<Button> _cancel, _submit;
};

} // namespace ZOL
