// A clan as the server tells of it: what it is, who belongs to it, and what each of them may do.
#pragma once

#include "core/ASMap.h"
#include "core/Reflected.h"
#include "net/User.h"

#include <memory>
#include <string>
#include <vector>

namespace ZolCore::Clan {

using namespace QuenCore;

enum class ClanRank : std::int32_t { NotInClan = 0, Member = 1, Captain = 2, General = 3, Leader = 4 };
const EnumTable& enumOf(ClanRank);
// Anybody joins, asks to join, or can't.
enum class ClanPrivacy : std::int32_t { Open = 0, Private = 1, Closed = 2 };
const EnumTable& enumOf(ClanPrivacy);
std::string nameOf(ClanRank rank);
std::string nameOf(ClanPrivacy privacy);

class ClanDetails {
public:
    std::string id; // also its tag and, in lower case, its channel
    std::string name, description, region, crest, locale;
    ClanPrivacy privacy = ClanPrivacy::Open;

    REFLECTED(ClanDetails);
};

struct ClanMember {
    std::string userID, name;
    ClanRank rank = ClanRank::NotInClan;
    std::int64_t joinTime = 0, lastLogin = 0;
    std::shared_ptr<ZOL::User> publicDetails; // his level and scores
};
using ClanMemberPtr = std::shared_ptr<const ClanMember>;

class ClanInfo {
public:
    // The form of every reply about one clan. An Error when its parts are missing.
    explicit ClanInfo(const ASObject& reply);

    std::vector<ClanMemberPtr> clanMembers() const; // the highest team level first
    ClanRank getMemberRank(std::string_view userID) const {
        const ClanMemberPtr member = clanMemberMap[userID];
        return member ? member->rank : ClanRank::NotInClan;
    }

    ClanDetails details;
    ASMap<std::string, ClanMemberPtr> clanMemberMap; // by user id
    std::int64_t clanMetaScore = 0;
};
using ClanInfoPtr = std::shared_ptr<const ClanInfo>;

// What a rank may do, by the game data's table.
class ClanPermissions {
public:
    void SetUserMember(const ClanMemberPtr& member) { _userRank = member ? member->rank : ClanRank::NotInClan; }
    bool hasPermission(std::string_view permission) const;
    bool canRecruit() const { return hasPermission("recruit"); }
    bool canChangeSettings() const { return hasPermission("changeSettings"); }
    bool canKick(const ClanMember& target) const { return hasPermission("kick") && target.rank < _userRank; }
    bool canPromote(const ClanMember& target) const { return hasPermission("promote") && target.rank < _userRank; }
    bool canDemote(const ClanMember& target) const { return hasPermission("demote") && target.rank <= _userRank; }

private:
    ClanRank _userRank = ClanRank::NotInClan;
};

} // namespace ZolCore::Clan
