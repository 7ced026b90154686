// A lock for which many wait: it goes to whoever has asked for least. So who asks for much waits for himself, and the
// others hardly notice.
#pragma once

#include <chrono>
#include <condition_variable>
#include <ctime>
#include <list>
#include <map>
#include <mutex>
#include <string>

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
public:
    // Long work lets others have theirs so often.
    static constexpr std::chrono::milliseconds kLength{10};

    // What one thread locks, for std::unique_lock and std::condition_variable_any.
    class Turn {
    public:
        Turn(Turns& turns, std::string sender) : turns_(turns), sender_(std::move(sender)) {}
        void lock() { turns_.begin(*this); }
        void unlock() { turns_.end(*this); }
        // What comes now is the rest of something long: what is new goes first.
        void goOn() { goesOn_ = true; }

    private:
        friend Turns;
        Turns& turns_;
        const std::string sender_;
        bool goesOn_ = false, isNext_ = false;
        std::chrono::steady_clock::time_point since_; // it waits, or has the lock
        std::condition_variable woken_;
    };

    std::size_t waiting(); // how many

private:
    using Clock = std::chrono::steady_clock;

    void begin(Turn& turn);
    void end(Turn& turn);
    Clock::duration heldBy(const std::string& sender) const;

    std::mutex mutex_;
    bool isTaken_ = false;
    std::list<Turn*> waiting_; // in the order in which they came
    // How long each sender has held it. Who was away for a while counts like the one who had it last.
    std::map<std::string, Clock::duration> held_;
    Clock::duration least_{};
};

} // namespace localserver
