// Shows the game's animated models outside its modes: their clips with sounds and effects, bones and collision shapes.
// A model can be let fall as a ragdoll, and pushed. The files:
//     AnimationTestScreen.cpp            lists, buttons
//     AnimationTestScreenModel.cpp       loads the chosen model
//     AnimationTestScreenPlayback.cpp    clips and their events, the camera
//     AnimationTestScreenRagdoll.cpp     falling, pushes, explosions, the settings of physics
#pragma once

#include "battle/view/VisAttach.h"
#include "devtools/viewers/DragBar.h"
#include "platform/engine/drawing/ClipAnimator.h"
#include "platform/engine/physics/Physics.h"
#include "platform/engine/physics/RigidBody.h"
#include "platform/engine/resources/Template.h"
#include "platform/gestures/Gesture.h"
#include "render/model/AnimInstance.h"
#include "shooter/defs/ShooterValues.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/widgets/OptionSelection.h"

#include <map>

namespace ZOL {

struct AnimationPreviewSettings {
    static constexpr float kRagdollForceMin = 5, kRagdollForceMax = 150;
    static constexpr float kAnimationForceMulti = 8000; // of what the clip's movement gives to the ragdoll

    float timeScale = 1;
    float ragdollForce = 77.5f;
    float animationSpeed = 1;
    bool conserveAnimationForce = false; // a ragdoll goes on as the clip has moved it
    bool ragdollCollisionsActive = true; // limbs bump into each other
    bool explosionMode = false;          // a tap places an explosion, not a push
    bool positionForce = true;           // a push turns what it hits
};

struct ForceSettings {
    float ragdollForce = 1000;
    float ragdollScale = 1; // the share of what is hit; the hips get the rest
    bool positionForce = false;
};

class AnimationTestScreen : public BaseScreen, public IAnimEventHandler {
    SCREEN(AnimationTestScreen);

public:
    enum class PlayState { STOPPED = 0, PLAYING = 1, PAUSED = 2, Count = 3 };

    static constexpr const char* kRagdollRootName = "WORLDSHJnt"; // a part of its name

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;
    void onBackPressed() override { _onClose(); }
    void triggerEvent(const AnimEvent& event) override;

    // ---- for the windows with the settings
    const AnimationPreviewSettings& preview() const { return previewSettings; }
    const ShooterPhysicsDefs& physics() const { return physicsSettings; }
    void refreshSettings(); // applies them
    void refreshSettings(const ForceSettings& force);
    void refreshSettings(const ShooterPhysicsDefs& physics, const AnimationPreviewSettings& preview);

private:
    using Object = engine::Ref<engine::SceneObject>;
    using Vector3 = engine::Vector3;
    using TemplateRef = engine::Ref<engine::Template>;

    // ---- lists and buttons
    void takePhysics();
    void findModels();
    void makePickers();
    void makeButtons();
    void onPress(const MovieClipPtr& strip, const char* name, const char* label,
                 void (AnimationTestScreen::*pressed)());
    void _setupAnimationControls();
    void _setAnimSceneObject(const TemplateRef& scene);
    void _onClose();
    void _onModelChanged();
    void _onSceneChanged();
    void _onAnimPopulate(const std::string& clip, movie::TextField* text);
    void _onAnimChainedChanged();
    void _toggleCollisionsPressed();
    void _toggleBonesPressed();
    void showCollisionMarkers();

    // ---- the model
    void _populateCurrentModel(const TemplateRef& model);
    std::string _findAnimDefName(const engine::Template& model) const;
    void _rebuildModel(const TemplateRef& model);
    void takeAnimation(); // the model's first animator
    void prepareBodies();
    void keepPose();
    void markBones();
    void measure(const engine::Template& model);
    void attachShield(const engine::Template& model);

    // ---- clips
    void _onAnimChanged(engine::ClipState* state);
    void _onPlayPressed();
    void _onStopPressed();
    void _onStepBackPressed() { step(-1); }
    void _onStepForwardPressed() { step(1); }
    void _onResetPositionPressed();
    void _onSliderMoved(float share);
    void step(int direction);
    void setPlaying(bool playing);
    void runEvents(float dt);
    void chain();
    void advance(float dt);
    void showTime();

    // ---- fingers and camera
    void _onDrag(gestures::DragGesture& drag);
    void _onPinch(gestures::PinchGesture& pinch);
    void _onTap(gestures::TapGesture& tap);
    void _updateControls();
    void placeCamera() const;

    // ---- the ragdoll
    std::vector<engine::RigidBody*> bodies() const;
    void refreshModelSettings();
    void makeMarkers();
    void _changeAninMode();
    void setHitAreasEnabled(bool enabled);
    void _setCurrentRigidbodyEnabled(bool value, bool resetPosition);
    void _setupRagdollControls();
    void showRagdollLabel();
    void _ragdollDoPlay();
    void push();
    void explode();
    void _onRagdollStopPressed();
    void _onRagdollResetPressed();
    void _onRagdollResetForcePressed() { _resetForcePoint(); }
    void _onExplosionModePressed();
    void _onForceSettingsPressed();
    void _onRagdollSettingsPressed();
    void _ragdollHardReset();
    void _onUpdateRagdollControls();
    void setForcePoint(const engine::Ray& ray, const engine::RayHit& hit);
    void _resetForcePoint();
    void _sampleAnimationForce(float step);
    void _setForceMarkerVisible(bool value);
    void _setExplosionMarkerVisible(bool value);
    bool _objectIsChildOfCurrentModel(const engine::SceneObject& object) const;
    bool _objectIsChildOfCurrentScene(const engine::SceneObject& object) const;

    const int ragdollLayer = engine::layerNamed("Ragdoll");
    // What the engine had before.
    float savedTimestep = 0, savedTimescale = 1, savedSleepThreshold = 0, savedFieldOfView = 60;
    int savedIterationCount = 0;
    Vector3 savedGravity;
    engine::Color savedBackground;
    AnimationPreviewSettings previewSettings;
    ShooterPhysicsDefs physicsSettings;

    Object _rootObject; // everything below is below it
    Object _animScene, _currentObject;
    std::vector<TemplateRef> _models, _scenes;
    std::map<const engine::Template*, std::string> _objectPaths; // the folder of each model
    std::unique_ptr<OptionSelection> _modelSelection, _animSelection, _sceneSelection;
    std::unique_ptr<Button> _playButton, _modeButton, _bonesButton, _ragdollPlayButton;
    std::unique_ptr<DragBar> _seekBar;
    MovieClipPtr _playControls, _header;
    engine::MaterialPtr _defaultMaterial;

    engine::Ref<engine::ClipAnimator> _selectedAnimation;
    engine::ClipState* _selectedAnimState = nullptr; // lives as long as the animator
    ModelAnimDefPtr _animDef;
    std::unique_ptr<AnimInstance> _animInstance;
    float _eventsDoneAt = -1; // a clip that stands still plays what happens there once
    bool _animChained = false;
    bool _playingAnim = true;

    Vector3 _objectStartPoint, _currentModelCenter;
    float _currentBoundsExtents = 0;
    std::unique_ptr<VisAttach> _visAttach; // a unit's shield

    float _orbitX = 190, _orbitY = 20, _orbitDistance = 20;
    static constexpr float _orbitDistanceDelta = 0.008f, _panSpeed = 0.005f;
    bool _hasPanned = false;
    Vector3 _panOffset;

    // Of this frame.
    bool _controlDidTap = false;
    engine::Vector2 _controlTapPosition, _controlDragAmount;
    float _controlPinchAmount = 0;
    int _controlFingerAmount = 0;

    bool _isRagdollMode = false;
    PlayState _playingRagdoll = PlayState::STOPPED;
    Object _ragdollRootObject;
    struct Joint {
        Object object;
        Vector3 position;
        engine::Quaternion rotation;
    };
    std::vector<Joint> _builtPose;   // clips turn joints, but rarely move them
    Vector3 _animationPositionDelta; // of the root, in the clip's last step
    bool _forcePointActive = false;
    Vector3 _forcePoint, _forcePointOrigin, _forceDirection;
    engine::Ref<engine::RigidBody> _forceBody;
    Object _forceMarker, _explosionMarker;

    bool _drawCollisions = false, _drawBones = true;
    Object _boneMarkerObject;
    std::vector<Object> _collisionMarkers, _boneMarkers;
};

} // namespace ZOL
