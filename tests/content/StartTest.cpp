#include "tests/client/ManagersFixture.h"

#include "client/DeviceSettings.h"
#include "client/Shell.h"
#include "content/LoadProxy.h"
#include "core/Json.h"
#include "core/KVR.h"
#include "defs/CommonDefs.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"
#include "localserver/HttpServer.h"
#include "platform/engine/Preferences.h"
#include "player/UserManager.h"
#include "tests/LoopbackServer.h"

#include <atomic>
#include <fstream>
#include <sstream>

using namespace ZOL;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr const char* kSecret = "2F8A7A0E-6A3D-4B7F-9C21-5D0E8A4B6F37";

// The game's own data files, offered by the local server.
class StartTest : public WithManagers {
protected:
    StartTest() {
        const std::filesystem::path built = ZOL_SOURCE_DIR "/build/assets/content"; // the assets aside
        std::filesystem::copy(built, contentFolder);                                // files only
        for (const char* part : {"locale", "resets", "battle"})
            std::filesystem::copy(built / part, contentFolder / part, std::filesystem::copy_options::recursive);
        write("sounds/ZOL.fdp", "{}");
        write("data/map.bin", "a map");
        write("city/tree.bin", "a tree");
        KVR::envVars().clear();
        KVR::envVars().put("kSessionSecret", kSecret);
        engine::Preferences::removeAll();
        Shell::onFatalError = [this](const FatalError& error) { fatal.push_back(error.message); };
        startServer();
    }
    ~StartTest() override {
        ClientCore::BulkLoader::removeAllLoaders();
        Shell::onFatalError = nullptr;
        LoadProxy::runsIntro = nullptr;
        for (const char* file : {"common", "shooter", "inventory", "locales", "city"})
            LoadProxy::reader(file) = nullptr;
        CommonDefs::setInstance(nullptr);
    }

    void write(const std::string& path, const std::string& text) {
        std::filesystem::create_directories((contentFolder / path).parent_path());
        std::ofstream(contentFolder / path) << text;
    }

    void startServer() {
        server.reset();
        content = std::make_unique<localserver::ContentStore>(contentFolder);
        backend = std::make_unique<localserver::Gateway>(accounts, *content, kSecret);
        server = std::make_unique<localserver::HttpServer>(*backend, *content);
        const std::string address = "http://127.0.0.1:" + std::to_string(server->port()) + "/";
        KVR::envVars().put("kUrlBase", address);
        KVR::envVars().put("kUrlCDN", address + "content/");
    }

    void start() {
        makeManagers();
        globals->createSingleton<Gateway>();
        users = globals->createSingleton<UserManager>();
        proxy = globals->createSingleton<LoadProxy>();
        runFrame();
        users->login()->done([this] {
            proxy->init(true)->done([this] { proxy->loadGameData(); })->fail([this] { fatal.push_back("no table"); });
        });
    }
    void runFrame() override {
        WithManagers::runFrame();
        if (proxy) proxy->update();
    }

    const std::filesystem::path contentFolder = std::filesystem::path(folder) / "content";
    localserver::Accounts accounts{""};
    std::unique_ptr<localserver::ContentStore> content;
    std::unique_ptr<localserver::Gateway> backend;
    std::unique_ptr<localserver::HttpServer> server;
    UserManager* users = nullptr;
    LoadProxy* proxy = nullptr;
    std::vector<std::string> fatal;
};

} // namespace

TEST_F(StartTest, DataAndAssetsArrive) {
    std::vector<std::string> read;
    for (const char* file : {"shooter", "inventory", "locales"})
        LoadProxy::reader(file) = [&, file](const ObjectRef& data) { read.push_back(data ? file : "nothing"); };
    LoadProxy::reader("city") = [&](const ObjectRef&) { read.push_back("city"); };
    start();
    const auto loader = [] { return ClientCore::BulkLoader::getLoader("data"); };
    proxy->onDataDecoded.add([loader] { EXPECT_TRUE(loader()) << "the game says so far that it loads data"; });
    ASSERT_TRUE(waitFor([&] { return proxy->allAssetsLoaded() || !fatal.empty(); }));
    EXPECT_TRUE(loader() && loader()->isFinished()) << "the server is told so while assets load";
    EXPECT_THAT(fatal, ElementsAre());
    EXPECT_THAT(read, ElementsAre("inventory", "shooter", "locales", "city"));
    EXPECT_FALSE(DataDefs::data()->unitDefs->getCardTypes().empty());
    EXPECT_GT(CommonDefs::instance()->teamLevels.size(), 1u);
    EXPECT_TRUE(ClientCore::FileCache::hasCachedFile(proxy->makeUrl("kUrlCDN", "data/map.bin")));

    // Another start finds everything in the cache; a changed file has another name.
    write("data/map.bin", "another map");
    startServer();
    start();
    ASSERT_TRUE(waitFor([&] { return proxy->allAssetsLoaded() || !fatal.empty(); }));
    const auto map = ClientCore::FileCache::getCachedFile(proxy->makeUrl("kUrlCDN", "data/map.bin"));
    ASSERT_TRUE(map);
    EXPECT_EQ(std::string(map->begin(), map->end()), "another map");
}

TEST_F(StartTest, APackComesFirstAndTheRestLater) {
    write("ftueAssetPack.jsn", R"({"city/tree.bin": 1})");
    write("profiles.jsn", R"({"settings": {"default": {"common": {"useAssetPacks": 1}}}})");
    startServer();
    LoadProxy::runsIntro = [] { return true; };
    start();
    bool isReady = false;
    runFrame();
    proxy->onReady.add([&] {
        isReady = true;
        EXPECT_TRUE(proxy->isContentPackDownloaded("FTUE"));
        EXPECT_TRUE(ClientCore::FileCache::hasCachedFile(proxy->makeUrl("kUrlCDN", "city/tree.bin")));
    });
    ASSERT_TRUE(waitFor([&] { return proxy->allAssetsLoaded() || !fatal.empty(); }));
    EXPECT_TRUE(isReady);
    EXPECT_TRUE(ClientCore::FileCache::hasCachedFile(proxy->makeUrl("kUrlCDN", "data/map.bin")));
}

TEST_F(StartTest, AWeakDeviceGetsLighterSettings) {
    for (const auto& [category, width] : {std::pair("high", 2048), std::pair("low", 1024)}) {
        engine::Preferences::set(DeviceSettings::kPrefKey_ForceCategory, std::string(category));
        start();
        ASSERT_TRUE(waitFor([&] { return proxy->allAssetsLoaded() || !fatal.empty(); }));
        EXPECT_EQ(CommonDefs::instance()->renderTexMaxW, width);
    }
}

TEST_F(StartTest, FilesThatCameWithTheGameAreReadFromThere) {
    // The packaged table's name has a 0 for whatever number the server's has.
    const ObjectRef table = Json::decode(content->get(content->tableName(), false)->body).as<ObjectRef>();
    const std::string name = table->get("common.jsn").ToString();
    const std::string packaged = folder + "/data/Raw/local_assets/";
    std::filesystem::create_directories(packaged);
    std::filesystem::copy(contentFolder / "common.jsn", packaged + name);
    std::ofstream(packaged + "toc_0_and.jsn") << R"({"common.jsn": ")" + name + R"(", "city.jsn": "older.jsn"})";
    start();
    ASSERT_TRUE(waitFor([&] { return proxy->allAssetsLoaded() || !fatal.empty(); }));
    EXPECT_THAT(fatal, ElementsAre());
    EXPECT_EQ(proxy->makeUrl("kUrlCDN", "common.jsn", true), "file://" + packaged + name);
    EXPECT_THAT(proxy->makeUrl("kUrlCDN", "city.jsn"), testing::StartsWith("http://"));
    EXPECT_FALSE(std::filesystem::exists(ClientCore::FileCache::kCachedDataPath + name));
    ClientCore::FileCache::_localCacheList = ASObject::make();

    KVR::envVars().put("tocpath", "toc_7_12_and.jsn");
    std::ofstream(packaged + "toc_0_12_and.jsn") << R"({"city.jsn": "newer.jsn"})";
    proxy->init(true);
    EXPECT_EQ(proxy->getLocalTocUrl("kLocalToc_kUrlCDN", "city.jsn"), "newer.jsn");
    KVR::envVars().put("tocpath", "../outside.jsn");
    std::ofstream(folder + "/data/Raw/outside.jsn") << R"({"city.jsn": "outside.jsn"})";
    proxy->init(true);
    EXPECT_EQ(proxy->getLocalTocUrl("kLocalToc_kUrlCDN", "city.jsn"), "newer.jsn");
    ClientCore::FileCache::_localCacheList = ASObject::make();
}

TEST_F(StartTest, DamagedDataStopTheStart) {
    // The units have been read when the items are found broken.
    std::ostringstream units;
    units << std::ifstream(contentFolder / "zo_units.jsn").rdbuf();
    std::string text = units.str();
    const std::string_view type = R"("type": "scrap")";
    write("zo_units.jsn", text.replace(text.find(type), type.size(), R"("type": 5)"));
    startServer();
    start();
    std::string thrown;
    const auto frame = [&] {
        try {
            runFrame();
        } catch (const Error& error) {
            thrown = error.what();
        }
    };
    ASSERT_TRUE(waitUntil([&] { return !thrown.empty(); }, frame));
    EXPECT_THAT(thrown, testing::StartsWith("zo_units.items.scrap.type: "));
    EXPECT_FALSE(DataDefs::data()->unitDefs) << "half a data set is in use";
    proxy->update(); // once only
}

TEST_F(StartTest, AMissingFileEndsInThePopup) {
    std::filesystem::remove(contentFolder / "quests.jsn");
    startServer();
    start();
    ASSERT_TRUE(waitFor([&] { return !fatal.empty(); }));
    EXPECT_THAT(fatal[0], HasSubstr("Game Data failed"));

    // The next start doesn't wait for what has failed.
    fatal.clear();
    write("quests.jsn", "{}");
    startServer();
    start();
    ASSERT_TRUE(waitFor([&] { return proxy->allAssetsLoaded() || !fatal.empty(); }));
    EXPECT_THAT(fatal, ElementsAre());
}

TEST_F(StartTest, TheManagersStayUntilTheDecodingThreadHasEnded) {
    std::atomic<bool> isDecoding = false, hasManagers = false;
    LoadProxy::reader("common") = [&](const ObjectRef&) {
        isDecoding = true;
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        hasManagers = LoadProxy::instance() != nullptr;
    };
    start();
    ASSERT_TRUE(waitFor([&] { return isDecoding.load(); }));
    proxy = nullptr;
    makeManagers();
    EXPECT_TRUE(hasManagers);
}

TEST_F(StartTest, DamagedFilesOfTheCacheAreFetchedAnew) {
    const auto startAndWait = [this] {
        fatal.clear();
        start();
        EXPECT_TRUE(waitFor([&] { return proxy->allAssetsLoaded() || !fatal.empty(); }));
    };
    const auto damage = [](const std::string& name, const char* text) {
        const std::string path = ClientCore::FileCache::kCachedDataPath + name;
        ASSERT_TRUE(std::filesystem::exists(path)) << name;
        std::ofstream(path) << text;
    };
    startAndWait();
    damage(proxy->getLocalTocUrl("kUrlCDN", "locale/en.jsn"), "{ no JSON");
    damage(proxy->getLocalTocUrl("kUrlCDN", "common.jsn"), "{}");
    startAndWait();
    EXPECT_THAT(fatal, ElementsAre());

    damage(content->tableName(), R"({"common.jsn": "0000.jsn"})");
    startAndWait();
    EXPECT_THAT(fatal, ElementsAre());
}

// Another web server may answer in the content server's place: a network that wants the player to sign in, for
// instance.
TEST_F(StartTest, PagesOfStrangersAreNotTakenForContent) {
    const Value own = KVR::envVars().get("kUrlCDN");
    const std::string table = content->get(content->tableName(), false)->body;
    const auto startAndWait = [this](const Value& address) {
        KVR::envVars().put("kUrlCDN", address);
        fatal.clear();
        start();
        EXPECT_TRUE(waitFor([&] { return proxy->allAssetsLoaded() || !fatal.empty(); }));
    };
    for (const char* page : {"<html>", R"({"message":"Forbidden"})", "{}", ""}) {
        for (const bool comesLater : {false, true}) { // than the table
            std::filesystem::remove_all(ClientCore::FileCache::kCachedDataPath);
            LoopbackServer stranger;
            stranger.server.Get("/(.*)", [&](const httplib::Request& request, httplib::Response& response) {
                const bool isTable = request.matches[1] == content->tableName() + ".gzip";
                response.set_content(comesLater && isTable ? table : page, "text/html");
            });
            startAndWait(stranger.url("/"));
            EXPECT_THAT(fatal, ElementsAre(HasSubstr(comesLater ? "Game Data failed" : "no table"))) << page;
            startAndWait(own);
            EXPECT_THAT(fatal, ElementsAre()) << page;
        }
    }
}

TEST_F(StartTest, UrlsFollowTheTables) {
    proxy = globals->createSingleton<LoadProxy>();
    KVR::envVars().put("kUrlCDN", "http://Host/C/");
    EXPECT_THAT(proxy->makeUrl("kUrlCDN", "Tests/A.jsn", true), testing::StartsWith("http://host/c/tests/a.jsn?nc="));
    proxy->registerToc("kUrlCDN",
                       Json::decode(R"({"common.jsn":"ab12.jsn","common.jsn.gzip":"cd34.jsn.gzip","x":"noextension"})")
                           .as<ObjectRef>());
    EXPECT_EQ(proxy->makeUrl("kUrlCDN", "Common.JSN"), "http://host/c/ab12.jsn");
    proxy->enableGZip(true);
    EXPECT_EQ(proxy->makeUrl("kUrlCDN", "Common.JSN"), "http://host/c/cd34.jsn.gzip");
    EXPECT_EQ(proxy->getVerifyHash("kUrlCDN", "common.jsn"), "ab12");
    EXPECT_EQ(proxy->getVerifyHash("kUrlCDN", "x"), "noextension");
    EXPECT_THROW(proxy->makeUrl("kUrlNowhere", "x"), KeyNotFoundError);
}

TEST(BulkLoader, GuessesTypesByTheirExtension) {
    const std::pair<const char*, const char*> cases[] = {
        {"a/b/Level.PNG?v=3", "image"}, {"data/units.jsn.gzip", "text"}, {"sounds/x.mp3", "sound"},
        {"movie.swf", "movieclip"},     {"file.binary", "binary"},       {"name", "text"}};
    for (const auto& [url, type] : cases) EXPECT_EQ(ClientCore::BulkLoader::guessType(url), type) << url;
}
