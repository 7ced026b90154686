// The numbers by which the objects of a shooter mission refer to each other. One count for all of them, and only for as
// long as the mission lives.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace ZOL {

using namespace QuenCore;

// What may have an id. Classes that are asked for by type have a name for the log: `static constexpr const char*
// kTypeName`.
class ShooterObject {
public:
    virtual ~ShooterObject() = default;
    virtual std::string ToString() const = 0; // for the log
};

class ShooterID {
public:
    constexpr ShooterID() = default; // none
    explicit constexpr ShooterID(std::int32_t value) : idVal(value) {}
    // Of an object that is there already.
    static constexpr ShooterID ExplicitID(std::int32_t id) { return ShooterID(id); }

    constexpr explicit operator bool() const { return idVal != -1; }
    friend constexpr bool operator==(ShooterID, ShooterID) = default;
    std::string ToString() const { return std::to_string(idVal); }
    ObjectRef Serialize() const { return ASObject::make({{"idVal", idVal}}); }

    std::int32_t idVal = -1;

    // Who has which id. On the main thread.
    class Factory {
    public:
        using Object = std::shared_ptr<ShooterObject>;

        static void Clear();

        // With the id that the data ask for, or the next free one. Where another object has it already, the new one
        // gets another, or takes its place.
        static ShooterID Register(const Object& obj, const Value& serializedId, bool overwrite = false);
        // Several objects may share an id that was given before.
        static ShooterID Register(const Object& obj, ShooterID forcedId);
        static void UnRegister(ShooterID id);

        // A number, a number text or {"idVal": number}; −1 for none.
        static std::int32_t GetIntValue(const Value& serializedID);
        static bool IsValidID(const Value& serializedID) { return GetIntValue(serializedID) != -1; }
        static bool IsIdAvailable(const Value& serializedID);
        // Whoever is referred to keeps his number, also when he comes later.
        static ShooterID Deserialize(const Value& serializedID) { return GetIDObj(GetIntValue(serializedID)); }
        static std::vector<ShooterID> DeserializeAll(const Value& serializedIDs); // empty for what is no list
        static ShooterID GetIDObj(std::int32_t id);
        static ShooterID GetNextAvailableID();

        // All that have it, in the order in which they came.
        static const std::vector<Object>& GetObjectsByID(ShooterID id, bool logOnNotFound);
        // Null also when several share the id.
        template<class T>
        static std::shared_ptr<T> GetObjectByID(ShooterID id, bool logOnNotFound) {
            const std::vector<Object>& objects = GetObjectsByID(id, logOnNotFound);
            if (objects.empty()) return nullptr;
            auto object = objects.size() == 1 ? std::dynamic_pointer_cast<T>(objects.front()) : nullptr;
            if (!object) warnOfType(id, T::kTypeName);
            return object;
        }
        template<class T>
        static std::vector<std::shared_ptr<T>> GetObjectsBySerializedIDs(const Value& ids) {
            std::vector<std::shared_ptr<T>> found;
            for (const ShooterID id : DeserializeAll(ids))
                if (auto object = GetObjectByID<T>(id, true)) found.push_back(std::move(object));
            return found;
        }

    private:
        static void warnOfType(ShooterID id, const char* typeName);
    };
};

} // namespace ZOL
