// A small scene that is drawn off-screen, and what its picture shows.
#pragma once

#include "platform/engine/App.h"
#include "platform/engine/Life.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Graphics.h"
#include "platform/engine/drawing/Light.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/drawing/SceneLighting.h"

#include <epoxy/gl.h>
#include <gmock/gmock.h>

#include <fstream>

namespace engine {

// Blending rounds.
MATCHER_P3(looksLike, r, g, b, "") {
    const auto isNear = [](int x, int y) { return std::abs(x - y) <= 2; };
    return isNear(arg.r, r) && isNear(arg.g, g) && isNear(arg.b, b);
}

class Stage : public testing::Test {
protected:
    static constexpr int kSide = 100;

    // Looks along +z at the origin, 10 units high and wide there, and sees all of -10 to 10 behind it too.
    Camera* camera = nullptr;

    void SetUp() override {
        Display::open({.width = kSide, .height = kSide, .samples = 1, .visible = false});
        clear();
        App::runFrame(0); // no time passes in a program's first frame
        sceneLighting() = {};
        camera = SceneObject::create("Camera")->add<Camera>();
        camera->orthographic = true;
        camera->size = 5;
        camera->near = 0;
        camera->far = 40;
        camera->object()->setLocalPosition({0, 0, -20});
    }
    void TearDown() override {
        clear();
        EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));
    }

    static void clear() {
        for (SceneObject* root : std::vector(Scene::roots())) root->destroyNow();
        Life::flush();
    }

    // A cube of side 2 unless `scale` says otherwise.
    static MeshRenderer* put(const Vector3& place, const Color& color, std::string_view shader = "Flat",
                             const Vector3& scale = {2, 2, 2}) {
        SceneObject* object = SceneObject::create("Thing");
        object->setLocalPosition(place);
        object->setLocalScale(scale);
        object->add<MeshHolder>()->mesh = Mesh::cube();
        auto* renderer = object->add<MeshRenderer>();
        renderer->setMaterial(create<Material>(Shader::find(shader)));
        renderer->material()->setMainColor(color);
        return renderer;
    }

    static Light* putSun(const Vector3& direction) {
        auto* sun = SceneObject::create("Sun")->add<Light>();
        sun->object()->setLocalRotation(Quaternion::look(direction));
        return sun;
    }

    // Draws a frame.
    void draw() {
        Graphics::drawFrame();
        picture_ = Display::picture();
    }

    // What the last frame shows where a point of the world is.
    Color32 at(const Vector3& point) const {
        const Vector3 p = camera->worldToScreen(point);
        return colorOf(picture_, int(p.x), int(p.y));
    }
    static Color32 colorOf(const Image& image, int x, int y) {
        const std::uint8_t* p = image.at(x, y);
        return {p[0], p[1], p[2], p[3]};
    }
    static int brightness(const Color32& c) { return c.r + c.g + c.b; }

    // For looking at while writing a test.
    void save(const std::string& path) const {
        const QuenCore::Bytes png = writePng(picture_, false);
        std::ofstream(path, std::ios::binary)
            .write(reinterpret_cast<const char*>(png.data()), std::streamsize(png.size()));
    }

private:
    Image picture_;
};

inline void PrintTo(const Color32& c, std::ostream* out) {
    *out << int(c.r) << " " << int(c.g) << " " << int(c.b) << " " << int(c.a);
}
inline void PrintTo(const Vector3& v, std::ostream* out) { *out << v.x << " " << v.y << " " << v.z; }

} // namespace engine
