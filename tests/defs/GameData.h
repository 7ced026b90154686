// The game's own data files, read as the game reads them.
#pragma once

#include "core/Json.h"
#include "defs/BattleDefs.h"
#include "defs/BattleItemDefs.h"
#include "defs/CardDefs.h"
#include "defs/CommonDefs.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"

#include <fstream>
#include <sstream>
#include <stdexcept>
#include <string>

namespace gamedata {

// The directory macro must be a string literal, since it is joined to the path at compile time.
// Binary mode keeps the bytes as they are in the file.
inline std::string text(const std::string& path) {
    std::ifstream file(ZOL_SOURCE_DIR "/assets/data/" + path, std::ios::binary);
    // A missing file ends the test with its path instead of a confusing parse error.
    if (!file) throw std::runtime_error("no data file " + path);
    std::ostringstream text;
    text << file.rdbuf();
    return std::move(text).str();
}

inline QuenCore::ObjectRef json(const std::string& path) { return QuenCore::Json::decode(text(path)).object(); }

template<class Defs>
std::shared_ptr<Defs> read(const char* file) {
    const auto defs = std::make_shared<Defs>();
    // The file is parsed anew for each call, so a reader that takes parts out of its object
    // affects no other.
    defs->setFromJSONObject(*json(file));
    return defs;
}

// `prepare` registers what the data name: unit modules and trigger classes.
template<class Prepare>
ZOLCore::DataSetRef load(const Prepare& prepare) {
    auto set = std::make_shared<ZOLCore::DataSet>();
    set->unitDefs = std::make_shared<ZOLCore::UnitDefs>();
    set->battleDefs = std::make_shared<ZOLCore::BattleDefs>();
    set->cardDefs = std::make_shared<ZOLCore::CardDefs>();
    set->itemDefs = std::make_shared<ZOLCore::BattleItemDefs>();
    // This has to run before any file is read, while the empty definitions already exist for it to
    // register into.
    prepare(*set);
    const QuenCore::ObjectRef units = json("zo_units.jsn");
    set->unitDefs->setFromJSONObject(*units);
    // Units, cards and items come from one file, which is parsed once and handed to three readers
    // in turn.
    set->cardDefs->setFromJSONObject(*units);
    set->itemDefs->setFromJSONObject(*units);
    set->battleDefs->setFromJSONObject(*json("zo_battle.jsn"));
    return set;
}

} // namespace gamedata
