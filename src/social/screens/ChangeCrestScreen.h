// All crests that a clan can carry. Picking one tells its code and closes the window.
#pragma once

#include "ui/TemplateModalScreen.h"
#include "ui/widgets/ScrollArea.h"

namespace ZOL {

class ChangeCrestScreen : public TemplateModalScreen {
    SCREEN(ChangeCrestScreen);

public:
    using onSelectCallback = std::function<void(const std::string& crest)>; // its symbol
    struct CrestScreenCreationParams : ScreenCreationParams {
        onSelectCallback _onSelectCallback;
    };
    using Params = CrestScreenCreationParams;
    static std::shared_ptr<ChangeCrestScreen> factory(onSelectCallback onSelect);

    void onMovieLoaded() override;
    void onUpdate(float dt) override { _scrollArea->onUpdate(dt); }

private:
    void populateScrollArea(float width);

    std::unique_ptr<ScrollArea> _scrollArea;
};

} // namespace ZOL
