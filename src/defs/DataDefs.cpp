#include "defs/DataDefs.h"

#include "core/Reflect.h"
#include "defs/BattleDefs.h"
#include "defs/BattleItemDefs.h"
#include "defs/CardDefs.h"
#include "defs/UnitDefs.h"

#include <mutex>

namespace ZOLCore {

DataSet::DataSet() = default;
DataSet::~DataSet() = default;

void DataSet::addDataFileETags(const std::map<std::string, std::string>& tags) {
    for (const auto& [file, tag] : tags) dataFileETags[file] = tag;
}

} // namespace ZOLCore

namespace ZOL {

namespace {

// The decoding thread exchanges the set while the main thread may ask for it.
struct Current {
    std::mutex mutex;
    DataSetRef set = std::make_shared<DataSet>();
};

Current& current() {
    static Current current;
    return current;
}

} // namespace

DataSetRef DataDefs::data() {
    const std::lock_guard lock(current().mutex);
    return current().set;
}

void DataDefs::reset() {
    DataSetRef old = std::make_shared<DataSet>();
    const std::lock_guard lock(current().mutex);
    current().set.swap(old);
}

DESCRIBE(RarityDef, FIELD(name));

} // namespace ZOL
