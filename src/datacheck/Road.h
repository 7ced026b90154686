// Where a campaign's missions stand: each at the next place that its map's model has along the road.
#pragma once

#include <string>
#include <vector>

namespace datacheck {

class DataCheck;

// Missions behind the last place would lie on top of others. `missions` are those of one map, as the player sees it.
void checkRoad(DataCheck& data, const std::string& file, const std::string& section, std::string model,
               const std::vector<std::string>& missions, bool areElite);

} // namespace datacheck
