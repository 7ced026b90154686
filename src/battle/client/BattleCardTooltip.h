// What a card can do, shown above it while a finger rests on it. All cards of the hand share one.
#pragma once

#include "defs/CardDef.h"
#include "platform/movie/MovieClip.h"

#include <memory>

namespace ZOL {

class BattleCardTooltip {
public:
    BattleCardTooltip();

    // Above the card's place in the hand.
    void show(movie::MovieClip& place, const ZOLCore::CardDef* card);
    void hide(); // fades

private:
    std::shared_ptr<movie::MovieClip> _movie;
};

} // namespace ZOL
