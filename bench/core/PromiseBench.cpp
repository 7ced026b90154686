// A promise from its making to its callbacks, as every server call and load goes through one; against the plainest
// thing that could do the same with one fixed list of parameters.
#include "bench/Bench.h"
#include "core/Promise.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

using namespace bench;
using namespace QuenCore;

namespace {

struct Plain {
    std::vector<std::function<void(int, const std::string&)>> done, fail;
};

} // namespace

BENCH(promises) {
    constexpr int kPromises = 1000;
    int heard = 0;
    const std::string text = "ok";
    const auto ours = [&] {
        for (int i = 0; i < kPromises; i++) {
            const DeferredPtr result = Deferred::create();
            result->done([&heard](int count, const std::string&) { heard += count; })->fail([&heard] { heard--; });
            result->resolve(i, text);
        }
    };
    const auto plain = [&] {
        for (int i = 0; i < kPromises; i++) {
            const auto result = std::make_shared<Plain>();
            result->done.push_back([&heard](int count, const std::string&) { heard += count; });
            result->fail.push_back([&heard](int, const std::string&) { heard--; });
            for (const auto& callback : result->done) callback(i, text);
        }
    };
    const auto [promise, list] = seconds(ours, plain);
    figure("promise with two callbacks", promise / kPromises * 1e9, "ns", atMost(250), list / kPromises * 1e9);
    keep(heard);
}
