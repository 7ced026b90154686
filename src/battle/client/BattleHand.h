// The cards of one side as the player sees them: a place for each slot of the deck, and for developers the opponent's,
// followed by the cards that he will draw.
#pragma once

#include "battle/client/BattleCardUI.h"
#include "battle/client/BattleEnergyBarUI.h"
#include "battle/sim/CardDeck.h"
#include "ui/CardTooltip.h"

#include <memory>
#include <vector>

namespace ZOL {

class BattleHand {
public:
    using Clip = std::shared_ptr<movie::MovieClip>;

    // `section` holds the places "cardslot1" to "cardslot4"; where these end, more are made in rows below them.
    BattleHand(Clip section, const BattleEnergyBarUI& energy, BattleCardUI::Callback mouseDown = {},
               BattleCardUI::Callback mouseUp = {});

    // Every frame. `calls`: the cards shake when the energy is full.
    void _updateCardSlotsUI(const std::vector<ZOLBattle::SlotCard>& cards, const ZOLBattle::CardDeck::Cards& nextCards,
                            bool calls);
    void onUpdate(float dt);
    void reset(); // empty

    const std::vector<std::unique_ptr<BattleCardUI>>& slots() const { return _slots; }

private:
    void addSlot();
    void updateCardSlot(BattleCardUI& slot, const ZOLBattle::SlotCard& slotCard) const;
    float energyShare(QuenCore::Fix64 cost) const;

    Clip _deckSection;
    const BattleEnergyBarUI& _energy;
    BattleCardUI::Callback _mouseDown, _mouseUp;
    CardTooltip _cardTooltip;
    std::vector<std::unique_ptr<BattleCardUI>> _slots;
};

} // namespace ZOL
