// The player's four decks, one at a time, above all cards that there are. What he changes is saved at once.
#pragma once

#include "defs/CardDef.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/widgets/ProgressBar.h"
#include "ui/widgets/ScrollArea.h"

namespace ZOL {

class CardDeckScreen : public BaseScreen {
    SCREEN(CardDeckScreen);

public:
    void onMovieLoaded() override;
    void onNavFocusAdded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override;
    void onChildDestroyed(BaseScreen& screen) override;
    void onDestroy() override;

    void loadDeck(int newDeckIndex, bool saveCurrent);
    void saveCurrentDeck();

private:
    struct CardUI {
        MovieClipPtr clip;
        ZOLCore::CardDefRef card;
        bool locked = false;
        std::unique_ptr<Button> press, info, use;
        std::unique_ptr<ProgressBar> progress;
    };

    void makeSlots();
    void makeCards();
    void showCard(CardUI& card);
    void onCard(CardUI& card);
    void onInfo(CardUI& card);
    void onUse(CardUI& card);
    void pick(CardUI* card); // null: none waits any more
    void put(CardUI& card, std::size_t slot);
    void showButtons(CardUI* card); // null: of none
    void layoutGallery();
    void updateSummary();
    bool inDeck(const CardUI& card) const;

    std::unique_ptr<ScrollArea> _galleryScrollArea;
    MovieClipPtr _deck, _summary, _unlocked, _locked;
    std::vector<std::unique_ptr<Button>> _presets;
    std::vector<std::unique_ptr<CardUI>> _cards;
    std::vector<MovieClipPtr> _slots;
    std::vector<CardUI*> _inSlots;   // null: an empty one
    CardUI* _selectedCard = nullptr; // waits for the deck's card whose place it takes
    CardUI* _open = nullptr;         // shows its buttons
    int _deckPresetIndex = 0;
};

} // namespace ZOL
