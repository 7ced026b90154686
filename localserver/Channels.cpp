#include "localserver/Channels.h"

#include "core/Convert.h"
#include "core/Date.h"
#include "core/Digest.h"
#include "core/Json.h"
#include "net/ServerKeys.h"

#include <algorithm>
#include <map>

namespace localserver {

using namespace QuenCore;

static constexpr std::size_t kKept = 100; // messages of a channel, and of one author

Channels::Channels(Database& database) : database_(database) {
    database_.run("CREATE TABLE IF NOT EXISTS message (channel TEXT, time INTEGER, content TEXT, "
                  "PRIMARY KEY (channel, time)) WITHOUT ROWID");
    database_.run("CREATE TABLE IF NOT EXISTS privateChannel (user TEXT, channel TEXT, PRIMARY KEY (user, channel)) "
                  "WITHOUT ROWID");
    database_.run("CREATE TABLE IF NOT EXISTS farewell (user TEXT PRIMARY KEY, channel TEXT, time INTEGER, "
                  "content TEXT) WITHOUT ROWID");
}

void Channels::openPrivate(std::string_view channel, std::string_view one, std::string_view other) {
    constexpr const char* kMost = "100"; // of a user, those with the latest words: others fill his list, too
    for (const std::string_view user : {one, other}) {
        database_.run("INSERT OR IGNORE INTO privateChannel VALUES (?, ?)", {user, channel});
        database_.run("DELETE FROM privateChannel WHERE user = ?1 AND channel IN "
                      "(SELECT channel FROM privateChannel AS own WHERE user = ?1 ORDER BY "
                      "(SELECT max(time) FROM message WHERE message.channel = own.channel) DESC LIMIT -1 OFFSET ?2)",
                      {user, kMost});
    }
}

std::vector<std::string> Channels::privateOnes(std::string_view user) {
    std::vector<std::string> channels;
    for (const auto& row : database_.run("SELECT channel FROM privateChannel WHERE user = ?", {user}))
        channels.push_back(*row[0]);
    return channels;
}

std::int64_t Channels::add(std::string_view channel, const Message& message) {
    // Clients ask for what is later than their newest: two at the same time would hide each other.
    const auto last = database_.run("SELECT max(time) FROM message WHERE channel = ?", {channel});
    const std::int64_t newest = last[0][0] ? Convert::toInt64(Value(*last[0][0])) : 0;
    const std::int64_t time = std::max(Date::currentTimeMillis(), newest + 1);
    const ObjectRef content = ASObject::make({{"id", channel},
                                              {"messageID", message.id},
                                              {"time", time},
                                              {"loc", message.locale},
                                              {"meta", message.meta},
                                              {"msg", message.text},
                                              {"name", message.name},
                                              {"user", message.user}});
    database_.run("INSERT INTO message VALUES (?, ?, ?)",
                  {channel, std::to_string(time), Json::encode(Value(content))});
    return time;
}

std::int64_t Channels::post(std::string_view channel, const Message& message) {
    const std::int64_t time = add(channel, message);
    if (message.user == kSystem) // see tell()
        database_.run("DELETE FROM message WHERE channel = ? AND time < CAST(? AS INTEGER) AND "
                      "json_extract(content, '$.messageID') = ?",
                      {channel, std::to_string(time), message.id});
    forgetOld(channel);
    return time;
}

void Channels::forgetOld(std::string_view channel) {
    // One person's private talks count together: else a few who write to each other would fill the disk.
    const std::size_t line = channel.starts_with("local_") ? channel.npos : channel.find('_');
    const std::string first(channel.substr(0, line == channel.npos ? line : line + 1));
    const std::string last = line == channel.npos ? first : first.substr(0, line) + char('_' + 1);
    // Who never stops writing pushes out no more than half of what the others have said; nor do strangers who ask to
    // join, as the system tells that.
    constexpr std::size_t kMostOfOne = kKept / 2;
    std::map<std::string, std::size_t> later; // messages, by author
    std::size_t counted = 0;
    for (const auto& row : database_.run("SELECT channel, time, json_extract(content, '$.user') FROM message "
                                         "WHERE channel BETWEEN ? AND ? ORDER BY time DESC",
                                         {first, last})) {
        std::size_t& own = later[row[2].value_or("")];
        if (counted == kKept || own == kKept)
            database_.run("DELETE FROM message WHERE channel = ? AND time = CAST(? AS INTEGER)", {*row[0], *row[1]});
        else if (own++ < kMostOfOne)
            counted++;
    }
}

std::int64_t Channels::tell(std::string_view channel, const char* event, const ObjectRef& meta) {
    const std::string user = meta->get("userID").ToString();
    // The same news of the same person takes the place of the former, in clients as well: they go by the id. Else
    // whoever comes and goes, or asks again and again, would push out everybody else.
    const std::string id = std::string(event) + ' ' + user;
    const std::int64_t time = post(channel, {.id = id, .user = kSystem, .name = kSystem, .text = event, .meta = meta});
    // He may look again when others have long filled the channel.
    if (event == std::string_view(ZOL::Server::DBClan::kChatMessage_userLeft))
        database_.run("INSERT OR REPLACE INTO farewell SELECT ?, channel, time, content FROM message "
                      "WHERE channel = ? AND time = CAST(? AS INTEGER)",
                      {user, channel, std::to_string(time)});
    return time;
}

ArrayRef Channels::messages(std::string_view channel, std::int64_t after) {
    const ArrayRef found = ASArray::make();
    for (const auto& row :
         database_.run("SELECT content FROM message WHERE channel = ? AND time > CAST(? AS INTEGER) ORDER BY time",
                       {channel, std::to_string(after)}))
        found->push(Json::decode(*row[0]));
    return found;
}

ArrayRef Channels::farewells(std::string_view channel, std::int64_t after, std::string_view user) {
    const ArrayRef found = ASArray::make();
    for (const auto& row :
         database_.run("SELECT content FROM farewell WHERE user = ? AND channel = ? AND time > CAST(? AS INTEGER)",
                       {user, channel, std::to_string(after)}))
        found->push(Json::decode(*row[0]));
    return found;
}

bool Channels::isEmpty(std::string_view channel) {
    return database_.run("SELECT 1 FROM message WHERE channel = ? LIMIT 1", {channel}).empty();
}

void Channels::close(std::string_view channel) { database_.run("DELETE FROM message WHERE channel = ?", {channel}); }

ObjectRef Channels::change(std::string_view channel, std::int64_t time, const ObjectRef& meta) {
    const std::string at = std::to_string(time);
    const auto rows =
        database_.run("SELECT content FROM message WHERE channel = ? AND time = CAST(? AS INTEGER)", {channel, at});
    if (rows.empty()) return nullptr;
    const ObjectRef before = Json::decode(*rows[0][0]).as<ObjectRef>();
    const ObjectRef values = before->get("meta").as<ObjectRef>()->shallowClone();
    for (const auto& [key, value] : *meta) values->put(key, value);
    add(channel, {.id = before->get("messageID").ToString(),
                  .user = before->get("user").ToString(),
                  .name = before->get("name").ToString(),
                  .text = before->get("msg").ToString(),
                  .locale = before->get("loc").ToString(),
                  .meta = values});
    // Only now: the new time must lie above the old one.
    database_.run("DELETE FROM message WHERE channel = ? AND time = CAST(? AS INTEGER)", {channel, at});
    return before;
}

ObjectRef Channels::describe(std::string_view channel, std::string_view name, bool isPrivate) {
    return ASObject::make({{"id", channel}, {"nameFull", name}, {"privateRoom", isPrivate}});
}

} // namespace localserver
