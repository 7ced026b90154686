// A list from which the player picks a language or a country. Picking one tells its code and closes the list.
#pragma once

#include "core/Reflected.h"
#include "ui/TemplateModalScreen.h"
#include "ui/widgets/ScrollAreaMultiPool.h"

namespace ZOL {

class RegionSelectModal : public TemplateModalScreen {
    SCREEN(RegionSelectModal);

public:
    using OnRegionSelected = std::function<void(const std::string& code)>;
    struct RegionSelectModalParams : ScreenCreationParams {
        OnRegionSelected onRegionSelected;
        bool useLocales = false; // languages

        REFLECTED(RegionSelectModalParams);
    };
    using Params = RegionSelectModalParams;

    static std::shared_ptr<RegionSelectModal> factory(OnRegionSelected onRegionSelected, bool useLocales);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;

    // In the order of the list: English first; countries by their names.
    static std::vector<std::string> codes(bool useLocales);

private:
    void shorten(float spare);
    void showItem(const MovieClipPtr& item, const std::string& code);
    void choose(const std::string& code);

    std::unique_ptr<ScrollAreaPooled<std::string>> _scrollArea;
    std::map<MovieClipPtr, std::unique_ptr<Button>> _buttons; // of the list's clips
};

} // namespace ZOL
