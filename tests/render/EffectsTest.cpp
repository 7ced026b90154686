// Effects come from pools, follow what they belong to, and go back when they are over.
#include "render/fx/ParticleProjectile.h"
#include "tests/render/World.h"

using namespace ZOL;
using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Flags = ParticleCreateFlags;

namespace {

class EffectsTest : public World {
protected:
    ParticleManager& effects = *ParticleManager::instance();

    void writeEffect(const std::string& name, const std::string& more = "") {
        write(name, node(name, R"({"type": "ParticleSystem", "duration": 5, "size": [2, 2]})" + more));
    }
    ParticleObjectPtr start(const std::string& name, Flags flags = Flags::None) {
        return effects.addEffect(name, nullptr, {1, 2, 3}, {}, flags);
    }
    ResourcePtr pool(const std::string& name) {
        const ResourcePtr resource = ResourceManager::instance()->loadResource(name);
        effects.poolResource(resource);
        return resource;
    }
};

} // namespace

TEST_F(EffectsTest, GoBackToTheirPoolWhenTheirTimeIsOver) {
    LogLines log;
    writeEffect("fire");
    writeEffect("spark", R"(, {"type": "SM_destroyThisTimed", "destroyTime": 3},
                             {"type": "SM_destroyThisTimed", "destroyTime": 8})");
    const ResourcePtr fire = pool("fire"), spark = pool("spark");
    EXPECT_EQ(start("spark")->lifetime, 8);
    EXPECT_THAT(log.infos, testing::Contains(HasSubstr("Lowering particle spark lifetime from 5 to 3")));

    const ParticleObjectPtr first = start("fire"), second = start("fire");
    int ended = 0;
    first->destroyCallback = [&](ParticleObject&) { ended++; };
    effects.update(4);
    EXPECT_EQ(effects.getActiveCountForResource(fire), 2);
    effects.update(2);
    EXPECT_EQ(effects.getActiveCountForResource(fire), 0);
    EXPECT_EQ(effects.getTotalCountForResource(fire), 2);
    EXPECT_EQ(ended, 1);
    EXPECT_FALSE(second->effect->isActive());
    effects.destroyEffect(first, true); // long ago
    EXPECT_EQ(effects.getTotalCountForResource(fire), 2);
    EXPECT_EQ(start("fire"), second) << "the last one freed comes first";

    // A copy that went with its parent isn't given out again.
    SceneObject* house = SceneObject::create("house");
    const ParticleObjectPtr lost = effects.addEffect("fire", house, {}, {}, Flags::None);
    house->destroyNow();
    effects.update(0);
    EXPECT_THAT(log.warnings, ElementsAre("Particle object fire has had its effect destroyed"));
    EXPECT_EQ(effects.getTotalCountForResource(fire), 1);
}

TEST_F(EffectsTest, LastAsLongAsTheirOwnersWant) {
    writeEffect("fire");
    const ResourcePtr fire = pool("fire");
    SceneObject* torch = SceneObject::create("torch");
    const ParticleObjectPtr forever = effects.addEffect("fire", torch, {}, {}, Flags::PlayForever),
                            own = start("fire", Flags::ManualLifetime);
    effects.update(100);
    EXPECT_EQ(effects.getActiveCountForResource(fire), 2);
    effects.stopEffect("smoke", torch);
    EXPECT_EQ(effects.getActiveCountForResource(fire), 2);
    effects.clearChildEffects(torch);
    effects.clearAllEffects();
    EXPECT_EQ(effects.getActiveCountForResource(fire), 1);

    auto* system = own->effect->get<ParticleSystem>();
    system->startSize = {9, 9};
    own->effect->layer = 28;
    effects.destroyEffect(own, false); // runs out
    EXPECT_FALSE(system->emits);
    effects.update(6.9f);
    EXPECT_EQ(effects.getActiveCountForResource(fire), 1);
    effects.update(0.2f);
    EXPECT_EQ(effects.getActiveCountForResource(fire), 0);

    EXPECT_EQ(start("fire"), own);
    EXPECT_TRUE(system->emits);
    EXPECT_EQ(system->startSize[0], 2);
    EXPECT_EQ(own->effect->layer, 0);
}

TEST_F(EffectsTest, MissingOnesAreToldOnceAndTheGameGoesOn) {
    LogLines log;
    writeEffect("late");
    EXPECT_FALSE(start("nothing"));
    EXPECT_FALSE(start("nothing"));
    EXPECT_THAT(log.errors, ElementsAre("Couldn't load resource: nothing", "Failed to load effect nothing"));

    const ParticleObjectPtr late = start("late", Flags::ManualLifetime);
    const ResourcePtr resource = ResourceManager::instance()->getResource("late");
    EXPECT_EQ(resource->refCount, 1);
    effects.unpoolAll();
    EXPECT_EQ(resource->refCount, 0);
    effects.destroyEffect(late, true);
    Life::flush();
    EXPECT_FALSE(late->effect);
}

TEST_F(EffectsTest, SitOnBonesAndLeanWithThem) {
    writeEffect("fire");
    pool("fire");
    // A figure that its renderer's object places, while the bones stay where they are.
    SceneObject* figure = SceneObject::create("figure");
    SceneObject* skin = SceneObject::create("skin", figure);
    SceneObject* hand = SceneObject::create("hand", SceneObject::create("arm", figure));
    skin->setPosition({10, 0, 0});
    hand->setPosition({0, 2, 0});
    const auto placed = [&](Flags flags, const Vector2& shear = {}) {
        return effects.addEffectOnBone("fire", "hand", skin, {0, 0, 1}, {}, shear, flags);
    };
    const ParticleObjectPtr following = placed(Flags::LocalSkinTransform),
                            leaning = placed(Flags::LocalSkinTransform, {0.5f, 0.2f}),
                            left = placed(Flags::LocalSkinTransform | Flags::Detached);
    EXPECT_EQ(following->effect->position(), Vector3(10, 2, 1));
    EXPECT_EQ(leaning->effect->position(), Vector3(10, 1.6f, 2));
    skin->setPosition({20, 0, 0});
    effects.update(0);
    EXPECT_EQ(following->effect->position(), Vector3(20, 2, 1));
    EXPECT_EQ(left->effect->position(), Vector3(10, 2, 1));

    const ParticleObjectPtr below = effects.addEffectOnBone("fire", "hand", figure, {}, {}, Flags::None);
    EXPECT_EQ(below->effect->parent(), hand);
    const ParticleObjectPtr lost = effects.addEffectOnBone("fire", "tail", figure, {}, {}, Flags::None);
    EXPECT_EQ(lost->effect->parent(), figure) << "without such a bone, on the whole figure";
    effects.clearChildEffects(figure);
    EXPECT_EQ(effects.getActiveCountForResource(following->pool->resource), 0);
}

TEST_F(EffectsTest, ProjectilesFlyFromPlaceToPlace) {
    writeEffect("hit");
    write("shot",
          R"({"name": "shot", "children": [1, 2, 3, 4], "extras": {"components": [{"type": "ParticleDestination",
                      "source": {"object": "from"}, "target": {"object": "to"}}]}}, {"name": "from"}, {"name": "to"}, )" +
              node("flying", R"({"type": "ParticleSystem"}, {"type": "ParticleProjectile", "speed": 10,
                          "maxLifetime": 2, "disableOnImpact": true, "source": {"object": "from"},
                          "target": {"object": "to"}, "showAtEnd": {"object": "hole"}})") +
              R"(, {"name": "hole"})");
    pool("hit");
    const ParticleObjectPtr shot = start("shot", Flags::ManualLifetime);
    ASSERT_TRUE(shot && shot->destination);
    EXPECT_FALSE(shot->effect->parent());
    EXPECT_EQ(shot->destination->source->position(), Vector3(1, 2, 3));
    auto* flying = shot->effect->getBelow<ParticleProjectile>();
    SceneObject* hole = shot->effect->find("hole");
    shot->destination->target->setPosition({11, 2, 3});
    flying->setTransformToStart();
    frame(0.25), frame(0.25);
    EXPECT_EQ(flying->object()->position(), Vector3(6, 2, 3));
    EXPECT_EQ(flying->object()->forward(), Vector3::right);
    EXPECT_FALSE(hole->isActive());
    frame(0.3), frame(0.3);
    EXPECT_FALSE(flying->object()->isActive());
    EXPECT_TRUE(hole->isActive());

    // The same copy again, now from one victim to the next.
    effects.destroyEffect(shot, true);
    EXPECT_EQ(start("shot", Flags::ManualLifetime), shot);
    const auto hit = std::make_shared<ZOLCore::UnitEffectDef>();
    hit->effectName = "hit";
    shot->destination->targetList = {{1, 2, 5}, {1, 2, 7}, {1, 2, 9}};
    shot->destination->ricochetHitEffects = {hit, hit};
    for (int i = 0; i < 10; i++) frame(0.1);
    EXPECT_FALSE(flying->object()->isActive());
    EXPECT_EQ(flying->object()->position(), Vector3(1, 2, 9));
    EXPECT_EQ(effects.getActiveCountForResource(ResourceManager::instance()->getResource("hit")), 2);

    effects.destroyEffect(shot, true);
    start("shot", Flags::ManualLifetime);
    EXPECT_THAT(shot->destination->targetList, IsEmpty());
}
