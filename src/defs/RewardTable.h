// Tables from which rewards are drawn.
#pragma once

#include "core/FunctionRef.h"
#include "defs/ConditionChecksTest.h"
#include "defs/RewardSet.h"

namespace ZOL {

class RewardTableContent {
public:
    class RewardContent {
    public:
        Text id;
        std::int64_t min = 0, max = 0;
        double weight = 0;
        std::int32_t order = 0;

        REFLECTED(RewardContent);
    };
    using Rows = std::vector<RewardContent>;

    // False as soon as the callback answers so.
    bool walkTableContent(const RewardSet::OnWalkF& callback) const;
    // Everything that could come out, each with the count −1: its amount is open.
    RewardSet expandPossibleRewardSet() const;

    Rows cur; // ids are currency names
    Rows items, cards, weapons, armor;
    Rows tables; // ids of nested tables
    Rows villagers, resources;

    REFLECTED(RewardTableContent);
};

class RewardTable {
public:
    // Changes the rows when its tests pass.
    class RewardTest {
    public:
        std::vector<ConditionChecksTest> tests;
        ASMap<std::string, ObjectRef> action; // "percentage", "relative", "absolute"

        REFLECTED(RewardTest);
    };

    RewardTable() = default;
    // Rows may stand under their ids ("content") or in lists ("cont").
    explicit RewardTable(const ASObject* jsonSource);
    // The rows for a player who meets some requirements.
    RewardTableContent contentFor(FunctionRef<bool(const std::vector<ConditionChecksTest>&)> meetsRequirements) const;

    RewardTableContent cont;
    ObjectRef _jsonContent; // "cont" as prepared: what the tests' actions are applied to
    std::vector<RewardTest> tests;
    double tableChance = -1; // not above 0: the table gives nothing

    REFLECTED(RewardTable);
};

// In place of a reward's tables, everything that could come out of them for a player who meets some requirements. What
// the reward gives for certain keeps its amounts.
RewardSet expandPossibleRewards(const RewardSet& rewardSet, const RewardTables& tables,
                                FunctionRef<bool(const std::vector<ConditionChecksTest>&)> meetsRequirements);

} // namespace ZOL
