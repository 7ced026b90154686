// Counters and a record per unit for the analysis of battles. Kept only when the run parameters ask for it.
#pragma once

#include "core/ASObject.h"
#include "core/Fix64.h"
#include "core/Namespaces.h"

#include <array>
#include <string_view>

namespace ZOLBattle {

class BattleStats {
public:
    enum class StatType : std::int32_t {
        CardUseAtk = 0, // card → uses
        CardUseOp = 1,
        UnitStats = 2, // unit id → record
        NumOf = 3
    };

    explicit BattleStats(bool enabled = false);
    BattleStats clone() const;

    const ObjectRef& getCachedStat(StatType t) const { return _statNodeCache.at(static_cast<std::size_t>(t)); }
    // The object under the key, made when missing.
    static ObjectRef autoCreateStatNode(ASObject& parent, std::string_view key);
    // These do nothing when statistics are off.
    void incrStat(ASObject& root, std::string_view child, std::int64_t delta) const;
    void incrStat(ASObject& root, std::string_view child, Fix64 delta) const;
    void addAvgStat(ASObject& root, std::string_view child, Fix64 val) const; // [count, mean, min, max]
    ObjectRef serializeStats() const { return _root->copyDeep(); }

    bool _enabled = false;
    ObjectRef _root;

private:
    static constexpr std::array<const char*, 3> kStatNodeDef = {"CardUseAtk", "CardUseOp", "UnitStats"};

    std::array<ObjectRef, 3> _statNodeCache; // the nodes of _root
};

} // namespace ZOLBattle
