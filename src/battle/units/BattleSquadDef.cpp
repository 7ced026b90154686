/*
 * Reads, writes and edits a squad: its place, flags and patrol, and a list of unit kinds with
 * their counts and directions. Stored values pass range checks while they are decoded. The
 * editor's calls for the first unit go through first() and do nothing, or give a default, when the
 * squad is empty. Optional settings of a unit lie in an object held by reference, which is why
 * copies have to go through clone().
 */
#include "battle/units/BattleSquadDef.h"

#include "battle/sim/BattleUnit.h"
#include "battle/units/BattleMapDef.h"
#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Errors.h"

#include <algorithm>

namespace ZOLBattle {

// Maps come from a server: what no editor makes is refused before a battle counts on it.
static std::int32_t checked(const char* what, std::int32_t value, std::int32_t least, std::int32_t most) {
    // Both limits are allowed. The value comes back so that a check can stand inside an
    // assignment.
    if (value < least || value > most)
        throw RangeError("a squad with " + std::string(what) + " " + std::to_string(value));
    return value;
}

// ---- one kind of unit

void UnitTypeCount::decodeObj(const ASObject& o) {
    if (const Value* stored = o.find("i")) {
        // An "i" that holds no object is an error. The older "t" is read only when "i" is missing.
        if (!stored->object()) throw NullReferenceError("a unit of a squad without an identifier");
        id = UnitClassIdentifier(*stored->object());
    } else {
        id = UnitClassIdentifier::buildFromLegacyId(o.get("t").isText() ? o.get("t").text() : std::string_view());
    }
    static constexpr std::int32_t kMaxCount = 1000;
    count = checked("unit count", Convert::toInt32(o.get("c")), 0, kMaxCount);
    unitName = o.get("n").as<Text>();
    rot = checked("rotation", Convert::toInt32(o.get("r")), 0, kMaxRotDir - 1);
    // Must follow `rot`, which gives the default: without "v", a rotation of 3 becomes direction
    // 6. Unlike `rot`, the direction may be -1.
    visRot = checked("direction", o.getInteger("v", rot * 2), -1, kMaxVisRotDir - 1);
    initParams = o.get("p").as<ObjectRef>();
}

ObjectRef UnitTypeCount::encodeObj() const {
    const ObjectRef o = ASObject::make({{"i", id.encodeObj()}, {"c", count}});
    // Name and settings are stored only when set.
    if (!unitName.isNull()) o->put("n", unitName);
    o->put("r", rot);
    o->put("v", visRot);
    if (initParams) o->put("p", initParams);
    return o;
}

UnitTypeCount UnitTypeCount::clone() const {
    UnitTypeCount copy = *this;
    // The plain copy shares the settings with the original, so a change to one would show in the
    // other.
    if (initParams) copy.initParams = initParams->copyDeep();
    return copy;
}

// Without diagonals it goes to the next even direction: 2 and 3 both become 4. From -1 either way
// leads to 0, and the remainder wraps the last direction round.
void UnitTypeCount::visRotUnit(bool noDiags) { visRot = (noDiags ? (visRot + 2) & ~1 : visRot + 1) % kMaxVisRotDir; }

std::int32_t UnitTypeCount::getDmgDir() const {
    return initParams ? initParams->getInteger(BattleUnit::kInitParam_GateDmgDir, 0) : 0;
}

void UnitTypeCount::_setDmgDir(std::int32_t dir) { _internal_setInitParam(BattleUnit::kInitParam_GateDmgDir, dir); }

void UnitTypeCount::mirrorRotUnit() {
    rot = (rot + kMaxRotDir / 2) % kMaxRotDir;
    visRot = (visRot + kMaxVisRotDir / 2) % kMaxVisRotDir;
    // The damage direction turns with the unit. Storing it creates the settings object for a unit
    // that had none, even when it isn't a gate.
    _setDmgDir((getDmgDir() + kMaxDmgDir / 2) % kMaxDmgDir);
}

Value UnitTypeCount::getInitParam(std::string_view k) const { return initParams ? initParams->get(k) : Value(); }

void UnitTypeCount::_internal_setInitParam(std::string_view k, Value v) {
    // The settings object is made at the first value, so units without settings carry none.
    if (!initParams) initParams = ASObject::make();
    initParams->put(k, std::move(v));
}

// ---- the squad

void BattleSquadDef::decodeObj(const ASObject& o) {
    _squadID = Convert::toInt32(o.get("sid"));
    // "f" holds all flags and wins. Without it, "atk" only tells the side.
    if (const Value* flags = o.find("f"))
        _unitFlags = Convert::toUInt32(*flags);
    else
        _unitFlags = Convert::toInt32(o.get("atk")) != 0 ? BattleUnit::Flag_Attacker : BattleUnit::Flag_Opponent;
    const ASArray* units = o.get("utypeCnts").array();
    if (!units) throw KeyNotFoundError("a squad without \"utypeCnts\"");
    // Decoding into a used squad replaces its units instead of adding to them. A missing list has
    // thrown before this, with the old units still in place.
    _unitTypeCounts.clear();
    for (const Value& unit : *units) {
        if (!unit.object()) throw NullReferenceError("null among the units of a squad");
        _unitTypeCounts.emplace_back().decodeObj(*unit.object());
    }
    // Negative places are allowed, down to -256.
    _posX = checked("column", Convert::toInt32(o.get("posX")), -BattleMapDef::kMaxSide, BattleMapDef::kMaxSide);
    _posY = checked("row", Convert::toInt32(o.get("posY")), -BattleMapDef::kMaxSide, BattleMapDef::kMaxSide);
    const ASObject* patrol = o.get("ptrl").object();
    // A set of -1 means no patrol, and encodeObj leaves "ptrl" out for it.
    _patrolSetID = patrol ? Convert::toInt32(patrol->get("s")) : -1;
    _patrolNodeID = patrol ? Convert::toInt32(patrol->get("n")) : 0;
}

ObjectRef BattleSquadDef::encodeObj() const {
    const ArrayRef units = ASArray::make();
    for (const UnitTypeCount& unit : _unitTypeCounts) units->push(unit.encodeObj());
    const ObjectRef o =
        ASObject::make({{"sid", _squadID}, {"f", _unitFlags}, {"utypeCnts", units}, {"posX", _posX}, {"posY", _posY}});
    if (_patrolSetID >= 0) o->put("ptrl", ASObject::make({{"s", _patrolSetID}, {"n", _patrolNodeID}}));
    return o;
}

std::unique_ptr<BattleSquadDef> BattleSquadDef::clone() const {
    auto copy = std::make_unique<BattleSquadDef>(*this);
    // The copied list still shares each unit's settings until this replaces them.
    for (UnitTypeCount& unit : copy->_unitTypeCounts) unit = unit.clone();
    return copy;
}

void BattleSquadDef::addSquadUnits(std::string_view unitType, std::int32_t count) {
    // Only the base type is compared. Adding 2 to a kind that has 3 makes 5; a new kind goes to
    // the end of the list and starts from its default count.
    auto unit = std::ranges::find_if(_unitTypeCounts, [&](const auto& u) { return u.id.baseType == unitType; });
    if (unit == _unitTypeCounts.end()) {
        // Inserting may move the list's storage, so the iterator has to be taken anew from the
        // result.
        unit = _unitTypeCounts.insert(unit, UnitTypeCount());
        unit->id = UnitClassIdentifier(unitType);
    }
    unit->count += count;
}

const UnitClassIdentifier* BattleSquadDef::getFirstUnitId() const { return first() ? &first()->id : nullptr; }

Text BattleSquadDef::getFirstUnitName() const { return first() ? first()->unitName : Text(); }

bool BattleSquadDef::setFirstUnitName(Text n) {
    if (first()) first()->unitName = std::move(n);
    // The pointer becomes the answer: true if there was a first unit to change. The turning calls
    // below do the same.
    return first();
}

bool BattleSquadDef::rotFirstUnit() {
    if (first()) first()->rotUnit();
    return first();
}

bool BattleSquadDef::visRotFirstUnit(bool noDiags) {
    if (first()) first()->visRotUnit(noDiags);
    return first();
}

bool BattleSquadDef::dmgDirRotFirstUnit() {
    if (first()) first()->dmgDirDoRot();
    return first();
}

std::int32_t BattleSquadDef::getVisRotFirstUnit() const { return first() ? first()->visRot : 0; }

Value BattleSquadDef::getFirstUnitInitParam(std::string_view paramKey) const {
    return first() ? first()->getInitParam(paramKey) : Value();
}

void BattleSquadDef::setFirstUnitInitParam(std::string_view paramKey, Value val) {
    if (!first()) return;
    // This one setting is also kept as a flag of the squad, so it has to change in both places.
    // The value is read here before it is moved away below.
    if (paramKey == BattleUnit::kInitParam_NonTargetable)
        _unitFlags = Convert::toBool(val) ? _unitFlags | BattleUnit::Flag_NonTargetable
                                          : _unitFlags & ~BattleUnit::Flag_NonTargetable;
    first()->_internal_setInitParam(paramKey, std::move(val));
}

// Turns the units only. The squad's column and row stay, so moving it to the opposite place is
// left to the caller.
void BattleSquadDef::rot180() {
    for (UnitTypeCount& unit : _unitTypeCounts) unit.mirrorRotUnit();
}

} // namespace ZOLBattle
