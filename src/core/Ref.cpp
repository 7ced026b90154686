/*
 * Destroys nested data with limited recursion: up to 200 calls of destroyNested run inside one
 * another, and what lies deeper waits in a list for the outermost call.
 */
#include "core/Ref.h"

#include "core/Errors.h"
#include "core/Nesting.h"

#include <vector>

namespace QuenCore {

void Nesting::fail() { throw InvalidOperationError("data is nested too deeply"); }

namespace detail {

namespace {

struct Waiting {
    void* what;
    void (*destroy)(void*);
};

constexpr int kDeepest = 200;
constinit thread_local int depth = 0;
constinit thread_local std::vector<Waiting>* waiting = nullptr; // belongs to the outermost call

} // namespace

void destroyNested(void* what, void (*destroy)(void*)) {
    if (depth == kDeepest) return waiting->push_back({what, destroy});
    if (depth > 0) {
        depth++;
        destroy(what);
        depth--;
        return;
    }
    std::vector<Waiting> later;
    waiting = &later;
    depth = 1;
    destroy(what);
    // The depth is 1 again for each waiting item, so it may nest as deeply and add more to the
    // list.
    while (!later.empty()) {
        const Waiting next = later.back();
        later.pop_back();
        next.destroy(next.what);
    }
    depth = 0;
}

} // namespace detail

} // namespace QuenCore
