// The one place where the card battles' definitions live once the game data has been decoded.
#pragma once

#include "core/Reflected.h"
#include "core/Text.h"
#include "defs/VariantCache.h"

#include <map>
#include <memory>
#include <string>

namespace ZOLCore {

class BattleDefs;
class BattleItemDefs;
class CardDefs;
class UnitDefs;

// A stamp that the four definition tables carry for whoever keeps them.
class ICachedData {
public:
    void setLastAccess(std::int64_t t) { _serverLastAccess = t; }
    std::int64_t getLastAccess() const { return _serverLastAccess; }

private:
    std::int64_t _serverLastAccess = 0;
};

// The tables are null until the game data is decoded and only read afterwards. Whoever needs one consistent set for
// long (a running battle) holds on to it.
class DataSet {
public:
    DataSet();
    ~DataSet();

    void addDataFileETags(const std::map<std::string, std::string>& tags);
    void clearDataFileETags() { dataFileETags.clear(); }

    std::shared_ptr<UnitDefs> unitDefs;
    std::shared_ptr<BattleDefs> battleDefs;
    std::shared_ptr<CardDefs> cardDefs;
    std::shared_ptr<BattleItemDefs> itemDefs;
    UnitClassCache unitClassCache; // variants without a rubber-band modifier
    CardDefCache cardDefCache;
    std::map<std::string, std::string> dataFileETags; // file name → entity tag
};

using DataSetRef = std::shared_ptr<DataSet>;

} // namespace ZOLCore

namespace ZOL {

class DataDefs {
public:
    // Never null.
    static ZOLCore::DataSetRef data();
    // Tables of the current set. Who needs one for long holds on to the set.
    static const ZOLCore::BattleDefs& battles() { return *data()->battleDefs; }
    static const ZOLCore::UnitDefs& units() { return *data()->unitDefs; }
    // A new, empty set takes the current one's place. The old one stays as it is for those who hold it.
    static void reset();
};

// One rarity for display; its place in the list is the rarity.
class RarityDef {
public:
    Text name; // the label of its frame

    REFLECTED(RarityDef);
};

} // namespace ZOL
