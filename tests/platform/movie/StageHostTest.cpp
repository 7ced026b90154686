#include "tests/platform/movie/Fixture.h"

#include "platform/engine/App.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Graphics.h"
#include "platform/movie/Bitmap.h"
#include "platform/movie/StageHost.h"

#include <SDL.h>
#include <epoxy/gl.h>

#include <set>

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
        stage->removeAllChildren();
        object->destroyNow();
    }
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
    stage->add("mouseUp", [&](MouseEvent& e) {
        EXPECT_EQ(e.target, screen.get());
        EXPECT_EQ((Point{e.x, e.y}), (Point{100, 50}));
        heard += "up ";
    });
    stage->add("click", [&] { heard += "click "; });
    button(SDL_MOUSEBUTTONDOWN, 100, 50);
    button(SDL_MOUSEBUTTONUP, 100, 50);
    for (int i = 0; i < 3; ++i) engine::App::runFrame(1 / 30.0);
    EXPECT_EQ(heard, "up click ");
    EXPECT_EQ(screen->currentFrame(), 3);
    EXPECT_EQ(pixel(100, 500), Color(1, 0, 0));
    EXPECT_EQ(pixel(400, 500), Color(0, 0, 0));
}

TEST_F(StageHostTest, AStageGoesWithItsHostThoughAFingerLiesOnIt) {
    engine::SceneObject* other = engine::SceneObject::create("other");
    const std::weak_ptr<Stage> left = other->add<StageHost>()->stage();
    button(SDL_MOUSEBUTTONDOWN, 100, 50);
    engine::App::runFrame(1 / 30.0);
    other->destroyNow();
    button(SDL_MOUSEBUTTONUP, 100, 50);
    engine::App::runFrame(1 / 30.0);
    EXPECT_TRUE(left.expired());
}

TEST_F(StageHostTest, TheStageFillsTheCamerasRectangle) {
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

struct Drawings : engine::Component {
    void onBeforeRender(engine::Camera&) override { ++count; }
    int count = 0;
};

TEST_F(StageHostTest, TheWorldRestsBelowWhatHidesIt) {
    engine::SceneObject* world = engine::SceneObject::create("world");
    auto* eye = world->add<engine::Camera>();
    eye->depth = -1;
    eye->background = Color(0, 1, 0);
    const auto* drawings = world->add<Drawings>();
    const auto colorAfterAFrame = [&] {
        engine::App::runFrame(1 / 30.0);
        return pixel(100, 500);
    };
    EXPECT_EQ(colorAfterAFrame(), Color(0, 1, 0));
    const auto hiding = clip(R"([{"rect": ["#f00", "#f00"], "at": [0, 0, 1080, 1000]},
        {"rect": "#f00", "at": [0, 1000, 1080, 920]}])");
    EXPECT_EQ(colorAfterAFrame(), Color(1, 0, 0));
    const int before = drawings->count;
    const auto above = clip(R"({"kids": [{"rect": "#00f", "at": [0, 900, 400, 200]}]})");
    EXPECT_EQ(colorAfterAFrame(), Color(0, 0, 1));
    above->setX(600);
    EXPECT_EQ(colorAfterAFrame(), Color(1, 0, 0));
    EXPECT_EQ(drawings->count, before);

    eye->background = Color(1, 1, 0); // nobody has drawn that yet
    hiding->alpha = 0.5f;
    above->detach();
    colorAfterAFrame();
    EXPECT_EQ(drawings->count, before + 1);
    hiding->detach();
    EXPECT_EQ(colorAfterAFrame(), Color(1, 1, 0));
    world->destroyNow();
}

TEST_F(StageHostTest, GlassOverTheWorldIsLaidOnOnce) {
    engine::SceneObject* world = engine::SceneObject::create("world");
    auto* eye = world->add<engine::Camera>();
    eye->depth = -1;
    eye->background = Color(0, 1, 0);
    // The surroundings of the first two, taken together, reach into those of the first and the third.
    clip(R"([{"rect": "#f008", "at": [160, 1400, 340, 140]}, {"rect": "#f008", "at": [160, 1630, 160, 150]},
        {"rect": "#f008", "at": [580, 1460, 230, 50]}])");
    engine::App::runFrame(1 / 30.0);
    const engine::Image picture = engine::Display::picture();
    std::set<int> greens;
    for (int y = 0; y < picture.height; y += 4)
        for (int x = 0; x < picture.width; x += 4) greens.insert(picture.at(x, y)[1]);
    EXPECT_EQ(greens.size(), 2u) << "the world, and the world behind glass";
    world->destroyNow();
}

std::int64_t bytesInBuffers() {
    std::int64_t sum = 0;
    for (unsigned buffer = 1; buffer < 1000; ++buffer) {
        if (!glIsBuffer(buffer)) continue;
        std::int64_t bytes = 0;
        glBindBuffer(GL_COPY_READ_BUFFER, buffer);
        glGetBufferParameteri64v(GL_COPY_READ_BUFFER, GL_BUFFER_SIZE, &bytes);
        sum += bytes;
    }
    return sum;
}

TEST_F(StageHostTest, ACrowdedScreenLeavesNoMemoryBehind) {
    const auto mover = clip(R"({"kids": [{"rect": "#f00", "at": [0, 0, 100, 100]}]})");
    const auto bytesAfterSomeFrames = [&] {
        for (int i = 0; i < 6; ++i) {
            mover->setX(mover->x() + 50); // nothing is drawn while all stands still
            engine::App::runFrame(1 / 30.0);
        }
        return bytesInBuffers();
    };
    const std::int64_t before = bytesAfterSomeFrames();
    std::string crowd;
    for (int i = 0; i < 2000; ++i) crowd += R"({"rect": "#0f0", "at": [0, 500, 100, 100]},)";
    crowd.back() = ']';
    const auto crowded = clip("[" + crowd);
    EXPECT_GT(bytesAfterSomeFrames(), before + 100'000);
    crowded->detach();
    EXPECT_LT(bytesAfterSomeFrames(), before + 10'000);
}

// Pictures at half size: 540 x 960.
TEST_F(StageHostTest, ShapesMasksAndWindowsAreDrawn) {
    clip(R"([
        {"rect": ["#000", "#fff"], "at": [0, 0, 200, 200]},
        {"rect": [90, "#f00", "#0f0", "#00f"], "at": [200, 0, 200, 200]},
        {"oval": ["radial", "#fff", "#000"], "at": [400, 0, 200, 200]},
        {"rect": "#fff", "at": [600, 0, 200, 200], "r": 100, "line": ["#f00", 40]},
        {"clip": "masked", "mask": "star", "kids": [{"rect": "#0f0", "at": [0, 200, 200, 200]}]},
        {"poly": "#fff", "name": "star", "pts": [100, 200, 130, 270, 200, 300, 130, 330, 100, 400, 70, 330, 0, 300, 70, 270]},
        {"clip": "lettered", "mask": "word", "kids": [{"rect": "#0f0", "at": [200, 200, 200, 200]}]},
        {"text": "word", "at": [200, 200, 200, 200], "say": "I", "font": "head 200", "align": "center middle"},
        {"clip": "list", "at": [400, 200], "window": [0, 0, 200, 100], "kids": [{"rect": "#00f", "at": [-50, 0, 500, 500]}]},
        {"clip": "gray", "gray": 1, "kids": [{"rect": "#f00", "at": [600, 200, 200, 200]}]},
        {"clip": "tinted", "tint": "#0ff", "add": "#300", "kids": [{"rect": "#fff", "at": [800, 200, 200, 200]}]}])");
    engine::App::runFrame(1 / 30.0);
    const struct {
        const char* what;
        int x, y;
        Color color;
    } spots[] = {
        {"gradient, top", 50, 1, {0, 0, 0}},
        {"gradient, middle", 50, 50, {0.5f, 0.5f, 0.5f}},
        {"gradient to the right", 150, 50, {0, 1, 0}},
        {"its end", 199, 50, {0, 0, 1}},
        {"radial, middle", 250, 50, {1, 1, 1}},
        {"radial, edge", 203, 50, {0.04f, 0.04f, 0.04f}},
        {"outside of a round corner", 303, 3, {0, 0, 0}},
        {"line inside the edge", 310, 50, {1, 0, 0}},
        {"fill inside the line", 350, 50, {1, 1, 1}},
        {"inside the star", 50, 150, {0, 1, 0}},
        {"beside the star", 15, 115, {0, 0, 0}},
        {"the letter", 150, 146, {0, 1, 0}},
        {"beside the letter", 120, 150, {0, 0, 0}},
        {"in the window", 250, 120, {0, 0, 1}},
        {"below the window", 250, 170, {0, 0, 0}},
        {"left of the window", 198, 120, {0, 0, 0}},
        {"gray", 350, 150, {0.3f, 0.3f, 0.3f}},
        {"tinted", 450, 150, {0.2f, 1, 1}},
    };
    for (const auto& spot : spots) {
        const Color seen = pixel(spot.x, spot.y);
        EXPECT_NEAR(seen.r, spot.color.r, 0.03f) << spot.what;
        EXPECT_NEAR(seen.g, spot.color.g, 0.03f) << spot.what;
        EXPECT_NEAR(seen.b, spot.color.b, 0.03f) << spot.what;
    }
    EXPECT_LE(stage->painter().list().calls.size(), 5u); // all but the letter's mask join
}

// The screen keeps its picture and draws only what has changed: it must look as if all had been drawn.
TEST_F(StageHostTest, APictureDrawnInPartsEqualsAWholeOne) {
    const auto screen = clip(R"([
        {"rect": ["#246", "#fc8"], "at": [0, 0, 1080, 1920]},
        {"clip": "masked", "mask": "star", "kids": [{"rect": "#0f0", "at": [300, 300, 400, 400]}]},
        {"poly": "#fff", "name": "star", "pts": [500, 300, 560, 440, 700, 500, 560, 560, 500, 700, 440, 560, 300, 500, 440, 440]},
        {"clip": "glass", "kids": [{"oval": ["radial", "#fffa", "#fff0"], "at": [0, 0, 500, 500]}]},
        {"clip": "sign", "kids": [{"rect": "#a00", "at": [0, 0, 300, 90], "r": 20}, {"text": "word", "at": [0, 0, 300, 90], "say": "0"}]}])");
    const auto texture = engine::create<engine::Texture>(8, 8);
    const auto bitmap = std::make_shared<Bitmap>(texture, 100.0f, 100.0f);
    screen->addChild(bitmap);
    bitmap->setPosition(900, 1500);

    const auto full = [] {
        engine::Display::resize(541, 960);
        engine::Graphics::drawFrame();
        engine::Display::resize(540, 960);
        engine::Graphics::drawFrame();
        return engine::Display::picture();
    };
    for (int i = 0; i < 12; ++i) {
        screen->find<MovieClip>("glass")->setPosition(float(i) * 50, 700 + float(i % 3) * 200);
        screen->find<MovieClip>("sign")->setPosition(600, float(i) * 37);
        screen->find<MovieClip>("sign")->setVisible(i % 5 != 4);
        screen->find<TextField>("sign/word")->setText(std::to_string(i / 2));
        if (i % 4 == 0) screen->find<MovieClip>("masked")->setPosition(float(i) * 20, 0);
        engine::Image pixels(8, 8);
        std::ranges::fill(pixels.pixels, std::uint8_t(i / 3 * 60));
        texture->setPixels(pixels);
        engine::App::runFrame(1 / 30.0);
        const engine::Image parts = engine::Display::picture();
        EXPECT_EQ(parts.pixels, full().pixels) << "frame " << i;
    }
}

TEST_F(StageHostTest, MarginsOfStretchedClipsKeepTheirSize) {
    const auto panel = clip(R"({"at": [0, 0, 100, 100], "grid": [20, 20, 20, 20], "kids": [
        {"rect": "#f00", "at": [0, 0, 100, 100]}, {"rect": "#0f0", "at": [20, 20, 60, 60]}]})");
    panel->setWidth(800);
    panel->setHeight(400);
    engine::App::runFrame(1 / 30.0);
    EXPECT_EQ(pixel(8, 100), Color(1, 0, 0));
    EXPECT_EQ(pixel(12, 100), Color(0, 1, 0));
    EXPECT_EQ(pixel(388, 100), Color(0, 1, 0));
    EXPECT_EQ(pixel(392, 100), Color(1, 0, 0));
    EXPECT_EQ(pixel(200, 192), Color(1, 0, 0));
}

// Each of the many edges of such a mask cuts the two triangles of what it masks.
TEST_F(StageHostTest, LargeRoundMasksLetAllThrough) {
    clip(R"([{"clip": "", "mask": "disc", "kids": [{"rect": "#fff", "at": [0, 0, 1000, 1000]}]},
             {"oval": "#fff", "name": "disc", "at": [40, 40, 920, 920]},
             {"clip": "", "mask": "pane", "kids": [{"rect": "#fff", "at": [0, 1000, 1000, 800]}]},
             {"clip": "pane", "at": [0, 1000, 200, 200], "grid": [50, 50, 50, 50], "scale": [5, 4], "kids": [
                 {"rect": "#fff", "r": 50, "at": [0, 0, 200, 200]}]}])");
    engine::App::runFrame(1 / 30.0);
    for (int i = 0; i < 32; ++i) {
        const float turn = 0.19635f * static_cast<float>(i), x = std::cos(turn), y = std::sin(turn);
        const auto at = [&](float radius) { return pixel(250 + int(x * radius), 250 + int(y * radius)); };
        EXPECT_EQ(at(226), Color(1, 1, 1)) << i;
        EXPECT_EQ(at(234), Color(0, 0, 0)) << i;
    }
    const struct {
        int x, y;
        bool shown;
    } spots[] = {{4, 504, false},  {10, 510, true}, {495, 505, false}, {489, 510, true},
                 {250, 502, true}, {2, 700, true},  {489, 889, true}};
    for (const auto& spot : spots) EXPECT_EQ(pixel(spot.x, spot.y).r, spot.shown ? 1 : 0) << spot.x << ' ' << spot.y;
    EXPECT_EQ(stage->painter().list().calls.size(), 1u);
}

// What has been cut once is kept for as long as it fits.
TEST_F(StageHostTest, MasksMoveWithWhatTheyMaskAndAlone) {
    const auto both = clip(R"([{"clip": "shown", "mask": "pane", "kids": [{"rect": "#fff", "at": [0, 0, 400, 400]}]},
                              {"clip": "pane", "kids": [{"rect": "#fff", "at": [0, 0, 200, 200]}]}])");
    const auto shown = both->find<MovieClip>("shown"), pane = both->find<MovieClip>("pane");
    const auto expectWindow = [&](const char* when, int x, int y, Color color) {
        engine::App::runFrame(1 / 30.0);
        for (const int at : {2, 98}) EXPECT_EQ(pixel(x + at, y + at), color) << when << ' ' << at;
        for (const int at : {-2, 102}) EXPECT_EQ(pixel(x + at, y + 50), Color(0, 0, 0)) << when << ' ' << at;
    };
    both->setPosition(20, 20);
    expectWindow("at first", 10, 10, {1, 1, 1});
    both->setPosition(400, 600);
    expectWindow("both moved", 200, 300, {1, 1, 1});
    pane->setPosition(100, 60);
    expectWindow("the mask alone", 250, 330, {1, 1, 1});
    shown->setPosition(-40, -40);
    expectWindow("what it masks alone", 250, 330, {1, 1, 1});
    shown->setColorTransform(ColorTransform(Color(1, 0, 0)));
    expectWindow("another colour", 250, 330, {1, 0, 0});
}

TEST_F(StageHostTest, BitmapsShowTexturesUprightAndTilesRepeat) {
    engine::Image image(2, 2); // the lower row first: red, green; blue, white above
    image.pixels = {255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 255, 255, 255, 255};
    const auto texture = engine::create<engine::Texture>(std::move(image));
    texture->filter = engine::Texture::Filter::Point;
    const auto bitmap = std::make_shared<Bitmap>(texture, 200.0f, 200.0f);
    stage->addChild(bitmap);
    const auto tiles = clip(
        R"([{"clip": "content", "kids": [{"rect": "#f00", "at": [0, 0, 20, 20]}, {"rect": "#0f0", "at": [20, 0, 20, 20]}]},
                                {"clip": "bounds", "at": [200, 0, 100, 20]}])");
    tiles->child<Sprite>("content")->setTileBounds(tiles->child("bounds"));
    engine::App::runFrame(1 / 30.0);
    EXPECT_EQ(pixel(25, 25), Color(0, 0, 1));
    EXPECT_EQ(pixel(75, 75), Color(0, 1, 0));
    EXPECT_EQ(pixel(105, 5), Color(1, 0, 0));
    EXPECT_EQ(pixel(135, 5), Color(0, 1, 0));
    EXPECT_EQ(pixel(145, 5), Color(1, 0, 0));
    EXPECT_EQ(pixel(155, 5), Color(0, 0, 0)); // the last tile is cut
    texture->destroy();
    engine::App::runFrame(1 / 30.0);
    EXPECT_EQ(pixel(25, 25), Color(0, 0, 0));
    EXPECT_EQ(bitmap->width(), 200);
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
    stage->addChild(hole);
    stage->addChild(cover);
    engine::App::runFrame(1 / 30.0);
    EXPECT_GT(pixel(150, 150).r, 0.8f);
    EXPECT_EQ(pixel(50, 50), Color(0, 0, 0));
}

} // namespace
} // namespace movie
