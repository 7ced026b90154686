#include "localserver/Clans.h"

#include "core/Convert.h"
#include "core/Date.h"
#include "core/Digest.h"
#include "core/Json.h"
#include "core/Strings.h"
#include "core/Utf.h"
#include "defs/CommonDefs.h"
#include "localserver/Rivals.h"
#include "net/ServerKeys.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;
using ZolCore::Clan::ClanPermissions;
using ClanKey = ZOL::Server::DBClan;

namespace {

constexpr std::int64_t kPage = 20, kMostPages = 100; // clans that a search brings at once
constexpr std::int64_t kFirstNeighbour = 5000;       // among the made-up players: those before meet him in events
constexpr const char* kNeighbour = "rival";

struct Neighbours {
    const char *id, *name, *description, *crest;
    Clans::Privacy privacy;
    int members;
};
constexpr Neighbours kNeighbours[] = {
    {"LAMPS", "Iron Lanterns", "We keep the light on.", "crest_lantern", Clans::Privacy::Open, 12},
    {"WALLS", "The Long Wall", "Ask, and we open.", "crest_wall", Clans::Privacy::Private, 18},
    {"EMBER", "Last Embers", "Old friends only.", "crest_flame", Clans::Privacy::Closed, 7},
    {"HORDE", "Nobody Sleeps", "Full house, loud nights.", "crest_horde", Clans::Privacy::Open, 0}}; // 0: it is full

std::int64_t placeOf(std::string_view neighbour) {
    return Convert::toInt64(Value(std::string(neighbour.substr(std::string_view(kNeighbour).size()))));
}
std::int64_t numberOf(const Database::Row& row, std::size_t column = 0) {
    return Convert::toInt64(Value(*row[column]));
}

} // namespace

bool Clans::isNeighbour(std::string_view user) {
    constexpr std::size_t kMostDigits = 6;
    if (!user.starts_with(kNeighbour)) return false;
    const std::string_view place = user.substr(std::string_view(kNeighbour).size());
    return !place.empty() && place.size() <= kMostDigits &&
           std::ranges::all_of(place, [](char c) { return c >= '0' && c <= '9'; });
}

Clans::Clans(Accounts& accounts, const ZOL::CommonDefs& rules)
    : accounts_(accounts), database_(accounts.database()), channels_(database_), rules_(rules) {
    database_.run("CREATE TABLE IF NOT EXISTS clan (id TEXT PRIMARY KEY, name TEXT COLLATE NOCASE, details TEXT)");
    database_.run("CREATE INDEX IF NOT EXISTS clan_name ON clan(name, id)");
    database_.run(
        "CREATE TABLE IF NOT EXISTS clanMember (user TEXT PRIMARY KEY, clan TEXT, rank INTEGER, joined INTEGER)");
    database_.run("CREATE INDEX IF NOT EXISTS clanMember_clan ON clanMember(clan)");
    database_.run(
        "CREATE TABLE IF NOT EXISTS clanRequest (user TEXT, clan TEXT, time INTEGER, polls INTEGER DEFAULT 0, "
        "PRIMARY KEY (user, clan))");
    database_.run("CREATE INDEX IF NOT EXISTS clanRequest_clan ON clanRequest(clan, time)");
    if (database_.run("SELECT id FROM clan LIMIT 1").empty()) makeNeighbours();
}

void Clans::makeNeighbours() {
    std::int64_t place = kFirstNeighbour;
    for (const Neighbours& clan : kNeighbours) {
        store(clan.id, ASObject::make({{"id", clan.id},
                                       {"name", clan.name},
                                       {"description", clan.description},
                                       {"region", "US"},
                                       {"crest", std::string("UI/ComponentsGlobal.swf:") + clan.crest},
                                       {"locale", "en"},
                                       {"privacy", ZolCore::Clan::nameOf(clan.privacy)}}));
        const std::int64_t members =
            clan.members ? clan.members : std::max<std::int64_t>(1, rules_.clanDefs.memberLimit);
        for (std::int64_t i = 0; i < members; i++)
            addMember(clan.id, kNeighbour + std::to_string(place++),
                      i == 0  ? Rank::Leader
                      : i < 3 ? Rank::General
                      : i < 6 ? Rank::Captain
                              : Rank::Member);
    }
}

// ---- looking things up

std::string Clans::channelOf(const std::string& clan) const { return Strings::toLower(clan); }

std::optional<Clans::Member> Clans::member(std::string_view user) {
    const auto rows = database_.run("SELECT clan, rank FROM clanMember WHERE user = ?", {user});
    if (rows.empty()) return std::nullopt;
    return Member{std::string(user), *rows[0][0], Rank(numberOf(rows[0], 1))};
}

std::string Clans::clanOf(std::string_view user) {
    const auto found = member(user);
    return found ? found->clan : "";
}

std::string Clans::idOf(std::string_view name) {
    const auto rows = database_.run("SELECT id FROM clan WHERE name = ?", {name});
    return rows.empty() ? "" : *rows[0][0];
}

Clans::Rank Clans::rankOf(std::string_view user) {
    const auto found = member(user);
    return found ? found->rank : Rank::NotInClan;
}

std::int64_t Clans::countOf(const std::string& clan) {
    return numberOf(database_.run("SELECT count(*) FROM clanMember WHERE clan = ?", {clan})[0]);
}

ObjectRef Clans::detailsOf(const std::string& clan) {
    const auto rows = database_.run("SELECT details FROM clan WHERE id = ?", {clan});
    return rows.empty() ? nullptr : Json::decode(*rows[0][0]).as<ObjectRef>();
}

std::string Clans::nameOf(const std::string& user) {
    return isNeighbour(user) ? Rivals(EventPeriod(), 0).name(placeOf(user)) : accounts_.nameOf(user);
}

ObjectRef Clans::publicDetails(const std::string& user) {
    ObjectRef shown = ASObject::make({{"user", user}, {"name", nameOf(user)}});
    if (isNeighbour(user)) { // the farther down the list, the newer to the game
        const std::int64_t place = placeOf(user), strength = 4000 - place * 37 % 3600;
        shown->put("teamXP", strength);
        shown->put("caMetaScore", strength / 2);
        shown->put("csMetaScore", strength / 3);
        shown->put("shMetaScore", strength / 5);
        return shown;
    }
    const ObjectRef all = accounts_.section(user, "userDetails");
    for (const char* key : {"teamXP", "caMetaScore", "csMetaScore", "shMetaScore"})
        if (all->hasOwnProperty(key)) shown->put(key, all->get(key));
    return shown;
}

ObjectRef Clans::describe(const std::string& clan) {
    const ObjectRef details = detailsOf(clan);
    if (!details) return nullptr;
    const ObjectRef members = ASObject::make(), stats = ASObject::make(), known = ASObject::make();
    for (const auto& row :
         database_.run("SELECT user, rank, joined FROM clanMember WHERE clan = ? ORDER BY joined, user", {clan})) {
        const std::string& user = *row[0];
        members->put(user, ASObject::make({{"rank", ZolCore::Clan::nameOf(Rank(numberOf(row, 1)))},
                                           {"joinTime", numberOf(row, 2)}}));
        const Value last = isNeighbour(user) ? Value(0) : accounts_.section(user, "userDetails")->get("lastLogin");
        stats->put(user, ASObject::make({{"name", nameOf(user)}, {"lastLogin", last}}));
        known->put(user, publicDetails(user));
    }
    return ASObject::make({{"res", "ok"},
                           {"checkTime", Date::currentTimeMillis()}, // an answer that was lost comes again as it was
                           {"details", details},
                           {"members", ASObject::make({{"members", members}})},
                           {"memberStats", stats},
                           {"memberPublicDetails", known}});
}

ArrayRef Clans::find(std::string_view text, bool excludeFull, std::int64_t page) {
    constexpr std::size_t kLongest = 1000; // no clan is called so
    if (text.size() > kLongest) return ASArray::make();
    std::string pattern;
    for (const char c : text) {
        if (c == '%' || c == '_' || c == '\\') pattern += '\\';
        pattern += c;
    }
    const std::string first = std::to_string(std::clamp<std::int64_t>(page, 0, kMostPages) * kPage);
    const std::string below = std::to_string(excludeFull ? rules_.clanDefs.memberLimit : INT32_MAX);
    return hits(database_.run(
        "SELECT id, (SELECT count(*) FROM clanMember WHERE clan = id) AS members FROM clan "
        "WHERE (capitals(name) LIKE '%' || capitals(?) || '%' ESCAPE '\\' OR id = upper(?)) "
        "AND members < CAST(? AS INTEGER) ORDER BY name, id LIMIT CAST(? AS INTEGER) OFFSET CAST(? AS INTEGER)",
        {pattern, text, below, std::to_string(kPage), first}));
}

// From another place each time: by their names everybody would be shown the same few, and could join none if somebody
// has founded those for that.
ArrayRef Clans::suggested() {
    return hits(database_.run(
        "WITH fitting AS NOT MATERIALIZED "
        "(SELECT id, name, (SELECT count(*) FROM clanMember WHERE clan = id) AS members FROM clan "
        "WHERE members < ?2 + 0 AND json_extract(details, '$.privacy') <> ?3) "
        "SELECT id, members FROM (SELECT * FROM (SELECT * FROM fitting WHERE id >= ?1 ORDER BY id LIMIT ?4) UNION ALL "
        "SELECT * FROM (SELECT * FROM fitting WHERE id < ?1 ORDER BY id LIMIT ?4) LIMIT ?4) ORDER BY name, id",
        {newId(), std::to_string(rules_.clanDefs.memberLimit), ZolCore::Clan::nameOf(Privacy::Closed),
         std::to_string(kPage)}));
}

ArrayRef Clans::hits(const std::vector<Database::Row>& clans) {
    const ArrayRef hits = ASArray::make();
    for (const auto& row : clans) {
        const ObjectRef hit = detailsOf(*row[0]);
        hit->put("membercount", numberOf(row, 1));
        hits->push(hit);
    }
    return hits;
}

ASMap<std::string, std::int64_t> Clans::requestsOf(std::string_view user) {
    ASMap<std::string, std::int64_t> requests;
    for (const auto& row : database_.run("SELECT clan, time FROM clanRequest WHERE user = ?", {user}))
        requests.put(*row[0], numberOf(row, 1));
    return requests;
}

// ---- changes

void Clans::store(const std::string& clan, const ObjectRef& details) {
    database_.run("INSERT OR REPLACE INTO clan VALUES (?, ?, ?)",
                  {clan, details->get("name").ToString(), Json::encode(Value(details))});
}

void Clans::addMember(const std::string& clan, const std::string& user, Rank rank) {
    database_.run("INSERT INTO clanMember VALUES (?, ?, CAST(? AS INTEGER), CAST(? AS INTEGER))",
                  {user, clan, std::to_string(int(rank)), std::to_string(Date::currentTimeMillis())});
    // Nobody else need answer him.
    for (const auto& row : database_.run("SELECT clan, time FROM clanRequest WHERE user = ?", {user}))
        channels_.change(channelOf(*row[0]), numberOf(row, 1), ASObject::make({{"handled", true}}));
    database_.run("DELETE FROM clanRequest WHERE user = ?", {user});
}

// The last player takes the clan with him, and its guests; a leader leaves it to the next in rank.
void Clans::removeMember(const Member& member, const char* event) {
    database_.run("DELETE FROM clanMember WHERE user = ?", {member.user});
    const auto next =
        database_.run("SELECT user, rank FROM clanMember WHERE clan = ? ORDER BY rank DESC, joined", {member.clan});
    const bool isNeighbours = std::ranges::find(kNeighbours, member.clan, &Neighbours::id) != std::end(kNeighbours);
    const auto isGuest = [isNeighbours](const auto& row) { return !isNeighbours && isNeighbour(*row[0]); };
    const auto heir = std::ranges::find_if_not(next, isGuest);
    if (heir == next.end()) {
        database_.run("DELETE FROM clanMember WHERE clan = ?", {member.clan});
        database_.run("DELETE FROM clan WHERE id = ?", {member.clan});
        database_.run("DELETE FROM clanRequest WHERE clan = ?", {member.clan});
        channels_.close(channelOf(member.clan));
        return;
    }
    if (Rank(numberOf(*heir, 1)) != Rank::Leader)
        database_.run("UPDATE clanMember SET rank = 4 WHERE user = ?", {*(*heir)[0]});
    channels_.tell(channelOf(member.clan), event,
                   ASObject::make({{"user", nameOf(member.user)}, {"userID", member.user}}));
}

std::string Clans::newId() {
    constexpr std::string_view kSigns = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
    while (true) {
        std::string id;
        const auto random = Util::MD5HashBytes(Util::newGuid());
        for (std::size_t i = 0; i < 5; i++) id += kSigns[random[i] % kSigns.size()];
        if (!detailsOf(id)) return id;
    }
}

std::string Clans::checkLook(const Look& look, std::string_view formerDescription) const {
    constexpr std::string_view kCrests = "UI/ComponentsGlobal.swf:";
    const std::string crest = look.crest.starts_with(kCrests) ? look.crest.substr(kCrests.size()) : "";
    if (look.description != formerDescription &&
        Utf::length(look.description) > static_cast<std::size_t>(rules_.maxDescriptionLength))
        return "the description is too long";
    if (!rules_.countryDefs.hasOwnProperty(look.region)) return "there is no such region";
    if (look.crest != "default" && std::ranges::find(rules_.clanDefs.crests, crest) == rules_.clanDefs.crests.end())
        return "there is no such crest";
    return "";
}

std::string Clans::found(const std::string& user, const std::string& name, const std::string& locale,
                         const Look& look) {
    if (member(user)) return "you are in a clan";
    if (name.empty() || Utf::length(name) > static_cast<std::size_t>(rules_.maxNameLength))
        return "the name is too short or too long";
    Lookalikes names(database_, "clan");
    if (!idOf(name).empty() || names.isTaken(name, "")) return "the name is taken";
    if (std::string wrong = checkLook(look); !wrong.empty()) return wrong;
    const std::string id = newId();
    store(id, ASObject::make({{"id", id},
                              {"name", name},
                              {"description", look.description},
                              {"region", look.region},
                              {"crest", look.crest},
                              {"locale", locale},
                              {"privacy", ZolCore::Clan::nameOf(look.privacy)}}));
    names.keep(id, name);
    addMember(id, user, Rank::Leader);
    // Somebody has waited for it.
    const std::string guest = kNeighbour + std::to_string(kFirstNeighbour + 1000 + Date::currentTimeSecs() % 1000);
    look.privacy == Privacy::Open ? join(guest, id) : request(guest, id);
    return "";
}

std::string Clans::join(const std::string& user, const std::string& clan) {
    const ObjectRef details = detailsOf(clan);
    if (!details) return "there is no such clan";
    if (member(user)) return "you are in a clan";
    if (details->get("privacy") != Value(ZolCore::Clan::nameOf(Privacy::Open))) return "the clan isn't open";
    if (countOf(clan) >= rules_.clanDefs.memberLimit) return "the clan is full";
    addMember(clan, user, Rank::Member);
    channels_.tell(channelOf(clan), ClanKey::kChatMessage_userJoined,
                   ASObject::make({{"user", nameOf(user)}, {"userID", user}}));
    return "";
}

std::string Clans::request(const std::string& user, const std::string& clan) {
    const ObjectRef details = detailsOf(clan);
    if (!details) return "there is no such clan";
    if (member(user)) return "you are in a clan";
    if (details->get("privacy") == Value(ZolCore::Clan::nameOf(Privacy::Closed))) return "the clan is closed";
    constexpr std::int64_t kDay = 86'400'000;
    const std::int64_t oldest = Date::currentTimeMillis() - rules_.clanDefs.maxRequestAge * kDay;
    // Nobody reads that any more, or the members' talk has pushed it out of the channel.
    database_.run("DELETE FROM clanRequest WHERE user = ? AND (time < CAST(? AS INTEGER) OR NOT EXISTS "
                  "(SELECT 1 FROM message WHERE channel = lower(clan) AND message.time = clanRequest.time))",
                  {user, std::to_string(oldest)});
    const auto open = requestsOf(user);
    if (open.hasOwnProperty(clan)) return ""; // once is enough
    if (open.size() >= rules_.clanDefs.maxPendingRequests) return "you have asked too many";
    const std::int64_t time =
        channels_.tell(channelOf(clan), ClanKey::kChatMessage_joinRequest,
                       ASObject::make({{"user", nameOf(user)}, {"userID", user}, {"handled", false}}));
    database_.run("INSERT INTO clanRequest (user, clan, time) VALUES (?, ?, CAST(? AS INTEGER))",
                  {user, clan, std::to_string(time)});
    return "";
}

std::string Clans::leave(const std::string& user) {
    const auto own = member(user);
    if (!own) return "you are in no clan";
    removeMember(*own, ClanKey::kChatMessage_userLeft);
    return "";
}

bool Clans::may(const Member& member, const char* permission) const {
    return ClanPermissions(rules_.clanPermissions, member.rank).hasPermission(permission);
}

std::string Clans::answer(const std::string& user, std::int64_t time, bool isApproved) {
    const auto own = member(user);
    if (!own || !may(*own, "recruit")) return "your rank may not do that";
    const auto rows = database_.run("SELECT user FROM clanRequest WHERE clan = ? AND time = CAST(? AS INTEGER)",
                                    {own->clan, std::to_string(time)});
    if (rows.empty()) return "somebody has answered already";
    const std::string guest = *rows[0][0];
    if (isApproved && countOf(own->clan) >= rules_.clanDefs.memberLimit) return "the clan is full";
    database_.run("DELETE FROM clanRequest WHERE clan = ? AND user = ?", {own->clan, guest});
    channels_.change(channelOf(own->clan), time, ASObject::make({{"handled", true}, {"handledBy", nameOf(user)}}));
    if (isApproved) addMember(own->clan, guest, Rank::Member);
    channels_.tell(channelOf(own->clan),
                   isApproved ? ClanKey::kChatMessage_userAccepted : ClanKey::kChatMessage_userRejected,
                   ASObject::make({{"user", nameOf(guest)}, {"userID", guest}, {"handledBy", nameOf(user)}}));
    return "";
}

std::string Clans::change(const std::string& user, const Look& look) {
    const auto own = member(user);
    if (!own || !may(*own, "changeSettings")) return "your rank may not do that";
    const ObjectRef details = detailsOf(own->clan);
    if (std::string wrong = checkLook(look, details->get("description").text()); !wrong.empty()) return wrong;
    details->put("description", look.description);
    details->put("region", look.region);
    details->put("crest", look.crest);
    details->put("privacy", ZolCore::Clan::nameOf(look.privacy));
    store(own->clan, details);
    if (look.privacy == Privacy::Open) { // nobody waits before an open door
        for (const auto& row : database_.run("SELECT time FROM clanRequest WHERE clan = ? ORDER BY time", {own->clan}))
            if (!answer(user, numberOf(row), true).empty()) break; // it's full
    }
    return "";
}

std::string Clans::changeRank(const std::string& user, const std::string& target, int step) {
    const auto own = member(user), other = member(target);
    if (!own || !other || own->clan != other->clan) return "you aren't in one clan";
    const ClanPermissions permissions(rules_.clanPermissions, own->rank);
    const Rank rank = Rank(int(other->rank) + step);
    if (step > 0 ? !permissions.canPromote(other->rank) : !permissions.canDemote(other->rank))
        return "your rank may not do that";
    if (rank < Rank::Member || rank > Rank::Leader) return "there is no such rank";
    if (step < 0 && other->rank == Rank::Leader &&
        numberOf(database_.run("SELECT count(*) FROM clanMember WHERE clan = ? AND rank = 4", {own->clan})[0]) < 2)
        return "a clan needs a leader";
    database_.run("UPDATE clanMember SET rank = CAST(? AS INTEGER) WHERE user = ?",
                  {std::to_string(int(rank)), target});
    channels_.tell(channelOf(own->clan),
                   step > 0 ? ClanKey::kChatMessage_userPromoted : ClanKey::kChatMessage_userDemoted,
                   ASObject::make({{"user", nameOf(target)}, {"userID", target}, {"handledBy", nameOf(user)}}));
    return "";
}

std::string Clans::dismiss(const std::string& user, const std::string& target) {
    const auto own = member(user), other = member(target);
    if (!own || !other || own->clan != other->clan) return "you aren't in one clan";
    if (!ClanPermissions(rules_.clanPermissions, own->rank).canKick(other->rank)) return "your rank may not do that";
    removeMember(*other, ClanKey::kChatMessage_userLeft);
    return "";
}

void Clans::neighboursAct(const std::string& user) {
    for (const auto& row : database_.run("SELECT clan, time, polls FROM clanRequest WHERE user = ?", {user})) {
        const std::string& clan = *row[0];
        const auto leader =
            database_.run("SELECT user FROM clanMember WHERE clan = ? ORDER BY rank DESC, joined LIMIT 1", {clan});
        if (leader.empty() || !isNeighbour(*leader[0][0])) continue; // people decide there
        if (numberOf(row, 2) >= 1) {
            if (answer(*leader[0][0], numberOf(row, 1), true).empty()) return;
            continue;
        }
        database_.run("UPDATE clanRequest SET polls = polls + 1 WHERE user = ? AND clan = ?", {user, clan});
    }
}

} // namespace localserver
