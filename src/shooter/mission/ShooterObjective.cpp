/*
 * Turns an objective's def into lists of conditions, and answers from them whether it is won or
 * lost, whether spawning ends and what the screen shows. The constructor fills the lists once,
 * first by the mission type and then from the def's custom data; later calls only evaluate them.
 * Two things move on afterwards: the latch that ends spawning, and curDisplayIndex, which picks
 * both the next display step and the current description. Each step replaces objectiveDisplay,
 * from which the progress texts are then built anew.
 */
#include "shooter/mission/ShooterObjective.h"

#include "core/Log.h"
#include "shooter/defs/ShooterDefs.h"
#include "ui/LocaleManager.h"

#include <algorithm>

namespace ZOL {

// The names matter beyond logs: custom data is parsed by them, and objProgressLocales is searched
// by them. Renaming one cuts it off from both.
DESCRIBE_ENUM(ObjectiveDisplayType, NAME(Empty), NAME(KillXofX), NAME(EnemiesRemaining), NAME(TimeRemaining),
              NAME(RescueXofX), NAME(EnemyEscapesRemaining), NAME(FixesRemaining), NAME(FixXofX), NAME(DEFAULT));

namespace {

std::string nameOfType(std::int32_t type) {
    return enumOf(ShooterMissionType{}).nameOf(static_cast<ShooterMissionType>(type));
}

// Anything but an array gives an empty list. An unknown name isn't dropped but becomes Empty, so
// the list keeps one entry per name.
ShooterObjective::Displays readDisplays(const Value& names) {
    ShooterObjective::Displays displays;
    if (names.isArray())
        for (const Value& name : *names.array())
            displays.push_back(EnumTable::parseOr(name.ToString(), ObjectiveDisplayType::Empty));
    return displays;
}

} // namespace

ShooterObjective::ShooterObjective(std::shared_ptr<ShooterObjectiveDef> objectiveDef) : def(std::move(objectiveDef)) {
    if (!def) {
        Log::Error("An objective can't have a null def!");
        return;
    }
    // It stands first because isObjectiveLost() reports the first condition that holds: a player
    // who dies just as the time runs out has lost by his death.
    _loseConditions.push_back(ShooterConditions::playerDead());
    isKillcamEnabled = true;
    addStandard();
    // Zero means no time of its own. Otherwise this replaces what the type has set: a Survive
    // mission of 60 s with 45 here stops its spawners at 45 s, not at 60. Custom conditions come
    // later and are added to it.
    if (def->deactivateSpawnersTime != SFix::Zero)
        _disableSpawnerConditions = {ShooterConditions::time(def->deactivateSpawnersTime)};
    if (def->customConditions) addCustom(*def->customConditions);
    // Has to come last, as both the type and the custom data may have put entries into
    // objectiveDisplay.
    _refreshProgressLocales();
}

// The conditions used by several types are made up front, and one object may stand in several
// lists at once, for example in the win list and in the one that ends spawning. A type that the
// switch doesn't know is logged and gets no conditions here, which leaves it with the player's
// death and the def's own.
void ShooterObjective::addStandard() {
    using namespace ShooterConditions;
    using Type = ShooterMissionType;
    using Display = ObjectiveDisplayType;
    const auto type = static_cast<Type>(def->type);

    const ConditionRef killed = numDead({.count = def->kills});
    const ConditionRef noneAlive = numAlive({.count = 0, .compareType = ComparisonType::LessThanOrEqual});
    const ConditionRef timeIsUp = ShooterConditions::time(def->missionTime);
    // The same moment as timeIsUp, but with a reason, because this one is used for losing.
    const ConditionRef outOfTime = ShooterConditions::time(def->missionTime, ConditionReason::OutOfTime);
    const ConditionRef survivorDead =
        numDead({.category = bitOf(TargetCategories::Friendly), .count = 1, .reason = ConditionReason::SurvivorDead});
    const ConditionRef fixed = XUniqueDead(def->fixTargetIDs, def->numFixes);
    // A function rather than a ready condition, since it writes to the def: only the escort types
    // may raise rescues, from 0 to 1 for instance.
    const auto rescued = [&] {
        def->rescues = std::max(def->rescues, 1); // for its texts, too
        return numEscape({.category = bitOf(TargetCategories::Friendly), .count = def->rescues});
    };
    const auto lose = [&](std::initializer_list<ConditionRef> conditions) {
        _loseConditions.insert(_loseConditions.end(), conditions);
    };

    switch (type) {
    case Type::None: break;
    case Type::Kill:
        _winConditions = {killed};
        objectiveDisplay = {Display::KillXofX};
        break;
    case Type::Survive:
    case Type::DefendTimed:
        // Time alone doesn't win. With a missionTime of 60, the spawners stop at 60 s and the
        // display changes to the enemies remaining; the mission is won once those are gone, too.
        _winConditions = {timeIsUp, noneAlive};
        if (type == Type::DefendTimed) lose({survivorDead});
        _disableSpawnerConditions = {timeIsUp};
        objectiveDisplay = {Display::TimeRemaining};
        _displaySteps = {{{timeIsUp}, {Display::EnemiesRemaining}}};
        break;
    case Type::Escort:
        _winConditions = {rescued()};
        lose({survivorDead});
        objectiveDisplay = {Display::RescueXofX};
        break;
    case Type::EscortElimination: {
        // Kept in a variable so that winning, the end of spawning and the display step share one
        // condition.
        const ConditionRef escaped = rescued();
        _winConditions = {escaped, noneAlive};
        lose({survivorDead});
        _disableSpawnerConditions = {escaped};
        objectiveDisplay = {Display::RescueXofX};
        _displaySteps = {{{escaped}, {Display::EnemiesRemaining}}};
        break;
    }
    case Type::DefendSurvivorFixElimination:
        _winConditions = {fixed, noneAlive};
        lose({survivorDead});
        _disableSpawnerConditions = {fixed};
        // This type sets no display to begin with, so unless custom data adds one, nothing is
        // shown until the fixes are done.
        _displaySteps = {{{fixed}, {Display::EnemiesRemaining}}};
        break;
    case Type::Overwatch:
        _winConditions = {killed};
        lose({outOfTime});
        objectiveDisplay = {Display::KillXofX, Display::TimeRemaining};
        break;
    // Every unique target adds one condition to each side, so the escape of a single one loses the
    // mission, even if the others are dead.
    case Type::KillUnique:
        for (const ShooterUniqueTargetDef& unique : def->uniqueTargets) {
            _winConditions.push_back(uniqueDead(unique.logicID));
            lose({uniqueEscape(unique.logicID)});
        }
        break;
    case Type::Elimination:
        _winConditions = {noneAlive};
        objectiveDisplay = {Display::EnemiesRemaining};
        break;
    case Type::PreventGoods:
        _winConditions = {timeIsUp, noneAlive};
        lose({numEscape({.count = def->escapes, .reason = ConditionReason::FailedPreventingGoods})});
        _disableSpawnerConditions = {timeIsUp};
        objectiveDisplay = {Display::EnemyEscapesRemaining, Display::TimeRemaining};
        _displaySteps = {{{timeIsUp}, {Display::EnemyEscapesRemaining}}};
        break;
    case Type::PreventFix:
        _winConditions = {timeIsUp, noneAlive};
        // The same count of fixes that wins the DefendSurvivorFix types loses here, hence the
        // reason.
        lose({XUniqueDead(def->fixTargetIDs, def->numFixes, ConditionReason::FailedPreventingFix)});
        _disableSpawnerConditions = {timeIsUp};
        objectiveDisplay = {Display::TimeRemaining};
        _displaySteps = {{{timeIsUp}, {Display::EnemiesRemaining}}};
        break;
    case Type::KillDefend:
        _winConditions = {killed};
        lose({survivorDead});
        objectiveDisplay = {Display::KillXofX};
        break;
    case Type::SubTypeKill: _winConditions = {killed}; break;
    case Type::SubTypeTimer:
        _winConditions = {timeIsUp};
        _disableSpawnerConditions = {timeIsUp};
        break;
    case Type::DefendSurvivorFix:
        _winConditions = {fixed};
        lose({survivorDead});
        break;
    case Type::EliminationTimed:
        _winConditions = {noneAlive};
        // More than 0 escapes: the very first one loses. It is checked before the time, so its
        // reason wins if both hold.
        lose({numEscape(
                  {.count = 0, .compareType = ComparisonType::GreaterThan, .reason = ConditionReason::EnemyEscape}),
              outOfTime});
        objectiveDisplay = {Display::TimeRemaining};
        break;
    case Type::UniqueEscape:
        for (const ShooterUniqueTargetDef& unique : def->uniqueTargets)
            _winConditions.push_back(uniqueEscape(unique.logicID));
        lose({survivorDead});
        break;
    default: Log::Error("Unsupported objective type " + nameOfType(def->type));
    }
}

// Adds to the standard lists and doesn't replace them. Displays from customObjDisplay belong to
// the start only, as the first step that is reached overwrites the whole list.
void ShooterObjective::addCustom(const ASObject& custom) {
    using ShooterConditions::addConditions;
    addConditions(_winConditions, custom.get("winConditions"));
    addConditions(_loseConditions, custom.get("loseConditions"));
    addConditions(_disableSpawnerConditions, custom.get("disbaleSpawnerConditions"));
    std::ranges::copy(readDisplays(custom.get("customObjDisplay")), std::back_inserter(objectiveDisplay));
    const Value& steps = custom.get("displayConditions");
    if (!steps.isArray()) return;
    // Custom steps queue up behind those of the type: Survive has one already, so the first custom
    // step gets index 1 and waits for step 0. Entries that aren't objects take no index.
    for (const Value& step : *steps.array()) {
        if (!step.isObject()) continue;
        DisplayStep& added = _displaySteps.emplace_back();
        addConditions(added.conditions, step.object()->get("conditions"));
        added.displays = readDisplays(step.object()->get("display"));
    }
}

bool ShooterObjective::isObjectiveWon(ShooterManager& shooterManager) const {
    return allHold(_winConditions, this, shooterManager);
}

std::optional<ShooterConditions::ConditionReason>
ShooterObjective::isObjectiveLost(ShooterManager& shooterManager) const {
    for (const ShooterConditions::ConditionRef& condition : _loseConditions)
        if (condition->IsConditionTrue(this, shooterManager)) return condition->GetTrueReason();
    return std::nullopt;
}

bool ShooterObjective::tryDisableSpawners(ShooterManager& shooterManager) {
    // Latched: once the conditions have held they aren't asked again, so enemies who appear later
    // can't turn the spawners back on. An empty list never stops them.
    if (!_disableSpawners && !_disableSpawnerConditions.empty())
        _disableSpawners = allHold(_disableSpawnerConditions, this, shooterManager);
    return _disableSpawners;
}

// Goes at most one step further per call and never back. If the conditions of two steps hold at
// once, it takes two calls to reach the second.
bool ShooterObjective::objectiveDisplayChanged(ShooterManager& shooterManager) {
    if (curDisplayIndex >= _displaySteps.size()) return false;
    const DisplayStep& step = _displaySteps[curDisplayIndex];
    if (!allHold(step.conditions, this, shooterManager)) return false;
    objectiveDisplay = step.displays;
    _refreshProgressLocales();
    // Moves the description on as well: after the first step getCurrentObjectiveDesc() reads
    // localeStep[1], so the locale set needs one text more than there are steps.
    curDisplayIndex++;
    return true;
}

void ShooterObjective::_refreshProgressLocales() {
    progressLocales.clear();
    const auto defs = ShooterDefs::instance();
    for (const ObjectiveDisplayType display : objectiveDisplay) {
        // A display without a set is skipped and a set may hold several texts, so progressLocales
        // doesn't run parallel to objectiveDisplay.
        const ObjectiveProgressLocaleSet* set = defs->objProgressLocales.find(enumOf(display).nameOf(display));
        if (!set) continue;
        for (const std::string& locale : set->locale) progressLocales.push_back(LocaleManager::text(locale));
    }
}

std::string ShooterObjective::getObjectiveDescAtIndex(std::size_t index) const {
    const auto defs = ShooterDefs::instance();
    const auto set = std::ranges::find(defs->objLocales, def->type, &ObjectiveLocaleSet::typeIdx);
    if (set == defs->objLocales.end()) {
        Log::Error("Failed to match mission type " + nameOfType(def->type) + " to a locale set");
        return {};
    }
    if (index < set->localeStep.size()) return set->localeStep[index];
    Log::Error("Objective type " + nameOfType(def->type) + " is missing a locale at step " +
               std::to_string(curDisplayIndex));
    return {};
}

ShooterConditions::ConditionRef ShooterObjective::getStarCondition(const ShooterMissionDef* missionDef,
                                                                   std::int32_t starIndex) {
    if (!missionDef || !missionDef->isStarMission || starIndex < 0) return nullptr;
    const auto index = static_cast<std::size_t>(starIndex);
    // An index past the end and an empty slot both mean a star without a condition: with three
    // stars, 3 gives null.
    if (index >= missionDef->objectiveStars.size() || !missionDef->objectiveStars[index]) return nullptr;
    const ASObject& star = *missionDef->objectiveStars[index];
    const Value& name = star.get("condition");
    // The name is checked before anything is made from it, so a missing or unknown one gives null
    // as well.
    if (!name.isText() || !ShooterConditions::isConditionName(name.text())) return nullptr;
    return ShooterConditions::makeCondition(name, star);
}

} // namespace ZOL
