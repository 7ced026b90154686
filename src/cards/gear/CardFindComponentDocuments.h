// What a CardFindComponentScreen shows of an item that an evolution takes, and what its buttons do. It is asked anew
// whenever something may have changed.
#pragma once

#include "cards/gear/CardFindComponentScreen.h"
#include "cards/gear/ItemSources.h"
#include "core/Joint.h"
#include "defs/InventoryDefs.h"

namespace ZOL {

class CardFindComponentDocument {
public:
    using Screen = CardFindComponentScreen;

    virtual ~CardFindComponentDocument() = default;

    virtual Screen::Data getData() = 0;
    // Null when nothing is sent. Else the screen's onRaidFinish follows the answer.
    virtual PromisePtr onRaidButton(Screen& screen, const std::vector<std::string>& arrayCampaignId) = 0;

    // Each is asked for in its own mode only.
    virtual Screen::SubDataComponent getSubDataComponent() { return {}; }
    virtual Screen::SubDataDnaEvo getSubDataDnaEvo() { return {}; }
    virtual void onDnaEvoButton(BaseScreen& /*screen*/, bool /*enabled*/) {}
    virtual Screen::SubDataDna getSubDataDna() { return {}; }
    virtual void onDnaButton(BaseScreen& /*screen*/, bool /*enabled*/) {}
};

// For the evolutions of cards, and of weapons and armor.
class CardFindComponentDocumentItem : public CardFindComponentDocument,
                                      public std::enable_shared_from_this<CardFindComponentDocumentItem> {
public:
    using ItemRef = InventoryDefs::ItemRef;
    using Flavour = ItemSources::Flavour;

    // The first item that an evolution asks for; null when there is none.
    static ItemRef itemOf(const CostSet* evolutionCost);
    static std::shared_ptr<CardFindComponentDocumentItem> factory(Flavour flavour, const CostSet* evolutionCost,
                                                                  std::int32_t evolutionLevel);
    CardFindComponentDocumentItem(Flavour flavour, ItemRef itemDef, std::int32_t evolutionLevel,
                                  std::int64_t targetCount)
        : _flavour(flavour), _itemDef(std::move(itemDef)), _evolutionLevel(evolutionLevel), _targetCount(targetCount) {}

    Screen::Data getData() override;
    PromisePtr onRaidButton(Screen& screen, const std::vector<std::string>& arrayCampaignId) override;
    Screen::SubDataDnaEvo getSubDataDnaEvo() override;

    // Null while the game has no store.
    inline static Joint<const StoreDefs*()> storeDefs{"CardFindComponentDocument.storeDefs"};

private:
    std::vector<Screen::CollectData> _getArrayCollectDataLocal() const;
    Screen::StoreData _getStoreData() const;

    const Flavour _flavour;
    const ItemRef _itemDef;
    const std::int32_t _evolutionLevel; // stars that it leads to
    const std::int64_t _targetCount;
};

} // namespace ZOL
