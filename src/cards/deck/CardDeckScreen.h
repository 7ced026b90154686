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
//   CardUI.h              a card wherever it lies
//   CardSlot.h            a place of the deck
#pragma once

#include "core/Joint.h"
#include "core/Reflected.h"
#include "defs/BattleCampaignDef.h"
#include "defs/CardDef.h"
#include "hub/HiddenHud.h"
#include "missions/PowerWarningScreen.h"
#include "rules/MatchInfo.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/CardTooltip.h"
#include "ui/widgets/ScrollArea.h"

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
    enum class DeckScreenStatus { BROWSING = 0, EDITING_DECK = 1 }; // a card waits for its place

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
        bool isDebug = false;
        bool isLive = false;       // against another player
        bool isRivalsDeck = false; // against his cards, which the computer plays
    };
    inline static Joint<void(const BattleStart&)> startBattle{"CardDeckScreen.startBattle"};

    static std::shared_ptr<CardDeckScreen> createScreen(); // to look after the decks

    void onMovieLoaded() override;
    void onNavFocusAdded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override { close(); }
    void onAdded() override;
    void onRemoved() override;
    void onDestroy() override;
    void close();

    // ---- for tutorials
    static void addTutorialChecks();
    void loadDeck(int newDeckIndex, bool saveCurrent);
    void scrollToCard(std::string_view cardType);
    void enableScrollArea(bool enable); // of the cards below the deck
    bool ShowLaunch() const { return _showLaunch; }
    const MovieClipPtr& DeckSection() const { return deckSection; }
    const MovieClipPtr& LockedCardAnchor() const { return lockedCardAnchor; }
    const MovieClipPtr& UnlockedCardAnchor() const { return unlockedCardAnchor; }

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
    void makeOverlay();
    void makeHeader();
    void makeSlots();
    void makeCards();
    void runTutorials();
    void updateHeaderText();
    void _updateHeaderButton(int newDeckIndex);
    void saveCurrentDeck();
    void _updateDeckSize(int size); // how many places can be used
    std::span<const std::shared_ptr<CardSlot>> usedSlots() const;
    void _updateCurrentPower();
    float _getCurrentDeckPower() const;
    float _getCurrentDeckEnergyAverage() const;
    void updateStatus();
    void onClick(movie::MouseEvent& e);
    void deselectAllCards();
    CardUI* findCard(std::string_view cardType) const;

    DeckScreenStatus _status = DeckScreenStatus::BROWSING;
    bool _showLaunch = false, bIsDebug = false;
    std::optional<HiddenHud> _noTabs; // the panel at the foot lies there
    bool _ranTutorials = false;
    int _deckPresetIndex = 0, _curDeckSize = 8;
    std::unique_ptr<CardTooltip> tooltip;
    std::vector<std::unique_ptr<Button>> _arrayPresetButton, _debugButtons;
    std::vector<std::shared_ptr<CardUI>> _cards; // in the gallery's order
    std::vector<std::shared_ptr<CardSlot>> _cardSlots;
    CardUI* _selectedCard = nullptr; // waits for its place
    MovieClipPtr header, deckSection, _energySection;
    MovieClipPtr _selectedCardOverlayContainer, _selectedCardOverlayContent,
        _selectedCardOverlayAnchor; // where it waits

    // ---- gallery (CardDeckGallery.cpp)
    void makeSections();
    void toNextLayout();
    void layoutGallery(GalleryFilter filter, bool forceSort, bool animate);
    void layoutGallery(bool forceSort, bool animate) { layoutGallery(_currentFilter, forceSort, animate); }
    void sortCards(GalleryFilter filter);
    void stackSections();
    movie::Point placeOf(int index) const;    // in a gallery or in the deck
    const movie::DisplayObject* foot() const; // what covers the end of the column
    void scrollToTop();
    void scrollIntoView(const CardUI& card);

    struct Counts {
        int available = 0, locked = 0, inDeck = 0;
        bool operator==(const Counts&) const = default;
    };
    void showCounts(const Counts& counts);

    std::optional<Counts> _shownCounts;
    movie::Point _cellSize; // from a card to the next
    GalleryFilter _currentFilter = GalleryFilter::RARITY;
    std::unique_ptr<ScrollArea> _galleryScrollArea;
    bool _isScrollLocked = false;        // for a tutorial
    std::vector<MovieClipPtr> _sections; // of the column, from the top
    MovieClipPtr unlockedGallerySection, lockedGallerySection, unlockedCardAnchor, lockedCardAnchor, _footPadding;
    std::unique_ptr<Button> _filterButtonUnlocked, _filterButtonLocked;

    // ---- battle (CardDeckLaunch.cpp)
    void makePregamePanel();
    void updatePowerPanels();
    void checkAndSetLaunchButton();
    void offerPresetDeck();
    using PresetDeck = std::vector<ZOLCore::UnitClassIdentifier>;
    bool _hasAttemptsLeft() const;
    void _doLaunch(const PresetDeck& presetDeck);
    bool _dealPowerGate(); // whether it has warned the player
    bool _meetsCardRequirements();
    void _startBattlePreset(const PresetDeck& presetDeck);
    std::shared_ptr<const ZOLCore::BattleCampaignDef> campaign() const;
    std::shared_ptr<const ZOLCore::BattleScenario> scenario() const;

    MovieClipPtr _pregamePanel;
    std::optional<PowerWarningScreen::PowerWarningPanel> _powerWarningPanelA, _powerWarningPanelB;
    std::unique_ptr<Button> _launchButton;
    float _aiDeckPower = 0;
};

} // namespace ZOL
