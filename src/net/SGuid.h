// The name of an object that the client makes: usable at once, long before the server has heard of it. When the server
// answers with a name of its own, that is what is sent from then on; the client keeps using the first one.
#pragma once

#include "core/Value.h"

#include <string>
#include <string_view>

namespace ZOL {

class SGuid {
public:
    static constexpr const char *kTypeUser = "kTypeUser", *kTypeUnit = "kTypeUnit", *kTypeActivity = "kTypeActivity",
                                *kTypePack = "kTypePack", *kTypeClan = "kTypeClan", *kTypeChat = "kTypeChat",
                                *kTypeMisc = "kTypeMisc", *kTypeItem = "kTypeItem", *kTypeWeapon = "kTypeWeapon",
                                *kTypeArmor = "kTypeArmor", *kTypeReflected = "kTypeReflected";

    SGuid() = default; // none
    static SGuid newSGuid(std::string type);
    static SGuid newSGuid(std::string guidStr, std::string type) { return {std::move(guidStr), std::move(type)}; }
    static SGuid reflect(std::string_view text) { return {std::string(text), kTypeReflected}; }
    // Of a map in the server's data.
    static SGuid fromKey(std::string_view serverGuid) { return reflect(clientGuidFromServer(std::string(serverGuid))); }

    explicit operator bool() const { return !_guid.empty(); }
    const std::string& clientGuid() const { return _guid; }
    const std::string& getGUIDType() const { return _type; }
    // The client's own name as long as there is no other.
    const std::string& serverGuid() const;
    // A server's name belongs to one object: the one that had it before loses it.
    void setServerGuid(const std::string& value) const;
    bool hasServerGuid() const;
    const std::string& ToString() const { return serverGuid(); }

    // A former name of the server's still leads to the object.
    static void registerServerGUID(const std::string& clientGUID, const std::string& serverGUID);
    // What the server calls `serverGuid`, as the client knows it.
    static std::string clientGuidFromServer(const std::string& serverGuid);
    static void resetGuidList();

    // The type takes no part.
    friend bool operator==(const SGuid& a, const SGuid& b) { return a._guid == b._guid; }
    friend auto operator<=>(const SGuid& a, const SGuid& b) { return a._guid <=> b._guid; }

private:
    SGuid(std::string guid, std::string type) : _guid(std::move(guid)), _type(std::move(type)) {}

    std::string _guid, _type;
};

} // namespace ZOL

template<>
struct std::hash<ZOL::SGuid> {
    std::size_t operator()(const ZOL::SGuid& id) const { return std::hash<std::string>()(id.clientGuid()); }
};
