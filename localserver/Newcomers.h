// People whom nobody knows yet: they come to the gate by themselves, or as a reward.
#pragma once

#include "city/defs/CityTables.h"
#include "core/ASObject.h"
#include "core/Chance.h"

namespace localserver {

// The record of a villager, in what he came in. A preset says how rare he is, and how well trained.
QuenCore::ObjectRef newcomer(const ZOL::CityTables& defs, QuenCore::Chance& chance,
                             const ZOL::VillagerPresetDef* preset = nullptr);
// Another past for him.
void describe(QuenCore::ASObject& villager, QuenCore::Chance& chance);

template<class List>
const auto& oneOf(QuenCore::Chance& chance, const List& list) {
    return list[static_cast<std::size_t>(chance.integer(0, static_cast<int>(std::size(list))))];
}

} // namespace localserver
