// The makers' way into any card battle: by itself, as a mission of the campaign whether it is open or not, live against
// whoever looks for a battle at the same time, or recorded. All but recorded ones lead through the decks.
#pragma once

#include "cards/deck/CardDeckScreen.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleScenario.h"
#include "devtools/screens/MakersScreen.h"
#include "ui/Button.h"
#include "ui/widgets/OptionSelection.h"
#include "ui/widgets/ScrollArea.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace ZOL {

class MissionSelectScreen : public MakersScreen {
    SCREEN(MissionSelectScreen);

public:
    static constexpr const char* kKeyForceShowSkipButton = "forceShowSkipButton";
    // The button that wins missions on the campaign's map: what it says, and a press on it.
    static std::string skipLabel();
    static void debugToggleForceSkipButton();

    void onMovieLoaded() override;
    void onUpdate(float dt) override;

    // ---- what the search finds
    struct SearchData {
        enum class Type { CAMPAIGN = 0, SCENARIO = 1 };
        std::string searchText, searchMatch; // its id, and what of it was found
        Type type = Type::CAMPAIGN;
        int priority = 0; // the higher ones come first
    };
    static std::optional<SearchData> _dumbSearch(const std::string& input, const ZOLCore::BattleCampaignDef& mission);
    static std::optional<SearchData> _dumbSearch(const std::string& input, const ZOLCore::BattleScenario& scenario);
    static std::vector<SearchData> _doSearch(const std::string& input); // in their order

private:
    using ScenarioRef = std::shared_ptr<const ZOLCore::BattleScenario>;

    // ---- battles
    void addPickers();
    void showScenario(const std::string& id, movie::TextField* name);
    void _openDeckSelection(const ScenarioRef& scenario, bool isPvP);
    void openCampaign(const std::string& id);
    void openDecks(CardDeckScreen::Params battle);

    // ---- search
    void addSearch();
    void _startSearchProcess(const std::string& input);

    // ---- the latest recorded battle
    void onDbgReplayPressed();
    void _checkDbgReplayServer();
    void _onGetViewSimReplay(const Value& reply);
    void _checkDbgReplayView(float dt);

    // ---- cards
    static void debugUnlockAllCards();
    static void debugSetXPForAllCards(std::int64_t xp);
    static void debugShowVehicleXP();

    std::unique_ptr<OptionSelection> _optionSelect, _campaignSelect;
    std::unique_ptr<Button> _forceSkipButton;
    std::unique_ptr<ScrollArea> _searchScroll;
    std::shared_ptr<movie::TextField> _searchText;
    std::string _lastSearchString;
    bool _hasClearedSearchText = false;
    bool _checkingDbgReplayAvail = false, _dbgReplayServerCall = false; // it waits for one; a question is on its way
    float _pollTime = 0;                                                // s, until the next question
};

} // namespace ZOL
