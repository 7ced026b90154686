#include "platform/engine/physics/Physics.h"
#include "core/Chance.h"
#include "platform/engine/App.h"
#include "platform/engine/Clock.h"
#include "platform/engine/Primitives.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/physics/RigidBody.h"
#include "tests/platform/engine/SceneFixture.h"

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class PhysicsTest : public EmptyScene {
protected:
    PhysicsTest() {
        // Up to the beginning of a fixed step, whatever ran before.
        App::runFrame((1 - Clock::fixedShare()) * Clock::fixedStep() + 1e-6);
        told.clear();
    }

    template<class T>
    static T* make(const std::string& name, const Vector3& place = {}) {
        SceneObject* object = SceneObject::create(name);
        object->setPosition(place);
        return object->add<T>();
    }
    static std::string hit(const Vector3& from, const Vector3& direction, LayerMask mask = {}) {
        const auto hit = Physics::castRay({from, direction}, Physics::kAnyDistance, mask);
        return hit ? hit->object()->name : "";
    }
    static std::vector<std::string> allHits(const Ray& ray, size_t most = 10) {
        std::vector<RayHit> hits(most);
        hits.resize(size_t(Physics::castRay(ray, hits)));
        std::vector<std::string> names;
        for (const RayHit& hit : hits) names.push_back(hit.object()->name);
        return names;
    }
    static void runFor(float seconds) {
        for (float time = 0; time < seconds; time += 0.02f) App::runFrame(0.02);
    }
};

TEST_F(PhysicsTest, ARayCountsWhereItEnters) {
    // A quad of two triangles that faces up.
    const auto quad = create<Mesh>();
    quad->setVertices(
        std::vector<Vector3>{{-0.5f, 0.5f, -0.5f}, {-0.5f, 0.5f, 0.5f}, {0.5f, 0.5f, 0.5f}, {0.5f, 0.5f, -0.5f}});
    quad->setTriangles(std::vector<std::uint32_t>{0, 1, 2, 0, 2, 3});

    auto* box = make<BoxCollider>("box");
    auto* sphere = make<SphereCollider>("sphere");
    auto* capsule = make<CapsuleCollider>("capsule");
    capsule->setHeight(1);
    auto* mesh = make<MeshCollider>("mesh");
    mesh->setMesh(quad);
    for (Collider* collider : std::initializer_list<Collider*>{box, sphere, capsule, mesh}) {
        for (Collider* other : std::initializer_list<Collider*>{box, sphere, capsule, mesh}) {
            other->setEnabled(other == collider);
        }
        SceneObject* object = collider->object();
        object->setPosition({5, 10, 5});
        object->setLocalScale({2, 2, 2});
        const std::string& name = object->name;
        const Ray down{{5, 20, 5}, {0, -3, 0}};
        const auto hit = Physics::castRay(down);
        ASSERT_TRUE(hit) << name;
        EXPECT_EQ(hit->point, Vector3(5, 11, 5)) << name;
        EXPECT_EQ(hit->normal, Vector3::up) << name;
        EXPECT_FLOAT_EQ(hit->distance, 9) << name;
        EXPECT_FALSE(Physics::castRay(down, 8.9f)) << name;
        EXPECT_TRUE(Physics::hitsAnything(down, 9.1f)) << name;

        EXPECT_EQ(hit->collider, collider);
        EXPECT_FALSE(Physics::castRay({hit->point, {0, 1, 0}})) << name << ": leaves the surface it starts on";
        EXPECT_FALSE(Physics::castRay({hit->point, {0.7f, 0.1f, 0.2f}})) << name;
        EXPECT_FALSE(Physics::castRay({{5, 10.2f, 5}, {0, 1, 0}})) << name << ": starts inside";
        EXPECT_FALSE(Physics::castRay({{5, 20, 5}, {0, 1, 0}})) << name << ": points away";
        EXPECT_FALSE(Physics::castRay({{5, 20, 5}, {0, 0, 0}})) << name;
    }
}

// The place where a ray enters lies between outside and inside, and a ray that hits nothing never is inside.
TEST_F(PhysicsTest, AnyShapeAnyPose) {
    QuenCore::Chance chance(1);
    const auto vector = [&](float low, float high) {
        return Vector3{chance.real(low, high), chance.real(low, high), chance.real(low, high)};
    };
    int hits = 0;
    for (int i = 0; i < 3000; i++) {
        SceneObject* object = SceneObject::create("shape");
        object->setPose(vector(-1, 1), Quaternion::euler(vector(0, 360)));
        object->setLocalScale(vector(0.3f, 2));
        Collider* collider = nullptr;
        if (i % 3 == 0) {
            auto* box = object->add<BoxCollider>();
            box->setSize(vector(0.2f, 2));
            box->setCenter(vector(-1, 1));
            collider = box;
        } else if (i % 3 == 1) {
            auto* sphere = object->add<SphereCollider>();
            sphere->setRadius(chance.real(0.2f, 1));
            collider = sphere;
        } else {
            auto* capsule = object->add<CapsuleCollider>();
            capsule->setRadius(chance.real(0.1f, 0.6f));
            capsule->setHeight(chance.real(0.1f, 3));
            capsule->setAxis(chance.integer(0, 3));
            collider = capsule;
        }
        const Vector3 from = vector(-4, 4);
        const Ray ray{from, (vector(-2, 2) - from).normalized()};
        const auto isInside = [&](float at) { return collider->touches(ray.at(at), 0); };
        const auto hit = Physics::castRay(ray);
        if (hit) {
            hits++;
            EXPECT_FALSE(isInside(hit->distance - 0.002f)) << i;
            EXPECT_TRUE(collider->touches(hit->point, 0.002f)) << i;
            EXPECT_LT(dot(hit->normal, ray.direction), 0) << i;
            EXPECT_NEAR(hit->normal.length(), 1, 0.001f) << i;
        }
        bool wasOutside = !isInside(0);
        for (float at = 0; at < (hit ? hit->distance - 0.002f : 12); at += 0.05f) {
            EXPECT_FALSE(wasOutside && isInside(at) && !collider->touches(ray.at(at), -0.01f)) << i;
            if (wasOutside && isInside(at)) ADD_FAILURE() << i << " missed at " << at;
        }
        object->destroyNow();
    }
    EXPECT_GT(hits, 300);
}

TEST_F(PhysicsTest, TheSceneCountsAsItIsNow) {
    auto* box = make<BoxCollider>("box", {0, 0, 5});
    SceneObject* object = box->object();
    SceneObject* parent = SceneObject::create("parent");
    object->setParent(parent);
    const Vector3 ahead = Vector3::forward;
    EXPECT_EQ(hit({}, ahead), "box");
    parent->setPosition({0, 10, 0});
    EXPECT_EQ(hit({}, ahead), "");
    EXPECT_EQ(hit({0, 10, 0}, ahead), "box");
    parent->setPosition({});
    object->setActive(false);
    EXPECT_EQ(hit({}, ahead), "");
    parent->setPosition({3, 0, 0}); // while it is off
    object->setActive(true);
    EXPECT_EQ(hit({}, ahead), "");
    EXPECT_EQ(hit({3, 0, 0}, ahead), "box");
    box->setEnabled(false);
    EXPECT_EQ(hit({3, 0, 0}, ahead), "");
    box->setEnabled(true);
    box->setSize({9, 1, 1});
    EXPECT_EQ(hit({}, ahead), "box");
    box->setCenter({0, 3, 0});
    EXPECT_EQ(hit({}, ahead), "");
    box->setCenter({});
    object->layer = 7;
    EXPECT_EQ(hit({}, ahead, ~LayerMask::of(7)), "");
    EXPECT_EQ(hit({}, ahead, LayerMask::of(7)), "box");
    EXPECT_EQ(box->bounds().closestPoint({0, 0, 0}), Vector3(0, 0, 4.5f));
    object->destroy();
    EXPECT_EQ(hit({}, ahead), "box") << "until the flush";
    Life::flush();
    EXPECT_EQ(hit({}, ahead), "");
}

TEST_F(PhysicsTest, AllHitsComeInOrder) {
    make<BoxCollider>("far", {0, 0, 9});
    for (const char* name : {"first", "second", "third"}) make<BoxCollider>(name, {0, 0, 5});
    make<SphereCollider>("near", {0, 0, 2});
    make<BoxCollider>("beside", {3, 0, 5});
    const Ray ray{{}, Vector3::forward};
    EXPECT_THAT(allHits(ray), ElementsAre("near", "first", "second", "third", "far"));
    EXPECT_THAT(allHits(ray, 2), ElementsAre("near", "first")) << "a short list has the nearest";
    EXPECT_EQ(Physics::castRayBelow(*Scene::find("second"), ray)->object()->name, "second") << "whatever is before it";

    std::vector<Ref<Collider>> touched(3);
    EXPECT_EQ(Physics::touchSphere({1.5f, 0, 5}, 1.01f, touched), 3);
    EXPECT_EQ(touched[0]->object()->name, "first");
    touched.resize(10);
    EXPECT_EQ(Physics::touchSphere({1.5f, 0, 5}, 1.01f, touched), 4);
    EXPECT_EQ(Physics::touchSphere({1.5f, 0, 5}, 0.9f, touched), 0);
}

TEST_F(PhysicsTest, BodiesFallAndRest) {
    auto* floor = make<BoxCollider>("floor", {0, -0.5f, 0});
    floor->setSize({50, 1, 50});
    auto* body = make<SphereCollider>("ball", {0, 3, 0})->object()->add<RigidBody>();
    SceneObject* parent = SceneObject::create("parent");
    body->object()->setParent(parent);
    App::runFrame(0);

    body->setKinematic(true);
    runFor(0.5f);
    EXPECT_EQ(body->position(), Vector3(0, 3, 0));
    body->setKinematic(false);
    EXPECT_EQ(body->position(), Vector3(0, 3, 0)) << "keeps its pose";
    runFor(0.2f);
    EXPECT_NEAR(body->position().y, 2.8f, 0.1f);
    parent->setPosition({5, 0, 0});
    runFor(0.02f);
    EXPECT_NEAR(body->position().x, 0, 0.01f) << "its parents don't drag it along";
    body->object()->setPosition({9, 3, 0});
    runFor(0.02f);
    EXPECT_NEAR(body->position().x, 9, 0.01f) << "put elsewhere by code, it goes on from there";
    runFor(5);
    EXPECT_NEAR(body->position().y, 0.5f, 0.05f);
    EXPECT_TRUE(body->isAsleep());
    EXPECT_EQ(hit({9, 5, 0}, {0, -1, 0}), "ball") << "rays find it where it lies";

    body->addImpulse({0, 5, 0});
    runFor(0.1f);
    EXPECT_GT(body->position().y, 0.8f);
    runFor(3);
    body->addExplosion(10, body->position() + Vector3{1, 0, 0}, 4, 1);
    runFor(0.1f);
    EXPECT_LT(body->position().x, 8.8f);
    EXPECT_GT(body->position().y, 0.55f);
    const float x = body->position().x;
    body->addExplosion(10, body->position() + Vector3{5, 0, 0}, 4);
    body->setKinematic(true);
    runFor(0.1f);
    EXPECT_NEAR(body->position().x, x, 0.5f) << "too far away";

    // Through the floor.
    body->object()->layer = 5;
    Physics::ignoreContacts(5, 0);
    body->setKinematic(false);
    runFor(2);
    EXPECT_LT(body->position().y, -5);
    Physics::ignoreContacts(0, 5, false);
    EXPECT_FALSE(Physics::ignoresContacts(5, 0));
}

TEST_F(PhysicsTest, JointsHoldLimbsTogether) {
    auto* upper = make<CapsuleCollider>("upper", {0, 5, 0})->object()->add<RigidBody>();
    SceneObject* below = SceneObject::create("lower", upper->object());
    below->setLocalPosition({0, -2, 0});
    below->add<CapsuleCollider>();
    auto* lower = below->add<RigidBody>();
    auto* joint = below->add<Joint>();
    joint->body = upper;
    joint->anchor = {0, 1, 0};
    upper->setKinematic(true);
    lower->addImpulse({3, 0, 0});
    float widest = 0;
    for (int i = 0; i < 200; i++) {
        App::runFrame(0.02);
        const Vector3 end = below->toWorld().point({0, 1, 0});
        EXPECT_LT(distance(end, {0, 4, 0}), 0.1f) << i;
        widest = std::max(widest, angle(below->up(), Vector3::up));
    }
    EXPECT_GT(widest, 5);
    EXPECT_LT(widest, 50) << "within its limits";
    upper->destroyNow();
    runFor(0.1f); // a joint to nothing
}

TEST_F(PhysicsTest, BodiesAreDrawnBetweenSteps) {
    auto* body = make<SphereCollider>("ball")->object()->add<RigidBody>();
    body->useGravity = false;
    body->addImpulse({10, 0, 0});
    runFor(0.1f);
    for (const auto mode : {RigidBody::Interpolation::None, RigidBody::Interpolation::Interpolate,
                            RigidBody::Interpolation::Extrapolate}) {
        body->interpolation = mode;
        App::runFrame(0.02);
        const float before = body->position().x;
        App::runFrame(0.01);
        const float half = body->position().x - before;
        EXPECT_NEAR(half, mode == RigidBody::Interpolation::None ? 0 : 0.1f, 0.001f) << int(mode);
        App::runFrame(0.01);
    }
}

TEST_F(PhysicsTest, PrimitivesAreHitWhereTheyAreSeen) {
    for (const auto& [kind, height] : {std::pair(Primitive::Cube, 0.5f),
                                       {Primitive::Sphere, 0.5f},
                                       {Primitive::Capsule, 1.0f},
                                       {Primitive::Cylinder, 1.0f}}) {
        SceneObject* object = makePrimitive(kind);
        EXPECT_FLOAT_EQ(Physics::castRay({{0, 9, 0}, {0, -1, 0}})->point.y, height) << object->name;
        EXPECT_FLOAT_EQ(object->get<MeshHolder>()->mesh->bounds.max().y, height) << object->name;
        object->destroyNow();
    }
}

class Door : public Component {
public:
    void onTriggerEnter(Collider& other) override { told.push_back("in " + other.object()->name); }
    void onTriggerExit(Collider& other) override { told.push_back("out " + other.object()->name); }
};

TEST_F(PhysicsTest, TriggersTellWhoComesAndGoes) {
    auto* trigger = make<BoxCollider>("door");
    trigger->isTrigger = true;
    trigger->object()->add<Door>();
    auto* visitor = make<SphereCollider>("visitor", {5, 0, 0});
    make<SphereCollider>("corner", {0.9f, 0.9f, 0}); // its box overlaps, the ball doesn't
    runFor(0.05f);
    EXPECT_THAT(takeTold(), IsEmpty());
    visitor->object()->setPosition({0.9f, 0, 0});
    runFor(0.05f);
    EXPECT_THAT(takeTold(), ElementsAre("in visitor"));
    visitor->object()->setPosition({5, 0, 0});
    runFor(0.05f);
    EXPECT_THAT(takeTold(), ElementsAre("out visitor"));
}

} // namespace
