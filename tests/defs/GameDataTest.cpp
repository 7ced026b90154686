#include "tests/defs/GameData.h"

#include "defs/CardDef.h"
#include "defs/UnitClass.h"

#include <gtest/gtest.h>

using namespace ZOLCore;

TEST(GameData, EveryUnitCanBeBuilt) {
    const DataSetRef data = gamedata::load([](DataSet&) {});
    for (const auto& [type, control] : data->unitDefs->controls)
        EXPECT_TRUE(data->unitDefs->getUnitDef(UnitClassIdentifier(QuenCore::Text(type)), *data)) << type;
}
