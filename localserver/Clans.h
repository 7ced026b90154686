// The clans: who belongs to which, who wants to, and what each rank may do. Some are neighbours that nobody plays: they
// take people in, and keep quiet.
#pragma once

#include "core/ASArray.h"
#include "core/ASMap.h"
#include "localserver/Accounts.h"
#include "localserver/Channels.h"
#include "rules/ClanRules.h"

#include <optional>
#include <string>

namespace ZOL {
class CommonDefs;
}

namespace localserver {

class Clans {
public:
    using Rank = ZolCore::Clan::ClanRank;
    using Privacy = ZolCore::Clan::ClanPrivacy;

    Clans(Accounts& accounts, const ZOL::CommonDefs& rules);

    static bool isNeighbour(std::string_view user); // whom nobody plays

    // ---- what clients are told
    QuenCore::ObjectRef describe(const std::string& clan); // one clan; null when it is gone
    QuenCore::ArrayRef find(std::string_view text, bool excludeFull, std::int64_t page);
    QuenCore::ArrayRef suggested();            // some that take people in
    std::string clanOf(std::string_view user); // empty: in none
    std::string idOf(std::string_view name);   // empty: there is none of that name
    Rank rankOf(std::string_view user);
    QuenCore::ASMap<std::string, std::int64_t> requestsOf(std::string_view user); // by clan
    std::string channelOf(const std::string& clan) const;
    // Whom nobody plays, too.
    QuenCore::ObjectRef publicDetails(const std::string& user);

    // ---- changes. Each says why it isn't made; empty: it is.
    struct Look {
        std::string description, region, crest;
        Privacy privacy = Privacy::Open;
    };
    std::string found(const std::string& user, const std::string& name, const std::string& locale, const Look& look);
    std::string join(const std::string& user, const std::string& clan);
    std::string request(const std::string& user, const std::string& clan);
    std::string leave(const std::string& user);
    std::string answer(const std::string& user, std::int64_t time, bool isApproved);
    std::string change(const std::string& user, const Look& look);
    std::string changeRank(const std::string& user, const std::string& member, int step);
    std::string dismiss(const std::string& user, const std::string& member);
    // A neighbour lets in whoever has waited; and one wants to join a clan that a player has founded.
    void neighboursAct(const std::string& user);

private:
    struct Member {
        std::string user, clan;
        Rank rank;
    };
    std::optional<Member> member(std::string_view user);
    std::int64_t countOf(const std::string& clan);
    bool may(const Member& member, const char* permission) const;
    QuenCore::ObjectRef detailsOf(const std::string& clan);
    QuenCore::ArrayRef hits(const std::vector<Database::Row>& clans); // ids and numbers of members
    void store(const std::string& clan, const QuenCore::ObjectRef& details);
    // Words that are there already may be longer than today's.
    std::string checkLook(const Look& look, std::string_view formerDescription = {}) const;
    void addMember(const std::string& clan, const std::string& user, Rank rank);
    void removeMember(const Member& member, const char* event);
    std::string nameOf(const std::string& user);
    void makeNeighbours();
    std::string newId();

    Accounts& accounts_;
    Database& database_;
    Channels channels_;
    const ZOL::CommonDefs& rules_;
};

} // namespace localserver
