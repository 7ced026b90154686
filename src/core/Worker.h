// Background threads. A worker ends with its owner: nothing here keeps the process alive.
#pragma once

#include <condition_variable>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <stop_token>
#include <string>
#include <thread>

namespace QuenCore {

// Runs one function on a thread of its own. The function must end soon after `stop` is requested; waiting on a
// Semaphore with it does.
class Worker {
public:
    using Task = std::function<void(std::stop_token stop)>;

    Worker() = default;
    Worker(std::string name, Task task) { start(std::move(name), std::move(task)); }
    ~Worker(); // requests the stop and waits

    Worker(const Worker&) = delete;
    Worker& operator=(const Worker&) = delete;

    // Joins what ran before. The name shows in debuggers and is cut to 15 characters.
    void start(std::string name, Task task);

    bool isRunning() const;
    void requestStop() { thread.request_stop(); }

    // Waits for the end and throws what the function threw, once.
    void join();

private:
    struct State;

    std::shared_ptr<State> state;
    std::jthread thread;
};

// Counts from 0. `acquire` waits until the count is above 0 and lowers it by 1.
class Semaphore {
public:
    void release(int more = 1);
    void acquire();
    // False when the stop came first.
    bool acquire(std::stop_token stop);

private:
    std::mutex lock;
    std::condition_variable_any raised;
    int count = 0;
};

} // namespace QuenCore
