// Reminders that the phone shows while the game is closed: energy is full, a quest expires. The game data say which
// there are, when each is due and how it reads. Also hands the phone's push token to the server.
#pragma once

#include "client/VexoSingleton.h"
#include "core/ASObject.h"
#include "core/Joint.h"
#include "defs/ConditionChecksTest.h"

#include <optional>
#include <string>
#include <vector>

namespace ZOL {

using namespace QuenCore;

class NotificationManager : public ClientCore::VexoSingleton<NotificationManager> {
public:
    // The places of the reminders in the data. What lies beyond comes after a fixed time.
    enum LocalNotificationId {
        SHOOTING_ENERGY_FULL = 0,
        COMBAT_ENERGY_FULL = 1,
        DAILY_QUESTS_WILL_EXPIRE = 2,
        DAILY_QUESTS_HAVE_RESET = 3,
        CITY_SCAVENGER_WILL_RETURN = 4,
        CITY_RESEARCH_WILL_FINISH = 5,
        CITY_HEALING_WILL_FINISH = 6,
        CITY_TRAINING_WILL_FINISH = 7,
        CITY_RECYCLING_WILL_FINISH = 8,
        CITY_DEFEND_START = 9,
        CITY_DEFEND_FINISH = 10,
        CA_PVP_EVENT_STARTED = 11,
        CA_PVP_EVENT_EXPIRING = 12,
        CA_PVP_SEASON_EXPIRING = 13,
        CA_PVP_SEASON_RESET = 14,
        GENERAL_DOWNLOAD_RESUME = 15,
        GENERAL_USER_RETURN_1_DAY = 16,
        GENERAL_USER_RETURN_2_DAY = 17,
        GENERAL_USER_RETURN_3_DAY = 18,
        CITY_RELIEF_START = 19,
        CITY_RELIEF_FINISH = 20
    };

    struct LocalNotificationDef {
        std::int32_t id = 0; // its place
        bool enabled = false;
        std::string bodyMessageLocaleId = "ln_default_message";
        ObjectRef extraInfo = ASObject::make(); // "absoluteTimeSecs", "warningTimeSecs"
        std::vector<ConditionChecksTest> tests; // all must hold

        REFLECTED(LocalNotificationDef);
    };

    // Seconds until the event that a reminder is about; less than 0 when there is none. A reminder that warns of an
    // event comes before it.
    using SecondsUntil = Joint<std::int64_t(LocalNotificationId id)>;
    inline static SecondsUntil secondsUntilCityEvent{"NotificationManager.secondsUntilCityEvent"},
        secondsUntilQuests{"NotificationManager.secondsUntilQuests"};

    void Init() override { refreshNotificationsEnabled(); }
    void onFrame() override { checkForNotifications(); }
    void checkForNotifications(); // takes over the push token when it has come
    void registerRemoteNotifications();

    void refreshNotificationsEnabled();
    bool osNotificationsEnabled() const { return _notificationsEnabled; }
    bool userNotificationsEnabled() const;
    void setUserNotificationsEnabled(bool enabled); // none: also cancels all

    void initLocaleNotifications(const ASObject& common); // on the decoding thread
    void scheduleAllLocalNotifications(bool cancelCurrent);
    // Anew, when the event's time has changed. `cancelCurrent` takes the one before back.
    void scheduleLocalNotification(int id, bool cancelCurrent);
    // `message` is a text's key.
    void scheduleNotification(int type, float secondsFromNow, const std::string& message, bool cancelCurrent,
                              const ObjectRef& userData = nullptr);
    void cancelNotification(int type, const ASObject* userDataMatch = nullptr); // the first that matches
    void cancelAllNotifications();
    static bool matchUserData(const ASObject* userInfo, const ASObject* userDataMatch);

private:
    std::optional<std::string> searchForNotification(int type, const ASObject* userDataMatch) const;
    std::int64_t secondsFromNow(const LocalNotificationDef& def) const;

    std::vector<LocalNotificationDef> localNotificationDefs;
    bool _notificationsEnabled = false;
    inline static std::string deviceToken; // the one that was taken over
};

// The phone's own side sends its messages to the object of this name.
class AndroidNotificationBridge : public engine::Component {
public:
    static void init(); // once per process
    bool onMessage(std::string_view method, const std::string& text) override;

    inline static std::string pushToken; // secret: never logged
};

} // namespace ZOL
