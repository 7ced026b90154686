#include "platform/engine/Files.h"
#include "core/Errors.h"
#include "platform/engine/Device.h"
#include "platform/engine/Preferences.h"
#include "tests/TempFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>

using namespace engine;
using QuenCore::bytesOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

namespace {

TEST(Files, AreReplacedAsAWhole) {
    const TempFolder folder;
    const std::string file = folder / "a/b/note.txt";
    Files::write(file, bytesOf("first"));
    {
        FileWriter writer(file);
        writer.write(bytesOf("half"));
        EXPECT_EQ(Files::readText(file), "first");
    }
    EXPECT_EQ(Files::readText(file), "first");
    EXPECT_THAT(Files::list(folder / "a/b"), ElementsAre("note.txt")) << "nothing unfinished is left";
    Files::write(file, bytesOf("second"));
    EXPECT_EQ(Files::readText(file), "second");

    Files::remove(file);
    Files::remove(file);
    EXPECT_FALSE(Files::exists(file));
    EXPECT_THAT(Files::list(folder / "nowhere"), ElementsAre());
    EXPECT_THAT([&] { Files::read(file); }, ThrowsMessage<QuenCore::IOError>(HasSubstr("can't open file")));
    EXPECT_THROW(Files::write(folder / "a/b/", bytesOf("x")), QuenCore::IOError);
}

// The next start clears up, but takes nothing away from those who still write.
TEST(Files, OfAStoppedProgramAreRemoved) {
    const TempFolder folder;
    FileWriter writer(folder / "map");
    for (const char* name : {"hound.0.part", "hound"}) {
        Files::write(folder / name, bytesOf("x"));
        std::filesystem::last_write_time(folder / name,
                                         std::filesystem::file_time_type::clock::now() - std::chrono::hours(2));
    }
    Files::removeUnfinished(folder / "");
    writer.finish();
    EXPECT_THAT(Files::list(folder / ""), ElementsAre("hound", "map"));
}

TEST(Files, AFullDiskIsToldApart) {
    const TempFolder folder;
    Files::makeFolder(folder / "");
    for (int i = 0; i < 1000; i++) {
        std::filesystem::create_symlink("/dev/full", folder / ("file." + std::to_string(i) + ".part"));
    }
    EXPECT_THAT([&] { Files::write(folder / "file", bytesOf("x")); },
                ThrowsMessage<QuenCore::IOError>(HasSubstr("Disk full")));
}

TEST(Preferences, LastAndKeepTheirTypes) {
    const TempFolder folder, other;
    Files::setFolders(".", folder / "");
    EXPECT_EQ(Preferences::getInt("gold"), 0);
    Preferences::set("gold", 5);
    Preferences::set("volume", 2.0f);
    Preferences::set("fine", 0.1f);
    Preferences::set("name", std::string("J\xC3\xB6rg \"the cat\"\n"));
    Preferences::set("seen", 1);
    Preferences::remove("seen");
    Preferences::save();

    Files::setFolders(".", other / "");
    EXPECT_FALSE(Preferences::has("gold"));
    Files::setFolders(".", folder / ""); // as after a restart
    EXPECT_EQ(Preferences::getInt("gold"), 5);
    EXPECT_EQ(Preferences::getFloat("volume"), 2);
    EXPECT_EQ(Preferences::getFloat("fine"), 0.1f);
    EXPECT_EQ(Preferences::getText("name"), "J\xC3\xB6rg \"the cat\"\n");
    EXPECT_FALSE(Preferences::has("seen"));
    EXPECT_EQ(Preferences::getFloat("gold", 7), 7) << "another type than stored";
    EXPECT_EQ(Preferences::getText("gold", "none"), "none");
}

TEST(Preferences, AreWrittenOnlyWhenChanged) {
    const TempFolder folder;
    Files::setFolders(".", folder / "");
    Preferences::set("a", 1);
    Preferences::save();
    const std::string file = folder / "preferences.json";
    Files::remove(file);
    Preferences::set("a", 1);
    Preferences::remove("b");
    Preferences::save();
    EXPECT_FALSE(Files::exists(file));
    Preferences::removeAll();
    Preferences::save();
    EXPECT_TRUE(Files::exists(file));
}

TEST(Preferences, ABrokenFileStartsAnew) {
    for (const std::string content : {"{\"a\": 1", "[1]", "", "\xFF\xFE", "{\"a\": {\"b\": 1}, \"c\": [[1]]}"}) {
        const TempFolder folder;
        Files::write(folder / "preferences.json", bytesOf(content));
        Files::setFolders(".", folder / "");
        EXPECT_EQ(Preferences::getInt("a"), 0) << content;
        const bool isWhole = content.ends_with('}');
        EXPECT_EQ(Files::exists(folder / "preferences.json.unreadable"), !isWhole) << content;
    }
}

TEST(Preferences, SurviveADamagedFile) {
    const TempFolder folder, other;
    Files::setFolders(".", folder / "");
    Preferences::set("account", std::string("u1"));
    Preferences::save();
    Files::write(folder / "preferences.json", bytesOf("{\"account: \"u1\"}"));
    Files::setFolders(".", other / "");
    EXPECT_FALSE(Preferences::has("account"));
    Files::setFolders(".", folder / "");
    EXPECT_EQ(Preferences::getText("account"), "u1");
}

TEST(Device, LanguagesAndFacts) {
    const TempFolder folder;
    Files::setFolders(".", folder / "");
    EXPECT_EQ(Device::languageNumber("af", ""), 0);
    EXPECT_EQ(Device::languageNumber("en", "US"), 10);
    EXPECT_EQ(Device::languageNumber("pt", "PT"), 28);
    EXPECT_EQ(Device::languageNumber("nb", "NO"), 26);
    EXPECT_EQ(Device::languageNumber("zh", ""), 6);
    EXPECT_EQ(Device::languageNumber("zh", "TW"), 41);
    EXPECT_EQ(Device::languageNumber("tlh", ""), 42);
    EXPECT_GT(Device::pixelsPerInch(), 0);
    EXPECT_FALSE(Device::model().empty() || Device::systemName().empty() || Device::uniqueId().empty());
}

} // namespace
