/*
 * Prepares what other players typed, and clan data, for display. Names and text values go through
 * LocaleManager::fromPlayer, while ids, crests and numbers pass as they are.
 */
#include "social/screens/PlayerTexts.h"

#include "ui/LocaleManager.h"

namespace ZOL::PlayerTexts {

ObjectRef shown(const ASObject& values) {
    const ObjectRef clean = ASObject::make();
    // Nested objects and arrays become an empty Value, so no text inside them gets past
    // fromPlayer; a number such as 7 stays 7.
    for (const auto& [key, value] : values)
        clean->put(key, value.isText()                        ? Value(LocaleManager::fromPlayer(value.text()))
                        : value.isObject() || value.isArray() ? Value()
                                                              : value);
    return clean;
}

std::string nameOf(ZolCore::Clan::ClanRank rank) {
    if (rank == ZolCore::Clan::ClanRank::NotInClan) return "";
    return LocaleManager::text("clan_rank_" + ZolCore::Clan::nameOf(rank));
}

GlobalUI::GuildHeader headerOf(const ZolCore::Clan::ClanInfo& clan) {
    GlobalUI::GuildHeader header{clan.details.crest, LocaleManager::fromPlayer(clan.details.name), clan.details.id};
    for (const auto& [id, member] : clan.clanMemberMap) header.teamLevels += member->publicDetails->getTeamLevelAsInt();
    return header;
}

} // namespace ZOL::PlayerTexts
