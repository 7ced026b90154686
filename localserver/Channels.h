// What people write to each other. A channel is a name: "local_en" for everybody of a language, a clan's id for its
// members, both ids for two people. The last messages of each are kept; of all that somebody has begun with one other
// person, together.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "localserver/Database.h"

#include <string>
#include <string_view>
#include <vector>

namespace localserver {

class Channels {
public:
    static constexpr const char* kSystem = "system"; // who tells of a clan's events

    explicit Channels(Database& database);

    struct Message {
        std::string id, user, name, text, locale;
        QuenCore::ObjectRef meta = QuenCore::ASObject::make();
    };
    // Gives its time, which no other message of the channel has.
    std::int64_t post(std::string_view channel, const Message& message);
    // What has happened in a clan, to the one whose "userID" is in `meta`.
    std::int64_t tell(std::string_view channel, const char* event, const QuenCore::ObjectRef& meta);
    // Later than that, the oldest first; all that are kept when somebody looks for the first time.
    QuenCore::ArrayRef messages(std::string_view channel, std::int64_t after);
    // The clan sent him away: all that he still hears of it.
    QuenCore::ArrayRef farewells(std::string_view channel, std::int64_t after, std::string_view user);
    bool isEmpty(std::string_view channel);
    void close(std::string_view channel); // farewells can still be read
    // The same message with other values, as a new one; null when there is none at that time.
    QuenCore::ObjectRef change(std::string_view channel, std::int64_t time, const QuenCore::ObjectRef& meta);

    // For two people: both find it among theirs from now on.
    void openPrivate(std::string_view channel, std::string_view one, std::string_view other);
    std::vector<std::string> privateOnes(std::string_view user);

    static QuenCore::ObjectRef describe(std::string_view channel, std::string_view name, bool isPrivate = false);

private:
    std::int64_t add(std::string_view channel, const Message& message); // leaves all others
    void forgetOld(std::string_view channel);                           // what there is no room for

    Database& database_;
};

} // namespace localserver
