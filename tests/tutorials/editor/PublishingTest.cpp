// From the editor to the server, whose content it becomes.
#include "localserver/HttpServer.h"
#include "tests/TempFolder.h"
#include "tests/WaitUntil.h"
#include "tutorials/editor/AdminUtils.h"

#include <gtest/gtest.h>

using ZOL::AdminUtils;

namespace {

class Publishing : public testing::Test {
protected:
    static constexpr const char* kCode = "0f8b2c1e-6a3d-4b7f-9c21-5d0e8a4b6f37";

    static std::string make(const std::string& folder) { return std::filesystem::create_directories(folder), folder; }
    AdminUtils admin(const std::string& code = kCode) const {
        return {"http://127.0.0.1:" + std::to_string(server.port()) + "/gateway/", "story_maker", code};
    }
    // What went wrong; empty: nothing.
    static std::string errorOf(const AdminUtils::Request& request) {
        return waitUntil([&] { return request->isDone(); }) ? request->error() : "no answer";
    }
    std::string upload(const AdminUtils& admin, const std::string& path, const std::string& text = "{}") const {
        return errorOf(admin.uploadAssetToS3(path, QuenCore::bytesOf(text), "text/javascript; charset=utf-8", true));
    }

    TempFolder folder;
    localserver::Accounts accounts{""};
    localserver::ContentStore content{make(folder / "content")};
    localserver::Gateway gateway{accounts, content, "secret"};
    localserver::ContentBuild build{content, folder / "state", "story_maker", kCode};
    localserver::HttpServer server{gateway, content, 0, {}, &build};
};

} // namespace

TEST_F(Publishing, MakesAStoryPartOfTheContent) {
    const std::string story = R"({"hello":{"states":[{"msg":")" + std::string(40'000, 'x') + R"("}]}})";
    const std::string before = content.tableName();
    EXPECT_EQ(upload(admin(), "narrative/hello.jsn", story), "");
    EXPECT_EQ(content.tableName(), before); // not before the build
    EXPECT_EQ(errorOf(admin().buildStagingAssets()), "");
    EXPECT_EQ(content.read("narrative/hello.jsn"), story);
    EXPECT_NE(content.tableName(), before);

    localserver::ContentStore later(folder / "content");
    const localserver::ContentBuild again(later, folder / "state", "story_maker", kCode);
    EXPECT_EQ(later.read("narrative/hello.jsn"), story);
}

TEST_F(Publishing, RefusesOthersAndOtherPlaces) {
    EXPECT_NE(upload(admin("wrong"), "narrative/hello.jsn"), "");
    for (const char* path :
         {"narrative/../../x.jsn", "data/city.jsn", "narrative/.jsn", "narrative/x.txt", "narrative/a/b.jsn"})
        EXPECT_NE(upload(admin(), path), "") << path;
    EXPECT_NE(upload(admin(), "narrative/hello.jsn", "{"), "");
    EXPECT_EQ(errorOf(admin().buildStagingAssets()), "");
    EXPECT_TRUE(content.pathsIn("narrative/").empty());
}
