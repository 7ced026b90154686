// The makers' control panel: what the game runs on, everything that can be opened by itself, changes of the account,
// and switches for the next start, all on one scrolling page. The settings lead here in a game for developers.
//   DebugScreen.cpp        the page, and what it opens
//   DebugSettings.cpp      switches, and the next start
//   DebugAccount.cpp       changes of the account, which the server records
#pragma once

#include "devtools/screens/MakersScreen.h"
#include "hub/HubScreen.h"
#include "ui/UIUtil.h"
#include "ui/widgets/OptionSelection.h"
#include "ui/widgets/ScrollArea.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class DebugScreen : public MakersScreen {
    SCREEN(DebugScreen);

public:
    enum class CityDebugActions : std::int32_t {
        GiveResources = 0,
        GiveXP = 1,
        ResetVillagerDesc = 2,
        SpawnEvent = 3,
        EnableResources = 4,
        CompleteAllResearch = 5,
        Count = 6
    };
    static constexpr const char* kDebugLastTest = "debugLastTest";

    void onMovieLoaded() override;
    void onUpdate(float dt) override;

    // Raises all cards of the player, with the evolutions that they need for it.
    static void debugSetCACardLevel(std::int32_t level);

private:
    struct Picker {
        const char *clip, *title;
        std::vector<std::string> options;
        OptionSelection::OnSubmitHandler onSubmit;
        const char *lastFocusKey = "", *submitLabel = "change"; // texts' keys, or the texts themselves
    };
    void addPicker(Picker picker);
    // Where the page has it.
    void addButton(const char* name, const std::string& label, UIUtil::Click click);
    // One that changes a setting and is labelled by it.
    void addSwitch(const char* name, std::function<std::string()> label, const std::function<void()>& change);
    std::shared_ptr<movie::TextField> textField(const std::string& name) const;
    // The names of the content server's ".jsn" files there, in its table's order.
    static std::vector<std::string> filesIn(std::string_view folder, bool withEnding);

    // ---- what it opens
    void showDevice();
    void addScreens();
    static void openHub(HubScreen::Params tab);
    static void openMode(const std::string& name);
    // One that takes the place of all others.
    void addTool(const char* button, const char* label, const char* screen, const char* movie);
    void runTest(const std::string& option);
    static void showNewCard(const std::string& cardType);

    // ---- switches, and the next start
    void addSettings();
    void addDataSet();
    void clearPreferences();

    // ---- the account
    void addAccount();
    void fillCurrencies();
    void setCurrencies();
    void setCardLevels();
    static void giveGoods();
    void _onNextCityAction();
    void actOnCity() const;

    MovieClipPtr _page;
    std::vector<std::unique_ptr<OptionSelection>> _pickers;
    std::unique_ptr<Button> clearPrefsSubmit;
    std::unique_ptr<ScrollArea> scrollArea;
    CityDebugActions _curCityAction = CityDebugActions::SpawnEvent;
};

} // namespace ZOL
