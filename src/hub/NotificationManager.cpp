/*
 * Turns the reminder definitions of the game data into timed notifications on the phone. For each
 * definition the time to its event is worked out from the player's state, from other modules
 * through the two joints, or from a fixed number in the data; a reminder that is due far enough
 * ahead is registered, and otherwise the pending one can be withdrawn. What is pending is not
 * remembered here but asked of the phone. Separately, the push token arrives through
 * AndroidNotificationBridge and is picked up by the frame check.
 */
#include "hub/NotificationManager.h"

#include "client/Devices.h"
#include "content/LoadProxy.h"
#include "core/ASArray.h"
#include "core/Date.h"
#include "core/Digest.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "defs/CommonDefs.h"
#include "net/ServerClock.h"
#include "platform/engine/Preferences.h"
#include "player/BattlePVPEvent.h"
#include "player/BattleUserStore.h"
#include "player/ConditionChecks.h"
#include "player/UserManager.h"
#include "ui/LocaleManager.h"

namespace ZOL {

DESCRIBE(NotificationManager::LocalNotificationDef, FIELD(id), FIELD(enabled), FIELD(bodyMessageLocaleId),
         FIELD(extraInfo), FIELD(tests));

namespace {

// -1 stands for no event, here and in the functions below. The added second puts the reminder just
// after the moment of fullness: 600 s to go gives 601.
std::int64_t secondsToFull(CurrencySet::CurrencyType energy) {
    const auto defs = CommonDefs::instance();
    if (!defs || !UserManager::user) return -1;
    const std::int64_t now = ServerClock::getOffsetNowSecs();
    ZOLCore::CurrencyData& currency = UserManager::user->currency;
    return currency.secsToMax(energy, currency.getCurrencySet(defs->currencyDef, now), defs->currencyDef, now) + 1;
}

std::int64_t secondsToNewOpponents() {
    if (!UserManager::user) return -1;
    const User& user = *UserManager::user;
    return user.battleUserStore->getSecsTillPVPRefresh(user.battlePvpEvent->getCurActiveEvent().get());
}

std::int64_t secondsToNewSeason() {
    if (!UserManager::user) return -1;
    const User& user = *UserManager::user;
    return user.battleUserStore->getSecsTillPVPEventRefresh(user.battlePvpEvent->getCurActiveMilestone().get());
}

// The reminders that come ahead of their event; secondsFromNow() takes "warningTimeSecs" off for
// these alone.
bool warnsBefore(int id) {
    switch (id) {
    case NotificationManager::DAILY_QUESTS_WILL_EXPIRE:
    case NotificationManager::CITY_DEFEND_FINISH:
    case NotificationManager::CA_PVP_EVENT_EXPIRING:
    case NotificationManager::CA_PVP_SEASON_EXPIRING:
    case NotificationManager::CITY_RELIEF_FINISH: return true;
    default: return false;
    }
}

// Gives the time to the event itself, without any warning time. Whatever has no case here goes to
// the city's joint; the user return reminders don't get this far, as secondsFromNow() answers them
// first.
std::int64_t secondsUntil(NotificationManager::LocalNotificationId id) {
    using Id = NotificationManager::LocalNotificationId;
    switch (id) {
    case Id::SHOOTING_ENERGY_FULL: return secondsToFull(CurrencySet::CurrencyType::sEEnergy);
    case Id::COMBAT_ENERGY_FULL: return secondsToFull(CurrencySet::CurrencyType::caEEnergy);
    case Id::GENERAL_DOWNLOAD_RESUME: {
        const auto defs = CommonDefs::instance();
        // With all assets loaded there is nothing to resume, hence no reminder.
        return defs && !LoadProxy::instance()->allAssetsLoaded() ? defs->resumeDownloadTime : -1;
    }
    case Id::DAILY_QUESTS_WILL_EXPIRE:
    case Id::DAILY_QUESTS_HAVE_RESET: return NotificationManager::secondsUntilQuests(id);
    case Id::CA_PVP_EVENT_STARTED: return secondsToNewOpponents();
    case Id::CA_PVP_EVENT_EXPIRING: {
        // The warning makes sense only while a match is still open; its time is the same as that
        // of the next opponents.
        const bool standsAny = UserManager::user && !UserManager::user->battlePvpEvent->checkAllMatchesComplete();
        return standsAny ? secondsToNewOpponents() : -1;
    }
    case Id::CA_PVP_SEASON_EXPIRING:
    case Id::CA_PVP_SEASON_RESET: return secondsToNewSeason();
    default: return NotificationManager::secondsUntilCityEvent(id);
    }
}

} // namespace

// ---- the phone

void NotificationManager::refreshNotificationsEnabled() {
    // The answer is kept, so a change in the phone's settings is noticed only at the next refresh.
    _notificationsEnabled = ClientCore::bridge().notificationsEnabled();
}

void NotificationManager::registerRemoteNotifications() { ClientCore::bridge().registerPushToken(); }

void AndroidNotificationBridge::init() {
    engine::SceneObject* object = engine::SceneObject::create("AndroidNotificationBridge");
    object->keepThroughLoads();
    object->add<AndroidNotificationBridge>();
}

bool AndroidNotificationBridge::onMessage(std::string_view method, const std::string& text) {
    // The token is merely put down here; checkForNotifications() hands it on once there is a
    // UserManager.
    if (method == "onPushRegistered")
        pushToken = text;
    else if (method == "onMessageReceived")
        Log::Info("=== notification message is: " + text);
    else
        return false;
    return true;
}

void NotificationManager::checkForNotifications() {
    // Called each frame, so the cheap tests come first. Once deviceToken is filled, the handover
    // is over for the rest of the process, as it is static.
    if (!deviceToken.empty() || AndroidNotificationBridge::pushToken.empty() || !UserManager::instance()) return;
    deviceToken = AndroidNotificationBridge::pushToken;
    UserManager::instance()->setDeviceToken(deviceToken);
}

// ---- the player's switch

bool NotificationManager::userNotificationsEnabled() const {
    // Without a stored choice the reminders are on.
    return engine::Preferences::getInt(UserManager::kNotificationKey, 1) != 0;
}

void NotificationManager::setUserNotificationsEnabled(bool enabled) {
    // Switching off clears the phone at once. Switching on only stores the choice; the reminders
    // have to be scheduled again by the caller.
    if (!enabled) cancelAllNotifications();
    engine::Preferences::set(UserManager::kNotificationKey, enabled ? 1 : 0);
}

// ---- by the game's data

void NotificationManager::initLocaleNotifications(const ASObject& common) {
    const Value& list = common.get("localNotifications");
    if (!list.isArray()) return;
    for (const Value& entry : *list.array()) {
        LocalNotificationDef def;
        if (entry.isObject()) Json::reflectJson(*entry.object(), def);
        // The place in the list is the id, whatever the data say. An entry that is no object still
        // takes its place, with the defaults and so disabled; skipping it would shift the ids of
        // all that follow away from LocalNotificationId.
        def.id = std::int32_t(localNotificationDefs.size());
        localNotificationDefs.push_back(std::move(def));
    }
}

void NotificationManager::scheduleAllLocalNotifications(bool cancelCurrent) {
    for (const LocalNotificationDef& def : localNotificationDefs) scheduleLocalNotification(def.id, cancelCurrent);
}

// Ids 16 to 18 and those above 20 are timed: "absoluteTimeSecs" is used directly as seconds from
// now, and -1 is returned if it is missing. For the others the event is looked up. With a season
// ending in 90000 s and a warning of 3600 s, CA_PVP_SEASON_EXPIRING gives 86400, while
// CA_PVP_SEASON_RESET gives the full 90000. A missing event stays negative, since the subtraction
// only lowers it for a positive warning.
std::int64_t NotificationManager::secondsFromNow(const LocalNotificationDef& def) const {
    const bool isTimed =
        def.id > CITY_RELIEF_FINISH || (def.id >= GENERAL_USER_RETURN_1_DAY && def.id <= GENERAL_USER_RETURN_3_DAY);
    if (isTimed) return def.extraInfo ? def.extraInfo->getLong("absoluteTimeSecs", -1) : -1;
    const std::int64_t seconds = secondsUntil(LocalNotificationId(def.id));
    const std::int64_t warning = def.extraInfo ? def.extraInfo->getLong("warningTimeSecs", 0) : 0;
    return warnsBefore(def.id) ? seconds - warning : seconds;
}

void NotificationManager::scheduleLocalNotification(int id, bool cancelCurrent) {
    if (id < 0 || std::size_t(id) >= localNotificationDefs.size()) return;
    const LocalNotificationDef& def = localNotificationDefs[std::size_t(id)];
    if (!def.enabled || !ConditionChecks::meetsRequirements(def.tests)) return;
    const std::int64_t seconds = secondsFromNow(def);
    Log::InfoFormat("scheduleLocalNotification {0} for {1}", id, seconds);
    const auto defs = CommonDefs::instance();
    // The time must exceed the threshold: with a threshold of 60, 61 s is scheduled and 60 s is
    // not. An event that is too near or absent takes its pending reminder away if the caller asked
    // for that. Before the definitions have loaded the threshold is 0.
    if (seconds > (defs ? defs->localNotificationThesholdSecs : 0))
        scheduleNotification(def.id, float(seconds), def.bodyMessageLocaleId, cancelCurrent);
    else if (cancelCurrent)
        cancelNotification(def.id);
}

// ---- on the phone

void NotificationManager::scheduleNotification(int type, float secondsFromNow, const std::string& message,
                                               bool cancelCurrent, const ObjectRef& userData) {
    // Both the player's switch and the phone's own must be on; otherwise nothing is cancelled
    // either.
    if (!userNotificationsEnabled() || !osNotificationsEnabled()) return;
    if (cancelCurrent) cancelNotification(type);
    // The phone wants a point in time in milliseconds: 90 s from now is the current time plus
    // 90000.
    const std::int64_t time = Date::currentTimeMillis() + std::int64_t(secondsFromNow * 1000);
    ClientCore::bridge().registerTimedNotification(
        time, Util::newGuid(), LocaleManager::text("zol_android_msg_header"),
        LocaleManager::text("zol_android_msg_short"), LocaleManager::text(message),
        userData ? Json::encode(userData) : "{}", type, LocaleManager::text("game_title"));
}

void NotificationManager::cancelNotification(int type, const ASObject* userDataMatch) {
    if (const auto id = searchForNotification(type, userDataMatch)) ClientCore::bridge().removeTimedNotification(*id);
}

void NotificationManager::cancelAllNotifications() { ClientCore::bridge().removeAllTimedNotifications(); }

// Finds the phone's id of the first pending notification of this type whose user data match. Empty
// if the phone's answer is no object or nothing fits, and then cancelNotification() does nothing.
std::optional<std::string> NotificationManager::searchForNotification(int type, const ASObject* userDataMatch) const {
    const Value pending = Json::decode(ClientCore::bridge().getLocalNotifications());
    if (!pending.isObject()) return {};
    for (const auto& [key, notification] : *pending.object()) {
        if (!notification.isObject() || notification.object()->getInteger("type", -1) != type) continue;
        // The user data are JSON text inside the JSON, so they need decoding a second time.
        const Value userData = Json::decode(notification.object()->get("userData").ToString());
        if (matchUserData(userData.isObject() ? userData.object() : nullptr, userDataMatch))
            return notification.object()->get("id").ToString();
    }
    return {};
}

// A null `userDataMatch` accepts everything. Otherwise each of its keys must be present with the
// same text, and further keys in `userInfo` don't matter: {slot: 2} matches {slot: 2, level: 5},
// but {slot: 3} doesn't.
bool NotificationManager::matchUserData(const ASObject* userInfo, const ASObject* userDataMatch) {
    if (!userDataMatch) return true;
    if (!userInfo) return false;
    for (const auto& [key, value] : *userDataMatch) {
        const Value* own = userInfo->find(key);
        if (!own || own->ToString() != value.ToString()) return false;
    }
    return true;
}

} // namespace ZOL
