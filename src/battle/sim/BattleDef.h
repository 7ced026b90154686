// What is fought: the waves of a battle, and what came along with them from the preset.
#pragma once

#include "core/ASMap.h"
#include "core/ASObject.h"
#include "core/Namespaces.h"
#include "defs/DataDefs.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace ZOLBattle {

class BattleWaveDef;

class BattleDef {
public:
    BattleDef(); // one empty wave
    ~BattleDef();

    std::int32_t numWaves() const { return static_cast<std::int32_t>(_waves.size()); }
    void setNumWaves(std::int32_t numWaves);
    std::shared_ptr<BattleWaveDef> getWave(std::int32_t w) const; // null when there is none
    std::shared_ptr<BattleDef> clone() const;                     // deep
    void decodeJSON(std::string_view json);
    std::string encodeJSON() const;
    // Turns the field of a one-wave definition by half a turn, for the editor.
    void debugRotateWave180(DataSet& dataSet);

    std::vector<std::shared_ptr<BattleWaveDef>> _waves; // a running battle keeps the wave that it plays
    std::int64_t _randomSeed;
};

class BattleData {
public:
    std::shared_ptr<BattleData> clone() const { return std::make_shared<BattleData>(*this); }
    void applyBattleDefMods(const ASObject* mods); // null changes nothing
    ObjectRef encodeJSON(bool inclDef) const;

    std::string _battleDefID;                      // the preset
    std::string _battleDefStr;                     // its definition's text
    ASMap<std::string, std::string> _btreeDataMap; // the behaviour trees that it needs, by id
};

} // namespace ZOLBattle
