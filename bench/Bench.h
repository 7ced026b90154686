// Measures how fast things are, against the aims we set ourselves. `bench/run` builds and runs all of it.
//
//   BENCH(sorting) {
//       const auto [ours, theirs] = seconds([&] { return sortOurs(data); }, [&] { return sortTheirs(data); });
//       figure("sort 10,000 units", ours * 1e3, "ms", atMost(2), theirs * 1e3);
//   }
#pragma once

#include <array>
#include <functional>
#include <limits>
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

namespace bench {

struct Aim {
    enum class Kind { None, AtMost, AtLeast } kind = Kind::None;
    double value = 0;
};
inline Aim atMost(double value) { return {Aim::Kind::AtMost, value}; }
inline Aim atLeast(double value) { return {Aim::Kind::AtLeast, value}; }

// Prints one figure. `peer` is what a well-known implementation of the same thing reaches in this run.
void figure(std::string_view name, double value, std::string_view unit, Aim aim = {},
            double peer = std::numeric_limits<double>::quiet_NaN());

// CPU seconds of this thread.
double now();

// Makes the compiler work the value out.
template<class T>
void keep(const T& value) {
    asm volatile("" : : "r"(&value) : "memory");
}

// Work that uses up its input: `prepare` makes one for each call, outside the measured time.
template<class Prepare, class Run>
struct Prepared {
    Prepare prepare;
    Run run;
};
template<class Prepare, class Run>
Prepared(Prepare, Run) -> Prepared<Prepare, Run>;

// Takes the time of so many calls.
using Sample = std::function<double(int calls)>;

// What the calls return is freed outside the measured time.
template<class Work>
Sample sampleOf(const Work& work) {
    return [&work](int calls) {
        if constexpr (std::is_void_v<std::invoke_result_t<const Work&>>) {
            const double start = now();
            for (int i = 0; i < calls; i++) work();
            return now() - start;
        } else {
            std::vector<std::invoke_result_t<const Work&>> results;
            results.reserve(static_cast<std::size_t>(calls));
            const double start = now();
            for (int i = 0; i < calls; i++) results.push_back(work());
            const double end = now();
            keep(results);
            return end - start;
        }
    };
}
template<class Prepare, class Run>
Sample sampleOf(const Prepared<Prepare, Run>& work) {
    return [&work](int calls) {
        std::vector<std::invoke_result_t<const Prepare&>> inputs;
        for (int i = 0; i < calls; i++) inputs.push_back(work.prepare());
        const double start = now();
        for (auto& input : inputs) work.run(input);
        return now() - start;
    };
}

void measure(std::span<const Sample> samples, std::span<double> seconds);

// CPU seconds of one call of each, taken in turns: the best of many, so that other work on the machine counts little.
template<class... Works>
std::array<double, sizeof...(Works)> seconds(const Works&... works) {
    const std::array<Sample, sizeof...(Works)> samples{sampleOf(works)...};
    std::array<double, sizeof...(Works)> best;
    measure(samples, best);
    return best;
}

struct Registration {
    Registration(const char* name, void (*run)());
};

} // namespace bench

#define BENCH(name)                                                                                                    \
    static void bench_##name();                                                                                        \
    static const ::bench::Registration registration_##name(#name, &bench_##name);                                      \
    static void bench_##name()
