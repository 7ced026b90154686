/*
 * Builds the viewer's lists and buttons, reacts to what is picked, and gives the engine its former
 * values back at the end. onMovieLoaded stores the settings of camera, clock and physics before
 * the viewer applies its own, and onDestroy writes them back. The templates that findModels
 * collects fill the pickers; a pick then leads to a new model, another scene or another clip.
 * Scenes and the bone marker are placed below _rootObject, so they go when it is destroyed.
 */
#include "devtools/viewers/AnimationTestScreen.h"

#include "core/Log.h"
#include "devtools/screens/OptionListScreen.h"
#include "devtools/viewers/SceneScripts.h"
#include "devtools/viewers/ToHub.h"
#include "platform/engine/Clock.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/resources/Resources.h"
#include "platform/movie/TextField.h"
#include "render/camera/GameCamera.h"
#include "render/fx/ParticleManager.h"
#include "shooter/defs/ShooterDefs.h"
#include "ui/InputHandler.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

using namespace engine;

SCREEN_TYPE(AnimationTestScreen);

namespace {

// Searched in this order, which is also the order of the models in the picker.
constexpr const char* kModelFolders[] = {"BattleArmy/Units", "Shooter/Weapons", "Shooter/Targets", "CitySim/Villagers"};
constexpr const char* kBoneMarker = "Tests/CollisionMarker/BoneMarker";
constexpr Color kBackground{0.1f, 0.14f, 0.17f, 1};
constexpr float kFieldOfView = 12; // from the first distance a person fills the middle of the screen

// Keeps the order of the templates and leaves none out. The pickers count on that: their current
// index is used directly as an index into _models or _scenes.
std::vector<std::string> namesOf(const std::vector<engine::Ref<Template>>& templates) {
    std::vector<std::string> names;
    for (const auto& found : templates) names.push_back(found->root()->name);
    return names;
}

// Shows the option, or why there is none.
OptionSelection::OptionPopulateHandler orElse(const char* none) {
    // Keeps the bare pointer, not a copy of the text, so the argument has to outlive the picker.
    // String literals do.
    return [none](const std::string& option, movie::TextField* text) {
        if (text) text->setText(option.empty() ? none : option);
    };
}

} // namespace

void AnimationTestScreen::onMovieLoaded() {
    GameCamera& camera = *GameCamera::instance();
    camera.setFocusPosition(0, 0, 0);
    camera.setCameraMode(GameCamera::CameraMode::Custom);
    savedFieldOfView = camera.getFieldOfView();
    savedBackground = camera.vexoCam->background;
    camera.setFieldOfView(kFieldOfView);
    camera.setBackgroundColor(kBackground);
    InputHandler& input = *InputHandler::instance();
    // These three need their counterparts in onDestroy, or the input would go on calling a screen
    // that is gone.
    input.onDrag.add(this, &AnimationTestScreen::_onDrag);
    input.onPinch.add(this, &AnimationTestScreen::_onPinch);
    input.onTap.add(this, &AnimationTestScreen::_onTap);

    // Has to be read before takePhysics and refreshSettings, or onDestroy would "restore" the
    // viewer's own values.
    savedTimestep = Clock::fixedStep();
    savedTimescale = Clock::timeScale();
    savedIterationCount = Physics::solverIterations();
    savedSleepThreshold = Physics::sleepThreshold();
    savedGravity = Physics::gravity();
    takePhysics();
    refreshSettings();

    // Comes before findModels, which puts the bone marker and the first scene below it.
    _rootObject = SceneObject::create("animRootObject");
    _defaultMaterial = create<Material>(Shader::find("Standard"));
    makeMarkers();
    // From here the order matters: makePickers needs the header and the lists from findModels, and
    // makeButtons needs both strips.
    _header = find("header");
    _playControls = find("play_controls");
    findModels();
    makePickers();
    makeButtons();
    _setupAnimationControls();
}

void AnimationTestScreen::findModels() {
    if (const engine::Ref<Template> marker = Resources::load<Template>(kBoneMarker)) {
        _boneMarkerObject = Scene::instantiate(marker->root(), _rootObject.get());
        _boneMarkerObject->setActive(false);
    } else {
        // The viewer goes on without it, and _boneMarkerObject stays null.
        Log::Error(std::string("Error could not find bone marker kitpart at '") + kBoneMarker + "'");
    }
    for (const char* folder : kModelFolders) {
        for (const TemplateRef& found : Resources::templatesIn(folder)) {
            // Without a ClipAnimator somewhere in it a template has no clips to show, so it isn't
            // listed.
            if (!found->root()->getBelow<ClipAnimator>()) continue;
            Log::Info("anim found for: " + found->root()->name);
            // The key is the template's address, so a lookup needs the very object that _models
            // refers to, not another one of the same name.
            _objectPaths[found.get()] = folder;
            _models.push_back(found);
        }
    }
    registerSceneScripts(); // which these may name
    _scenes = Resources::templatesIn("Tests");
    const auto markers = Resources::templatesIn("Tests/CollisionMarker");
    // Markers are not scenes: whatever also turns up in the marker folder is taken off the list.
    std::erase_if(_scenes, [&](const TemplateRef& found) { return std::ranges::count(markers, found) > 0; });
    if (!_scenes.empty()) _setAnimSceneObject(_scenes.front());
}

void AnimationTestScreen::makePickers() {
    const std::string select = LocaleManager::text("select");
    using Submit = OptionSelection::OnSubmitHandler;
    using Populate = OptionSelection::OptionPopulateHandler;
    const auto make = [this](const char* clip, const char* title, const std::string& label,
                             std::vector<std::string> options, Submit submit, Populate populate) {
        return makeOptionPicker(*this, UIUtil::findUIElem<movie::MovieClip>(_header, clip), title, label,
                                std::move(options), std::move(submit), {}, std::move(populate));
    };
    _modelSelection = make(
        "model_select", "Model", select, namesOf(_models), [this](auto&) { _onModelChanged(); }, orElse("No models"));
    // This picker acts while one browses, through its populate handler. That leaves the submit
    // button free to switch between single and chained play. It starts without options.
    _animSelection = make(
        "anim_selection", "Animation", LocaleManager::text("single"), {}, [this](auto&) { _onAnimChainedChanged(); },
        [this](const std::string& clip, movie::TextField* text) { _onAnimPopulate(clip, text); });
    _sceneSelection = make(
        "scene_selection", "Scene", select, namesOf(_scenes), [this](auto&) { _onSceneChanged(); },
        orElse("No Scenes"));
    // What is picked from the list of all models is what one wants to see.
    UIUtil::keepButton(UIUtil::createButton(_header, "model_select/list_button", [this] {
        OptionListScreen::open(
            *this, "Model", _modelSelection->options(),
            [this](const std::string& model) {
                // The picker has to move first, because _onModelChanged asks it for the current
                // index.
                _modelSelection->setCurrentOption(model);
                _onModelChanged();
            },
            _modelSelection->getCurrentOption());
    }));
}

// For buttons that need no member of their own, as UIUtil keeps them. Those that are given a new
// text later, such as _bonesButton, are held by the screen instead.
void AnimationTestScreen::onPress(const MovieClipPtr& strip, const char* name, const char* label,
                                  void (AnimationTestScreen::*pressed)()) {
    UIUtil::keepButton(UIUtil::createButton(strip, name, label, [this, pressed] { (this->*pressed)(); }));
}

void AnimationTestScreen::makeButtons() {
    using Screen = AnimationTestScreen;
    onPress(_movie, "close_button", "", &Screen::_onClose);
    // The label names what a press will do. _playingAnim is true at first, so it begins as
    // "Pause".
    _playButton = UIUtil::createButton(_playControls, "play_button", _playingAnim ? "Pause" : "Play",
                                       [this] { _onPlayPressed(); });
    onPress(_playControls, "stop_button", "Stop", &Screen::_onStopPressed);
    onPress(_playControls, "step_back_button", "", &Screen::_onStepBackPressed);
    onPress(_playControls, "step_forward_button", "", &Screen::_onStepForwardPressed);
    onPress(_playControls, "reset_button", "Reset Position", &Screen::_onResetPositionPressed);
    onPress(_playControls, "force_settings_button", "Force Settings", &Screen::_onForceSettingsPressed);
    onPress(_playControls, "ragdoll_settings_button", "Settings", &Screen::_onRagdollSettingsPressed);
    onPress(_playControls, "show_collisions_button", _drawCollisions ? "COL ON" : "COL OFF",
            &Screen::_toggleCollisionsPressed);
    _modeButton = UIUtil::createButton(_playControls, "ani_mode_button", "Ragdoll", [this] { _changeAninMode(); });
    _bonesButton = UIUtil::createButton(_playControls, "show_bones_button", _drawBones ? "Bones: ON" : "Bones: Off",
                                        [this] { _toggleBonesPressed(); });
    _seekBar = std::make_unique<DragBar>(UIUtil::findUIElem<movie::MovieClip>(_playControls, "seek_bar"),
                                         [this](float share) { _onSliderMoved(share); });

    _ragdollPlayButton =
        UIUtil::createButton(_header, "ragdoll_play_button", "Play Ragdoll", [this] { _ragdollDoPlay(); });
    onPress(_header, "ragdoll_stop_button", "Stop Ragdoll", &Screen::_onRagdollStopPressed);
    onPress(_header, "ragdoll_reset_button", "Reset Ragdoll", &Screen::_onRagdollResetPressed);
    onPress(_header, "ragdoll_reset_force_button", "Reset Force", &Screen::_onRagdollResetForcePressed);
    onPress(_header, "explosion_mode_button", previewSettings.explosionMode ? "ON" : "OFF",
            &Screen::_onExplosionModePressed);
}

void AnimationTestScreen::_setupAnimationControls() {
    for (const MovieClipPtr& strip : {_playControls, _header})
        if (strip) strip->gotoAndStop("animation");
}

void AnimationTestScreen::_onClose() { leaveToHub(*this); }

void AnimationTestScreen::onDestroy() {
    BaseScreen::onDestroy();
    // Needs the root, so it comes before the root is destroyed.
    if (ParticleManager* particles = ParticleManager::instance()) particles->clearChildEffects(_rootObject.get());
    // The shield and the animation instance are let go while the objects below the root still
    // exist.
    _visAttach.reset();
    _animInstance.reset();
    if (_rootObject) _rootObject->destroy();
    _animScene = _currentObject = nullptr;
    // Clock and physics belong to the whole engine, so the viewer's values would otherwise stay in
    // force after it has closed.
    Clock::setFixedStep(savedTimestep);
    Clock::setTimeScale(savedTimescale);
    Physics::setSolverIterations(savedIterationCount);
    Physics::setSleepThreshold(savedSleepThreshold);
    Physics::setGravity(savedGravity);
    // The shared instances are tested here, unlike in onMovieLoaded, since they may be gone by the
    // time the screen is destroyed.
    if (GameCamera* camera = GameCamera::instance()) {
        camera->setFieldOfView(savedFieldOfView);
        camera->setBackgroundColor(savedBackground);
    }
    if (InputHandler* input = InputHandler::instance()) {
        input->onDrag.remove(this, &AnimationTestScreen::_onDrag);
        input->onPinch.remove(this, &AnimationTestScreen::_onPinch);
        input->onTap.remove(this, &AnimationTestScreen::_onTap);
    }
    if (AnimDefs* defs = AnimDefs::instance()) defs->unloadAll();
}

// ---- what is chosen

void AnimationTestScreen::_onModelChanged() {
    // An empty list has no entry for any index, so there is nothing to load.
    if (_models.empty()) return;
    ParticleManager::instance()->clearChildEffects(_rootObject.get());
    // _changeAninMode toggles, hence the test: a ragdoll is ended before its model is replaced,
    // while a model that plays clips is left in its mode.
    if (_isRagdollMode) _changeAninMode();
    _populateCurrentModel(_models[std::size_t(_modelSelection->getCurrentIdx())]);
}

void AnimationTestScreen::_onSceneChanged() {
    if (!_scenes.empty()) _setAnimSceneObject(_scenes[std::size_t(_sceneSelection->getCurrentIdx())]);
}

void AnimationTestScreen::_setAnimSceneObject(const TemplateRef& scene) {
    // The old scene is removed at once, not later, so that it is gone before the new one is
    // placed.
    if (_animScene) _animScene->destroyNow();
    if (_isRagdollMode) _changeAninMode();
    _animScene = Scene::instantiate(scene->root(), _rootObject.get());
}

// Browsing shows the clip at once.
void AnimationTestScreen::_onAnimPopulate(const std::string& clip, movie::TextField* text) {
    if (text) text->setText(clip.empty() ? "No animations" : clip);
    // Passes null as long as no model has given an animator, so _onAnimChanged has to accept null.
    _onAnimChanged(_selectedAnimation ? _selectedAnimation->find(clip) : nullptr);
}

void AnimationTestScreen::_onAnimChainedChanged() {
    _animChained = !_animChained;
    // Unlike the play button, this label names the state that now holds: the first press turns
    // chaining on and shows "Chained".
    _animSelection->setSubmitLabel(_animChained ? "Chained" : "Single");
}

// ---- what is marked

void AnimationTestScreen::_toggleCollisionsPressed() {
    _drawCollisions = !_drawCollisions;
    // No member holds this button, so its text can't be set afterwards. A new one is made on the
    // same clip with the new label.
    onPress(_playControls, "show_collisions_button", _drawCollisions ? "COL ON" : "COL OFF",
            &AnimationTestScreen::_toggleCollisionsPressed);
    showCollisionMarkers();
}

// What is off can't be hit.
void AnimationTestScreen::showCollisionMarkers() {
    // Needs another call whenever colliders are switched on or off, since the state is read only
    // here. Each marker sits directly below the object whose collider it shows; with drawing on, a
    // marker whose collider is disabled still stays hidden.
    for (const Object& marker : _collisionMarkers) {
        if (!marker) continue;
        const Collider* collider = marker->parent()->get<Collider>();
        if (auto* renderer = marker->getBelow<MeshRenderer>())
            renderer->setEnabled(_drawCollisions && collider && collider->isEnabled());
    }
}

void AnimationTestScreen::_toggleBonesPressed() {
    _drawBones = !_drawBones;
    _bonesButton->setText(_drawBones ? "Bones: ON" : "Bones: Off");
    // Switches whole objects, where the collision markers only have their renderers switched.
    // Entries that are null are passed over.
    for (const Object& marker : _boneMarkers)
        if (marker) marker->setActive(_drawBones);
}

} // namespace ZOL
