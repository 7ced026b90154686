// What the phone's own side does for the game, as a desktop answers it: honestly, with what is there. There is no
// outside game service and no push token ever comes, but whoever waits for an answer gets one.
#pragma once

#include "platform/device/MainThread.h"
#include "platform/device/Reminders.h"
#include "platform/engine/App.h"

#include <cstdint>
#include <string>
#include <vector>

namespace device {

class PlatformBridge {
public:
    // The object of the scene whose `onReceive` gets {"event", "data"} messages.
    static constexpr const char* kReceiver = "MessageBridge";

    explicit PlatformBridge(MainThread mainThread) : mainThread(std::move(mainThread)) {}

    // The window and the system. Only web and mail addresses are opened.
    void goToHome();
    void copyToClipboard(const std::string& text);
    void openUrl(const std::string& url);

    // Sent along with requests.
    std::string getConnectionName() const { return "unknown"; }
    std::string analyticsId() const { return {}; }
    std::string androidId() const { return {}; }

    // Reminders, as long as the game lies in the background: it has to run for them.
    bool notificationsEnabled() const { return canNotify(); }
    std::string getLocalNotifications() const { return reminders.list(); }
    int registerTimedNotification(std::int64_t utcMilliseconds, const std::string& id, const std::string& /*header*/,
                                  const std::string& /*shortText*/, const std::string& body,
                                  const std::string& userData, int type, const std::string& title) {
        reminders.add({id, title, body, userData, type, utcMilliseconds});
        return 0;
    }
    void removeTimedNotification(const std::string& id) { reminders.remove(id); }
    void removeAllTimedNotifications() { reminders.removeAll(); }
    void setNotificationOn(bool /*isOn*/) {}
    void registerPushToken() {}

    // The outside game service. Each attempt to sign in is answered by one "kGameServiceConnectFail".
    void gameServiceAuthenticate() { failToConnect(); }
    void gameServiceLogin() { failToConnect(); }
    bool gameServiceConnected() const { return false; }
    void gameServiceDisconnect() {}
    void retrieveFriends() {}
    void showAchievements() {}
    void reportAchievement(const std::string& /*id*/, float /*progress*/) {}
    void reportAchievementsComplete(const std::vector<std::string>& /*ids*/, const std::vector<std::string>& /*steps*/,
                                    const std::vector<int>& /*stepCounts*/) {}

private:
    void failToConnect();

    const MainThread mainThread;
    Reminders reminders{[](const Reminder& reminder) {
        if (engine::App::isInBackground()) notify(reminder);
    }};
};

} // namespace device
