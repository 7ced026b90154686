/*
 * Plays clips on a small figure and checks where its parts end up. Tests add states to one
 * ClipAnimator, set time and weight by hand, call sample() and read the poses below it; the last
 * one lets App::runFrame move the time. The arm rests at y = 7, so a 7 in the result tells whether
 * the rest pose had a share.
 */
#include "Stage.h"

#include "platform/engine/App.h"
#include "platform/engine/drawing/ClipAnimator.h"

using namespace engine;

namespace {

Vector4 keyOf(const Quaternion& q) { return {q.x, q.y, q.z, q.w}; }

Ref<Clip> moving(const Vector3& from, const Vector3& to, Wrap wrap = Wrap::Once) {
    auto clip = create<Clip>();
    clip->wrap = wrap;
    clip->addTrack("Arm", Clip::Value::Position, {0, 2}, {Vector4(from, 0), Vector4(to, 0)});
    return clip;
}

} // namespace

class Clips : public Stage {
protected:
    ClipAnimator* animator = nullptr;
    SceneObject* arm = nullptr;

    void SetUp() override {
        Stage::SetUp();
        animator = SceneObject::create("Figure")->add<ClipAnimator>();
        arm = SceneObject::create("Arm", animator->object());
        arm->setLocalPosition({0, 7, 0});
    }
    // Calls in one test share a name, and the blending tests need both states to count, so a
    // second one doesn't replace the first.
    ClipState* play(Ref<Clip> clip, float time, float weight = 1) {
        ClipState* state = animator->add(clip, "state");
        state->enabled = true;
        state->time = time;
        state->weight = weight;
        return state;
    }
};

TEST_F(Clips, WrapModesCountOnEvaluationOnly) {
    // The keys lie at 0 and 2 seconds: looped, 5 falls on 1 and gives 5, while 4 falls on 0 and
    // gives the first key, not the last.
    const struct {
        Wrap wrap;
        float time, x;
    } cases[] = {{Wrap::Once, 1, 5}, {Wrap::Once, 9, 10}, {Wrap::Clamp, 9, 10}, {Wrap::Loop, 5, 5}, {Wrap::Loop, 4, 0}};
    ClipState* state = play(moving({0, 0, 0}, {10, 0, 0}), 0);
    for (const auto& [wrap, time, x] : cases) {
        state->wrap = wrap;
        state->time = time;
        animator->sample();
        EXPECT_FLOAT_EQ(arm->localPosition().x, x);
        EXPECT_EQ(state->time, time);
    }
}

TEST_F(Clips, BlendByTheirWeights) {
    play(moving({4, 0, 0}, {4, 0, 0}), 0, 0.2f);
    play(moving({0, 8, 0}, {0, 8, 0}), 0, 0.6f);
    animator->sample();
    // The sum is divided by the total weight of 0.8: 4 * 0.2 / 0.8 = 1 and 8 * 0.6 / 0.8 = 6. The
    // rest pose adds nothing.
    EXPECT_EQ(arm->localPosition(), Vector3(1, 6, 0));
}

TEST_F(Clips, AddOnTopWithoutPilingUp) {
    ClipState* nod = play(moving({0, 1, 0}, {0, 3, 0}), 2, 0.5f);
    nod->blend = ClipState::Blend::Additive;
    // Only the change since the first key counts: (3 - 1) * 0.5 = 1 on top of 7. Sampling three
    // times shows that it isn't added to its own result.
    for (int i = 0; i < 3; i++) animator->sample();
    EXPECT_EQ(arm->localPosition(), Vector3(0, 8, 0)); // from its rest
    play(moving({5, 0, 0}, {5, 0, 0}), 0);
    animator->sample();
    EXPECT_EQ(arm->localPosition(), Vector3(5, 1, 0));
}

TEST_F(Clips, TurnTheShorterWay) {
    auto clip = create<Clip>();
    // The minus sign leaves the rotation as it is, but mixing the raw numbers would then go the
    // long way round.
    clip->addTrack("Arm", Clip::Value::Rotation, {0, 1},
                   {keyOf(Quaternion::euler(0, 10, 0)), -keyOf(Quaternion::euler(0, 50, 0))});
    play(clip, 0.5f);
    animator->sample();
    EXPECT_LT(angle(arm->localRotation(), Quaternion::euler(0, 30, 0)), 0.1f);
}

TEST_F(Clips, MoveOnlyWhatTheyNameAndMay) {
    SceneObject* hand = SceneObject::create("Hand", arm);
    SceneObject* leg = SceneObject::create("Leg", animator->object());
    auto* eye = leg->add<Camera>();
    eye->setEnabled(false);
    auto clip = moving({1, 0, 0}, {1, 0, 0});
    clip->addTrack("Arm/Hand", Clip::Value::Scale, {0}, {{2, 2, 2, 0}});
    clip->addTrack("Leg", Clip::Value::FieldOfView, {0}, {{33, 0, 0, 0}});
    // Nothing is called Tail, which must not hinder the other tracks; an empty path means the
    // animator's own object.
    clip->addTrack("Tail", Clip::Value::Position, {0}, {{}});
    clip->addTrack("", Clip::Value::Position, {0}, {{0, 0, 9, 0}});

    ClipState* state = play(clip, 0);
    state->addLimit(hand);
    animator->sample();
    EXPECT_EQ(hand->localScale(), Vector3(2, 2, 2));
    EXPECT_EQ(arm->localPosition(), Vector3(0, 7, 0));
    state->removeLimit(hand);
    animator->sample();
    EXPECT_EQ(arm->localPosition(), Vector3(1, 0, 0));
    EXPECT_EQ(eye->fieldOfView, 33);
    EXPECT_EQ(animator->object()->localPosition(), Vector3(0, 0, 9));
}

TEST_F(Clips, PlayByThemselvesWhenMarked) {
    auto clip = moving({0, 0, 0}, {10, 0, 0}, Wrap::Loop);
    animator->add(clip, "still");
    App::runFrame(0.1);
    EXPECT_EQ(arm->localPosition(), Vector3(0, 7, 0)); // nothing is on

    clip->playsByItself = true;
    ClipState* waving = animator->add(clip, "waving");
    EXPECT_FALSE(waving->enabled) << "only content starts them";
    waving->enabled = true;
    waving->speed = 2;
    // The copy's states start afresh at speed 1, switched on by the mark: 0.1 s of 2 s gives 0.5,
    // against 1 for the original at speed 2.
    SceneObject* copy = Scene::instantiate(animator->object());
    App::runFrame(0.1);
    EXPECT_EQ(arm->localPosition(), Vector3(1, 0, 0));
    EXPECT_EQ(copy->get<ClipAnimator>()->states().size(), 2u);
    EXPECT_EQ(copy->find("Arm")->localPosition(), Vector3(0.5f, 0, 0)); // in new states of its own

    // Stopping rewinds the time but leaves the arm where it was.
    animator->stop();
    App::runFrame(0.1);
    EXPECT_EQ(arm->localPosition(), Vector3(1, 0, 0));
    EXPECT_EQ(animator->find("waving")->time, 0);
}
