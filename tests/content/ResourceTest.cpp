// Resources by name: who holds them, and when they go.
#include "client/FileCache.h"
#include "content/LoadProxy.h"
#include "content/QUENTextureManager.h"
#include "content/ResourceManager.h"
#include "platform/engine/drawing/Image.h"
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
