/*
 * Gives the behaviour trees their words and holds what those words share: reading a leaf's
 * parameters, helpers for places, path zones and energy, and the agent's step and verify record. A
 * leaf's name leads through the table of Vocabulary::make() to a member function, which gets the
 * leaf's texts and numbers as Parameters. init() must come first because it sets the side;
 * onInitialize() then collects that side's buildings. update() goes before a tick, since it sets
 * bstate, through which helpers such as deck() and place() reach the battle. Random choices draw
 * from the battle's own generator, so an added or reordered draw shifts the later ones.
 */
#include "battle/ai/BattleB3Agent.h"

#include "battle/sim/BattleRunParams.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/CardDeck.h"
#include "battle/sim/UIState.h"
#include "battle/sim/VerifyRecord.h"
#include "battle/units/DeployZone.h"
#include "core/Collate.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"

#include <algorithm>

namespace ZOLBattle {

// ---- what trees may say

struct BattleB3Agent::Vocabulary {
    using Agent = BattleB3Agent;
    using Callback = Status (Agent::*)(Parameters&);
    template<class Function>
    struct Word {
        const char* name;
        Function function;
    };
    // Four waits are listed twice: "blockDelay" calls the method itself, while "delay" calls the
    // same method through once<>. The name is the lookup key, so it must match the spelling in the
    // trees.
    static constexpr Word<Callback> kConditions[] = {
        {"nextWave", &Agent::nextWave},
        {"startCondition", &Agent::startCondition},
        {"startWithRandomLine", &Agent::startWithRandomLine},
        {"minResources", &Agent::minResources},
        {"underAttack", &Agent::underAttack},
        {"hasStrategy", &Agent::hasStrategy},
        {"setDefStrategy", &Agent::setDefStrategy},
        {"setAtkStrategy", &Agent::setAtkStrategy},
        {"timeESLD", &Agent::timeESLD},
        {"randomTimeESLD", &Agent::randomTimeESLD},
        {"switchDelay", &Agent::switchDelay},
        {"blockDelay", &Agent::blockDelay},
        {"delay", &Agent::once<&Agent::blockDelay>},
        {"timeBlockDelay", &Agent::timeBlockDelay},
        {"timeDelay", &Agent::once<&Agent::timeBlockDelay>},
        {"energyBlockDelay", &Agent::energyBlockDelay},
        {"energyDelay", &Agent::once<&Agent::energyBlockDelay>},
        {"scenarioDelay", &Agent::scenarioDelay},
        {"randBlockDelay", &Agent::randBlockDelay},
        {"randDelay", &Agent::once<&Agent::randBlockDelay>},
        {"unitExists", &Agent::unitExists},
        {"categoryExists", &Agent::categoryExists},
        {"classExists", &Agent::classExists},
        {"unitUnderAttack", &Agent::unitUnderAttack},
        {"unitInArea", &Agent::unitInArea},
        {"scenarioLoop", &Agent::scenarioLoop},
        {"isQueueEmpty", &Agent::isQueueEmpty},
        {"pickTarget", &Agent::pickTarget},
        {"dynUnitsAlive", &Agent::dynUnitsAlive},
        {"unitsAlive", &Agent::unitsAlive},
    };
    // "continue" leads to cont(), as the word is a C++ keyword and can't name a method. "pickCard"
    // and "setStrategy" also have entries in utility_action_map, where make() gives them a second
    // method that returns a Fix64.
    static constexpr Word<Callback> kActions[] = {
        {"ignorePathZone", &Agent::ignorePathZone},
        {"pickRandomLine", &Agent::pickRandomLine},
        {"pickRandomAttackLine", &Agent::pickRandomAttackLine},
        {"continueWave", &Agent::continueWave},
        {"squad_vs_Proj", &Agent::squad_vs_Proj},
        {"squad_vs_AOE", &Agent::squad_vs_AOE},
        {"siegeTank_vs_Squad", &Agent::siegeTank_vs_Squad},
        {"AOE_vs_Single", &Agent::AOE_vs_Single},
        {"newAssistStrategy", &Agent::newAssistStrategy},
        {"siegeStrategy", &Agent::siegeStrategy},
        {"tankStrategy", &Agent::tankStrategy},
        {"build_upStrategy", &Agent::build_upStrategy},
        {"continueStrategy", &Agent::continueStrategy},
        {"playCard", &Agent::playCard},
        {"useAbility", &Agent::useAbility},
        {"pickCard", &Agent::pickCard},
        {"pickRandomCard", &Agent::pickRandomCard},
        {"defend", &Agent::defend},
        {"resetSwitchDelay", &Agent::resetSwitchDelay},
        {"resetDelay", &Agent::resetDelay},
        {"idle", &Agent::idle},
        {"continue", &Agent::cont},
        {"playFromQueue", &Agent::playFromQueue},
        {"setStrategy", &Agent::setStrategy},
        {"setRandomStrategy", &Agent::setRandomStrategy},
        {"deployWave", &Agent::deployWave},
        {"deployRandomWave", &Agent::deployRandomWave},
        {"pickFromQueue", &Agent::pickFromQueue},
        {"placeUnit", &Agent::placeUnit},
        {"placeRandomUnit", &Agent::placeRandomUnit},
        {"placeUnitSelector", &Agent::placeUnitSelector},
        {"showMsg", &Agent::showMsg},
    };

    static AgentCallbacks make() {
        AgentCallbacks callbacks;
        // The cast is unchecked. It relies on this table being handed out by
        // BattleB3Agent::callbacks(), so that the agent coming in is one. Parameters start without
        // scenario changes; withReplaced() adds them.
        const auto call = [](Callback function, BaseAgent& agent, LeafStrings& texts, LeafIntegers& numbers) {
            Parameters parameters{texts, numbers, {}};
            return (static_cast<Agent&>(agent).*function)(parameters);
        };
        for (const auto& [name, function] : kConditions) {
            // The wrapper copies call, a local of make(), because trees use it after make() has
            // returned. The Sentence that a condition also receives is not passed on.
            callbacks.update_condition_map[name] = [call, function](BaseAgent& agent, const Sentence&,
                                                                    LeafStrings& texts, LeafIntegers& numbers) {
                return call(function, agent, texts, numbers);
            };
        }
        for (const auto& [name, function] : kActions) {
            callbacks.update_action_map[name] = [call, function](BaseAgent& agent, LeafStrings& texts,
                                                                 LeafIntegers& numbers) {
                return call(function, agent, texts, numbers);
            };
        }
        callbacks.utility_action_map["pickCard"] = AgentCallbacks::method(&Agent::pickCardUtility);
        callbacks.utility_action_map["setStrategy"] = AgentCallbacks::method(&Agent::setStrategyUtility);
        return callbacks;
    }
};

const AgentCallbacks& BattleB3Agent::callbacks() const {
    // Built on the first call and then shared by the agents, which works because the table holds
    // member pointers and no data of a single agent.
    static const AgentCallbacks all = Vocabulary::make();
    return all;
}

// ---- parameters

template<class Map>
static const auto& required(const Map& map, std::string_view key) {
    // The reference returned points into the leaf's map; text() and number() below copy the value
    // out by returning it by value.
    const auto* value = map.find(key);
    if (!value) throw KeyNotFoundError("missing parameter " + std::string(key));
    return *value;
}

std::string BattleB3Agent::Parameters::text(std::string_view key) const { return required(texts, key); }
std::int32_t BattleB3Agent::Parameters::number(std::string_view key) const { return required(numbers, key); }

std::string BattleB3Agent::Parameters::text(std::string_view key, std::string_view otherwise) const {
    if (const Value* value = replaced ? replaced->find(key) : nullptr) return std::string(value->text());
    const std::string* own = texts.find(key);
    return own ? *own : std::string(otherwise);
}

// Looks at the scenario's change first, then at the leaf, then takes the default. With 30 in the
// leaf and 10 in the changes, number(key, 0) gives 10; without the change it gives 30, and with
// neither 0.
std::int32_t BattleB3Agent::Parameters::number(std::string_view key, std::int32_t otherwise) const {
    if (const Value* value = replaced ? replaced->find(key) : nullptr) return value->as<std::int32_t>();
    const std::int32_t* own = numbers.find(key);
    return own ? *own : otherwise;
}

// Also true for a key that only the scenario supplies, so a leaf can gain a text that it doesn't
// have itself.
bool BattleB3Agent::Parameters::has(std::string_view key) const {
    return (replaced && replaced->find(key)) || texts.find(key);
}

// Looks the changes up in two steps, by the kind of node and then by the leaf's NAME. Null means
// no changes: there is no scenario, nothing for this kind of node, no name, or no entry under that
// name.
ObjectRef BattleB3Agent::_getReplacePars(const std::string& nodeTypeName, const std::string& nameValue) const {
    const ObjectRef* changes = bstate->_curScenario ? bstate->_curScenario->btNodeMods.find(nodeTypeName) : nullptr;
    if (!changes || !*changes || nameValue.empty()) return nullptr;
    return (*changes)->tryGet<ObjectRef>(nameValue, nullptr);
}

// The result still refers to the leaf's own maps, so what is written through it reaches the leaf.
BattleB3Agent::Parameters BattleB3Agent::withReplaced(const Parameters& p, const std::string& nodeTypeName) const {
    return {p.texts, p.numbers, _getReplacePars(nodeTypeName, p.texts["NAME"])};
}

std::optional<std::string> BattleB3Agent::drawText(const Parameters& p, const std::string& key,
                                                   const char* leaf) const {
    std::vector<std::string> texts;
    const std::int32_t size = p.number("SIZE");
    // Gaps are skipped and don't end the search. With SIZE 3 and KEY1 absent, two texts remain, so
    // a drawn index of 1 means KEY2.
    for (std::int32_t i = 0; i < size; ++i) {
        const std::string name = key + std::to_string(i);
        if (const std::string* text = p.texts.find(name))
            texts.push_back(*text);
        else
            Log::Error("Missing property: " + name + " in " + leaf);
    }
    // Leaves before the draw, as there is no index to draw from; no random number is used up.
    if (texts.empty()) return std::nullopt;
    return texts[static_cast<std::size_t>(bstate->_random.nextInt(static_cast<std::int32_t>(texts.size())))];
}

std::uint32_t BattleB3Agent::parseAtkType(std::string_view s) {
    return s == "n" ? BattleUnit::Flag_Neutral : s == "o" ? BattleUnit::Flag_Opponent : BattleUnit::Flag_Attacker;
}

// Callers must check for the negative results before using the value as a mask: −2 has every bit
// but the lowest set and would match nearly any flag. A flag of 0 from the lookup is taken as an
// unknown name.
std::int32_t BattleB3Agent::parseUnitType(std::string_view utype) {
    if (utype == "any") return -1;
    const std::int32_t flag = UnitClass::getClassifyFlag(utype);
    if (flag != 0) return flag;
    Log::Error("no kind of unit is called " + std::string(utype));
    return -2;
}

// Compares the whole word, capitals included. Unlike parseUnitType() it doesn't know "any", which
// ends in the log and gives −2.
std::int32_t BattleB3Agent::parseUnitCategory(std::string_view utype) {
    static constexpr std::pair<std::string_view, std::int32_t> kCatTypeMap[] = {
        {"Ground", UnitClass::kCatFlag_Ground}, {"Air", UnitClass::kCatFlag_Air},
        {"Hall", UnitClass::kCatFlag_Hall},     {"Structure", UnitClass::kCatFlag_Structure},
        {"Trap", UnitClass::kCatFlag_Trap},     {"Wall", UnitClass::kCatFlag_Wall},
    };
    for (const auto& [name, flag] : kCatTypeMap) {
        if (name == utype) return flag;
    }
    Log::Error("no category of units is called " + std::string(utype));
    return -2;
}

// ---- helpers

CardDeck& BattleB3Agent::deck() const { return _isAttacker ? *bstate->_atkDeck : *bstate->_opDeck; }
Fix64 BattleB3Agent::energy() const { return deck()._energy; }
const BattleDefs& BattleB3Agent::battleDefs() const { return *bstate->_dataSet->battleDefs; }

// The empty card list marks that no attack is running, and the target 0 counts as not chosen.
// _minEnergy and _reqEnergy keep their old values.
void BattleB3Agent::_clearCurAtkStrat() {
    _curStratCardList.clear();
    _curStratTime = Fix64::Zero;
    _curStratIdx = 0;
    _curStratTgtUnitId = 0;
}

std::int32_t BattleB3Agent::slotOf(const CardGroupStat& card) const {
    return BattleBotUtils::_getValidCardSlotIdx(card.slotIdx, card.cardID, deck());
}

bool BattleB3Agent::place(std::int32_t slotIdx, Fix64 x, Fix64 y) {
    // The side goes in twice, as a flag and as 0 for the attacker or 1 for the opponent; the two
    // must agree.
    return bstate->placeSquad(slotIdx, x, y, _isAttacker, _isAttacker ? 0 : 1, true, Fix64::Zero);
}

std::int32_t BattleB3Agent::drawLine() const {
    // Path zones count from 0: a highest ID of 2 makes three lines and a draw of 0, 1 or 2. With
    // −1 there are no lines, and 0 comes back without a draw.
    const std::int32_t lines = bstate->_maxPathZoneID + 1;
    return lines >= 1 ? bstate->_random.nextInt(lines) : 0;
}

// The first match in the state's order wins. The zone still belongs to the state's list, so the
// pointer must not outlive it.
const DeployZone* BattleB3Agent::findZone(const BattleState& state, std::int32_t areaHint, std::int32_t pathZone) {
    for (const auto& zone : state._areaHintZones) {
        if (zone->_areaHint == areaHint && (pathZone < 0 || zone->_pathZone == pathZone)) return zone.get();
    }
    return nullptr;
}

FPVec3 BattleB3Agent::drawPlace(const DeployZone& zone) const {
    // A coordinate is its minimum plus a random share of the span: min_x 10, max_x 20 and a draw
    // of 0.25 give 12.5. The zone's y becomes the field's z. x is drawn before z; swapped, the
    // same random numbers would give another place.
    Fix64 x(zone.min_x), z(zone.min_y);
    x.MulAdd(Fix64(zone.max_x - zone.min_x), bstate->_random.nextFPFloat());
    z.MulAdd(Fix64(zone.max_y - zone.min_y), bstate->_random.nextFPFloat());
    return {x, Fix64::Zero, z};
}

std::int32_t BattleB3Agent::lineUnder(const BattleUnit& unit) const {
    return bstate->getPathZone(static_cast<std::int32_t>(unit._pos.x), static_cast<std::int32_t>(unit._pos.z));
}

bool BattleB3Agent::shouldShowWaveUI() const {
    return bstate->_curScenario && bstate->_curScenario->shouldShowWaveUI();
}

// For one second.
void BattleB3Agent::showCountDown(const char* symbol, Fix64 seconds) const {
    const std::int64_t end = bstate->_curFrame + BattleTiming::timeToFrames(Fix64::One);
    // Rounded up, so 2.1 seconds left shows as 3, and 0 doesn't appear while some time remains.
    const ObjectRef context = ASObject::make({{"time", static_cast<std::int32_t>(Fix64::Ceiling(seconds))}});
    bstate->_uiState->_addUIElem(UIElem::Type::NormalizedUISpace, 0, symbol, "label", "battle_next_wave", context,
                                 Text(), 0, {Fix64::Half, Fix64::Half, Fix64::Zero}, Fix64::One, bstate->_curFrame,
                                 end);
}

// ---- life

std::unique_ptr<BaseAgent> BattleB3Agent::clone() const {
    auto copy = std::make_unique<BattleB3Agent>(*this);
    // The copied pointer leads to the source's battle. It is dropped so that the copy doesn't act
    // there; until update() sets it anew, helpers that go through bstate must not be called.
    copy->bstate = nullptr;
    return copy;
}

// Sets the side, on which onInitialize(), update() and deck() depend, and ends a running attack.
// The named queues, waves, delays and loops stay as they are.
void BattleB3Agent::init(const BattlePlayer& playerInfo) {
    _isAttacker = playerInfo._isAttacker;
    _proceed = false;
    _deployPathZone = 0;
    _randomDelay = Fix64::Zero;
    _clearCurAtkStrat();
}

// Works from `state` because bstate is first set in update(). Zones are appended, so a second call
// would list the buildings twice.
void BattleB3Agent::onInitialize(BattleState& state) {
    static constexpr std::uint32_t kBuilding = UnitClass::kCatFlag_Structure, kWall = UnitClass::kCatFlag_Wall;
    _fieldSizeSq = Fix64::Sq(state._fpGridSizeX) + Fix64::Sq(state._fpGridSizeY);
    const std::uint32_t side = _isAttacker ? BattleUnit::Flag_Attacker : BattleUnit::Flag_Opponent;
    for (const auto& unit : state._unitFactory->getUnits()) {
        if (!unit->checkAnyFlag(side) || unit->_health <= Fix64::Zero) continue;
        // Masks both bits and accepts the structure bit alone: a wall that is also a structure
        // keeps two bits, differs from kBuilding and is left out.
        if ((unit->_unitClass->catFlags & (kBuilding | kWall)) == kBuilding)
            _attackZones.emplace_back().init(*unit, Fix64::Half * state._fpGridSizeX);
    }
    MissionState& mission = state._missionState;
    // Zeroed first because the loop adds up: two waves with 3 and 2 entries in numberOfUnits make
    // 5 phases.
    mission._numberOfPhases = 0;
    for (const auto& [name, wave] : *mission._waveMap)
        mission._numberOfPhases += static_cast<std::int32_t>(wave.numberOfUnits.size());
}

void BattleB3Agent::update(BattleState& state, Groups tgtGroups, bool hasDynUnits, Fix64 timeDelta) {
    bstate = &state;
    _tgtGroups = std::move(tgtGroups);
    _hasDynUnits = hasDynUnits;
    // These timers move on by the whole time since the last step, whether or not the tree looks at
    // them in this one. A branch that was skipped for a while finds its time gone by.
    _curStratTime += timeDelta;
    _timeSinceLastDeploy += timeDelta;
    for (const auto& [id, delay] : delays) delay._timer += timeDelta;
    for (const auto& [id, queue] : queueBestInfo) queue.elapsedTime += timeDelta;
    for (const auto& [name, wave] : waveInfo) wave.timer += timeDelta;

    // The side is turned round: the bot passes _isAttacker to find the others' groups, so the
    // opposite finds the own ones. The call also fills _ourHasDynUnits, so it must stay ahead of
    // the line that hands the flag to the mission.
    _ourDynGroups = BattleBotUtils::findTargetGroups(state, !_isAttacker, true, _ourHasDynUnits);
    _cardGroups = BattleBotUtils::calcCardGroupStats(state, deck(), 0);
    state._missionState.unitsDeployedCount(_deployedCards, _isAttacker);
    state._missionState._ourDynUnits = _ourHasDynUnits;
    // Choices of the last step are dropped because the groups have been rebuilt since: an index
    // such as _bestDefTargetIdx means nothing in a new list.
    bestInfo = BestTargetInfo();
    _bestDefTargetIdx = -1;
    _blockedLines.clear();
}

// ---- the stream

template<class Value>
std::vector<std::string> BattleB3Agent::sortedKeys(const ASMap<std::string, Value>& map) {
    // Sorting makes the record independent of the order in which the map hands out its keys.
    // Another comparison here could change the bytes for the same state.
    std::vector<std::string> keys = map.keys();
    std::ranges::sort(keys, CollateLess());
    return keys;
}
// The template's body is in a source file, so code in another one can link to it only for a type
// that is instantiated explicitly, as here.
template std::vector<std::string> BattleB3Agent::sortedKeys(const ASMap<std::string, QueueStrategyInfo>&);

// Leaves out bstate, _tgtGroups, _ourDynGroups and _cardGroups, which update() sets again in every
// step. A new field that lasts from step to step needs an entry here.
void BattleB3Agent::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleB3Agent* v, bool write) {
    using A = BattleB3Agent;
    const VerifyRecord verify(b1, b2, v, write);
    // Puts the name before its record, in sorted order. With `write` false nothing is taken from
    // v: the size is 0, names are blank and records null.
    const auto named = [&]<class Record>(ASMap<std::string, Record> A::*map) {
        const std::vector<std::string> keys = write ? sortedKeys(v->*map) : std::vector<std::string>();
        verify.list(keys.size(), [&](std::size_t i) {
            verify.value(write ? keys[i] : std::string());
            Record::WriteVerifyBytes(b1, b2, write ? (v->*map).find(keys[i]) : nullptr, write);
        });
    };
    // An empty optional goes in as null, just as when `write` is false, so v's field is
    // dereferenced only when it holds a group.
    const auto group = [&](std::optional<TargetGroup> A::*field) {
        TargetGroup::WriteVerifyBytes(b1, b2, write && v->*field ? &*(v->*field) : nullptr, write);
    };
    verify.fields<&A::_atkStratEnergyThresh>();
    verify.records<&A::_curStratCardList>();
    verify.fields<&A::_curStratTime, &A::_curStratIdx, &A::_curStratTgtUnitId>();
    named(&A::queueBestInfo);
    named(&A::waveInfo);
    named(&A::delays);
    named(&A::loops);
    verify.record<&A::bestInfo>();
    verify.records<&A::_attackZones>();
    verify.fields<&A::_hasDynUnits, &A::_ourHasDynUnits, &A::_isAttacker, &A::_proceed, &A::_forceZone,
                  &A::_deployedUnit, &A::_bestDefTargetIdx, &A::_deployPathZone, &A::_deployedCards, &A::_minEnergy,
                  &A::_reqEnergy, &A::_timeSinceLastDeploy, &A::_randomDelay, &A::_fieldSizeSq>();
    group(&A::_assistGroup);
    group(&A::_assistGroupTarget);
    // The set already runs in ascending order and needs no sorting; the vector is there for access
    // by index.
    const std::vector<std::int32_t> lines =
        write ? std::vector(v->_blockedLines.begin(), v->_blockedLines.end()) : std::vector<std::int32_t>();
    verify.list(lines.size(), [&](std::size_t i) { verify.value(write ? lines[i] : 0); });
}

} // namespace ZOLBattle
