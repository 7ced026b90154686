/*
 * Keeps battle counters in a tree of script objects and caches handles to its top-level nodes, so
 * that callers reach those by index instead of by key. The methods that count write into whichever
 * node the caller passes and check the enabled flag first; building and cloning the tree happen
 * either way.
 */
#include "battle/sim/BattleStats.h"

#include "core/ASArray.h"

namespace ZOLBattle {

BattleStats::BattleStats(bool enabled) : _enabled(enabled), _root(ASObject::make()) {
    for (std::size_t i = 0; i < kStatNodeDef.size(); ++i) {
        _statNodeCache[i] = ASObject::make();
        _root->put(kStatNodeDef[i], _statNodeCache[i]);
    }
}

BattleStats BattleStats::clone() const {
    BattleStats copy(_enabled);
    copy._root = _root->copyDeep();
    // The deep copy has new nodes, so the cache must point at them. The handles from the
    // constructor belong to the root just replaced, and counts written there would be lost.
    for (std::size_t i = 0; i < kStatNodeDef.size(); ++i)
        copy._statNodeCache[i] = copy._root->get(kStatNodeDef[i]).as<ObjectRef>();
    return copy;
}

ObjectRef BattleStats::autoCreateStatNode(ASObject& parent, std::string_view key) {
    if (const Value& node = parent.get(key); !node.isNull()) return node.as<ObjectRef>();
    ObjectRef node = ASObject::make();
    parent.put(key, node);
    return node;
}

void BattleStats::incrStat(ASObject& root, std::string_view child, std::int64_t delta) const {
    if (_enabled) root.put(child, root.getLong(child, 0) + delta);
}

void BattleStats::incrStat(ASObject& root, std::string_view child, Fix64 delta) const {
    if (_enabled) root.put(child, Value::box(root.tryGet(child, Fix64::Zero) + delta));
}

void BattleStats::addAvgStat(ASObject& root, std::string_view child, Fix64 val) const {
    if (!_enabled) return;
    const auto v = static_cast<float>(val);
    const ArrayRef stat = root.get(child).as<ArrayRef>();
    if (!stat) {
        root.put(child, ASArray::make({1, v, v, v}));
        return;
    }
    const std::int32_t count = stat->get(0).as<std::int32_t>();
    // The mean is updated without a stored sum: [2, 4, 3, 5] with the new value 7 gives (7 + 2 *
    // 4) / 3 = 5, so the array becomes [3, 5, 3, 7].
    const float mean = (v + static_cast<float>(count) * stat->get(1).as<float>()) / static_cast<float>(count + 1);
    stat->put(0, count + 1);
    stat->put(1, mean);
    if (v < stat->get(2).as<float>()) stat->put(2, v);
    if (v > stat->get(3).as<float>()) stat->put(3, v);
}

} // namespace ZOLBattle
