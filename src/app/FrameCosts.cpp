#include "app/FrameCosts.h"

#include "platform/engine/App.h"
#include "ui/ScreenManager.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <fstream>
#include <unistd.h>

namespace ZOL {

namespace {

double milliseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

} // namespace

void FrameCosts::runFrame(double seconds) {
    const double start = milliseconds();
    engine::App::runFrame(seconds);
    const double cost = milliseconds() - start;
    _played += seconds;

    const ScreenManager* screens = ScreenManager::instance();
    BaseScreen* screen = screens ? screens->navScreen() : nullptr;
    if (!screen) return;
    Costs& costs = _costs[screen->className()];
    std::erase_if(_seen, [](const auto& seen) { return seen.expired(); });
    if (std::ranges::none_of(_seen, [&](const auto& seen) { return seen.lock().get() == screen; })) {
        _seen.push_back(screen->weak_from_this());
        _opening = cost; // its first picture comes with the next frame
        _openFor = 0;
        costs.openings++;
    } else if (_opening > 0) {
        costs.opening = std::max(costs.opening, _opening + cost);
        _opening = 0;
    } else {
        costs.frames.push_back(float(cost));
    }
    if ((_openFor += seconds) > 1) costs.longest = std::max(costs.longest, cost);
}

void FrameCosts::print() {
    for (const auto& [screen, costs] : _costs) {
        if (costs.frames.empty()) continue; // it was gone at once
        std::vector<float> sorted = costs.frames;
        std::ranges::sort(sorted);
        std::printf("%s opened %d times in %.1f ms, half of %zu frames in %.2f ms, the longest in %.1f ms\n",
                    screen.c_str(), costs.openings, costs.opening, sorted.size(), sorted[sorted.size() / 2],
                    costs.longest);
    }
    _costs.clear();
    std::ifstream memory("/proc/self/statm"), files("/proc/self/io");
    double pages = 0, resident = 0, written = 0;
    memory >> pages >> resident;
    for (std::string name; files >> name >> written;)
        if (name == "write_bytes:") break;
    std::printf("memory %.1f MB, written %.1f MB\n", resident * double(sysconf(_SC_PAGESIZE)) / 1e6, written / 1e6);
}

} // namespace ZOL
