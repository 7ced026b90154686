#include "platform/device/Reminders.h"

#include "core/ASObject.h"
#include "core/Date.h"
#include "core/Json.h"
#include "core/Log.h"
#include "platform/device/SessionBus.h"

#include <chrono>
#include <memory>

namespace device {

using namespace QuenCore;

// ---- the list

void Reminders::add(Reminder reminder) {
    const std::lock_guard lock(mutex_);
    const std::int64_t time = reminder.time;
    coming_.emplace(time, std::move(reminder));
    if (!thread_.joinable()) thread_ = std::jthread([this](const std::stop_token& stop) { wait(stop); });
    changed_.notify_all();
}

void Reminders::remove(const std::string& id) {
    const std::lock_guard lock(mutex_);
    std::erase_if(coming_, [&id](const auto& entry) { return entry.second.id == id; });
}

void Reminders::removeAll() {
    const std::lock_guard lock(mutex_);
    coming_.clear();
}

std::string Reminders::list() const {
    const std::lock_guard lock(mutex_);
    const ObjectRef all = ASObject::make();
    for (const auto& [time, reminder] : coming_)
        all->put(reminder.id,
                 ASObject::make({{"id", reminder.id}, {"type", reminder.type}, {"userData", reminder.userData}}));
    return Json::encode(all);
}

void Reminders::wait(const std::stop_token& stop) {
    constexpr std::int64_t kLongest = 60'000; // ms; the clock may be set meanwhile
    std::unique_lock lock(mutex_);
    while (!stop.stop_requested()) {
        const std::int64_t now = Date::currentTimeMillis();
        const auto next = coming_.begin();
        if (next != coming_.end() && next->first <= now) {
            const Reminder due = std::move(next->second);
            coming_.erase(next);
            // When the computer has slept, the latest is enough: what the others tell is hardly true any more.
            const bool isOverdue = due.time < now - kLongest;
            if (isOverdue && !coming_.empty() && coming_.begin()->first <= now) continue;
            lock.unlock();
            show_(due);
            lock.lock();
            continue;
        }
        const std::int64_t pause = next == coming_.end() ? kLongest : std::min(kLongest, next->first - now);
        changed_.wait_for(lock, stop, std::chrono::milliseconds(pause), // or until an earlier one is added
                          [&] { return !coming_.empty() && coming_.begin()->first < now + pause; });
    }
}

// ---- the service

static constexpr const char* kService = "org.freedesktop.Notifications";

bool canNotify() {
    const SessionBus bus = openSessionBus();
    BusError error;
    return bus && dbus_bus_name_has_owner(bus.get(), kService, &error);
}

void notify(const Reminder& reminder) {
    const SessionBus bus = openSessionBus();
    if (!bus) return;
    const std::unique_ptr<DBusMessage, decltype(&dbus_message_unref)> message(
        dbus_message_new_method_call(kService, "/org/freedesktop/Notifications", kService, "Notify"),
        dbus_message_unref);
    const char *game = reminder.title.c_str(), *icon = "", *text = reminder.text.c_str();
    const dbus_uint32_t replaced = 0;
    const dbus_int32_t timeout = -1; // as long as usual
    dbus_message_append_args(message.get(), DBUS_TYPE_STRING, &game, DBUS_TYPE_UINT32, &replaced, DBUS_TYPE_STRING,
                             &icon, DBUS_TYPE_STRING, &game, DBUS_TYPE_STRING, &text, DBUS_TYPE_INVALID);
    DBusMessageIter end, list;
    dbus_message_iter_init_append(message.get(), &end);
    for (const char* kind : {"s", "{sv}"}) { // no buttons, no hints
        dbus_message_iter_open_container(&end, DBUS_TYPE_ARRAY, kind, &list);
        dbus_message_iter_close_container(&end, &list);
    }
    dbus_message_iter_append_basic(&end, DBUS_TYPE_INT32, &timeout);
    constexpr int kPatience = 2000; // ms
    BusError error;
    DBusMessage* answer = dbus_connection_send_with_reply_and_block(bus.get(), message.get(), kPatience, &error);
    if (answer)
        dbus_message_unref(answer);
    else
        Log::Warn(std::string("a reminder couldn't be shown: ") + error.message);
}

} // namespace device
