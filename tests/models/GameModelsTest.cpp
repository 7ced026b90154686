// What the game's data name in battles must be there: models with their clips and bones, effects, scenery.
#include "client/Util.h"
#include "core/ASArray.h"
#include "defs/BattleEnv.h"
#include "defs/ProjectileParams.h"
#include "defs/UnitClass.h"
#include "defs/UnitEffectDef.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/ClipAnimator.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/drawing/ParticleSystem.h"
#include "platform/engine/resources/Resources.h"
#include "platform/engine/resources/Template.h"
#include "render/Components.h"
#include "tests/TempFolder.h"
#include "tests/defs/GameData.h"
#include "tests/platform/engine/SceneFixture.h"

#include <set>

using namespace engine;
using namespace ZOLCore;

namespace {

class GameModels : public EmptyScene {
protected:
    GameModels() {
        ZOL::registerRenderComponents();
        Files::setFolders(ZOL_DATA, folder_ / "own");
        takeLog(); // of the data, which name triggers that only battles know
    }

    // The whole tree; none, and a failure, when the file is missing.
    SceneObject* tree(std::string_view name, const std::string& user) {
        const engine::Ref<Template> found = Resources::load<Template>(std::string(name));
        EXPECT_TRUE(found) << user << " names " << name;
        return found ? found->root() : nullptr;
    }

    // Each unit at each of its evolutions.
    template<class Use>
    void forEachUnit(const Use& use) {
        for (const auto& [type, control] : data->unitDefs->controls) {
            for (int evolution = 0; evolution < data->unitDefs->unitCommon->maxEvos; evolution++) {
                UnitClassIdentifier id{QuenCore::Text(type)};
                id.evolution = evolution;
                if (const auto unit = data->unitDefs->getUnitDef(id, *data)) use(std::string(type), *unit);
            }
        }
    }

    const DataSetRef data = gamedata::load([](DataSet&) {});

private:
    TempFolder folder_;
};

} // namespace

TEST_F(GameModels, UnitsHaveTheirClipsAndSideColours) {
    std::set<std::string> seen;
    forEachUnit([&](const std::string& type, const UnitClass& unit) {
        EXPECT_FALSE(unit.models.empty()) << type;
        for (const std::string& model : unit.models) {
            SceneObject* root = tree(model, type);
            if (!root) continue;
            const auto* animator = root->getBelow<ClipAnimator>(Inactive::Include);
            ASSERT_TRUE(animator) << model;
            EXPECT_TRUE(animator->find("Idle_01")) << model; // what cards fall back to
            for (const ArrayRef& set : unit.animSets) {
                if (!set) continue;
                for (const std::string& clip : set->toList<std::string>())
                    EXPECT_TRUE(animator->find(clip)) << model << " has no clip " << clip;
            }
            if (!unit.turretBone.empty()) {
                EXPECT_TRUE(ClientCore::Util::findChildByName(root, unit.turretBone.view())) << model;
            }

            const auto* drawn = root->getBelow<MeshRenderer>(Inactive::Include);
            ASSERT_TRUE(drawn && drawn->material()) << model;
            const std::string materials = model.substr(0, model.rfind('/')) + "/Materials/" + drawn->material()->name;
            for (const char* side : {"_Red", "_Blue"})
                EXPECT_TRUE(Resources::load(materials + side)) << materials << side;
            seen.insert(model);
        }
    });
    EXPECT_GT(seen.size(), 15u);
    EXPECT_THAT(takeLog(), testing::IsEmpty());
}

TEST_F(GameModels, EffectsHaveParticles) {
    const auto check = [&](const std::string& type, const EffectRef& effect) {
        if (!effect || effect->effectName.empty()) return;
        if (SceneObject* root = tree(effect->effectName.view(), type)) {
            EXPECT_TRUE(root->getBelow<ParticleSystem>(Inactive::Include)) << effect->effectName.view();
        }
    };
    forEachUnit([&](const std::string& type, const UnitClass& unit) {
        for (const EffectRef& effect : {unit.critFX, unit.shieldEffect, unit.stunEffect, unit.chargeEffect,
                                        unit.chargeEffectFull, unit.effectImpact, unit.effectDeath})
            check(type, effect);
        for (const AttackDef& attack : unit.attacks) check(type, attack.effectFire);
        if (unit.attachAttack) check(type, unit.attachAttack->fx);
        if (unit.projParams) check(type, unit.projParams->projEffect);
    });
    EXPECT_THAT(takeLog(), testing::IsEmpty());
}

// A battle takes each effect away after its "lifetime", half a second unless the data say more.
TEST_F(GameModels, SmokeAndDustSettle) {
    const auto check = [&](const std::string& type, const EffectRef& effect) {
        if (!effect || effect->effectName.empty()) return;
        SceneObject* root = tree(effect->effectName.view(), type);
        ASSERT_TRUE(root);
        for (const ParticleSystem* system : root->getAllBelow<ParticleSystem>(Inactive::Include))
            EXPECT_LE(system->lifetime[1], float(effect->lifetime) + 0.01f) << type << ' ' << effect->effectName.view();
    };
    forEachUnit([&](const std::string& type, const UnitClass& unit) {
        for (const EffectRef& effect : {unit.critFX, unit.effectImpact, unit.effectDeath}) check(type, effect);
    });
}

TEST_F(GameModels, BattlesHaveTheirScenery) {
    const BattleDefs& battle = *data->battleDefs;
    for (const auto& [id, environment] : battle.battleEnvsMap) {
        tree(environment->baseModel.view(), std::string(id));
        tree(environment->roadModel.view(), std::string(id));
    }
    for (const ArrayRef& table : {battle.testBlockModel, battle.testTerrainModel}) {
        for (const QuenCore::Value& row : *table) {
            for (const std::string& model : row.array()->toList<std::string>()) tree(model, "the map");
        }
    }
    tree(battle.dbgTerrainRampModel.view(), "dbgTerrainRampModel");
    tree("Cube", "the stand-in for missing models");
    EXPECT_THAT(takeLog(), testing::IsEmpty());
}
