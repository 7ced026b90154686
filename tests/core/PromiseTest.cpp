/*
 * Exercises promises through their whole life: callbacks are attached, a Deferred is settled or
 * notified, and the callbacks of that outcome run within the same call. Most tests log names into
 * a shared list, so the order of calls can be compared. Others follow arguments through pipe and
 * When, or use weak pointers to see what is still held once a promise is done.
 */
#include "core/Promise.h"

#include "core/Errors.h"
#include "core/WhileAlive.h"

#include <gmock/gmock.h>

#include <string>
#include <vector>

using namespace QuenCore;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct PromiseTest : testing::Test {
    DeferredPtr deferred = Deferred::create();
    std::vector<std::string> heard;

    // The returned callback holds the fixture by its bare this, so it must not run after the test
    // has ended. The text is copied into it.
    auto hear(std::string what) {
        return [this, what] { heard.push_back(what); };
    }
};

// The owner type for whileAlive. It can be gone in two ways: flagged as destroyed while still in
// memory, or really freed.
struct Screen : std::enable_shared_from_this<Screen> {
    bool isDestroyed() const { return destroyed; }
    bool destroyed = false;
    int shown = 0;
};

} // namespace

TEST_F(PromiseTest, CallsTheCallbacksOfItsOutcomeInOrder) {
    deferred->done(hear("done 1"))->always(hear("always"))->fail(hear("fail"))->cancelled(hear("cancelled"));
    deferred->then(hear("done 2"), hear("fail 2"));
    // Empty callbacks are accepted and skipped, so callers may pass on an optional callback
    // without testing it.
    deferred->done(nullptr)->done(std::function<void()>());
    EXPECT_TRUE(deferred->isPending());
    deferred->resolve();
    EXPECT_TRUE(deferred->isResolved());
    EXPECT_THAT(heard, ElementsAre("done 1", "always", "done 2"));
    heard.clear();
    // Once the promise is resolved, a matching callback runs at once, inside the call that adds
    // it; those for other outcomes are never called.
    deferred->done(hear("late"))->fail(hear("never"))->always(hear("late always"))->progress(hear("never"));
    EXPECT_THAT(heard, ElementsAre("late", "late always"));

    const DeferredPtr cancelled = Deferred::create();
    heard.clear();
    cancelled->always(hear("a"))->cancelled(hear("b"))->done(hear("never"));
    cancelled->cancel();
    cancelled->cancelled(Callbacks{hear("c"), hear("d")});
    EXPECT_THAT(heard, ElementsAre("a", "b", "c", "d"));
}

TEST_F(PromiseTest, SettlesOnce) {
    deferred->cancel(1);
    // Runs one attempt to settle and returns the text of its error. If nothing is thrown, the
    // returned text matches none of the expected messages, so the comparison fails.
    const auto message = [](auto settle) -> std::string {
        try {
            settle();
        } catch (const InvalidOperationError& error) {
            return error.what();
        }
        return "settled twice";
    };
    EXPECT_EQ(message([&] { deferred->resolve(2); }), "Can only resolve a pending Deferred.");
    EXPECT_EQ(message([&] { deferred->reject(2); }), "Can only reject a pending Deferred.");
    EXPECT_EQ(message([&] { deferred->cancel(2); }), "Can only cancel a pending Deferred.");
    // Unlike a second settling, a late notify is no error. It is ignored and leaves the arguments
    // of the cancel, here 1, in place.
    deferred->notify(2);
    EXPECT_TRUE(deferred->isCancelled());
    EXPECT_EQ(deferred->getArgs()->at(0).as<int>(), 1);
}

TEST_F(PromiseTest, SpreadsItsArgumentsOverTheParameters) {
    const auto screen = std::make_shared<Screen>();
    deferred->resolve(7, "text", screen, nullptr);
    int calls = 0;
    // A callback may take no parameters at all; otherwise their number has to match the arguments,
    // as the refusals below show.
    deferred->done([&] { calls++; });
    deferred->done([&](int number, const std::string& text, std::shared_ptr<Screen> shown, const Value& nothing) {
        EXPECT_EQ(number, 7);
        EXPECT_EQ(text, "text");
        EXPECT_EQ(shown, screen);
        EXPECT_TRUE(nothing.isNull());
        calls++;
    });
    // A Value parameter takes whatever was passed, and a null argument becomes an empty
    // shared_ptr.
    deferred->done([&](const Value&, std::string, const Value&, std::shared_ptr<Screen> none) {
        EXPECT_EQ(none, nullptr);
        calls++;
    });
    EXPECT_EQ(calls, 3);
    // The promise is already resolved, so the error comes out of done itself. Refused are a wrong
    // number of parameters, a float for the int 7, and an int for null: numbers are not converted
    // to fit.
    EXPECT_THROW(deferred->done([](int) {}), InvocationError);
    EXPECT_THROW(deferred->done([](float, std::string, Value, Value) {}), InvocationError);
    EXPECT_THROW(deferred->done([](int, std::string, Value, int) {}), InvocationError);
    EXPECT_THROW(Deferred::create()->resolve()->done([](int) {}), InvocationError);
}

TEST_F(PromiseTest, AnErrorInACallbackEndsTheRound) {
    // The exception leaves through resolve and "after" is dropped for good. The state changed
    // before the callbacks ran, so the promise counts as resolved and a later callback still runs.
    deferred->done(hear("before"))->done([] { throw FormatError("no"); })->done(hear("after"));
    EXPECT_THROW(deferred->resolve(), FormatError);
    EXPECT_TRUE(deferred->isResolved());
    deferred->done(hear("later"));
    EXPECT_THAT(heard, ElementsAre("before", "later"));
}

TEST_F(PromiseTest, CallbacksMayAddCallbacksAndDropThePromise) {
    // The promise is already resolved during the round, so the callback added here runs at once,
    // ahead of "first". Clearing the fixture's pointer then drops the last outside reference, yet
    // "second" must still be called: resolve has to keep the promise alive until its round ends.
    deferred->done([this] {
        deferred->done(hear("added inside"));
        heard.push_back("first");
        deferred = nullptr;
    });
    deferred->done(hear("second"));
    deferred->resolve();
    EXPECT_THAT(heard, ElementsAre("added inside", "first", "second"));
}

TEST_F(PromiseTest, ReportsProgressWhilePending) {
    std::vector<int> early, late;
    deferred->progress([&](int percent) { early.push_back(percent); });
    deferred->notify(10);
    EXPECT_EQ(deferred->getArgs()->at(0).as<int>(), 10);
    // Progress is not replayed: this callback misses the 10 and hears 20 only. The 30 comes after
    // resolve and reaches neither.
    deferred->progress([&](int percent) { late.push_back(percent); });
    deferred->notify(20)->resolve()->notify(30);
    EXPECT_THAT(early, ElementsAre(10, 20));
    EXPECT_THAT(late, ElementsAre(20));
}

TEST_F(PromiseTest, PipesThroughFilters) {
    // Without a filter the very same arguments are handed on. With one, its result becomes the
    // only argument: 2 * (1 + 2) = 6, or null if it returns nothing.
    const DeferredPtr same = deferred->pipe(), doubled = deferred->pipe([](int a, int b) { return 2 * (a + b); });
    const DeferredPtr nothing = deferred->pipe([] {});
    deferred->resolve(1, 2);
    EXPECT_EQ(same->getArgs(), deferred->getArgs());
    EXPECT_EQ(doubled->getArgs()->at(0).as<int>(), 6);
    EXPECT_TRUE(nothing->getArgs()->at(0).isNull());

    const DeferredPtr failing = Deferred::create(), cancelled = Deferred::create();
    // The first filter is for success and the second for failure. Cancelling is not passed on, so
    // the piped promise stays pending.
    const DeferredPtr rejected = failing->pipe({}, [] { return "why"; }), pending = cancelled->pipe();
    failing->reject();
    cancelled->cancel();
    EXPECT_TRUE(rejected->isRejected());
    EXPECT_EQ(rejected->getArgs()->at(0).as<std::string>(), "why");
    EXPECT_TRUE(pending->isPending());
}

TEST_F(PromiseTest, WhenJoinsThemAll) {
    const DeferredPtr second = Deferred::create();
    const PromisePtr both = When::create({deferred, second});
    // The second one settles first, but the arguments follow the order of the list: 1, 2, then a
    // null for the resolve without arguments.
    second->resolve();
    EXPECT_TRUE(both->isPending());
    deferred->resolve(1, 2);
    ASSERT_TRUE(both->isResolved());
    ASSERT_EQ(both->getArgs()->size(), 3u);
    EXPECT_EQ(both->getArgs()->at(1).as<int>(), 2);
    EXPECT_TRUE(both->getArgs()->at(2).isNull());

    const DeferredPtr rejected = Deferred::create()->reject("why"), third = Deferred::create();
    const PromisePtr failing = When::create({rejected, third, both});
    EXPECT_TRUE(failing->isPending());
    // The join waits for the last member even though one is already rejected. An empty Arguments
    // adds no entry, unlike a bare resolve, so the count is 1 + 0 + 3 = 4.
    third->resolveArgs(std::make_shared<Arguments>());
    EXPECT_TRUE(failing->isRejected());
    EXPECT_EQ(failing->getArgs()->size(), 4u);

    // An empty list never settles, and neither does a list with a cancelled member.
    EXPECT_TRUE(When::create({})->isPending());
    EXPECT_TRUE(When::create({Deferred::create()->cancel(), deferred})->isPending());
}

// What a promise's callbacks capture may hold the promise itself.
TEST_F(PromiseTest, LeavesNoCycleBehind) {
    std::weak_ptr<Promise> settled, joined, abandoned;
    {
        const DeferredPtr promise = Deferred::create(), never = Deferred::create();
        settled = promise;
        abandoned = never;
        // This callback holds its own promise and will never run, since the promise gets resolved.
        // Settling must therefore release the callbacks of the other outcomes too, or the promise
        // would keep itself alive.
        promise->fail([promise] {});
        joined = When::create({promise, never});
        promise->resolve();
        // No pointer to the joined promise is kept here; it lives on only through the member that
        // is still pending, and goes with it.
        EXPECT_FALSE(joined.expired());
    }
    EXPECT_TRUE(settled.expired());
    EXPECT_TRUE(joined.expired());
    EXPECT_TRUE(abandoned.expired());
}

TEST_F(PromiseTest, WhileAliveGuardsTheOwner) {
    auto screen = std::make_shared<Screen>();
    // The callback captures a bare pointer, so it does not own the screen and relies on the guard
    // to be skipped once the screen is gone.
    deferred->progress(whileAlive(screen.get(), [screen = screen.get()](int count) { screen->shown += count; }));
    deferred->notify(2);
    EXPECT_EQ(screen->shown, 2);
    screen->destroyed = true;
    deferred->notify(3);
    EXPECT_EQ(screen->shown, 2);
    screen = nullptr;
    // The screen has been freed by now. The test passes if this call does not touch it.
    deferred->notify(3);
}
