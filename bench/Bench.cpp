/*
 * Collects the registered benches, runs the chosen ones and prints each figure beside its aim.
 * Registrations fill a shared list while static objects are constructed, before `main` sorts it.
 * `measure` does the timing for the header's `seconds`, by the CPU clock of the thread; `figure`
 * prints a result and remembers a missed aim, which `main` turns into the exit code.
 */
#include "bench/Bench.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <ctime>
#include <string>
#include <vector>

namespace bench {

namespace {

struct Entry {
    const char* name;
    void (*run)();
};

// A static inside the function exists from the first registration on, whichever file that comes
// from.
std::vector<Entry>& entries() {
    static std::vector<Entry> entries;
    return entries;
}

bool missed = false;

// 4 digits, whatever the size.
std::string number(double value) {
    // 280 has the logarithm 2.4 and gets 1 decimal, "280.0"; 0.05 has -1.3, rounded down to -2,
    // and gets 5, "0.05000". The lower bound of 1e-9 keeps the logarithm of zero finite.
    const int decimals =
        std::clamp(3 - static_cast<int>(std::floor(std::log10(std::max(std::abs(value), 1e-9)))), 0, 9);
    char text[64];
    std::snprintf(text, sizeof text, "%.*f", decimals, value);
    return text;
}

} // namespace

double now() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

void measure(std::span<const Sample> samples, std::span<double> seconds) {
    constexpr double kTotal = 0.6;
    constexpr double kShortest = 200e-6; // of one sample: the clock isn't finer than a microsecond
    std::vector<int> calls;
    for (std::size_t i = 0; i < samples.size(); i++) {
        // The first call only warms up; its time is dropped.
        samples[i](1);
        seconds[i] = samples[i](1);
        // A call of 2 microseconds is repeated 100 times per sample, one of a millisecond runs
        // once.
        calls.push_back(static_cast<int>(std::clamp(kShortest / std::max(seconds[i], 1e-9), 1.0, 1e6)));
    }
    const double end = now() + kTotal * static_cast<double>(samples.size());
    // Slow work still gets five rounds after the time is used up.
    for (int round = 0; round < 5 || now() < end; round++)
        for (std::size_t i = 0; i < samples.size(); i++)
            seconds[i] = std::min(seconds[i], samples[i](calls[i]) / calls[i]);
}

void figure(std::string_view name, double value, std::string_view unit, Aim aim, double peer) {
    const bool reached =
        aim.kind == Aim::Kind::None || (aim.kind == Aim::Kind::AtMost ? value <= aim.value : value >= aim.value);
    missed = missed || !reached;
    std::string line(name);
    const auto column = [&line](std::size_t at, const std::string& text) {
        // Text that already reaches past the column is never cut: a name of 40 characters moves
        // the value to column 41.
        line.resize(std::max(at, line.size() + 1), ' ');
        line += text;
    };
    column(36, number(value) + ' ' + std::string(unit));
    if (aim.kind != Aim::Kind::None)
        column(56, (aim.kind == Aim::Kind::AtMost ? "aim: at most " : "aim: at least ") + number(aim.value));
    if (!std::isnan(peer)) column(82, "peer: " + number(peer));
    if (!reached) column(98, "MISSED");
    std::puts(line.c_str());
    std::fflush(stdout);
}

Registration::Registration(const char* name, void (*run)()) { entries().push_back({name, run}); }

} // namespace bench

// Runs the benches whose names hold the argument, or all.
int main(int count, char** arguments) {
    // The order of registration across files isn't fixed.
    std::sort(bench::entries().begin(), bench::entries().end(),
              [](const auto& a, const auto& b) { return std::string_view(a.name) < b.name; });
    const std::string_view wanted = count > 1 ? arguments[1] : "";
    for (const auto& [name, run] : bench::entries())
        if (std::string_view(name).find(wanted) != std::string_view::npos) run();
    return bench::missed ? 1 : 0;
}
