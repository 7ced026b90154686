// What a building's next level brings, and its price.
#pragma once

#include "core/Reflected.h"
#include "net/SGuid.h"
#include "ui/TemplateModalScreen.h"

#include <functional>

namespace ZOL {

class CityUnitDef;

class BuildingUpgradeScreen : public TemplateModalScreen {
    SCREEN(BuildingUpgradeScreen);

public:
    using CallbackDelegate = std::function<void()>; // the work has begun
    struct BuildingUpgradeCreateParams : ScreenCreationParams {
        SGuid unit;
        CallbackDelegate methodCallback;

        REFLECTED(BuildingUpgradeCreateParams);
    };
    using Params = BuildingUpgradeCreateParams;

    // For a building that has a next level.
    static std::shared_ptr<BuildingUpgradeScreen> factory(const SGuid& unit, CallbackDelegate methodCallback = {});

    void onMovieLoaded() override;
    void onUpdate(float dt) override;

    // A row: what there is now, and how much is added. Each number is given as it is shown.
    struct StatData {
        const char* title;
        std::string icon;
        std::int64_t now = 0, next = 0;
        bool isPercent = false;
    };
    // None for a building that gains nothing a player could read.
    static std::vector<StatData> gains(const CityUnitDef& from, const CityUnitDef& to);

private:
    const CityUnitDef* currentLevel() const; // null: the building is gone
    void _updateStat(const char* row, const StatData* gain) const;
    void closeGap(const char* missingRow) const;
    void _onUpgradeClick();

    const CityUnitDef* _shownLevel = nullptr;
    std::unique_ptr<Button> _upgradeButton;
};

} // namespace ZOL
