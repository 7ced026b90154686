// Resources by name: who holds them, and when they go.
#include "client/FileCache.h"
#include "content/LoadProxy.h"
#include "content/QUENTextureManager.h"
#include "content/ResourceManager.h"
#include "core/Json.h"
#include "core/KVR.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Image.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/resources/TextAsset.h"
#include "tests/LogLines.h"
#include "tests/client/ManagersFixture.h"

#include <fstream>

using namespace ZOL;
using testing::Contains;
using testing::HasSubstr;

namespace {

class ResourceTest : public WithManagers {
protected:
    ResourceTest() {
        for (const char* name : {"note.txt", "other.txt"}) {
            std::filesystem::create_directories(folder + "/data/resources");
            std::ofstream(folder + "/data/resources/" + name) << "words";
        }
        globals->createSingleton<LoadProxy>();
        manager = globals->createSingleton<ResourceManager>();
        globals->createSingleton<QUENTextureManager>();
        runFrame();
    }

    ResourceManager* manager;
};

} // namespace

TEST_F(ResourceTest, StayUntilTheirLastUserIsGoneAndAPassFollows) {
    const ResourcePtr note = manager->loadResource("note.txt");
    ASSERT_TRUE(note);
    EXPECT_EQ(manager->loadResource("note.txt"), note);
    EXPECT_EQ(note->refCount, 2);
    EXPECT_TRUE(manager->unloadResource(note));
    EXPECT_TRUE(manager->unloadResource(note));
    EXPECT_EQ(note->refCount, 0);
    EXPECT_TRUE(note->peek()); // idle: the next user gets it at once
    manager->unloadResource(note);
    EXPECT_EQ(note->refCount, 0);
    manager->releaseUnusedAssets();
    EXPECT_FALSE(note->peek());
    EXPECT_FALSE(manager->getResource("note.txt"));

    const ResourcePtr again = manager->loadResource("note.txt");
    EXPECT_TRUE(manager->unloadResource("note.txt", true));
    EXPECT_FALSE(manager->getResource("note.txt"));
    EXPECT_FALSE(manager->unloadResource("note.txt"));
}

TEST_F(ResourceTest, ThoseLetGoOfComeAgain) {
    const struct {
        const char* how;
        ResourceLoadFlags flags;
        std::function<void(const ResourcePtr& note)> letGo;
        int users = 1; // with the one who asks again
    } cases[] = {
        {"and nobody has cleaned up yet", ResourceLoadFlags::Default,
         [&](auto& note) { manager->unloadResource(note); }},
        {"and cleaned up", ResourceLoadFlags::Default,
         [&](auto& note) {
             manager->unloadResource(note);
             manager->releaseUnusedAssets();
         }},
        {"at once", ResourceLoadFlags::Default, [&](auto& note) { manager->unloadResource(note, true); }},
        {"while it is read", ResourceLoadFlags::AsyncLoad,
         [&](auto& note) {
             manager->unloadResource(note);
             manager->releaseUnusedAssets();
         }},
        {"only by others, while it is read", ResourceLoadFlags::AsyncLoad,
         [&](auto&) { manager->releaseUnusedAssets(); }, 2},
    };
    for (const auto& [how, flags, letGo, users] : cases) {
        SCOPED_TRACE(how);
        letGo(manager->loadResource("note.txt", flags));
        const ResourcePtr again = manager->loadResource("note.txt");
        ASSERT_TRUE(again && waitFor([&] { return again->checkIfLoaded(); }));
        EXPECT_TRUE(again->peek());
        EXPECT_EQ(again->refCount, users);
        for (int i = 0; i < users; i++) EXPECT_TRUE(manager->unloadResource("note.txt", true));
        EXPECT_FALSE(manager->getResource("note.txt"));
    }
}

TEST_F(ResourceTest, MissingOnesAreToldUnlessAllowed) {
    LogLines log;
    EXPECT_FALSE(manager->loadResource("nothing", ResourceLoadFlags::AllowMissing));
    EXPECT_TRUE(log.errors.empty());
    EXPECT_FALSE(manager->loadResource("nothing"));
    EXPECT_THAT(log.takeErrors(), Contains("Couldn't load resource: nothing"));
    EXPECT_FALSE(manager->loadResource(""));

    // Later its asset stays missing, and nobody can join in.
    const ResourcePtr late = manager->loadResource("nothing", ResourceLoadFlags::AsyncLoad);
    ASSERT_TRUE(waitFor([&] { return late->checkIfLoaded(); }));
    EXPECT_FALSE(late->peek());
    manager->loadResource("nothing");
    EXPECT_THAT(log.errors, Contains("Can't retain a destroyed resource: nothing"));
    EXPECT_EQ(late->refCount, 1);
}

TEST_F(ResourceTest, MayReleaseOthersWhileTheyGo) {
    const ResourcePtr note = manager->loadResource("note.txt"), other = manager->loadResource("other.txt");
    note->unloadCallback = [&](Resource&) { manager->unloadResource(other); };
    manager->unloadResource(note);
    manager->releaseUnusedAssets();
    EXPECT_FALSE(manager->getResource("note.txt"));
    EXPECT_FALSE(manager->getResource("other.txt"));
}

// The graphics card keeps a managed texture as long as anybody uses it.
TEST_F(ResourceTest, CopiesShareTheirTexturesAndGiveThemBack) {
    engine::Display::open({"", 64, 64, 1, false});
    KVR::envVars().put("kUrlCDN", "http://content/");
    QUENTextureManager& textures = *QUENTextureManager::instance();
    textures.initializeTextureDefs(*Json::decode(R"({"red": {"path": "textures/red.webp"}})").object(), nullptr);
    manager->handleTextureDefLoad();
    ClientCore::FileCache::initCacheDir();
    ClientCore::FileCache::addCachedFile(
        LoadProxy::instance()->makeUrl("kUrlCDN", "textures/red.webp"),
        engine::Files::read(ZOL_SOURCE_DIR "/build/assets/content/textures/weapon_red.webp"));

    const auto material = engine::create<engine::Material>(engine::Shader::find("Standard"));
    material->tags["tx"] = "_MainTex,red";
    engine::SceneObject* model = engine::SceneObject::create("model");
    model->add<engine::MeshRenderer>()->setMaterial(material);
    engine::SceneObject* const copies[] = {manager->instantiateGameObject(model),
                                           manager->instantiateGameObject(model)};
    const engine::TexturePtr shared = textures.defs().at("red").sharedTexture;
    ASSERT_TRUE(shared);
    EXPECT_NE(shared->handle(), 0u);
    manager->destroyGameObject(*copies[0]);
    EXPECT_NE(shared->handle(), 0u);
    manager->destroyGameObject(*copies[1]);
    EXPECT_EQ(shared->handle(), 0u);
    EXPECT_FALSE(textures.defs().at("red").sharedTexture);
    manager->instantiateGameObject(model);
    EXPECT_NE(material->texture("_MainTex")->handle(), 0u) << "loaded again";
}
