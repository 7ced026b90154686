// What code lays over a world, and what changes its surfaces and its whole picture, as the player sees it.
#include "client/Util.h"
#include "platform/engine/drawing/Light.h"
#include "platform/engine/drawing/SceneLighting.h"
#include "render/camera/CameraManager.h"
#include "render/camera/GameCamera.h"
#include "render/fx/DebugLines.h"
#include "render/fx/DecalManager.h"
#include "render/fx/ParticleManager.h"
#include "render/fx/ParticleProjectile.h"
#include "render/model/Model.h"
#include "render/preview/Vignette.h"
#include "render/scene/ImageEffects.h"
#include "render/scene/MaterialEffects.h"
#include "render/scene/TransformLink.h"
#include "tests/render/Pictures.h"
#include "ui/InputHandler.h"
#include "ui/ScreenManager.h"

using namespace ZOL;
using namespace engine;

namespace {

constexpr Color kRed{0.9f, 0.2f, 0.15f}, kGreen{0.3f, 0.9f, 0.3f}, kBlue{0.2f, 0.4f, 1}, kGround{0.3f, 0.33f, 0.34f};

// Seen from 12 units away, a little from above; the ground is a plate at height 0.
class SceneLooksTest : public Pictures {
protected:
    SceneLooksTest() {
        auto& globals = *ClientCore::Globals::instance();
        globals.createSingleton<InputHandler>();
        globals.createSingleton<CameraManager>();
        globals.createSingleton<ScreenManager>();
        SceneObject* eye = SceneObject::create("eye");
        eye->tag = "main";
        auto* seen = eye->add<Camera>();
        seen->fieldOfView = 40;
        seen->background = {0.14f, 0.19f, 0.23f};
        camera = eye->add<GameCamera>();
        globals.addSingleton(camera);
        run(1);
        camera->setCameraMode(GameCamera::CameraMode::Custom);
        const Quaternion down = Quaternion::euler(35, 0, 0);
        eye->setPose(down * Vector3{0, 0, -12}, down);
        sceneLighting() = {};
        sceneLighting().ambient = Color{0.6f, 0.6f, 0.6f};
        auto* sun = SceneObject::create("Sun")->add<Light>();
        sun->object()->setLocalRotation(Quaternion::look({0.4f, -0.7f, 0.5f}));
        sun->color = {0.5f, 0.45f, 0.4f};
        put({0, -0.06f, 0}, {7, 0.1f, 10}, kGround);
    }

    static MeshRenderer* put(const Vector3& place, const Vector3& size, const Color& color) {
        SceneObject* object = SceneObject::create("box");
        object->setLocalPosition(place);
        object->setLocalScale(size);
        object->add<MeshHolder>()->mesh = Mesh::cube();
        auto* drawn = object->add<MeshRenderer>();
        drawn->setMaterial(create<Material>(Shader::find("Standard")));
        drawn->material()->setMainColor(color);
        return drawn;
    }
    // A picture whose quarters differ, with a dark frame.
    static TexturePtr tiles() {
        constexpr int kSide = 32;
        Image image(kSide, kSide);
        for (int y = 0; y < kSide; y++) {
            for (int x = 0; x < kSide; x++) {
                const bool isEdge = x == 0 || y == 0 || x == kSide - 1 || y == kSide - 1;
                const Color32 color(isEdge                           ? Color(0.1f, 0.1f, 0.1f)
                                    : x < kSide / 2 && y < kSide / 2 ? kRed
                                    : x < kSide / 2                  ? kGreen
                                    : y < kSide / 2                  ? kBlue
                                                                     : Color(0.9f, 0.9f, 0.8f));
                std::uint8_t* pixel = image.at(x, y);
                pixel[0] = color.r, pixel[1] = color.g, pixel[2] = color.b, pixel[3] = 255;
            }
        }
        return create<Texture>(std::move(image));
    }
    Color seenAt(const Vector3& place) const {
        const Vector3 point = camera->worldToScreenPoint(place);
        return colorAt(int(point.x), Display::height() - 1 - int(point.y));
    }

    GameCamera* camera = nullptr;
};

TEST_F(SceneLooksTest, ShapesLieOverTheWorldForOneFrame) {
    DebugLines::init();
    const Color half{0.2f, 0.5f, 1, 0.5f};
    DebugLines::addFilledCircle({-1.2f, 0, 2}, 1, half, 32, 0, 1, false);
    DebugLines::addCircle({-1.2f, 0, 2}, 1, kBlue, 32, 0, 1, false);
    DebugLines::addFilledCircle({1.6f, 0, 2}, 1, {1, 0.8f, 0.2f, 0.6f}, 32, 0, 0.25f, false);
    DebugLines::addFilledCapsule({-1.2f, 0, -2}, {-1.2f, 0, 0}, 0.7f, {0.9f, 0.3f, 0.2f, 0.5f}, kRed, true, false);
    const Vector3 corners[] = {{0.8f, 0, -2}, {2.4f, 0, -2}, {1.6f, 0, 0}};
    const Color colors[] = {kRed, kGreen, kBlue};
    const std::uint32_t order[] = {0, 1, 2};
    DebugLines::addFilledPoly(corners, colors, order, false);
    DebugLines::setLineWidth(4);
    DebugLines::addLine({-2.5f, 0, -3}, {2.5f, 0, -3}, kGreen, kRed, false);
    DebugLines::addLine({0, 0, 0}, {0, 2, 0}, kRed, kRed, true);
    run(1);
    show("shapes.png");
    EXPECT_GT(seenAt({-1.2f, 0, 2}).b, seenAt({-1.2f, 0, 2}).r + 0.2f);
    EXPECT_GT(seenAt({2, 0, 2.4f}).r, seenAt({1.2f, 0, 2.4f}).r + 0.2f) << "a quarter";
    EXPECT_GT(seenAt({-1.2f, 0, 0.5f}).r, seenAt({-1.2f, 0, 0.5f}).b + 0.2f) << "the round end";
    EXPECT_GT(seenAt({-1.5f, 0, -3}).g, seenAt({1.5f, 0, -3}).g + 0.1f);
    const Color ground = seenAt({0, 1, 0});
    run(1);
    EXPECT_EQ(seenAt({-1.2f, 0, 2}), seenAt({0, 0, 2}));
    EXPECT_EQ(seenAt({0, 1, 0}), ground) << "that was for developers";
    DebugLines::reset();
    DebugLines::deinit();
}

TEST_F(SceneLooksTest, SurfacesRunAndRepeat) {
    const TexturePtr picture = tiles();
    const auto cube = [&](float x, const Vector3& size) {
        MeshRenderer* drawn = put({x, size.y / 2, 0}, size, Color::white);
        drawn->object()->setLocalRotation(Quaternion::euler(0, 30, 0));
        drawn->material()->setMainTexture(picture);
        return drawn;
    };
    SceneObject* repeated = cube(-1.7f, {1, 2, 1})->object();
    repeated->add<CubeUV>();
    SceneObject* running = cube(0, {1, 1, 1})->object();
    running->add<ScrollOffset>()->speed = 0.5f;
    MeshRenderer* track = cube(1.7f, {1, 1, 1});
    SceneObject* wheel = SceneObject::create("wheel");
    auto* scroll = track->object()->add<UVScroll>();
    scroll->BoneTransform = wheel;
    scroll->BoneDirection = Vector3::forward;
    scroll->UV = {0, 0.5f};
    run(1);
    show("surfaces.png");
    wheel->setLocalPosition({0, 0, 1});
    run(15);
    show("surfaces_later.png");
    EXPECT_NEAR(track->material()->textureOffset().y, 0.5f, 0.01f);
    EXPECT_NEAR(running->get<MeshRenderer>()->material()->textureOffset().x, 0.25f, 0.05f);
}

TEST_F(SceneLooksTest, WhatAFigureHoldsFollowsItsHand) {
    Model figure, axe;
    ASSERT_TRUE(figure.create("CitySim/Units/medic"));
    SceneObject* placed = figure.getTransform(); // the bones stay at the origin
    placed->setLocalPose({-1, 0, -1}, Quaternion::euler(0, 150, 0));
    ASSERT_TRUE(axe.create("CitySim/Props/held_axe", placed));
    auto* link = axe.getModel()->add<TransformLink>();
    link->target = ClientCore::Util::findChildByName(figure.getModel(), "propR");
    ASSERT_TRUE(link->target);
    figure.playAnim("run");
    for (const float x : {-1, 1}) {
        placed->setLocalPosition({x, 0, -1});
        figure.update(0.3f);
        run(2);
        show(x < 0 ? "hand.png" : "hand_later.png");
        EXPECT_LT(distance(axe.getModel()->position(), placed->toWorld().point(link->target->position())), 0.001f);
        EXPECT_LT(distance(axe.getModel()->position(), placed->position()), 2);
    }
    axe.destroy();
    figure.destroy();
}

TEST_F(SceneLooksTest, ACameraChangesItsWholePicture) {
    Model figure;
    ASSERT_TRUE(figure.create("BattleArmy/Units/bulwark"));
    figure.getModel()->setLocalRotation(Quaternion::euler(0, 180, 0));
    figure.playAnim("idle");
    const auto look = [&] {
        figure.update(0.1f);
        run(2);
    };
    look();
    show("plain.png");
    const Color sky = colorAt(20, 20);
    auto* grey = camera->object()->add<Saturation>();
    grey->shader = Shader::find("Image");
    grey->saturation = 0;
    grey->setEnabled(true);
    look();
    show("grey.png");
    const Color body = seenAt({0, 1, 0});
    EXPECT_NEAR(body.r, body.g, 0.02f);
    EXPECT_NEAR(body.g, body.b, 0.02f);
    grey->destroy();

    auto* outline = camera->object()->add<Outline>();
    outline->setEnabled(false);
    outline->Downsample = outline->Combine = Shader::find("Image");
    outline->setEnabled(true);
    look();
    show("outline.png");
    EXPECT_EQ(colorAt(20, 20), sky) << "only figures have lines";
    figure.destroy();
}

TEST_F(SceneLooksTest, ShotsFlyWithTheirTrailAndBeamsShine) {
    const auto shoot = [](const char* name, float z) {
        const ParticleObjectPtr effect = ParticleManager::instance()->addEffect(name, nullptr, {-2.5f, 0.5f, z}, {},
                                                                                ParticleCreateFlags::ManualLifetime);
        effect->destination->target->setPosition({2.5f, 0.5f, z});
        return effect;
    };
    const ParticleObjectPtr shot = shoot("BattleArmy/FX/throw", 2), bullet = shoot("BattleArmy/FX/tracer", 0),
                            beam = shoot("BattleArmy/FX/beam", -2);
    SceneObject* flying = shot->effect->getBelow<ParticleProjectile>()->object();
    auto* trail = flying->add<TrailRenderer>();
    trail->time = 0.3f;
    trail->startWidth = 0.15f;
    trail->startColor = {1, 0.7f, 0.2f};
    trail->setMaterial(create<Material>(Shader::find("ParticleAdd")));
    const Color ground = seenAt({0, 0.5f, -2});
    for (int i = 0; i < 6; i++) {
        DecalManager::instance()->startFrame();
        run(1);
    }
    show("shots.png");
    const Vector3 place = flying->position();
    EXPECT_GT(place.x, -2) << "on its way";
    EXPECT_LT(place.x, 2);
    EXPECT_GT(place.y, 0.6f) << "in an arc";
    EXPECT_GT(seenAt({0, 0.5f, -2}).r, ground.r + 0.1f) << "the beam";
    EXPECT_GT(seenAt(place).r, ground.r + 0.1f);
    for (const ParticleObjectPtr& effect : {shot, bullet, beam})
        ParticleManager::instance()->destroyEffect(effect, true);
}

TEST_F(SceneLooksTest, TheDarkOpensOverAThingOfTheWorld) {
    put({1, 0.5f, 1}, {1, 1, 1}, {1, 0.7f, 0.2f});
    const auto vignette = Vignette::create();
    stage->addChild(vignette);
    vignette->setAlpha(0.7f);
    Vignette::VignetteCut& cut = vignette->cutouts[0];
    cut.type = Vignette::CutoutType::WORLD;
    cut.worldCut = {{1, 0.5f, 1}, {0.5f, 0.5f, 0.5f}};
    cut.bufferSpace = 30;
    cut.vignetteCut->setVisible(true);
    vignette->cutoutCount = 1;
    run(3);
    show("vignette_world.png");
    EXPECT_GT(seenAt({1, 0.5f, 0.5f}).r, 0.6f);
    EXPECT_LT(seenAt({-1, 0, 1}).r, 0.2f);
}

} // namespace
