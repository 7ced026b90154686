// The record of a player who has won, with three stars, all missions that come before this one on the map.
#pragma once

#include "core/ASObject.h"
#include "core/Json.h"
#include "localserver/ContentStore.h"

inline QuenCore::ObjectRef wonBefore(std::string_view mission, const localserver::ContentStore& content) {
    const QuenCore::Value battles = QuenCore::Json::decode(content.read("zo_battle.jsn").value());
    const QuenCore::ObjectRef records = QuenCore::ASObject::make();
    for (const auto& [id, def] : *battles.object()->getObject("campaigns")) {
        if (id == mission) break;
        records->put(id, QuenCore::ASObject::make({{"stars", 32}, {"wins", 1}}));
    }
    return records;
}
