// A player's city as it is seen, in a small window. With the variable ZOL_PICTURES set to a folder one can look at it.
#pragma once

#include "city/scene/City.h"
#include "city/scene/CitySceneStart.h"
#include "content/QUENTextureManager.h"
#include "platform/engine/App.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Display.h"
#include "platform/movie/StageHost.h"
#include "render/Components.h"
#include "render/GameAudioManager.h"
#include "render/camera/CameraManager.h"
#include "render/camera/GameCamera.h"
#include "tests/city/CityFixture.h"
#include "ui/InputHandler.h"
#include "ui/ScreenManager.h"

// Before the data are read, which then stay: the records refer to them.
struct WithScene {
    WithScene() {
        static const bool isConnected =
            (registerRenderComponents(), CityScene::registerComponents(), CityScene::connect(), true);
        (void)isConnected;
    }
};

class SceneTest : WithScene, public CityTest {
protected:
    SceneTest() {
        engine::Display::open({"", 270, 480, 1, false});
        engine::Files::setFolders(ZOL_DATA, folder + "/own");
        KVR::envVars().put("kUrlCDN", "http://content/");
        ClientCore::FileCache::initCacheDir();
        globals->createSingleton<LoadProxy>();
        globals->createSingleton<ResourceManager>();
        globals->createSingleton<QUENTextureManager>();
        globals->createSingleton<GameAudioManager>(); // without sounds
        engine::SceneObject::create("UICam")->add<movie::StageHost>();
        globals->createSingleton<ScreenManager>();
        globals->createSingleton<CameraManager>();
        createRenderManagers(*globals);
        globals->createSingleton<InputHandler>();
        engine::SceneObject* camera = engine::SceneObject::create("Main Camera");
        camera->add<engine::Camera>();
        globals->addSingleton(camera->add<GameCamera>());
        runFrame(); // they start
        AnimationManager::instance()->init(*gamedata::json("anims.jsn"));
        setGround(engine::Files::read(ZOL_CONTENT "/city/grids/stage0.bin"));
        log.takeErrors(); // of data that the city doesn't need
    }

    static void setGround(const Bytes& grid) {
        ClientCore::FileCache::addCachedFile(LoadProxy::instance()->makeUrl("kUrlCDN", "city/grids/stage0.bin"), grid);
    }
    void openScene() {
        scene = std::make_unique<City>();
        scene->initCamera();
        scene->initCity(city);
        scene->packVillagerTextures();
        while (scene->loadNextItem()) continue;
    }
    void frame(double seconds) {
        engine::App::runFrame(seconds);
        scene->update();
    }
    void pass(double seconds) {
        constexpr double kFrame = 0.1;
        for (double time = 0; time < seconds; time += kFrame) frame(kFrame);
    }
    // False when it doesn't happen within so many seconds.
    template<class Condition>
    bool passUntil(double seconds, const Condition& condition) {
        for (double time = 0; time < seconds && !condition(); time++) pass(1);
        return condition();
    }
    static void show(const char* name) {
        if (const char* pictures = std::getenv("ZOL_PICTURES"))
            engine::Files::write(std::string(pictures) + "/" + name, engine::Display::png());
    }

    std::unique_ptr<City> scene;
};
