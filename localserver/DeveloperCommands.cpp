// What the makers' screens change in an account, as the client has done it already. The gateway refuses all of "debug/"
// that needs a session on a server for players.
#include "core/Log.h"
#include "localserver/City.h"
#include "localserver/Commands.h"
#include "localserver/ErrorReports.h"
#include "localserver/Newcomers.h"
#include "localserver/Player.h"
#include "shooter/defs/ShooterCampaigns.h"

namespace localserver {

using namespace QuenCore;

namespace {

ObjectRef objectOf(const Call& call, const char* argument) {
    const Value value = call.json(argument);
    if (!value.isObject()) throw BadRequest{std::string(argument) + " is no object"};
    return value.as<ObjectRef>();
}

// All of them: what isn't named becomes 0.
Value setCurrency(Call& call) {
    const auto amounts = ZOLCore::CurrencySet::createFromObject(objectOf(call, "currency").get());
    const ObjectRef details = call.server.accounts.section(call.account(), "userDetails");
    auto balances = ZOLCore::CurrencyData::createFromObject(details.get());
    balances.setCurrencySet(amounts, call.server.definitions().common.currencyDef, Date::currentTimeSecs());
    details->mergeWith(balances.toJSONObject().get());
    call.server.accounts.store(call.account(), "userDetails", details);
    return ok();
}

Value giveItems(Call& call) {
    ZOL::RewardSet gift;
    gift.items = itemsOf(call, "items");
    Player player = playerOf(call);
    player.receive(gift);
    player.save();
    return ok();
}

// ---- cards

Value addCardXP(Call& call) {
    const std::string type = call.name("card");
    Player player = playerOf(call);
    if (!player.card(type)) throw Refused{"the account has no card " + type};
    static_cast<ZOL::RewardedPlayer&>(player).addCardXP(type, call.number("xp"));
    player.save();
    return ok();
}

Value unlockAllCards(Call& call) {
    const ObjectRef cards = call.server.accounts.section(call.account(), "battleCards");
    for (const std::string& type : call.server.definitions().units.getCardTypes())
        if (!cards->hasOwnProperty(type)) cards->put(type, ASObject::make({{"xp", 0}, {"evo", 0}, {"rarity", 0}}));
    call.server.accounts.store(call.account(), "battleCards", cards);
    return ok();
}

Value setXPForAllCards(Call& call) {
    const ObjectRef cards = call.server.accounts.section(call.account(), "battleCards");
    for (const auto& [type, card] : *cards)
        if (card.isObject()) card.object()->put("xp", call.number("xp"));
    call.server.accounts.store(call.account(), "battleCards", cards);
    return ok();
}

// ---- missions

Value unlockMission(Call& call) {
    Player player = playerOf(call);
    const auto& defs = call.server.definitions().shooter;
    if (ZOL::ShooterCampaigns::unlock(call.name("missionID"), defs, player.shooterMissions).empty())
        throw Refused{"there is no such mission"};
    player.save();
    return ok();
}

// The player's latest one, as his game has recorded it.
Value getViewSimReplay(Call& call) {
    const ObjectRef reply = ok().as<ObjectRef>();
    const auto last = call.server.replays.find(call.account());
    if (last != call.server.replays.end()) reply->put("dbgReplay", ASObject::make({{"replayID", last->second}}));
    return reply;
}

// ---- people

Value addVillagerXP(Call& call) {
    City city(call);
    for (const Value& villager : *city.villagers) city.addExperience(*villager.object(), call.number("xp"));
    city.save();
    return ok();
}

Value resetVillagerDesc(Call& call) {
    City city(call);
    for (const Value& villager : *city.villagers) describe(*villager.object(), call.server.chance);
    city.save();
    return ok();
}

Value logMessageToDump(Call& call) {
    keepDump(call);
    return ok();
}

} // namespace

const std::vector<Command> developerCommands = {
    {"debug/setcurrency", true, setCurrency},
    {"debug/giveitems", true, giveItems},
    {"debug/debugaddcardxp", true, addCardXP},
    {"debug/unlockallcards", true, unlockAllCards},
    {"debug/setxpforallcards", true, setXPForAllCards},
    {"debug/debugunlockmission", true, unlockMission},
    {"battle/getviewsimreplay", true, getViewSimReplay},
    {"debug/addvillagerxp", true, addVillagerXP},
    {"debug/resetvillagerdesc", true, resetVillagerDesc},
    {"debug/logmessagetodump", false, logMessageToDump},
};

} // namespace localserver
