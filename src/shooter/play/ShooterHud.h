// What the player of a mission reads: ShooterHud.cpp has what stands there all the time, ShooterHudEvents.cpp what
// comes and goes. The buttons belong to the screen.
#pragma once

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

#include <array>
#include <optional>

namespace ZOL {

class ShooterHud {
public:
    explicit ShooterHud(MovieClipPtr movie);
    void setMission(ShooterManager& mission) { _mission = &mission; } // first of all

    void _setupUI();            // it is loaded
    void _updateUI(float dt);   // each frame of play
    void updateSigns(float dt); // each frame, from loading to the results
    void _showKillcamUI(bool visible);

    std::string objectiveText() const;
    bool showsScope() const { return _reticuleScope && _reticuleScope->visible(); }
    void answer(const char* key); // to a button that can't do what it is for, in the place of the last one
    SHGameComps::AlertSystem* alertSystem() const { return _alertSystem.get(); }

private:
    template<class T>
    using Pool = std::shared_ptr<SHGameComps::UIPool<T>>;
    using TextPtr = std::shared_ptr<movie::TextField>;

    ShooterPlayer& player() const { return *_mission->thisPlayer; }

    const MovieClipPtr _movie;
    const std::shared_ptr<const ShooterDefs> _defs = ShooterDefs::instance();
    ShooterManager* _mission = nullptr;

    // ---- readouts (ShooterHud.cpp)
    void createSigns();
    void createKillFeed();
    movie::Point placeOf(const char* name) const; // of an anchor on the screen
    template<class T>
    Pool<T> _createUIPool(const ShooterDefs::Assets& defs, const char* newParentName, int copies, bool overTargets);
    void updateAmmo(const WeaponEquip& weapon, bool changed);
    void updateAbility(const WeaponEquip& weapon, bool changed);
    void showInsight(bool ran, bool runs) const;
    void updateZoom(const WeaponEquip& weapon, bool changed);
    void updateHealth(bool changed);
    void _updateScope(const WeaponEquip& weapon);
    void _updateAccuracyUI(const WeaponEquip& weapon);
    void _showUI(bool visible);
    void _setAllComponentsActive(bool visible);

    MovieClipPtr _bottom, _top, _middle, componentsRoot, targetComponents;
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

    // What they showed last.
    const WeaponEquip* _lastWeapon = nullptr;
    std::int32_t _lastAmmo = -1;
    bool _couldToggleAbility = false, _couldUseAbility = false, _wasAbilityActive = false;
    SFix _lastAbilityTimer = -SFix::One, _lastAbilityCooldownTimer = -SFix::One, _lastReloadTimer = SFix::One,
         _lastHealth = -SFix::One;
    float _lastZoomLevel = -1, _lastScopeAlpha = -1, _lastSpread = -1;

    // ---- objective, alerts, signs (ShooterHudEvents.cpp)
    struct Progress {
        std::int32_t count = 0;
        std::optional<std::int32_t> of;
    };
    void _initObjectiveUI();
    void addFixIcons(); // over those who have none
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
    movie::Point crosshair() const { return placeOf("anchor_crosshair"); }
    void _updateUILocatorHit();
    void updateLocators();
    template<class T>
    void _updateUILocatorIndicators(std::int32_t categories, const Pool<T>& pool, const ShooterDefs::Assets& defs);
    void _updateProjectedIcons(float dt);
    void addHealthBar(Target& target);
    void placeHealthBars(float dt);
    float highestFor(const SHGameComps::TargetHealthBar& bar) const;
    void _updateGameComponents(float dt);

    const ShooterObjective* _lastObjective = nullptr;
    bool _waveSwitchPending = false;
    std::array<std::int32_t, 8> _lastCounts{}; // by ObjectiveDisplayType
    bool _hasSetupUI = false, _preGameAlertNeedsUpdate = false, _hordeAlertNeedsUpdate = false,
         _waitingToShowHordeWarning = false;
    std::array<int, static_cast<std::size_t>(SHGameComps::AlertIconType::Count)> _numAlertIconsSpawned{};
};

} // namespace ZOL
