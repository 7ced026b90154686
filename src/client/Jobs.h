// Work for one background thread, in the order in which it comes: reading and decoding files, for instance. What has
// begun is finished when the owner goes, the rest is dropped.
#pragma once

#include "core/Worker.h"

#include <deque>
#include <functional>
#include <mutex>

namespace ClientCore {

class Jobs {
public:
    using Job = std::function<void()>; // hands its result over by engine::callOnMainThread

    explicit Jobs(std::string name) : name_(std::move(name)) {}

    void add(Job job);
    void finish() { thread_.join(); } // waits until all is done; for the thread that adds

private:
    void runAll(std::stop_token stop);

    std::string name_;
    std::mutex lock_;
    std::deque<Job> waiting_;
    bool isRunning_ = false;
    QuenCore::Worker thread_; // ends before the rest does
};

} // namespace ClientCore
