// What people write to each other: a message, and a channel with its messages as this client knows them.
#pragma once

#include "core/ASArray.h"
#include "core/ASMap.h"
#include "core/ASObject.h"
#include "core/Listeners.h"
#include "core/Reflected.h"
#include "net/SGuid.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOL {

using namespace QuenCore;

class ChatMessage {
public:
    // Who tells a clan's events in its channel. `msg` is the key of their text then, see Server::DBClan.
    static constexpr const char* kSystem = "system";

    explicit ChatMessage(const ASObject& serverObject);
    // One that the player writes now.
    ChatMessage(std::string channel, std::string text, SGuid newID);

    bool operator==(const ChatMessage& other) const { return messageID && messageID == other.messageID; }
    bool isHandled() const; // a request that somebody has answered

    std::string id; // of its channel
    SGuid messageID;
    std::int64_t time = 0; // ms since 1970
    std::string loc;       // the writer's language
    ObjectRef meta = ASObject::make();
    std::string msg, name, user;
    bool isSystemMessage = false, isSelfMessage = false;
    bool isSaved = false; // the server has it

    REFLECTED(ChatMessage);

private:
    ChatMessage() = default;
};
using ChatMessagePtr = std::shared_ptr<ChatMessage>;

class ChatChannel {
public:
    using MessageUpdatedHandler = Listeners<ChatChannel&, const std::vector<ChatMessagePtr>&>;

    std::string id, nameFull;
    std::int64_t created = 0, updated = 0; // ms since 1970
    std::string owner;
    std::int64_t lastRefreshTime = 0; // of the newest message that was fetched
    std::string lastMsgUser, lastMsgName, lastMsg, groupMsg;
    bool privateRoom = false;                    // for two
    std::vector<ChatMessagePtr> messages;        // the latest, as they came
    std::vector<ChatMessagePtr> pendingMessages; // written here, and not yet known to be on the server
    bool refreshing = false;
    std::int64_t messageUpdateTime = 0;
    MessageUpdatedHandler onMessagesUpdated; // with those that are new here

    REFLECTED(ChatChannel);
};

} // namespace ZOL
