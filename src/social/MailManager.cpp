#include "social/MailManager.h"

#include "client/FileCache.h"
#include "client/Shell.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Pack.h"
#include "core/Reflect.h"
#include "player/UserManager.h"

namespace ZOL {

namespace FileCache = ClientCore::FileCache;

DESCRIBE(MailManager::Message, FIELD(user), FIELD(id), FIELD(creator), FIELD(loc), FIELD(msg), FIELD(name),
         FIELD(subject), FIELD(read), FIELD(time), FIELD(type));

namespace {

ArrayRef listOf(const MailManager::IDs& ids) {
    const ArrayRef list = ASArray::make();
    for (const std::string& id : ids) list->push(id);
    return list;
}

// Null when it isn't there or is damaged: it is fetched again then.
ObjectRef keptContent(const std::string& path) {
    if (path.empty() || !FileCache::hasCachedFileKey(path)) return nullptr;
    const std::optional<Bytes> packed = FileCache::getCachedFileKey(path);
    if (!packed) return nullptr;
    try {
        return Json::decode(textOf(Util::inflate(*packed, false))).as<ObjectRef>();
    } catch (const Error& error) {
        Log::Warn("a letter's file is damaged: " + std::string(error.what()));
        return nullptr;
    }
}

} // namespace

void MailManager::getMessages() {
    Gateway::instance()->callAsUser("mail/getMessages", {}, [this](GatewayCall&, const Value& reply) {
        if (!reply.isObject() || reply.object()->get("res") == Value("fail")) return;
        const Value& messages = reply.object()->get("messages");
        if (!messages.isArray()) return;
        for (const Value& entry : *messages.array()) {
            if (!entry.isObject()) continue;
            Message message;
            Json::reflectJson(*entry.object(), message);
            const std::string id = message.id;
            _messageMap.put(id, std::move(message));
        }
    });
}

std::vector<MailManager::Message> MailManager::getMessagesForType(std::int32_t type) const {
    std::vector<Message> found;
    for (const auto& [id, message] : _messageMap)
        if (message.type == type) found.push_back(message);
    return found;
}

void MailManager::createMessage(const std::string& subject, const IDs& sendTo, const std::string& content,
                                const ArrayRef& attachments, const std::string& locale) {
    Gateway::instance()->callAsUser("mail/createMessage", {{"subject", subject},
                                                           {"sendTo", listOf(sendTo)},
                                                           {"content", content},
                                                           {"attachments", attachments},
                                                           {"locale", locale}});
}

void MailManager::change(const char* command, const IDs& ids, const char* failure) {
    const auto fail = [failure] { Shell::onFatalError({failure}); };
    Gateway::instance()->callAsUser(
        command, {{"ids", listOf(ids)}},
        [fail](GatewayCall&, const Value& isDone) {
            if (isDone == Value(false)) fail();
        },
        [fail](GatewayCall&, const Value&) { fail(); });
}

void MailManager::saveMessages(const IDs& ids) {
    Gateway::instance()->callAsUser("mail/saveMessages", {{"ids", listOf(ids)}});
}

// ---- what a letter says

std::string MailManager::getMessageCacheID(std::string_view id) {
    if (id.empty() || id.find_first_of(std::string_view("/\\\0", 3)) != id.npos) return {};
    return FileCache::kPersistDataPath + "/messages/" + std::string(id) + ".jsn";
}

PromisePtr MailManager::getMessageContent(const std::string& id) {
    const DeferredPtr done = Deferred::create();
    const std::string path = getMessageCacheID(id);
    if (const ObjectRef kept = keptContent(path)) return done->resolve(Value(kept));
    Gateway::instance()->callAsUser(
        "mail/getMessageContent", {{"id", id}},
        [done, path](GatewayCall&, const Value& reply) {
            const Value text =
                reply.isObject() && reply.object()->get("res") == Value("ok") ? reply.object()->get("msg") : Value();
            Value content;
            try {
                if (text.isText()) content = Json::decode(text.text());
            } catch (const Error& error) {
                Log::Warn("a letter can't be read: " + std::string(error.what()));
            }
            if (!content.isObject()) {
                done->reject();
                return;
            }
            if (!path.empty()) FileCache::writeCacheFile(path, Util::deflate(bytesOf(text.text()), false));
            done->resolve(content);
        },
        [done](GatewayCall&, const Value&) { done->reject(); });
    return done;
}

} // namespace ZOL
