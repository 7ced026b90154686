// The hub's row of tabs under quick fingers, and where it lies.
#include "hub/HubTabs.h"
#include "hub/HubChat.h"
#include "tests/platform/movie/Fixture.h"

#include <gmock/gmock.h>

using namespace ZOL;
using testing::ElementsAre;

namespace {

class HubTabsTest : public movie::MovieTest {
protected:
    void run(int frames) {
        while (frames-- > 0) frame();
    }
    void press(int tab) { tap(float(tab) * 100 + 50, 50); }

    std::vector<int> opened;
};

} // namespace

TEST_F(HubTabsTest, TheLastTapDecides) {
    const auto row = clip(R"({"frames": ["active0", "active1", "active2", "active3", "active4"], "kids": [
        {"clip": "menuitem_{0}", "copies": [5, 100, 0], "at": [0, 0, 100, 100], "hit": true, "kids": [
            {"clip": "content", "frames": ["init", "active 5 done@5", "inactive", "disabled"]}]}]})");
    HubButtonContainer::Callbacks callbacks;
    callbacks.select = [this](int tab) { opened.push_back(tab); };
    HubButtonContainer tabs(row, 1, std::move(callbacks));
    tabs.setTabVisually(1);

    press(2);
    run(2);
    press(3);
    run(10);
    EXPECT_THAT(opened, ElementsAre(3));

    press(0);
    run(2);
    press(3); // rather stay
    run(10);
    EXPECT_THAT(opened, ElementsAre(3, 3));
    EXPECT_EQ(tabs.tabState(), 3);

    press(1);
    run(2);
    tabs.settle(); // something else opens above it
    EXPECT_THAT(opened, ElementsAre(3, 3, 1));
    run(10);
    EXPECT_THAT(opened, ElementsAre(3, 3, 1));
}

TEST_F(HubTabsTest, TheyStayAtTheBottomOfAnotherWindow) {
    const auto hub = clip(R"({"kids": [
        {"clip": "hud_bottom", "at": [0, 1600, 1080, 320], "lay": {"bottom": 0}, "kids": [
            {"clip": "hud_chat", "at": [0, 0, 1080, 100]}, {"clip": "hud_tabs", "at": [0, 100, 1080, 220]}]}]})");
    const auto tabs = hub->find("hud_bottom/hud_tabs");
    HubChat chat(hub->child<movie::MovieClip>("hud_bottom"), [] {});
    chat.hide();
    stage->fit(1080, 2340);
    EXPECT_EQ(tabs->globalY(), 2340 - 220);
    chat.show();
    EXPECT_EQ(tabs->globalY(), 2340 - 220);
}
