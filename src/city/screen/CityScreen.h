// The city's main screen, over its scene: the supplies, the news, what the selected building or person offers, and the
// way to all of the city's windows. It also runs the city: its clock stands still as long as this screen isn't open.
//
// It changes nothing itself. Whatever the player decides goes through the city's state, its scene or an activity.
#pragma once

#include "city/portraits/CityVillagerCard.h"
#include "city/scene/City.h"
#include "city/scene/CityMixer.h"
#include "city/screen/BuildingInfoIcon.h"
#include "city/screen/CityNews.h"
#include "city/screen/SupplyBars.h"
#include "city/screen/WorldIcons.h"
#include "city/villagers/VillagerNotification.h"
#include "core/WhileAlive.h"
#include "hub/HubScreen.h"
#include "quests/Quests.h"
#include "ui/IconAnimator.h"
#include "ui/UiEvents.h"

#include <optional>

namespace ZOL {

class ActionActivity;
class AssignActionActivity;
class DefendEventActivity;
class HealVillagerActivity;
class RecyclingActivity;
class ResearchActivity;
class TrainingActivity;
struct CityWorkerIcon;

class CityScreen : public BaseScreen {
    SCREEN(CityScreen);

public:
    static constexpr const char* kHubMusic = "kMUCSBackground";
    static constexpr float kHubMusicVolume = 0.75f;

    struct CityScreenCreationParams : ScreenCreationParams {
        HubScreen::TabStates previousState = HubScreen::State_Unknown; // the tab that was open before
        ObjectRef initData;                                            // with "eventState": back from an attack
    };
    ~CityScreen() override;
    static ScreenPtr factory(HubScreen::TabStates previousState, const ObjectRef& initData);

    // ---- its life (CityScreen.cpp)
    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;
    void onScreenShown(bool show) override;
    void pauseScreen(bool paused) override;
    void onNavFocusAdded() override;
    void onNavFocusRemoved() override;
    void onChildDestroyed(BaseScreen& screen) override;
    void onBackPressed() override;
    void onHubPress(); // the city's tab, once more: back to the bare city

    // ---- for windows and tutorials
    City* getCity() const { return _city.get(); }
    BuildingInfoIcon* getBuildingInfoIcon() const { return _buildingInfo.get(); }
    const WorldIcons::Icons& getActiveIcons() const { return _icons->active(); }
    // The battle of that name begins in place of the city.
    inline static Joint<void(const std::string& mission)> fightAttack{"CityScreen.fightAttack"};
    // Shows what the player gets. Null: there is nothing.
    inline static Joint<ScreenPtr(const RewardSummary& rewards)> showRewardSummary{"CityScreen.showRewardSummary"};
    static void addTutorialChecks();      // what tutorials ask of the open city
    static void flagInventoryFullCheck(); // rewards have come: looks once the windows are closed
    // Icons fly to the resource's bar, from a place in the world or on the screen (pixels from the lower left corner).
    void spawnCollectionIcon(const std::string& resourceType, std::int64_t amount,
                             const std::optional<Vector3>& worldPos, engine::Vector2 screenPos, bool fromBuilding);
    void collectAtFinger(const std::string& resourceType, std::int64_t amount);
    void showRewards(const RewardSummary& rewards);
    void openWorkerAssignScreen(BuildingUnit& target);
    // The window that asks whether he is to be healed, to train or to take things apart in that building. After
    // `onYes` the city starts it, or says over the building why it can't be. Null when it can't be from the beginning:
    // `refuse` hears why.
    ScreenPtr askForTask(const SGuid& building, const VillagerPtr& villager,
                         const std::function<void(const std::string& reason)>& refuse, std::function<void()> onYes);

private:
    enum class LoadState { Initial, CityLoadNextAsset, MainScreenLoad, Finished };

    // CityScreen.cpp
    void loadClouds();
    void fadeClouds(float dt);
    void _loadCityAssets();
    void listen(bool isOn);
    void _loadMainScreen();
    void makeHud();
    void finishLoad();
    void startFirstTutorial();
    void startQuestTutorial();
    void onQuestAdded(const Quests::QuestPtr& quest);
    void checkSession();
    void updateMoveTimer();
    void _updateQuestButton();
    void _updateCitizensButton(float dt);
    void _updateBuildCount();
    void _checkFullInventory();
    static void _tryClearScreen(const ScreenPtr& screen);
    void _onNextActionPressed();

    // What stands over the city (CityScreenIcons.cpp)
    void makeIcons();
    void _mainUpdate(float dt);
    void showAdvice();
    void checkPortraits();
    void claimLevelUps();
    void levelUpVillagers(const Villager& tapped);
    void claimScavengers();
    void claimActivity(const ActivityPtr& activity);
    void claimTimer(CityUnit& unit, const ActionActivity& activity);
    void claimLocks();
    void _onPreRender(engine::Camera&) { _icons->place(); }
    void _onResourceCollected(CityResourceCollectedEvent& evt);
    enum class Tone { Good, Bad };
    // At the finger, or beside the place of a unit.
    void addNotification(const std::string& text, Tone tone, const CityUnit* over = nullptr, movie::Point offset = {});
    static movie::Point getUnitScreenPos(const CityUnit& unit);           // in the stage
    void refuse(const std::string& text, const CityUnit* over = nullptr); // with a sound
    bool refuseWhileBlocked(); // true after a rush or a raid, while the whole city stands still
    static void playSound(const char* name) { UiEvents::playSound(name); }

    // Building and moving (CityScreenBuild.cpp)
    void _onBuildClicked();
    void _onBuildingSelected(const CityUnitDef& def);
    void beginBuildUnit(const std::string& type);
    void _showBuildOptions(CityUnit& unit, bool sticky);
    void _updateBuildConfirm(const CityUnit& unit);
    void _confirmPlaceUnit();
    void _cancelPlaceUnit();
    void _finishPlaceUnit();
    void onUnitSelected(CityUnit* unit);
    void onUnitDeselected(CityUnit* unit);
    void _deselectUnit();
    void onMoveUnitBegin(CityUnit* unit, bool manual, bool sticky);
    void onMoveUnitPosition(CityUnit* unit, bool valid);
    void onMoveUnitEnd(CityUnit* unit, bool valid);
    VillagerUnit::DragState compareAt(BuildingUnit* building, const VillagerPtr& villager);
    void compareStats(const BuildingUnit& building, const Villager& villager);
    void _showStatCompare(const char* label);
    void _hideStatCompare();
    void _onUnitUpgraded(CityUnitEvent&) { _showUnitContext(_contextUnit); }

    // What the selected building offers (CityScreenActions.cpp)
    void bindActions();
    void _showUnitContext(CityUnit* unit);
    void showBuilding(bool slidesIn);
    void onInfoButtonPress();
    void onPopButtonPress();
    void onLoopButtonPressed();
    void onUpgradeButtonPress();
    void onReconstructButtonPress(BuildingUnit& ruin);
    void onBuildingLockedPress(BuildingUnit& rubble);
    void onDebrisButtonPress();
    void onClearRubblePress();
    void onResearchPress();
    void onTrashButtonPress();
    void onQuestButtonPress();
    void onScavengeButtonPress();
    void onReliefPress();
    void objectivesButtonClick();
    void _showCallToActionPopup(const std::string& header, const std::string& body, const std::string& action,
                                const std::string& tutorial);
    void confirmCost(const std::string& heading, const char* body, const char* title, const CityUnitDef& def,
                     std::function<void()> onYes);
    static std::string tutorialFor(const char* obstacle);
    void tellWhyIdle();

    // Production, tasks of villagers, and ending them at once (CityScreenTasks.cpp)
    void onRushButtonPress();
    void onTimeButtonPress();
    void _onCollectGeneration(CityUnit& building);
    bool isWaitingForRoom(const CityUnit& building) const;
    using TaskPtr = std::shared_ptr<AssignActionActivity>;
    void _onAssignActivityCollected(const TaskPtr& task);
    void onCollected(const AssignActionActivity& task, const VillagerPtr& villager);
    void offerRush(const TaskPtr& task);
    void rush(const TaskPtr& task, const CostSet& cost);
    void offerResearchRush(const std::shared_ptr<ResearchActivity>& research);
    bool waitsForRewards(const TaskPtr& task, std::function<void()> goOn);
    void _onTrainingCollectInfo(const VillagerPtr& villager);
    void onHealConfirm(const std::shared_ptr<HealVillagerActivity>& activity, const VillagerPtr& villager);
    void onTrainConfirm(const std::shared_ptr<TrainingActivity>& activity, const VillagerPtr& villager);
    void onRecyclingConfirm(const std::shared_ptr<RecyclingActivity>& activity, const VillagerPtr& villager,
                            const std::string& recyclingType);
    void _onRushSuccess(ActivityEvent& evt);
    void _onRushFail(ActivityEvent& evt);
    void _onRecycled(VillagerActivityEvent& evt);
    void _onResearched(ResearchEvent& evt);

    // People (CityScreenPeople.cpp)
    void _selectUnit(CityUnit* unit);
    void _showVillagerSelect(VillagerUnit& unit);
    void _showNpcSelect(NpcUnit& unit);
    void showCard(WorldSpaceIcon& card, CityUnit& unit);
    void hideCard(const std::shared_ptr<WorldSpaceIcon>& card);
    void _hideVillagerSelect();
    void _workerInfoClicked();
    void _npcInfoClicked();
    void villagerClick();
    void onVillagerDragAssign(CityUnit* unit, const VillagerPtr& villager, bool committed);
    void onVillagerLevelUp(VillagerEvent& evt);
    void onVillagerDead(VillagerEvent& evt);
    void _onVillagerAssigned(VillagerAssignEvent& evt);
    void _onVillagerRewarded(VillagerEvent& evt);
    void _onActivityUpdated(ActivityEvent& evt);
    void _onHireFail(CityHireEvent& evt);
    void _onScavengeReadyToCollect(VillagerActivityEvent& evt);
    void _onHealingCompleted(VillagerActivityEvent& evt);
    void _onTrainingCompleted(VillagerActivityEvent& evt);

    // Attacks, relief, shortages (CityScreenEvents.cpp)
    bool _checkForReturningEvent();
    std::function<bool()> hasPassed(std::int32_t attackState) const;
    void _onDefendTriggerCountdown(DefendActivityEvent& evt);
    void _onDefendLastChance(DefendActivityEvent& evt);
    void _updateDefendEventIcon();
    void _showDefendEventPrompt(bool lastChance);
    void _beginDefendEvent();
    void _rejectDefendEvent();
    void _beginDefendEventOutcomeOrWait(const std::shared_ptr<DefendEventActivity>& activity);
    void _finishDefendEvent(const std::shared_ptr<DefendEventActivity>& activity);
    void _onBlockModeStart(CityBlockEvent& evt);
    void _onBlockModeEnd(CityBlockEvent& evt);
    void _onReliefReward(ActivityRewardEvent& evt);
    void _onResourceEnabled(CityResourceEvent& evt) { _supplies->enable(evt.resourceType); }
    bool isShort(const std::string& resource) const;
    void _onResourceDroppedBelowThresh(ResourceThresholdEvent& evt);
    void _onResourcePenalty(ResourcePenaltyEvent& evt);

    std::shared_ptr<CityContext> _context;
    std::unique_ptr<City> _city;
    std::unique_ptr<CityMixer> _cityMixer;

    // ---- loading
    LoadState _loadState = LoadState::Initial;
    float _loadTime = 0; // s in this state
    std::int64_t _loadStartTimeMs = 0, _loadStartPauseChanged = 0, _loadStartFocusChanged = 0;
    std::vector<std::pair<std::string, std::int64_t>> _loadTimes; // ms of each step
    engine::Ref<engine::SceneObject> _loadingClouds;

    // ---- on the screen
    std::unique_ptr<SupplyBars> _supplies;
    std::unique_ptr<CityNews> _news;
    std::unique_ptr<VillagerNotification> _levelNotice;
    std::weak_ptr<BaseScreen> _attackQuestion;
    std::unique_ptr<Button> _objectivesButton, _buildButton, _citizensButton, _nextActionButton;
    const NextActionDef* _nextAction = nullptr;
    int _villagersAtGate = 0;
    bool _hasFocus = true;                // nothing is open, placed or moved
    std::int64_t _lastSlowUpdateTime = 0; // server second; 0: at once
    bool _pendingInventoryCheck = false;

    // ---- over the city
    std::unique_ptr<WorldIcons> _icons;
    std::shared_ptr<BuildingInfoIcon> _buildingInfo;
    std::shared_ptr<WorldSpaceIcon> _statCompare, _moveTimer, _buildConfirmDialog, _workerStatsIcon, _npcIcon;
    std::unique_ptr<Button> _buildConfirmButton, _buildCancelButton;
    CityWorkerIcon* _workerIcon = nullptr; // of the villager's card
    int _leakedPortraits = 0;
    std::vector<std::unique_ptr<CityVillagerCard>> _trainedCards; // of whoever has got another star
    bool _isComparing = false;

    // ---- what the player is about
    CityUnitRef _selectedUnit;
    CityUnitRef _contextUnit;       // whose actions are shown
    std::vector<SGuid> _buildGuids; // of the building that he places
    bool _buildMode = false;
};

} // namespace ZOL
