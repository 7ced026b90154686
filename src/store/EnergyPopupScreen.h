// Fills one of the four energies up: with food that the player has, or for gems. It opens when a fight costs more than
// is left, and from the energies' bars:
//     parent.addChild(EnergyPopupScreen::factory(cost, EnergyPopupScreen::EnergyType::CAEENERGY));
#pragma once

#include "defs/CostSet.h"
#include "defs/InventoryDefs.h"
#include "ui/TemplateModalScreen.h"

namespace ZOL {

class EnergyPopupScreen : public TemplateModalScreen {
    SCREEN(EnergyPopupScreen);

public:
    enum class EnergyType { SEENERGY = 0, SPENERGY = 1, CAEENERGY = 2, CAPENERGY = 3, Count = 4 };

    struct EnergyPopupCreationParams : ScreenCreationParams {
        std::int64_t missionEnergyReq = -1; // what he has too little for; −1: nothing
        EnergyType energyType = EnergyType::CAEENERGY;
    };
    using Params = EnergyPopupCreationParams;

    // The only one: another that is open goes.
    static std::shared_ptr<EnergyPopupScreen> factory(std::int64_t requiredMissionEnergy, EnergyType energyType);
    // For the first energy that the player lacks for this price; null when he lacks none.
    static std::shared_ptr<EnergyPopupScreen> factory(const CostSet& costSet);
    static CurrencySet::CurrencyType _getCurrencyType(EnergyType energyType);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onNavFocusRemoved() override { _doBatchedConsume(); }
    void onDestroy() override;

private:
    using ItemRef = InventoryDefs::ItemRef;
    struct Energy { // now
        std::int64_t value = 0, max = 0, secondsToNext = 0;
    };
    Energy energyNow() const;
    std::int64_t hardBuyAmount() const;
    std::vector<std::string> itemList() const;
    ItemRef findItem() const; // the first of them that gives this energy; null: none
    std::int64_t owned() const;
    CurrencySet::CurrencyType currency() const { return _getCurrencyType(params<Params>().energyType); }
    bool isPvp() const;
    bool isShooter() const;

    void _setFuelIconState();
    void _updateEnergyBarStaticElems(std::int64_t max);
    void _updateDynamicUI();
    void _updateItemOwnedUI();
    void _onUseItem();
    void _onHardBuy();
    void _doBatchedConsume();

    ItemRef _consumeableItemDef;
    std::unique_ptr<Button> _buttonItem, _buttonHardBuy;
    ObjectRef _itemsToConsume = ASObject::make(); // used up, and not told to the server yet
    CurrencySet _price;                           // of filling it up
    float _timeUntilNextBatchCall = 0;            // s
    Energy _shown{-1, -1, -1};
};

} // namespace ZOL
