#include "platform/device/Reminders.h"
#include "core/Date.h"

#include <gmock/gmock.h>

#include <future>

using namespace device;
using QuenCore::Date;

TEST(Reminders, ComeInTheirOrderUnlessTheyAreTakenBack) {
    std::vector<std::string> shown;
    std::promise<void> allAreThere, last, soon;
    Reminders reminders([&](const Reminder& reminder) {
        if (reminder.id == "now") return allAreThere.get_future().wait();
        shown.push_back(reminder.id);
        if (reminder.id == "last") last.set_value();
        if (reminder.id == "soon") soon.set_value();
    });
    const auto in = [now = Date::currentTimeMillis()](const char* id, std::int64_t ms) {
        return Reminder{.id = id, .userData = "{}", .type = 3, .time = now + ms};
    };
    reminders.add(in("now", 0));
    reminders.add(in("slept through", -7'200'000));
    reminders.add(in("since then", -1));
    reminders.add(in("tomorrow", 86'400'000));
    reminders.add(in("last", 60));
    reminders.add(in("taken back", 40));
    reminders.add(in("first", 20));
    reminders.remove("taken back");
    allAreThere.set_value();
    last.get_future().wait();
    EXPECT_THAT(shown, testing::ElementsAre("since then", "first", "last"));
    EXPECT_EQ(reminders.list(), R"({"tomorrow":{"id":"tomorrow","type":3,"userData":"{}"}})");

    std::this_thread::sleep_for(std::chrono::milliseconds(50)); // until tomorrow's is awaited
    reminders.add({.id = "soon", .time = Date::currentTimeMillis() + 100});
    EXPECT_EQ(soon.get_future().wait_for(std::chrono::seconds(20)), std::future_status::ready);
    reminders.removeAll();
    EXPECT_EQ(reminders.list(), "{}");
}
