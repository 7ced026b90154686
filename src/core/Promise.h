// Results to come. Whoever makes a result holds its Deferred and settles it once: resolved, rejected or cancelled, with
// any arguments. Everybody else watches it as a Promise:
//     DeferredPtr result = Deferred::create();
//     result->done([](int count) { ... })->fail([] { ... });
//     result->resolve(3);
// Nobody waits: callbacks run on the main thread, inside the call that settles, in the order in which they were added;
// one added later runs at once, inside the adding call. What a callback throws ends that round and reaches the caller.
// A callback that must not outlive its object is wrapped in whileAlive (WhileAlive.h).
#pragma once

#include "core/Callback.h"

#include <memory>
#include <vector>

namespace QuenCore {

class Deferred;
class Promise;
using DeferredPtr = std::shared_ptr<Deferred>;
using PromisePtr = std::shared_ptr<Promise>;

using Arguments = std::vector<Value>;
using ArgumentsPtr = std::shared_ptr<const Arguments>;
using Callbacks = std::vector<Callback>;

enum class PromiseState { Pending, Resolved, Rejected, Cancelled };

class Promise : public std::enable_shared_from_this<Promise> {
public:
    virtual ~Promise() = default;
    Promise(const Promise&) = delete;

    PromiseState state() const { return _state; }
    bool isPending() const { return _state == PromiseState::Pending; }
    bool isResolved() const { return _state == PromiseState::Resolved; }
    bool isRejected() const { return _state == PromiseState::Rejected; }
    bool isCancelled() const { return _state == PromiseState::Cancelled; }

    // What it was settled with or, while pending, the latest progress; null when that came without arguments.
    ArgumentsPtr getArgs() const { return _args; }

    // A callback for another outcome is never called, an empty one ignored. All give this promise back, for chaining.
    PromisePtr done(Callback callback) { return on(kDone, std::move(callback)); }
    PromisePtr fail(Callback callback) { return on(kFail, std::move(callback)); }
    PromisePtr cancelled(Callback callback) { return on(kCancelled, std::move(callback)); }
    PromisePtr always(Callback callback) { return on(kDone | kFail | kCancelled, std::move(callback)); }
    PromisePtr progress(Callback callback) { return on(kProgress, std::move(callback)); }
    PromisePtr then(Callback done, Callback fail = {}, Callback progress = {}, Callback cancelled = {});

    PromisePtr done(const Callbacks& callbacks) { return on(kDone, callbacks); }
    PromisePtr fail(const Callbacks& callbacks) { return on(kFail, callbacks); }
    PromisePtr cancelled(const Callbacks& callbacks) { return on(kCancelled, callbacks); }
    PromisePtr always(const Callbacks& callbacks) { return on(kDone | kFail | kCancelled, callbacks); }
    PromisePtr progress(const Callbacks& callbacks) { return on(kProgress, callbacks); }
    PromisePtr then(const Callbacks& done, const Callbacks& fail, const Callbacks& progress,
                    const Callbacks& cancelled);

    // A new result that is resolved or rejected when this one is: with what the filter returns, or with the same
    // arguments where there is no filter. It stays pending when this one is cancelled.
    DeferredPtr pipe(Callback doneFilter = {}, Callback failFilter = {});

protected:
    Promise() = default;

    void settle(PromiseState state, ArgumentsPtr args);
    void tellProgress(ArgumentsPtr args);

private:
    enum Outcomes : unsigned { kDone = 1, kFail = 2, kCancelled = 4, kProgress = 8 };

    struct Waiting {
        unsigned outcomes;
        Callback callback;
    };

    static unsigned outcomeOf(PromiseState state);
    PromisePtr on(unsigned outcomes, Callback callback);
    PromisePtr on(unsigned outcomes, const Callbacks& callbacks);

    PromiseState _state = PromiseState::Pending;
    ArgumentsPtr _args;
    std::vector<Waiting> _waiting;
};

class Deferred final : public Promise {
    struct Key {};

public:
    explicit Deferred(Key) {}
    static DeferredPtr create() { return std::make_shared<Deferred>(Key{}); }

    PromisePtr promise() { return shared_from_this(); }

    // With any values as arguments, or none. InvalidOperationError when it has been settled before: a reply that may
    // come late tests isPending first. All give this Deferred back.
    template<class... T>
    DeferredPtr resolve(T&&... values) {
        return resolveArgs(pack(std::forward<T>(values)...));
    }
    template<class... T>
    DeferredPtr reject(T&&... values) {
        return rejectArgs(pack(std::forward<T>(values)...));
    }
    template<class... T>
    DeferredPtr cancel(T&&... values) {
        return cancelArgs(pack(std::forward<T>(values)...));
    }
    // Does nothing once settled.
    template<class... T>
    DeferredPtr notify(T&&... values) {
        return notifyArgs(pack(std::forward<T>(values)...));
    }

    DeferredPtr resolveArgs(ArgumentsPtr args) { return settled(PromiseState::Resolved, std::move(args)); }
    DeferredPtr rejectArgs(ArgumentsPtr args) { return settled(PromiseState::Rejected, std::move(args)); }
    DeferredPtr cancelArgs(ArgumentsPtr args) { return settled(PromiseState::Cancelled, std::move(args)); }
    DeferredPtr notifyArgs(ArgumentsPtr args) {
        DeferredPtr kept = self();
        tellProgress(std::move(args));
        return kept;
    }

private:
    template<class... T>
    static ArgumentsPtr pack(T&&... values) {
        if constexpr (sizeof...(T) == 0) {
            return nullptr;
        } else {
            return std::make_shared<const Arguments>(Arguments{Callback::argument(std::forward<T>(values))...});
        }
    }

    DeferredPtr self() { return std::static_pointer_cast<Deferred>(shared_from_this()); }
    DeferredPtr settled(PromiseState state, ArgumentsPtr args) {
        DeferredPtr kept = self(); // a callback may drop the last other reference
        settle(state, std::move(args));
        return kept;
    }
};

// Several promises as one: resolved when all of them are, rejected when all have settled and one was rejected. Its
// arguments are theirs, one after the other; a promise without any adds a null. It stays pending when it joins none,
// and when one of them is cancelled.
class When final : public Promise {
    struct Key {};

public:
    explicit When(Key) {}
    static PromisePtr create(const std::vector<PromisePtr>& promises);

private:
    void join(const std::vector<PromisePtr>& promises);
    void countSettled();

    std::vector<ArgumentsPtr> results; // by place in the list of promises
    std::size_t settledCount = 0;
    bool success = true;
};

} // namespace QuenCore
