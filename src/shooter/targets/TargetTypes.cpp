/*
 * Turns a target's definition into an object of the right class through a table of functions, and
 * fills the model pool ahead of the fight. makeTarget only constructs; init is left to the caller.
 */
#include "shooter/targets/TargetTypes.h"

#include "shooter/soldiers/TargetBayoneter.h"
#include "shooter/soldiers/TargetGasChamber.h"
#include "shooter/soldiers/TargetGrunt.h"
#include "shooter/soldiers/TargetMinigunner.h"
#include "shooter/soldiers/TargetRiotShield.h"
#include "shooter/soldiers/TargetSniper.h"
#include "shooter/soldiers/TargetWorker.h"
#include "shooter/targets/TargetProp.h"
#include "shooter/targets/TargetSurvivor.h"
#include "shooter/targets/TargetWalker.h"

namespace ZOL {

namespace {

// Gives every class the same signature, so that all fit into one table.
template<class Kind>
std::shared_ptr<Target> make(ShooterManager& manager, const Target::DefRef& def) {
    return std::make_shared<Kind>(manager, def);
}

// In the order of TargetClass.
constexpr std::shared_ptr<Target> (*kMakers[])(ShooterManager&, const Target::DefRef&) = {
    make<Target>,           make<TargetWalker>,    make<TargetProp>,   make<TargetBarrel>,
    make<TargetSurvivor>,   make<TargetGrunt>,     make<TargetSniper>, make<TargetRiotShield>,
    make<TargetMinigunner>, make<TargetBayoneter>, make<TargetWorker>, make<TargetGasChamber>,
};

} // namespace

std::shared_ptr<Target> makeTarget(ShooterManager& manager, const Target::DefRef& def) {
    // The class value is the index, so a new TargetClass needs its entry at the same place. A
    // definition without a class becomes a plain Target.
    return kMakers[std::size_t(def->classType.value_or(TargetClass::Target))](manager, def);
}

void prepareModels(ShooterManager& manager, const TargetDef& def) {
    for (const std::vector<std::string>& pool : def.modelPool)
        for (const std::string& name : pool) {
            const auto* figure = manager.defs->modelDefs.find(name);
            // Asks for the model, not the figure's name, so what the pool already holds isn't made
            // again.
            if (!figure || manager.modelPool.has((*figure)->model)) continue;
            // Compares addresses to tell whether this is the first pool, so the loop must go over
            // references, not copies.
            if (const auto model = Target::createTargetModel(manager, def, **figure, &pool == &def.modelPool.front()))
                manager.poolModel(model, nullptr);
        }
}

} // namespace ZOL
