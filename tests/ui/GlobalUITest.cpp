// Icons, rows, stars and bars on small movies written here.
#include "ui/GlobalUI.h"
#include "defs/CommonDefs.h"
#include "tests/platform/movie/Fixture.h"
#include "ui/IconHelper.h"
#include "ui/RewardIcons.h"

#include <gmock/gmock.h>

using namespace ZOL;
using movie::TextField;
using testing::ElementsAre;

namespace {

class GlobalUITest : public movie::MovieTest {
protected:
    GlobalUITest() {
        files["I.swf"] =
            R"({"Icon": {"mid": true, "at": [0, 0, 50, 50]}, "Flat": {"mid": true, "at": [0, 0, 40, 20]}})";
    }
    static GlobalUI::Clip part(const GlobalUI::Clip& clip, const std::string& path) {
        return clip->find<movie::MovieClip>(path);
    }
    static std::string text(const GlobalUI::Clip& clip, const std::string& path) {
        return clip->find<TextField>(path)->text();
    }
};

TEST_F(GlobalUITest, IconsFitTheirSlots) {
    const auto slot = clip(R"({"at": [0, 0, 100, 50]})");
    slot->setScale(2, 2); // slots are measured in their own units
    const auto covers =
        GlobalUI::putIcon(slot, std::make_shared<movie::MovieClip>("I.swf:Icon"), {.fit = GlobalUI::Fit::Cover});
    EXPECT_EQ(covers->width(), 100);
    EXPECT_EQ(covers->x(), 50);
    slot->removeAllChildren();

    const auto inside = GlobalUI::putIcon(slot, "I.swf:Icon");
    EXPECT_EQ(inside->width(), 50);
    EXPECT_EQ(GlobalUI::putIcon(slot, "I.swf:Icon"), inside);
    EXPECT_EQ(GlobalUI::putIcon(slot, "I.swf:Flat", {.offset = -1})->x(), -50);
    EXPECT_EQ(slot->childCount(), 1); // in place of the first one
    EXPECT_EQ(GlobalUI::putIcon(slot, ""), nullptr);
    EXPECT_EQ(slot->childCount(), 0);

    const auto stretched = GlobalUI::putIcon(slot, "I.swf:Icon", {.fit = GlobalUI::Fit::Stretch, .offset = 0});
    EXPECT_EQ(stretched->width(), 100);
    EXPECT_EQ(stretched->height(), 50);
    EXPECT_EQ(GlobalUI::putIcon(nullptr, "I.swf:Icon", {.fit = GlobalUI::Fit::AsIs, .offset = 0}), nullptr);
}

TEST_F(GlobalUITest, EachEnergyAndTicketHasItsOwnIcon) {
    files["UI/KestroComponents_shared.swf"] = R"({"IconEnergy_shared": {"frames": ["ca", "sh", "rivals", "card"]},
        "IconRaidTicket_shared": {"frames": ["ca", "sh"]}, "Icon_RewardItem_RaidTicket_shared": {"frames": ["ca", "sh"]}})";
    using Type = CurrencySet::CurrencyType;
    std::vector<int> frames;
    for (const Type type :
         {Type::caEEnergy, Type::sEEnergy, Type::caPEnergy, Type::sPEnergy, Type::caETicket, Type::sETicket})
        frames.push_back(IconHelper::getCurrencyIcon(type)->currentFrame());
    EXPECT_THAT(frames, ElementsAre(1, 2, 3, 3, 1, 2));
    EXPECT_EQ(IconHelper::getCurrencyIconRewardCard(Type::sETicket)->currentFrame(), 2);
}

TEST_F(GlobalUITest, RowsAreCentred) {
    const auto root = clip(R"({"at": [0, 0, 400, 100]})");
    std::vector<GlobalUI::Clip> icons;
    for (int i = 0; i < 5; i++) icons.push_back(std::make_shared<movie::MovieClip>("I.swf:Icon"));
    const auto places = [&](const auto&... rows) {
        GlobalUI::autoCenterContainerItems(root, icons, rows...);
        std::vector<float> all;
        for (const auto& icon : icons) all.push_back(icon->x());
        return all;
    };
    EXPECT_THAT(places(GlobalUI::CenteredRows{.rootWidth = 250}), ElementsAre(-80, 0, 80, -40, 40));
    EXPECT_EQ(icons[3]->y() - icons[0]->y(), 80);
    EXPECT_THAT(places(GlobalUI::CenteredRows{.rootWidth = 10}), ElementsAre(0, 0, 0, 0, 0)); // at least one in a row

    GlobalUI::autoCenterContainerItems(root, 110, {}, {});
    EXPECT_EQ(icons[1]->x() - icons[0]->x(), 50);
    EXPECT_EQ(icons[2]->x(), icons[0]->x());

    for (const auto& icon : icons) icon->setY(0);
    GlobalUI::setHorizonalCenterAlign(100, {icons[0]}, 7);
    EXPECT_EQ(icons[0]->x(), 32);
    GlobalUI::setHorizonalCenterAlign(200, icons, 0); // too wide: they overlap evenly
    EXPECT_EQ(icons[0]->x(), 0);
    EXPECT_EQ(icons[4]->x(), 160);
}

TEST_F(GlobalUITest, StarsTellOldFromNew) {
    const auto stars = clip(R"({"kids": [{"clip": "star_{0}", "copies": [5, 50, 0],
        "frames": ["init", "star_full", "star_empty", "star_fill 5", "star_pending"]}]})");
    const auto labels = [&](bool pending) {
        GlobalUI::updateStars(stars, 1, 3, 5, pending);
        std::vector<std::string> all;
        for (int i = 0; i < 5; i++) all.push_back(part(stars, "star_" + std::to_string(i))->currentLabel().text());
        return all;
    };
    EXPECT_THAT(labels(false), ElementsAre("star_full", "star_fill", "star_fill", "star_empty", "star_empty"));
    EXPECT_THAT(labels(true), ElementsAre("star_full", "star_pending", "star_pending", "star_empty", "star_empty"));
    EXPECT_EQ(GlobalUI::getRarityText(-1), "disabled");
    EXPECT_EQ(GlobalUI::statFloatToStringPercentage(0.125f), "12%");
    EXPECT_EQ(GlobalUI::statFloatToString(2.5f, "0.00"), "2.50");
}

TEST_F(GlobalUITest, StatRowsShowChanges) {
    const auto row = clip(R"({"frames": ["stat_base", "statchange_diff 5"], "kids": [
        {"clip": "stat_text", "kids": [{"text": "txt"}]}, {"clip": "statnum_text", "kids": [{"text": "txt"}]},
        {"clip": "statnum_new_text", "kids": [{"text": "txt"}]}, {"clip": "icn_stat", "at": [0, 0, 50, 50]}]})");
    EXPECT_FALSE(GlobalUI::setStatClip(row, "Speed", "5", "5", "I.swf:Icon", true));
    EXPECT_EQ(text(row, "stat_text/txt"), "");
    EXPECT_TRUE(GlobalUI::setStatClip(row, "Speed", "5", "7", "I.swf:Icon", true));
    EXPECT_EQ(row->currentLabel().text(), "statchange_diff");
    EXPECT_EQ(text(row, "statnum_text/txt") + text(row, "statnum_new_text/txt"), "57");
    EXPECT_EQ(part(row, "icn_stat")->childCount(), 1);
}

// ---- bars

class TierBarTest : public GlobalUITest {
protected:
    // 300 wide; frame 9 + n spreads marks 1 to n over it.
    GlobalUI::Clip bar() {
        std::string marks, frames;
        for (int n = 1; n <= 18; n++) frames += (n > 1 ? ", \"" : "\"") + std::to_string(n) + '"';
        for (int i = 0; i <= 9; i++) {
            std::string on, places;
            for (int n = std::max(1, i); n <= 9; n++) {
                const std::string comma = on.empty() ? "" : ", ", frame = '"' + std::to_string(9 + n) + '"';
                on += comma + frame;
                places += comma + frame + ": {\"at\": [" + std::to_string(300 * i / n) + ", 0]}";
            }
            marks += (i > 0 ? ", " : "") + std::string("{\"clip\": \"vipnubbin_") + std::to_string(i) +
                     R"(", "at": [0, 0], "frames": ["default", "complete"], "kids": [{"text": "txt"}], "on": [)" + on +
                     "], \"keys\": {" + places + "}}";
        }
        return clip(R"({"kids": [{"clip": "bar", "frames": ["init 100="], "kids": [
            {"clip": "fill", "at": [0, 0, 300, 10]}, {"clip": "_bounds", "at": [0, 0, 300, 10]},
            {"clip": "vp_nubbins", "frames": [)" +
                    frames + "], \"kids\": [" + marks + "]}]}]}");
    }
    // Text and place of the marks that show.
    static std::vector<std::string> marks(const GlobalUI::Clip& bar) {
        std::vector<std::string> all;
        const auto holder = part(bar, "bar/vp_nubbins");
        for (int i = 0; i < holder->childCount(); i++) {
            const auto mark = std::dynamic_pointer_cast<movie::MovieClip>(holder->childAt(i));
            if (mark->visible()) all.push_back(text(mark, "txt") + "@" + std::to_string(int(mark->x())));
        }
        return all;
    }
};

TEST_F(TierBarTest, TiersStandWhereTheyAreReached) {
    const auto face = bar();
    for (int again = 0; again < 2; again++) { // places don't drift
        GlobalUI::setFillBarUI(face, 150, 1000, std::array<std::int64_t, 4>{100, 300, 400, 1000});
        EXPECT_THAT(marks(face), ElementsAre("100@30", "400@120", "1,000@290"));
        EXPECT_EQ(part(face, "bar")->currentFrame(), 15);
    }
    GlobalUI::setFillBarUI(face, 0, 0, {});
}

TEST_F(TierBarTest, TiersAreEquallyWide) {
    const auto face = bar();
    const std::array<std::int64_t, 3> values{100, 200, 300};
    for (const auto& [current, width] : {std::pair{150, 225}, {50, 75}, {300, 300}, {0, 0}, {250, 300}}) {
        GlobalUI::setFillBarUIMonospaced(face, current, 300, values);
        EXPECT_EQ(part(face, "bar/fill")->width(), width) << current;
        EXPECT_THAT(marks(face), ElementsAre("100@150", "200@290"));
    }
}

TEST_F(TierBarTest, ASingleTierShowsItsBounds) {
    const auto face = part(bar(), "bar/vp_nubbins");
    face->gotoAndStop(10);
    const std::array<std::int64_t, 3> tiers{100, 200, 300};
    for (const auto& [progress, bounds] :
         {std::pair{150, "100 200"}, {50, "0 100"}, {300, "200 300"}, {350, "200 300"}, {100, "100 200"}}) {
        GlobalUI::SetNubbinsBarAsSingleTier(face, tiers, progress);
        EXPECT_EQ(text(face, "vipnubbin_0/txt") + " " + text(face, "vipnubbin_1/txt"), bounds);
    }
}

// ---- what other players choose, and rewards

TEST_F(GlobalUITest, CrestsComeFromTheirMovieOnly) {
    files["UI/ComponentsGlobal.swf"] = R"({"Crest1": {"at": [0, 0, 10, 10]}})";
    const auto slot = clip(R"({"kids": [{"clip": "card_anchor"}]})");
    const auto anchor = part(slot, "card_anchor");
    GlobalUI::setCrest(slot, "UI/ComponentsGlobal.swf:Crest1");
    EXPECT_EQ(anchor->childCount(), 1);
    GlobalUI::setCrest(slot, "UI/ComponentsGlobal.swf:Crest1");
    EXPECT_EQ(anchor->childCount(), 1);
    for (const char* bad :
         {"I.swf:Icon", "default", "", "UI/ComponentsGlobal.swf:None", "UI/ComponentsGlobal.swf:../x"}) {
        GlobalUI::setCrest(slot, bad);
        EXPECT_EQ(anchor->childCount(), 0) << bad;
    }
}

TEST_F(GlobalUITest, ResultsShowExperienceFirst) {
    RewardSet rewards;
    rewards.weaponXP = 40;
    rewards.cur.setCurrency(CurrencySet::CurrencyType::caSoftC, 500);
    const auto icons = GlobalUI::buildIconStatList(&rewards, true, true);
    ASSERT_EQ(icons.size(), 2u);
    EXPECT_EQ(icons[0].type, GlobalUI::UIRewardIcon::typeEnum::XP);
    EXPECT_EQ(icons[0].amount, 40);
    EXPECT_EQ(icons[1].amount, 500);
    EXPECT_EQ(GlobalUI::buildIconStatList(&rewards, false, false).size(), 0u);
}

TEST_F(GlobalUITest, LockedGearIsGray) {
    const auto card = clip(R"({"kids": [{"clip": "icn_weapon", "at": [0, 0, 50, 50]}, {"text": "power_text"},
        {"clip": "card_level", "kids": [{"text": "num_text"}]},
        {"clip": "weapon_name", "kids": [{"text": "weaponname_txt"}]}]})");
    using State = GlobalUI::GearIcon::State;
    GlobalUI::setWeaponIconMed(card, {.state = State::Locked, .id = "bow", .name = "Bow", .level = 7});
    EXPECT_EQ(part(card, "icn_weapon")->gray, 0.5f);
    EXPECT_EQ(text(card, "weapon_name/weaponname_txt"), "Bow");
    EXPECT_EQ(text(card, "card_level/num_text"), "");
    GlobalUI::setWeaponIconMed(card, {.state = State::Owned, .id = "bow", .level = 7});
    EXPECT_EQ(part(card, "icn_weapon")->gray, 0);
    EXPECT_EQ(text(card, "weapon_name/weaponname_txt"), "N/A");
    EXPECT_EQ(text(card, "card_level/num_text"), "8");
    GlobalUI::setArmourIconMed(card, {.state = State::Equipped, .id = "vest", .power = 30});
    EXPECT_EQ(text(card, "power_text"), "30");
}

} // namespace
