// The player's four decks, one at a time, above all cards that there are. A card goes into the first free place of the
// deck. When there is none it is lifted out and waits: the player taps the card that has to go, or drags this one onto
// it. What he changes is saved at once. Before a battle the screen also tells whether the deck is strong enough, and
// begins the battle:
//     UIUtil::reflectScreenSlow("CardDeckScreen", CardDeckScreen::kMovie, true,
//                               ASObject::make({{"campaign_id", "m1"}, {"energyCost", 5}}).get());
//
//   CardDeckScreen.cpp    the decks, the card that waits, the screen's life
//   CardDeckGallery.cpp   the cards outside the deck: their order, counts and places
//   CardDeckLaunch.cpp    the way into a battle
//   DeckCard.h            a card, and a place of the deck
#pragma once

#include "core/Joint.h"
#include "core/Reflected.h"
#include "defs/BattleCampaignDef.h"
#include "defs/CardDef.h"
#include "rules/MatchInfo.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/CardTooltip.h"
#include "ui/widgets/ScrollArea.h"

#include <map>

namespace ZOLCore {
class BattleScenario;
}

namespace ZOL {

class CardDeckScreen : public BaseScreen {
    SCREEN(CardDeckScreen);

public:
    static constexpr const char* kMovie = "UI/Global_DeckManagement.swf:Global_DeckManagement";

    class CardUI;
    class CardSlot;
    enum class GalleryFilter { ALPHABETICAL = 0, COST = 1, RARITY = 2 };

    // Without them nothing is to be fought.
    struct CardDeckScreenCreationParams : ScreenCreationParams {
        std::string campaign_id;                                 // the mission
        std::shared_ptr<const ZOLCore::BattleScenario> scenario; // null: the mission's
        std::shared_ptr<const ZOLBattle::EventMatchInfo> eventMatchInfo;
        bool isPvP = false;
        bool isDebug = false; // every card counts as owned
        bool showLaunch = true;
        std::int64_t energyCost = 0; // of the battle

        REFLECTED(CardDeckScreenCreationParams);
    };
    using Params = CardDeckScreenCreationParams;

    struct BattleStart {
        std::string campaignMissionID;
        std::shared_ptr<const ZOLCore::BattleScenario> scenario;
        Text preset;
        std::vector<ZOLCore::UnitClassIdentifier> presetDeck; // in place of the player's own, unless it is empty
        std::shared_ptr<const ZOLBattle::EventMatchInfo> eventMatchInfo;
        bool isLive = false;       // against another player
        bool isRivalsDeck = false; // against his cards, which the computer plays
    };
    inline static Joint<void(const BattleStart&)> startBattle{"CardDeckScreen.startBattle"};

    void onMovieLoaded() override;
    void onNavFocusAdded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override { close(); }
    void onChildDestroyed(BaseScreen& screen) override;
    void onDestroy() override;
    void close();

    // ---- for tutorials
    void loadDeck(int newDeckIndex, bool saveCurrent);
    void scrollToCard(std::string_view cardType);
    bool ShowLaunch() const { return _showLaunch; }

    // ---- what a mission asks of the deck
    enum class CardRequirementReason { OK, REQ_CARDS, REQ_TYPES, MISSING_CARDS, MISSING_TYPES };
    struct CardRequirementResult {
        CardRequirementReason reason = CardRequirementReason::OK;
        std::string list; // of cards or kinds, as the player reads it
    };
    using Deck = std::vector<ZOLCore::CardDefRef>;
    static CardRequirementResult checkRequirements(const ZOLCore::BattleCampaignDef& campaign, const Deck& deck);

private:
    // ---- decks and the card that waits (CardDeckScreen.cpp)
    void makeHeader();
    void makeSlots();
    void makeCards();
    void runTutorials();
    void saveCurrentDeck();
    void updateSummary();
    float deckPower() const;
    void use(CardUI& card);
    void updatePicking();
    void onPressWhilePicking(movie::MouseEvent& e);
    void deselectAllCards();
    void showInfo(CardUI& card);
    void askToUnlock(CardUI& card);
    void onUnlocked(const std::string& cardType);

    bool _showLaunch = false, _isDebug = false;
    std::unique_ptr<ScrollArea> _galleryScrollArea;
    std::unique_ptr<CardTooltip> _tooltip;
    MovieClipPtr _overlay, _overlayContent; // where the card waits
    movie::Point _overlayPlace;
    std::vector<std::unique_ptr<Button>> _arrayPresetButton;
    std::vector<std::shared_ptr<CardUI>> _cards; // in the gallery's order
    std::vector<std::shared_ptr<CardSlot>> _cardSlots;
    CardUI* _selectedCard = nullptr; // waits for its place
    bool _isPicking = false;         // the others show it
    bool _ranTutorials = false;
    int _deckPresetIndex = 0;

    // ---- gallery (CardDeckGallery.cpp)
    void makeSections();
    static void placeSlot(CardSlot& slot);
    void toNextLayout();
    void layoutGallery(GalleryFilter filter, bool forceSort, bool animate);
    void layoutGallery(bool animate) { layoutGallery(_currentFilter, false, animate); }
    void sortCards(GalleryFilter filter);
    void updateCounts();
    void stackSections();
    void scrollIntoView(const movie::DisplayObject& clip);

    GalleryFilter _currentFilter = GalleryFilter::RARITY;
    MovieClipPtr _deckSection, _summary, _unlockedGallery, _lockedGallery;
    std::unique_ptr<Button> _filterButtonUnlocked, _filterButtonLocked;

    // ---- battle (CardDeckLaunch.cpp)
    void makePregamePanel();
    void updatePregamePanel();
    void offerPresetDeck();
    void launch(const std::vector<ZOLCore::UnitClassIdentifier>& presetDeck);
    bool isTooWeak() const;
    std::shared_ptr<const ZOLCore::BattleCampaignDef> campaign() const;
    std::shared_ptr<const ZOLCore::BattleScenario> scenario() const;

    MovieClipPtr _pregamePanel;
    std::unique_ptr<Button> _launchButton;
    float _aiDeckPower = 0;
};

} // namespace ZOL
