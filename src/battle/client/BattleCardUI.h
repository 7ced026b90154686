// One card of the battle: in the hand, of the opponent's hand (for developers), or the next one, which has no place and
// no callbacks. It shows what the screen tells it and says when a finger comes down and goes up; it decides nothing.
#pragma once

#include "defs/CardDef.h"
#include "platform/movie/MovieClip.h"
#include "ui/widgets/ProgressBar.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace ZOL {

class CardTooltip;

class BattleCardUI : public movie::DisplayOwner {
public:
    using Clip = std::shared_ptr<movie::MovieClip>;
    using Callback = std::function<void(BattleCardUI& card)>;

    // `deckSlot` is the card's place, which plays how the card comes, lifts and calls. Everything but `clip` may be
    // absent.
    BattleCardUI(Clip clip, int cardIdx, CardTooltip* tooltip, Clip deckSlot, Callback mouseDownCallback,
                 Callback mouseUpCallback);

    void setCard(ZOLCore::CardDefRef shown, bool isReactivate); // an ability of a unit that stands already
    void setCardTimer(float delayRatio);                        // 1: it can be played
    void setReactivateCharges(int charges);
    void setUserSelected(bool selected);
    void setVisible(bool show); // a hidden card isn't chosen any more
    void setShaking(bool shake);
    void onUpdate(float dt);

    int cardIdx() const { return _cardIdx; }
    bool userSelected() const { return _userSelected; }
    bool visible() const { return cardBody->visible(); } // an empty place can still be touched

    const Clip cardContainer; // what a finger drags
    ZOLCore::CardDefRef card;
    bool holdingCardDown = false;

private:
    void listen(Callback mouseDownCallback, Callback mouseUpCallback);
    void playDeckSlotAnimation(const char* label) const;
    bool isSmall() const { return _face == cardBody; }

    int _cardIdx;
    CardTooltip* cardTooltip;
    Clip deckSlot, cardBody, _face, iconAnchor, _reactivateDelayUI;
    std::optional<RadialFillBar> _ring; // what is left to wait
    bool _userSelected = false, ready = false, shaking = false, isReactivateCard = false;
    bool showingTooltip = false;
    float holdTime = 0; // seconds
};

} // namespace ZOL
