// A new player's city as it is seen: everything of its layout stands, its people go about, and nothing of it is left
// when it closes. With the variable ZOL_PICTURES set to a folder one can look at it.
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

namespace {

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
        ClientCore::FileCache::addCachedFile(LoadProxy::instance()->makeUrl("kUrlCDN", "city/grids/stage0.bin"),
                                             engine::Files::read(ZOL_CONTENT "/city/grids/stage0.bin"));
    }

    static void pass(City& scene, double seconds) {
        constexpr double kFrame = 0.1;
        for (double time = 0; time < seconds; time += kFrame) {
            engine::App::runFrame(kFrame);
            scene.update();
        }
    }
    static void show(const char* name) {
        if (const char* folder = std::getenv("ZOL_PICTURES"))
            engine::Files::write(std::string(folder) + "/" + name, engine::Display::png());
    }
};

} // namespace

TEST_F(SceneTest, PeopleWalkBetweenTheirBuildings) {
    log.takeErrors(); // of data that the city doesn't need
    const std::size_t before = engine::Scene::roots().size();
    auto scene = std::make_unique<City>();
    scene->initCamera();
    scene->initCity(city);
    scene->packVillagerTextures();
    while (scene->loadNextItem()) continue;
    for (const auto& [id, record] : city->cityDef.units)
        EXPECT_TRUE(scene->getUnitOfType<CityUnit>(record->unitGUID)) << record->unitType->type;
    ASSERT_EQ(scene->villagers.size(), city->villagers.size());

    pass(*scene, 1);
    show("city.png");
    std::vector<engine::Vector3> places;
    for (const auto& villager : scene->villagers) places.push_back(villager->localPosition);
    pass(*scene, 10);
    int walked = 0;
    for (std::size_t i = 0; i < places.size(); i++) {
        const engine::Vector3& place = scene->villagers[i]->localPosition;
        walked += (place - places[i]).length() > 1;
        const std::uint8_t tile = scene->grid.getWorldPosNodeFlags(place, CityGridFlags::All);
        const bool isWall = (tile & CityGridFlags::Building) && !(tile & CityGridFlags::Path);
        EXPECT_FALSE(isWall) << "at " << place.x << ", " << place.z;
    }
    EXPECT_GT(walked, 2);
    show("city_later.png");

    scene = nullptr;
    engine::App::runFrame(1 / 30.0);
    EXPECT_EQ(engine::Scene::roots().size(), before);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}
