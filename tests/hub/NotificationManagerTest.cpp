#include "hub/NotificationManager.h"

#include "client/Devices.h"
#include "core/Date.h"
#include "tests/client/ManagersFixture.h"

using namespace ZOL;

class NotificationManagerTest : public WithManagers {};

TEST_F(NotificationManagerTest, WhoWantsNoRemindersGetsNone) {
    auto& phone = ClientCore::bridge();
    phone.registerTimedNotification(Date::currentTimeMillis() + 3'600'000, "planned", "", "", "", "{}", 1, "");
    ASSERT_NE(phone.getLocalNotifications(), "{}");
    globals->createSingleton<NotificationManager>()->setUserNotificationsEnabled(false);
    EXPECT_EQ(phone.getLocalNotifications(), "{}");
}
