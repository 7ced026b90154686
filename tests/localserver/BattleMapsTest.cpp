// The maps that the editor of battles keeps on the server.
#include "battle/sim/BattleDef.h"
#include "tests/localserver/ServerFixture.h"

#include <gmock/gmock.h>

using namespace QuenCore;
using testing::Contains;
using testing::Not;

namespace {

class BattleMapsTest : public GameServerTest {
protected:
    BattleMapsTest() {
        content->publish("battlepresets/yard1.jsn", map); // as the build makes them
        gateway = std::make_unique<localserver::Gateway>(accounts, *content, kSecret);
        gateway->openToDevelopers();
        signIn();
    }

    ObjectRef list(int preloadCount = 0, const char* forced = "") {
        return call("editorGetBattlePresets",
                    ASObject::make({{"preloadCount", preloadCount}, {"forceLoadID", forced}}));
    }
    std::vector<std::string> names() {
        std::vector<std::string> found;
        const ObjectRef reply = list();
        for (const Value& name : *reply->get("presetList").array()) found.push_back(name.ToString());
        return found;
    }
    ObjectRef save(const char* name, const std::string& data) {
        return call("debugSaveBattlePreset", ASObject::make({{"presetName", name}, {"presetData", data}}));
    }

    const std::string map = ZOLBattle::BattleDef().encodeJSON();
};

} // namespace

TEST_F(BattleMapsTest, AreKeptListedAndDeleted) {
    EXPECT_THAT(names(), Contains("yard1"));
    EXPECT_EQ(save("My yard", map)->get("ret").ToString(), "ok");
    EXPECT_THAT(names(), Contains("My yard"));
    EXPECT_EQ(list(0, "My yard")->get("presets").object()->get("My yard").ToString(), map);
    for (const char* name : {"My yard", "yard1"}) call("debugDelBattlePreset", ASObject::make({{"presetName", name}}));
    EXPECT_THAT(names(), Not(testing::AnyOf(Contains("My yard"), Contains("yard1"))));
}

// Clients load what isn't sent from the content.
TEST_F(BattleMapsTest, AreSentAsLongAsTheContentHasAnother) {
    const auto isSent = [this](const char* name) { return list()->get("presets").object()->hasOwnProperty(name); };
    save("My yard", map);
    EXPECT_TRUE(isSent("My yard"));
    EXPECT_FALSE(isSent("yard1"));
    call("editorPushBattleMapsToAssets", ASObject::make({{"pollResult", true}}));
    EXPECT_FALSE(isSent("My yard"));
}

TEST_F(BattleMapsTest, MustBeMaps) {
    save("broken", R"({"waves": 5})");
    EXPECT_THAT(names(), Not(Contains("broken")));
}

TEST_F(BattleMapsTest, BecomeContentWhenTheyArePublished) {
    const std::string before = content->tableName();
    save("bridge9", map);
    EXPECT_FALSE(content->has("battlepresets/bridge9.jsn"));
    const ObjectRef reply = call("editorPushBattleMapsToAssets", ASObject::make({{"pollResult", true}}));
    EXPECT_EQ(reply->get("toc").ToString(), content->tableName());
    EXPECT_NE(before, content->tableName());
    EXPECT_TRUE(content->get(before, false)) << "who is playing still has the former table";
    EXPECT_EQ(content->read("battlepresets/bridge9.jsn"), map);
    save("My yard", map);
    call("editorPushBattleMapsToAssets", ASObject::make({{"pollResult", true}}));
    EXPECT_THAT(names(), Contains("My yard"));
    EXPECT_THAT(names(), Not(Contains("my yard")));

    localserver::ContentStore next(ZOL_SOURCE_DIR "/assets/data"); // after a new start
    localserver::Gateway(accounts, next, kSecret);
    EXPECT_EQ(next.read("battlepresets/bridge9.jsn"), map);
}

TEST_F(BattleMapsTest, OfTheGameCanBeHadBack) {
    const std::filesystem::path own = folder / "battlepresets";
    std::filesystem::create_directories(own);
    std::ofstream(own / "yard1.jsn") << "the game's own";
    localserver::ContentStore game(folder);
    localserver::BattleMaps maps(accounts.database(), game);
    maps.save("Yard1", map);
    maps.publish();
    EXPECT_EQ(game.read("battlepresets/yard1.jsn"), map);
    maps.remove("Yard1");
    maps.publish();
    EXPECT_EQ(game.read("battlepresets/yard1.jsn"), "the game's own");
    EXPECT_THAT(maps.names(), Contains("yard1"));
}
