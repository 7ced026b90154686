// Notices that the player gets while the game lies in the background, each at its time. The desktop's own service shows
// them; without one there are none.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>

namespace device {

struct Reminder {
    std::string id, title, text;
    std::string userData; // JSON
    int type = 0;
    std::int64_t time = 0; // when it is due; UTC, ms
};

class Reminders {
public:
    using Show = std::function<void(const Reminder&)>; // on a thread of its own; what it refuses is dropped
    explicit Reminders(Show show) : show_(std::move(show)) {}

    void add(Reminder reminder);
    void remove(const std::string& id);
    void removeAll();
    // Those that are still to come: {key: {"id", "type", "userData"}}.
    std::string list() const;

private:
    void wait(const std::stop_token& stop);

    const Show show_;
    mutable std::mutex mutex_;
    std::condition_variable_any changed_;
    std::multimap<std::int64_t, Reminder> coming_; // by time
    std::jthread thread_;                          // from the first one on; the last member, so that it ends first
};

// The service of the player's session, by its message bus.
bool canNotify();
void notify(const Reminder& reminder);

} // namespace device
