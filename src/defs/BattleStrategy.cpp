/*
 * Reads the computer players' plans and their target table from JSON. A strategy is stored as
 * parallel lists: entry i of the zones, timings and every classification's weights together
 * describe step i, which becomes one node. Uneven or missing lists are logged, and the steps that
 * can still be built are kept. The utility matrix instead turns each named row into separate
 * tables for attack, defence and group value, keyed by flags.
 */
#include "defs/BattleStrategy.h"

#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "defs/Reader.h"
#include "defs/UnitClass.h"

#include <algorithm>
#include <utility>

namespace ZOLCore {

namespace {

constexpr std::pair<const char*, BattleStrategy::StrategyType> kStrategyTypeMap[] = {
    {"attack", BattleStrategy::StrategyType::Attack},
    {"defense", BattleStrategy::StrategyType::Defense},
    {"deploy", BattleStrategy::StrategyType::Deploy},
};

// Default has no word of its own; valueOf returns it for any word not listed here.
constexpr std::pair<const char*, PlaceZone> kDeployPlaceMap[] = {
    {"Attack", PlaceZone::Attack},
    {"SideDef", PlaceZone::SideDef},
    {"BackBuildUp", PlaceZone::BackBuildUp},
    {"AutoBuildUp", PlaceZone::AutoBuildUp},
    {"SurroundUnit", PlaceZone::SurroundUnit},
    {"AreaHint", PlaceZone::AreaHint},
    {"Waves", PlaceZone::Waves},
    {"Escort", PlaceZone::Escort},
};

// The value of a word, or the one numbered 0.
template<class Enum, std::size_t n>
Enum valueOf(const std::pair<const char*, Enum> (&words)[n], std::string_view word) {
    const auto found = std::ranges::find(words, word, [](const auto& entry) { return std::string_view(entry.first); });
    return found == std::end(words) ? Enum{} : found->second;
}

} // namespace

void BattleStrategy::setFromJSONObject(const ASObject& o) {
    const Reader read(o);
    name = read.text("name");
    _type = valueOf(kStrategyTypeMap, read.text("type"));

    std::vector<PlaceZone> zones;
    if (read.get("placeZone").isArray()) {
        for (const std::string& word : read.texts("placeZone")) zones.push_back(valueOf(kDeployPlaceMap, word));
    } else {
        Log::Error("missing placeZone data in Srategy data");
    }
    std::vector<std::int32_t> timings;
    if (read.get("startTiming").isArray()) {
        timings = read.wholes("startTiming");
    } else {
        Log::Error("missing startTiming data in Srategy data");
    }
    // A mismatch does not stop the reading; the surplus entries of the longer list are ignored
    // below.
    if (zones.size() != timings.size()) Log::Error("missmatch placeZone and startTiming Count in Srategy data");

    // The weights that the data give each classification; a missing list is an empty one.
    struct Weights {
        std::int32_t flag;
        bool given;
        std::vector<std::int32_t> perNode;
    };
    // Holds only the classifications whose key is present, so a strategy need not mention the
    // others.
    std::vector<Weights> wanted;
    for (const UnitClass::Word& word : UnitClass::classifyTypeFlagMap) {
        if (!read.has(word.word)) continue;
        const ArrayRef list = read.list(word.word);
        wanted.push_back(
            {word.value, list != nullptr, list ? list->toList<std::int32_t>() : std::vector<std::int32_t>{}});
    }

    // All nodes point to this one map while it is still being filled, so an early node also sees
    // flags that later steps add.
    const auto weights = std::make_shared<FlagWeights>();
    // Three zones with two timings give two steps.
    const std::size_t count = std::min(zones.size(), timings.size());
    for (std::size_t i = 0; i < count; ++i) {
        std::int32_t flags = 0;
        for (const Weights& classification : wanted) {
            if (!classification.given) {
                Log::Error("missing values in strategy " + name.str());
            } else if (i >= classification.perNode.size()) {
                // A list that is too short costs its classification the remaining steps, but the
                // others still apply to them.
                Log::Error("missmatch placeZone and startTiming Count in Srategy data " + name.str());
            } else if (const std::int32_t weight = classification.perNode[i]) {
                // A weight of 0 means not wanted: a list of 4, 0 sets the flag for the first step
                // and leaves it out of the second.
                flags |= classification.flag;
                weights->put(classification.flag, Fix64(weight));
            }
        }
        // A step that no classification wants gets no node, which the comparison after the loop
        // then reports. That comparison relies on the node list being empty at the start.
        if (flags != 0) strategyNodes.emplace_back(flags, false, Fix64(timings[i]), zones[i], weights);
    }
    if (strategyNodes.size() != count) Log::Error("failed to create strategy nodes " + name.str());
}

void UtilityMatrix::setFromJSONObject(const ASObject& o) {
    *this = {};
    for (const auto& [rowName, value] : o) {
        const std::int32_t flag = UnitClass::getClassifyFlag(rowName);
        // A column may fill both tables, one or neither; a name that is unknown to both lookups is
        // passed over without a message.
        if (flag == 0) {
            Log::Error("Invalid battle utility matrix key: " + std::string(rowName));
            continue;
        }
        // The row's name is checked first, so a null row under an unknown name is only logged,
        // while one under a known name throws.
        const ASObject* row = value.object();
        if (!row) throw NullReferenceError("row " + std::string(rowName) + " of the utility matrix is null");
        Row attack, defence;
        for (const auto& [column, weight] : *row) {
            // Some words name both a classification and a category.
            const std::int32_t classification = UnitClass::getClassifyFlag(column);
            const std::int32_t category = UnitClass::findCatTypeFlag(column);
            if (classification != 0) defence[classification] = Fix64(Convert::toInt32(weight));
            if (category != 0) attack[category] = Fix64(Convert::toInt32(weight));
        }
        kAtkUtility[flag] = std::move(attack);
        kDefUtility[flag] = std::move(defence);
        // The group value sits in the same row as the weights and is 0 when absent.
        kGroupUtility[flag] = Fix64(row->getInteger("group_target", 0));
    }
}

} // namespace ZOLCore
