// What ranks in a clan may do. Client and server ask the same table of the game data: {"Leader": {"kick": 1}}.
#pragma once

#include "core/ASObject.h"
#include "core/EnumTable.h"

#include <string>
#include <string_view>

namespace ZolCore::Clan {

// A higher number is a higher rank.
enum class ClanRank : std::int32_t { NotInClan = 0, Member = 1, Captain = 2, General = 3, Leader = 4 };
const QuenCore::EnumTable& enumOf(ClanRank);
// Anybody joins, asks to join, or can't.
enum class ClanPrivacy : std::int32_t { Open = 0, Private = 1, Closed = 2 };
const QuenCore::EnumTable& enumOf(ClanPrivacy);
std::string nameOf(ClanRank rank);
std::string nameOf(ClanPrivacy privacy);

class ClanPermissions {
public:
    ClanPermissions(QuenCore::ObjectRef table, ClanRank rank) : _permissionsMap(std::move(table)), _userRank(rank) {}

    bool hasPermission(std::string_view permission) const;
    bool canRecruit() const { return hasPermission("recruit"); }
    bool canChangeSettings() const { return hasPermission("changeSettings"); }
    bool canKick(ClanRank target) const { return hasPermission("kick") && target < _userRank; }
    bool canPromote(ClanRank target) const { return hasPermission("promote") && target < _userRank; }
    bool canDemote(ClanRank target) const { return hasPermission("demote") && target <= _userRank; } // his equals too

private:
    QuenCore::ObjectRef _permissionsMap;
    ClanRank _userRank;
};

} // namespace ZolCore::Clan
