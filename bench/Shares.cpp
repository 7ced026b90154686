/*
 * Finds where the CPU time of some work goes by interrupting it at a steady interval and noting
 * the call stack. `shares` reserves all room first, lets the timer run only during the work, and
 * turns addresses into names afterwards, when allocating is allowed again. The signal handler and
 * `shares` meet in the global `samples`, so only one measurement can run at a time.
 */
#include "bench/Shares.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <sys/time.h>

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace bench {

namespace {

constexpr int kDepth = 40;
constexpr std::size_t kMaxSamples = 20000;
constexpr suseconds_t kInterval = 1000; // microseconds

struct Sample {
    void* calls[kDepth];
    int depth;
};
std::vector<Sample> samples;

void takeSample(int) {
    // Growing would allocate inside a signal handler, so samples beyond the reserved room are
    // dropped.
    if (samples.size() == samples.capacity()) return;
    Sample& sample = samples.emplace_back();
    sample.depth = backtrace(sample.calls, kDepth);
}

std::string nameOf(void* address) {
    Dl_info info;
    if (!dladdr(address, &info) || !info.dli_sname) return {};
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, &status), &std::free);
    return name ? name.get() : info.dli_sname;
}

void setTimer(suseconds_t interval) {
    // The second pair starts the timer, the first repeats it; zeros stop it.
    const itimerval timer{{0, interval}, {0, interval}};
    setitimer(ITIMER_PROF, &timer, nullptr);
}

} // namespace

void shares(const std::function<void()>& work, std::span<Part> parts) {
    samples.clear();
    samples.reserve(kMaxSamples);
    Sample first;
    first.depth = backtrace(first.calls, kDepth); // loads what it needs, which a signal handler may not
    const auto before = std::signal(SIGPROF, &takeSample);
    setTimer(kInterval);
    work();
    setTimer(0);
    std::signal(SIGPROF, before);

    std::map<void*, Part*> partOf;
    const auto find = [&](void* address) {
        // Each address is named only once; a null entry remembers that no part fits.
        const auto [entry, isNew] = partOf.try_emplace(address, nullptr);
        if (isNew) {
            const std::string name = nameOf(address);
            // If several parts fit one name, the first in the list wins.
            const auto part =
                std::ranges::find_if(parts, [&](const Part& p) { return name.find(p.function) != std::string::npos; });
            if (part != parts.end()) entry->second = &*part;
        }
        return entry->second;
    };
    for (Part& part : parts) part.share = 0;
    for (const Sample& sample : samples) {
        for (int i = 0; i < sample.depth; i++) {
            if (Part* part = find(sample.calls[i])) {
                // Samples without a part count in the divisor too, so the shares can add up to
                // less than 1.
                part->share += 1 / static_cast<double>(samples.size());
                break;
            }
        }
    }
}

} // namespace bench
