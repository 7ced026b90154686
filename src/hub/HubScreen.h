// Under all normal play: the tabs of the game's modes, a line of chat, and the open mode's own screen as its child.
#pragma once

#include "core/Joint.h"
#include "core/Reflected.h"
#include "defs/ConditionChecksTest.h"
#include "hub/HubChat.h"
#include "hub/HubTabs.h"
#include "ui/BaseScreen.h"
#include "ui/MainHudTopWrapper.h"

#include <list>

namespace ZOL {

class HubScreen : public BaseScreen {
    SCREEN(HubScreen);

public:
    enum TabStates {
        State_Quest = 0,
        State_Combat = 1,
        State_Village = 2,
        State_Shoot = 3,
        State_Store = 4,
        State_Unknown = 5
    };
    enum class TabSubState {
        Unknown = 0,
        Shooter_Campaign = 1,
        Shooter_Debug = 2,
        Shooter_Inventory = 3,
        Store_City = 4,
        Store_Combat = 5,
        Store_Shooter = 6
    };
    struct HubScreenCreateParams : ScreenCreationParams {
        TabStates initState = State_Unknown;
        TabSubState initSubState = TabSubState::Unknown;
        ObjectRef initData;

        REFLECTED(HubScreenCreateParams);
    };
    using Params = HubScreenCreateParams;

    // The modes' introductions: what the account keeps once one was seen has the same name.
    static constexpr const char *kCityTabTutorial = "city_interstitial", *kCombatTabTutorial = "combat_interstitial",
                                *kShootTabTutorial = "shooting_interstitial";

    // How a mode is opened: with the screen that its tab shows.
    struct Opening {
        HubScreen& hub;
        TabStates previous;
        TabSubState subState;
        ObjectRef data;
    };
    using OpenMode = QuenCore::Joint<ScreenPtr(const Opening&)>;
    inline static OpenMode openQuests{"HubScreen.openQuests"}, openCombat{"HubScreen.openCombat"},
        openVillage{"HubScreen.openVillage"}, openShooter{"HubScreen.openShooter"}, openStore{"HubScreen.openStore"};
    // Runs a mode's introduction; false when there is none to run.
    inline static QuenCore::Joint<bool(const std::string& tutorial)> startInterstitial{"HubScreen.startInterstitial"};
    // The open city's own answer to another press of its tab; false when there is no city.
    inline static QuenCore::Joint<bool(HubScreen& hub)> pressCityAgain{"HubScreen.pressCityAgain"};
    // For the dots of their tabs.
    inline static QuenCore::Joint<bool()> hasCollectableQuest{"HubScreen.hasCollectableQuest"},
        hasUnviewedSales{"HubScreen.hasUnviewedSales"};

    void attachMovie(const MovieClipPtr& clip) override;
    void onMovieLoaded() override;
    void onNavFocusAdded() override;
    void onChildDestroyed(BaseScreen& screen) override;
    void onUpdate(float dt) override;
    void onDestroy() override;

    // At once, whatever stands in the way.
    void _setTabState(TabStates activeState, TabSubState activeSubState = TabSubState::Unknown,
                      const ObjectRef& initData = nullptr);
    bool _trySetTabState(TabStates tab); // false when it is open
    void requestTabChangeAllowInterstitial(TabStates tab);
    void _setTabVisually(TabStates tab) { _hubButtonContainer->setTabVisually(tab); }
    TabStates currentTab() const { return _curState; }

    // In the player's language. `unlockID`: what the common settings call it, "sh_store" for instance.
    static std::string whyLocked(std::string_view unlockID);

    // The bar at the bottom.
    void setVisible(bool show);
    bool getVisible() const;
    static void setHudVisible(bool show);
    static bool getHudVisible();

    void updateCtaStateOnQuestHubButton();
    void updateCtaStateOnStoreButton();

    // The chat, or its end if it is open. Without a parent it lies above the screen that has the back key.
    void _OpenChatScreen();
    void _OpenChatScreen(HubChat::SocialTab tab, BaseScreen* parent = nullptr);
    void showHudChat() { _chat->show(); }
    void hideHudChat() { _chat->hide(); }

    // Who answers false keeps the player where he is.
    using OnCanPreSelectTab = std::function<bool(TabStates selected)>;
    using OnCanPreSelectChat = std::function<bool()>;
    std::list<OnCanPreSelectTab> onCanPreSelectTabs;
    std::list<OnCanPreSelectChat> onCanPreSelectChat;

private:
    bool _onTabClickLaunchTutorial(TabStates selection);
    void _onChatClick();
    void _recreateNotificationScreen();
    static void offerGameService();
    void updateHubButtonLocks();
    void DoHubButtonCtaCheck(TabStates state, std::string_view id); // the dot on a mode's tab
    void unloadAssetsIfNeeded();
    static bool isHeavyResourceState(TabStates tab) {
        return tab == State_Combat || tab == State_Village || tab == State_Shoot;
    }

    std::unique_ptr<HubButtonContainer> _hubButtonContainer;
    std::unique_ptr<MainHudTopWrapper> _topHud;
    std::unique_ptr<HubChat> _chat;
    TabStates _curState = State_Unknown, _lastHeavyResourceState = State_Unknown;
};

const EnumTable& enumOf(HubScreen::TabStates);
const EnumTable& enumOf(HubScreen::TabSubState);

} // namespace ZOL
