#include "localserver/Accounts.h"

#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Date.h"
#include "core/Digest.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "localserver/Commands.h"
#include "localserver/Form.h"

#include <filesystem>
#include <fstream>
#include <sstream>

namespace localserver {

using namespace QuenCore;

namespace {

// Made once. Older states have it in a file of its own.
std::string readOrMakeKey(Database& database, const std::string& stateFolder) {
    database.run("CREATE TABLE IF NOT EXISTS setting(name TEXT PRIMARY KEY, value TEXT NOT NULL)");
    const auto rows = database.run("SELECT value FROM setting WHERE name = 'key'");
    if (!rows.empty()) return rows[0][0].value_or("");
    std::ostringstream former;
    if (!stateFolder.empty()) former << std::ifstream(stateFolder + "/accounts.key").rdbuf();
    const std::string key = former.str().size() >= 32 ? former.str() : Util::newGuid() + Util::newGuid();
    database.run("INSERT INTO setting VALUES ('key', ?)", {key});
    return key;
}

} // namespace

Accounts::Accounts(const std::string& stateFolder, bool isSound)
    : folder_(stateFolder), database_(stateFolder.empty() ? "" : stateFolder + "/accounts.sqlite", isSound),
      key_(readOrMakeKey(database_, stateFolder)), sessionKey_(Util::toHex(Util::hmacSha256(key_, "sessions"))) {
    database_.run("CREATE TABLE IF NOT EXISTS account"
                  "(id TEXT PRIMARY KEY, name TEXT NOT NULL UNIQUE COLLATE NOCASE, created INTEGER NOT NULL)");
    names_.emplace(database_, "account");
    database_.run("CREATE TABLE IF NOT EXISTS section"
                  "(account TEXT NOT NULL, key TEXT NOT NULL, json TEXT NOT NULL, PRIMARY KEY (account, key))");
    database_.run("CREATE TABLE IF NOT EXISTS battle"
                  "(player TEXT NOT NULL, opponent TEXT NOT NULL, id TEXT NOT NULL, time INTEGER NOT NULL)");
    database_.run("CREATE INDEX IF NOT EXISTS battle_player ON battle(player, time)");
    database_.run("CREATE INDEX IF NOT EXISTS battle_opponent ON battle(opponent, time)");
    database_.run("CREATE INDEX IF NOT EXISTS battle_id ON battle(id)");
    for (const Database::Row& row : database_.run("SELECT id, created FROM account ORDER BY created"))
        noteNew(row[0].value_or(""), Convert::toInt64(Value(row[1].value_or("0"))));
}

bool Accounts::exists(std::string_view id) {
    return !database_.run("SELECT 1 FROM account WHERE id = ?", {id}).empty();
}

bool Accounts::hasRoom() const {
    constexpr std::uintmax_t kKeptFree = 256 << 20; // bytes
    std::error_code failure;                        // then it counts as free
    return folder_.empty() || std::filesystem::space(folder_, failure).available > kKeptFree;
}

bool Accounts::hasRoomFor(const std::string& id) {
    if (hasRoom()) return true;
    if (!isOfCrowd(id)) return exists(id);
    // All of them could tell of the same lost battle, but a victory counts once. Its id is a digest; others are longer.
    return !database_.run("SELECT 1 FROM battle WHERE player = ? AND opponent <> '' AND length(id) = 32 LIMIT 1", {id})
                .empty();
}

std::string Accounts::create(const ASObject& sections) {
    std::string id, name;
    do {
        id = Util::newGuid();
        name = "Survivor" + id.substr(0, 6);
    } while (!isFree(name, id)); // among thousands two are alike
    const std::int64_t now = Date::currentTimeMillis();
    database_.run("INSERT INTO account VALUES (?, ?, ?)", {id, name, std::to_string(now)});
    names_->keep(id, name);
    reset(id, sections);
    noteNew(id, now);
    return id;
}

void Accounts::noteNew(const std::string& id, std::int64_t time) {
    constexpr std::int64_t kHour = 3'600'000;
    constexpr std::size_t kFew = 3;
    const std::lock_guard lock(mutex_);
    if (latest_.size() == kFew) {
        if (latest_.front() > time - kHour) crowd_.insert(id);
        latest_.pop_front();
    }
    latest_.push_back(time);
}

bool Accounts::isOfCrowd(const std::string& id) const {
    const std::lock_guard lock(mutex_);
    return crowd_.contains(id);
}

void Accounts::reset(std::string_view id, const ASObject& sections) {
    database_.run("DELETE FROM section WHERE account = ?", {id});
    for (const auto& [key, value] : sections) store(id, key, value);
    ObjectRef details = section(id, "userDetails");
    details->put("user", id);
    details->put("name", nameOf(id));
    store(id, "userDetails", details);
}

std::string Accounts::secretOf(std::string_view id) const { return Util::toHex(Util::hmacSha256(key_, id)); }

bool Accounts::isOwner(const std::string& id, const std::string& value, std::string_view digest) const {
    return equalInConstantTime(digest, Util::MD5Hash(id + secretOf(id) + value));
}

static constexpr std::size_t kGuid = 36; // characters

// All guids are as long, so no other pair of guid and account reads the same.
static std::string sealed(std::string guid, std::string_view account, std::string_view key) {
    const std::string seal = Util::toHex(Util::hmacSha256(key, std::string(guid).append(account)));
    return guid.append(seal);
}

std::string Accounts::newSession(std::string_view id) const { return sealed(Util::newGuid(), id, sessionKey_); }

bool Accounts::isSession(std::string_view session, std::string_view id) const {
    return session.size() > kGuid &&
           equalInConstantTime(session, sealed(std::string(session.substr(0, kGuid)), id, sessionKey_));
}

std::int64_t Accounts::created(std::string_view id) {
    return Convert::toInt64(Value(*database_.run("SELECT created / 1000 FROM account WHERE id = ?", {id})[0][0]));
}

std::string Accounts::nameOf(std::string_view id) {
    const auto rows = database_.run("SELECT name FROM account WHERE id = ?", {id});
    return rows.empty() ? "" : rows[0][0].value_or("");
}

std::optional<std::string> Accounts::idOfName(std::string_view name) {
    const auto rows = database_.run("SELECT id FROM account WHERE name = ?", {name});
    return rows.empty() ? std::nullopt : rows[0][0];
}

std::vector<std::string> Accounts::others(std::string_view id, int count) {
    std::vector<std::string> ids;
    for (const Database::Row& row :
         database_.run("SELECT id FROM account WHERE id <> ? ORDER BY RANDOM() LIMIT ?", {id, std::to_string(count)}))
        ids.push_back(row[0].value_or(""));
    return ids;
}

bool Accounts::isFree(std::string_view name, std::string_view id) {
    return idOfName(name).value_or(std::string(id)) == id && !names_->isTaken(name, id);
}

bool Accounts::rename(std::string_view id, std::string_view name) {
    if (!isFree(name, id)) return false;
    names_->keep(id, name);
    database_.run("UPDATE account SET name = ? WHERE id = ?", {name, id});
    ObjectRef details = section(id, "userDetails");
    details->put("name", name);
    store(id, "userDetails", details);
    return true;
}

void Accounts::logBattle(std::string_view id, std::string_view opponent, std::string_view battle) {
    database_.run("INSERT INTO battle VALUES (?, ?, ?, ?)",
                  {id, opponent, battle, std::to_string(Date::currentTimeSecs())});
}

ArrayRef Accounts::battles(std::string_view id) {
    const ArrayRef list = ASArray::make();
    for (const Database::Row& row : database_.run("SELECT player, opponent, id, time FROM battle WHERE player = ?1 OR "
                                                  "opponent = ?1 ORDER BY time DESC LIMIT 50",
                                                  {id}))
        list->push(ASObject::make({{"userID", *row[0]},
                                   {"defID", *row[1]},
                                   {"battleID", *row[2]},
                                   {"time", Convert::toInt64(Value(*row[3]))}}));
    return list;
}

bool Accounts::hasFought(std::string_view id, std::string_view battle) {
    return !database_.run("SELECT 1 FROM battle WHERE player = ? AND id = ?", {id, battle}).empty();
}

bool Accounts::hasAnybodyFought(std::string_view battle) {
    return !database_.run("SELECT 1 FROM battle WHERE id = ? LIMIT 1", {battle}).empty();
}

// The reader takes no bare text, as the city's layout is one.
static Value decodeSection(const std::string& json) { return Json::decode('[' + json + ']').array()->get(0); }

ObjectRef Accounts::sections(std::string_view id) {
    ObjectRef all = ASObject::make();
    for (const Database::Row& row : database_.run("SELECT key, json FROM section WHERE account = ?", {id})) {
        all->put(*row[0], decodeSection(*row[1]));
    }
    return all;
}

Value Accounts::value(std::string_view id, std::string_view key) {
    const auto rows = database_.run("SELECT json FROM section WHERE account = ? AND key = ?", {id, key});
    return rows.empty() ? Value() : decodeSection(*rows[0][0]);
}

ObjectRef Accounts::section(std::string_view id, std::string_view key) {
    const Value stored = value(id, key);
    return stored.isObject() ? stored.as<ObjectRef>() : ASObject::make();
}

void Accounts::store(std::string_view id, std::string_view key, const Value& value) {
    const std::string text = Json::encode(value);
    if (text.size() > kLongestSection) throw BadRequest{"the record is full"};
    database_.run("INSERT OR REPLACE INTO section VALUES (?, ?, ?)", {id, key, text});
}

} // namespace localserver
