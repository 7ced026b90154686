#include "core/Worker.h"

#include "core/Errors.h"

#include <gtest/gtest.h>

#include <atomic>

using namespace QuenCore;

TEST(Worker, CarriesItsErrorToTheOneWhoJoins) {
    Worker worker("failing", [](std::stop_token) { throw FormatError("bad file"); });
    while (worker.isRunning()) std::this_thread::yield();
    EXPECT_THROW(worker.join(), FormatError);
    EXPECT_NO_THROW(worker.join());
    EXPECT_FALSE(Worker().isRunning());
}

TEST(Worker, SemaphoreHandsOutEachJobOnceAndWakesForTheStop) {
    Semaphore jobs, done;
    std::atomic<int> taken = 0;
    {
        std::vector<std::unique_ptr<Worker>> workers;
        for (int i = 0; i < 4; i++) {
            workers.push_back(std::make_unique<Worker>("worker with a long name", [&](std::stop_token stop) {
                while (jobs.acquire(stop)) {
                    taken++;
                    done.release();
                }
            }));
        }
        jobs.release(100);
        jobs.release();
        for (int i = 0; i < 101; i++) done.acquire();
        EXPECT_TRUE(workers[0]->isRunning());
    }
    EXPECT_EQ(taken, 101);
}
