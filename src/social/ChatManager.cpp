/*
 * Keeps the player's chat channels and their messages in step with the server by polling. Replies
 * that bring channels go through storeChannel into `channels`. onUpdate then asks for news of the
 * subscribed ones, and mergeMessages sorts what comes into a channel's `messages` and calls its
 * listeners. A message written here waits in `pendingMessages` until the server has confirmed it
 * and a merge clears it away, or until a refusal takes it back. init has to run first, since
 * onUpdate does nothing before it. The channel looked at last is remembered in the preferences,
 * and the manager listens to it itself.
 */
#include "social/ChatManager.h"

#include "client/Shell.h"
#include "core/Convert.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/NumberText.h"
#include "core/Reflect.h"
#include "core/Strings.h"
#include "defs/CommonDefs.h"
#include "net/ServerClock.h"
#include "net/ServerKeys.h"
#include "net/UserSettings.h"
#include "platform/engine/Preferences.h"
#include "player/UserManager.h"
#include "social/FriendsManager.h"

#include <algorithm>

namespace ZOL {

DESCRIBE(ChatMessage, FIELD(id), FIELD(messageID), FIELD(time), FIELD(loc), FIELD(meta), FIELD(msg), FIELD(name),
         FIELD(user));
// Messages, listeners, `refreshing` and `lastRefreshTime` aren't listed, so a reply about a known
// channel leaves them as they are.
DESCRIBE(ChatChannel, FIELD(id), FIELD(nameFull), FIELD(created), FIELD(updated), FIELD(owner), FIELD(lastMsgUser),
         FIELD(lastMsgName), FIELD(lastMsg), FIELD(groupMsg), FIELD(privateRoom));

namespace {

constexpr const char* kLastGroupKey = "lastGroup";
constexpr const char* kLastReadKey = "lastGroupRead"; // the time of its newest message that the player has seen

// The object still belongs to `result` and can be used only while that lives. The answer to a post
// says "success" instead of "ok", so it doesn't go through here.
const ASObject* okReply(const Value& result) {
    return result.isObject() && result.object()->get("res") == Value("ok") ? result.object() : nullptr;
}

} // namespace

// ---- a message

ChatMessage::ChatMessage(const ASObject& serverObject) {
    Json::reflectJson(serverObject, *this);
    // isHandled reads through `meta` without a check, so it must not stay null.
    if (!meta) meta = ASObject::make();
    // These flags aren't among the described fields, so they have to be worked out after the
    // reflection has filled in `user`.
    isSystemMessage = user == kSystem;
    isSelfMessage = user == UserManager::user->userID();
    isSaved = true;
}

ChatMessage::ChatMessage(std::string channel, std::string text, SGuid newID)
    : id(std::move(channel)), messageID(std::move(newID)), time(ServerClock::getOffsetNowMS()),
      loc(UserSettings::getLanguage()), msg(std::move(text)), name(UserManager::user->name),
      user(UserManager::user->userID()), isSelfMessage(true) {
    constexpr std::size_t kNameless = 8; // letters of the id
    // A user "abcdef123456" without a name is shown as "abcdef12"; a shorter id is taken whole.
    if (name.empty()) name = user.substr(0, kNameless);
}

bool ChatMessage::isHandled() const { return Convert::toBool(meta->get(Server::DBClan::kChatMeta_handled)); }

// ---- channels

void ChatManager::init(const Value& chatChannels) {
    _initialized = true;
    // The login's channels must be stored before followLastChannel runs: getLastChannel gives an
    // empty id for a channel that isn't in `channels`, and then nothing would be followed.
    processChatChannelResult(chatChannels);
    refreshUserChannels();
    followLastChannel();
}

void ChatManager::onUpdate(float dt) {
    const auto common = CommonDefs::instance(); // null while the game starts over
    if (!_initialized || !common) return;
    _refreshTime += dt;
    // The rate has to be exceeded, and what is over is dropped: with a rate of 5 and frames of 2,
    // the poll comes at 6 and counting starts again at 0.
    if (_refreshTime <= common->chatDefs.chatRefreshRate) return;
    // The loop walks a copy, because callbacks of a refresh may subscribe or unsubscribe and so
    // change the list. A channel whose request is still open waits for the next round.
    for (const std::string& channel : std::vector(_subscribedChannels))
        if (!isChannelRefreshing(channel)) refreshChannelMessages(channel);
    _refreshTime = 0;
}

ChatManager::ChannelPtr ChatManager::storeChannel(const ASObject& channelObject) {
    const std::string id = channelObject.get("id").ToString();
    ChannelPtr channel = channels[id];
    // A known channel keeps its object, since open requests hold on to it and its messages and
    // listeners would be lost with it.
    if (!channel) channel = channels.put(id, std::make_shared<ChatChannel>());
    Json::reflectJson(channelObject, *channel);
    // For "u1_u2", where u1 is a friend named Fox and u2 isn't among the friends, the names become
    // "Fox, Unknown". This has to follow the reflection, which brings the raw ids.
    if (channel->privateRoom) { // its name is made of the two users' ids
        std::string names;
        for (const std::string_view user : Strings::split(channel->nameFull, '_')) {
            const auto* known = FriendsManager::instance()->friends.find(user);
            names += (names.empty() ? "" : ", ") + (known ? known->name : std::string("Unknown"));
        }
        // The 7 below is the length of "{names}". A text without that placeholder is shown as it
        // is, without names.
        channel->nameFull = Shell::text("private_channel_name");
        if (const auto place = channel->nameFull.find("{names}"); place != std::string::npos)
            channel->nameFull.replace(place, 7, names);
    }
    return channel;
}

bool ChatManager::processChatChannelResult(const Value& result) {
    const ASObject* reply = okReply(result);
    if (!reply) return false;
    // A reply without channels still counts as a good one, and channels that it doesn't mention
    // stay.
    if (const Value& list = reply->get("channels"); list.isObject())
        for (const auto& [id, channel] : *list.object())
            if (channel.isObject()) storeChannel(*channel.object());
    // refreshUserChannels sends this as `lastTime`. A reply without a time keeps the old one.
    lastChannelCheckTime = reply->getLong("checkTime", lastChannelCheckTime);
    return true;
}

bool ChatManager::processJoinChannelResult(const Value& result) {
    const ASObject* reply = okReply(result);
    if (!reply || !reply->get("channel").isObject()) return false;
    storeChannel(*reply->get("channel").object());
    return true;
}

PromisePtr ChatManager::refreshUserChannels() {
    const DeferredPtr done = Deferred::create();
    Gateway::instance()->callAsUser(
        "chat/getUserChannels", {{"lastTime", lastChannelCheckTime}},
        [=, this](GatewayCall&, const Value& result) {
            processChatChannelResult(result) ? done->resolve() : done->reject();
        },
        [=](GatewayCall&, const Value&) { done->reject(); });
    return done;
}

// ---- messages

ChatChannel::MessageUpdatedHandler::Key ChatManager::subscribeToChannel(const std::string& channel,
                                                                        OnMessages handler) {
    if (std::ranges::find(_subscribedChannels, channel) == _subscribedChannels.end())
        _subscribedChannels.push_back(channel);
    // For an unknown channel this is rejected, the handler isn't kept and the caller gets an empty
    // key. The name stays in the list, though, so polling begins once the channel has been stored.
    refreshChannelMessages(channel);
    const ChannelPtr known = channels[channel];
    return known ? known->onMessagesUpdated.add(std::move(handler)) : ChatChannel::MessageUpdatedHandler::Key();
}

void ChatManager::unsubscribeToChannel(const std::string& channel, const ChatChannel::MessageUpdatedHandler::Key& key) {
    const ChannelPtr known = channels[channel];
    if (!known) return;
    known->onMessagesUpdated.remove(key);
    // Polling goes on as long as one listener is left.
    if (known->onMessagesUpdated.empty()) std::erase(_subscribedChannels, channel);
}

std::optional<std::vector<ChatMessagePtr>> ChatManager::getChatMessages(std::string_view channel) const {
    const ChannelPtr known = channels[channel];
    if (!known) return std::nullopt;
    // The list is a copy, but the messages in it are shared, so a later change of `isSaved` shows
    // in them too.
    std::vector<ChatMessagePtr> all = known->messages;
    // One that has come back from the server can wait here for its confirmation.
    for (const ChatMessagePtr& message : known->pendingMessages)
        if (std::ranges::find(all, message) == all.end()) all.push_back(message);
    return all;
}

PromisePtr ChatManager::refreshChannelMessages(const std::string& channel) {
    const DeferredPtr done = Deferred::create();
    const ChannelPtr asked = channels[channel];
    if (!asked) return done->reject();
    // Keeps onUpdate from asking again meanwhile. Both outcomes have to clear it, or the channel
    // would drop out of the polling. subscribeToChannel doesn't look at it, so requests can still
    // overlap.
    asked->refreshing = true;
    Gateway::instance()->callAsUser(
        "chat/getChatMessages", {{"channel", channel}, {"lastTime", asked->lastRefreshTime}},
        [=, this](GatewayCall&, const Value& result) {
            asked->refreshing = false;
            if (!result.isArray()) {
                done->reject();
                return;
            }
            // The channel is looked up again by its id: if the player has left it since the
            // request, the messages are dropped.
            mergeMessages(channel, *result.array());
            done->resolve();
        },
        [=](GatewayCall&, const Value&) {
            asked->refreshing = false;
            done->reject();
        });
    return done;
}

void ChatManager::mergeMessages(const std::string& channel, const ASArray& received) {
    const ChannelPtr known = channels[channel];
    // A poll that brings nothing ends here, without calling the listeners.
    if (!known || received.length() == 0) return;
    std::vector<ChatMessagePtr> fresh;
    for (const Value& element : received) {
        if (!element.isObject()) continue;
        // The greater time wins, so a late reply with older messages doesn't set the next request
        // back.
        known->lastRefreshTime = std::max(known->lastRefreshTime, element.object()->getLong("time", 0));
        const std::string id = element.object()->get("messageID").ToString();
        const auto sameID = [&id](const ChatMessagePtr& other) { return other->messageID.serverGuid() == id; };
        const auto own = std::ranges::find_if(known->pendingMessages, sameID);
        // Two requests that overlap bring the same ones. An answered request comes again, changed.
        const auto before = std::ranges::find_if(known->messages, sameID);
        // The player's own message moves over as the same object, which lets getChatMessages find
        // it in both lists by its pointer. It isn't added to `fresh`.
        if (own != known->pendingMessages.end()) {
            if (before == known->messages.end()) known->messages.push_back(*own);
        } else {
            auto message = std::make_shared<ChatMessage>(*element.object());
            // A system message stored with time 1000 is skipped when it comes again with 1000.
            // With 1500 it replaces the old one, moves to the end and is announced again. Other
            // messages are skipped whenever their id is known.
            if (before != known->messages.end() && (!message->isSystemMessage || (*before)->time == message->time))
                continue;
            // Erased before the push_back, which could make `before` invalid.
            if (before != known->messages.end()) known->messages.erase(before);
            known->messages.push_back(message);
            fresh.push_back(message);
            if (message->isSystemMessage) onSystemMessageReceived(*message);
        }
    }
    // One that was fetched before its post was confirmed isn't saved yet, so it stays pending
    // until a later merge.
    std::erase_if(known->pendingMessages, [](const ChatMessagePtr& message) { return message->isSaved; });
    // The chat lays all of them out when it opens: somebody who never stops writing would freeze everybody's game.
    constexpr std::ptrdiff_t kMost = 500;
    // Of 503 messages the first three go, in order of arrival.
    if (std::ssize(known->messages) > kMost)
        known->messages.erase(known->messages.begin(), known->messages.end() - kMost);
    known->messageUpdateTime = ServerClock::getOffsetNowMS();
    // `fresh` can be empty here, for instance when only the player's own message came back.
    known->onMessagesUpdated(*known, fresh);
}

// Hands back the channel so that the caller can tell its listeners; null when the player has left
// it.
ChatManager::ChannelPtr ChatManager::dropPending(const std::string& channel, const ChatMessagePtr& message) {
    const ChannelPtr known = channels[channel];
    if (known) std::erase(known->pendingMessages, message);
    return known;
}

PromisePtr ChatManager::postChatMessage(const std::string& channel, const std::string& message) {
    const DeferredPtr done = Deferred::create();
    const ChannelPtr known = channels[channel];
    if (!known) return done->reject();
    // The id made here goes along with the request, and mergeMessages recognises the message by it
    // when it is fetched.
    const auto posted = std::make_shared<ChatMessage>(channel, message, SGuid::newSGuid(SGuid::kTypeChat));
    known->pendingMessages.push_back(posted);
    known->messageUpdateTime = ServerClock::getOffsetNowMS();
    const auto takeBack = [=, this] {
        // Whoever shows it hears of its end.
        if (const ChannelPtr left = dropPending(channel, posted)) left->onMessagesUpdated(*left, {});
        done->reject();
    };
    Gateway::instance()->callAsUser(
        "chat/postChatMessage", {{"channel", channel}, {"message", message}, {"locale", UserSettings::getLanguage()}},
        [=](GatewayCall&, const Value& result) {
            const Value answer = result.isObject() ? result.object()->get("res") : Value();
            if (answer == Value("success")) {
                // The message isn't moved to `messages` here. The flag only allows the next merge
                // to clear it from the pending ones.
                posted->isSaved = true;
                done->resolve();
                return;
            }
            // `result.object()` can be used in the second branch, because only an object can have
            // given "fail".
            if (answer != Value("fail"))
                Log::Warn("result is null, this shouldn't happen");
            else if (const Value& ban = result.object()->get("ban"); ban.isText())
                onBanned(ban.ToString());
            takeBack();
        },
        [=](GatewayCall&, const Value&) { takeBack(); }, {posted->messageID});
    return done;
}

// ---- joining and leaving

PromisePtr ChatManager::createPrivateChannel(const std::string& secondUser, const std::string& message) {
    const DeferredPtr done = Deferred::create();
    const std::string id = UserManager::user->userID() + "_" + secondUser;
    ChannelPtr channel = channels[id];
    // The room exists here before the server answers, under an id such as "u1_u2". One that is
    // known already is used again.
    if (!channel) channel = channels.put(id, std::make_shared<ChatChannel>());
    channel->id = channel->nameFull = id;
    channel->created = channel->updated = ServerClock::getOffsetNowMS();
    channel->owner = UserManager::user->userID();
    // Holds back the polling of a room that the server may not know yet.
    channel->refreshing = true;
    const auto first = std::make_shared<ChatMessage>(id, message, SGuid::newSGuid(SGuid::kTypeChat));
    channel->pendingMessages.push_back(first);
    const auto failed = [=, this] {
        channel->refreshing = false;
        dropPending(id, first);
        done->reject();
    };
    Gateway::instance()->callAsUser(
        "chat/createPrivateChannel",
        {{"secondUser", secondUser}, {"message", message}, {"locale", UserSettings::getLanguage()}},
        [=, this](GatewayCall&, const Value& result) {
            const ASObject* reply = okReply(result);
            if (!reply || !reply->get("channel").isObject()) return failed();
            const ChannelPtr opened = storeChannel(*reply->get("channel").object());
            opened->refreshing = false;
            // Must come before the merge: nothing sets `isSaved` on `first`, so it would be
            // matched as pending and never cleared. This way the server's copy comes in as a new
            // message.
            std::erase(opened->pendingMessages, first);
            if (const Value& messages = reply->get("messages"); messages.isArray())
                mergeMessages(opened->id, *messages.array());
            done->resolve(Value(opened->id));
        },
        [=](GatewayCall&, const Value&) { failed(); }, {first->messageID});
    return done;
}

PromisePtr ChatManager::createChannel(const std::string& channel, const std::string& groupMsg,
                                      const std::string& type) {
    const DeferredPtr done = Deferred::create();
    Gateway::instance()->callAsUser(
        "chat/createChannel", {{"channel", channel}, {"groupMsg", groupMsg}, {"channelType", type}},
        [=, this](GatewayCall&, const Value& result) {
            // A refusal carries no reason here, unlike in joinChatChannel.
            processJoinChannelResult(result) ? done->resolve() : done->reject();
        },
        [=](GatewayCall&, const Value&) { done->reject(); });
    return done;
}

PromisePtr ChatManager::joinChatChannel(const std::string& channel) {
    const DeferredPtr done = Deferred::create();
    const std::string id = Strings::toLower(channel);
    Gateway::instance()->callAsUser(
        "chat/joinChatChannel", {{"channel", id}},
        [=, this](GatewayCall&, const Value& result) {
            // The caller should go on with the id from the reply, which need not be the text that
            // was typed.
            if (processJoinChannelResult(result))
                done->resolve(Value(result.object()->get("channel").object()->get("id").ToString()));
            else
                done->reject(result.isObject() ? result.object()->get("reason") : Value());
        },
        [=](GatewayCall&, const Value& reason) { done->reject(reason); });
    return done;
}

PromisePtr ChatManager::leaveChatChannel(const std::string& channel) {
    const std::string id = Strings::toLower(channel);
    if (!channels[id]) return nullptr;
    // The channel goes at once, with its messages and listeners, and isn't put back if the server
    // fails. Callers must be ready for the null above.
    channels.delete_(id);
    const DeferredPtr done = Deferred::create();
    Gateway::instance()->callAsUser(
        "chat/leaveChatChannel", {{"channel", id}},
        [=](GatewayCall&, const Value& result) {
            if (!okReply(result)) Shell::onFatalError({});
            done->resolve();
        },
        [=](GatewayCall&, const Value&) {
            Shell::onFatalError({});
            done->reject();
        });
    return done;
}

// ---- the last one

void ChatManager::setLastChannel(const std::string& channelID) {
    engine::Preferences::set(kLastGroupKey, channelID);
    followLastChannel();
}

void ChatManager::followLastChannel() {
    const std::string last = getLastChannel();
    // Following the same channel twice would add a second listener.
    if (last == _followed) return;
    // Needs the old id and key, so it comes before both are overwritten.
    if (!_followed.empty()) unsubscribeToChannel(_followed, _followedKey);
    _followed = last;
    if (!last.empty())
        _followedKey = subscribeToChannel(last, [this](ChatChannel&, const auto&) { onLastChannelUpdated(); });
}

void ChatManager::markLastChannelRead() {
    // Kept as text, which hasUnread parses again.
    if (const ChannelPtr last = channels[getLastChannel()])
        engine::Preferences::set(kLastReadKey, std::to_string(last->lastRefreshTime));
}

bool ChatManager::hasUnread() const {
    const ChannelPtr last = channels[getLastChannel()];
    // With 5000 stored, somebody else's message of 5000 is read and one of 5001 isn't. Without a
    // stored time everything from others with a time above 0 is unread.
    const auto read = NumberText::tryParse<std::int64_t>(engine::Preferences::getText(kLastReadKey)).value_or(0);
    return last && std::ranges::any_of(last->messages, [read](const ChatMessagePtr& message) {
               return !message->isSelfMessage && message->time > read;
           });
}

void ChatManager::forgetChannel(const std::string& channel) {
    // The channel must go first, so that getLastChannel turns empty and followLastChannel lets go
    // of it. unsubscribeToChannel does nothing for a channel that is gone, so the name is erased
    // here.
    channels.delete_(channel);
    std::erase(_subscribedChannels, channel);
    followLastChannel();
    onLastChannelUpdated(); // its words are gone
}

std::string ChatManager::getLastChannel() const {
    // The stored id outlives the channel, so it counts only while the channel is known.
    const std::string last = engine::Preferences::getText(kLastGroupKey);
    return channels[last] ? last : std::string();
}

} // namespace ZOL
