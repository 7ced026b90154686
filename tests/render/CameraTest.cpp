#include "platform/gestures/Recognizer.h"
#include "render/camera/CameraManager.h"
#include "render/camera/DragOrbitCameraHelper.h"
#include "render/camera/GameCamera.h"
#include "render/fx/DecalManager.h"
#include "ui/InputHandler.h"
#include "ui/ScreenManager.h"

#include <SDL.h>
#include <gtest/gtest.h>

using namespace ZOL;
using engine::Vector2;
using engine::Vector3;
using State = gestures::Gesture::State;

namespace {

class CameraTest : public testing::Test {
protected:
    CameraTest() {
        input->customGuiDelegate = [](Vector2 point, bool) { return point.y < 100; };
        auto* eye = object->add<engine::Camera>();
        eye->target = engine::create<engine::RenderTexture>(600, 1000);
        camera = object->add<GameCamera>();
        globals->addSingleton(camera);
        camera->Init();
        CamZoomLevelDef near, far;
        near.zoom = 10, near.zoomSpeed = 10, near.rotationX = 30, near.fieldOfView = 30, near.worldScale = 1;
        near.snapSpeed = 40, near.bounds = {-20, -20, 40, 40};
        far = near, far.zoom = 50, far.rotationX = 50, far.worldScale = 3;
        camera->initPerspectivePanXZ(135, true, true, 8, true, 0, false, {near, far}, 30, false);
    }
    ~CameraTest() override {
        object->destroyNow();
        globals->object()->destroyNow();
    }

    Vector2 middle() const {
        const Vector3 point = camera->screenToWorld(300, 500, 0);
        return {point.x, point.z};
    }
    // Fingers from here to there in one update.
    void drag(State state, std::vector<std::pair<Vector2, Vector2>> fingers) {
        gestures::DragGesture gesture;
        gesture.state = state;
        for (const auto& [from, to] : fingers) {
            gestures::Finger finger;
            finger.index = int(gesture.fingers.size());
            finger.startPosition = finger.previousPosition = from;
            finger.position = to;
            gesture.fingers.push_back(finger);
        }
        camera->onDrag(gesture);
        camera->manualLateUpdate();
        camera->onLateFrame(); // which is left out
    }
    // Frames of no length: only what needs no time happens.
    void frame() {
        camera->onFrame();
        camera->onLateFrame();
    }

    ClientCore::Globals* globals = ClientCore::Globals::makeEditorGlobal();
    InputHandler* input = globals->createSingleton<InputHandler>();
    CameraManager* cameras = globals->createSingleton<CameraManager>();
    ScreenManager* screens = globals->createSingleton<ScreenManager>();
    DecalManager* decals = globals->createSingleton<DecalManager>();
    engine::SceneObject* object = engine::SceneObject::create("eye");
    GameCamera* camera = nullptr;
};

TEST_F(CameraTest, LooksAtTheGround) {
    EXPECT_EQ(middle(), Vector2());
    EXPECT_NEAR(camera->getPosition().length(), 30, 0.01f);
    EXPECT_NEAR(camera->getPanRotationX(), 40, 0.01f) << "half way between the levels";
    EXPECT_NEAR(camera->getPanTargetScale(), 2, 0.01f);
    EXPECT_NEAR(camera->getWorldScaleForZoom(20), 1.5f, 0.01f);
    EXPECT_EQ(camera->getWorldScaleForZoom(1000), 3);
    EXPECT_TRUE(camera->isWorldPointInView({}));
    EXPECT_FALSE(camera->isWorldPointInView(camera->getPosition() * 2)) << "behind";
    camera->setPanPosition({100, 5});
    frame();
    EXPECT_NEAR(middle().x, 20, 0.01f) << "the bounds";
    EXPECT_NEAR(middle().y, 5, 0.01f);
}

TEST_F(CameraTest, GroundFollowsTheFinger) {
    const Vector3 held = camera->screenToWorld(300, 500, 0);
    drag(State::Started, {{{300, 500}, {300, 500}}});
    drag(State::InProgress, {{{300, 500}, {340, 560}}});
    EXPECT_NEAR(engine::distance(camera->screenToWorld(340, 560, 0), held), 0, 0.05f);
    drag(State::Ended, {});

    const Vector2 before = camera->getPanPosition();
    drag(State::Started, {{{300, 50}, {300, 50}}});
    drag(State::InProgress, {{{300, 50}, {300, 300}}});
    EXPECT_EQ(camera->getPanPosition(), before) << "began on the screens";
    drag(State::Ended, {});
}

TEST_F(CameraTest, TwoFingersZoomAboutTheirMiddle) {
    const Vector3 held = camera->screenToWorld(300, 700, 0);
    drag(State::Started, {{{200, 700}, {200, 700}}, {{400, 700}, {400, 700}}});
    drag(State::InProgress, {{{200, 700}, {199, 700}}, {{400, 700}, {401, 700}}});
    drag(State::InProgress, {{{199, 700}, {180, 700}}, {{401, 700}, {420, 700}}});
    EXPECT_LT(camera->getPanZoom(), 30);
    const float ratio = camera->getPanTargetScale() / 2; // the world has another size now
    EXPECT_NEAR(engine::distance(camera->screenToWorld(300, 700, 0), held * ratio), 0, 0.1f);
    const float zoom = camera->getPanZoom();
    camera->setPinchLock(true);
    drag(State::InProgress, {{{180, 700}, {100, 700}}, {{420, 700}, {500, 700}}});
    EXPECT_EQ(camera->getPanZoom(), zoom);
}

TEST_F(CameraTest, TheWheelZoomsAboutThePointer) {
    const auto turn = [this](int y, float notches) { // and the zoom when all has been followed
        SDL_Event move{}, wheel{};
        move.type = SDL_MOUSEMOTION, move.motion.x = 400, move.motion.y = y;
        wheel.type = SDL_MOUSEWHEEL, wheel.wheel.preciseY = notches;
        gestures::Input::handle(move);
        gestures::Input::handle(wheel);
        for (int i = 0; i < 30; i++) {
            gestures::Input::sample();
            frame();
        }
        return camera->getPanZoom();
    };
    const Vector2 pointer{400, gestures::Input::screenSize().y - 1300};
    const auto ground = [&] { return camera->screenToWorld(pointer.x, pointer.y, 0) / camera->getPanTargetScale(); };
    const Vector3 before = ground();
    EXPECT_NEAR(turn(1300, 1), 26, 0.01f);
    EXPECT_LT((ground() - before).length(), 0.1f);
    EXPECT_NEAR(turn(1300, -1), 30, 0.01f);
    EXPECT_NEAR(turn(1900, 1), 30, 0.01f) << "on a screen";
    camera->setTutInputBlock(true);
    EXPECT_NEAR(turn(1300, 1), 30, 0.01f);
    camera->setTutInputBlock(false);
    EXPECT_EQ(turn(1300, 99), 10);
    EXPECT_EQ(turn(1300, -99), 50);

    // What is left of a turn doesn't hold back whoever drags the ground.
    SDL_Event wheel{};
    wheel.type = SDL_MOUSEWHEEL, wheel.wheel.preciseY = 1;
    gestures::Input::handle(wheel);
    drag(State::Started, {{{300, 500}, {300, 500}}});
    drag(State::InProgress, {{{300, 500}, {340, 560}}});
    gestures::Input::sample();
    frame();
    EXPECT_EQ(camera->getPanZoom(), 50);
}

TEST_F(CameraTest, TimedPansEndOnce) {
    std::string told;
    camera->panToPosition({5, 5}, 1, [&] {
        told += 'a';
        camera->panAndZoomToPosition({1, 1}, 20, 1, [&] { told += 'b'; });
    });
    camera->panToPosition({7, 7}, 1, [&] { told += 'x'; }); // one runs already
    gestures::TapGesture tap;
    camera->onTap(tap);
    EXPECT_EQ(told, "a");
    camera->onTap(tap);
    EXPECT_EQ(told, "ab") << "a pan that began in the end of the one before";
    camera->onTap(tap);
    EXPECT_EQ(told, "ab");
}

TEST_F(CameraTest, TravelsToItsPlace) {
    camera->setCameraMode("LookAtTransition");
    camera->setTransitionTimer(0);
    camera->setFocusPosition(1, 2, 3);
    camera->setViewDistance(0);
    frame();
    EXPECT_EQ(camera->getCameraMode(), GameCamera::CameraMode::LookAt);
    EXPECT_NEAR(engine::distance(camera->getCurPos(), {1, 2, 3}), 0.5f, 0.001f);
    EXPECT_ANY_THROW(camera->setCameraMode("lookat"));

    int placed = 0;
    camera->onLateUpdate.add([&](engine::Camera&) { placed++; });
    camera->setCameraMode("Transition");
    frame();
    frame();
    EXPECT_EQ(camera->getCameraMode(), GameCamera::CameraMode::None);
    EXPECT_EQ(placed, 1) << "with its last step, then it rests";
}

TEST_F(CameraTest, ScrollsAtTheBorder) {
    camera->setContinuousDrag(true, {0.2f, 0.2f}, {0.2f, 0.2f}, 0);
    EXPECT_TRUE(camera->inContinuousDragDeadZone({10, 500}));
    EXPECT_FALSE(camera->inContinuousDragDeadZone({300, 500}));
    const auto pull = [this](float x, int inner) {
        return camera->getContinuousDragDelta({x, 500}, {60, 60, 60, 60}, {inner, inner, inner, inner}).x;
    };
    EXPECT_EQ(pull(0, 0), 1);
    EXPECT_EQ(pull(30, 0), 0.5f);
    EXPECT_EQ(pull(600, 0), -1);
    EXPECT_EQ(pull(300, 0), 0);
    EXPECT_EQ(pull(10, 60), 1) << "two borders of one width";
}

TEST_F(CameraTest, OnlyTheTopCameraIsOn) {
    auto* map = engine::SceneObject::create("map", object)->add<engine::Camera>();
    cameras->pushCamera(map);
    EXPECT_FALSE(camera->vexoCam->isEnabled());
    cameras->pushCamera(camera->vexoCam);
    EXPECT_FALSE(map->isEnabled());
    cameras->removeCamera(camera->vexoCam);
    EXPECT_TRUE(map->isEnabled());
    map->destroyNow();
    camera->SetEnabled(true);
    EXPECT_TRUE(camera->vexoCam->isEnabled());
}

TEST_F(CameraTest, OrbitsTurnByThemselves) {
    DragOrbitCameraHelper orbit;
    orbit.centerOfInterest = {0, 1, 0};
    orbit.update(0.1f);
    EXPECT_NEAR(engine::distance(orbit.position(), {0, 1, 0}), 2, 0.001f);
    const float still = orbit.longitude;
    for (int i = 0; i < 20; i++) orbit.update(0.1f);
    EXPECT_LT(orbit.longitude, still);
    gestures::DragGesture drag;
    drag.phase = gestures::Gesture::Phase::Updated;
    drag.seconds = 0.1f;
    drag.deltaMove = {20, 0};
    input->onDrag(drag);
    const float touched = orbit.longitude;
    orbit.update(0.1f);
    EXPECT_GT(orbit.longitude, touched);
}

} // namespace
