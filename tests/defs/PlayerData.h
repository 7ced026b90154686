// The game's own data that a player's belongings and rewards need, where client and server look for them.
#pragma once

#include "defs/InventoryDefs.h"
#include "tests/defs/GameData.h"

namespace gamedata {

inline void installPlayerData() {
    ZOL::CommonDefs::setInstance(read<ZOL::CommonDefs>("common.jsn"));
    ZOL::InventoryDefs::setInstance(read<ZOL::InventoryDefs>("inventory.jsn"));
    ZOL::DataDefs::reset();
    ZOLCore::DataSet& data = *ZOL::DataDefs::data();
    const QuenCore::ObjectRef units = json("zo_units.jsn");
    data.unitDefs = std::make_shared<ZOLCore::UnitDefs>();
    data.unitDefs->setFromJSONObject(*units);
    data.cardDefs = std::make_shared<ZOLCore::CardDefs>();
    data.cardDefs->setFromJSONObject(*units);
}

inline void removePlayerData() {
    ZOL::CommonDefs::setInstance(nullptr);
    ZOL::InventoryDefs::setInstance(std::make_shared<ZOL::InventoryDefs>());
    ZOL::DataDefs::reset();
}

} // namespace gamedata
