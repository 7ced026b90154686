/*
 * Checks the scene tree: how poses pass from parent to child, how searches walk it, how copies
 * refer to their own parts and what outlives a reload. Results are read right after a change; just
 * the reload test runs a frame, because its request comes from a frame callback. Plain pointers
 * serve while an object is sure to live, and Ref where a test must see that it is gone.
 */
#include "tests/platform/engine/SceneFixture.h"

#include "platform/engine/Fields.h"
#include "platform/engine/drawing/Camera.h"

using namespace engine;
using testing::ElementsAre;

namespace {

class SceneTest : public EmptyScene {
protected:
    static std::vector<std::string> namesOf(const std::vector<Teller*>& tellers) {
        std::vector<std::string> names;
        for (const Teller* teller : tellers) names.push_back(teller->object()->name);
        return names;
    }
};

TEST_F(SceneTest, PosesCountAtOnce) {
    SceneObject* car = SceneObject::create("car");
    SceneObject* wheel = SceneObject::create("wheel", car);
    SceneObject* bolt = SceneObject::create("bolt", wheel);
    bolt->setLocalPosition({0, 0, 1});
    EXPECT_EQ(bolt->position(), Vector3(0, 0, 1));
    // Turned 90 degrees about y, forward becomes right: the bolt's local (0, 0, 1) now points
    // along x, and 10 + 1 = 11.
    car->setPose({10, 0, 0}, Quaternion::euler(0, 90, 0));
    EXPECT_EQ(bolt->position(), Vector3(11, 0, 0));
    EXPECT_EQ(bolt->forward(), Vector3::right);
    car->setLocalScale({2, 2, 2});
    EXPECT_EQ(bolt->position(), Vector3(12, 0, 0));
    EXPECT_EQ(bolt->scale(), Vector3(2, 2, 2));
    // From the car the way to this place is (-10, 5, 0). Turned back, -10 along x becomes -10
    // along z, and halved by the scale this is (0, 2.5, -5).
    bolt->setPosition({0, 5, 0});
    EXPECT_EQ(bolt->localPosition(), Vector3(0, 2.5f, -5));
    bolt->lookAt({0, 5, 9});
    EXPECT_EQ(bolt->forward(), Vector3::forward);
    EXPECT_EQ(bolt->toLocal().point(bolt->position()), Vector3());
    // The car's scale doesn't stretch a move, or z would end at 4.
    bolt->move({0, 0, 2});
    EXPECT_EQ(bolt->position(), Vector3(0, 5, 2));
}

TEST_F(SceneTest, ACameraAnswersFromWhereItIsNow) {
    SceneObject* head = SceneObject::create("head");
    auto* camera = SceneObject::create("eye", head)->add<Camera>();
    camera->setAspect(1);
    const Vector3 point{0, 0, 10};
    EXPECT_EQ(camera->worldToViewport(point), Vector3(0.5f, 0.5f, 10));
    // From z = 20 and turned round, the point is 10 ahead again. One unit up at that depth is 0.1
    // / (2 * tan(30°)) = 0.0866 of the picture's height, as in a view 60 degrees high. It is the
    // parent that moves, so a view worked out earlier must not be used again.
    head->setPose({0, 0, 20}, Quaternion::euler(0, 180, 0));
    EXPECT_EQ(camera->worldToViewport(point + Vector3::up), camera->worldToViewport(point) + Vector3(0, 0.0866025f, 0));
    head->setPosition({0, 0, 12});
    EXPECT_EQ(camera->worldToViewport(point), Vector3(0.5f, 0.5f, 2));
    head->setPose({}, {});
    EXPECT_EQ(camera->worldToViewport(point), Vector3(0.5f, 0.5f, 10));
}

TEST_F(SceneTest, ParentsChangeWithOneOfTwoPosesKept) {
    SceneObject* car = SceneObject::create("car");
    car->setPose({10, 0, 0}, Quaternion::euler(0, 90, 0));
    car->setLocalScale({2, 2, 2});
    SceneObject* box = SceneObject::create("box");
    box->setPose({0, 0, 3}, Quaternion::euler(20, 30, 40));
    // By default the pose in the world is kept and the local one worked out anew: world scale 1
    // below a car of scale 2 needs 0.5.
    box->setParent(car);
    EXPECT_EQ(box->position(), Vector3(0, 0, 3));
    EXPECT_EQ(box->rotation(), Quaternion::euler(20, 30, 40));
    EXPECT_EQ(box->scale(), Vector3::one);
    EXPECT_EQ(box->localScale(), Vector3(0.5f, 0.5f, 0.5f));

    // Below the car this lies at (10, 0, -2) in the world. Keep::LocalPose carries over the local
    // numbers instead, so the box ends at (1, 0, 0).
    box->setLocalPose({1, 0, 0}, {});
    box->setParent(nullptr, Keep::LocalPose);
    EXPECT_EQ(box->position(), Vector3(1, 0, 0));

    // The box has no parent by now, so the car may go below it. The reverse would close a circle
    // and is ignored.
    car->setParent(box);
    box->setParent(car);
    EXPECT_EQ(box->parent(), nullptr) << "nothing can lie below itself";
}

// The tree: a has the children b, b and off; c lies below the second b, and inside below off,
// which is inactive.
TEST_F(SceneTest, Searches) {
    SceneObject* a = SceneObject::create("a");
    SceneObject* first = SceneObject::create("b", a);
    SceneObject* second = SceneObject::create("b", a);
    SceneObject* deep = SceneObject::create("c", second);
    SceneObject* off = SceneObject::create("off", a);
    off->setActive(false);
    SceneObject* inside = SceneObject::create("inside", off);

    EXPECT_EQ(a->find(""), a);
    EXPECT_EQ(a->find("b"), first);
    EXPECT_EQ(a->find("b/c"), nullptr) << "the first of that name, and no way back";
    EXPECT_EQ(a->find("off/inside"), inside);
    EXPECT_EQ(a->find("B"), nullptr);
    EXPECT_EQ(a->find("b/"), first);

    // A search of the scene skips inactive objects, unlike find on an object, which reached inside
    // above. Either b may start the path, so b/c succeeds here, but the names that follow must be
    // direct children, so a/c fails.
    EXPECT_EQ(Scene::find("c"), deep);
    EXPECT_EQ(Scene::find("b/c"), deep) << "the first name lies anywhere";
    EXPECT_EQ(Scene::find("a/c"), nullptr);
    EXPECT_EQ(Scene::find("inside"), nullptr);
    EXPECT_EQ(Scene::find("a/off"), nullptr);
    EXPECT_EQ(Scene::find(""), nullptr);

    // Added in another order than the tree's, so the results show that the search follows the
    // tree.
    for (SceneObject* object : {inside, deep, first, a}) object->add<Teller>();
    EXPECT_THAT(namesOf(a->getAllBelow<Teller>()), ElementsAre("a", "b", "c"));
    EXPECT_THAT(namesOf(a->getAllBelow<Teller>(Inactive::Include)), ElementsAre("a", "b", "c", "inside"));
    EXPECT_EQ(off->getBelow<Teller>(), inside->get<Teller>()) << "where a search starts counts as on";
    EXPECT_EQ(off->getAbove<Teller>(), a->get<Teller>());
    EXPECT_EQ(a->get<Component>(), a->get<Teller>()) << "base classes match too";
    a->setActive(false);
    EXPECT_EQ(Scene::findComponent<Teller>(), nullptr);
}

struct Wheel {
    Ref<SceneObject> rim;
    float radius = 0;
    void visitFields(Fields& fields) {
        fields("rim", rim);
        fields("radius", radius);
    }
};

class Car : public Component {
public:
    Ref<SceneObject> seat, garage;
    Ref<Car> trailer;
    std::vector<Wheel> wheels;
    std::vector<Ref<Component>> parts;
    float speed = 0;
    // Left out of visitFields, so a copy starts with 0 and not with the 100 of its original.
    int driven = 0; // its own business
    // Not visited either, so in a copy it can come from nowhere but the copy's own onCreated.
    Car* seenInCreated = nullptr;

    void visitFields(Fields& fields) override {
        fields("seat", seat);
        fields("garage", garage);
        fields("trailer", trailer);
        fields("wheels", wheels);
        fields("parts", parts);
        fields(
            "speed", [&] { return speed; }, [&](float value) { speed = value; });
    }
    void onCreated() override {
        if (SceneObject* child = object()->find("trailer")) seenInCreated = child->get<Car>();
    }
};

TEST_F(SceneTest, CopiesReferToThemselves) {
    SceneObject* garage = SceneObject::create("garage");
    SceneObject* body = SceneObject::create("car", garage);
    SceneObject* trailer = SceneObject::create("trailer", body);
    body->layer = 5;
    body->setLocalPosition({1, 2, 3});
    Car* car = body->add<Car>();
    // Refs to objects inside the copied tree must turn to their copies, while those to outside
    // objects stay. The garage is the car's parent and so lies outside; the wheels below have one
    // of each.
    car->seat = trailer;
    car->garage = garage;
    car->trailer = trailer->add<Car>();
    car->wheels = {{trailer, 2}, {garage, 3}};
    car->parts = {car};
    car->speed = 7;
    car->driven = 100;
    trailer->setActive(false);

    SceneObject* copy = Scene::instantiate(body);
    EXPECT_EQ(copy->name, "car(Clone)");
    EXPECT_EQ(copy->parent(), nullptr);
    EXPECT_EQ(copy->layer, 5);
    EXPECT_EQ(copy->position(), Vector3(1, 2, 3));
    const Car* second = copy->get<Car>();
    SceneObject* trailer2 = copy->find("trailer");
    ASSERT_TRUE(trailer2 && trailer2 != trailer);
    EXPECT_FALSE(trailer2->isActive());
    EXPECT_EQ(second->seat, trailer2);
    EXPECT_EQ(second->garage, garage) << "what lies outside is shared";
    EXPECT_EQ(second->trailer, trailer2->get<Car>());
    EXPECT_EQ(second->wheels[0].rim, trailer2);
    EXPECT_EQ(second->wheels[1].rim, garage);
    EXPECT_EQ(second->parts[0], second);
    EXPECT_EQ(second->speed, 7);
    EXPECT_EQ(second->driven, 0);
    EXPECT_EQ(second->seenInCreated, trailer2->get<Car>()) << "children are there when the first callback runs";

    SceneObject* placed = Scene::instantiate(trailer, {0, 9, 0}, Quaternion::euler(0, 90, 0), garage);
    EXPECT_EQ(placed->position(), Vector3(0, 9, 0));
    EXPECT_EQ(placed->parent(), garage);
    EXPECT_EQ(Scene::instantiate(body, garage)->localPosition(), Vector3(1, 2, 3));
    EXPECT_EQ(Scene::instantiate(nullptr), nullptr);
}

TEST_F(SceneTest, AReloadKeepsWhatIsMarked) {
    int built = 0;
    // The builder holds built by reference, so it has to be taken out again before the test ends.
    Scene::setBuilder([&] {
        built++;
        SceneObject::create("fresh");
    });
    const Ref<SceneObject> kept = SceneObject::create("kept"), old = SceneObject::create("old");
    // Not marked itself; it stays because its parent does.
    const Ref<SceneObject> child = SceneObject::create("child", kept);
    kept->keepThroughLoads();
    // What the old scene leaves behind while it is destroyed goes with it.
    old->add<Teller>()->on = [](std::string_view callback) {
        if (callback == "destroyed") SceneObject::create("left behind");
        // This merely asks for a reload: old must outlive the frame that asked, and two requests
        // make one reload.
        if (callback == "frame") Scene::reload(), Scene::reload();
    };
    runFrame();
    EXPECT_TRUE(old);
    // The first call reloads and uses up the request; the second finds none, so the builder runs
    // once.
    Scene::reloadIfAsked();
    Scene::reloadIfAsked();
    EXPECT_EQ(built, 1);
    EXPECT_TRUE(kept && child && !old);
    EXPECT_TRUE(Scene::find("fresh"));
    EXPECT_FALSE(Scene::find("left behind"));
    Scene::setBuilder(nullptr);
}

} // namespace
