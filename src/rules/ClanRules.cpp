#include "rules/ClanRules.h"

#include "core/Reflect.h"

namespace ZolCore::Clan {

using namespace QuenCore;

DESCRIBE_ENUM(ClanRank, NAME(NotInClan), NAME(Member), NAME(Captain), NAME(General), NAME(Leader));
DESCRIBE_ENUM(ClanPrivacy, NAME(Open), NAME(Private), NAME(Closed));

std::string nameOf(ClanRank rank) { return std::string(enumOf(rank).nameOf(rank)); }
std::string nameOf(ClanPrivacy privacy) { return std::string(enumOf(privacy).nameOf(privacy)); }

bool ClanPermissions::hasPermission(std::string_view permission) const {
    const Value granted = _permissionsMap ? _permissionsMap->get(nameOf(_userRank)) : Value();
    return granted.isObject() && granted.object()->getInteger(permission, 0) != 0;
}

} // namespace ZolCore::Clan
