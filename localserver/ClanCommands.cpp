// Clans and chat. What somebody may not do is refused in words: his screen may be older than the clan.
#include "core/Strings.h"
#include "core/Utf.h"
#include "localserver/Clans.h"
#include "localserver/Commands.h"
#include "localserver/Definitions.h"

namespace localserver {

using namespace QuenCore;

namespace {

Clans clansOf(Call& call) { return {call.server.accounts, call.server.definitions().common}; }

Value failure(const std::string& reason) { return ASObject::make({{"res", "fail"}, {"reason", reason}}); }

ObjectRef channelObject(Clans& clans, const std::string& clan) {
    const Value details = clans.describe(clan)->get("details");
    return Channels::describe(clans.channelOf(clan), details.object()->get("name").ToString());
}

// The player's clan after a change; with its channel when he is new there.
Value ownClan(Call& call, Clans& clans, const std::string& refusal, bool isNew = false) {
    if (!refusal.empty()) return failure(refusal);
    const std::string clan = clans.clanOf(call.account());
    const ObjectRef reply = clans.describe(clan);
    if (isNew) reply->put("channel", channelObject(clans, clan));
    return reply;
}

Clans::Look lookOf(Call& call) {
    const auto privacy = enumOf(Clans::Privacy()).find(call.text("privacy"));
    if (!privacy) throw BadRequest{"there is no such privacy"};
    return {call.text("description"), call.text("region"), call.text("crest"), Clans::Privacy(*privacy)};
}

// Everybody reads it: nothing but a language of the game.
std::string languageOf(Call& call) {
    const std::string& code = call.text("locale");
    return call.server.definitions().common.supportedLanguages.hasOwnProperty(code) ? code : "";
}

Value createClan(Call& call) {
    Clans clans = clansOf(call);
    return ownClan(call, clans, clans.found(call.account(), call.newName("name"), languageOf(call), lookOf(call)),
                   true);
}
Value joinClan(Call& call) {
    Clans clans = clansOf(call);
    return ownClan(call, clans, clans.join(call.account(), call.name("clanID")), true);
}
// For the makers: by name, and wherever it must be asked, it is.
Value debugJoinClan(Call& call) {
    Clans clans = clansOf(call);
    const std::string clan = clans.idOf(call.name("clanName"));
    if (clans.join(call.account(), clan).empty()) return ownClan(call, clans, "", true);
    const std::string refusal = clans.request(call.account(), clan);
    return refusal.empty() ? Value(ASObject::make({{"res", "ok"}, {"clanID", clan}})) : failure(refusal);
}
Value requestJoinClan(Call& call) {
    const std::string refusal = clansOf(call).request(call.account(), call.name("clanID"));
    return refusal.empty() ? ok() : failure(refusal);
}
Value leaveClan(Call& call) {
    const std::string refusal = clansOf(call).leave(call.account());
    return refusal.empty() ? ok() : failure(refusal);
}
Value answerJoinRequest(Call& call) {
    Clans clans = clansOf(call);
    const bool isApproved = Strings::toLower(call.text("isApproved")) == "true";
    return ownClan(call, clans, clans.answer(call.account(), call.number("requestTimestamp"), isApproved));
}
Value changeClanSettings(Call& call) {
    Clans clans = clansOf(call);
    return ownClan(call, clans, clans.change(call.account(), lookOf(call)));
}
Value promoteMember(Call& call) {
    Clans clans = clansOf(call);
    return ownClan(call, clans, clans.changeRank(call.account(), call.name("targetMember"), 1));
}
Value demoteMember(Call& call) {
    Clans clans = clansOf(call);
    return ownClan(call, clans, clans.changeRank(call.account(), call.name("targetMember"), -1));
}
Value kickMember(Call& call) {
    Clans clans = clansOf(call);
    return ownClan(call, clans, clans.dismiss(call.account(), call.name("targetMember")));
}
Value getClanInfo(Call& call) {
    const ObjectRef clan = clansOf(call).describe(call.name("clanID"));
    return clan ? Value(clan) : failure("there is no such clan");
}
Value pollJoinRequests(Call& call) {
    Clans clans = clansOf(call);
    clans.neighboursAct(call.account());
    const Value answer = clans.clanOf(call.account()).empty() ? ok() : ownClan(call, clans, "", true);
    answer.object()->put("joinRequests", Value::box(clans.requestsOf(call.account())));
    return answer;
}
Value searchClans(Call& call) {
    const bool excludeFull = Strings::toLower(call.text("excludeFull")) == "true";
    return ASObject::make(
        {{"res", "ok"}, {"hits", clansOf(call).find(call.text("searchString"), excludeFull, call.number("page"))}});
}
Value getSuggestedClans(Call& call) { return ASObject::make({{"res", "ok"}, {"hits", clansOf(call).suggested()}}); }

// ---- chat

// Everybody's channels are open to him, his clan's, and those that are named by him and another player: if the other
// one comes first there, once he has written.
bool mayUse(Call& call, const std::string& channel) {
    if (channel.starts_with("local_"))
        return call.server.definitions().common.supportedLanguages.hasOwnProperty(channel.substr(6));
    const auto line = channel.find('_');
    if (line != std::string::npos) {
        const std::string one = channel.substr(0, line), other = channel.substr(line + 1);
        return (one == call.account() && call.server.accounts.exists(other)) ||
               (other == call.account() && !Channels(call.server.accounts.database()).isEmpty(channel));
    }
    Clans clans = clansOf(call);
    const std::string own = clans.clanOf(call.account());
    return !own.empty() && clans.channelOf(own) == channel;
}

Value getUserChannels(Call& call) { return channelsOf(call.server, call.account()); }

Value getChatMessages(Call& call) {
    const std::string channel = call.name("channel");
    Channels channels(call.server.accounts.database());
    const std::int64_t after = call.number("lastTime");
    return mayUse(call, channel) ? channels.messages(channel, after)
                                 : channels.farewells(channel, after, call.account());
}

// He reads it in his language: the game has it among its texts.
constexpr const char* kTooFast = "Let the others read first.\nYou can write again in a minute.";

// Says why it isn't written; empty: it is.
std::string post(Call& call, const std::string& channel) {
    const std::string& text = call.text("message");
    const auto most = static_cast<std::size_t>(call.server.definitions().common.chatDefs.maxCharsPerMsg);
    const std::string id = call.newId("kTypeChat");
    if (Strings::trim(text).empty() || Utf::length(text) > most) return "the message is empty or too long";
    if (!call.server.accounts.hasRoom()) return "the disk is full";
    if (!call.server.mayWrite(call.account(), channel)) return kTooFast;
    Channels(call.server.accounts.database())
        .post(channel, {.id = id,
                        .user = call.account(),
                        .name = call.server.accounts.nameOf(call.account()),
                        .text = text,
                        .locale = languageOf(call)});
    return "";
}

Value postChatMessage(Call& call) {
    const std::string channel = call.name("channel");
    const std::string refusal = mayUse(call, channel) ? post(call, channel) : "this channel isn't open to you";
    const ObjectRef reply = ASObject::make({{"res", refusal.empty() ? "success" : "fail"}});
    if (refusal == kTooFast) reply->put("ban", refusal);
    return reply;
}

Value createPrivateChannel(Call& call) {
    const std::string other = call.name("secondUser");
    if (!call.server.accounts.exists(other) || other == call.account()) return failure("there is no such player");
    const std::string channel = call.account() + "_" + other;
    if (const std::string refusal = post(call, channel); !refusal.empty()) return failure(refusal);
    Channels channels(call.server.accounts.database());
    channels.openPrivate(channel, call.account(), other);
    return ASObject::make({{"res", "ok"},
                           {"channel", Channels::describe(channel, channel, true)},
                           {"messages", channels.messages(channel, 0)}});
}

// There are no others than those above.
Value joinChatChannel(Call& call) {
    const std::string channel = call.name("channel");
    if (!mayUse(call, channel)) return failure("this channel isn't open to you");
    return ASObject::make({{"res", "ok"}, {"channel", Channels::describe(channel, channel)}});
}

} // namespace

Value channelsOf(Server& server, const std::string& account) {
    ASMap<std::string, ObjectRef> channels; // private ones are named by two players: too many for keys of an object
    for (const auto& [code, language] : server.definitions().common.supportedLanguages) {
        const std::string id = "local_" + std::string(code);
        channels.put(id, Channels::describe(id, language.name.view()));
    }
    Clans clans{server.accounts, server.definitions().common};
    if (const std::string clan = clans.clanOf(account); !clan.empty())
        channels.put(clans.channelOf(clan), channelObject(clans, clan));
    for (const std::string& id : Channels(server.accounts.database()).privateOnes(account))
        channels.put(id, Channels::describe(id, id, true));
    return ASObject::make(
        {{"res", "ok"}, {"channels", Value::box(std::move(channels))}, {"checkTime", Date::currentTimeMillis()}});
}

void addClan(Server& server, const std::string& account, ASObject& login) {
    Clans clans{server.accounts, server.definitions().common};
    const std::string clan = clans.clanOf(account);
    const Value& stored = login.get("userDetails");
    const ObjectRef details = stored.isObject() ? stored.object()->shallowClone() : ASObject::make();
    details->put("clanID", clan);
    details->put("joinRequests", Value::box(clans.requestsOf(account)));
    login.put("userDetails", details);
    if (!clan.empty()) login.put("clan", clans.describe(clan));
    login.put("channels", channelsOf(server, account));
}

const std::vector<Command> clanCommands = {
    {"clan/createclan", true, createClan},
    {"clan/joinclan", true, joinClan},
    {"debug/debugjoinclan", true, debugJoinClan},
    {"clan/requestjoinclan", true, requestJoinClan},
    {"clan/leaveclan", true, leaveClan},
    {"clan/answerjoinrequest", true, answerJoinRequest},
    {"clan/changeclansettings", true, changeClanSettings},
    {"clan/promotemember", true, promoteMember},
    {"clan/demotemember", true, demoteMember},
    {"clan/kickmember", true, kickMember},
    {"clan/getclaninfo", true, getClanInfo},
    {"clan/polljoinrequests", true, pollJoinRequests},
    {"clan/searchclans", true, searchClans},
    {"clan/getsuggestedclans", true, getSuggestedClans},
    {"chat/getuserchannels", true, getUserChannels},
    {"chat/getchatmessages", true, getChatMessages},
    {"chat/postchatmessage", true, postChatMessage},
    {"chat/createprivatechannel", true, createPrivateChannel},
    {"chat/joinchatchannel", true, joinChatChannel},
};

} // namespace localserver
