// The screen of one mission with a gun:
//     ShooterScreen::factory(*this, campaign, nullptr, false, false, false);  // null: the energy is missing
// Scripts open it by its name with {"campaignID": "sh1"}, and {"weapon": "shotgun"} beside that to be lent one.
//
// It drives the mission, which knows nothing of it: see ShooterManager. ShooterScreen.cpp has opening, loading, the
// mission's states, pause and end; ShooterScreenControls.cpp the thumbs. What the player reads there is the
// ShooterHud's.
#pragma once

#include "core/Joint.h"
#include "platform/gestures/Gesture.h"
#include "shooter/defs/ShooterCampaignDef.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/player/ShooterPlayer.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/widgets/Slider.h"

namespace ZOL {

namespace SHGameComps {
class AlertSystem;
}
class ShooterHud;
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

    static void addTutorialChecks(); // what lessons ask of the open mission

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
    void hold(bool isHeld); // for a lesson: then it stands still until that lets it go on
    void forfeit();
    bool pauseControlActive = false; // a lesson holds the mission, but the thumbs work

    const CampaignRef& campaignDef() const { return _creationParam.campaignDef; }
    const WeaponRef& trialWeaponData() const { return _creationParam.trialWeapon; }
    bool isDebug() const { return _creationParam.isDebug; }
    bool recordLevel() const { return _creationParam.recordLevel; }
    const std::shared_ptr<ShooterManager>& mission() const { return shooterManager; } // null before it loads
    SHGameComps::AlertSystem* alertSystem() const;

    // ---- thumbs, for the pause menu and lessons
    void initControlScheme(); // after the player has changed what he likes
    bool tapsToShoot() const { return _tapToShoot; }
    void matchSliderToZoom();
    void updateZoomControl(); // each frame of play, and when a lesson allows zooming or forbids it
    void enableWeaponSwitchButton();
    void doFire();
    void doReload();
    void useAbility();
    void switchWeapon();
    void toggleZoom();

private:
    using State = ShooterManager::State;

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
    void _updateShadowDistance() const;
    ShooterPlayer& player() const { return *shooterManager->thisPlayer; }

    ShooterScreenCreateParams _creationParam;
    std::shared_ptr<ShooterManager> shooterManager;
    std::unique_ptr<ShooterHud> _hud;
    MovieClipPtr _bottom, _top, _buttons;
    State _lastState = State::None;
    struct CameraBefore;
    std::unique_ptr<CameraBefore> _cameraBefore;
    std::string _loadInteractionId;
    std::shared_ptr<ShooterLoadingScreen> _loadingScreen;
    std::weak_ptr<ShooterPauseScreen> _pauseScreen; // none once it lets the mission go on
    bool _isHeld = false;                           // by a lesson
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
    bool canTouchSlider() const;
    void releaseSliderFinger();
    bool grabSlider(const gestures::Finger& finger);
    static bool _isGuiTouch(engine::Vector2 position);
    void onTap(gestures::TapGesture& gesture);
    void onDrag(gestures::DragGesture& gesture);
    bool hasLeft(engine::Vector2 place, const gestures::Finger& finger) const;
    void letRest(const gestures::Finger& finger);
    bool isResting(const gestures::Finger& finger);
    bool mayShoot(const gestures::Finger& finger) const;
    bool pinch(float& inches);
    void _endPinch();
    bool _isShooterActive() const;

    bool _isInputBound = false;
    float _pixelsToInches = 0.01f, _rotationPerInch = 20, _accelerateThreshold = 4, _accelerationMulti = 2;
    bool _pinchToZoom = true, _tapToShoot = false;
    int fingerId = -1;                             // on the slider; −1: none
    int ignoreFinger = -1;                         // has left it, and neither shoots nor turns any more
    std::vector<gestures::Finger> _resting;        // lay there before the others moved, or came while they did
    std::vector<int> _tapping;                     // as far as one can tell yet
    std::vector<const gestures::Finger*> _turning; // the others, in this event
    std::size_t _pinching = 0;                     // so many of them; 0: there is no pinch
    float _lastPinchGap = 0;                       // pixels
    const WeaponEquip* _lastWeapon = nullptr;      // that the slider was set for
    MovieClipPtr _zoomSlider;
    std::unique_ptr<Slider> _sliderComponent;
    std::unique_ptr<Button> _fireBtn, _reloadBtn, _zoomBtn, _abilityBtn, _swapWeaponBtn, _settingsBtn;

    const std::shared_ptr<const ShooterDefs> _defs = ShooterDefs::instance();
};

} // namespace ZOL
