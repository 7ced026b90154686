/*
 * Checks cameras by drawing small scenes and reading single pixels back, and by comparing
 * conversions between world, viewport and screen. The stage supplies an orthographic camera that
 * looks along +z from z = -20 and shows 5 units to each side of the middle, on a picture of 100 by
 * 100 pixels. Tests place coloured objects, change cameras, draw and look up the colour at a world
 * position. Others hook into the callbacks of a frame, or run whole frames to watch what a culling
 * group reports.
 */
#include "Stage.h"

#include "platform/engine/App.h"
#include "platform/engine/drawing/CullingGroup.h"

using namespace engine;

namespace {

constexpr Color kRed{1, 0, 0}, kGreen{0, 1, 0}, kBlue{0, 0, 1};
constexpr Color32 kRed32{255, 0, 0}, kGreen32{0, 255, 0}, kBlue32{0, 0, 255}, kNothing{0, 0, 0, 0};

} // namespace

class Cameras : public Stage {};

TEST_F(Cameras, ConversionsAreInverse) {
    Camera& eye = *camera;
    eye.object()->setPose({3, 4, -5}, Quaternion::euler(20, -30, 5));
    // The changes add up: the viewport set by the second stays for the perspective and projection
    // cases after it. The first changes nothing and tests the stage's own camera.
    const std::function<void()> kinds[] = {
        [&] {},
        [&] {
            eye.viewport = {0.25f, 0.5f, 0.5f, 1};
        },
        [&] { eye.orthographic = false, eye.near = 0.1f; }, [&] { eye.fieldOfView = 20, eye.setAspect(2); },
        [&] { // off-centre, for a space that looks along -z
            Matrix m;
            m.at(0, 2) = 0.3f, m.at(1, 2) = -0.2f, m.at(2, 2) = -1.1f, m.at(2, 3) = -2, m.at(3, 2) = -1, m.at(3, 3) = 0;
            eye.setProjection(m);
        }};
    for (const auto& change : kinds) {
        change();
        const Vector3 point = eye.object()->position() + eye.object()->forward() * 7 + Vector3{0.5f, 1, 0.2f};
        const Vector3 screen = eye.worldToScreen(point);
        // The z of a screen point is the depth along the view direction, not the distance from the
        // camera.
        EXPECT_NEAR(screen.z, dot(point - eye.object()->position(), eye.object()->forward()), 1e-4f);
        EXPECT_LT(distance(eye.screenToWorld(screen), point), 1e-3f);
        EXPECT_LT(distance(eye.viewportToWorld(eye.worldToViewport(point)), point), 1e-3f);
        const Ray ray = eye.screenRay({screen.x, screen.y});
        EXPECT_NEAR(ray.direction.length(), 1, 1e-5f);
        // As the direction has length 1, the length of this cross product is the distance of the
        // point from the ray.
        EXPECT_LT(cross(point - ray.origin, ray.direction).length(), 1e-3f);
    }
    EXPECT_LT(eye.worldToScreen(eye.object()->position() - eye.object()->forward()).z, 0);
}

TEST_F(Cameras, PointsAreCountedFromTheLowerLeft) {
    camera->viewport = {0.5f, 0, 0.5f, 0.5f};
    // The viewport covers pixels 50 to 100 across and 0 to 50 up, so its middle is (75, 25); the
    // depth is the 20 units to the camera.
    EXPECT_EQ(camera->worldToScreen({0, 0, 0}), Vector3(75, 25, 20));
    EXPECT_EQ(camera->worldToViewport({5, 5, 0}), Vector3(1, 1, 20));
    EXPECT_EQ(camera->screenRay({75, 25}).origin, Vector3(0, 0, -20));
}

TEST_F(Cameras, DrawByDepthAndClearOnlyTheirViewport) {
    put({0, 0, 0}, kRed);
    camera->background = kBlue;
    auto* corner = SceneObject::create("Corner")->add<Camera>();
    corner->object()->setLocalPosition({0, 0, 100}); // sees nothing
    corner->viewport = {0, 0, 0.5f, 0.5f};
    corner->background = kGreen;
    // Drawn after the stage's camera, so its green clears the lower left quarter. With depth -1 it
    // comes first and is painted over, and with only the depth cleared it leaves the colours as
    // they are.
    corner->depth = 1;
    draw();
    EXPECT_EQ(at({0.5f, 0.5f, 0}), kRed32);
    EXPECT_EQ(at({4, 4, 0}), kBlue32);
    EXPECT_EQ(at({-0.5f, -0.5f, 0}), kGreen32);

    corner->depth = -1;
    draw();
    EXPECT_EQ(at({-0.5f, -0.5f, 0}), kRed32);
    corner->depth = 1;
    corner->clear = Camera::Clear::Depth;
    draw();
    EXPECT_EQ(at({-0.5f, -0.5f, 0}), kRed32);
}

TEST_F(Cameras, SeeWhatIsNearerAlsoFarFromTheWorldsMiddle) {
    const Vector3 eye{7.6f, 10.8f, 29};
    const Quaternion way = Quaternion::euler(15, 20, 0);
    camera->object()->setPose(eye, way);
    camera->orthographic = false;
    camera->near = 0.0001f; // the camera for weapons
    camera->far = 3;
    const auto plate = [&](float away, const Color& color) {
        MeshRenderer* made = put(eye + way * Vector3::forward * away, color, "Painted", {0.2f, 0.2f, 0.001f});
        made->object()->setLocalRotation(way);
    };
    // With such a near plane the usual depth values of the plates differ by only about 0.0001 * (1
    // / 0.5 - 1 / 0.503), or 1.2e-6. Rounding at world positions around 29 must not use that up,
    // or red would show through.
    plate(0.500f, kGreen);
    plate(0.503f, kRed);
    draw();
    for (float x = -0.08f; x < 0.09f; x += 0.01f)
        for (float y = -0.08f; y < 0.09f; y += 0.01f) EXPECT_EQ(at(eye + way * Vector3{x, y, 0.5f}), kGreen32);
}

TEST_F(Cameras, PreviewLayersNeverReachTheScreen) {
    MeshRenderer* doll = put({0, 0, 0}, kRed);
    // The stage's camera has to skip this layer although the object is right before it, while the
    // preview's mask shows nothing else.
    doll->object()->layer = kLayerRenderTarget;
    auto* preview = SceneObject::create("Preview")->add<Camera>();
    preview->object()->setLocalPosition({0, 0, -5});
    preview->depth = -1;
    preview->mask = LayerMask::of(kLayerRenderTarget);
    preview->target = create<RenderTexture>(30, 30);
    draw();
    EXPECT_EQ(at({0, 0, 0}), kNothing);
    const Image picture = preview->target->pixels();
    EXPECT_EQ(colorOf(picture, 15, 15), kRed32);
    EXPECT_EQ(colorOf(picture, 1, 1), Color32(0, 0, 0, 0));
}

TEST_F(Cameras, WithoutTheirTextureDrawNothing) {
    put({0, 0, 0}, kRed);
    auto* preview = SceneObject::create("Preview")->add<Camera>();
    preview->object()->setLocalPosition({0, 0, 100}); // sees nothing
    preview->depth = 1;
    preview->background = kBlue;
    preview->target = create<RenderTexture>(30, 30);
    const RenderTexturePtr texture = preview->target;
    // A camera whose texture is gone mustn't fall back to the screen, where its blue would cover
    // the red. Only a target of null means the screen, as the second half shows.
    texture->destroy();
    draw();
    EXPECT_EQ(at({0, 0, 0}), kRed32);
    preview->target = nullptr;
    draw();
    EXPECT_EQ(at({0, 0, 0}), kBlue32);
}

TEST_F(Cameras, DrawOnRequestWhileTheyAreOff) {
    MeshRenderer* thing = put({0, 0, 0}, kRed);
    camera->setEnabled(false);
    camera->target = create<RenderTexture>(10, 10);
    draw();
    EXPECT_FALSE(camera->target->isCreated());

    thing->material()->setMainColor(kGreen);
    camera->render();
    // The colour changes back before the pixels are read, so green proves that render() drew at
    // once and didn't wait for the next frame.
    thing->material()->setMainColor(kRed);
    EXPECT_EQ(colorOf(camera->target->pixels(), 5, 5), kGreen32);
}

namespace {

// Calling an empty std::function throws, so a test has to set each hook that its camera or
// renderer will reach, if need be with one that does nothing.
class Hooks : public Component {
public:
    std::function<void()> before, after, willDraw;
    void onBeforeRender(Camera&) override { before(); }
    void onAfterRender(Camera&) override { after(); }
    void onWillDraw(Camera&) override { willDraw(); }
};

} // namespace

TEST_F(Cameras, CallbacksChangeTheSamePicture) {
    std::vector<std::string> order;
    MeshRenderer* thing = put({-3, 0, 0}, kRed);
    MeshRenderer* hidden = put({30, 0, 0}, kRed);
    auto* eye = camera->object()->add<Hooks>();
    // Moves the object from the side to the middle, where the pixel is read: what the callback
    // changes must count for the picture about to be drawn.
    eye->before = [&] {
        order.emplace_back("before");
        thing->object()->setLocalPosition({});
    };
    eye->after = [&] {
        order.emplace_back("after");
        // Upside down and in front of all: two triangles in world space.
        const StreamVertex corners[] = {
            {{-5, -5, -9}, {}, Color32(kBlue)}, {{-5, -4, -9}, {}, Color32(kBlue)}, {{5, -5, -9}, {}, Color32(kBlue)}};
        Graphics::drawNow(Material(Shader::find("Debug/DebugLines")), corners);
    };
    auto* skin = thing->object()->add<Hooks>();
    skin->willDraw = [&] {
        order.emplace_back("draw");
        thing->ownMaterial()->setMainColor(kGreen);
    };
    // At x = 30 it lies far outside the view, so it is culled and its callback must not run.
    hidden->object()->add<Hooks>()->willDraw = [&] { order.emplace_back("never"); };
    draw();
    EXPECT_THAT(order, testing::ElementsAre("before", "draw", "after"));
    EXPECT_EQ(at({0, 0, 0}), kGreen32);
    EXPECT_EQ(at({-4.5f, -4.9f, 0}), kBlue32);
}

TEST_F(Cameras, CallbacksMayTakeAwayWhatIsDrawn) {
    MeshRenderer* first = put({-3, 0, 0}, kRed);
    MeshRenderer* second = put({3, 0, 0}, kRed);
    // Destroys its own object and another that is due in the same picture, so the drawing loop
    // mustn't keep using either. The camera goes the same way in its last callback.
    first->object()->add<Hooks>()->willDraw = [&] {
        second->object()->destroyNow();
        first->object()->destroyNow();
    };
    auto* eye = camera->object()->add<Hooks>();
    eye->before = [] {};
    eye->after = [&] { camera->object()->destroyNow(); };
    Graphics::drawFrame();
    EXPECT_TRUE(Camera::all().empty());
}

TEST_F(Cameras, TheMainOneIsFoundWhileItIsOff) {
    camera->object()->tag = "main";
    camera->setEnabled(false);
    EXPECT_EQ(Camera::main(), camera);
    camera->object()->destroyNow();
    EXPECT_EQ(Camera::main(), nullptr);
}

TEST_F(Cameras, CullingGroupsTellChangesOnly) {
    std::vector<std::pair<int, bool>> changes;
    // The view ends at x = 5. The sphere at 7 with radius 1 begins at 6 and is outside, while the
    // one at 5.5 begins at 4.5 and counts as visible.
    std::vector<CullingGroup::Sphere> spheres = {{{0, 0, 0}, 1}, {{7, 0, 0}, 1}, {{5.5f, 0, 0}, 1}};
    CullingGroup group(camera, [&](int index, bool visible) { changes.emplace_back(index, visible); });
    // The group reads this vector again in each frame, since later changes to it show without
    // another call. It has to stay alive and in place as long as the group uses it.
    group.setSpheres(spheres);
    // Leaves the third sphere out for now, so it is reported only after the count is raised to 3.
    group.setCount(2);
    EXPECT_FALSE(group.isVisible(0));
    App::runFrame(0.1);
    EXPECT_THAT(changes, testing::ElementsAre(std::pair(0, true)));
    spheres[1].center.x = 3;
    group.setCount(3);
    App::runFrame(0.1);
    // The second frame finds nothing new and must add no entry.
    App::runFrame(0.1);
    EXPECT_THAT(changes, testing::ElementsAre(std::pair(0, true), std::pair(1, true), std::pair(2, true)));
    spheres[0].center.y = 9;
    App::runFrame(0.1);
    EXPECT_THAT(changes.back(), std::pair(0, false));
    EXPECT_FALSE(group.isVisible(0));
}
