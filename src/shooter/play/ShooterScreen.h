// The screen of one mission with a gun:
//     ShooterScreen::factory(this, campaign, nullptr, false, false, false);   // null: the energy is missing
// Scripts open it by its name with {"campaignID": "sh1"}, and {"weapon": "shotgun"} beside that to be lent one.
//
// It drives the mission, which knows nothing of it: see ShooterManager. Each of its files does one thing:
//   ShooterScreen.cpp          opening, loading, the mission's states, pause and end
//   ShooterScreenControls.cpp  thumbs: view, zoom, buttons
//   ShooterScreenReadouts.cpp  what stands on the screen: ammunition, health, sights
//   ShooterScreenEvents.cpp    what comes and goes: objective, alerts, signs over targets
#pragma once

#include "core/Joint.h"
#include "platform/gestures/Gesture.h"
#include "shooter/defs/ShooterCampaignDef.h"
#include "shooter/hud/AlertIcon.h"
#include "shooter/hud/AlertSystem.h"
#include "shooter/hud/HitIndicator.h"
#include "shooter/hud/KillFeedHandler.h"
#include "shooter/hud/LocatorIndicators.h"
#include "shooter/hud/TargetHealthBar.h"
#include "shooter/hud/ToastDisplay.h"
#include "shooter/hud/UIActionIcon.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/mission/ShooterObjective.h"
#include "shooter/play/EvoEffect.h"
#include "shooter/play/ShooterHealth.h"
#include "shooter/player/ShooterPlayer.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/widgets/Slider.h"

namespace ZOL {

class ShooterLoadingScreen;
class ShooterPauseScreen;

class ShooterScreen : public BaseScreen {
    SCREEN(ShooterScreen);

public:
    using CampaignRef = std::shared_ptr<const ShooterCampaignDef>;
    using WeaponRef = std::shared_ptr<WeaponData>;

    struct ShooterScreenCreateParams : ScreenCreationParams {
        CampaignRef campaignDef;
        WeaponRef trialWeapon; // lent for this mission; null: the player's own
        bool isDebug = false;  // costs nothing
        bool isRetry = false, recordLevel = false;
        Text campaignID, weapon; // the first two by their ids, for data and scripts

        REFLECTED(ShooterScreenCreateParams);
    };
    using Params = ShooterScreenCreateParams;

    static constexpr const char *kComponentsShooterAsset = "UI/ComponentsShooter_shared.swf",
                                *kComponentsMasksAsset = "UI/ComponentsMasks_shared.swf";
    // How the player likes to play, kept on this device.
    static constexpr const char *kTapToShootKey = "kTapToShoot", *kSliderAlignKey = "kSliderAlign",
                                *kPinchToZoom = "kPinchToZoom", *kDragSensitivityKey = "kDragSensitivity",
                                *kAccelSensitivityKey = "kAccelSensitivity", *kAccelThresholdKey = "kAccelThreshold";

    ShooterScreen();
    ~ShooterScreen() override;
    // Takes the price and puts the mission in place of all screens. Null when it can't be played now.
    static std::shared_ptr<ShooterScreen> factory(BaseScreen& parentForEnergyPopup, const CampaignRef& campaignDef,
                                                  const WeaponRef& trialWeapnData, bool isDebug, bool recordLevel,
                                                  bool isRetry);
    // In place of all screens; after a weapon was lent, with the offer to buy it.
    static void leaveShooterScreenForShooterHub(bool isDebug, bool isWeaponTrial, const WeaponRef& trialWeaponData,
                                                const CampaignRef& trialShooterCampaignDef);
    // What a mission has brought. Whoever shows it destroys this screen, or leaves for the hub.
    inline static Joint<void(ShooterScreen& finished)> showResults{"ShooterScreen::showResults"};
    inline static Joint<void(const WeaponRef& weapon, const CampaignRef& campaign)> offerWeapon{
        "ShooterScreen::offerWeapon"};
    // Sells what is missing for a price, if that is energy.
    inline static Joint<void(BaseScreen& parent, const CostSet& price)> offerEnergy{"ShooterScreen::offerEnergy"};

    void onMovieLoaded() override;
    void onAdded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;
    void onBackPressed() override;
    void pauseScreen(bool paused) override; // the game goes to the background

    void initShooter(); // the mission begins
    std::string objectiveText() const;
    void pause();
    void resume();
    void forfeit();
    bool pauseControlActive = false; // a lesson holds the mission, but the thumbs work

    const CampaignRef& campaignDef() const { return _creationParam.campaignDef; }
    const WeaponRef& trialWeaponData() const { return _creationParam.trialWeapon; }
    bool isDebug() const { return _creationParam.isDebug; }
    bool recordLevel() const { return _creationParam.recordLevel; }
    const std::shared_ptr<ShooterManager>& mission() const { return shooterManager; } // null before it loads
    SHGameComps::KillFeedHandler* killFeed() const { return _killFeed.get(); }
    SHGameComps::AlertSystem* alertSystem() const { return _alertSystem.get(); }

    // ---- thumbs, for the pause menu and lessons
    void initControlScheme(); // after the player has changed what he likes
    void matchSliderToZoom();
    void setZoomSliderBlockedTutorial(bool isBlocked);
    void enableWeaponSwitchButton();
    void doFire();
    void doReload();
    void switchWeapon();
    void toggleZoom();

private:
    using State = ShooterManager::State;
    template<class T>
    using Pool = std::shared_ptr<SHGameComps::UIPool<T>>;
    using TextPtr = std::shared_ptr<movie::TextField>;

    // ---- the mission (ShooterScreen.cpp)
    void takeNamedMission();
    void startPreloadTutorials();
    void showAll(bool show);
    void _startLoad();
    void followState(float dt);
    void onReady();
    void onActive();
    void onLose();
    void onFinished();
    void _testTutorials();
    void hideMovie(bool hide);
    ShooterPlayer& player() const { return *shooterManager->thisPlayer; }

    ShooterScreenCreateParams _creationParam;
    std::shared_ptr<ShooterManager> shooterManager;
    State _lastState = State::None;
    struct CameraBefore;
    std::unique_ptr<CameraBefore> _cameraBefore;
    std::string _loadInteractionId;
    std::shared_ptr<ShooterLoadingScreen> _loadingScreen;
    std::weak_ptr<ShooterPauseScreen> _pauseScreen; // none once it lets the mission go on
    ScreenPtr _busyScreen;
    MovieClipPtr _lossClip;
    bool preloadTutorialsFinished = true, doneFinishingCleanup = false;
    bool _testHordeTutorial = false, _testSniperTutorial = false, _testLungeTutorial = false;
    SFix _tutorialHordeLastVal = -SFix::One;

    // ---- thumbs (ShooterScreenControls.cpp)
    void bindControls();
    void bindGestures();
    void _removeInputDelegates();
    void _updateSensitivity();
    void chooseZoomControl();
    void _onZoomChanged(float newZoomLevel);
    void _updateSliderState();
    bool canTouchSlider() const;
    void releaseSliderFinger();
    bool grabSlider(const gestures::Finger& finger);
    static bool _isGuiTouch(engine::Vector2 position);
    void onTap(gestures::TapGesture& gesture);
    void onDrag(gestures::DragGesture& gesture);
    bool pinch(int fingerCount, float& inches);
    void _endPinch();
    bool _isShooterActive() const;

    bool _isInputBound = false;
    float _pixelsToInches = 0.01f, _rotationPerInch = 20, _accelerateThreshold = 4, _accelerationMulti = 2;
    bool _pinchToZoom = true, _tapToShoot = false;
    int fingerId = -1;                             // on the slider; −1: none
    int ignoreFinger = -1;                         // has left it, and neither shoots nor turns any more
    std::vector<const gestures::Finger*> _turning; // the others, in this event
    bool _isPinching = false;
    float _lastPinchGap = 0; // pixels
    int _lastFingerCount = -1;
    MovieClipPtr _zoomSlider;
    std::unique_ptr<Slider> _sliderComponent;
    bool _zoomSliderActive = true, _zoomSliderBlockWeapon = false, _zoomSliderBlockTutorial = false;
    std::unique_ptr<Button> _fireBtn, _reloadBtn, _zoomBtn, _abilityBtn, _swapWeaponBtn, _settingsBtn;

    // ---- readouts (ShooterScreenReadouts.cpp)
    void bindHud();
    void createSigns();
    template<class T>
    Pool<T> _createUIPool(const ShooterDefs::Assets& defs, const char* newParentName, int copies, bool overTargets);
    void _setupUI();
    void _updateUI(float dt);
    void updateAmmo(const WeaponEquip& weapon, bool changed);
    void updateAbility(const WeaponEquip& weapon, bool changed);
    void updateZoom(const WeaponEquip& weapon, bool changed);
    void updateHealth(bool changed);
    void _updateScope(const WeaponEquip& weapon);
    void _updateAccuracyUI(const WeaponEquip& weapon);
    void _updateShadowDistance() const;
    void _showUI(bool visible);
    void _setAllComponentsActive(bool visible);
    void _showKillcamUI(bool visible);

    MovieClipPtr _bottom, _top, _middle, componentsRoot, targetComponents, _buttons;
    MovieClipPtr _reloadProgress, _abilityBtnContent, _abilityBtnProgress, _reticuleHip, _reticuleScope, _reticuleFill;
    std::array<MovieClipPtr, 4> _hipParts; // left, right, top, bottom
    TextPtr _ammoText, _zoomText, _objectiveText, _progressText;
    std::unique_ptr<ShooterHealth> _health;
    std::unique_ptr<EvoEffect> _evoEffect;
    SHGameComps::ProtoClipsPtr protoMCs = std::make_shared<SHGameComps::ProtoClips>();
    std::vector<std::shared_ptr<SHGameComps::IUIPool>> _allUIPools;
    Pool<SHGameComps::TargetHealthBar> _targetHealthBarPool;
    Pool<SHGameComps::UIActionIcon> _actionIconPool;
    Pool<SHGameComps::FixPropIcon> _fixPropIconPool;
    Pool<SHGameComps::AlertIcon> _alertIconPool;
    Pool<SHGameComps::ToastDisplay> _toastDisplayPool;
    Pool<SHGameComps::EnemyIndicator> _enemyIndicatorPool;
    Pool<SHGameComps::FriendlyIndicator> _friendlyIndicatorPool;
    Pool<SHGameComps::HitIndicator> _hitIndicatorPool;
    std::unique_ptr<SHGameComps::AlertSystem> _alertSystem;
    std::unique_ptr<SHGameComps::KillFeedHandler> _killFeed;
    const std::shared_ptr<const ShooterDefs> _defs = ShooterDefs::instance();

    // What they showed last.
    const WeaponEquip* _lastWeapon = nullptr;
    std::int32_t _lastAmmo = -1;
    bool _couldToggleAbility = false, _couldUseAbility = false, _wasAbilityActive = false;
    SFix _lastAbilityTimer = -SFix::One, _lastAbilityCooldownTimer = -SFix::One, _lastReloadTimer = SFix::One,
         _lastHealth = -SFix::One;
    float _lastZoomLevel = -1, _lastScopeAlpha = -1, _lastSpread = -1;

    // ---- objective, alerts, signs (ShooterScreenEvents.cpp)
    struct Progress {
        std::int32_t count = 0;
        std::optional<std::int32_t> of;
    };
    void _initObjectiveUI();
    void _updateObjectiveUI(bool forceDirty);
    Progress progressOf(ObjectiveDisplayType display) const;
    std::int32_t fixesDone() const;
    std::string progressLine() const;
    void showProgress(const std::string& line);
    void _setupUIAlertSystem();
    void _addAlertSystemAlertHordeWarning();
    void _updateAlertMeters();
    void _updateEvents();
    void onEvent(const ShootEvent& event);
    void onTargetDeath(const SEventTargetDeath& death);
    void onAlert();
    void onHordeActive();
    static bool comes(const Target& target, SHGameComps::AlertIconSpawn when); // its sign
    void _spawnAlertIcon(Target& target, const SHGameComps::AlertIconInfo* info);
    void _addToastAlert(Target& curTarget); // if it wants one
    void _addToastAlert(Target& curTarget, float duration);
    void _displayToast(const std::string& message, float duration);
    movie::Point crosshair() const;
    void _updateUILocatorHit();
    void updateLocators();
    template<class T>
    void _updateUILocatorIndicators(std::int32_t categories, const Pool<T>& pool, const ShooterDefs::Assets& defs);
    void _updateProjectedIcons(float dt);
    void addHealthBar(Target& target);
    void _updateGameComponents(float dt);

    const ShooterObjective* _lastObjective = nullptr;
    bool _waveSwitchPending = false;
    std::array<std::int32_t, 8> _lastCounts{}; // by ObjectiveDisplayType
    bool _hasSetupUI = false, _preGameAlertNeedsUpdate = false, _hordeAlertNeedsUpdate = false,
         _waitingToShowHordeWarning = false;
    std::array<int, static_cast<std::size_t>(SHGameComps::AlertIconType::Count)> _numAlertIconsSpawned{};
};

} // namespace ZOL
