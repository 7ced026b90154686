// How the events against other players work.
#pragma once

#include "ui/TemplateModalScreen.h"
#include "ui/widgets/ScrollAreaMultiPool.h"

namespace ZOL {

class PvpRulesScreen : public TemplateModalScreen {
    SCREEN(PvpRulesScreen);

public:
    static ScreenPtr factoryCombat();

    void onMovieLoaded() override;
    void onUpdate(float dt) override;

private:
    // Holds locale ids and a symbol's name, not finished text; the row callback looks them up. An
    // empty iconName means a rule without an icon.
    struct RuleContents {
        std::string headerLocaleId, bodyLocaleId, iconName;
    };
    std::unique_ptr<ScrollAreaPooled<RuleContents>> _scrollArea;
};

} // namespace ZOL
