#include "net/SGuid.h"

#include "core/Digest.h"

#include <unordered_map>

namespace ZOL {

namespace {

using Names = std::unordered_map<std::string, std::string>;
Names _serverGuidMap, _clientGuidMap; // by client and by server name

} // namespace

SGuid SGuid::newSGuid(std::string type) { return {QuenCore::Util::newGuid(), std::move(type)}; }

const std::string& SGuid::serverGuid() const {
    const auto found = _serverGuidMap.find(_guid);
    return found == _serverGuidMap.end() ? _guid : found->second;
}

bool SGuid::hasServerGuid() const { return _serverGuidMap.contains(_guid); }

void SGuid::setServerGuid(const std::string& value) const {
    if (const auto former = _serverGuidMap.find(_guid); former != _serverGuidMap.end())
        _clientGuidMap.erase(former->second);
    registerServerGUID(_guid, value);
}

void SGuid::registerServerGUID(const std::string& clientGUID, const std::string& serverGUID) {
    if (const auto former = _clientGuidMap.find(serverGUID);
        former != _clientGuidMap.end() && former->second != clientGUID)
        _serverGuidMap.erase(former->second);
    _serverGuidMap[clientGUID] = serverGUID;
    _clientGuidMap[serverGUID] = clientGUID;
}

std::string SGuid::clientGuidFromServer(const std::string& serverGuid) {
    const auto found = _clientGuidMap.find(serverGuid);
    return found == _clientGuidMap.end() ? serverGuid : found->second;
}

void SGuid::resetGuidList() {
    _serverGuidMap.clear();
    _clientGuidMap.clear();
}

} // namespace ZOL
