// What a villager still lacks, and where it is to be found.
#pragma once

#include "city/scene/City.h"
#include "ui/TemplateModalScreen.h"

namespace ZOL {

class CityFindComponentScreen : public TemplateModalScreen {
    SCREEN(CityFindComponentScreen);

public:
    enum class Mode { COMPONENT = 0, DNA_EVO = 1, DNA = 2 }; // DNA_EVO: manuals for the next rank
    struct CityFindCreationParams : ScreenCreationParams {
        City* city = nullptr;
        VillagerPtr villager;
        Mode mode = Mode::DNA_EVO;
    };
    using Params = CityFindCreationParams;
    static std::shared_ptr<CityFindComponentScreen> factory(City& city, const VillagerPtr& villager, Mode mode);

    void onMovieLoaded() override;

private:
    void updateContent(Mode mode);
    void showManuals(const MovieClipPtr& panel);
    void _onRaidButton();

    std::unique_ptr<Button> _raidButton;
};

} // namespace ZOL
