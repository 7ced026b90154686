/*
 * Runs a stage inside a real engine window and judges it by the events it sends and the pixels it
 * leaves. The fixture hangs a camera and a stage host on one object; the tests put clips on the
 * stage, let the engine run frames and then read the picture back. Nothing is drawn until a frame
 * has run, so the pixel checks come last.
 */
#include "tests/movie/Fixture.h"

#include "platform/engine/App.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Display.h"
#include "platform/movie/StageHost.h"

#include <SDL.h>

namespace movie {
namespace {

class StageHostTest : public MovieTest {
protected:
    StageHostTest() {
        engine::Display::open({"", 540, 960, 1, false});
        object = engine::SceneObject::create("UICam");
        camera = object->add<engine::Camera>();
        camera->clear = engine::Camera::Clear::Depth;
        host = object->add<StageHost>();
        stage = host->stage();
    }
    ~StageHostTest() override {
        // The stage comes from the host, so it is emptied while the object carrying that host
        // still exists.
        stage->removeAllChildren();
        object->destroyNow();
    }
    // Hands the event straight to the gesture input, past SDL's queue. Positions are window
    // pixels.
    void button(unsigned type, int x, int y) {
        SDL_Event event{};
        event.type = type;
        event.button.button = SDL_BUTTON_LEFT;
        event.button.x = x;
        event.button.y = y;
        gestures::Input::handle(event);
    }
    Color pixel(int x, int y) { // from the upper left corner
        const engine::Image picture = engine::Display::picture();
        // The picture's rows start at the bottom, so y is turned over: in a window 960 high, y = 0
        // reads row 959.
        const std::uint8_t* p = picture.at(x, picture.height - 1 - y);
        return engine::Color32(p[0], p[1], p[2], p[3]);
    }

    engine::SceneObject* object;
    engine::Camera* camera;
    StageHost* host;
};

TEST_F(StageHostTest, AFrameTakesFingersStepsAndDraws) {
    const auto screen = clip(R"({"frames": 9, "kids": [{"rect": "#f00", "at": [0, 0, 540, 1920]}]})");
    std::string heard;
    // The listener sits on the stage, yet the target must be the clip that was hit.
    stage->add("mouseUp", [&](MouseEvent& e) {
        EXPECT_EQ(e.target, screen.get());
        EXPECT_EQ((Point{e.x, e.y}), (Point{100, 50}));
        heard += "up ";
    });
    stage->add("click", [&] { heard += "click "; });
    button(SDL_MOUSEBUTTONDOWN, 100, 50);
    button(SDL_MOUSEBUTTONUP, 100, 50);
    // Three frames of a thirtieth of a second move the clip to frame 3, well short of its nine.
    for (int i = 0; i < 3; ++i) engine::App::runFrame(1 / 30.0);
    EXPECT_EQ(heard, "up click ");
    EXPECT_EQ(screen->currentFrame(), 3);
    EXPECT_EQ(pixel(100, 500), Color(1, 0, 0));
    // The clip is 540 of 1080 units wide and so covers 270 of the window's 540 pixels: x = 100 is
    // red, x = 400 is not.
    EXPECT_EQ(pixel(400, 500), Color(0, 0, 0));
}

TEST_F(StageHostTest, TheStageFillsTheCamerasRectangle) {
    // Fractions of the window, measured from the lower left corner. In pixels from the top left,
    // the rectangle runs from 135 to 405 across and from 480 to 960 down, which is why (135, 480)
    // becomes the stage's origin and the probes at y = 470 and x = 410 stay black.
    camera->viewport = {0.25f, 0, 0.5f, 0.5f};
    int resized = 0;
    stage->add("resize", [&] {
        ++resized;
        host->fit();
    });
    clip(R"([{"rect": "#0f0", "at": [0, 0, 1080, 1920]}])");
    engine::App::runFrame(1 / 30.0);
    EXPECT_EQ(resized, 1);
    EXPECT_EQ(stage->screen(), (Screen{270, 480}));
    EXPECT_EQ(host->toStage({135, 480}), (Point{0, 0}));
    EXPECT_EQ(pixel(140, 490), Color(0, 1, 0));
    EXPECT_EQ(pixel(140, 470), Color(0, 0, 0));
    EXPECT_EQ(pixel(410, 490), Color(0, 0, 0));
}

TEST_F(StageHostTest, GameMaterialsMarkAndReadTheStencil) {
    // A dark cover with a hole, as tutorials have it.
    clip(R"([{"rect": "#fff", "at": [0, 0, 1080, 1920]}])");
    const auto hole = std::make_shared<MovieClip>(), cover = std::make_shared<MovieClip>();
    const auto material = [](const char* shader, const Color& color) {
        const auto made = engine::create<engine::Material>(engine::Shader::find(shader));
        made->setMainColor(color);
        return made;
    };
    hole->addTile(material("Shaders/kestro-Double-Stencil-Diffuse", {0, 0, 0, 0.1f}), {}, {200, 200, 200, 200});
    cover->addTile(material("Shaders/kestro-Double-StencilRead-Diffuse", {0, 0, 0, 1}), {}, {0, 0, 1080, 1920});
    // The hole must be drawn before the cover, which reads the marks it leaves in the stencil.
    stage->addChild(hole);
    stage->addChild(cover);
    engine::App::runFrame(1 / 30.0);
    // Pixel 150 is unit 300, inside the hole's 200 to 400. Black at an alpha of 0.1 over white
    // leaves about 0.9. Pixel 50 is unit 100, under the cover.
    EXPECT_GT(pixel(150, 150).r, 0.8f);
    EXPECT_EQ(pixel(50, 50), Color(0, 0, 0));
}

} // namespace
} // namespace movie
