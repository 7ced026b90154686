#include "battle/sim/BattleDef.h"

#include "battle/units/BattleWaveDef.h"
#include "core/Json.h"
#include "core/Log.h"
#include "defs/UnitClass.h"
#include "defs/UnitDefs.h"

namespace ZOLBattle {

// What a definition made from scratch carries: the date 0001-01-01 in milliseconds. Battles run with another seed.
static constexpr std::int64_t kUnsetDate = -62135596800000;

BattleDef::BattleDef() : _randomSeed(kUnsetDate) { setNumWaves(1); }
BattleDef::~BattleDef() = default;

void BattleDef::setNumWaves(std::int32_t numWaves) {
    const auto count = static_cast<std::size_t>(std::max(0, numWaves));
    if (count < _waves.size()) _waves.resize(count);
    while (_waves.size() < count) _waves.push_back(std::make_shared<BattleWaveDef>());
}

std::shared_ptr<BattleWaveDef> BattleDef::getWave(std::int32_t w) const {
    return w < 0 || w >= numWaves() ? nullptr : _waves[static_cast<std::size_t>(w)];
}

std::shared_ptr<BattleDef> BattleDef::clone() const {
    auto copy = std::make_shared<BattleDef>();
    copy->_randomSeed = _randomSeed;
    copy->_waves.clear();
    for (const auto& wave : _waves) copy->_waves.push_back(wave->clone());
    return copy;
}

void BattleDef::decodeJSON(std::string_view json) {
    const ObjectRef o = Json::decode(json).object();
    const ASArray* waves = o ? o->get("waves").array() : nullptr;
    if (!waves) throw KeyNotFoundError("a battle definition without \"waves\"");
    _randomSeed = o->getLong("rseed", 0);
    _waves.clear();
    for (const Value& wave : *waves) {
        const ASObject* fields = wave.object();
        if (!fields) throw NullReferenceError("null among the waves of a battle definition");
        auto decoded = std::make_shared<BattleWaveDef>();
        decoded->decodeObj(*fields);
        _waves.push_back(std::move(decoded));
    }
}

std::string BattleDef::encodeJSON() const {
    const ArrayRef waves = ASArray::make();
    for (const auto& wave : _waves) waves->push(wave->clone()->encodeObj()); // encoding tidies the wave up
    return Json::encode(ASObject::make({{"rseed", _randomSeed}, {"waves", waves}}));
}

void BattleDef::debugRotateWave180(DataSet& dataSet) {
    if (numWaves() != 1) {
        Log::Error("You can only rotate one wave in debug mode!");
        return;
    }
    BattleWaveDef& wave = *_waves.front();
    for (const auto& squad : wave._squads) {
        const UnitClassIdentifier* first = squad->getFirstUnitId();
        if (const auto unit = first ? dataSet.unitDefs->getUnitDef(*first, dataSet) : nullptr) {
            squad->_posX = wave._gridX - (unit->footprintW & 1) - squad->_posX;
            squad->_posY = wave._gridY - (unit->footprintH & 1) - squad->_posY;
        }
        squad->rot180();
    }
    if (wave._mapDef) wave._mapDef->rotate180();
}

void BattleData::applyBattleDefMods(const ASObject* mods) {
    if (!mods) return;
    const Value def = Json::decode(_battleDefStr);
    Json::modJsonObject(def, mods);
    _battleDefStr = Json::encode(def);
}

ObjectRef BattleData::encodeJSON(bool inclDef) const {
    const ObjectRef o = ASObject::make({{"defID", _battleDefID}});
    if (inclDef) o->put("battleDef", _battleDefStr);
    o->put("btree", Value::box(_btreeDataMap));
    return o;
}

} // namespace ZOLBattle
