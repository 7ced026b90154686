/*
 * Builds a clan from one server reply and answers questions about its members. The constructor
 * joins the reply's sections by user id into `clanMemberMap` and adds up the clan's score on the
 * way; the other methods only read that map. Details and members are required, while a member's
 * stats and public details may be missing.
 */
#include "social/ClanInfo.h"

#include "core/Convert.h"
#include "core/EnumTable.h"
#include "core/Errors.h"
#include "core/Reflect.h"

#include <algorithm>

namespace ZolCore::Clan {

DESCRIBE(ClanDetails, FIELD(id), FIELD(name), FIELD(description), FIELD(region), FIELD(crest), FIELD(locale),
         FIELD(privacy));

ClanInfo::ClanInfo(const ASObject& reply, std::int64_t asOf) : asOf(asOf) {
    const Value& described = reply.get("details");
    const Value members = reply.get("members").isObject() ? reply.get("members").object()->get("members") : Value();
    if (!described.isObject() || !members.isObject()) throw Error("a clan without details or members");
    Json::reflectJson(*described.object(), details);

    const auto entryOf = [&reply](const char* section, std::string_view user) -> Value {
        const Value& entries = reply.get(section);
        return entries.isObject() ? entries.object()->get(user) : Value();
    };
    for (const auto& [user, entry] : *members.object()) {
        if (!entry.isObject()) continue;
        const auto member = std::make_shared<ClanMember>();
        member->userID = user;
        const Value& rank = entry.object()->get("rank");
        // The rank comes as a name or a number. An unknown name gives NotInClan, and numbers are
        // held in range: -1 becomes 0.
        member->rank = rank.isText() ? EnumTable::parseOr(rank.text(), ClanRank::NotInClan)
                                     : ClanRank(std::clamp(Convert::toInt32(rank), 0, int(ClanRank::Leader)));
        member->joinTime = entry.object()->getLong("joinTime", 0);
        if (const Value stats = entryOf("memberStats", user); stats.isObject()) {
            member->name = stats.object()->get("name").isText() ? stats.object()->get("name").ToString() : "";
            member->lastLogin = stats.object()->getLong("lastLogin", 0);
        }
        // Set even without details in the reply, because the sum below and clanMembers use it
        // unchecked.
        member->publicDetails = std::make_shared<ZOL::User>();
        if (const Value known = entryOf("memberPublicDetails", user); known.isObject())
            member->publicDetails->initData(ASObject::make({{"userDetails", known}}));
        const ZOL::User& scores = *member->publicDetails;
        clanMetaScore += scores.caMetaScore + scores.csMetaScore + scores.shMetaScore;
        clanMemberMap.put(member->userID, member);
    }
}

std::vector<ClanMemberPtr> ClanInfo::clanMembers() const {
    std::vector<ClanMemberPtr> sorted;
    for (const auto& [id, member] : clanMemberMap) sorted.push_back(member);
    // Highest team level first; members of equal level keep the map's order.
    std::ranges::stable_sort(sorted, std::greater(),
                             [](const ClanMemberPtr& member) { return member->publicDetails->getTeamLevelAsInt(); });
    return sorted;
}

bool ClanInfo::hasLowerRank(const ClanMember& member) const {
    // Relies on the order of ClanRank. A leader has a lower rank open only beside another leader:
    // a count of 1 gives false, 2 gives true.
    if (member.rank != ClanRank::Leader) return member.rank > ClanRank::Member;
    return std::ranges::count(clanMembers(), ClanRank::Leader, &ClanMember::rank) > 1;
}

} // namespace ZolCore::Clan
