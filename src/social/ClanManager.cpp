#include "social/ClanManager.h"

#include "core/Date.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "defs/CommonDefs.h"
#include "net/ServerClock.h"
#include "net/ServerKeys.h"
#include "net/UserSettings.h"
#include "player/UserManager.h"
#include "social/ChatManager.h"

#include <algorithm>

namespace ZolCore::Clan {

using ZOL::ChatManager;
using ZOL::Gateway;
using ZOL::ServerClock;
using ZOL::UserManager;
using ZOL::UserSettings;
using ClanKey = ZOL::Server::DBClan;

namespace {

constexpr const char* kGetClanInfo = "clan/getClanInfo"; // of any clan: it doesn't say who asks

// Null, with the reason in the log, when the reply doesn't describe one.
ClanInfoPtr readClan(const ObjectRef& reply, std::int64_t time) {
    try {
        return std::make_shared<const ClanInfo>(*reply, time);
    } catch (const Error& error) {
        Log::Error(std::string("The clan can't be read: ") + error.what());
        return nullptr;
    }
}

} // namespace

void ClanManager::Init() { ChatManager::instance()->onSystemMessageReceived.add(this, &ClanManager::onSystemMessage); }

void ClanManager::initLogin(const ASObject& login) {
    // The game has loaded since: what has happened in the clan meanwhile isn't in this record.
    const Value& channels = login.get("channels");
    const std::int64_t now = ServerClock::getOffsetNowMS();
    const std::int64_t asOf = channels.isObject() ? channels.object()->getLong("checkTime", now) : now;
    if (const Value& clan = login.get("clan"); clan.isObject())
        if (const ClanInfoPtr info = readClan(clan.as<ObjectRef>(), asOf)) storeClanInfo(info);
    if (const Value& details = login.get("userDetails"); details.isObject()) readRequests(*details.object());
}

void ClanManager::readRequests(const ASObject& reply) {
    const Value& requests = reply.get("joinRequests");
    if (!requests.isObject()) return;
    pendingJoinRequests.clear();
    for (const auto& [clanID, request] : *requests.object()) pendingJoinRequests.emplace_back(clanID);
}

// ---- the server

PromisePtr ClanManager::send(const std::string& command, ZOL::CallArgs args, OnReply onSuccess) {
    const DeferredPtr done = Deferred::create();
    const auto refused = [this, command, done](const Value& result) {
        _cachedSuggestedClans = nullptr; // it may have offered what is no longer there
        const Value reason = result.isObject() ? result.object()->get("reason") : Value();
        Log::Error(command + " failed: " + (reason.isText() ? reason.ToString() : "Unknown Reason"));
        done->reject();
    };
    if (command != kGetClanInfo) args.insert(args.begin(), {"userID", Gateway::instance()->getUserID()});
    Gateway::instance()->call(
        command, args,
        [=, onSuccess = std::move(onSuccess)](ZOL::GatewayCall& call, const Value& result) {
            if (!result.isObject() || result.object()->get("res") != Value("ok")) return refused(result);
            const std::int64_t answered = call.serverTime > 0 ? call.serverTime : ServerClock::getOffsetNowMS();
            if (onSuccess) onSuccess(result.as<ObjectRef>(), result.object()->getLong("checkTime", answered));
            done->resolve();
        },
        [=](ZOL::GatewayCall&, const Value& result) { refused(result); });
    return done;
}

PromisePtr ClanManager::createClan(const std::string& name, const std::string& desc, ClanPrivacy privacy,
                                   const std::string& region, const std::string& crest) {
    return send("clan/createClan",
                {{"name", name},
                 {"description", desc},
                 {"region", region},
                 {"crest", crest},
                 {"locale", UserSettings::getLanguage()},
                 {"privacy", nameOf(privacy)}},
                [this](const ObjectRef& reply, std::int64_t time) { becomeMember(reply, time); });
}

PromisePtr ClanManager::joinClan(const std::string& clanID) {
    return send("clan/joinClan", {{"clanID", clanID}},
                [this](const ObjectRef& reply, std::int64_t time) { becomeMember(reply, time); });
}

PromisePtr ClanManager::debugJoinClan(const std::string& clanName) {
    return send("debug/debugJoinClan", {{"clanName", clanName}}, [this](const ObjectRef& reply, std::int64_t time) {
        if (reply->hasOwnProperty("details"))
            becomeMember(reply, time);
        else if (reply->hasOwnProperty("clanID"))
            pendingJoinRequests.push_back(reply->get("clanID").ToString());
    });
}

PromisePtr ClanManager::requestJoinClan(const std::string& clanID) {
    return send("clan/requestJoinClan", {{"clanID", clanID}},
                [this, clanID](const ObjectRef&, std::int64_t) { pendingJoinRequests.push_back(clanID); });
}

PromisePtr ClanManager::leaveClan() {
    return send("clan/leaveClan", {}, [this](const ObjectRef&, std::int64_t) { forgetClan(); });
}

PromisePtr ClanManager::answerJoinRequest(std::int64_t timestamp, bool isApproved) {
    return send("clan/answerJoinRequest",
                {{"clanID", currentClanID}, {"requestTimestamp", timestamp}, {"isApproved", isApproved}},
                [this](const ObjectRef& reply, std::int64_t time) { storeClanInfo(readClan(reply, time)); });
}

PromisePtr ClanManager::changeClanSettings(const std::string& newDesc, ClanPrivacy newPrivacy,
                                           const std::string& newRegion, const std::string& crest) {
    return send("clan/changeClanSettings",
                {{"clanID", currentClanID},
                 {"description", newDesc},
                 {"privacy", nameOf(newPrivacy)},
                 {"region", newRegion},
                 {"crest", crest}},
                [this, crest](const ObjectRef& reply, std::int64_t time) {
                    // The player sees what he has chosen, whatever others make of it.
                    if (const Value& details = reply->get("details"); details.isObject())
                        details.object()->put("crest", crest);
                    storeClanInfo(readClan(reply, time));
                });
}

PromisePtr ClanManager::changeMember(const char* command, const ClanMember& member) {
    return send(command, {{"clanID", currentClanID}, {"targetMember", member.userID}},
                [this](const ObjectRef& reply, std::int64_t time) { storeClanInfo(readClan(reply, time)); });
}

void ClanManager::getClanInfo(const std::string& clanID, const std::function<void(const ClanInfoPtr&)>& onInfo) {
    send(kGetClanInfo, {{"clanID", clanID}}, [onInfo](const ObjectRef& reply, std::int64_t time) {
        onInfo(readClan(reply, time));
    })->fail([onInfo] { onInfo(nullptr); });
}

PromisePtr ClanManager::refreshClan() {
    const DeferredPtr done = Deferred::create();
    getClanInfo(currentClanID, [this, done](const ClanInfoPtr& info) {
        if (!info || info->details.id != currentClanID) { // he has gone meanwhile
            done->reject();
            return;
        }
        storeClanInfo(info);
        done->resolve();
    });
    return done;
}

// ---- looking for one

void ClanManager::searchClans(const std::string& searchString, std::int32_t page) {
    _lastSearch = searchString;
    send("clan/searchClans", {{"searchString", searchString}, {"excludeFull", false}, {"page", page}},
         [=, this](const ObjectRef& reply, std::int64_t) { tellFound(searchString, *reply); })
        ->fail([=, this] { tellFound(searchString, *ASObject::make()); }); // whoever has asked goes on
}

void ClanManager::getSuggestedClans(std::int32_t page) {
    _lastSearch.clear();
    const std::int64_t now = Date::currentTimeMillis();
    const std::int64_t lifetime = ZOL::CommonDefs::instance()->clanDefs.minSuggestedClansSeconds * 1000;
    if (_cachedSuggestedClans && now - _lastSuggestedClanSearch <= lifetime)
        return onClanSearchReturned(*_cachedSuggestedClans);
    _lastSuggestedClanSearch = now;
    send("clan/getSuggestedClans", {{"locale", UserSettings::getLanguage()}, {"page", page}},
         [this](const ObjectRef& reply, std::int64_t) {
             _cachedSuggestedClans = reply;
             tellFound("", *reply);
         })
        ->fail([this] { tellFound("", *ASObject::make()); });
}

// Unless somebody has looked for others by then.
void ClanManager::tellFound(const std::string& searchString, const ASObject& clans) {
    if (searchString == _lastSearch) onClanSearchReturned(clans);
}

// ---- the player's own

ClanPermissions ClanManager::permissions() const {
    return {ZOL::CommonDefs::instance()->clanPermissions, thisMember ? thisMember->rank : ClanRank::NotInClan};
}

void ClanManager::storeClanInfo(const ClanInfoPtr& clanInfo) {
    if (!clanInfo) return;
    _clanCacheTime = clanInfo->asOf;
    if (!clanInfo->clanMemberMap[UserManager::user->userID()]) return forgetClan(); // he was sent away
    currentClanID = clanInfo->details.id;
    currentClanInfo = clanInfo;
    thisMember = clanInfo->clanMemberMap[UserManager::user->userID()];
    onClanChanged();
}

void ClanManager::forgetClan() {
    if (!currentClanID.empty()) ChatManager::instance()->forgetChannel(Strings::toLower(currentClanID));
    currentClanID.clear();
    currentClanInfo = nullptr;
    thisMember = nullptr;
    UserManager::user->clanID.clear();
    onClanChanged();
}

void ClanManager::becomeMember(const ObjectRef& reply, std::int64_t time) {
    const ClanInfoPtr info = readClan(reply, time);
    if (!info) return;
    UserManager::user->clanID = info->details.id;
    ChatManager::instance()->processJoinChannelResult(Value(reply));
    storeClanInfo(info);
}

void ClanManager::onUpdate(float dt) {
    constexpr float kPollPeriod = 5; // s
    if (!currentClanID.empty() || pendingJoinRequests.empty()) return;
    _pollTimer += dt;
    if (_pollTimer < kPollPeriod) return;
    _pollTimer = 0;
    send("clan/pollJoinRequests", {}, [this](const ObjectRef& reply, std::int64_t time) {
        readRequests(*reply);
        if (reply->hasOwnProperty("details") && currentClanID.empty()) becomeMember(reply, time);
    });
}

// Whatever happens in the clan is told in its channel.
void ClanManager::onSystemMessage(const ZOL::ChatMessage& message) {
    if (currentClanID.empty() || message.id != Strings::toLower(currentClanID) || message.time <= _clanCacheTime)
        return;
    if (message.msg == ClanKey::kChatMessage_userLeft &&
        message.meta->get("userID") == Value(UserManager::user->userID())) {
        forgetClan(); // he was sent away, and perhaps there is no such clan any more
        return;
    }
    _latestNews = message.time;
    followClan();
}

// One question at a time: an answer tells all that has happened until then. Else a stranger who joins and leaves
// without end would have all members' games ask for nothing but that, and the server would have no time for others.
void ClanManager::followClan() {
    if (currentClanID.empty() || std::exchange(_isFollowing, true)) return;
    refreshClan()->always([this, known = _latestNews] {
        _isFollowing = false;
        if (_latestNews != known && _latestNews > _clanCacheTime) followClan();
    });
}

} // namespace ZolCore::Clan
