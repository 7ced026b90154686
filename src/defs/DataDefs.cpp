/*
 * Holds the one current set of battle definitions in a function-local static. It starts with an
 * empty DataSet, so data() has a set to return before anything is decoded.
 */
#include "defs/DataDefs.h"

#include "core/Reflect.h"
#include "defs/BattleDefs.h"
#include "defs/BattleItemDefs.h"
#include "defs/CardDefs.h"
#include "defs/SharedDefs.h"
#include "defs/UnitDefs.h"

namespace ZOLCore {

DataSet::DataSet() = default;
DataSet::~DataSet() = default;

void DataSet::addDataFileETags(const std::map<std::string, std::string>& tags) {
    for (const auto& [file, tag] : tags) dataFileETags[file] = tag;
}

} // namespace ZOLCore

namespace ZOL {

namespace {

CurrentDefs<DataSet>& currentSet() {
    static CurrentDefs<DataSet> current(std::make_shared<DataSet>());
    return current;
}

} // namespace

DataSetRef DataDefs::data() { return currentSet().get(); }
// Only the current pointer changes; a DataSetRef taken earlier keeps its tables alive.
void DataDefs::reset() { currentSet().set(std::make_shared<DataSet>()); }

DESCRIBE(RarityDef, FIELD(name));

} // namespace ZOL
