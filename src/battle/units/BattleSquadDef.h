// A squad that stands on the field when a wave begins.
#pragma once

#include "core/ASObject.h"
#include "core/Namespaces.h"
#include "defs/UnitClassIdentifier.h"

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

namespace ZOLBattle {

// So many units of one kind.
class UnitTypeCount {
public:
    static constexpr std::int32_t kMaxRotDir = 4;    // of rot
    static constexpr std::int32_t kMaxVisRotDir = 8; // of visRot
    static constexpr std::int32_t kMaxDmgDir = 4;    // of a gate's damage

    void decodeObj(const ASObject& o);
    ObjectRef encodeObj() const;
    UnitTypeCount clone() const; // with parameters of its own

    void rotUnit() { rot = (rot + 1) % kMaxRotDir; }
    void visRotUnit(bool noDiags);
    std::int32_t getDmgDir() const;
    void _setDmgDir(std::int32_t dir);
    void dmgDirDoRot() { _setDmgDir((getDmgDir() + 1) % kMaxDmgDir); }
    void mirrorRotUnit(); // by half a turn
    Value getInitParam(std::string_view k) const;
    void _internal_setInitParam(std::string_view k, Value v);

    UnitClassIdentifier id;
    Text unitName; // by which triggers know the first unit
    std::int32_t count = 0;
    std::int32_t rot = 0;    // quarter turns
    std::int32_t visRot = 0; // eighth turns
    ObjectRef initParams;    // may be null
};

// The editor's operations work on the first kind of unit.
class BattleSquadDef {
public:
    void decodeObj(const ASObject& o);
    ObjectRef encodeObj() const;
    std::unique_ptr<BattleSquadDef> clone() const;

    void addSquadUnits(std::string_view unitType, std::int32_t count);
    const UnitClassIdentifier* getFirstUnitId() const; // null for a squad without units
    Text getFirstUnitName() const;
    bool setFirstUnitName(Text n); // this and the following give false for a squad without units
    bool rotFirstUnit();
    bool visRotFirstUnit(bool noDiags);
    bool dmgDirRotFirstUnit();
    std::int32_t getVisRotFirstUnit() const;
    Value getFirstUnitInitParam(std::string_view paramKey) const;
    void setFirstUnitInitParam(std::string_view paramKey, Value val);
    void rot180(); // every unit by half a turn

    std::int32_t _squadID = 0;
    std::uint32_t _unitFlags = 0; // of BattleUnit: the side, and whether it can be targeted
    std::vector<UnitTypeCount> _unitTypeCounts;
    std::int32_t _posX = 0, _posY = 0;
    std::int32_t _patrolSetID = -1; // −1: none
    std::int32_t _patrolNodeID = 0;

private:
    UnitTypeCount* first() { return _unitTypeCounts.empty() ? nullptr : &_unitTypeCounts.front(); }
    const UnitTypeCount* first() const { return const_cast<BattleSquadDef*>(this)->first(); }
};

} // namespace ZOLBattle
