// What the game's data files say about prices, rewards and limits: the same files that the clients get.
#pragma once

#include "city/defs/CityTables.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/CardDefs.h"
#include "defs/CommonDefs.h"
#include "defs/DataDefs.h"
#include "defs/InventoryDefs.h"
#include "defs/LeaderboardDefs.h"
#include "defs/QuestDefs.h"
#include "defs/UnitDefs.h"
#include "shooter/defs/ShooterArmorDefs.h"
#include "shooter/defs/ShooterDefs.h"

namespace localserver {

class ContentStore;

struct Definitions {
    explicit Definitions(const ContentStore& content);

    // A mission that isn't there is Refused.
    const ZOLCore::BattleCampaignDef& mission(const std::string& id) const;
    // Likewise.
    const ZOL::ShooterCampaignDef& shooterMission(const std::string& id) const;
    const ZOL::ItemDef& item(std::string_view name) const;

    // A weapon or a piece of armor: how it gets better, and where it is worn.
    struct Gear {
        const ZOL::GearDefs& rules;
        ZOL::GearRows rows;
        std::string slot;
    };
    bool hasGear(std::string_view kind, std::string_view definition) const;
    Gear gear(std::string_view kind, std::string_view definition) const; // likewise

    const ZOLCore::DataSetRef data; // as the simulation takes it; the next three are its parts
    const ZOLCore::BattleDefs& battle;
    const ZOLCore::UnitDefs& units;
    const ZOLCore::CardDefs& cards;
    ZOL::CommonDefs common;
    ZOL::LeaderboardDefs leaderboards;
    ZOL::InventoryDefs inventory;
    ZOL::ShooterDefs shooter;
    ZOL::CityTables city;
    ZOL::QuestDefs quests;
    ZOL::StoreDefs store;
    QuenCore::ObjectRef activityKinds; // {kind: {"requirePower"}}
    ZOL::ShooterArmorDefs armor;
};

} // namespace localserver
