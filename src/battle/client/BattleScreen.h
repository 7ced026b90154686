// The screen of one card battle: of the campaign, against another player's cards, live against a player, or one that
// was recorded:
//     BattleScreen::open({.campaignMissionID = "m1"});
// Data and scripts open it by its name with the same parameters ({"campaignMissionID": "m1"}).
//
// Each of its files does one thing:
//   BattleScreen.cpp        opening, loading, the end of the screen
//   BattleScreenStart.cpp   the start of a battle, and who plays it
//   BattleScreenRun.cpp     its frames, pause and end
//   BattleScreenPvp.cpp     live against a player
//   BattleScreenReplay.cpp  recorded battles
//   BattleScreenDebug.cpp   what developers see and switch
//   BattleScreenHud.cpp     everything around the field: clock, banners, objective
//   BattleScreenUnits.cpp   what hangs over the units
//   BattleScreenCards.cpp   the hand; choosing, dragging and placing a card
//   BattleScreenFingers.cpp fingers on the field
// What it has beside it: BattleCamera, BattleReport (to the server), BattleHand, BattleResources, DeployPreview.
#pragma once

#include "battle/client/BattleCamera.h"
#include "battle/client/BattleHand.h"
#include "battle/client/BattleReport.h"
#include "battle/client/BattleResources.h"
#include "battle/client/BattleUIElem.h"
#include "battle/client/BattleUnitUI.h"
#include "battle/client/DeployPreview.h"
#include "battle/editor/BattleEditorHost.h"
#include "battle/sim/BattleAnalyseParams.h"
#include "battle/sim/CardDeck.h"
#include "battle/view/Battle.h"
#include "battle/view/BattleDebugReplay.h"
#include "platform/gestures/Gesture.h"
#include "rules/BattleResult.h"
#include "rules/MatchInfo.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/UIUtil.h"

#include <array>
#include <cmath>
#include <optional>

namespace ZOLCore {
class BattleCampaignDef;
class BattleScenario;
} // namespace ZOLCore

namespace ZOL {

class BattleEditor;
class CombatPauseScreen;

class BattleScreen : public BaseScreen, public BattleEditorHost {
    SCREEN(BattleScreen);

public:
    using enum DebugLayers::Bit;

    // What is fought. Scenario and preset follow from the mission unless they are given.
    struct Params : ScreenCreationParams {
        Text campaignMissionID;
        ZOLBattle::BattlePlayer::CardList presetDeck; // the player's, in place of his own
        std::shared_ptr<const ZOLCore::BattleScenario> scenario;
        Text scenarioID; // the same by its name, for data and scripts
        Text preset;     // the map with its waves
        std::shared_ptr<const ZOLBattle::EventMatchInfo> eventMatchInfo;
        bool payVPMult = false;                              // he pays for more victory points
        bool pvp = false;                                    // live
        ZOLBattle::BotType opbot = ZOLBattle::BotType::None; // None: as the data have it
        // A battle that is played again as it was.
        std::shared_ptr<const ZOLBattle::BattleRunParams> debugReplayRunParams;
        std::shared_ptr<const ZOLBattle::BattleAnalyseParams> debugReplayAnalyseParams;
        ObjectRef debugReplayBattleActions;
        // One that was recorded as it was seen; without an address it comes from the content server.
        Text dbgReplayID, dbgReplayURL;
        bool isDebug = false; // with the developers' controls

        REFLECTED(Params);
    };
    static void open(Params battle); // in place of all screens
    void exit() { destroyScreen(); }

    void onMovieLoaded() override;
    void onAdded() override; // begins to load
    void onUpdate(float dt) override;
    void onDestroy() override;
    void onBackPressed() override;

    Battle* getBattle() const override { return _battle.get(); } // null before it is loaded
    ScreenMode screenMode() const { return _screenMode; }
    bool _isAttacker() const; // the player is

    // ---- the battle
    void startBtnPressed(std::int64_t randSeed); // begins what is loaded; an event match has a seed of its own
    void resetBattleBtnPressed();
    CostSet cost() const;        // of a mission of the campaign; else nothing
    void viewReplayBtnPressed(); // the battle that has ended, run again
    void cheatWinBattle();
    void pause();                           // by the player: he lets it go on
    void pauseScreen(bool paused) override; // while he is away; false leaves `gamePaused` as it is
    bool gamePaused = false;                // the simulation stands still
    void _backFromBattleButton();           // out of the battle; of a replay: to its end
    enum class Home { Campaign, Rivals, City };
    static Home homeOf(const ZOLCore::BattleCampaignDef* mission, bool isOfEvent); // where a battle was begun
    // In place of all screens. A city whose battle couldn't begin asks for it once more.
    static void backToHub(Home home, bool hasFought = true);
    void firePopupMessage(const std::string& msg); // over the field, for a moment
    void verifyDeterminism();                      // here on a thread of its own, and by the server

    static void addTutorialChecks();

    // ---- the player's cards
    ZOLBattle::CardDeck* getUserDeck() const; // null before there is a battle
    BattleCardUI* selectedCard = nullptr;     // that he is about to place; null for none
    std::int32_t _selectedInstance = -1;      // the card that lay there when he chose it
    void unselectCard(bool onPlaceCard, bool sendDeselectInterest);

private:
    void create(Params args);
    static constexpr float kResultScreenDelay = 2, kLastMinuteTime = 3.5f;

    // ---- opening and loading (BattleScreen.cpp)
    void startLoad();
    std::string showOpponent();
    BattleLoader::BTreeIDs treesOfBattle() const override;
    void _onPVEPresetLoaded(BattleLoader& loader);
    void _applyPreset(std::shared_ptr<const ZOLBattle::BattleData> battleData) override;
    void _showLoadingUI(bool show, const std::optional<std::string>& status = {}) override;
    void endLoadInteraction();
    static void useMovies(bool use);
    void _setScreenMode(ScreenMode m) override;
    void _setupBattleCamera(int width, int depth) override;
    void _setSetupWave(int w) override;
    void _updateBattleDef() override;
    void _initNewBattleDef() override;
    std::shared_ptr<const ZOLCore::BattleCampaignDef> campaignDef() const; // null outside the campaign

    Params _args;
    bool initialised = false;
    ScreenMode _screenMode = ScreenMode::Play;
    std::shared_ptr<BattleLoader> _battleLoader;
    std::unique_ptr<BattleResources> _resources;
    std::unique_ptr<Battle> _battle;
    std::shared_ptr<ZOLBattle::BattleDef> _dbgBattleDef; // what is shown and started; the editor changes it
    std::shared_ptr<const ZOLBattle::BattleData> _battleData;
    int _dbgSetupWave = 0;
    int _debugLayers = AttackDamage | OpDamage;
    std::string _loadInteractionId;

    // ---- start (BattleScreenStart.cpp)
    void armRun();
    ZOLBattle::BattleRunParams buildRunParams(std::int64_t randSeed) const;
    std::vector<ZOLBattle::BattlePlayer> _createPlayers(ZOLBattle::BotType atkBotType,
                                                        ZOLBattle::BotType opBotType) const;
    ZOLBattle::BotType _getOpBotTypeForBattle() const;
    static bool _checkForValidAttemptCount(const ZOLCore::BattleCampaignDef& campaignDef, std::int64_t curTime);

    // ---- run (BattleScreenRun.cpp)
    void _onBattleStarted();
    void _onBattleMonitorEventCallback(ZOLBattle::BattleState& bstate, ZOLBattle::MonitorEvents::Type eventType,
                                       ZOLBattle::BattleUnit* unit);
    void _onBattleStoppedCallback(ZOLBattle::BattleSim* sim);
    void _onCamLateUpdate(engine::Camera& cam);
    void _initPlayBattleWaveAssets(const ZOLBattle::BattleSim& sim, ZOLBattle::BattleState& bstate,
                                   const ZOLBattle::BattleWaveDef& wave);
    void advancePhase();
    void endRefused();
    static bool isLesson();
    bool canWait() const;
    void reportEnd(ZOLBattle::BattleSim& sim);
    void CreateResultsScreen(const ZOLBattle::BattleState& state); // still hidden
    void showResults(float dt);                                    // after a moment
    void showLastMinute(float dt);
    void _checkVerifyDeterminismCompletion();

    bool _replay = false;                  // the battle that has ended is shown again
    std::shared_ptr<BattleReport> _report; // of this battle to the server
    bool _isTriedAgain = false;            // by a developer: it was paid once
    ZOLBattle::BattleResult _result;
    float _notificationDelay = kResultScreenDelay;
    bool _showResultsScreen = true;
    float _LastMinuteTimer = kLastMinuteTime;
    bool _isLastMinute = false, _lastMinutePlaying = false;
    struct Verification;
    std::shared_ptr<Verification> _verification;

    // ---- live against a player (BattleScreenPvp.cpp)
    enum class LoadingState { None, FindingMatch, LoadingMap, WaitingReady, Done };
    auto onReply(void (BattleScreen::*handler)(const Value& r));
    void findMatch();
    void _onFindMatch(const Value& r);
    void _onPVPPresetLoaded(BattleLoader& loader);
    void _waitPVPPlayers();
    void _onBattlePlayersReady(const Value& r);
    void leave(const Value&) { _backFromBattleButton(); }
    void _updatePVPBattle();
    void _onPVPBattleUpdate(const Value& r);
    void _onPVPBattleUpdateFail(const Value&) { _pvpServerUpdate = false; }
    std::string opponentID() const;
    void showError(const std::string& heading, const std::string& body); // and leaves

    LoadingState _loadingState = LoadingState::None;
    std::shared_ptr<ZOLBattle::MatchInfo> _matchInfo;
    bool _pvpServerUpdate = false; // one is on its way

    // ---- recorded battles (BattleScreenReplay.cpp)
    void loadDbgReplaySeq();
    void _onDbgSimReplayLoaded(std::shared_ptr<ZOLBattle::DbgReplaySeq> seq);
    void _startDebugSimReplay();
    void showDbgReplay(std::shared_ptr<ZOLBattle::DbgReplaySeq> seq);
    void _updateDbgSimReplayBattleUI();

    std::unique_ptr<BattleDebugReplay> _dbgSimReplay; // while one is shown, no simulation runs

    // ---- for developers (BattleScreenDebug.cpp)
    BattleLoader& battleLoader() override { return *_battleLoader; }
    const Text& battlePreset() const override { return _args.preset; }
    ZOLBattle::BattleDef& battleDef() override { return *_dbgBattleDef; }
    int setupWave() const override { return _dbgSetupWave; }
    void _setupBattleMapEnv(const Text& mapEnv) override;
    void playPreset(const std::string& preset) override;

    std::shared_ptr<BattleEditor> _editor; // null for players
    void createDebugControls();
    void _showDebugPanel(bool show);
    void speedBtnPressed();
    bool isTrial() const; // a developer tries out a map: it is for nothing
    void showTrialEnd(const ZOLBattle::BattleResult& result);
    void _enableDebugLayer(int layer, bool enable);
    void _refreshDebugLayerButtons();
    std::string debugNameOf(const ZOLBattle::BattleUnit& unit) const;         // empty when nobody asks
    bool showDebugInfo(BattleUnitUI& bar, const ZOLBattle::BattleUnit& unit); // false: nothing is to be shown
    void _updatePlayDebugInfo();

    // What a unit has lost within a second, for numbers over it.
    struct Loss {
        int health = 0, lost = 0;
        float time = 0; // s, until it is forgotten
    };
    std::map<int, Loss> _losses; // by unit
    std::size_t _visSpeedMultIdx = 0;
    std::unique_ptr<Button> _speedButton;

    // ---- around the field (BattleScreenHud.cpp)
    void _hideDebugControls();
    void refreshScreenModeUI();
    void _resetPlayCenterUI();
    void _showReplayBtn(bool show);
    void _showVictoryUI(bool show) { UIUtil::setUIVisible(_rootPlayCenter, "victory", show); }
    void _showDefeatUI(bool show) { UIUtil::setUIVisible(_rootPlayCenter, "defeat", show); }
    void _showDrawUI(bool show) { UIUtil::setUIVisible(_rootPlayCenter, "draw", show); }
    void showOutcome(bool show); // until the results are there
    void _resetUI();
    void updateHud(ZOLBattle::BattleState& bstate);
    void _updateBattleTimeUI(float battleTime, bool countDown);
    void playMusic(float battleTime);
    void _updateStarsUI(const ZOLBattle::BattleState& bstate);
    void _showPreBattleElem(bool show, float timeRemain);
    void updateObjectiveUI(bool show);
    void updateRivals(const ZOLBattle::MissionState& mission);
    MovieClipPtr _rootEdit, _rootPlayTop, _rootPlayBottom, _rootPlayCenter, _popupMessage;
    std::unique_ptr<Button> _pauseButton, _backButton;
    std::weak_ptr<CombatPauseScreen> _pauseWindow;
    std::string _objectiveCounter;          // as it is shown
    std::array<int, 2> _shownKills{-1, -1}; // the player's, the rival's
    int _lastTimePlayedCountSound = -1;     // of the last seconds before a battle
    int _trackIndex = -1;                   // of the battle's music; before the first piece
    bool _hasPlayedSuddenDeathMusic = false;
    float _lastBattleTimeAtUIUpdate = INFINITY; // that the clock has shown
    int _curNumStarsAtk = 0;                    // the player's, against another one
    float _starsUITime = 0;                     // s

    // ---- over the field (BattleScreenUnits.cpp)
    using UnitBars = std::map<int, std::unique_ptr<BattleUnitUI>>;
    UnitBars::iterator freeUnitUI(UnitBars::iterator entry); // for the next unit
    void _updateBattleUI();
    void _updateUnitUI(const ZOLBattle::BattleState& bstate, const ZOLBattle::BattleUnit& u, float uiScale);
    void placeUnitsUI(float uiScale);
    void _updateUIElems(const ZOLBattle::BattleState& bstate, float uiScale);
    void _resetUnitsUI();
    void _removeUnusedUnitUI();
    BattleUnitUI& showUnitUI(int id, const ZOLCore::UnitClass& c, std::uint32_t flags, BattleUnitUI::Values values,
                             const engine::Vector3& place, float uiScale);

    int _unitUIUpdateID = 0; // marks what it has seen
    MovieClipPtr _unitsUIRoot, _battleUIRoot;
    UnitBars _unitsUI; // by unit
    std::vector<std::unique_ptr<BattleUnitUI>> _freeUnitsUI;
    std::map<int, std::unique_ptr<BattleUIElem>> _uiElems; // by the battle's number

    // ---- hand (BattleScreenCards.cpp)
    void initHand();
    void updateHand(const ZOLBattle::BattleState& state);
    void _setNextCard(const ZOLCore::CardDefRef& card);
    void _resetCards();
    void _showDeployZone(bool show);
    const ZOLBattle::SlotCard* selectedSlotCard() const; // null when none is chosen
    void selectCard(BattleCardUI& card);
    void selectCardMouseUp(BattleCardUI& card);
    bool isOverHand(engine::Vector2 screenPoint) const;
    std::optional<FPVec2> _getSelectedCardDeployPos(const engine::Vector3& hit) const;
    DeployPlace deployPlace(const ZOLBattle::SlotCard& slotCard, const engine::Vector3& point) const;
    engine::Vector3 dropPoint(engine::Vector2 finger) const;
    void _checkUserBattleCommandInput(const engine::Vector3& hit, bool showAOEArea);
    BattleCardUI* cardUnder(engine::Vector2 screenPoint) const;
    void dragCards(gestures::DragGesture& gesture);
    void _cardDragStart(engine::Vector2 finger);
    void _cardDragUpdate(engine::Vector2 finger);
    void _cardDragEnd(engine::Vector2 finger, bool doCardAction);

    std::unique_ptr<BattleEnergyBarUI> _atkEnergybar, _opEnergybar; // the player's, and the other one for developers
    std::unique_ptr<BattleHand> _cardSlotsUI, _dbgOpCardSlotsUI;
    std::unique_ptr<BattleCardUI> _nextCard;
    BattleCardUI* prevSelectedCard = nullptr; // before the last press
    bool _dragged = false;                    // since the last press
    struct CardDrag {
        MovieClipPtr clip;
        movie::Point returnTo;
        float scale;
        int cardInstanceID;
    };
    std::optional<CardDrag> _drag;                  // while a card is under the finger
    int _dragFinger = -1;                           // that one
    engine::Vector2 _dragPoint;                     // where it is
    std::unique_ptr<BattleUnitUI> _previewUnitName; // over the squad that it would place
    DeployPreview _preview;

    // ---- fingers (BattleScreenFingers.cpp)
    void _initInput();
    void _deinitInput();
    static bool _isSpecialUIElement(const movie::DisplayObject& object);
    static bool _isGuiTouch(engine::Vector2 screenPoint);
    void onTapGesture(gestures::TapGesture& gesture);
    void onDragGesture(gestures::DragGesture& gesture);
    void dragInEditor(const gestures::DragGesture& gesture);
    void onPinchGesture(gestures::PinchGesture& gesture);

    int _tapFinger = -1; // came last, and may choose a place
    bool _draggingInEditor = false;
    std::unique_ptr<BattleCamera> _camera; // from the start of loading on
};

} // namespace ZOL
