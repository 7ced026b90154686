// What a battle needs loaded before it is seen: the models and effects of all who may appear, and the map with its
// light. All of it is given back with this object.
#pragma once

#include "battle/sim/BattleState.h"
#include "content/ResourceManager.h"
#include "defs/BattleEnv.h"
#include "defs/UnitClass.h"
#include "render/model/AnimDefs.h"

#include <memory>
#include <set>
#include <string>
#include <vector>

namespace ZOLBattle {
class BattleSim;
}

namespace ZOL {

class Model;

class BattleResources {
public:
    BattleResources();
    ~BattleResources();

    // Each variant once, however many cards and waves name it.
    void _preloadUnitResources(const ZOLCore::UnitClassRef& unit);
    void _preloadResourcesForDeck(const ZOLBattle::CardDeck& deck);
    // The opponent's units come at the levels that the mission gives them.
    void _preloadWave(const ZOLBattle::BattleSim& sim, const ZOLBattle::BattleState& bstate,
                      const ZOLBattle::BattleWaveDef& wave);

    // The scenery of that name; none for an unknown one. Gives its record.
    std::shared_ptr<const ZOLCore::BattleEnv> _setupBattleMapEnv(const Text& mapEnv);
    void _deinitBattleMap();

private:
    void load(const std::string& name);
    void loadModel(const std::string& name);
    void loadTeamMaterials(const std::string& modelName);
    void _preloadUnitEffectResource(const ZOLCore::EffectRef& effect);
    std::unique_ptr<Model> place(const Text& model, const ZOLCore::BattleEnv& env);

    std::vector<ResourcePtr> _resources;
    std::set<std::string> _preloadedUnits; // variants
    ASMap<std::string, ModelAnimDefPtr> _preloadedModelDefs;
    std::unique_ptr<Model> _terrain, _roads;
    std::vector<ResourcePtr> _giResources;
};

} // namespace ZOL
