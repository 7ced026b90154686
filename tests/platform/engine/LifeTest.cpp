#include "tests/platform/engine/SceneFixture.h"

#include "core/Errors.h"
#include "platform/engine/Asset.h"

#include <thread>

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class LifeTest : public EmptyScene {};

TEST_F(LifeTest, CallbacksComeInOrder) {
    SceneObject* house = SceneObject::create("House");
    house->add<Teller>();
    SceneObject::create("Door", house)->add<Teller>();
    EXPECT_THAT(takeTold(), ElementsAre("created House", "enabled House", "created Door", "enabled Door"));

    runFrame();
    EXPECT_THAT(takeTold(),
                ElementsAre("started House", "started Door", "frame House", "frame Door", "late House", "late Door"));

    house->destroy();
    EXPECT_THAT(takeTold(), ElementsAre());
    runFrame();
    EXPECT_THAT(takeTold(), ElementsAre("frame House", "frame Door", "late House", "late Door", "disabled House",
                                        "disabled Door", "destroyed House", "destroyed Door"));
}

TEST_F(LifeTest, SwitchesReachAllBelowAndKeepTheirOwnState) {
    SceneObject* house = SceneObject::create("House");
    house->setActive(false);
    SceneObject* door = SceneObject::create("Door", house);
    SceneObject* bell = SceneObject::create("Bell", house);
    bell->setActive(false);
    auto* teller = door->add<Teller>();
    bell->add<Teller>();
    runFrame();
    EXPECT_THAT(takeTold(), ElementsAre()) << "nothing is created below what is off";

    house->setActive(true);
    EXPECT_THAT(takeTold(), ElementsAre("created Door", "enabled Door"));
    EXPECT_FALSE(bell->isActive());

    teller->setEnabled(false);
    runFrame();
    EXPECT_THAT(takeTold(), ElementsAre("disabled Door")) << "started only when enabled";
    house->setActive(false);
    teller->setEnabled(true);
    EXPECT_THAT(takeTold(), ElementsAre());
    bell->setParent(nullptr);
    bell->setActive(true);
    EXPECT_THAT(takeTold(), ElementsAre("created Bell", "enabled Bell"));
    bell->setParent(house);
    EXPECT_THAT(takeTold(), ElementsAre("disabled Bell"));
    house->destroyNow();
    EXPECT_THAT(takeTold(), ElementsAre("destroyed Door", "destroyed Bell"));
}

class First : public Teller {
public:
    static constexpr int kOrder = -100;
};
class Last : public Teller {
public:
    static constexpr int kOrder = 100;
};

TEST_F(LifeTest, OrderIsByTypeThenByCreation) {
    SceneObject::create("last")->add<Last>();
    SceneObject::create("a")->add<Teller>();
    SceneObject::create("b")->add<Teller>();
    SceneObject::create("first")->add<First>();
    runFrame();
    takeTold();
    SceneObject::create("earlier")->add<First>();
    Life::frame();
    EXPECT_THAT(takeTold(),
                ElementsAre("created earlier", "enabled earlier", "frame first", "frame a", "frame b", "frame last"))
        << "not before it has started";
}

TEST_F(LifeTest, StartedComesAfterTheCallThatMadeItAndBeforeTheFirstFrame) {
    // One makes another when it starts, which makes a third: all are started before any gets its frame.
    auto* a = SceneObject::create("a")->add<Teller>();
    a->on = [](std::string_view callback) {
        if (callback != "started") return;
        auto* b = SceneObject::create("b")->add<Teller>();
        EXPECT_EQ(told.back(), "enabled b");
        b->on = [](std::string_view callback) {
            if (callback == "started") SceneObject::create("c")->add<Teller>();
        };
    };
    takeTold();
    Life::start();
    EXPECT_THAT(takeTold(),
                ElementsAre("started a", "created b", "enabled b", "started b", "created c", "enabled c", "started c"));
}

TEST_F(LifeTest, WhatIsAddedDuringAStepJoinsTheNext) {
    auto* a = SceneObject::create("a")->add<Teller>();
    runFrame();
    a->on = [&](std::string_view callback) {
        if (callback == "frame") SceneObject::create("b")->add<Teller>(), a->on = nullptr;
    };
    takeTold();
    runFrame();
    EXPECT_THAT(takeTold(), ElementsAre("frame a", "created b", "enabled b", "started b", "late a", "late b"));
}

TEST_F(LifeTest, DestructionIsLate) {
    SceneObject* house = SceneObject::create("House");
    SceneObject* door = SceneObject::create("Door", house);
    SceneObject* bell = SceneObject::create("Bell", house);
    const Ref<SceneObject> houseRef = house, doorRef = door, bellRef = bell;
    house->destroy();
    house->destroy();
    EXPECT_EQ(Scene::find("House/Door"), door);
    bell->setParent(nullptr);
    auto* late = SceneObject::create("Late", house);
    const Ref<SceneObject> lateRef = late;

    Life::flush();
    EXPECT_FALSE(houseRef || doorRef || lateRef);
    EXPECT_TRUE(bellRef) << "it was moved out in time";
}

// Components destroy themselves, their object, each other and their parents, in every callback.
TEST_F(LifeTest, CallbacksMayDestroyAnything) {
    for (const std::string_view moment : {"created", "enabled", "started", "frame", "late", "disabled", "destroyed"}) {
        for (const bool atOnce : {true, false}) {
            SceneObject* top = SceneObject::create("top");
            SceneObject* middle = SceneObject::create("middle", top);
            middle->setActive(false);
            std::vector<Ref<Component>> all;
            for (int i = 0; i < 3; i++) {
                auto* teller = middle->add<Teller>();
                all.push_back(teller);
                teller->on = [=](std::string_view callback) {
                    if (callback != moment) return;
                    for (SceneObject* victim : {middle, top}) atOnce ? victim->destroyNow() : victim->destroy();
                    atOnce ? teller->destroyNow() : teller->destroy();
                    EXPECT_EQ(teller->object(), middle) << "its memory lasts until the callback returns";
                    SceneObject::create("new", top);
                };
            }
            middle->setActive(true);
            runFrame();
            if (top && !all[0]) continue;
            middle->setActive(false);
            top->destroyNow();
            runFrame();
            for (const auto& component : all) EXPECT_FALSE(component) << moment;
        }
        clear();
    }
}

TEST_F(LifeTest, CallbacksMayChangeTheTreeWhileItIsWalked) {
    SceneObject* top = SceneObject::create("top");
    SceneObject* other = SceneObject::create("other");
    for (const char* name : {"a", "b", "c"}) {
        SceneObject* child = SceneObject::create(name, top);
        child->add<Teller>()->on = [=](std::string_view callback) {
            if (callback != "disabled") return;
            child->setParent(other);
            SceneObject::create("new", top)->add<Teller>();
        };
    }
    takeTold();
    top->setActive(false);
    EXPECT_EQ(other->childCount(), 3);
    for (SceneObject* child : other->children()) EXPECT_TRUE(child->get<Teller>()->isRunning());
}

TEST_F(LifeTest, AnExceptionEndsOneCallbackOnly) {
    std::vector<std::string> logged;
    std::string stack;
    Console::setCallback([&](std::string_view text, std::string_view where, Console::LogLevel level) {
        EXPECT_EQ(level, Console::LogLevel::Exception);
        logged.emplace_back(text);
        stack = where;
        Console::write(level, "not fed back");
    });
    auto* a = SceneObject::create("a")->add<Teller>();
    SceneObject::create("b")->add<Teller>();
    a->on = [](std::string_view callback) { throw QuenCore::RangeError("in " + std::string(callback)); };
    takeTold();
    runFrame();
    EXPECT_THAT(takeTold(), ElementsAre("started a", "started b", "frame a", "frame b", "late a", "late b"));
    EXPECT_THAT(logged, ElementsAre("RangeError: in started", "RangeError: in frame", "RangeError: in late"));
    EXPECT_THAT(stack, HasSubstr("Life::lateFrame")) << "the stack is that of the throw";
    EXPECT_THAT(stack, Not(HasSubstr("__cxa_throw")));
    // Itself, the caller, and the rest.
    EXPECT_THAT(Console::callStack(),
                testing::MatchesRegex("engine::Console::callStack..\n[^\n]*\n[^\n]*HandleExceptions.*"));
    a->on = nullptr;
}

TEST_F(LifeTest, GoneReferences) {
    SceneObject* door = SceneObject::create("Door");
    Ref<SceneObject> ref = door;
    Ref<Teller> component = door->add<Teller>();
    std::unordered_map<Ref<SceneObject>, int> ages{{ref, 7}};
    bool seenInDestroyed = false;
    component->on = [&](std::string_view callback) { seenInDestroyed |= callback == "destroyed" && ref && component; };

    door->destroyNow();
    EXPECT_TRUE(seenInDestroyed) << "gone only when the callbacks have run";
    EXPECT_FALSE(ref || component);
    EXPECT_TRUE(ref == nullptr && ref.get() == nullptr);
    EXPECT_EQ(ages.erase(ref), 1u);

    Life::flush();
    // Calls through them do nothing and give zero or none.
    ref->setLocalPosition({1, 2, 3});
    ref->setActive(false);
    ref->destroy();
    EXPECT_EQ(ref->position(), Vector3());
    EXPECT_EQ(ref->parent(), nullptr);
    EXPECT_EQ(ref->childCount(), 0);
    EXPECT_EQ(ref->get<Teller>(), nullptr);
    component->setEnabled(false);
    component->object()->setParent(SceneObject::create("House"));
    EXPECT_EQ(Scene::find("House")->childCount(), 0);
    EXPECT_TRUE(ref->add<Teller>()->isDestroyed());
    EXPECT_THROW(Ref<SceneObject>()->isActive(), QuenCore::NullReferenceError);
}

TEST_F(LifeTest, OtherThreadsMayAskWhetherAReferenceIsGone) {
    const Ref<SceneObject> ref = SceneObject::create("Door");
    std::thread other([ref] {
        while (ref) {
            const Ref<SceneObject> copy = ref;
            std::this_thread::yield();
        }
    });
    ref->destroyNow();
    Life::flush();
    other.join();
    EXPECT_FALSE(ref);
}

class Sound : public Asset {
public:
    explicit Sound(bool& alive) : alive(alive) { alive = true; }
    ~Sound() override { alive = false; }
    const char* kindName() const override { return "Sound"; }
    bool& alive;
};

TEST_F(LifeTest, AssetsLiveAsLongAsAReference) {
    bool alive = false;
    Ref<Asset> kept;
    {
        const Ref<Sound> sound = create<Sound>(alive);
        kept = sound;
    }
    EXPECT_TRUE(alive && kept);
    kept->destroy();
    EXPECT_TRUE(alive && !kept);
    kept = nullptr;
    EXPECT_FALSE(alive);
}

} // namespace
