// A list from which the player picks a language or a country. Picking one tells its code and closes the list.
#pragma once

#include "ui/TemplateModalScreen.h"
#include "ui/widgets/ScrollArea.h"

namespace ZOL {

class RegionSelectModal : public TemplateModalScreen {
    SCREEN(RegionSelectModal);

public:
    using OnRegionSelected = std::function<void(const std::string& code)>;
    struct RegionSelectModalParams : ScreenCreationParams {
        OnRegionSelected onRegionSelected;
        bool useLocales = false; // languages
    };

    static std::shared_ptr<RegionSelectModal> factory(OnRegionSelected onRegionSelected, bool useLocales);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;

    // In the order of the list: English first; countries by their names.
    static std::vector<std::string> codes(bool useLocales);

private:
    void shorten(float spare);
    void addItem(const std::string& code, float y);

    std::unique_ptr<ScrollArea> _scrollArea;
    std::vector<std::unique_ptr<Button>> _buttons;
};

} // namespace ZOL
