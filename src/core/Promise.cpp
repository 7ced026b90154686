/*
 * Keeps callbacks together with a bit mask of the outcomes they are for, and runs the matching
 * ones when a promise settles. A pending promise collects them in one list; settle stores state
 * and arguments, empties that list and goes through it, while tellProgress leaves the list in
 * place. Built on this, pipe passes an outcome on to a new Deferred, and When counts the outcomes
 * of several promises before it settles itself.
 */
#include "core/Promise.h"

#include "core/Errors.h"

#include <utility>

namespace QuenCore {
namespace {

std::span<const Value> valuesOf(const ArgumentsPtr& args) {
    return args ? std::span<const Value>(*args) : std::span<const Value>();
}

const char* actionOf(PromiseState state) {
    switch (state) {
    case PromiseState::Resolved: return "resolve";
    case PromiseState::Rejected: return "reject";
    default: return "cancel";
    }
}

} // namespace

unsigned Promise::outcomeOf(PromiseState state) {
    switch (state) {
    case PromiseState::Resolved: return kDone;
    case PromiseState::Rejected: return kFail;
    case PromiseState::Cancelled: return kCancelled;
    default: return 0;
    }
}

// The mask decides: always() passes 1 | 2 | 4 = 7, which shares a bit with the 1 of a resolved
// promise, so the callback runs. Progress has 8, which no settled state matches, so a progress
// callback added late is dropped.
PromisePtr Promise::on(unsigned outcomes, Callback callback) {
    PromisePtr self = shared_from_this();
    if (!callback) return self;
    if (isPending()) {
        _waiting.push_back({outcomes, std::move(callback)});
    } else if (outcomes & outcomeOf(_state)) {
        callback(valuesOf(_args));
    }
    return self;
}

PromisePtr Promise::on(unsigned outcomes, const Callbacks& callbacks) {
    PromisePtr self = shared_from_this();
    for (const Callback& callback : callbacks) on(outcomes, callback);
    return self;
}

PromisePtr Promise::then(Callback done, Callback fail, Callback progress, Callback cancelled) {
    PromisePtr self = on(kDone, std::move(done));
    on(kFail, std::move(fail));
    on(kProgress, std::move(progress));
    on(kCancelled, std::move(cancelled));
    return self;
}

PromisePtr Promise::then(const Callbacks& done, const Callbacks& fail, const Callbacks& progress,
                         const Callbacks& cancelled) {
    PromisePtr self = on(kDone, done);
    on(kFail, fail);
    on(kProgress, progress);
    on(kCancelled, cancelled);
    return self;
}

DeferredPtr Promise::pipe(Callback doneFilter, Callback failFilter) {
    DeferredPtr piped = Deferred::create();
    // This promise alone keeps the callbacks, so it is there when they run.
    const auto filtered = [this](const Callback& filter) -> ArgumentsPtr {
        if (!filter) return _args;
        // What the filter returns becomes the one and only argument, however many came in.
        return std::make_shared<const Arguments>(Arguments{filter(valuesOf(_args))});
    };
    then([=] { piped->resolveArgs(filtered(doneFilter)); }, [=] { piped->rejectArgs(filtered(failFilter)); });
    return piped;
}

// The callbacks leave their list before the first one runs: a callback may add more, and what it throws loses the rest.
// Those for other outcomes go too, since what they captured may hold this very promise.
void Promise::settle(PromiseState state, ArgumentsPtr args) {
    if (!isPending()) {
        throw InvalidOperationError(std::string("Can only ") + actionOf(state) + " a pending Deferred.");
    }
    // Both are set before any callback runs, so one that adds another callback finds the promise
    // settled, and the new one runs at once.
    _args = std::move(args);
    _state = state;
    const std::vector<Waiting> waiting = std::exchange(_waiting, {});
    for (const Waiting& one : waiting) {
        if (one.outcomes & outcomeOf(state)) one.callback(valuesOf(_args));
    }
}

void Promise::tellProgress(ArgumentsPtr args) {
    if (!isPending()) return;
    _args = args;
    // Copied first, because a listener may add callbacks or settle the promise, and either changes
    // the list being read.
    std::vector<Callback> listeners;
    for (const Waiting& one : _waiting) {
        if (one.outcomes & kProgress) listeners.push_back(one.callback);
    }
    for (const Callback& listener : listeners) listener(valuesOf(args));
}

PromisePtr When::create(const std::vector<PromisePtr>& promises) {
    auto when = std::make_shared<When>(Key{});
    when->join(promises);
    return when;
}

// The joined promises keep this one alive, not the other way round: what never settles leaves no cycle behind.
void When::join(const std::vector<PromisePtr>& promises) {
    // Sized before the first then(): a promise that is already settled calls back at once, and
    // countSettled compares with this size.
    results.resize(promises.size());
    const PromisePtr self = shared_from_this();
    for (std::size_t i = 0; i < promises.size(); i++) {
        const auto settled = [this, self, i, joined = promises[i].get()](bool resolved) {
            results[i] = joined->getArgs();
            success = success && resolved;
            countSettled();
        };
        promises[i]->then([settled] { settled(true); }, [settled] { settled(false); });
    }
}

// With three promises the first two calls stop at 1 < 3 and 2 < 3, and the third settles.
// Arguments (1, 2), none and (3) become 1, 2, null, 3, in the order of the list, whichever settled
// first.
void When::countSettled() {
    if (++settledCount < results.size()) return;
    Arguments all;
    for (const ArgumentsPtr& args : results) {
        if (args) {
            all.insert(all.end(), args->begin(), args->end());
        } else {
            all.emplace_back();
        }
    }
    settle(success ? PromiseState::Resolved : PromiseState::Rejected,
           std::make_shared<const Arguments>(std::move(all)));
}

} // namespace QuenCore
