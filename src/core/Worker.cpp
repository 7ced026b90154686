/*
 * Runs a task on a thread and hands its end and its exception back to the owner through a State
 * that both hold; a counting semaphore lets such tasks wait.
 */
#include "core/Worker.h"

#include <atomic>
#include <memory>
#include <pthread.h>
#include <utility>

namespace QuenCore {

struct Worker::State {
    std::atomic<bool> running = true;
    std::exception_ptr error; // written before `running` falls, read after
};

Worker::~Worker() = default;

void Worker::start(std::string name, Task task) {
    // Assigning an empty jthread stops and joins the earlier task, so two never overlap.
    thread = {};
    state = std::make_shared<State>();
    thread = std::jthread([state = state, name = name.substr(0, 15), task = std::move(task)](std::stop_token stop) {
        pthread_setname_np(pthread_self(), name.c_str());
        try {
            task(std::move(stop));
        } catch (...) {
            state->error = std::current_exception();
        }
        // Pairs with the acquire in isRunning: who reads false also sees `error`.
        state->running.store(false, std::memory_order_release);
    });
}

bool Worker::isRunning() const { return state && state->running.load(std::memory_order_acquire); }

void Worker::join() {
    if (thread.joinable()) thread.join();
    if (state && state->error) std::rethrow_exception(std::exchange(state->error, nullptr));
}

void Semaphore::release(int more) {
    {
        std::lock_guard guard(lock);
        count += more;
    }
    raised.notify_all();
}

void Semaphore::acquire() { acquire(std::stop_token{}); }

bool Semaphore::acquire(std::stop_token stop) {
    std::unique_lock guard(lock);
    // The wait returns the condition itself, so a count above 0 is taken even after a stop
    // request.
    if (!raised.wait(guard, std::move(stop), [&] { return count > 0; })) return false;
    count--;
    return true;
}

} // namespace QuenCore
