// Where more of an item is to be had that a card, a weapon or a piece of armor needs for its next star: in elite
// missions, which can be raided from here, in others when none of those has it, and in the store.
#pragma once

#include "cards/gear/ItemSources.h"
#include "defs/InventoryDefs.h"
#include "ui/TemplateModalScreen.h"
#include "ui/widgets/ProgressBar.h"

#include <optional>

namespace ZOL {

class CardFindComponentScreen : public TemplateModalScreen {
    SCREEN(CardFindComponentScreen);

public:
    struct Wanted {
        InventoryDefs::ItemRef item;
        std::int64_t count = 0;
        std::int32_t evolutionLevel = 0; // stars that it leads to
    };
    // Null without an item.
    static std::shared_ptr<CardFindComponentScreen> factory(ItemSources::Flavour flavour, Wanted wanted);
    // What an evolution asks for; no item when there is nothing.
    static Wanted wantedFor(const CostSet* evolutionCost, std::int32_t evolutionLevel);

    struct Params : ScreenCreationParams {
        ItemSources::Flavour flavour = ItemSources::Flavour::COMBAT_ARMY;
        Wanted wanted;
    };

    void onMovieLoaded() override;
    void onDestroy() override;
    void onNavFocusAdded() override;
    void onChildDestroyed(BaseScreen& screen) override;

private:
    const Wanted& wanted() const { return params<Params>().wanted; }
    ItemSources::Flavour flavour() const { return params<Params>().flavour; }

    void updateContent();
    void addRow(const MovieClipPtr& row, float height);
    void addStore(const ItemSources::StorePlace& place);
    void raidAll();
    void onRaidFinish();

    std::optional<ProgressBarAdd> _rankBar;
    std::vector<MovieClipPtr> _rows;
    MovieClipPtr _raidAllClip;
    std::unique_ptr<Button> _raidAllButton;
    std::vector<std::string> _raidable; // those that a raid can win now
    float _top = 0, _nextY = 0;         // of the rows
    ScreenPtr _raidBusyScreen;
};

} // namespace ZOL
