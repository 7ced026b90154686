// A clan as the server tells of it: what it is, and who belongs to it.
#pragma once

#include "core/ASMap.h"
#include "core/Reflected.h"
#include "player/User.h"
#include "rules/ClanRules.h"

#include <memory>
#include <string>
#include <vector>

namespace ZolCore::Clan {

using namespace QuenCore;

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
    // The form of every reply about one clan, and the server's time then. An Error when its parts are missing.
    ClanInfo(const ASObject& reply, std::int64_t asOf);

    std::vector<ClanMemberPtr> clanMembers() const; // the highest team level first
    ClanRank getMemberRank(std::string_view userID) const {
        const ClanMemberPtr member = clanMemberMap[userID];
        return member ? member->rank : ClanRank::NotInClan;
    }

    // A plain member can't fall, and a clan keeps a leader.
    bool hasLowerRank(const ClanMember& member) const;

    ClanDetails details;
    ASMap<std::string, ClanMemberPtr> clanMemberMap; // by user id
    std::int64_t clanMetaScore = 0;
    std::int64_t asOf; // ms
};
using ClanInfoPtr = std::shared_ptr<const ClanInfo>;

} // namespace ZolCore::Clan
