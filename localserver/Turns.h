// A lock for which many wait: it goes to whoever will have had least of it after his turn. So who asks for much waits
// for himself, and the others hardly notice.
#pragma once

#include <chrono>
#include <condition_variable>
#include <ctime>
#include <functional>
#include <list>
#include <map>
#include <mutex>
#include <string>
#include <utility>

namespace localserver {

// What the thread has worked, however busy the machine is.
struct WorkClock {
    static std::chrono::nanoseconds now() {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
    }
};

class Turns {
    using Clock = std::chrono::steady_clock;
    using Now = std::function<Clock::time_point()>;
    struct Share {
        Clock::duration had{}; // of the lock
        int turns = 0;         // that he waits for or has
    };
    // One or several who count as one: among themselves they are served in the same way.
    struct Sender : Share {
        std::map<std::string, Share> members;
        Clock::duration least{}; // with which one comes who was away
    };

public:
    // Long work lets others have theirs so often.
    static constexpr std::chrono::milliseconds kLength{10};

    explicit Turns(Now now = Clock::now) : now_(std::move(now)) {} // only whoever has the lock asks for the time

    // What one thread locks, for std::unique_lock and std::condition_variable_any.
    class Turn {
    public:
        Turn(Turns& turns, std::string sender, std::string member = {})
            : turns_(turns), name_(std::move(sender)), memberName_(std::move(member)) {}
        void lock() { turns_.begin(*this); }
        void unlock() { turns_.end(*this); }
        // What comes now is the rest of something long. It takes a whole turn; what is new is short.
        void goOn() { goesOn_ = true; }

    private:
        friend Turns;
        Turns& turns_;
        const std::string name_, memberName_;
        Sender* sender_ = nullptr; // while it waits or has the lock; likewise the next
        Share* member_ = nullptr;
        bool goesOn_ = false, isNext_ = false;
        std::condition_variable woken_;
    };

    std::size_t waiting(); // how many

private:
    static void arrive(Share& share, Clock::duration least);
    void begin(Turn& turn);
    void end(Turn& turn);

    const Now now_;
    std::mutex mutex_;
    bool isTaken_ = false;
    Clock::time_point since_;  // it is
    std::list<Turn*> waiting_; // in the order in which they came
    std::map<std::string, Sender> senders_;
    Clock::duration least_{}; // what the latest one had had before his turn
};

} // namespace localserver
