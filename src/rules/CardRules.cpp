/*
 * Plans the steps by which a card is gained or improved, without changing any record. Each planner
 * looks at the unit definitions and the present progress and returns either a refusal or a
 * CardStep with the cost, the vehicle experience and the complete progress afterwards, which the
 * caller has to store. A card's level is not part of its progress: variantOf() works it out from
 * experience and evolution. Components and rarity depend on each other, as levelUpComponent()
 * brings components one level ahead and promote() then lets the rarity follow.
 */
#include "rules/CardRules.h"

#include "core/ASArray.h"
#include "defs/UnitDefs.h"

#include <algorithm>

namespace ZOL {

CardProgress CardProgress::read(const ASObject& record) {
    CardProgress card{record.getLong("xp", 0), record.getInteger("evo", 0), record.getInteger("rarity", 0), {}};
    // Components that aren't objects or are empty are dropped, so promote() doesn't count them as
    // equipped.
    if (const Value& components = record.get("comp"); components.isObject())
        for (const auto& [id, component] : *components.object())
            if (component.isObject() && component.object()->size() > 0)
                card.components.put(std::string(id), {component.object()->getInteger("level", 0)});
    return card;
}

void CardProgress::write(ASObject& record) const {
    record.put("xp", xp);
    record.put("evo", evo);
    record.put("rarity", rarity);
    const ObjectRef levels = ASObject::make();
    // Each level is wrapped in an object of its own, the form that read() expects.
    for (const auto& [id, component] : components) levels->put(id, ASObject::make({{"level", component.level}}));
    record.put("comp", levels);
}

ZOLCore::UnitClassIdentifier variantOf(const ZOLCore::UnitDefs& units, const std::string& type,
                                       const CardProgress& card) {
    auto levels = std::make_shared<ZOLCore::UnitClassIdentifier::Components>();
    for (const auto& [id, component] : card.components) levels->put(id, component.level);
    return ZOLCore::UnitClassIdentifier(Text(type), card.evo, units.calcUnitLevel(type, card.xp, card.evo), card.rarity,
                                        std::move(levels));
}

bool isAtLeast(const ZOLCore::UnitClassIdentifier& card, const ZOLCore::UnitClassIdentifier& other) {
    if (other.components)
        for (const auto& [name, level] : *other.components)
            if (level > 0 && (!card.components || (*card.components)[name] < level)) return false;
    return card.baseType == other.baseType && card.evolution >= other.evolution && card.level >= other.level &&
           card.rarity >= other.rarity;
}

namespace CardRules {

namespace {

CardStep refuse(std::string reason) { return {.refusal = std::move(reason)}; }

} // namespace

// A new card may start above evolution 0. Its price is then the sum of all evolutions up to there:
// for a summonEvolution of 2, the rank-up costs of 0, 1 and 2, and likewise for the vehicle
// experience.
CardStep purchase(const ZOLCore::UnitDefs& units, const std::string& type, const CardProgress* card) {
    if (card) return refuse(type + " already owned");
    const auto* control = units.getUnitControlDef(type);
    if (!control || !control->isCard) return refuse("no control def found for card type " + type);
    if (!units.getUnitEvolutionDef(type, control->summonEvolution))
        return refuse("invalid summon evolution " + std::to_string(control->summonEvolution) + " for unit " + type);
    CardStep step{.isAllowed = true};
    for (std::int32_t i = 0; i <= control->summonEvolution; ++i) {
        const auto* evolution = units.getUnitEvolutionDef(type, i);
        step.cost.appendCostSet(evolution->rankUpCost);
        step.vehicleXP += evolution->vehicleXP;
    }
    // Can only be checked after the loop, as a single evolution may be free while the sum is not.
    if (CostSet::isEmpty(step.cost)) return refuse(type + " is an enemy's"); // players' cards have a price
    // The rest of `after` keeps its defaults: no experience, rarity 0 and no components.
    step.after.evo = control->summonEvolution;
    return step;
}

CardStep rankUp(const ZOLCore::UnitDefs& units, const std::string& type, const CardProgress* card) {
    if (!card) return refuse(type + " not owned");
    // Cost and vehicle experience are those of the evolution being reached, not of the one being
    // left. If there is no next one, the card is at its highest.
    const auto* next = units.getUnitEvolutionDef(type, card->evo + 1);
    if (!next) return refuse(type + "already max level");
    CardStep step{.isAllowed = true, .cost = next->rankUpCost, .vehicleXP = next->vehicleXP, .after = *card};
    step.after.evo++;
    // Takes the evolution before the step, card->evo, because the limit comes from the one just
    // finished.
    clampXP(units, type, card->evo, step.after);
    return step;
}

CardStep promote(const ZOLCore::UnitDefs& units, const std::string& type, const CardProgress* card) {
    if (!card) return refuse("User does not have card " + type + ". Cannot promote");
    const auto* control = units.getUnitControlDef(type);
    if (!control) return refuse("Unable to find control def for card promotion on " + type);
    if (control->components->length() == 0) return refuse("Control def has no components. Cannot promote " + type);
    // Compares only the numbers; the loop below then checks the levels of the components that the
    // card has.
    if (card->components.size() < control->components->length())
        return refuse("Card does not have enough components equiped. Cannot promote " + type);
    const std::int32_t rarity = card->rarity + 1;
    // Each must stand exactly one above the card's present rarity: a card of rarity 1 needs all of
    // them at level 2.
    for (const auto& [id, component] : card->components)
        if (component.level != rarity) return refuse("Not all components have been leveled up!");
    const auto* next = units.getUnitRarityDef(type, rarity);
    if (!next) return refuse("Max rarity already reached. Cannot promote to level " + std::to_string(rarity));
    CardStep step{.isAllowed = true, .cost = next->promotionCost, .vehicleXP = next->vehicleXP, .after = *card};
    step.after.rarity = rarity;
    return step;
}

CardStep levelUpComponent(const ZOLCore::UnitDefs& units, const std::string& type, const CardProgress* card,
                          const std::string& component) {
    if (!card) return refuse("User does not have card. Cannot upgrade gear");
    const auto* control = units.getUnitControlDef(type);
    const std::int32_t level = card->components[component].level;
    const auto *present = units.getUnitComponentDef(component, level),
               *next = units.getUnitComponentDef(component, level + 1);
    // A component can be raised only while its level equals the card's rarity. At rarity 1 it goes
    // from 1 to 2 and then has to wait for promote(). These cases are refused without a text.
    if (!control || !control->components->contains(component) || !present || level != card->rarity ||
        units.calcUnitLevel(type, card->xp, card->evo) < present->unlockLevel)
        return {};
    if (!next)
        return refuse("Cannot upgrade component. Max level seems to be reached at " + std::to_string(level) + '.');
    // Vehicle experience stays 0, as components give none.
    CardStep step{.isAllowed = true, .cost = next->cost, .after = *card};
    step.after.components.put(component, {level + 1});
    return step;
}

// Only ever lowers the experience. If the former evolution has maxLevel 10 and level 9 begins at
// 4000, then 5200 becomes 4000 and 3000 stays. Without a definition for the evolution or the level
// nothing changes.
void clampXP(const ZOLCore::UnitDefs& units, std::string_view type, std::int32_t formerEvolution, CardProgress& card) {
    const auto* evolution = units.getUnitEvolutionDef(type, formerEvolution);
    const auto* last = evolution ? units.getUnitLevelDef(type, evolution->maxLevel - 1) : nullptr;
    if (last) card.xp = std::min<std::int64_t>(card.xp, last->xp);
}

} // namespace CardRules

} // namespace ZOL
