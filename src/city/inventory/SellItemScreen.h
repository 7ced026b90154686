// Whether one of a thing is to be sold, and for how much.
#pragma once

#include "defs/InventoryDefs.h"
#include "ui/TemplateModalScreen.h"

namespace ZOL {

class SellItemScreen : public TemplateModalScreen {
    SCREEN(SellItemScreen);

public:
    struct SellItemScreenCreateParams : ScreenCreationParams {
        InventoryDefs::ItemRef item;
    };
    using Params = SellItemScreenCreateParams;
    static std::shared_ptr<SellItemScreen> factory(InventoryDefs::ItemRef item);
    void onMovieLoaded() override;

private:
    void _onButtonPressed();

    std::unique_ptr<Button> _button;
};

} // namespace ZOL
