// Waits for what other threads or a server do.
#pragma once

#include <chrono>
#include <functional>
#include <thread>

// Until it has happened; false when it doesn't in time. Only for what must come: a busy machine may need minutes.
// After one wait in vain this program's others end within seconds, as what is broken is often the same for all.
inline bool waitUntil(const std::function<bool()>& hasHappened, const std::function<void()>& meanwhile = {}) {
    static std::chrono::seconds patience = std::chrono::minutes(5);
    const auto begin = std::chrono::steady_clock::now();
    while (!hasHappened()) {
        if (std::chrono::steady_clock::now() - begin > patience) {
            patience = std::chrono::seconds(10);
            return false;
        }
        if (meanwhile) meanwhile();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}
