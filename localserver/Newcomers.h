// People whom nobody knows yet: they come to the gate by themselves, or as a reward.
#pragma once

#include "city/defs/CityTables.h"
#include "core/ASObject.h"

namespace localserver {

// The record of a villager, in what he came in. A preset says how rare he is, and how well trained.
QuenCore::ObjectRef newcomer(const ZOL::CityTables& defs, const ZOL::VillagerPresetDef* preset = nullptr);
// Another past for him.
void describe(QuenCore::ASObject& villager);

} // namespace localserver
