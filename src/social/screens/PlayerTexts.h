// What screens show of other players.
#pragma once

#include "core/ASObject.h"
#include "social/ClanInfo.h"
#include "ui/GlobalUI.h"

#include <string>

namespace ZOL::PlayerTexts {

// A message's values, which are filled into one of the game's own texts: see LocaleManager::fromPlayer.
QuenCore::ObjectRef shown(const QuenCore::ASObject& values);

std::string nameOf(ZolCore::Clan::ClanRank rank); // empty for whoever isn't in the clan
GlobalUI::GuildHeader headerOf(const ZolCore::Clan::ClanInfo& clan);

} // namespace ZOL::PlayerTexts
