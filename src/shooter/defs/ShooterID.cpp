/*
 * Keeps one table from id to objects and one count, maxId, from which new ids are taken.
 * Registering an object and turning a reference into an id both raise the count, so a new id can't
 * fall on one that an object still to come is referred to by. Lookups end in GetObjectsByID, on
 * which the typed templates of the class build. Clear resets table and count together.
 */
#include "shooter/defs/ShooterID.h"

#include "core/Convert.h"
#include "core/Log.h"

#include <algorithm>
#include <map>

namespace ZOL {

using Factory = ShooterID::Factory;

namespace {

struct Registry {
    std::map<std::int32_t, std::vector<Factory::Object>> objects; // by id
    std::int32_t maxId = -1;                                      // registered or referred to
} registry;

// Leaves obj alone under the id: whoever held or shared it before is dropped from the table.
ShooterID keep(std::int32_t id, const Factory::Object& obj) {
    registry.maxId = std::max(registry.maxId, id);
    registry.objects[id] = {obj};
    return ShooterID(id);
}

} // namespace

void Factory::Clear() { registry = {}; }

ShooterID Factory::Register(const Object& obj, const Value& serializedId, bool overwrite) {
    if (!obj) {
        Log::Error("Can't register null object");
        return {};
    }
    const std::int32_t wanted = GetIntValue(serializedId);
    const auto taken = registry.objects.find(wanted);
    if (wanted == -1) return keep(registry.maxId + 1, obj);
    if (taken == registry.objects.end() || overwrite) return keep(wanted, obj);
    const std::vector<Object>& owners = taken->second;
    if (owners.size() == 1 && owners.front() == obj) {
        Log::Error("ID for object already assigned");
        return ShooterID(wanted);
    }
    // With maxId at 7 and id 3 taken, a second object that asks for 3 gets 8. The caller must go
    // on with the returned id, not with the one in its data.
    const std::int32_t other = registry.maxId + 1;
    Log::Error("ID Collision! ID of " + std::to_string(wanted) + " requested, but already taken by " +
               owners.front()->ToString());
    Log::Error("Assigning ID of " + std::to_string(other) + " instead");
    return keep(other, obj);
}

// Doesn't raise maxId, so forcedId should come from a call that did, such as GetNextAvailableID.
ShooterID Factory::Register(const Object& obj, ShooterID forcedId) {
    registry.objects[forcedId.idVal].push_back(obj);
    return forcedId;
}

// Drops all objects that share the id. maxId stays, so GetNextAvailableID won't give the number
// again before Clear.
void Factory::UnRegister(ShooterID id) { registry.objects.erase(id.idVal); }

std::int32_t Factory::GetIntValue(const Value& serializedID) {
    if (serializedID.isNull()) return -1;
    return Convert::toInt32(serializedID.isObject() ? serializedID.object()->get("idVal") : serializedID);
}

bool Factory::IsIdAvailable(const Value& serializedID) { return !registry.objects.contains(GetIntValue(serializedID)); }

std::vector<ShooterID> Factory::DeserializeAll(const Value& serializedIDs) {
    std::vector<ShooterID> ids;
    if (serializedIDs.isArray())
        for (const Value& id : *serializedIDs.array()) ids.push_back(Deserialize(id));
    return ids;
}

ShooterID Factory::GetIDObj(std::int32_t id) {
    registry.maxId = std::max(registry.maxId, id);
    return ShooterID(id);
}

ShooterID Factory::GetNextAvailableID() { return ShooterID(++registry.maxId); }

// The reference points into the table: UnRegister and Clear end its life, and overwriting the id
// changes what it shows.
const std::vector<Factory::Object>& Factory::GetObjectsByID(ShooterID id, bool logOnNotFound) {
    static const std::vector<Object> none;
    if (!id) {
        Log::Warn("Can't find object from null id");
        return none;
    }
    const auto found = registry.objects.find(id.idVal);
    if (found != registry.objects.end()) return found->second;
    if (logOnNotFound) Log::Warn("No object associated with id " + id.ToString());
    return none;
}

void Factory::warnOfType(ShooterID id, const char* typeName) {
    Log::Warn("Object with id " + id.ToString() + " is not of type " + typeName);
}

} // namespace ZOL
