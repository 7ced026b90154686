// Letters between players, and from the makers of the game. The server has them; what one says is fetched once and kept
// on the device. No screen shows them yet.
#pragma once

#include "client/VexoSingleton.h"
#include "core/ASArray.h"
#include "core/ASMap.h"
#include "core/ASObject.h"
#include "core/Promise.h"
#include "core/Reflected.h"

#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

using namespace QuenCore;

class MailManager : public ClientCore::VexoSingleton<MailManager> {
public:
    static constexpr std::int32_t kTypeMessage = 0, kTypeSystem = 1, kTypeReport = 2, kTypeSent = 3, kTypeSaved = 4;

    struct Message {
        std::string user, id, creator; // the first and the last one are players
        std::string loc;               // the language it is written in
        std::string msg, name, subject;
        bool read = false;
        std::int64_t time = 0;
        std::int32_t type = kTypeMessage;

        REFLECTED(Message);
    };
    using IDs = std::vector<std::string>;

    void getMessages(); // asks for them; until then there are those of the last time
    std::vector<Message> getMessagesForType(std::int32_t type) const;
    void createMessage(const std::string& subject, const IDs& sendTo, const std::string& content,
                       const ArrayRef& attachments, const std::string& locale);

    // The records here follow with the next getMessages. A refusal of the first two is a fatal error.
    void markMessagesRead(const IDs& ids) { change("mail/markMessagesRead", ids, "failed to mark message read"); }
    void deleteMessages(const IDs& ids) { change("mail/deleteMessages", ids, "failed to delete message"); }
    void saveMessages(const IDs& ids);

    // Resolved with what the letter says (an ObjectRef): at once when it is on the device.
    PromisePtr getMessageContent(const std::string& id);
    // Its file. Empty for an id that is no plain name: such a letter is never kept.
    static std::string getMessageCacheID(std::string_view id);

private:
    static void change(const char* command, const IDs& ids, const char* failure);

    ASMap<std::string, Message> _messageMap; // by id
};

} // namespace ZOL
