#include "content/TextureLogger.h"

#include "content/QUENTextureManager.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/Texture.h"
#include "tests/TempFolder.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

using namespace ZOL;

TEST(TextureLogger, TellsWhoUsesWhatAndWhatItTakes) {
    TextureDef wolf{.texture = "wolf"}, lamp{.texture = "lamp"};
    EXPECT_EQ(TextureLogger::estimateSize(wolf), 0);
    wolf.sharedTexture = engine::create<engine::Texture>(engine::Texture::Native{.width = 1024, .height = 1024});
    EXPECT_EQ(TextureLogger::estimateSize(wolf), 4096);
    wolf.mipmap = true;
    EXPECT_EQ(TextureLogger::estimateSize(wolf), 5324);
    lamp.sharedTexture = engine::create<engine::Texture>(
        engine::Texture::Native{.width = 64, .height = 64, .format = engine::TextureFormat::EtcRgb4});
    EXPECT_EQ(TextureLogger::estimateSize(lamp), 0);

    TextureLogger::addTexture(wolf);
    TextureLogger::releaseTexture(lamp);
    TextureLogger::removeTexture(lamp);
    EXPECT_TRUE(TextureLogger::entries()["lamp"].dead);
    TextureLogger::addTexture(lamp);
    const auto& entry = TextureLogger::entries()["lamp"];
    EXPECT_FALSE(entry.dead);
    EXPECT_EQ(entry.createTime, -1);
    EXPECT_EQ(entry.usedCnt, 1);
    EXPECT_EQ(entry.removedCnt, 1);
    EXPECT_EQ(TextureLogger::entries()["wolf"].size, 5324);

    const TempFolder folder;
    engine::Files::setFolders(folder / "data", folder / "own");
    TextureLogger::dumpTextureSettings(true);
    EXPECT_TRUE(TextureLogger::entries().empty());
    std::stringstream text;
    for (const auto& file : std::filesystem::directory_iterator(folder / "own/logs"))
        text << std::ifstream(file.path()).rdbuf();
    EXPECT_TRUE(text.str().starts_with("id,usedCnt,removedCnt,createTime,lastTime,lastRemoveTime\nwolf,1,0,"));
}
