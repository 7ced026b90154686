// The packaged models drawn off-screen, with a stage for screens, and what the player sees there.
#pragma once

#include "platform/engine/App.h"
#include "platform/engine/Files.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/Display.h"
#include "platform/movie/StageHost.h"
#include "render/Components.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace ZOL {

class Pictures : public testing::Test {
protected:
    Pictures() {
        engine::Scene::clear();
        engine::Display::open({"", 540, 960, 4, false});
        startForTools(ZOL_DATA);
        engine::SceneObject* screen = engine::SceneObject::create("UICam");
        screen->add<engine::Camera>()->clear = engine::Camera::Clear::Depth;
        stage = screen->add<movie::StageHost>()->stage();
    }
    ~Pictures() override {
        stage->removeAllChildren();
        engine::Scene::clear();
    }

    static void run(int frames) {
        for (int i = 0; i < frames; i++) engine::App::runFrame(1 / 30.0);
    }
    // In pixels from the upper left corner.
    static engine::Color colorAt(int x, int y) {
        const engine::Image picture = engine::Display::picture();
        const std::uint8_t* p = picture.at(x, picture.height - 1 - y);
        return engine::Color32(p[0], p[1], p[2]);
    }
    static float brightness(int x, int y) { // 0 to 1
        const engine::Color color = colorAt(x, y);
        return (color.r + color.g + color.b) / 3;
    }
    // Into the folder that the environment names, to be looked at.
    static void show(const std::string& name) {
        if (const char* folder = std::getenv("ZOL_PICTURES"))
            engine::Files::write(std::string(folder) + "/" + name, engine::Display::png());
    }

    std::shared_ptr<movie::Stage> stage;
};

} // namespace ZOL
