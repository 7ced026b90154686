// What happens while clips play: their events, the change from one to the next, and what data add to them.
#include "core/Json.h"
#include "render/model/ModelAnimInstance.h"
#include "tests/render/World.h"

using namespace ZOL;
using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;
using Names = std::vector<std::string>;

namespace {

class ClipsTest : public World, public IAnimEventHandler {
protected:
    // Each lasts a second and moves the animator's object to its own number.
    ClipState* add(const std::string& name, Wrap wrap = Wrap::Loop, float length = 1) {
        const auto clip = create<Clip>();
        const float number = float(animator->states().size() + 1);
        clip->addTrack("", Clip::Value::Position, {0, length}, {{number, 0, 0, 0}, {number, 0, 0, 0}});
        clip->wrap = wrap;
        return animator->add(clip, name);
    }
    ModelAnimInstance makePlayer() { return {animator, def, this}; }

    void triggerEvent(const AnimEvent& event) override {
        told.push_back(event.defStr + (event.has(AnimEvent::StopEffect) ? " ends" : ""));
    }
    Names take() { return std::exchange(told, {}); }

    static QuenCore::ObjectRef json(const std::string& text) { return QuenCore::Json::decode(text).object(); }
    // Of the clip "a".
    void setEvents(const std::string& events) {
        def = std::make_shared<ModelAnimDef>("model");
        def->addEvents(*json(R"({"a": {"effect": )" + events + "}}"));
    }

    ClipAnimator* animator = SceneObject::create("model")->add<ClipAnimator>();
    ModelAnimDefPtr def;
    Names told;
};

} // namespace

TEST_F(ClipsTest, EventsHappenAtTheirMoments) {
    const std::string once = R"({"def": "x", "time": 0.5, "playOnce": true})", half = R"({"def": "x", "time": 0.5})",
                      start = R"({"def": "x"})", end = R"({"def": "x", "time": 1})";
    const struct {
        std::string events;
        Wrap wrap;
        float speed;
        std::vector<float> steps;
        size_t count;
    } cases[] = {
        {half, Wrap::Loop, 1, {0.4f, 2.3f}, 3},
        {half, Wrap::Loop, 1, {0.4f, 0.1f, 0.1f}, 1}, // it begins at 0.5 s, and is over then
        {once, Wrap::Loop, 1, {0.4f, 2.3f, 2}, 1},
        {half, Wrap::Once, 1, {0.4f, 1.8f, 2}, 1},
        {half, Wrap::Clamp, 1, {3, 3}, 1},
        {start, Wrap::Loop, 1, {0.1f, 0.1f, 1}, 2},
        {end, Wrap::Loop, 1, {3}, 0},
        {start + "," + end, Wrap::Loop, 1, {0.9f, 0.3f}, 2},
        {half, Wrap::Loop, -1, {1, 1}, 0},
    };
    for (const auto& [events, wrap, speed, steps, count] : cases) {
        animator = SceneObject::create("model")->add<ClipAnimator>();
        add("a", wrap);
        setEvents("[" + events + "]");
        ModelAnimInstance player = makePlayer();
        player.playAnim("a", 0, true, speed, false);
        for (const float step : steps) player.update(step);
        EXPECT_EQ(take().size(), count) << events << int(wrap) << speed;
    }
    // A clip without length has no moments.
    animator = SceneObject::create("model")->add<ClipAnimator>();
    add("a", Wrap::Loop, 0);
    setEvents("[" + start + "]");
    ModelAnimInstance player = makePlayer();
    player.playAnim("a");
    player.update(1);
    EXPECT_THAT(take(), IsEmpty());
}

TEST_F(ClipsTest, OneClipFadesOrCutsToTheNext) {
    add("a"), add("b"), add("hit", Wrap::Once, 0.5f);
    ModelAnimInstance player = makePlayer();
    const auto place = [this] { return animator->object()->localPosition().x; };
    EXPECT_FALSE(player.playAnim("nothing"));
    EXPECT_TRUE(player.playAnim("a"));
    player.update(0.1f);
    EXPECT_FLOAT_EQ(place(), 1);

    player.playAnim("b");
    player.update(0.15f);
    EXPECT_NEAR(place(), 1.5f, 0.001f);
    EXPECT_FALSE(player.isOnlyPrimaryPlaying());
    player.update(0.2f);
    EXPECT_FLOAT_EQ(place(), 2);
    EXPECT_TRUE(player.isOnlyPrimaryPlaying());

    player.playAnim("a", 0, true, 1, true);
    player.update(0);
    EXPECT_FLOAT_EQ(place(), 1);

    // An overlay ends by itself; its change is added.
    EXPECT_TRUE(player.addOverlayAnim("hit", 0, 1));
    player.update(0.6f);
    EXPECT_FALSE(player.isOnlyPrimaryPlaying());
    player.update(0.1f);
    EXPECT_TRUE(player.isOnlyPrimaryPlaying());

    player.stopAllAnimations();
    EXPECT_FALSE(player.hasPrimaryAnim());
    EXPECT_EQ(player.ToString(), "model playing  none (0 / 1)");
    animator->object()->destroyNow(); // the clips go with it
    EXPECT_FALSE(player.playAnim("a"));
    player.update(1);
}

TEST_F(ClipsTest, QueuedClipsFollow) {
    add("a"), add("b"), add("c");
    ModelAnimInstance player = makePlayer();
    player.playAnim("a");
    player.queuedAnim = "b";
    player.update(0.9f);
    EXPECT_EQ(player.primaryAnimName(), "a");
    player.update(0.2f);
    EXPECT_EQ(player.primaryAnimName(), "b");
    EXPECT_NEAR(player.primaryAnimTime(), 0.2f - 1 / 30.0f, 0.001f);
    EXPECT_TRUE(player.isOnlyPrimaryPlaying());

    player.queuedAnim = "c";
    player.crossFadeQueued = true;
    player.update(0.5f);
    player.update(0.1f);
    EXPECT_EQ(player.primaryAnimName(), "c");
    EXPECT_FALSE(player.isOnlyPrimaryPlaying());

    player.queuedAnimList = {"a", "b"};
    Names order;
    for (int i = 0; i < 4; i++) {
        player.update(1.1f);
        order.push_back(player.primaryAnimName());
    }
    EXPECT_THAT(order, ElementsAre("a", "b", "a", "b"));
}

TEST_F(ClipsTest, EffectsEndWithTheClipOfTheirGroup) {
    add("a"), add("b");
    setEvents(R"([{"def": "fire", "group": "a"}, {"def": "fire", "time": 0.1, "group": "a"},
                  {"def": "smoke", "group": "a", "stoptime": 0.5, "flags": 4}])");
    ModelAnimInstance player = makePlayer();
    player.playAnim("a");
    player.update(0.2f);
    EXPECT_THAT(take(), ElementsAre("fire", "smoke", "fire"));
    player.update(0.4f);
    EXPECT_THAT(take(), ElementsAre("smoke ends"));
    player.playAnim("nothing"); // even so
    EXPECT_THAT(take(), ElementsAre("fire ends", "smoke ends"));
}

TEST_F(ClipsTest, DefinitionsComeFromTwoFilesAndAreShared) {
    LogLines log;
    AnimDefs& defs = *AnimDefs::instance();
    EXPECT_FALSE(defs.loadDef("roamer", false));
    ClientCore::FileCache::addCachedFile("http://content/assets/streamingassets/anims/roamer.jsn", QuenCore::bytesOf(R"(
        {"root": "WORLD", "anims": {"run": {
            "events": [{"type": "ATTACK", "time": 0.7, "flagNames": ["PlayOnce", "Detached", "stopeffect"]}, 5],
            "loc": [{"n": "hand", "p": [1, 2], "r": [0, 0, 0, 1]}],
            "rMove": [0, 0, 3], "rRot": [0, 1, 0, 0], "rStart": 0.5, "rEnd": "0.75"}}})"));
    AnimationManager::instance()->init(*json(R"({"events": {"roamer": {
        "run": {"sound": [{"def": "step", "time": 0.2, "type": "effect"}]}, "die": {"effect": [{"def": "dust"}], "sound": 3}}}})"));

    const ModelAnimDefPtr def = defs.loadDef("roamer", false);
    ASSERT_TRUE(def);
    EXPECT_EQ(defs.loadDef("roamer", true), def);
    EXPECT_EQ(def->rootBonePath, "WORLD");
    const auto run = def->getAnimDef("run");
    ASSERT_EQ(run->events.size(), 2u);
    EXPECT_EQ(run->events[0]->ToString(), "sound at 0.2");
    EXPECT_EQ(run->events[1]->ToString(), "attack at 0.7");
    EXPECT_EQ(run->events[1]->flags, AnimEvent::PlayOnce | AnimEvent::Detached);
    EXPECT_EQ(def->getAnimDef("die")->events.size(), 1u);
    EXPECT_EQ(run->totalMove, Vector3(0, 0, 3));
    EXPECT_TRUE(run->doesScale && run->scaleEndTime == 0.75f && run->moveCompleteTime == -1);
    Vector3 place;
    Quaternion turn;
    EXPECT_TRUE(run->tryGetStaticLocator("hand", place, turn));
    EXPECT_EQ(place, Vector3(1, 2, 0));
    EXPECT_FALSE(run->tryGetStaticLocator("foot", place, turn));
    EXPECT_EQ(turn.w, 0);

    // Who holds one from before a clean-up doesn't take it from those who came later.
    defs.unloadAll();
    const ModelAnimDefPtr later = defs.loadDef("roamer", false);
    EXPECT_NE(later, def);
    defs.unloadDef(def);
    EXPECT_THAT(log.takeErrors(), ElementsAre("Attempted to unload anim def roamer that isn't loaded"));
    EXPECT_EQ(later->refCount, 1);
    defs.unloadDef(later);
    EXPECT_NE(defs.loadDef("roamer", false), later);
}

// A screen that is still open when the game ends goes last, with its models.
TEST_F(ClipsTest, DefinitionsOutliveTheManagers) {
    setEvents(R"([{"def": "fire"}])");
    Scene::clear();
    EXPECT_FALSE(ResourceManager::instance());
    def->unloadResources();
}
