/*
 * Builds conditions from records or from code and tests them against the running mission.
 * addConditions() walks a list of records, and makeCondition() looks up the name under "t" in a
 * table and constructs that type; what can't be read becomes a placeholder that is false.
 * allHold() then asks the list, passing the objective along because a wavelike one switches counts
 * and time to those of its wave. The same objects describe themselves: serialise() supplies the
 * values from which the locale ID and the shown text are made.
 */
#include "shooter/mission/Conditions.h"

#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/mission/ShooterObjective.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/player/WeaponEquip.h"
#include "shooter/targets/Target.h"
#include "ui/LocaleManager.h"

#include <algorithm>
#include <cctype>

namespace ZOL::ShooterConditions {

DESCRIBE_ENUM(ConditionReason, NAME(Unknown), NAME(PlayerDead), NAME(SurvivorDead), NAME(EnemyEscape),
              NAME(FailedPreventingGoods), NAME(FailedPreventingFix), NAME(OutOfTime));
DESCRIBE_ENUM(ComparisonType, NAME(Equal), NAME(NotEqual), NAME(LessThan), NAME(LessThanOrEqual), NAME(GreaterThan),
              NAME(GreaterThanOrEqual));

namespace {

template<class E>
std::string nameOf(E value) {
    return enumOf(value).nameOf(value);
}
// As texts' ids and records have it: "enemy".
template<class E>
std::string getEnumName(E value) {
    // Lowers the first letter and leaves the rest, so ExplosiveDeaths becomes "explosiveDeaths".
    // The check for an empty name must come first, as there is no letter to change. The cast to
    // unsigned char is needed because tolower is undefined for negative values.
    std::string name = nameOf(value);
    if (!name.empty()) name[0] = static_cast<char>(std::tolower(static_cast<unsigned char>(name[0])));
    return name;
}
// Text that names no value of the enum gives the caller's default: Enemy for counts, None for
// target stats, Unknown for sub conditions.
template<class E>
E readEnum(const ASObject& record, const char* key, E otherwise) {
    return EnumTable::parseOr(record.get(key).ToString(), otherwise);
}
// The reason is read as a number, unlike categories and sub conditions, which are read by name. A
// record without one gets 0.
ConditionReason reasonOf(const ASObject& record) { return ConditionReason(record.getInteger("reason", 0)); }
// The first key wins whenever the record has it, so with both "count" and "value" present "count"
// is taken. The result is a reference, so the record has to outlive its use.
const Value& eitherOf(const ASObject& record, const char* key, const char* otherKey) {
    const Value* value = record.find(key);
    return value ? *value : record.get(otherKey);
}

std::shared_ptr<Target> find(ShooterID id, bool logMiss) {
    return ShooterID::Factory::GetObjectByID<Target>(id, logMiss);
}

// Of the objective's wave, if it has one. Null for what is no category.
const TargetCounter* countsOf(std::int32_t category, const ShooterObjective* objective, const ShooterManager& manager) {
    return manager.counts.find(category, objective && objective->isWavelike);
}

class PlayerDeadCondition : public ShooterCondition {
public:
    static constexpr const char* kName = "playerDead";
    PlayerDeadCondition() = default;
    // Nothing is read from the record, but the table constructs all its types from one, so this
    // constructor has to exist.
    explicit PlayerDeadCondition(const ASObject&) {}

    bool IsConditionTrue(const ShooterObjective*, ShooterManager& manager) const override {
        // Without a player this is false: a missing player doesn't count as a dead one.
        return manager.thisPlayer && manager.thisPlayer->IsDead();
    }
    std::string GetName() const override { return kName; }
    ConditionReason GetTrueReason() const override { return ConditionReason::PlayerDead; }
    std::string GetPlaintextCondition() const override { return "Player Dead"; }
    ObjectRef serialise() const override { return ASObject::make(); }
};

// Stands for one that can't be read: nothing may be won because a name is misspelt.
class UnreadableCondition : public ShooterCondition {
public:
    bool IsConditionTrue(const ShooterObjective*, ShooterManager&) const override { return false; }
    // This name isn't in the table of kinds, so a record can't ask for this type by it;
    // addConditions() puts it in.
    std::string GetName() const override { return "unreadable"; }
    std::string GetPlaintextCondition() const override { return "FALSE"; }
    ObjectRef serialise() const override { return ASObject::make(); }
};

// How many targets of a category there are, by one of their counts.
class CountCondition : public ShooterCondition {
public:
    explicit CountCondition(const Count& count) : count(count) {}
    // A record without a readable category counts enemies. The number may stand under "count" or,
    // failing that, under "value".
    explicit CountCondition(const ASObject& record)
        : count{static_cast<std::int32_t>(readEnum(record, "category", TargetCategories::Enemy)),
                Convert::toInt32(eitherOf(record, "count", "value")), GetCompareType(record), reasonOf(record)} {}

    bool IsConditionTrue(const ShooterObjective* objective, ShooterManager& manager) const override {
        // A category without a counter logs an error and lets the condition hold. That is the
        // opposite of UnreadableCondition, which blocks its list.
        const TargetCounter* counter = countsOf(count.category, objective, manager);
        if (!counter) {
            Log::Error("No counter for category " + std::to_string(count.category) + " exists, forcing condition true");
            return true;
        }
        // The measured number stands on the left and the wanted one on the right. With
        // GreaterThanOrEqual and a count of 10, 12 dead hold and 9 don't; swapping the two would
        // turn the ordered comparisons round.
        return DoCompare(numberIn(*counter), count.compareType, count.count);
    }
    ConditionReason GetTrueReason() const override { return count.reason; }
    std::string GetPlaintextCondition() const override {
        // Gives for example "GreaterThanOrEqual 10 of type Enemy dead", with the last word from
        // plainEnd().
        return nameOf(count.compareType) + " " + std::to_string(count.count) + " of type " + nameOf(category()) +
               plainEnd();
    }
    ObjectRef serialise() const override {
        // The count goes out under "count", the key that the constructor looks for first, and the
        // category with a small first letter as records have it.
        return ASObject::make({{"count", count.count},
                               {"compareType", Value::of(count.compareType)},
                               {"category", getEnumName(category())},
                               {"reason", Value::of(count.reason)}});
    }

protected:
    // The subclasses differ in which field of the counter they pick here and in the word for it;
    // lookup and comparison stay in this base.
    virtual std::int32_t numberIn(const TargetCounter& counter) const = 0;
    virtual const char* plainEnd() const = 0;

private:
    TargetCategories category() const { return TargetCategories(count.category); }

    Count count;
};

class NumAliveCondition : public CountCondition {
public:
    static constexpr const char* kName = "numAlive";
    using CountCondition::CountCondition;
    std::string GetName() const override { return kName; }

private:
    std::int32_t numberIn(const TargetCounter& counter) const override { return counter.numAlive; }
    const char* plainEnd() const override { return " alive"; }
};
class NumDeadCondition : public CountCondition {
public:
    static constexpr const char* kName = "numDead";
    using CountCondition::CountCondition;
    std::string GetName() const override { return kName; }

private:
    std::int32_t numberIn(const TargetCounter& counter) const override { return counter.numDead; }
    const char* plainEnd() const override { return " dead"; }
};
class NumEscapeCondition : public CountCondition {
public:
    static constexpr const char* kName = "numEscape";
    using CountCondition::CountCondition;
    std::string GetName() const override { return kName; }

private:
    std::int32_t numberIn(const TargetCounter& counter) const override { return counter.numEscaped; }
    const char* plainEnd() const override { return " escape"; }
};
// A death that moves a target from alive to dead leaves this sum as it was: 3 alive and 2 dead
// make 5, and so do 2 and 3. Escaped ones aren't added.
class SumAliveDeadCondition : public CountCondition {
public:
    static constexpr const char* kName = "sumAliveDead";
    using CountCondition::CountCondition;
    std::string GetName() const override { return kName; }

private:
    std::int32_t numberIn(const TargetCounter& counter) const override { return counter.numAlive + counter.numDead; }
    const char* plainEnd() const override { return " total alive or dead"; }
};

class TimeCondition : public ShooterCondition {
public:
    static constexpr const char* kName = "time";
    // Takes no comparison, so a limit set from code uses kDefaultComparisonType from the field
    // below. The constructor for records replaces that default.
    TimeCondition(SFix limit, ConditionReason reason) : limit(limit), reason(reason) {}
    explicit TimeCondition(const ASObject& record)
        : limit(SFix::Parse(eitherOf(record, "time", "value"))), compareType(GetCompareType(record)),
          reason(reasonOf(record)) {}

    bool IsConditionTrue(const ShooterObjective* objective, ShooterManager& manager) const override {
        // A wavelike objective is measured by its own clock, everything else by the time of the
        // whole mission. Without an objective the mission's time counts too. With a limit of 60, a
        // wave begun at 100 seconds is compared from its own curTime, not from 100.
        const bool ofWave = objective && objective->isWavelike;
        return DoCompare(ofWave ? objective->curTime : manager.totalTime, compareType, limit);
    }
    std::string GetName() const override { return kName; }
    ConditionReason GetTrueReason() const override { return reason; }
    std::string GetPlaintextCondition() const override {
        return "Time " + nameOf(compareType) + " " + limit.ToString();
    }
    ObjectRef serialise() const override {
        return ASObject::make({{"time", static_cast<float>(limit)},
                               {"compareType", Value::of(compareType)},
                               {"reason", Value::of(reason)}});
    }

private:
    SFix limit;
    ComparisonType compareType = kDefaultComparisonType;
    ConditionReason reason;
};

// About somebody who is meant himself.
class UniqueCondition : public ShooterCondition {
public:
    explicit UniqueCondition(ShooterID logicID) : logicID(logicID) {}
    explicit UniqueCondition(const ASObject& record)
        : logicID(ShooterID::Factory::Deserialize(record.get("logicID"))), reason(reasonOf(record)) {}

    bool IsConditionTrue(const ShooterObjective*, ShooterManager&) const override {
        // Without an ID nobody in particular is meant, and the condition holds at once; the plain
        // text says "TRUE" to match. An ID that finds no target is another case: it gives false,
        // without a log entry.
        if (!logicID) return true;
        const std::shared_ptr<Target> target = find(logicID, false);
        return target && holdsFor(*target);
    }
    ConditionReason GetTrueReason() const override { return reason; }
    std::string GetPlaintextCondition() const override {
        return logicID ? "Unique Target " + logicID.ToString() + plainEnd() : "TRUE";
    }
    ObjectRef serialise() const override {
        return ASObject::make(
            {{"logicID", logicID ? Value(logicID.Serialize()) : Value()}, {"reason", Value::of(reason)}});
    }

protected:
    // Called with a target that was found, so subclasses needn't handle a missing one.
    virtual bool holdsFor(const Target& target) const = 0;
    virtual const char* plainEnd() const = 0;

private:
    ShooterID logicID;
    ConditionReason reason = ConditionReason::Unknown;
};
class UniqueDeadCondition : public UniqueCondition {
public:
    static constexpr const char* kName = "uniqueDead";
    using UniqueCondition::UniqueCondition;
    std::string GetName() const override { return kName; }

private:
    // WillBeDead() counts as well, so the condition can hold before IsDead() does.
    // XUniqueDeadCondition uses the same test; change both together, or one target will be dead
    // for one condition and not for the other.
    bool holdsFor(const Target& target) const override { return target.IsDead() || target.WillBeDead(); }
    const char* plainEnd() const override { return " Dead"; }
};
class UniqueEscapeCondition : public UniqueCondition {
public:
    static constexpr const char* kName = "uniqueEscape";
    using UniqueCondition::UniqueCondition;
    std::string GetName() const override { return kName; }

private:
    bool holdsFor(const Target& target) const override { return target.escaped; }
    const char* plainEnd() const override { return " Escaped"; }
};

// Counts how many of the listed targets are dead and compares that number with reqAmount. With
// four IDs, two of them dead, and reqAmount 2, Equal holds and GreaterThan doesn't.
class XUniqueDeadCondition : public ShooterCondition {
public:
    static constexpr const char* kName = "XUniqueDead";
    XUniqueDeadCondition(std::vector<ShooterID> logicIDs, std::int32_t reqAmount, ConditionReason reason)
        : logicIDs(std::move(logicIDs)), reqAmount(reqAmount), reason(reason) {}
    explicit XUniqueDeadCondition(const ASObject& record)
        : logicIDs(ShooterID::Factory::DeserializeAll(record.get("logicIDs"))),
          reqAmount(record.getInteger("reqAmount", 1)), compareType(GetCompareType(record)), reason(reasonOf(record)) {}

    bool IsConditionTrue(const ShooterObjective*, ShooterManager&) const override {
        // An empty list holds whatever reqAmount is. Without this line the count would be 0, and a
        // wish for at least one dead could not come true.
        if (logicIDs.empty()) return true;
        const auto dead = std::ranges::count_if(logicIDs, [](ShooterID id) {
            // A target that can't be found is logged here and not counted as dead. An ID listed
            // twice counts twice, as the list is taken as it stands.
            const std::shared_ptr<Target> target = find(id, true);
            return target && (target->IsDead() || target->WillBeDead());
        });
        return DoCompare(static_cast<std::int32_t>(dead), compareType, reqAmount);
    }
    std::string GetName() const override { return kName; }
    ConditionReason GetTrueReason() const override { return reason; }
    std::string GetPlaintextCondition() const override {
        if (logicIDs.empty()) return "TRUE";
        std::string text = nameOf(compareType) + " " + std::to_string(reqAmount) + " Dead out of Targets ";
        // The comma is left out before the first ID, which is recognised by its address at the
        // start of the vector. The loop variable therefore has to stay a reference; a copy would
        // have another address and put a comma in front.
        for (const ShooterID& id : logicIDs) text += (&id == logicIDs.data() ? "" : ",") + id.ToString();
        return text;
    }
    ObjectRef serialise() const override {
        return ASObject::make({{"reqAmount", reqAmount}, {"reason", Value::of(reason)}});
    }

private:
    std::vector<ShooterID> logicIDs;
    std::int32_t reqAmount;
    ComparisonType compareType = kDefaultComparisonType;
    ConditionReason reason;
};

// Compares what the player has done with a value from the record. The sub condition chooses both
// the number and the way the value is read, so one type covers counts, shares, health and a weapon
// type.
class PlayerStatsCondition : public ShooterCondition {
public:
    static constexpr const char* kName = "playerStats";
    enum class SubCondition : std::int32_t {
        Unknown,
        Headshots,
        Vitalshots,
        Skillshots,
        Multikills,
        Accuracy,
        ExplosiveDeaths,
        TotalAbilityUse,
        HealthRecovered,
        TotalWeaponShots,
        OnlyUseWeaponType,
    };

    explicit PlayerStatsCondition(const ASObject& record);
    bool IsConditionTrue(const ShooterObjective* objective, ShooterManager& manager) const override;
    std::string GetName() const override { return kName; }
    std::string GetPlaintextCondition() const override { return "Not Supported"; }
    ObjectRef serialise() const override;

private:
    // For whole numbers only; accuracy and recovered health call DoCompare themselves with other
    // types.
    bool compare(std::int32_t number) const { return DoCompare(number, compareType, Convert::toInt32(value)); }
    static std::int32_t sumOf(const ShooterPlayer& player, std::int32_t WeaponStatistics::*count);
    static bool usesOnly(const ShooterPlayer& player, std::string_view type);

    SubCondition subCondition;
    ComparisonType compareType;
    // Kept as it was read, since its type depends on the sub condition: a whole number for counts,
    // a float for accuracy, fixed point for health, text for a weapon type.
    Value value;
};
DESCRIBE_ENUM(PlayerStatsCondition::SubCondition, NAME(Unknown), NAME(Headshots), NAME(Vitalshots), NAME(Skillshots),
              NAME(Multikills), NAME(Accuracy), NAME(ExplosiveDeaths), NAME(TotalAbilityUse), NAME(HealthRecovered),
              NAME(TotalWeaponShots), NAME(OnlyUseWeaponType));

PlayerStatsCondition::PlayerStatsCondition(const ASObject& record)
    : subCondition(readEnum(record, "subCondition", SubCondition::Unknown)), compareType(GetCompareType(record)),
      value(record.get("value")) {
    // The object is still made. With Unknown, IsConditionTrue() ends in its default case and stays
    // false.
    if (subCondition == SubCondition::Unknown) Log::Error("Unknown sub condition for PlayerStatsCondition");
}

// The pointer to a member picks the statistic, so one loop serves both shots and ability uses.
// Without weapons the sum is 0.
std::int32_t PlayerStatsCondition::sumOf(const ShooterPlayer& player, std::int32_t WeaponStatistics::*count) {
    std::int32_t sum = 0;
    for (const auto& weapon : player.weapons) sum += weapon->stats.*count;
    return sum;
}

// All weapons of the type have been used, and no other.
bool PlayerStatsCondition::usesOnly(const ShooterPlayer& player, std::string_view type) {
    bool hasType = false;
    for (const auto& weapon : player.weapons) {
        // A weapon without a definition counts as being of another type, so a shot from it breaks
        // the condition.
        const bool isOfType = weapon->weaponData->def && weapon->weaponData->def->type.view() == type;
        // One test catches both ways to fail: a weapon of the type that hasn't fired, and another
        // that has. With two rifles and a pistol and the type "rifle", both rifles must have fired
        // and the pistol not.
        if (isOfType != (weapon->stats.shotsFired > 0)) return false;
        hasType |= isOfType;
    }
    // False if the player carries no weapon of the type, even when nothing was fired and the loop
    // found no mismatch.
    return hasType;
}

bool PlayerStatsCondition::IsConditionTrue(const ShooterObjective* objective, ShooterManager& manager) const {
    // Needs a player, unlike PlayerDeadCondition, which checks for one first.
    const ShooterPlayer& player = *manager.thisPlayer;
    switch (subCondition) {
    case SubCondition::Headshots: return compare(player.stats.numHeadshots);
    case SubCondition::Vitalshots: return compare(player.stats.numVitalshots);
    case SubCondition::Skillshots: return compare(player.stats.numSkillshots);
    case SubCondition::Multikills: return compare(player.stats.numMultikills);
    // Compared as a float, because compare() would reduce a wanted share such as 0.75 to a whole
    // number.
    case SubCondition::Accuracy: return DoCompare(player.getAccuracy(), compareType, Convert::toFloat(value));
    case SubCondition::ExplosiveDeaths: {
        // These deaths come from the enemies' counter and not from the player's statistics, so a
        // wavelike objective sees those of its wave. Without a counter the result is false, unlike
        // in CountCondition.
        const auto* enemies = countsOf(bitOf(TargetCategories::Enemy), objective, manager);
        return enemies && compare(enemies->numExplosiveDeaths);
    }
    case SubCondition::TotalAbilityUse: return compare(sumOf(player, &WeaponStatistics::abilityUses));
    case SubCondition::HealthRecovered: return DoCompare(player.stats.healthRecovered, compareType, SFix::Parse(value));
    case SubCondition::TotalWeaponShots: return compare(sumOf(player, &WeaponStatistics::shotsFired));
    // The value is the name of a weapon type here, and anything but text gives false. The
    // comparison type plays no part.
    case SubCondition::OnlyUseWeaponType: return value.isText() && usesOnly(player, value.text());
    default: return false;
    }
}
ObjectRef PlayerStatsCondition::serialise() const {
    return ASObject::make(
        {{"value", value}, {"subCondition", getEnumName(subCondition)}, {"compareType", Value::of(compareType)}});
}

class HordeAlertedCondition : public ShooterCondition {
public:
    static constexpr const char* kName = "hordeAlerted";
    explicit HordeAlertedCondition(const ASObject& record)
        : flag(Convert::toBool(record.get("value"))), compareType(GetCompareType(record)) {}

    bool IsConditionTrue(const ShooterObjective*, ShooterManager& manager) const override {
        // Asks the meter itself and not the latch that raiseHorde() sets, so this can hold before
        // raiseHorde() has been called.
        return DoCompare(flag, compareType, manager.alertMeters.isHordeActive());
    }
    std::string GetName() const override { return kName; }
    std::string GetPlaintextCondition() const override {
        return std::string(flag ? "True " : "False ") + nameOf(compareType) + "Horde Active";
    }
    std::string getLocaleID() const override {
        // Tests whether an active horde would satisfy the condition. False with Equal gives no, so
        // the text for "no horde" is used; false with NotEqual gives yes and keeps the usual ID.
        // An ID set by the record goes before both.
        const bool wantsHorde = DoCompare(flag, compareType, true);
        return wantsHorde || !optLocaleID.empty() ? ShooterCondition::getLocaleID() : "s_cond_no_hordeAlerted";
    }
    ObjectRef serialise() const override {
        return ASObject::make({{"flag", flag}, {"compareType", Value::of(compareType)}});
    }

private:
    bool flag;
    ComparisonType compareType;
};

class TargetStatsCondition : public ShooterCondition {
public:
    static constexpr const char* kName = "targetStats";
    enum class SubCondition : std::int32_t { Unknown, AllHealth };

    explicit TargetStatsCondition(const ASObject& record);
    bool IsConditionTrue(const ShooterObjective*, ShooterManager& manager) const override;
    std::string GetName() const override { return kName; }
    std::string GetPlaintextCondition() const override { return "Not Supported"; }
    ObjectRef serialise() const override;

private:
    SubCondition subCondition;
    TargetCategories category;
    ComparisonType compareType;
    Value value;
};
DESCRIBE_ENUM(TargetStatsCondition::SubCondition, NAME(Unknown), NAME(AllHealth));

TargetStatsCondition::TargetStatsCondition(const ASObject& record)
    : subCondition(readEnum(record, "subCondition", SubCondition::Unknown)),
      category(readEnum(record, "category", TargetCategories::None)), compareType(GetCompareType(record)),
      value(record.get("value")) {
    if (subCondition == SubCondition::Unknown) Log::Error("Unknown sub condition for TargetStats");
}
bool TargetStatsCondition::IsConditionTrue(const ShooterObjective*, ShooterManager& manager) const {
    if (subCondition != SubCondition::AllHealth) return false;
    const SFix share = SFix::Parse(value);
    Scratch<BaseTarget*> all;
    manager.getBaseTargetsByCategory(static_cast<std::int32_t>(category), *all);
    // Each target of the category has to pass, so a category without targets holds. One with no
    // maximum health passes unasked, which also avoids dividing by zero. With LessThan and 0.5, a
    // target at 40 of 100 passes as 0.4, but another at 80 makes the whole false.
    return std::ranges::all_of(*all, [&](const BaseTarget* target) {
        return target->maxHealth == SFix::Zero || DoCompare(target->curHealth / target->maxHealth, compareType, share);
    });
}
ObjectRef TargetStatsCondition::serialise() const {
    return ASObject::make({{"category", getEnumName(category)},
                           {"value", value},
                           {"subCondition", getEnumName(subCondition)},
                           {"compareType", Value::of(compareType)}});
}

struct Kind {
    std::string_view name;
    std::shared_ptr<ShooterCondition> (*make)(const ASObject& record);
};
// Makes the table entry for a type, which needs a kName and a constructor from a record. The
// lambda captures nothing, so it converts to the plain function pointer in Kind.
template<class T>
constexpr Kind kind() {
    return {T::kName,
            [](const ASObject& record) -> std::shared_ptr<ShooterCondition> { return std::make_shared<T>(record); }};
}
// A new condition can be read from records once it is listed here. Names should differ, as the
// search takes the first match.
constexpr Kind kKinds[] = {
    kind<PlayerDeadCondition>(),   kind<NumEscapeCondition>(),    kind<NumAliveCondition>(),
    kind<NumDeadCondition>(),      kind<TimeCondition>(),         kind<UniqueDeadCondition>(),
    kind<UniqueEscapeCondition>(), kind<XUniqueDeadCondition>(),  kind<SumAliveDeadCondition>(),
    kind<PlayerStatsCondition>(),  kind<HordeAlertedCondition>(), kind<TargetStatsCondition>(),
};
// The match is exact, capitals included: "XUniqueDead" is found, "xUniqueDead" isn't. Null for an
// unknown name.
const Kind* kindOf(std::string_view name) {
    const Kind* found = std::ranges::find(kKinds, name, &Kind::name);
    return found == std::end(kKinds) ? nullptr : found;
}

} // namespace

std::string ShooterCondition::getLocaleID() const {
    // An ID given by the record wins. Otherwise it is derived from the name and the serialised
    // fields, so changing what serialise() writes can change which text is found.
    return optLocaleID.empty() ? localeIDOf(GetName(), *serialise()) : optLocaleID.str();
}
std::string ShooterCondition::getLocaleString() const {
    // Held in a local so that the object lives until the text has been made from the bare pointer.
    const ObjectRef context = serialise();
    return LocaleManager::text(getLocaleID(), context.get());
}

ConditionRef playerDead() { return std::make_shared<PlayerDeadCondition>(); }
ConditionRef numAlive(const Count& count) { return std::make_shared<NumAliveCondition>(count); }
ConditionRef numDead(const Count& count) { return std::make_shared<NumDeadCondition>(count); }
ConditionRef numEscape(const Count& count) { return std::make_shared<NumEscapeCondition>(count); }
ConditionRef time(SFix limit, ConditionReason reason) { return std::make_shared<TimeCondition>(limit, reason); }
ConditionRef uniqueDead(ShooterID logicID) { return std::make_shared<UniqueDeadCondition>(logicID); }
ConditionRef uniqueEscape(ShooterID logicID) { return std::make_shared<UniqueEscapeCondition>(logicID); }
ConditionRef XUniqueDead(std::vector<ShooterID> logicIDs, std::int32_t reqAmount, ConditionReason reason) {
    return std::make_shared<XUniqueDeadCondition>(std::move(logicIDs), reqAmount, reason);
}

// Says only that the name is known; reading a record of that kind can still fail.
bool isConditionName(std::string_view name) { return kindOf(name); }

ConditionRef makeCondition(const Value& name, const ASObject& record) {
    // The constructors parse the record, so an Error thrown there ends in the same place as an
    // unknown name: it is logged and the caller gets null.
    try {
        const Kind* kind = name.isText() ? kindOf(name.text()) : nullptr;
        if (!kind) throw ArgumentError("no condition is called \"" + name.ToString() + "\"");
        const std::shared_ptr<ShooterCondition> condition = kind->make(record);
        // Read here for all kinds, so their constructors needn't do it. "localeID" goes before
        // "optLocaleID", and anything but text leaves the ID empty.
        const Value& locale = eitherOf(record, "localeID", "optLocaleID");
        if (locale.isText()) condition->optLocaleID = locale.text();
        return condition;
    } catch (const Error& error) {
        Log::Error("A condition can't be read: " + std::string(error.what()));
        return nullptr;
    }
}

void addConditions(Conditions& conditions, const Value& records) {
    // Anything but an array adds nothing and logs nothing. Conditions already in the list stay, as
    // the new ones are appended.
    if (!records.isArray()) return;
    for (const Value& record : *records.array()) {
        ConditionRef condition;
        if (record.isObject())
            condition = makeCondition(record.object()->get("t"), *record.object());
        else
            Log::Error("A condition can't be read: it is no record");
        // One entry is added for each record, readable or not. If a failed one were dropped, the
        // others could hold without it, and a list left empty would hold at once.
        conditions.push_back(condition ? std::move(condition) : std::make_shared<UnreadableCondition>());
    }
}

// True for an empty list, so a caller for whom no conditions means "not yet" has to check that
// first. It stops at the first that is false; later ones aren't asked and log nothing.
bool allHold(const Conditions& conditions, const ShooterObjective* objective, ShooterManager& manager) {
    return std::ranges::all_of(
        conditions, [&](const ConditionRef& condition) { return condition->IsConditionTrue(objective, manager); });
}

} // namespace ZOL::ShooterConditions
