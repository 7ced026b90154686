// Small tests of the running mission that the data name: how many enemies are dead, how much time has passed, what the
// player has achieved. Objectives, stars, triggers and paths are made of them.
//     {"t": "numAlive", "category": "enemy", "count": 0, "compare": "<="}
#pragma once

#include "core/EnumTable.h"
#include "shooter/defs/ShooterConditions.h"
#include "shooter/defs/ShooterID.h"
#include "shooter/defs/TargetAttackDef.h"

namespace ZOL {

class ShooterManager;
class ShooterObjective;

namespace ShooterConditions {

// Why a mission is lost.
enum class ConditionReason : std::int32_t {
    Unknown,
    PlayerDead,
    SurvivorDead,
    EnemyEscape,
    FailedPreventingGoods,
    FailedPreventingFix,
    OutOfTime,
};
const QuenCore::EnumTable& enumOf(ConditionReason);
const QuenCore::EnumTable& enumOf(ComparisonType);

class ShooterCondition {
public:
    virtual ~ShooterCondition() = default;

    // For a wave's objective only what has happened since the wave began counts; without one, the whole mission.
    virtual bool IsConditionTrue(const ShooterObjective* objective, ShooterManager& manager) const = 0;
    virtual std::string GetName() const = 0; // in the data
    virtual ConditionReason GetTrueReason() const { return ConditionReason::Unknown; }
    virtual std::string GetPlaintextCondition() const = 0; // for developers
    virtual std::string getLocaleID() const;
    virtual ObjectRef serialise() const = 0; // what its text is filled with
    std::string getLocaleString() const;     // for the player

    Text optLocaleID; // in place of its usual text
};
using ConditionRef = std::shared_ptr<const ShooterCondition>;
using Conditions = std::vector<ConditionRef>;

// Those that the code makes itself. Comparisons are "at least" unless they say otherwise.
struct Count {
    std::int32_t category = bitOf(TargetCategories::Enemy);
    std::int32_t count = 0;
    ComparisonType compareType = kDefaultComparisonType;
    ConditionReason reason = ConditionReason::Unknown;
};
ConditionRef playerDead();
ConditionRef numAlive(const Count& count);
ConditionRef numDead(const Count& count);
ConditionRef numEscape(const Count& count);
ConditionRef time(SFix limit, ConditionReason reason = ConditionReason::Unknown);
ConditionRef uniqueDead(ShooterID logicID);
ConditionRef uniqueEscape(ShooterID logicID);
ConditionRef XUniqueDead(std::vector<ShooterID> logicIDs, std::int32_t reqAmount,
                         ConditionReason reason = ConditionReason::Unknown);

// Null, with a line in the log, for a name that there isn't and a record that can't be read.
ConditionRef makeCondition(const Value& name, const ASObject& record);
bool isConditionName(std::string_view name);
// A list of records, each with its name under "t". What can't be read never holds.
void addConditions(Conditions& conditions, const Value& records);

// In their order, up to the first that doesn't hold; so an empty list holds.
bool allHold(const Conditions& conditions, const ShooterObjective* objective, ShooterManager& manager);

} // namespace ShooterConditions
} // namespace ZOL
