#include "core/Culture.h"
#include "core/Json.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>

using namespace ZOL;

TEST(Formats, DurationsAndAmounts) {
    using namespace UIUtil;
    const std::pair<std::string, std::string> cases[] = {
        {formatThousandsK(999), "999"},
        {formatThousandsK(1500), "1.5K"},
        {formatThousandsK(999'999), "1000.0K"},
        {formatThousandsK(2'000'000), "2.0M"},
        {formatThousandsK(-5000), "-5000"},
        {formatCityHealingOrTrainingTime(-1), "--"},
        {formatCityHealingOrTrainingTime(90'000), "01:00:00"},
        {formatHMS(59.9f), "00:59"},
        {formatHMS(59.9f, true), "00:00:59"},
        {formatHMS(360'000), "100:00:00"},
        {formatDHMS(90'061), "01:01:01:01"},
        {formatDHMS(61, false, true), "00:01:01"},
        {formatBattleTime(65.5f, '\'', '"', true), "1'05\"50"},
        {formatShieldTime(31'557'600), "365d 6h"},
        {formatShieldTime(32'000'000), "1yr"},
        {formatActivityTime(97'200, true), "1 d 3 h"},
        {formatActivityTime(7230), "2h"},
        {formatActivityTime(86'399), "23h 59m"},
        {formatTimeSingleDigitGroup(7199), "1h"},
        {formatTimeSingleDigitGroup(5), "5s"},
        {formatEstTime(0.2), "1s"},
        {formatEstTime(7200), "2h"},
        {formatEstTime(-1), "calculating..."},
        {formatChatMessageTime(59), "now"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

TEST(LocaleManager, FillsPlaceholders) {
    const ObjectRef context =
        Json::decode(R"({"n": 3, "big": "1,234", "a": {"b": "x"}, "c": 5, "b": "y", "he": "דוד"})").as<ObjectRef>();
    const std::pair<const char*, const char*> cases[] = {
        {"{n} left", "3 left"},
        {"{m} left", "m left"},
        {"{he} left", "\u2068דוד\u2069 left"}, // doesn't turn the sentence around
        {"{cd:{n},>,1,many,one}", "many"},
        {"{cd:1,>,1,many}", ""},
        {"{cd:n,==,3,yes,no}", "no"},
        {"{cd:{n},==,3,yes,no}", "yes"},
        {"{a-b}", "x"},
        {"{c-b}", "y"},
        {"{foo:1,2}", "foo:1,2"},
        {"{relCol:true,-5}", "[dd3333]"},
        {"{relCol:true,-5,true}", "[339933]"},
        {"{relCol:true,0}", "[342f26]"},
        {"{relCol:false,5}", ""},
        {"{math:-7,%,3}", "-1"},
        {"{math:2,sq,10}", "1024"},
        {"{math:9,sqr,0}", "3"},
        {"{math:5,?,2}", "5"},
        {"{pos:0}", "+0"},
        {"{pos:-2}", "-2"},
        {"{pos:abc}", "abc"},
        {"{percent_d:0.125}", "12"},
        {"{percent_f:0.1234}", "12.3"},
        {"{percent_f:0.1234,3}", "12.340"},
        {"{fixed:3.14159,2}", "3.14"},
        {"{round:2.5,0}", "2"},
        {"{add:1,2,3}", "6"},
        {"{cd:{big},==,1,one gem,{big} gems}", "1,234 gems"},
        {"{devide:10,4,5}", "0.5"},
        {"{act_time:3725}", "1h 2m"},
        {"a } b { c", "a } b { c"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(LocaleManager::autoFormatString(text, context.get()), expected) << text;
    Culture::set("de-DE");
    EXPECT_EQ(LocaleManager::autoFormatString("{round:1234.5,1} {fixed:0.5,2}", context.get()), "1.234,5 0,50");
    const ObjectRef paid = ASObject::make({{"price", Culture::number(12'022)}});
    EXPECT_EQ(LocaleManager::autoFormatString("{math:{price},%,100} {cd:{price},>,99,viele,wenige}", paid.get()),
              "22 viele");
    Culture::set("en-US");
    EXPECT_EQ(LocaleManager::autoFormatString("{n}", nullptr), "{n}");
    EXPECT_TRUE(LocaleManager::autoFormatString("{fixed:abc,2}", context.get()).starts_with("err-"));
    const ObjectRef endless = ASObject::make({{"a", "{a}"}});
    EXPECT_EQ(LocaleManager::autoFormatString("{a}", endless.get()), "{a}");
    const ObjectRef growing = ASObject::make({{"a", "{a}{a}"}});
    EXPECT_LT(LocaleManager::autoFormatString("{a}", growing.get()).size(), 1'000'000u);
}

TEST(LocaleManager, CleansWhatIsTyped) {
    EXPECT_EQ(LocaleManager::inputSanitize("a[b]c"), "abc");
    EXPECT_EQ(LocaleManager::inputSanitize("\U0001F600x\U0001F680\U0001F44D"), "x\U0001F44D");
}

TEST(Locales, AllLanguagesHaveTheSameTexts) {
    const auto keysOf = [](const char* language) {
        std::set<std::string> keys;
        const std::string folder = std::string(ZOL_SOURCE_DIR "/assets/data/locale/") + language;
        for (const auto& mode : std::filesystem::directory_iterator(folder)) {
            std::stringstream file;
            file << std::ifstream(mode.path()).rdbuf();
            const ObjectRef texts = Json::decode(file.str()).as<ObjectRef>();
            for (const auto& [key, text] : *texts) keys.emplace(key);
        }
        return keys;
    };
    EXPECT_GT(keysOf("en").size(), 20u);
    EXPECT_EQ(keysOf("de"), keysOf("en"));
}
