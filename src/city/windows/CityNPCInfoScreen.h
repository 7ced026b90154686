// Somebody who lives in the city without being one of the player's people.
#pragma once

#include "city/portraits/VillagerModel.h"
#include "city/scene/CityFigures.h"
#include "core/Reflected.h"
#include "ui/TemplateModalScreen.h"

namespace ZOL {

class CityNPCInfoScreen : public TemplateModalScreen {
    SCREEN(CityNPCInfoScreen);

public:
    struct CityNPCScreenParams : ScreenCreationParams {
        engine::Ref<NpcUnit> unit;
        std::string npc; // his id, for those who don't have his figure

        REFLECTED(CityNPCScreenParams);
    };
    using Params = CityNPCScreenParams;

    static std::shared_ptr<CityNPCInfoScreen> factory(NpcUnit& unit);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override { _model.reset(); }

private:
    std::unique_ptr<VillagerModel> _model;
};

} // namespace ZOL
