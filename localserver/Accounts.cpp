#include "localserver/Accounts.h"

#include "core/ASArray.h"
#include "core/Date.h"
#include "core/Digest.h"
#include "core/Errors.h"
#include "core/Json.h"

#include <fstream>
#include <sstream>

#include <fcntl.h>
#include <unistd.h>

namespace localserver {

using namespace QuenCore;

namespace {

// The key's file is made once and can be read by its user only.
std::string readOrMakeKey(const std::string& stateFolder) {
    const std::string fresh = Util::newGuid() + Util::newGuid();
    if (stateFolder.empty()) return fresh;
    const std::string path = stateFolder + "/accounts.key";
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL, 0600);
    if (file >= 0) {
        const bool written = write(file, fresh.data(), fresh.size()) == static_cast<ssize_t>(fresh.size());
        close(file);
        if (!written) throw Error("can't write " + path);
        return fresh;
    }
    std::ostringstream key;
    key << std::ifstream(path).rdbuf();
    if (key.str().size() < 32) throw Error(path + " is damaged");
    return key.str();
}

} // namespace

Accounts::Accounts(const std::string& stateFolder)
    : database_(stateFolder.empty() ? "" : stateFolder + "/accounts.sqlite"), key_(readOrMakeKey(stateFolder)) {
    database_.run("CREATE TABLE IF NOT EXISTS account"
                  "(id TEXT PRIMARY KEY, name TEXT NOT NULL UNIQUE COLLATE NOCASE, created INTEGER NOT NULL)");
    database_.run("CREATE TABLE IF NOT EXISTS section"
                  "(account TEXT NOT NULL, key TEXT NOT NULL, json TEXT NOT NULL, PRIMARY KEY (account, key))");
}

bool Accounts::exists(std::string_view id) {
    return !database_.run("SELECT 1 FROM account WHERE id = ?", {id}).empty();
}

std::string Accounts::create(const ASObject& sections) {
    const std::string id = Util::newGuid();
    const std::string name = "Survivor" + id.substr(0, 6);
    database_.run("INSERT INTO account VALUES (?, ?, ?)", {id, name, std::to_string(Date::currentTimeMillis())});
    reset(id, sections);
    return id;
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

std::string Accounts::nameOf(std::string_view id) {
    const auto rows = database_.run("SELECT name FROM account WHERE id = ?", {id});
    return rows.empty() ? "" : rows[0][0].value_or("");
}

std::optional<std::string> Accounts::idOfName(std::string_view name) {
    const auto rows = database_.run("SELECT id FROM account WHERE name = ?", {name});
    return rows.empty() ? std::nullopt : rows[0][0];
}

bool Accounts::rename(std::string_view id, std::string_view name) {
    const std::optional<std::string> owner = idOfName(name);
    if (owner && *owner != id) return false;
    database_.run("UPDATE account SET name = ? WHERE id = ?", {name, id});
    ObjectRef details = section(id, "userDetails");
    details->put("name", name);
    store(id, "userDetails", details);
    return true;
}

ObjectRef Accounts::sections(std::string_view id) {
    ObjectRef all = ASObject::make();
    for (const Database::Row& row : database_.run("SELECT key, json FROM section WHERE account = ?", {id})) {
        all->put(*row[0], Json::decode(*row[1]));
    }
    return all;
}

ObjectRef Accounts::section(std::string_view id, std::string_view key) {
    const auto rows = database_.run("SELECT json FROM section WHERE account = ? AND key = ?", {id, key});
    const Value stored = rows.empty() ? Value() : Json::decode(*rows[0][0]);
    return stored.isObject() ? stored.as<ObjectRef>() : ASObject::make();
}

void Accounts::store(std::string_view id, std::string_view key, const Value& value) {
    database_.run("INSERT OR REPLACE INTO section VALUES (?, ?, ?)", {id, key, Json::encode(value)});
}

} // namespace localserver
