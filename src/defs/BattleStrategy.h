// Named plans of the computer players, and the table by which they choose targets.
#pragma once

#include "core/ASMap.h"
#include "core/Fix64.h"
#include "core/Namespaces.h"
#include "core/Text.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace ZOLCore {

class BattleDefs;

enum class PlaceZone : std::int32_t {
    Default = 0,
    Attack = 1,
    SideDef = 2,
    BackBuildUp = 3,
    AutoBuildUp = 4,
    SurroundUnit = 5,
    AreaHint = 6,
    Waves = 7,
    Escort = 8,
};

// Weights by classification flag, in the order in which they were set.
using FlagWeights = ASMap<std::int32_t, Fix64>;

// One step: which card groups it wants, when, and where they go.
class StrategyNode {
public:
    StrategyNode(std::int32_t matchFlags, bool negCheck, Fix64 timing, PlaceZone zone,
                 std::shared_ptr<const FlagWeights> fw = {})
        : matchClassifyFlags(matchFlags), negClassifyCheck(negCheck), startTiming(timing), placeZone(zone),
          flagWeight(fw ? std::move(fw) : std::make_shared<FlagWeights>()) {}

    std::int32_t matchClassifyFlags;
    bool negClassifyCheck; // it wants groups with none of the flags
    Fix64 startTiming;
    PlaceZone placeZone;
    std::int32_t pathZone = -1, areaHint = -1;
    std::shared_ptr<const FlagWeights> flagWeight; // one map for all nodes of a strategy
};

class BattleStrategy {
public:
    enum class StrategyType : std::int32_t { None = 0, Attack = 1, Defense = 2, Deploy = 3 };
    static constexpr std::int32_t kMaxStrategyCards = 8;

    void setFromJSONObject(const ASObject& o);

    StrategyType _type = StrategyType::None;
    Text name;
    std::vector<StrategyNode> strategyNodes;
};

// How much a unit of one classification wants a target of one category, how well it defends against a classification,
// and how much a group of it is worth as a target.
class UtilityMatrix {
public:
    using Row = std::map<std::int32_t, Fix64>;

    void setFromJSONObject(const ASObject& o);

    std::map<std::int32_t, Row> kAtkUtility; // classification → category
    std::map<std::int32_t, Row> kDefUtility; // classification → classification
    Row kGroupUtility;
};

} // namespace ZOLCore
