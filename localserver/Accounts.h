// The players' accounts: a name, and one JSON text for each section of the login reply.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "localserver/Database.h"
#include "localserver/Lookalikes.h"

#include <deque>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <string_view>

namespace localserver {

class Accounts {
public:
    // `stateFolder` holds the database; empty keeps all in memory. `isSound`: see there.
    explicit Accounts(const std::string& stateFolder, bool isSound = false);

    Database& database() { return database_; }
    const std::string& folder() const { return folder_; } // of the state

    bool exists(std::string_view id);
    // Whether the disk takes more than those who already play will need: new accounts and chat leave them the rest.
    bool hasRoom() const;
    // The same for an account. Of those that somebody makes by the hundred, only who has won a battle already plays.
    bool hasRoomFor(const std::string& id);
    // A new account with a random id and name, whose sections are copies of the template's.
    std::string create(const QuenCore::ASObject& sections);
    // Whether three others were made within the hour before it: then somebody makes them by the hundred, and they count
    // as one player. Any thread may ask.
    bool isOfCrowd(const std::string& id) const;
    // Replaces all sections; the name stays.
    void reset(std::string_view id, const QuenCore::ASObject& sections);

    // What proves that a device owns the account. It is worked out, not stored.
    std::string secretOf(std::string_view id) const;
    // Whether the digest of the account, its secret and a value is right. Any thread may ask.
    bool isOwner(const std::string& id, const std::string& value, std::string_view digest) const;

    // A session's id carries a seal: it proves whose it is without a look at what is open now. Any thread may ask.
    std::string newSession(std::string_view id) const;
    bool isSession(std::string_view session, std::string_view id) const;

    std::int64_t created(std::string_view id); // s
    std::string nameOf(std::string_view id);
    std::optional<std::string> idOfName(std::string_view name);      // in any case
    bool isFree(std::string_view name, std::string_view id);         // nobody else has it, nor one that looks like it
    std::vector<std::string> others(std::string_view id, int count); // so many by chance, at most
    bool rename(std::string_view id, std::string_view name);         // false when it isn't free

    // The battles that a player has fought, and those in which others have fought him; the latest first.
    void logBattle(std::string_view id, std::string_view opponent, std::string_view battle);
    QuenCore::ArrayRef battles(std::string_view id);
    bool hasFought(std::string_view id, std::string_view battle); // as the one who told of it
    bool hasAnybodyFought(std::string_view battle);

    QuenCore::ObjectRef sections(std::string_view id);
    QuenCore::Value value(std::string_view id, std::string_view key); // of one section; null without it
    // The same for those that are objects: an empty one without it.
    QuenCore::ObjectRef section(std::string_view id, std::string_view key);
    // A BadRequest when its text is longer than any player's: everybody waits while it is read.
    static constexpr std::size_t kLongestSection = std::size_t{1} << 20;
    void store(std::string_view id, std::string_view key, const QuenCore::Value& value);

private:
    void noteNew(const std::string& id, std::int64_t time); // ms; in the order in which they were made

    std::string folder_;
    Database database_;
    std::optional<Lookalikes> names_; // from when the table is there
    const std::string key_;           // that secrets are made with
    // Another one for seals: else each would pass as the secret of an account that is called like session and owner.
    const std::string sessionKey_;
    mutable std::mutex mutex_;        // of the next two
    std::deque<std::int64_t> latest_; // when the last three were made; ms
    std::set<std::string> crowd_;
};

} // namespace localserver
