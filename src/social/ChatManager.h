// The player's channels and their messages. The server is asked for new ones every few seconds, for the channels that
// somebody has subscribed to. What the player writes is shown at once, and taken back when the server refuses it.
#pragma once

#include "client/VexoSingleton.h"
#include "core/Joint.h"
#include "core/Promise.h"
#include "social/ChatChannel.h"

#include <map>
#include <optional>

namespace ZOL {

class ChatManager : public ClientCore::VexoSingleton<ChatManager> {
public:
    using ChannelPtr = std::shared_ptr<ChatChannel>;

    void init(const Value& chatChannels); // the login's
    void onUpdate(float dt);

    // Replies that bring channels. False when they don't.
    bool processChatChannelResult(const Value& result);
    bool processJoinChannelResult(const Value& result);

    PromisePtr refreshUserChannels();
    PromisePtr refreshChannelMessages(const std::string& channel);
    bool isChannelRefreshing(std::string_view channel) const {
        return channels[channel] && channels[channel]->refreshing;
    }
    // Before a channel is there nobody can listen to it, but it is asked for.
    using OnMessages = std::function<void(ChatChannel&, const std::vector<ChatMessagePtr>&)>;
    ChatChannel::MessageUpdatedHandler::Key subscribeToChannel(const std::string& channel, OnMessages handler);
    void unsubscribeToChannel(const std::string& channel, const ChatChannel::MessageUpdatedHandler::Key& key);

    // Those of the server, then what the player has just written. None: there is no such channel.
    std::optional<std::vector<ChatMessagePtr>> getChatMessages(std::string_view channel) const;
    PromisePtr postChatMessage(const std::string& channel, const std::string& message);

    // Resolved with the channel's id.
    PromisePtr createPrivateChannel(const std::string& secondUser, const std::string& message);
    PromisePtr createChannel(const std::string& channel, const std::string& groupMsg, const std::string& type);
    PromisePtr joinChatChannel(const std::string& channel);
    PromisePtr leaveChatChannel(const std::string& channel); // null when he isn't in it

    // The one that the player has looked at last; empty when it is gone. It is always followed.
    void setLastChannel(const std::string& channelID);
    std::string getLastChannel() const;
    Listeners<> onLastChannelUpdated;
    // It stays read over a restart. What he has written himself is never unread.
    void markLastChannelRead();
    bool hasUnread() const;

    // The player is in it no more.
    void forgetChannel(const std::string& channel);

    Listeners<const ChatMessage&> onSystemMessageReceived;
    // The player may not write any more; with the server's words.
    inline static Joint<void(const std::string& reason)> onBanned{"ChatManager.onBanned"};

    ASMap<std::string, ChannelPtr> channels;   // by id
    std::map<std::string, std::string> drafts; // by channel: what the player has begun to write there

private:
    ChannelPtr storeChannel(const ASObject& channelObject);
    void mergeMessages(const std::string& channel, const ASArray& received);
    ChannelPtr dropPending(const std::string& channel, const ChatMessagePtr& message);

    void followLastChannel();

    std::vector<std::string> _subscribedChannels;
    std::string _followed; // the last channel, with the key of its listener
    ChatChannel::MessageUpdatedHandler::Key _followedKey;
    std::int64_t lastChannelCheckTime = 0;
    float _refreshTime = 0; // s, since the last poll
    bool _initialized = false;
};

} // namespace ZOL
