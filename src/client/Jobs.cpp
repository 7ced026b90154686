#include "client/Jobs.h"

#include <utility>

namespace ClientCore {

void Jobs::add(Job job) {
    {
        const std::scoped_lock guard(lock_);
        waiting_.push_back(std::move(job));
        if (std::exchange(isRunning_, true)) return;
    }
    thread_.start(name_, [this](std::stop_token stop) { runAll(std::move(stop)); });
}

void Jobs::runAll(std::stop_token stop) {
    while (!stop.stop_requested()) {
        Job job;
        {
            const std::scoped_lock guard(lock_);
            if (waiting_.empty()) {
                isRunning_ = false;
                return;
            }
            job = std::move(waiting_.front());
            waiting_.pop_front();
        }
        job();
    }
}

} // namespace ClientCore
