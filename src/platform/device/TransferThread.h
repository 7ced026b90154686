// The thread behind Transfer: hands requests to libcurl, at most so many of each lane at a time.
#pragma once

#include "core/Worker.h"
#include "platform/device/Transfer.h"

#include <array>
#include <chrono>
#include <climits>
#include <deque>
#include <memory>
#include <mutex>
#include <vector>

namespace device {

class Exchange;

class TransferThread {
public:
    static TransferThread& shared();

    TransferThread();
    ~TransferThread();

    void add(std::shared_ptr<Transfer> transfer);
    void setLimits(int foreground, int background);
    void wake();

private:
    struct Waiting {
        int limit; // of transfers under way
        std::deque<std::shared_ptr<Transfer>> transfers;
    };

    void run(const std::stop_token& stop);
    void endAll();
    void takeFinished();
    void dropStale();
    void startWaiting();
    std::vector<std::shared_ptr<Transfer>> takeWaiting();
    void start(const std::shared_ptr<Transfer>& transfer);
    std::unique_ptr<Exchange> release(void* easy);

    std::mutex lock;
    std::array<Waiting, 3> lanes{Waiting{INT_MAX}, Waiting{4}, Waiting{1}}; // by Lane; guarded by `lock`

    struct CloseMulti {
        void operator()(void* opened) const;
    };
    const std::unique_ptr<void, CloseMulti> multi;     // libcurl's CURLM
    std::vector<std::unique_ptr<Exchange>> exchanges;  // the thread's own, like the next one
    std::chrono::steady_clock::time_point lastSilence; // when a server was given up
    QuenCore::Worker worker;                           // ends before the rest goes
};

} // namespace device
