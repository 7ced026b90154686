// How dangerous a trip is for a villager.
#pragma once

namespace ZOL {

class ScavengeLocationDef;
class Villager;

// The chance that at least one thing on the way harms him, from 0 to 1. Each counts by the share of his health that a
// failure costs.
double calculateLocationDanger(const Villager& villager, const ScavengeLocationDef& location);

} // namespace ZOL
