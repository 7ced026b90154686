// Logins, names, cookies and whatever else belongs to the account itself.
#include "core/Convert.h"
#include "core/Date.h"
#include "core/Digest.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Utf.h"
#include "defs/CurrencyData.h"
#include "localserver/City.h"
#include "localserver/Clans.h"
#include "localserver/Commands.h"
#include "localserver/Definitions.h"
#include "localserver/EventRewards.h"
#include "localserver/Opponents.h"
#include "localserver/Player.h"
#include "localserver/UnderWay.h"

#include <cstdlib>

namespace localserver {

using namespace QuenCore;

namespace {

// One may name another under "like": it then holds only the sections that differ.
ObjectRef templateOf(const Server& server, const std::string& name) {
    const std::optional<std::string> text = server.content.read("resets/" + name);
    const Value sections = text ? Json::decode(*text) : Value();
    if (!sections.isObject()) throw Refused{"there is no template " + name};
    const ObjectRef own = sections.as<ObjectRef>();
    const std::string like = own->get("like").ToString();
    if (like.empty() || like == name) return own;
    const ObjectRef all = templateOf(server, like);
    own->delete_("like");
    for (const auto& [key, section] : *own) all->put(key, section);
    return all;
}

constexpr const char* kUsed = "lastLoginValue"; // section that no client sees: the proofs of the last minutes

// A device proves with the account's secret and its clock that it is the owner. Each proof works once, and again as
// long as nobody has used the session that it has opened: then the answer was lost.
void checkProof(Call& call, const std::string& account) {
    const std::int64_t value = call.number("loginValue");
    const bool isOwner = call.server.accounts.isOwner(account, call.text("loginValue"), call.text("loginHash"));
    const std::int64_t now = Date::currentTimeMillis();
    const auto isOfNow = [now](std::int64_t time) { return std::abs(time - now) <= kClockTolerance; };
    const Value known = call.server.accounts.value(account, kUsed);
    const ArrayRef used = ASArray::make();
    for (std::int32_t i = 0; known.isArray() && i < known.array()->length(); i++)
        if (isOfNow(Convert::toInt64(known.array()->get(i)))) used->push(known.array()->get(i));
    const std::string proof = call.text("loginValue");
    const bool isAnswered =
        call.server.accounts.section(account, Server::kSessionSection)->get("proof") != Value(proof);
    if (!isOwner || (used->contains(value) && isAnswered)) throw Refused{"this device doesn't own the account"};
    if (!isOfNow(value)) throw Refused{"the clock of this device is wrong"};
    if (!used->contains(value)) used->push(value);
    call.server.accounts.store(account, kUsed, used);
}

// Cards, items and gear without a definition stay on record, for data that know them. Clients don't see them.
void hideUnknown(ASObject& account, Server& server) {
    const auto keep = [&](const char* section, const auto& isKnown) {
        const Value& records = account.get(section);
        if (!records.isObject() || records.object()->size() == 0) return;
        const Definitions& definitions = server.definitions();
        const ObjectRef known = ASObject::make();
        for (const auto& [key, record] : *records.object())
            if (isKnown(definitions, key, record)) known->put(key, record);
        account.put(section, known);
    };
    keep("battleCards", [](const Definitions& definitions, std::string_view type, const Value&) {
        const auto* control = definitions.units.getUnitControlDef(type);
        return control && control->isCard;
    });
    keep("shooter", [](const Definitions& definitions, std::string_view, const Value& record) {
        if (!record.isObject()) return false;
        const bool isWeapon = record.object()->hasOwnProperty("weapon");
        const char* kind = isWeapon ? "weapon" : "armor";
        return definitions.hasGear(kind, record.object()->get(kind).ToString());
    });
    const Value pieces = account.get("shooter");
    keep("shootEquips", [&](const Definitions&, std::string_view, const Value& id) {
        return pieces.isObject() && pieces.object()->hasOwnProperty(id.ToString());
    });
    const Value& inventory = account.get("inventory");
    const Value& items = inventory.isObject() ? inventory.object()->get("items") : Value();
    if (!items.isObject()) return;
    const ObjectRef known = ASObject::make();
    for (const auto& [name, item] : *items.object())
        if (server.definitions().inventory.findItem(name)) known->put(name, item);
    inventory.object()->put("items", known);
}

// Without them there are no events. The player's game finds out by itself what is wrong with them, and tells him.
bool hasGameData(Server& server) {
    if (!server.content.has("common.jsn")) return false;
    try {
        server.definitions();
        return true;
    } catch (const Error& error) {
        Log::Error("the game data can't be read: " + error.text());
        return false;
    }
}

// What runs, and whom it offers to the player.
ObjectRef eventsOf(Server& server, const std::string& account) {
    const Events events(server.definitions().leaderboards, Date::currentTimeMillis());
    ObjectRef o = events.toObject();
    if (events.event) o->put("matches", Opponents(server, account, *events.event).encoded());
    return o;
}

void beginCity(const Server& server, const std::string& account) {
    City::begin(server.accounts, account, *templateOf(server, "default.jsn"), Date::currentTimeSecs());
}

// A look at a deck is enough to fight with it from then on: none has fewer cards than the first one.
void fillDecks(Accounts& accounts, const std::string& account) {
    const ObjectRef store = accounts.section(account, "battleStore");
    const Value first = store->get("deck0");
    if (!first.isArray()) return;
    for (const char* key : {"deck1", "deck2", "deck3"}) {
        if (!store->get(key).isArray()) store->put(key, ASArray::make());
        ASArray& deck = *store->get(key).array();
        for (const Value& card : *first.array())
            if (deck.length() < first.array()->length() && !deck.contains(card)) deck.push(card);
    }
    accounts.store(account, "battleStore", store);
}

// How good the device is, by its memory, unless it asks for a class.
std::string qualityOf(const Call& call) {
    if (!call.has("profileSettings") || call.text("profileSettings").size() > Call::kLongestJson) return {};
    const Value profile = parseJsonAsLists(call.text("profileSettings")).value_or(Value()); // nobody knows him yet
    if (!profile.isArray()) return {};
    if (const Value& wanted = Json::entry(profile, "forceCategory"); wanted.isText()) return wanted.ToString();
    const std::int64_t megabytes = Convert::toInt64(Json::entry(profile, "mem"));
    return megabytes < 3000 ? "low" : megabytes < 6000 ? "med" : "high";
}

// The client knows who has seen which, and whom they are for.
Value popupsOf(const Server& server) {
    const std::optional<std::string> text = server.content.read("popups.jsn");
    const Value file = text ? Json::decode(*text) : Value();
    const Value popups = file.isObject() ? file.object()->get("popups") : Value();
    return popups.isArray() ? popups : Value(ASArray::make());
}

// What has come back is booked. A stamp from a clock that was ahead is put right here: later nobody could tell.
void settleEnergy(ASObject& details, const ZOLCore::CurrencyDef& rules) {
    using ZOLCore::CurrencyData;
    const CurrencyData now =
        CurrencyData::add(CurrencyData::createFromObject(&details), {}, rules, Date::currentTimeSecs());
    details.mergeWith(now.toJSONObject().get());
}

Value login(Call& call) {
    Accounts& accounts = call.server.accounts;
    std::string account = call.text("userID");
    const bool isNew = account.empty() || !accounts.exists(account);
    if (!isNew) checkProof(call, account);
    if (!accounts.hasRoomFor(account)) throw Refused{"the server's disk is full"};
    if (isNew) account = accounts.create(*templateOf(call.server, call.server.newAccounts));
    // Accounts that are older than the city get theirs now.
    if (!accounts.value(account, "villagers").isArray()) beginCity(call.server, account);
    City::awaitAttacks(accounts, account, Date::currentTimeSecs());
    fillDecks(accounts, account);

    const bool isReadable = hasGameData(call.server);
    if (isReadable) payEndedEvents(call, account);
    Session own{.account = account};
    Call player(call.server, &own, {});
    if (isReadable) updateQuests(player);
    ObjectRef reply = accounts.sections(account);
    for (const char* hidden :
         {kUsed, "deeds", "pvpMatches", "storeFormer", "storePaid", UnderWay::kSection, Server::kSessionSection})
        reply->delete_(hidden);
    if (isReadable) {
        hideUnknown(*reply, call.server);
        reply->put("battleEvent", eventsOf(call.server, account));
        reply->put("leaderboards", leaderboardEntries(call.server, account));
    }
    for (const char* needed : {"battleStore", "battleCards"}) {
        if (!reply->get(needed).isObject()) reply->put(needed, ASObject::make());
    }
    reply->get("userDetails").object()->put("installTime", accounts.created(account));
    if (call.server.isForDevelopers) reply->get("battleStore").object()->put("chmon", 1); // battles are recorded
    // The reply tells of the login before this one.
    ObjectRef details = accounts.section(account, "userDetails");
    details->put("lastLogin", Date::currentTimeSecs());
    if (isReadable) settleEnergy(*details, call.server.definitions().common.currencyDef);
    accounts.store(account, "userDetails", details);
    const std::string session = call.server.openSession(account, isNew ? "" : call.text("loginValue"));
    reply->put("sessionID", session);
    reply->put("popups", popupsOf(call.server));
    call.server.sessions[session].questsValidUntil = own.questsValidUntil;
    if (isReadable) addClan(call.server, account, *reply);
    if (isReadable) reply->put("store", storeOf(call.server, account, call.server.sessions[session]));
    call.server.keepSession(session);
    reply->put("tocPath", kTocPath);
    reply->put("toc", call.server.content.tableName());
    reply->put("platform", "and");
    if (const std::string quality = qualityOf(call); !quality.empty()) reply->put("quality", quality);
    if (isNew) {
        reply->put("userID", account);
        reply->put("user", ASObject::make({{"loginSecret", accounts.secretOf(account)}}));
    }
    return reply;
}

Value resetAccount(Call& call) {
    std::string name = call.name("template");
    if (!name.ends_with(".jsn")) name += ".jsn";
    Accounts& accounts = call.server.accounts;
    const Value used = accounts.value(call.account(), kUsed); // else an old proof would work again
    accounts.reset(call.account(), *templateOf(call.server, name));
    accounts.store(call.account(), kUsed, used);
    beginCity(call.server, call.account());
    return ok();
}

Value nameTaken() {
    return ASObject::make({{"res", "fail"}, {"reason", "name unavailable"}, {"options", ASArray::make()}});
}

Value setName(Call& call) {
    const std::string name = call.newName("name");
    const auto most = static_cast<std::size_t>(call.server.definitions().common.maxNameLength);
    if (name.empty() || Utf::length(name) > most || !call.server.accounts.rename(call.account(), name))
        return nameTaken();
    return ASObject::make({{"res", "ok"}, {"name", name}});
}

Value checkUniqueName(Call& call) {
    const std::string name = call.newName("name");
    Accounts& accounts = call.server.accounts;
    return accounts.idOfName(name) || !accounts.isFree(name, call.account()) ? nameTaken() : ok();
}

Value getUserIDByName(Call& call) {
    const std::optional<std::string> id = call.server.accounts.idOfName(call.name("name"));
    if (!id) return ASObject::make({{"res", "fail"}});
    return ASObject::make({{"res", "ok"}, {"userID", *id}});
}

Value getPublicUserDetails(Call& call) {
    const std::string id = call.name("userID");
    if (!call.server.accounts.exists(id) && !Clans::isNeighbour(id)) throw Refused{"there is no such player"};
    Clans clans{call.server.accounts, call.server.definitions().common};
    const ObjectRef shown = clans.publicDetails(id);
    shown->put("clanID", clans.clanOf(id));
    return ASObject::make({{"details", ASObject::make({{"userDetails", shown}})}});
}

Value setCookie(Call& call) {
    ObjectRef cookies = call.server.accounts.section(call.account(), "cookies");
    const std::string cookie = call.name("cookie");
    call.expectKey(cookie);
    cookies->put(cookie, Date::currentTimeSecs());
    call.server.accounts.store(call.account(), "cookies", cookies);
    return ok();
}

// Changes one value of the player's details.
Value setDetail(Call& call, const char* key, const Value& value) {
    ObjectRef details = call.server.accounts.section(call.account(), "userDetails");
    details->put(key, value);
    call.server.accounts.store(call.account(), "userDetails", details);
    return ok();
}

Value addSeenPopup(Call& call) {
    const ObjectRef details = call.server.accounts.section(call.account(), "userDetails");
    const ArrayRef seen =
        details->get("seenPopups").isArray() ? details->get("seenPopups").as<ArrayRef>() : ASArray::make();
    const std::string popup = call.name("seenPopup");
    if (!seen->contains(popup)) seen->push(popup);
    constexpr std::int32_t kMost = 200; // whoever looks at his clan reads them all
    while (seen->length() > kMost) seen->removeAt(0);
    return setDetail(call, "seenPopups", seen);
}

Value setLastReviewRequest(Call& call) {
    return setDetail(call, "lastReviewRequest", call.number("lastReviewRequest"));
}

// The thanks come once.
Value didReviewApp(Call& call) {
    Accounts& accounts = call.server.accounts;
    const ObjectRef cookies = accounts.section(call.account(), "cookies");
    if (cookies->hasOwnProperty("didReviewApp")) return ok();
    Player player = playerOf(call);
    if (const auto reward = player.expandReward("reward_review_app")) player.receive(reward->allRewards());
    player.save();
    cookies->put("didReviewApp", Date::currentTimeSecs());
    accounts.store(call.account(), "cookies", cookies);
    return ok();
}

Value cantConnect(Call&) { return ASObject::make({{"fail", "not available"}}); }
Value initialLoop(Call&) { return ASObject::make({{"loop", "ca"}}); }

} // namespace

const std::vector<Command> userCommands = {
    {"user/login", false, login},
    {"debug/resetaccount", true, resetAccount},
    {"user/setname", true, setName},
    {"user/checkuniquename", true, checkUniqueName},
    {"user/getuseridbyname", true, getUserIDByName},
    {"user/getpublicuserdetails", true, getPublicUserDetails},
    {"user/setcookie", true, setCookie},
    {"user/addseenpopup", true, addSeenPopup},
    {"user/setlastreviewrequest", true, setLastReviewRequest},
    {"user/didreviewapp", true, didReviewApp},
    {"user/connect*", true, cantConnect},
    {"user/getinitialloop", true, initialLoop},
};

} // namespace localserver
