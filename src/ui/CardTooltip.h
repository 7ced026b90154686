// What a card can do, shown above it while a finger rests on it. All cards of a screen share one.
#pragma once

#include "defs/CardDef.h"
#include "platform/movie/MovieClip.h"

#include <memory>

namespace ZOL {

class CardTooltip {
public:
    // "UI/ComponentsCombat_shared.swf" must be loaded.
    CardTooltip();

    // On top of the layer, so far above the card's place.
    void show(movie::DisplayContainer& layer, const movie::DisplayObject& place, const ZOLCore::CardDef& card,
              float above = 0);
    void hide(); // fades

private:
    const std::shared_ptr<movie::MovieClip> _movie;
    bool _isOpen = false;
};

} // namespace ZOL
